/*
 * Checks the preselected show for a known, a missing and an unknown id, and whether the choices
 * then begin with an empty one.
 */
import { expect, test } from 'vitest';
import { askedShow, showItems } from './asked-show.ts';

const shows = [{ id: 's1' }, { id: 's2' }];

test.each([
  ['s2', 's2', 's1'],
  [null, 's1', 's1'],
  ['cancelled', undefined, ''],
])('asked for %s, a form begins with %s', (asked, chosen, first) => {
  const show = askedShow(shows, asked);
  expect(show?.id).toBe(chosen);
  expect(showItems([['s1', 'One'] as const], show)[0]?.[0]).toBe(first);
});
