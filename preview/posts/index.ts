/** Posts, photos, music and news. */

import * as notices from './notices.ts';
import { notificationCenter } from './notifications/index.ts';
import { photoRooms } from './photo-rooms.ts';
import { postRooms } from './post-rooms.ts';
import * as sampleMusic from './sample-music.ts';
import * as sampleVideos from './sample-videos.ts';
import * as stories from './stories.ts';
import * as videos from './videos.ts';

/**
 * Joins the single modules and the ready-made groups into one flat list; `as const` keeps the
 * exact type and position of each entry.
 */
export const postsRoom = [
  ...photoRooms,
  notices,
  ...postRooms,
  ...notificationCenter,
  sampleMusic,
  videos,
  sampleVideos,
  stories,
] as const;
