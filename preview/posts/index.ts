/** Posts, photos, music and news. */

import * as album from './album.ts';
import * as media from './media.ts';
import * as notices from './notices.ts';
import { notificationCenter } from './notifications/index.ts';
import * as posts from './posts.ts';

export const postsRoom = [media, notices, album, posts, ...notificationCenter] as const;
