/** The lists that the desk's forms offer and the server takes. */
import { spaced } from '../../kit/markup.ts';

export const promoChannels: readonly string[] = [
  'Instagram feed',
  'Instagram story',
  'Instagram reel',
  'Discord',
  'Street team',
  'Band outreach',
];

/** What the desk says of a post: two of its states are only those of its copy. Promotion knows how the posting went. */
export const postState = (status: string): string =>
  ({ needs_review: 'Needs copy review', approved: 'Copy approved' })[status] ?? spaced(status);

export const packChannels = ['Ticket Tailor', 'Instagram', 'Discord'] as const;

export const flyerFormats = ['Main flyer', 'Instagram story', 'Print flyer'] as const;

export const partnerTypes = ['band', 'venue', 'vendor', 'flyer_artist', 'photographer'] as const;

/** What somebody must be verified for to get an offer of a type. */
export const partnerTrades: Record<string, string> = { vendor: 'vendor', flyer_artist: 'flyer', photographer: 'photo' };

export const costCategories = ['venue', 'artist', 'crew', 'flyer', 'photo', 'promo', 'other'] as const;
