/*
 * Draws the links that choose a span of shows and checks which one is marked for a given query,
 * and that a search survives a change of span.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import { comingShows, opensOnToday, showSpans } from './show-spans.ts';

/**
 * Gives undefined if no link is marked, as for a query with just a scene.
 */
const chosen = (query: string) =>
  built(showSpans(new URLSearchParams(query))).querySelector('[aria-current]')?.textContent;

test('the list of shows opens on what comes next, and a search or an unchanged filter keeps to the chosen ones', () => {
  expect(
    ['', 'page=2', 'order=newest', 'order=newest&q=rust', 'status=draft&order=newest', 'scene=x'].map(chosen),
  ).toEqual(['Today & next', 'Today & next', 'All', 'All', 'Drafts', undefined]);
  const applied = comingShows(new URLSearchParams());
  expect(chosen(`${applied}`)).toBe('Today & next');
  applied.set('q', 'rust');
  const links = built(showSpans(applied)).querySelectorAll('a');
  expect([...links].map(({ hash }) => new URLSearchParams(hash.split('?')[1]).get('q'))).toEqual(Array(4).fill('rust'));
  expect(opensOnToday('venues', new URLSearchParams())).toBe(false);
});
