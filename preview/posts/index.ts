/** Posts, photos, music and news. */

import * as album from './album.ts';
import * as media from './media.ts';
import * as notices from './notices.ts';
import { notificationCenter } from './notifications/index.ts';
import * as posts from './posts.ts';
import * as sampleMusic from './sample-music.ts';
import * as sampleVideos from './sample-videos.ts';
import * as videos from './videos.ts';

export const postsRoom = [
  media,
  notices,
  album,
  posts,
  ...notificationCenter,
  sampleMusic,
  videos,
  sampleVideos,
] as const;
