/**
 * The town: one store for each kind of record, from which every answer is worked out, so that what one
 * screen saves the next one shows. A counter brings its own stores, answers and samples: it is one file,
 * and one line in `counters.ts`. A record that belongs to somebody names them in `account`.
 */
import type { Hono } from 'hono';
import { type Clock, createClock } from './clock.ts';
import * as counters from './counters.ts';
import type { Desk } from './desk.ts';
import type { Fault } from './faults.ts';
import { settlePeople } from './sample-people.ts';
import { settleScene } from './scene/settle.ts';

type Counters = typeof counters;
type StoresOf<Counter> = Counter extends { stores(clock: Clock): infer Stores } ? Stores : never;
/** What each of them has, in one. */
type Together<Each> = (Each extends unknown ? (each: Each) => void : never) extends (all: infer All) => void
  ? All
  : never;

export type Town = Together<StoresOf<Counters[keyof Counters]>> & {
  clock: Clock;
  faults: Fault[];
  /** Answers already given, by account and request id. */
  answered: Map<string, unknown>;
};

interface Counter {
  stores?(clock: Clock): Partial<Town>;
  counter?: Hono<Desk>;
  settle?(town: Town): void;
}

export const everyCounter: Counter[] = Object.values(counters);

export const createTown = (clock: Clock = createClock()): Town =>
  Object.assign(
    { clock, faults: [], answered: new Map() },
    ...everyCounter.map(({ stores }) => stores?.(clock)),
  ) as Town;

/** A town with its sample people in it. */
export const openTown = (): Town => {
  const town = createTown();
  settlePeople(town);
  settleScene(town);
  for (const { settle } of everyCounter) settle?.(town);
  return town;
};

/** The town as it was on the first day; the clock is right again, and everybody is signed out. */
export const startAgain = (town: Town): void => void Object.assign(town, openTown());
