/** The scene's pictures and films. What is drawn by code is developed when somebody first asks for it. */
import { createHash } from 'node:crypto';
import type { MiddlewareHandler } from 'hono';
import sharp from 'sharp';
import type { Flyer } from '../../site/shows/show-records.ts';
import type { Desk } from '../desk.ts';
import { drawFlyer, type FlyerOrder, flyerSize } from './flyers.ts';
import { drawPhoto, type PhotoOrder } from './photos.ts';

/** By address on the site; its ending tells the kind. */
export type Darkroom = Map<string, () => Promise<Uint8Array> | Uint8Array>;

/** Forty digits that follow from what is on the picture. */
export const nameOf = (content: string | Uint8Array): string => createHash('sha1').update(content).digest('hex');

const onlyOnce = <Made>(make: () => Made): (() => Made) => {
  let made: Made | undefined;
  return () => {
    made ??= make();
    return made;
  };
};

/** Keeps a finished file under a folder of the site and says where it can be seen. */
export const keepFile = (darkroom: Darkroom, folder: string, file: Uint8Array, ending: 'webp' | 'mp4'): string => {
  const address = `${folder}/${nameOf(file)}.${ending}`;
  darkroom.set(address, () => file);
  return address;
};

/** Hangs up a flyer and says where it can be seen. */
export const hangFlyer = (darkroom: Darkroom, words: FlyerOrder): Flyer => {
  const src = `/event-media/${nameOf(JSON.stringify(words))}.webp`;
  const print = () =>
    sharp(Buffer.from(drawFlyer(words)))
      .webp({ quality: 78, effort: 2 })
      .toBuffer();
  darkroom.set(src, onlyOnce(print));
  const alt = `Flyer for ${words.title}: ${words.acts.join(', ')}`;
  return { src, alt, ...flyerSize(words.kind), credit: words.artist };
};

/** The grain of fast film, laid over every photo. */
const grain = onlyOnce(() =>
  sharp({
    create: {
      width: 200,
      height: 200,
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

interface PhotoCopies {
  src: string;
  preview: string;
  thumbnail: string;
}

/** Hangs up a photo with its smaller copies. */
export const hangPhoto = (darkroom: Darkroom, order: PhotoOrder, src?: string): PhotoCopies => {
  const name = nameOf(JSON.stringify(order));
  const negative = onlyOnce(() => exposed(order));
  const hang = (address: string, width: number, height?: number): string => {
    const print = async () =>
      sharp(await negative())
        .resize({ width, withoutEnlargement: true, ...(height && { height, fit: 'cover' }) })
        .webp({ quality: 74, effort: 2 })
        .toBuffer();
    darkroom.set(address, onlyOnce(print));
    return address;
  };
  return {
    src: hang(src ?? `/community/media/${name}.webp`, order.width),
    preview: hang(`/community/media/preview-${name}.webp`, 640),
    thumbnail: hang(`/community/media/thumb-${name}.webp`, 160, 160),
  };
};

/** Shows what hangs here, a film also piece by piece; other addresses are left to the next counter. */
export const sceneMedia: MiddlewareHandler<Desk> = async (call, next) => {
  const { path } = call.req;
  const develop = call.var.town.darkroom.get(path);
  if (!develop) return next();
  const file = new Uint8Array(await develop());
  const headers = {
    'Content-Type': path.endsWith('.mp4') ? 'video/mp4' : 'image/webp',
    'Cache-Control': 'public, max-age=86400',
    'Accept-Ranges': 'bytes',
  };
  const [, from = '', to = ''] = /^bytes=(\d+)-(\d*)$/.exec(call.req.header('Range') ?? '') ?? [];
  if (!from) return call.body(file, 200, headers);
  const end = Math.min(Number(to || file.length), file.length - 1);
  if (Number(from) > end) return call.body(null, 416, { 'Content-Range': `bytes */${file.length}` });
  return call.body(file.slice(Number(from), end + 1), 206, {
    ...headers,
    'Content-Range': `bytes ${from}-${end}/${file.length}`,
  });
};
