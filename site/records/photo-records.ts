/** A photo of the scene with the people who are credited for it. */

export interface CommunityPhoto {
  id: string;
  src: string;
  /** A display-size copy. */
  preview?: string;
  /** A copy for strips of small pictures. */
  thumbnail?: string;
  alt: string;
  /** The credit as one line. */
  label: string;
  caption?: string;
  scale?: 'big';
  genres?: string[];
  eventIds?: string[];
  /** Username of the member whose portfolio holds it. */
  owner?: string;
  band?: string;
  bandId?: string;
  venue?: string;
  venueId?: string;
  credit?: string;
  photographer?: string;
  photographerId?: string;
  photographerUsername?: string;
}

/** A published set of photos. */
export interface Gallery {
  id: string;
  title: string;
  images: CommunityPhoto[];
}
