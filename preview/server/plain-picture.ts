import sharp from 'sharp';
import { pictureFrom } from './files.ts';
import { refuse } from './http.ts';

/** A sent picture, written anew: that leaves its metadata (place, camera, time) behind. */
export const plainPicture = (base64: unknown): Promise<Buffer> =>
  sharp(pictureFrom(base64))
    .rotate()
    .toBuffer()
    .catch(() => refuse(400, 'Choose a JPEG, PNG or WebP image.'));
