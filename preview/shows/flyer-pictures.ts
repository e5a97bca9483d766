/** The flyer picture of a show, made from an approved private file. */
import sharp from 'sharp';
import type { Flyer } from '../../site/records/show-records.ts';
import { keepFile } from '../server/files.ts';
import { refuse } from '../server/http.ts';
import { privateFileAnswer } from '../server/private-files.ts';
import type { Town } from '../server/town.ts';

export interface FlyerPicture extends Pick<Flyer, 'width' | 'height'> {
  bytes: Uint8Array;
}

export const flyerPicture = async (town: Town, fileId: string): Promise<FlyerPicture> => {
  const { data, info } = await sharp(Buffer.from((await privateFileAnswer(town, fileId)).base64, 'base64'))
    .rotate()
    .resize(1600, 2400, { fit: 'inside', withoutEnlargement: true })
    .webp()
    .toBuffer({ resolveWithObject: true })
    .catch(() => refuse(400, 'This image cannot be read. Ask the artist for another export.'));
  return { bytes: data, width: info.width, height: info.height };
};

export const keepFlyer = (
  town: Town,
  { bytes, ...size }: FlyerPicture,
  { title, credit }: { title: string; credit: string },
): Flyer => ({ src: keepFile(town, '/event-media', bytes, 'webp'), alt: `Flyer for ${title}`, ...size, credit });

/** Deletes a picture that no show uses any more, so that its address no longer shows it. */
export const discardFlyer = (town: Town, src: string): void => {
  if (![...town.shows.values()].some(({ flyer }) => flyer?.src === src)) town.files.delete(src);
};
