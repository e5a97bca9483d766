import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill } from '../markup.ts';
import { showFinder } from './show-finder.ts';

test('typing narrows the shows by name and day, and says when none is left', async () => {
  fill(
    document.body,
    showFinder([
      { href: '#/a', title: 'Exit Sign', date: '2027-01-21' },
      { href: '#/b', title: 'Rust Carnival', date: '2027-01-08' },
    ]),
  );
  const shown = () =>
    [...document.querySelectorAll<HTMLElement>('a, .show-finder > p')].filter((one) => one.offsetParent);
  const search = document.querySelector('input') as HTMLInputElement;
  const words = async (typed: string) => {
    await userEvent.fill(search, typed);
    return shown().map(({ textContent }) => textContent);
  };
  expect(await words('jan 8')).toEqual(['Jan 8, 2027 · Rust Carnival']);
  expect(await words('exit')).toEqual(['Jan 21, 2027 · Exit Sign']);
  expect(await words('tuba')).toEqual(['No matching shows.']);
});
