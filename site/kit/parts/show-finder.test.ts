/*
 * Checks the finder in a real browser: filling the search field sends an `input` event, which
 * bubbles to the listener on `document` that narrows the rows.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill } from '../markup.ts';
import { observeServerTime } from '../time/scene-clock.ts';
import { showFinder } from './show-finder.ts';

test('typing narrows the shows by name and day, and says when none is left', async () => {
  observeServerTime('2027-01-02T20:00:00Z');
  fill(
    document.body,
    showFinder([
      { href: '#/a', title: 'Exit Sign', date: '2027-01-21' },
      { href: '#/b', title: 'Rust Carnival', date: '2027-01-08' },
    ]),
  );
  // The line for no matches is on the page from the start and only hidden, so what counts is
  // whether an element is visible, not whether it exists.
  const shown = () =>
    [...document.querySelectorAll<HTMLElement>('a, .show-finder > p')].filter((one) => one.checkVisibility());
  const search = document.querySelector('input') as HTMLInputElement;
  const words = async (typed: string) => {
    await userEvent.fill(search, typed);
    return shown().map(({ textContent }) => textContent);
  };
  expect(await words('jan 8')).toEqual(['Rust Carnival']);
  expect(await words('exit')).toEqual(['Exit Sign']);
  expect(await words('tuba')).toEqual(['No matching shows.']);
});
