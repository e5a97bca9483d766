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
}

export interface Venue {
  id: string;
  name: string;
  sceneId: string;
  /** Other names people know it by. */
  aliases: string[];
  /** Empty while the address is private. */
  address: string;
  addressPrivate: boolean;
  location: { neighborhood: string; municipality: string };
  bio: string;
  photoUrl?: string;
  guide: Partial<Record<VenueFactKey, VenueFact>>;
  ratings: { count: number; verifiedCount: number };
}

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

/** `GET /venue-guides/show/<id>`. */
export interface ShowPolicyView {
  /** Absent while no venue is confirmed. */
  venue?: Pick<Venue, 'id' | 'name' | 'address' | 'addressPrivate' | 'location'> & {
    generalArea?: string;
    locationInstructions?: string;
  };
  facts: {
    key: VenueFactKey;
    label: string;
    /** What applies to the show. */
    effective: VenueFact;
    venue: VenueFact;
    show?: VenueFact;
  }[];
}
