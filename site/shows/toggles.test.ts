import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html } from '../kit/markup.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import { followButton } from './follow-button.ts';
import { reactionButtons } from './reactions.ts';
import { openShowsRoom } from './room.ts';

/** The server's answers, each given when the test lets it. */
const sent: { route: string; body: unknown; answer(value?: unknown): void; fail(message: string): void }[] = [];
const state = {
  s: { user: { id: 'me' } },
  saved: new Set<string>(),
  following: new Set<string>(),
  followers: new Set(['u1']),
  requested: new Set<string>(),
  connectionCounts: { following: 0 },
};
const shell = {
  state,
  userId: () => state.s.user.id,
  auth: vi.fn(),
  toast: vi.fn(),
  render: vi.fn(async () => true),
  api: (route: string, _: string, body: unknown) =>
    new Promise((answer, reject) => sent.push({ route, body, answer, fail: (said) => reject(new Error(said)) })),
};
const { actions, listeners } = openShowsRoom(shell as unknown as ScreenHelpers);

const main = document.createElement('main');
main.id = 'community-main';
main.addEventListener('click', (event) => {
  const button = event.target instanceof Element && event.target.closest<HTMLElement>('button');
  if (!button) return;
  if (button.dataset.react) listeners?.[0]?.run(button, event as never);
  else actions?.[button.dataset.action ?? '']?.(button, event);
});
const settled = () => new Promise((resolve) => setTimeout(resolve, 30));
const press = async (selector: string) => {
  await userEvent.click(main.querySelector(selector) as Element);
  await settled();
};
const reply = async (value?: unknown) => {
  sent.shift()?.answer(value);
  await settled();
};
const all = (selector: string) => [...main.querySelectorAll<HTMLButtonElement>(selector)];
const texts = (selector: string) => all(selector).map(({ textContent }) => textContent);

beforeEach(() => {
  document.body.append(main);
  state.s.user.id = 'me';
  state.saved.clear();
  state.following.clear();
  history.replaceState(null, '', '#/shows');
});
afterEach(() => {
  sent.length = 0;
  vi.clearAllMocks();
  document.querySelector('.plans-undo')?.remove();
  history.replaceState(null, '', location.pathname);
});

const row = (show: string) =>
  html`<article class="event-card"><a href="#/event/${show}">${show}</a><button type="button" data-action="save" data-id="${show}">Save show</button></article>`;

test('every copy of a save button acts as one, and the save can be taken back', async () => {
  fill(main, html`${row('s1')}${row('s1')}${row('s2')}`);
  await press('button');
  expect(all('button').map(({ disabled }) => disabled)).toEqual([true, true, false]);
  expect(sent[0]?.body).toEqual({ eventId: 's1', saved: true });
  await reply();
  expect(texts('button')).toEqual(['Saved ✓', 'Saved ✓', 'Save show']);
  expect(document.activeElement).toBe(all('button')[0]);
  await userEvent.click(document.querySelector('.plans-undo button') as Element);
  expect(sent[0]?.body).toEqual({ eventId: 's1', saved: false });
  await reply();
  expect(state.saved.size).toBe(0);
  expect(shell.render).toHaveBeenCalled();
});

test('a save that fails, or belongs to somebody who has left, changes nothing', async () => {
  fill(main, row('s1'));
  await press('button');
  sent.shift()?.fail('The line is busy.');
  await settled();
  expect(shell.toast).toHaveBeenCalledWith('The line is busy. Try again.');
  await press('button');
  state.s.user.id = 'other';
  await reply();
  expect(texts('button')).toEqual(['Save show']);
  expect(all('button')[0]?.disabled).toBe(false);
  expect(state.saved.size).toBe(0);
});

test('a show that is no longer saved leaves the list of saved shows', async () => {
  history.replaceState(null, '', '#/me');
  fill(main, html`${row('s1')}${row('s2')}`);
  state.saved.add('s1').add('s2');
  await press('[data-id=s1]');
  await reply();
  await vi.waitFor(() => expect(all('article')).toHaveLength(1));
  expect(document.activeElement).toBe(main.querySelector('a'));
  expect(shell.render).not.toHaveBeenCalled();
  await press('[data-id=s2]');
  await reply();
  await vi.waitFor(() => expect(shell.render).toHaveBeenCalled());
});

test('a private member is asked first, and the request can be withdrawn', async () => {
  fill(main, html`${followButton(state as never, 'profile', 'u1')}${followButton(state as never, 'profile', 'u1')}`);
  expect(texts('button')).toEqual(['Follow back', 'Follow back']);
  await press('button');
  expect(sent[0]?.body).toEqual({ type: 'profile', id: 'u1', following: true });
  await reply({ following: false, requested: true });
  expect(texts('button')).toEqual(['Requested ✓', 'Requested ✓']);
  expect(all('button')[1]?.title).toBe('Cancel follow request');
  await press('button');
  expect(sent[0]?.body).toEqual({ type: 'profile', id: 'u1', following: false });
  await reply({ following: false });
  expect(texts('button')).toEqual(['Follow back', 'Follow back']);
  expect(state.connectionCounts.following).toBe(0);
});

test('of quick reactions the first and the last are sent', async () => {
  const counts = (['happy', 'dead', 'tired'] as const).map((kind) => ({ kind, count: 1 }));
  const bar = () =>
    html`<div data-reaction-type="event" data-reaction-id="s1" data-mine="love">${reactionButtons({ counts, mine: 'love' })}</div>`;
  fill(main, html`${bar()}${bar()}`);
  await press('[data-react=happy]');
  await press('[data-react=dead]');
  await press('div:last-of-type > [data-react=tired]');
  expect(sent.map(({ body }) => body)).toEqual([{ type: 'event', id: 's1', kind: 'happy' }]);
  await reply({ type: 'event', id: 's1', counts, mine: 'happy' });
  expect(sent.map(({ body }) => body)).toEqual([{ type: 'event', id: 's1', kind: 'tired' }]);
  await reply({ type: 'event', id: 's1', counts, mine: 'tired' });
  expect(texts('div > .selected')).toHaveLength(2);
  await press('[data-react=tired]');
  expect(sent[0]?.body).toEqual({ type: 'event', id: 's1', kind: null });
});
