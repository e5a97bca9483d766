/** Shared by the cards of the feed and of the search. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import { followedBill } from '../../shows/shared/show-rows.ts';
import './result-parts.css';

interface Pictured {
  id: string;
  title?: string;
  image?: string;
}

export const reactionCount = (total = 0): string => `${total} ${total === 1 ? 'reaction' : 'reactions'}`;

/** The followed bands on the bill of a show in the catalogue. */
export const followedOnBill = (state: State, show: string): Markup => {
  const known = state.catalogue?.events.find(({ id }) => id === show);
  return known ? followedBill(state, known) : nothing;
};

export const photoButton = ({ id, image, title }: Pictured): Markup =>
  html`<button type="button" class="result-photo" data-action="view-photo" data-id="${id}"><img src="${image}" alt="${title}" loading="lazy"></button>`;

/** A card's photo in the shape that the viewer needs. */
export const viewable = <Photo extends Pictured & { label?: string }>(photo: Photo) => {
  const { image = '', title = '', label = title } = photo;
  return { ...photo, src: image, preview: image, alt: title, label };
};
