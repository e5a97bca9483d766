/*
 * Walks everything reachable from a town to check two promises of `openTown`: seeding does not
 * alter the samples it draws on, and no two towns hold the same object.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openTown } from './town.ts';

/** Every object that a town holds, with the first path that leads to it. */
const thingsOf = (town: object): Map<object, string> => {
  const found = new Map<object, string>();
  const walk = (thing: unknown, way: string): void => {
    // Stopping at objects already found keeps circular references from looping. Byte views are
    // skipped because towns share them uncopied.
    if (typeof thing !== 'object' || !thing || ArrayBuffer.isView(thing) || found.has(thing)) return;
    found.set(thing, way);
    if (thing instanceof Map || thing instanceof Set || Array.isArray(thing))
      for (const one of thing.values()) walk(one, `${way}[]`);
    else for (const [name, one] of Object.entries(thing)) walk(one, `${way}.${name}`);
  };
  walk(town, 'town');
  return found;
};

afterEach(() => void vi.useRealTimers());

test('seeding leaves the samples as they were, so a later town holds what the first one did', () => {
  const [first, later] = ['01', '02'].map((minute) => {
    // The towns open in different minutes, so the second is seeded anew instead of copied from the
    // first. Long ids are then masked, as they may differ between seedings.
    vi.setSystemTime(`2027-03-04T20:${minute}:00Z`);
    return [...thingsOf(openTown()).values()].map((way) => way.replace(/[\da-f-]{16,}/g, 'id')).sort();
  });
  expect(later).toEqual(first);
});

test('two towns share no record, so starting again takes back every change', () => {
  const first = thingsOf(openTown());
  const shared = [...thingsOf(openTown())].filter(([thing]) => first.has(thing)).map(([, way]) => way);
  expect([...new Set(shared)]).toEqual([]);
});
