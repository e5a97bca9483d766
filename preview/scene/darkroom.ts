/** Pictures that are drawn by code; each is developed when somebody first asks for it. */
import { createHash } from 'node:crypto';
import { Hono } from 'hono';
import type { Flyer } from '../../site/shows/show-records.ts';
import type { Desk } from '../desk.ts';
import { drawFlyer, type FlyerWords } from './flyers.ts';

/** By address. */
export type Darkroom = Map<string, () => string>;

const nameOf = (...parts: unknown[]): string => createHash('sha1').update(JSON.stringify(parts)).digest('hex');

/** Hangs up a flyer and says where it can be seen. */
export const hangFlyer = (darkroom: Darkroom, words: FlyerWords): Flyer => {
  const src = `/event-media/${nameOf(words)}.webp`;
  darkroom.set(src, () => drawFlyer(words));
  return {
    src,
    alt: `Flyer for ${words.title}: ${words.acts.join(', ')}`,
    width: 600,
    height: 900,
    credit: words.artist,
  };
};

export const drawnPictures = new Hono<Desk>().get('*', (call) => {
  const draw = call.var.town.darkroom.get(call.req.path);
  if (!draw) return call.notFound();
  return call.body(draw(), 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=86400' });
});
