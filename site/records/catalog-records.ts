/** The catalogue: the records that most member pages need at hand. */
import type { Band, Venue } from './page-records.ts';
import type { CommunityPhoto, Gallery } from './photo-records.ts';
import type { CommunityEvent } from './show-records.ts';
import type { StickerDefinition } from './sticker-records.ts';
import type { ListedStory } from './story-records.ts';

/** The scene's records as `GET /bootstrap` gives them. */
export interface Catalog {
  categories: { genres: string[]; services: string[] };
  events: CommunityEvent[];
  artists: Band[];
  venues: Venue[];
  photos: CommunityPhoto[];
  galleries: Gallery[];
  editorial?: ListedStory[];
  achievements: StickerDefinition[];
}

/** The member's own part of the catalogue. */
export interface MemberCatalog {
  savedEventIds: string[];
  follows: FollowRecord;
  photoCredits: { photographers: { id: string; name: string; username: string }[] };
}

export interface FollowRecord {
  follows: { type: string; id: string }[];
  followers?: string[];
  requested?: string[];
  counts?: FollowCounts;
}

export interface FollowCounts {
  followers?: number;
  following?: number;
  requests?: number;
}

/** `GET /bootstrap`; `member` comes with `?include=member`. */
export interface Bootstrap extends Catalog {
  member?: MemberCatalog;
}

/** `GET /photo-credits`. */
export type Photographers = Pick<MemberCatalog['photoCredits'], 'photographers'>;
