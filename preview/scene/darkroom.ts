/** Pictures drawn by code. Each is developed when somebody first asks for it, and kept from then on. */
import { createHash } from 'node:crypto';
import type { MiddlewareHandler } from 'hono';
import sharp, { type Sharp } from 'sharp';
import type { Flyer } from '../../site/shows/show-records.ts';
import type { Desk } from '../desk.ts';
import { drawFlyer, type FlyerWords, flyerSize } from './flyers.ts';
import { drawPhoto, type PhotoOrder } from './photos.ts';

/** WebP pictures by their address on the site. */
export type Darkroom = Map<string, () => Promise<Buffer>>;

/** The name of a picture follows from what is on it. */
const nameOf = (order: unknown): string => createHash('sha1').update(JSON.stringify(order)).digest('hex');

const onlyOnce = <Made>(make: () => Made): (() => Made) => {
  let made: Made | undefined;
  return () => {
    made ??= make();
    return made;
  };
};

/** Hangs up a flyer and says where it can be seen. */
export const hangFlyer = (darkroom: Darkroom, words: FlyerWords): Flyer => {
  const src = `/event-media/${nameOf(words)}.webp`;
  darkroom.set(
    src,
    onlyOnce(() =>
      sharp(Buffer.from(drawFlyer(words)))
        .webp({ quality: 78, effort: 2 })
        .toBuffer(),
    ),
  );
  return {
    src,
    alt: `Flyer for ${words.title}: ${words.acts.join(', ')}`,
    ...flyerSize(words.kind),
    credit: words.artist,
  };
};

/** The grain of fast film, laid over every photo. */
const grain = onlyOnce(() =>
  sharp({
    create: {
      width: 400,
      height: 400,
      channels: 3,
      background: '#808080',
      noise: { type: 'gaussian', mean: 128, sigma: 24 },
    },
  })
    .greyscale()
    .png()
    .toBuffer(),
);

const exposed = async (order: PhotoOrder): Promise<Buffer> =>
  sharp(Buffer.from(drawPhoto(order)))
    .composite([{ input: await grain(), tile: true, blend: 'soft-light' }])
    .png()
    .toBuffer();

export interface PhotoCopies {
  src: string;
  preview: string;
  thumbnail: string;
}

/** Hangs up a photo with its smaller copies. */
export const hangPhoto = (darkroom: Darkroom, order: PhotoOrder): PhotoCopies => {
  const name = nameOf(order);
  const negative = onlyOnce(() => exposed(order));
  const copy = (size: string, cropped: (photo: Sharp) => Sharp): string => {
    const address = `/community/media/${size}${name}.webp`;
    darkroom.set(
      address,
      onlyOnce(async () =>
        cropped(sharp(await negative()))
          .webp({ quality: 74, effort: 2 })
          .toBuffer(),
      ),
    );
    return address;
  };
  return {
    src: copy('', (photo) => photo),
    preview: copy('preview-', (photo) => photo.resize({ width: 640, withoutEnlargement: true })),
    thumbnail: copy('thumb-', (photo) => photo.resize({ width: 160, height: 160, fit: 'cover' })),
  };
};

/** Shows the pictures that hang here; other addresses are left to the next counter. */
export const drawnPictures: MiddlewareHandler<Desk> = async (call, next) => {
  const develop = call.var.town.darkroom.get(call.req.path);
  if (!develop) return next();
  return call.body(new Uint8Array(await develop()), 200, {
    'Content-Type': 'image/webp',
    'Cache-Control': 'public, max-age=86400',
  });
};
