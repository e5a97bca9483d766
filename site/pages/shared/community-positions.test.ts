/*
 * Draws the position fields into a form and reads them back, first untouched and then with a typed
 * line that holds a duplicate, stray spaces and an empty entry.
 */
import { expect, test } from 'vitest';
import { fill } from '../../kit/markup.ts';
import { positionFields, readPositions } from './community-positions.ts';

test('positions that the list does not know are typed, and none comes twice', () => {
  const form = document.createElement('form');
  fill(form, positionFields(['Drums', 'Theremin']));
  expect(readPositions(new FormData(form))).toEqual(['Drums', 'Theremin']);
  (form.elements.namedItem('otherPositions') as HTMLInputElement).value = ' Drums , , Saw ';
  expect(readPositions(new FormData(form))).toEqual(['Drums', 'Saw']);
});
