/** Posts with their drafts and reports, the feed, and the search. */
import * as drafts from './drafts.ts';
import * as feed from './feed/feed.ts';
import * as preferences from './feed/preferences.ts';
import * as unread from './feed/unread.ts';
import * as updates from './feed/updates.ts';
import * as posts from './posts.ts';
import * as reports from './reports.ts';
import * as history from './search/history.ts';
import * as search from './search/search.ts';

export const postRooms = [posts, drafts, reports, preferences, unread, updates, feed, history, search] as const;
