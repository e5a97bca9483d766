/** Flyers and photos that are drawn by code, each only when somebody first asks for it. */
import { createHash } from 'node:crypto';
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';
import type { Flyer } from '../../site/records/show-records.ts';
import { drawFlyer, type FlyerOrder, flyerSize } from './flyers.ts';
import { drawPhoto, type PhotoOrder } from './photos.ts';

type Develop = () => Promise<Uint8Array> | Uint8Array;

/** By address: what can be drawn. It stays when the town starts again. */
const hanging = new Map<string, Develop>();

const onlyOnce = <Made>(make: () => Made): (() => Made) => {
  let made: Made | undefined;
  return () => {
    made ??= make();
    return made;
  };
};

/** Forty hexadecimal digits, the same for the same content. */
export const nameOf = (content: string | Uint8Array): string => createHash('sha1').update(content).digest('hex');

/** Node has four threads for pictures and for compression. Pictures get two, so that responses do not wait for them. */
const trays: Promise<unknown>[] = [Promise.resolve(), Promise.resolve()];

const inTurn = (develop: Develop): Promise<Uint8Array> => {
  const print = (trays.shift() as Promise<unknown>).then(develop);
  trays.push(print.catch(() => {}));
  return print;
};

/** Servers with the same folder in `PRINTS` share the pictures in it, so that each is drawn only once. */
const shared = async (address: string, develop: Develop): Promise<Uint8Array> => {
  const folder = process.env.PRINTS;
  if (!folder) return inTurn(develop);
  const file = join(folder, nameOf(address));
  return readFile(file).catch(async () => {
    const print = await inTurn(develop);
    const wet = `${file}.${process.pid}`;
    await mkdir(folder, { recursive: true });
    await writeFile(wet, print);
    await rename(wet, file);
    return print;
  });
};

/** Offers a picture or film at an address of the site, and returns that address. */
export const hang = (address: string, develop: Develop): string => {
  if (!hanging.has(address))
    hanging.set(
      address,
      onlyOnce(() => shared(address, develop)),
    );
  return address;
};

export const developed = (address: string): ReturnType<Develop> | undefined => hanging.get(address)?.();

export const hangFlyer = (words: FlyerOrder): Flyer => {
  const print = () =>
    sharp(Buffer.from(drawFlyer(words)))
      .webp({ quality: 78, effort: 2 })
      .toBuffer();
  return {
    src: hang(`/event-media/${nameOf(JSON.stringify(words))}.webp`, print),
    alt: `Flyer for ${words.title}: ${words.acts.join(', ')}`,
    ...flyerSize(words.kind),
    credit: words.artist,
  };
};

const thumbnail = 160;

/** The grain of fast film, laid over every photo. */
const grain = onlyOnce(() =>
  sharp({
    create: {
      width: thumbnail,
      height: thumbnail,
      channels: 3,
      background: '#808080',
      noise: { type: 'gaussian', mean: 128, sigma: 24 },
    },
  })
    .greyscale()
    .png()
    .toBuffer(),
);

/** Offers a photo and its smaller copies. Each is drawn at its own size. */
export const hangPhoto = (order: PhotoOrder, src?: string): { src: string; preview: string; thumbnail: string } => {
  const name = nameOf(JSON.stringify(order));
  const print = (width: number, height?: number) => async () =>
    sharp(Buffer.from(drawPhoto(order)))
      .resize({ width, ...(height && { height, fit: 'cover' }) })
      .composite([{ input: await grain(), tile: true, blend: 'soft-light' }])
      .webp({ quality: 74, effort: 2 })
      .toBuffer();
  return {
    src: hang(src ?? `/community/media/${name}.webp`, print(order.width)),
    preview: hang(`/community/media/preview-${name}.webp`, print(Math.min(640, order.width))),
    thumbnail: hang(`/community/media/thumb-${name}.webp`, print(thumbnail, thumbnail)),
  };
};
