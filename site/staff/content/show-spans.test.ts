import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import { opensOnToday, showSpans } from './show-spans.ts';

const chosen = (query: string) =>
  built(showSpans(new URLSearchParams(query))).querySelector('[aria-current]')?.textContent;

test('the list of shows opens on what comes next, also on its later pages, and a search looks through all of them', () => {
  expect(
    ['', 'page=2', 'order=newest', 'order=newest&q=rust', 'status=draft&order=newest', 'scene=x'].map(chosen),
  ).toEqual(['Today & next', 'Today & next', 'All', 'All', 'Drafts', undefined]);
  expect(opensOnToday('venues', new URLSearchParams())).toBe(false);
});
