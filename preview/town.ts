/**
 * The town: one store for each kind of record, from which every answer is worked out, so that what
 * one screen saves the next one shows. Each counter brings its stores; this file lays them together.
 */
import { type Clock, createClock } from './clock.ts';
import type { Fault } from './faults.ts';
import type { Account } from './people.ts';
import { sessionStores } from './sessions.ts';

export const createTown = (clock: Clock = createClock()) => ({
  clock,
  faults: [] as Fault[],
  accounts: new Map<string, Account>(),
  /** Answers already given, by account and request id. */
  answered: new Map<string, unknown>(),
  ...sessionStores(),
});

export type Town = ReturnType<typeof createTown>;

/** A town with its sample people in it. */
export const openTown = (): Town => {
  const town = createTown();
  return town;
};
