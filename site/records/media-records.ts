/** A member's private library of uploaded pictures. */

/** A photo's credits as they are saved. A name without an id is a text credit. */
export interface PhotoCredit {
  band: string;
  bandId: string;
  venue: string;
  venueId: string;
  credit: string;
  photographerId: string;
  noBand: boolean;
  genres: string[];
}

export type MediaUse =
  | 'video_thumbnail'
  | 'portfolio'
  | 'site_feature'
  | 'event_gallery'
  | 'shared_feature'
  | 'shared_repost'
  | 'page_image';

/** Who vouches for a picture, and which public uses its creator allows. */
export interface MediaPermissions {
  /** `creator`, `authorized`, or empty while nobody has confirmed anything. */
  rightsAttestation: string;
  permittedUses: string[];
}

/** `POST /portfolio`. */
export interface PortfolioPost extends PhotoCredit, MediaPermissions {
  mediaId: string | undefined;
  caption: string;
}

/** What the owner of a file can change. */
export interface MediaFields extends MediaPermissions {
  /** Empty while the creator is unconfirmed. */
  creatorName: string;
  caption: string;
  alt: string;
  credits: PhotoCredit;
  eventIds: string[];
  /** Further bands in the picture. */
  artistIds: string[];
  /** Whether portfolio and galleries may publish it. Only photographers choose. */
  visibility?: 'private' | 'public';
}

/** `GET /media-library/<id>`. */
export interface MediaItem extends Required<MediaFields> {
  id: string;
  revision: number;
  preview: string;
  /** The file as it was uploaded, for its owner and administrators only. */
  original: string;
  created: string;
  bytes: number;
  state: 'available' | 'hidden';
  /** Uploaded before permissions were asked for, and never confirmed. */
  legacy: boolean;
}

/** `GET /media-library`. */
export interface MediaLibraryResult {
  items: MediaItem[];
  total: number;
  /** The offset of the next page. */
  next: number | null;
  /** What a file may be linked to. */
  events: { id: string; title: string; date: string }[];
  artists: { id: string; name: string }[];
}

export type MediaBulkAction = 'associate' | 'publish' | 'hide' | 'restore';

/** `POST /media-library/bulk`: done for all of the files, or for none. */
export interface MediaBulkChange {
  action: MediaBulkAction;
  items: Pick<MediaItem, 'id' | 'revision'>[];
  eventIds?: string[];
  credits?: PhotoCredit;
}

/** `POST /uploads`. */
export interface UploadedImage {
  id: string;
  url: string;
  credit: string;
  caption: string;
  revision: number;
}
