/** Who is in a photo, where it was taken and by whom. */
import type { PhotoCredit } from '../../records/media-records.ts';
import { path } from '../answers.ts';
import { html, type Markup, nothing } from '../markup.ts';
import './photo-credits.css';

export type { PhotoCredit };

/** What the server tells of a photo's credits. */
export interface CreditedPhoto extends Partial<PhotoCredit> {
  id?: string;
  photographer?: string;
  photographerUsername?: string;
  /** A plain description, for a photo without credits. */
  label?: string;
}

/** The addresses are whole, so that the line works outside the member page as well. */
export const photoCreditsMarkup = (photo: CreditedPhoto, { liner = false } = {}): Markup => {
  const { band, bandId, venue, venueId, photographerUsername: username } = photo;
  const parts = [
    creditPart(band, bandId && path`/community/#/band/${bandId}`),
    creditPart(venue, venueId && path`/community/#/venue/${venueId}`),
    creditPart(photo.credit || photo.photographer, username && path`/community/#/profile/${username}`),
  ].filter((part) => part !== nothing);
  if (!parts.length) return html`${photo.label}`;
  // A line never begins with the dot.
  const separator = liner ? html`<span class="liner-separator" aria-hidden="true">•</span>` : '\u00a0• ';
  return html`${parts.map((part, at) => html`${at > 0 && separator}${liner ? html`<span>${part}</span>` : part}`)}`;
};

const creditPart = (name?: string, address?: string): Markup => {
  if (!name) return nothing;
  return address ? html`<a href="${address}" data-photo-credit-link>${name}</a>` : html`${name}`;
};
