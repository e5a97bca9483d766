/*
 * Types into the bar in a browser and collects the query of each submit that reaches its
 * container.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fill, html } from '../markup.ts';
import { searchBar } from './search-bar.ts';
import '../../look/look.css';

test('a search bar applies itself once somebody pauses, also when its page was drawn anew while they typed', async () => {
  const bar = (q: string) =>
    searchBar({ search: html`<input name="q" type="search" value="${q}">`, apply: 'Search shows' });
  const place = document.body.appendChild(document.createElement('div'));
  fill(place, bar(''));
  const asked: unknown[] = [];
  place.addEventListener('submit', (event) => {
    // Without this the browser would leave the test page.
    event.preventDefault();
    asked.push(new FormData(event.target as HTMLFormElement).get('q'));
  });
  await userEvent.type(page.getByRole('searchbox'), 'rust');
  await expect.poll(() => asked).toEqual(['rust']);
  await userEvent.keyboard(' carnival');
  // Redraws straight after the typing, before the second submit is awaited.
  fill(place, bar('rust carnival'));
  place.querySelector('input')?.focus();
  await expect.poll(() => asked).toEqual(['rust', 'rust carnival']);
  await userEvent.keyboard('s{Enter}');
  // Enter accounts for the third submit; the wait gives a delayed duplicate time to show up.
  await new Promise((done) => setTimeout(done, 500));
  expect(asked).toHaveLength(3);
});
