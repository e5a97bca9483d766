/*
 * Runs `narrow` on ticked and unticked rows and reads the line that it keeps below the list.
 */
import { expect, test } from 'vitest';
import { fill, html } from '../markup.ts';
import { box } from './form-controls.ts';
import { narrow } from './narrow.ts';

test('what a search hides with a tick is named below the list, and nothing else is', () => {
  const page = document.createElement('form');
  const bands = ['Marrow', 'Kiln Song', 'Velvet Hinge'];
  fill(page, html`<div>${bands.map((name) => box('bands', name, name, name !== 'Velvet Hinge'))}</div>`);
  const search = (typed: string) => {
    narrow(page.querySelectorAll('label'), typed);
    return [...page.querySelectorAll('p')].map(({ textContent }) => textContent);
  };
  expect(search('velvet')).toEqual(['Also selected, but hidden by this search: Marrow; Kiln Song']);
  // Kiln Song is visible again, so the line from the first search is rewritten, not added a second
  // time.
  expect(search('kiln')).toEqual(['Also selected, but hidden by this search: Marrow']);
  // An empty search is part of every name: no row stays hidden, and the line is removed.
  expect(search('')).toEqual([]);
});
