/** Texts and helpers that all screens of a band share. */
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { BandKit, BandPage } from '../../records/band-records.ts';
import './bands.css';

type BandWithDefaults = BandPage & Required<Pick<BandPage, 'hometown' | 'genres' | 'bio' | 'links'>>;

/** A band's page as the blocks draw it, with defaults filled in. */
export interface KitWithDefaults extends BandKit {
  band: BandWithDefaults;
}

/** A new band has little more than its name. */
export const bandWithDefaults = (band: BandPage): BandWithDefaults => ({
  ...band,
  hometown: band.hometown ?? '',
  genres: band.genres ?? [],
  bio: band.bio ?? '',
  links: band.links ?? [],
});

export const dateLabel = (day: string | undefined): string =>
  dayLabel(day, {
    empty: 'Date not provided',
    as: 'Fri, Mar 5, 2027',
  });

/** An outside link. An unsafe one is left out, with its text. */
export const safeLink = (address: string | undefined, words: Value, className?: string): Markup =>
  httpsAddress(address) ? outsideLink(address, words, className) : nothing;

/** Typed text with its line breaks. */
export const lines = (text: string | undefined): Value => text && html`<p class="band-lines">${text}</p>`;

export const availabilityLabels = {
  unknown: 'Not provided',
  open: 'Open to inquiries',
  limited: 'Limited availability',
  unavailable: 'Not currently accepting bookings',
};
