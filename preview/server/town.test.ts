import { expect, test } from 'vitest';
import { openTown } from './town.ts';

/** Every object that a town holds, and the first way to it. */
const thingsOf = (town: object): Map<object, string> => {
  const found = new Map<object, string>();
  const walk = (thing: unknown, way: string): void => {
    if (typeof thing !== 'object' || !thing || ArrayBuffer.isView(thing) || found.has(thing)) return;
    found.set(thing, way);
    if (thing instanceof Map || thing instanceof Set || Array.isArray(thing))
      for (const one of thing.values()) walk(one, `${way}[]`);
    else for (const [name, one] of Object.entries(thing)) walk(one, `${way}.${name}`);
  };
  walk(town, 'town');
  return found;
};

test('two towns share no record, so starting again takes back every change', () => {
  const first = thingsOf(openTown());
  const shared = [...thingsOf(openTown())].filter(([thing]) => first.has(thing)).map(([, way]) => way);
  expect([...new Set(shared)]).toEqual([]);
});
