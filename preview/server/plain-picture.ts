import sharp from 'sharp';
import { pictureFrom } from './files.ts';
import { refuse } from './http.ts';

/** An uploaded picture, encoded again without its metadata (place, camera, time). `longest` limits its sides. */
export const plainPicture = (base64: unknown, longest?: number): Promise<Buffer> =>
  sharp(pictureFrom(base64))
    .rotate()
    .resize(longest, longest, { fit: 'inside', withoutEnlargement: true })
    .toBuffer()
    .catch(() => refuse(400, 'Choose a JPEG, PNG or WebP image.'));
