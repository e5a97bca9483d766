/** The shared pages of the scene: bands and venues. */

export interface Band {
  id: string;
  name: string;
  hometown: string;
  genres: string[];
  /** Whether the band is from the scene's own city. */
  local: boolean;
  bio: string;
  links: string[];
  photoUrl?: string;
  reactionTotal: number;
  /** Out of active use: still named by its shows, but in no list. */
  archived?: boolean;
}

export interface Venue {
  id: string;
  name: string;
  sceneId: string;
  /** Other names people know it by. */
  aliases: string[];
  archived?: boolean;
  /** Empty while the address is private. */
  address: string;
  addressPrivate: boolean;
  location: { neighborhood: string; area?: string; municipality: string };
  /** Shown in place of a private address. */
  generalArea?: string;
  locationInstructions?: string;
  timeZone?: string;
  /** Its own name, where it is one of several rooms at a site. */
  room?: string;
  /** Shared by the rooms of one site. */
  siteId?: string;
  /** Restricted rich text. */
  bio: string;
  descriptionCredit?: string;
  descriptionCreditUrl?: string;
  website?: string;
  links?: string[];
  /** Notes from before the guide; editors carry them along unseen. */
  age?: string;
  parking?: string;
  accessibility?: string;
  photoUrl?: string;
  guide: Partial<Record<VenueFactKey, VenueFact>>;
  ratings: { count: number; verifiedCount: number };
}

/** The stored record of a venue. Its ratings are counted for each answer. */
export type VenueRecord = Omit<Venue, 'ratings'>;

export type VenueFactKey =
  | 'age'
  | 'entranceAccess'
  | 'restroomAccess'
  | 'seating'
  | 'steps'
  | 'parkingTransit'
  | 'foodWater'
  | 'reentry'
  | 'bagRules'
  | 'curfew';

/** One practical fact, with who said so and when. */
export interface VenueFact {
  state: 'yes' | 'no' | 'unknown' | 'contact' | 'provided';
  /** The value of a fact that is `provided`, or a note on a yes or no. */
  detail: string;
  source: string;
  sourceUrl: string;
  /** The day it was last confirmed; empty when it never was. */
  confirmed: string;
}

/** What holds for a show: the venue's facts, or the exceptions made for its date. */
export type ShowPolicies = Partial<Record<VenueFactKey, VenueFact>>;
