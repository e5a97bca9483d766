/*
 * Draws the real page for scene and identity into an element of its own and lets it talk to a
 * small server kept in memory. That server counts revisions and refuses a write that is based on
 * an old one, so the order of the saves is tested along with their content. A change on the page
 * goes through the listener to the save, and a redraw reads the server again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { apiError } from '../../kit/answers.ts';
import { mountCrewPickers } from '../../kit/forms/searchable-pickers.ts';
import { fill } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { IdentityContext } from '../../records/identity-records.ts';
import { createIdentityContextUI } from './identity-context.ts';

const main = document.createElement('main');
/**
 * A function, so each test starts from a fresh record. Eight scenes sit right at the border: the
 * browsing scene offers 8 items and stays a plain select, while the home scene has "Not selected"
 * as a ninth and becomes searchable. The travel scenes are missing on purpose of the first save.
 */
const record = (): IdentityContext => ({
  scenes: [1, 2, 3, 4, 5, 6, 7, 8].map((at) => ({ id: `c${at}`, name: `City ${at}` })),
  identities: [
    { value: 'person', name: 'Ines' },
    { value: 'artist:b1', name: 'Marrow' },
  ],
  shows: [{ id: 's1', date: '2026-05-08', title: 'Low Tide' }],
  preferences: {
    scene: { value: 'c1', revision: 3 },
    homeScene: { value: '', revision: 1 },
    actingAs: { value: 'person', revision: 7 },
    show: { value: '', revision: 2 },
  },
});

let server = record();
const sent = vi.fn();
const api = async (_: string, method?: string, body?: unknown) => {
  if (method === 'PUT') {
    sent(body);
    const { key, value, revision } = body as { key: 'actingAs'; value: string; revision: number };
    // Travel scenes have no entry at first, so their first save has to come with revision 0.
    const held = server.preferences[key] ?? { revision: 0 };
    // Throws before anything is stored, so a refused write leaves the record as it was.
    if (revision !== held.revision) throw apiError('This changed since you opened it.', 409);
    server = { ...server, preferences: { ...server.preferences, [key]: { value, revision: revision + 1 } } };
  }
  // A copy, as a real answer would be. Otherwise a test that changes the server's record would
  // change what the page holds, too.
  return structuredClone(server);
};
const draw = async () => {
  fill(main, await screen.page());
  mountCrewPickers(main);
  return true;
};
/**
 * Wrapped so that the redraws asked for by the screen can be counted; the drawing before each test
 * calls the plain function and does not count.
 */
const render = vi.fn(draw);
const screen = createIdentityContextUI({ api, render } as unknown as ScreenHelpers);
// Stands in for the room, which passes changes on to the screen. The result is not awaited, so
// quick changes overlap.
main.addEventListener('change', ({ target }) => void screen.save(target as HTMLSelectElement));

const field = (key: string) => main.querySelector(`[data-context-field="${key}"]`) as HTMLElement;
const list = (key: string) => field(key).querySelector('select') as HTMLSelectElement;
const said = (key: string) => field(key).querySelector('[data-context-status]')?.textContent;

beforeEach(async () => {
  document.body.append(main);
  server = record();
  await draw();
});
afterEach(() => vi.clearAllMocks());

test('each choice is saved by itself, with the revision that the last one brought', async () => {
  const announced = vi.fn();
  document.addEventListener('kx-identity-changed', announced);
  expect(field('scene').querySelector('[data-crew-picker]')).toBeNull();
  expect(field('homeScene').querySelector('[data-crew-picker]')).not.toBeNull();
  list('show').focus();
  await userEvent.selectOptions(list('show'), 's1');
  await userEvent.selectOptions(list('actingAs'), 'artist:b1');
  await userEvent.selectOptions(list('actingAs'), 'person');
  await vi.waitFor(() => expect(sent).toHaveBeenCalledTimes(3));
  // The second save of the identity carries 8, the revision that the first one brought back.
  expect(sent.mock.calls.map(([{ key, revision }]) => [key, revision])).toEqual([
    ['show', 2],
    ['actingAs', 7],
    ['actingAs', 8],
  ]);
  expect(said('actingAs')).toBe('Saved.');
  expect([...main.querySelectorAll('[data-context-show-links] a')].map((link) => link.getAttribute('href'))).toEqual([
    '#/work/show/s1/sheet',
    '#/production/s1',
    '#/work/assignments',
  ]);
  // Three saves are announced to the rest of the site, yet none of them makes the page redraw
  // itself.
  expect([announced.mock.calls.length, render.mock.calls.length]).toEqual([3, 0]);
});

test('a travel scene is added to the others, and taken away alone', async () => {
  const press = (name: string) => page.getByRole('checkbox', { name }).click();
  for (const name of ['City 1', 'City 3', 'City 1', 'City 3']) await press(name);
  await vi.waitFor(() => expect(sent).toHaveBeenCalledTimes(4));
  // Each save sends the full list of ticked boxes, not just the box that was pressed, so unticking
  // City 1 leaves City 3 alone in it.
  expect(sent.mock.calls.map(([{ value }]) => value)).toEqual([['c1'], ['c1', 'c3'], ['c3'], []]);
});

test('what was changed elsewhere stands on the page again, with a word about it', async () => {
  // Changed behind the page, which still holds revision 7, so the save below is refused.
  server.preferences.actingAs = { value: 'artist:b1', revision: 8 };
  list('actingAs').value = 'person';
  await screen.save(list('actingAs'));
  expect(list('actingAs').value).toBe('artist:b1');
  expect(said('actingAs')).toBe('This changed since you opened it.');
  server.preferences.actingAs = { value: 'person', revision: 9 };
  // An event from outside, as opposed to the screen's own, has to make the page read again.
  document.dispatchEvent(new CustomEvent('kx-identity-changed'));
  await vi.waitFor(() => expect(list('actingAs').value).toBe('person'));
});
