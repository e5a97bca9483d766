/** The updates feed, and what each member chose to see in it. */
import type { PhotoCredit } from './media-records.ts';
import type { PhotoRepost } from './photo-records.ts';
import type { CommunityPost, ContentType } from './post-records.ts';
import type { ShowUpdate } from './show-records.ts';

export type FeedMode = 'scene' | 'following' | 'explore';

/** The settings of one mode. */
export interface FeedView {
  period: 'day' | 'week' | 'month' | 'year' | 'all';
  type: 'all' | 'event' | 'post' | 'photo' | 'artist' | 'people' | 'photographer' | 'vendor' | 'venue';
  sort: 'recent' | 'popular' | 'suggested';
  location: 'local' | 'followed_locations' | 'all_locations';
}

/** `GET /feed/preferences`, and the answer to every change. */
export interface FeedPreferences {
  revision: number;
  mode: FeedMode;
  views: Record<FeedMode, FeedView>;
  hiddenTypes: ContentType[];
  /** Keys of sources. */
  muted: string[];
  /** Keys of updates: type and id, joined by a colon. */
  hiddenItems: string[];
  /** `false` for each source whose notifications are off. */
  notifications: Record<string, boolean>;
  starterDismissed: boolean;
  scene?: { name: string };
}

/** `PUT /feed/preferences`, beside the revision. */
export interface FeedPreferenceChange {
  action: 'view' | 'hide' | 'unhide' | 'mute' | 'unmute' | 'notifications' | 'starter';
  mode?: FeedMode;
  view?: Partial<FeedView>;
  hiddenTypes?: ContentType[];
  item?: string;
  source?: string;
  enabled?: boolean;
}

/** A member or a page that updates come from. */
export interface FeedSource {
  /** Kind and id, joined by a colon. */
  key: string;
  kind: string;
  id: string;
  name: string;
  href?: string;
}

/** The fields that every update has. */
export interface UpdateFacts {
  id: string;
  contentType?: ContentType;
  /** Shown as it is, where there is no content type. */
  category?: string;
  sceneLabel: string;
  authorIdentity: { name: string; href?: string };
  publishedAt?: string;
  relatedBands?: { href: string; name: string }[];
  why: string;
  sources: FeedSource[];
  /** Reactions in the feed's period. */
  reactionTotal: number;
}

export interface PostUpdate extends Omit<CommunityPost, 'published'> {
  type: 'post';
  creditLine?: string;
}

export interface RepostUpdate extends PhotoRepost {
  type: 'photo';
}

/** A photo, a show, a member or a page. */
export interface PlainUpdate extends Partial<PhotoCredit> {
  type: 'photo' | 'event' | 'artist' | 'venue' | 'profile';
  id: string;
  href: string;
  title: string;
  subtitle?: string;
  image?: string;
  roles?: string[];
  photographerUsername?: string;
  label?: string;
  /** The show it is about, when its own id is that of a repost. */
  eventId?: string;
  repostedBy?: { kind: string; id: string; name: string; href: string };
  /** A show that the member saved has changed. */
  savedUpdate?: boolean;
  updateDetails?: ShowUpdate[];
}

export type FeedUpdate = UpdateFacts & (PostUpdate | RepostUpdate | PlainUpdate);

export interface StarterSuggestion {
  kind: 'profile' | 'artist' | 'venue' | 'event';
  id: string;
  name: string;
  image?: string;
  href: string;
  attribution: string;
}

/** `GET /feed`. */
export interface FeedPage {
  mode: FeedMode;
  scene?: { name: string };
  items: FeedUpdate[];
  nextOffset: number | null;
  /** The state of the feed that this page was taken from. Requests for its later pages send it back as `through`. */
  until?: string;
  /** In Following: how far the member has now seen what they follow. */
  seenThrough?: string;
  starter: StarterSuggestion[];
  /** Offered when there are no updates. */
  upcoming: { href: string; title: string; date: string }[];
}

/** `POST /feed/seen`. */
export interface FeedSeen {
  unreadFollowPosts: number;
}
