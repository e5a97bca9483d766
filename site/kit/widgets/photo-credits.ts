/** Who is in a photo, where it was taken and by whom. */
import type { PhotoCredit } from '../../records/media-records.ts';
import { path } from '../answers.ts';
import { html, type Markup, nothing } from '../markup.ts';
import './photo-credits.css';

export type { PhotoCredit };

/** What the server says about a photo's credits. */
export interface CreditedPhoto extends Partial<PhotoCredit> {
  id?: string;
  photographer?: string;
  photographerUsername?: string;
  /** A plain description, for a photo without credits. */
  label?: string;
}

/** The links are complete addresses, as the line is also used outside the member page. */
export const photoCreditsMarkup = (photo: CreditedPhoto, { liner = false } = {}): Markup => {
  const { band, bandId, venue, venueId, photographerUsername: username } = photo;
  const parts = [
    creditPart(band, bandId && path`/community/#/band/${bandId}`),
    creditPart(venue, venueId && path`/community/#/venue/${venueId}`),
    creditPart(photo.credit || photo.photographer, username && path`/community/#/profile/${username}`),
  ].filter((part) => part !== nothing);
  if (!parts.length) return html`${photo.label}`;
  // The dot stays on the line of the words before it, so that no line begins with a dot.
  const separator = liner ? html`<span class="liner-separator" aria-hidden="true">•</span>` : '\u00a0• ';
  return html`${parts.map((part, at) => html`${at > 0 && separator}${liner ? html`<span>${part}</span>` : part}`)}`;
};

const creditPart = (name?: string, address?: string): Markup => {
  if (!name) return nothing;
  return address ? html`<a href="${address}" data-photo-credit-link>${name}</a>` : html`${name}`;
};
