/** The choices in the desk's forms, which the server also checks. */

export const promoChannels: readonly string[] = [
  'Instagram feed',
  'Instagram story',
  'Instagram reel',
  'Discord',
  'Street team',
  'Band outreach',
];

export const packChannels = ['Ticket Tailor', 'Instagram', 'Discord'] as const;

export const flyerFormats = ['Main flyer', 'Instagram story', 'Print flyer'] as const;

export const partnerTypes = ['band', 'venue', 'vendor', 'flyer_artist', 'photographer'] as const;

/** The skill that each type of offer requires. */
export const partnerTrades: Record<string, string> = { vendor: 'vendor', flyer_artist: 'flyer', photographer: 'photo' };

export const costCategories = ['venue', 'artist', 'crew', 'flyer', 'photo', 'promo', 'other'] as const;
