/** Rules about tracked ticket links, shared by page and server. */
import { capitalised } from '../../kit/words.ts';

export const linkChannels = ['instagram', 'discord', 'street-flyer', 'band', 'website', 'other'] as const;

/** `street-flyer` becomes "Street flyer". */
export const channelName = (channel: string): string => capitalised(channel.replaceAll('-', ' '));

export const linkPath = (slug: string): string => `/t/${encodeURIComponent(slug)}`;

/** Sent along to the ticket page, and found again in a row of the purchase report. */
export const trackingLabel = (slug: string): string => `kx_${slug}`;

/** Why a pasted report is too long; empty if it is not. A line break counts as one character. */
export const tooLongReport = (csv: string): string =>
  csv.replaceAll('\r\n', '\n').length > 90_000
    ? 'This export is longer than 90,000 characters, so nothing was imported. Export fewer rows and paste it again.'
    : '';
