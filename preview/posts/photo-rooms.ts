/** The library, and every place where its photos are published. */

import * as album from './album.ts';
import * as library from './library.ts';
import * as media from './media.ts';
import * as pagePhotos from './page-photos.ts';
import * as samplePhotos from './sample-photos.ts';
import * as taggedPhotos from './tagged-photos.ts';

export const photoRooms = [media, library, album, taggedPhotos, pagePhotos, samplePhotos] as const;
