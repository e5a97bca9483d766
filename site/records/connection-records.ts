/** Who follows a member, whom they follow, and who asks to. */

import type { Privacy } from './account-records.ts';
import type { FollowCounts, FollowRecord } from './catalog-records.ts';

export type ConnectionTab = 'followers' | 'following' | 'requests';

/** `GET /connections?tab=&q=`. */
export interface ConnectionsView {
  /** "private" adds the requests. */
  privacy: Privacy;
  counts: FollowCounts;
  /** At most 200 of the tab that match the search. */
  items: Connection[];
  /** How many match in all. */
  total: number;
  followState?: FollowRecord;
}

export interface Connection {
  id: string;
  /** The kind of target: `profile`, `artist`, `venue` and so on. */
  type: string;
  display_name: string;
  username?: string;
  href?: string;
  photoUrl?: string;
  privacy?: Privacy;
  canFollow: boolean;
  following: boolean;
  requested: boolean;
}

/** `POST /follow`. */
export interface FollowAnswer {
  following: boolean;
  /** The other page is private, and has not answered the request yet. */
  requested?: boolean;
}
