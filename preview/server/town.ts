/**
 * The town: one store for each kind of record, from which every answer is worked out, so that what one
 * screen saves the next one shows. A module brings its own stores, routes and samples: it is one file,
 * and one line in its room's `index.ts`. A record that belongs to somebody names them in `account`.
 */
import type { Hono } from 'hono';
import type { Account } from '../account/people.ts';
import { seedPeople } from '../sample/sample-people.ts';
import { seedScene } from '../sample/seed-scene.ts';
import { type Clock, createClock } from './clock.ts';
import type { Fault } from './faults.ts';
import type { Env } from './http.ts';
import { modules } from './rooms.ts';

type StoresOf<Each> = Each extends { stores(clock: Clock): infer Stores } ? Stores : never;
/** Combines the types of several stores into one that has them all. */
type Together<Each> = (Each extends unknown ? (each: Each) => void : never) extends (all: infer All) => void
  ? All
  : never;

export type Town = Together<StoresOf<(typeof modules)[number]>> & {
  clock: Clock;
  faults: Fault[];
  /** Answers already given, by account and request id. */
  answered: Map<string, unknown>;
  /** The `showsMedia` of every module. */
  mediaUses: readonly ShowsMedia[];
};

/** Whether a module's records show an uploaded picture to a viewer. */
export type ShowsMedia = (town: Town, viewer: Account | undefined, media: string) => boolean;

interface Module {
  stores?(clock: Clock): Partial<Town>;
  routes?: Hono<Env>;
  seed?(town: Town): void;
  showsMedia?: ShowsMedia;
  /** Does what has come due by the clock, before any call is answered. */
  due?(town: Town): void;
}

export const everyModule: readonly Module[] = modules;

export const createTown = (clock: Clock = createClock(), from: readonly Module[] = everyModule): Town => {
  const mediaUses = from.flatMap(({ showsMedia }) => showsMedia ?? []);
  const town: Record<string, unknown> = { clock, faults: [], answered: new Map(), mediaUses };
  for (const [name, store] of from.flatMap(({ stores }) => Object.entries(stores?.(clock) ?? {}))) {
    if (name in town) throw new Error(`Two modules keep a store named “${name}”.`);
    town[name] = store;
  }
  return town as Town;
};

/** Copies records to any depth. Unlike `structuredClone` it accepts functions, and does not copy bytes. */
const copyOf = <Thing>(thing: Thing, copies = new Map<unknown, unknown>()): Thing => {
  if (typeof thing !== 'object' || !thing || ArrayBuffer.isView(thing)) return thing;
  if (!copies.has(thing)) {
    const copy = (one: unknown) => copyOf(one, copies);
    const pairs = (entries: Iterable<[unknown, unknown]>) =>
      Array.from(entries, ([key, one]) => [key, copy(one)] as const);
    if (Array.isArray(thing)) copies.set(thing, thing.map(copy));
    else if (thing instanceof Set) copies.set(thing, new Set(Array.from(thing, copy)));
    else if (thing instanceof Map) copies.set(thing, new Map(pairs(thing)));
    else copies.set(thing, Object.fromEntries(pairs(Object.entries(thing))));
  }
  return copies.get(thing) as Thing;
};

let seeded: { town: Town; minute: number } | undefined;

/**
 * A town with its sample people in it. Its records are copies: no write reaches the samples they were made from.
 * Seeding is slow and counts from the present moment, so the towns of one minute are copies of one.
 */
export const openTown = (): Town => {
  const minute = Math.floor(Date.now() / 60_000);
  if (seeded?.minute !== minute) {
    const town = createTown();
    seedPeople(town);
    seedScene(town);
    for (const { seed } of everyModule) seed?.(town);
    seeded = { town, minute };
  }
  return { ...copyOf(seeded.town), clock: createClock() };
};

/** Resets the town to its samples and the clock to the present time. Everybody is signed out. */
export const startAgain = (town: Town): void => void Object.assign(town, openTown());
