/** What page and server agree on about tracked ticket links. */
import { capitalised } from '../../kit/words.ts';

export const linkChannels = ['instagram', 'discord', 'street-flyer', 'band', 'website', 'other'] as const;

/** `street-flyer` reads "Street flyer". */
export const channelName = (channel: string): string => capitalised(channel.replaceAll('-', ' '));

export const linkPath = (slug: string): string => `/t/${encodeURIComponent(slug)}`;

/** Travels to the ticket page, and comes back as a row of the purchase report. */
export const trackingLabel = (slug: string): string => `kx_${slug}`;

/** Why a pasted report cannot be taken whole; empty when it can. A line break counts once. */
export const tooLongReport = (csv: string): string =>
  csv.replaceAll('\r\n', '\n').length > 90_000
    ? 'This export is longer than 90,000 characters, so nothing was imported. Export fewer rows and paste it again.'
    : '';
