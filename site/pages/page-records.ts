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
  ratings: { count: number; verifiedCount: number };
}

declare module '../kit/room.ts' {
  interface Catalog {
    artists: Band[];
    venues: Venue[];
  }
}
