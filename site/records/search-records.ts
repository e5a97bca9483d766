/** What a search of the scene finds. */
import type { PhotoCredit } from './media-records.ts';

export type ResultType = 'profile' | 'artist' | 'event' | 'venue' | 'photo' | 'post' | 'promoter' | 'partner';

export interface SearchResult extends Partial<PhotoCredit> {
  id: string;
  type: ResultType;
  href: string;
  title: string;
  subtitle?: string;
  image?: string;
  imageAlt?: string;
  tags?: string[];
  matchReason?: string;
  reactionTotal?: number;
  reactionDisabled?: boolean;
  /* For a member or a band. */
  banner?: string;
  background?: string;
  accent?: string;
  font?: string;
  frame?: string;
  /* For a member. */
  profileTypes?: string[];
  /** The viewer may see what they do. */
  profileAccessible?: boolean;
  canFollow?: boolean;
  roles?: string[];
  privacy?: string;
  adminPrivateView?: boolean;
  /* For a show. */
  age?: string;
  doorsTime?: string;
  showTime?: string;
  /* For a photo. */
  photographerUsername?: string;
  label?: string;
}

/** `GET /search`. */
export interface SearchPage {
  items: SearchResult[];
  total: number;
  nextOffset: number | null;
  /** A sentence that says where the search looked. */
  scopeLabel: string;
  genres: string[];
}

/** `GET /search-history`, the latest first. */
export interface SearchHistory {
  items: { q: string }[];
}

/** `POST /search-history`. */
export type SearchHistoryChange = { action: 'remember' | 'remove'; q: string } | { action: 'clear' };
