/**
 * The town: one store for each kind of record, from which every answer is worked out, so that what
 * one screen saves the next one shows. Each counter brings its stores; this file lays them together.
 */
import type { Clock } from './clock.ts';
import type { Account } from './people.ts';

export const createTown = (clock: Clock) => ({
  clock,
  accounts: new Map<string, Account>(),
  /** Answers already given, by account and request id. */
  answered: new Map<string, unknown>(),
});

export type Town = ReturnType<typeof createTown>;
