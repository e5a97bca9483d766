/** Serves uploaded pictures: to their owner, to administrators, and to everybody who may see a record with them. */
import { Hono } from 'hono';
import sharp from 'sharp';
import type { Account } from '../account/people.ts';
import { developed } from '../art/darkroom.ts';
import { typeOf } from '../server/files.ts';
import { type Env, refuse } from '../server/http.ts';
import { isAdministrator } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { reviewsMedia } from '../staff/moderation/reviews.ts';
import type { StoredMedia } from './media.ts';

/** The longest side of each copy. */
const sides = { src: 1600, preview: 640, thumbnail: 240 };
type Copy = keyof typeof sides;

/**
 * Keyed by the original's byte array, so copies can be freed along with it. Holding promises
 * rather than finished bytes lets requests that arrive together share one conversion.
 */
const made = new WeakMap<Uint8Array, Partial<Record<Copy, Promise<Uint8Array>>>>();

/** A smaller copy, without the metadata about place and camera. */
const copyOf = (original: Uint8Array, copy: Copy): Promise<Uint8Array> => {
  const copies = made.get(original) ?? {};
  made.set(original, copies);
  // Without an angle, rotate() turns the picture upright by its camera orientation, which is lost
  // once the metadata goes. A 4000 by 3000 original becomes 1600 by 1200 as `src`; a smaller one
  // is not enlarged.
  copies[copy] ??= sharp(original)
    .rotate()
    .resize(sides[copy], sides[copy], { fit: 'inside', withoutEnlargement: true })
    .webp({ quality: 80, effort: 2 })
    .toBuffer()
    .catch(() => original);
  return copies[copy];
};

export const mediaBytes = async (town: Town, { id, drawn }: StoredMedia, copy: Copy | 'original') => {
  // Drawn pictures have no stored upload, so a request for the original gets the `src` size.
  if (drawn) return developed(drawn[copy === 'original' ? 'src' : copy]);
  const original = town.privateFiles.get(id)?.bytes;
  return original && copy !== 'original' ? copyOf(original, copy) : original;
};

/**
 * The original goes only to the owner and administrators. Hiding a file closes the way through
 * records that show it, but reviewers can still see its smaller copies.
 */
const isServed = (town: Town, viewer: Account | undefined, media: StoredMedia, copy: Copy | 'original'): boolean =>
  viewer?.id === media.account ||
  isAdministrator(viewer) ||
  (copy !== 'original' && reviewsMedia(town, viewer, media.id)) ||
  (copy !== 'original' && !media.hidden && town.mediaUses.some((shows) => shows(town, viewer, media.id)));

export const mediaFiles = new Hono<Env>().get('/:id/:copy{(?:preview|thumbnail|original)}?', async (call) => {
  const { town, account } = call.var;
  const media = town.media.get(call.req.param('id'));
  // An address without a copy name means `src`; the route's pattern admits only the three other
  // names.
  const copy = (call.req.param('copy') ?? 'src') as Copy | 'original';
  // Permission is settled before any bytes are read, and a refused file gets the same 404 as an
  // absent one.
  const bytes = media && isServed(town, account, media, copy) && (await mediaBytes(town, media, copy));
  if (!bytes) return refuse(404, 'There is nothing at this address.');
  return call.body(new Uint8Array(bytes), 200, {
    'Content-Type': typeOf(bytes),
    'Cache-Control': 'private, max-age=3600',
    // Another member at this browser must not get the picture from its cache.
    Vary: 'Cookie',
  });
});
