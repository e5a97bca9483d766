/*
 * Presses real buttons in a browser page and follows each press through the actions of the shows
 * room to the request it sends. Requests wait in a queue until the test answers or fails them, so
 * the state between press and answer can be checked. The room, its state and the main element are
 * made once and shared, so hooks reset part of them around each test. A usual test fills the main
 * element, presses, takes the request with `written`, answers it and polls for the result.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html } from '../kit/markup.ts';
import type { ScreenHelpers } from '../kit/room.ts';
import { followButton } from '../kit/widgets/follow-button.ts';
import { reactionButtons } from '../kit/widgets/reactions.ts';
import { openRoom as openShowsRoom } from './room.ts';

/** The requests that were sent. The test decides when each is answered. */
const sent: { route: string; body: unknown; answer(value?: unknown): void; fail(message: string): void }[] = [];
/**
 * Only the user, `saved` and `following` are reset before each test; changes to the other fields
 * carry over into later tests.
 */
const state = {
  session: { user: { id: 'me' } },
  saved: new Set<string>(),
  following: new Set<string>(),
  followers: new Set(['u1']),
  requested: new Set<string>(),
  connectionCounts: { following: 0 },
};
const shell = {
  state,
  // Read at every call, so a test can change the user while a request is still open.
  userId: () => state.session.user.id,
  auth: vi.fn(),
  toast: vi.fn(),
  render: vi.fn(async () => true),
  loadCatalog: async () => {},
  // The promise stays open until the test calls `answer` or `fail`; nothing settles by itself.
  api: (route: string, _: string, body: unknown) =>
    new Promise((answer, reject) => sent.push({ route, body, answer, fail: (said) => reject(new Error(said)) })),
};
const { actions, listeners } = openShowsRoom(shell as unknown as ScreenHelpers);
const reacting = listeners?.find(({ hook }) => hook === '[data-react]');

const main = document.createElement('main');
main.id = 'community-main';
// One listener serves whatever markup is filled in later. A press may land on an element inside a
// button, hence `closest`. Reaction buttons go to their own listener, others to the action they
// name.
main.addEventListener('click', (event) => {
  const button = event.target instanceof Element && event.target.closest<HTMLElement>('button');
  if (!button) return;
  if (button.dataset.react) reacting?.run(button, event as never);
  else actions?.[button.dataset.action ?? '']?.(button, event);
});
/**
 * Presses the first match only, so with several copies the others show whether they follow along.
 */
const press = (selector: string) => userEvent.click(main.querySelector(selector) as Element);
/** The next write, as soon as it arrives. */
const written = async () => {
  // Waits for exactly one open request, and two at once would fail. Taking it off the queue lets
  // the next call wait for a new one.
  await expect.poll(() => sent.length).toBe(1);
  return sent.shift() as (typeof sent)[number];
};
/**
 * Queries afresh at each call, so polling also sees buttons that have been replaced or removed.
 */
const all = (selector: string) => [...main.querySelectorAll<HTMLButtonElement>(selector)];
const texts = (selector: string) => all(selector).map(({ textContent }) => textContent);

beforeEach(() => {
  document.body.append(main);
  state.session.user.id = 'me';
  state.saved.clear();
  state.following.clear();
  // Sets the address without firing a `hashchange` event or adding a history entry.
  history.replaceState(null, '', '#/shows');
});
afterEach(() => {
  // Empties the array in place, because `api` keeps pushing to this same one.
  sent.length = 0;
  vi.clearAllMocks();
  // The undo button is looked up in the whole document, so a notice left behind could be pressed
  // by a later test.
  document.querySelector('.plans-undo')?.remove();
  history.replaceState(null, '', location.pathname);
});

const row = (show: string) =>
  html`<article class="event-card"><a href="#/event/${show}">${show}</a><button type="button" data-action="save" data-id="${show}">Save show</button></article>`;

test('every copy of a save button acts as one, and the save can be taken back', async () => {
  fill(main, html`${row('s1')}${row('s1')}${row('s2')}`);
  await press('button');
  const save = await written();
  // Before any answer both copies for s1 are locked, while s2 stays free.
  expect(all('button').map(({ disabled }) => disabled)).toEqual([true, true, false]);
  expect(save.body).toEqual({ eventId: 's1', saved: true });
  save.answer();
  await expect.poll(() => texts('button')).toEqual(['Saved ✓', 'Saved ✓', 'Save show']);
  // Focus must end on the copy that was pressed, not on its twin.
  await expect.poll(() => document.activeElement).toBe(all('button')[0]);
  await userEvent.click(document.querySelector('.plans-undo button') as Element);
  const undo = await written();
  expect(undo.body).toEqual({ eventId: 's1', saved: false });
  undo.answer();
  await expect.poll(() => shell.render).toHaveBeenCalled();
  expect(state.saved.size).toBe(0);
});

test('a save that fails, or belongs to somebody who has left, changes nothing', async () => {
  fill(main, row('s1'));
  await press('button');
  (await written()).fail('The line is busy.');
  await expect.poll(() => shell.toast).toHaveBeenCalledWith('The line is busy. Try again.');
  // The second press also shows that the failure left the button usable.
  await press('button');
  const save = await written();
  // The user changes between request and answer. The answer is a success, yet it must only unlock
  // the button, without marking the show as saved for the newcomer.
  state.session.user.id = 'other';
  save.answer();
  await expect.poll(() => all('button')[0]?.disabled).toBe(false);
  expect(texts('button')).toEqual(['Save show']);
  expect(state.saved.size).toBe(0);
});

test('a show that is no longer saved leaves the list of saved shows', async () => {
  // Replaces the address set before each test, since leaving the list is expected on the member's
  // own page.
  history.replaceState(null, '', '#/me');
  fill(main, html`${row('s1')}${row('s2')}`);
  // Both shows start as saved, so a press takes them off, although `row` always writes "Save
  // show".
  state.saved.add('s1').add('s2');
  await press('[data-id=s1]');
  (await written()).answer();
  await expect.poll(() => all('article')).toHaveLength(1);
  // With the pressed button gone, focus moves to the link of the remaining row. No render is
  // needed until the last row leaves.
  await expect.poll(() => document.activeElement).toBe(main.querySelector('a'));
  expect(shell.render).not.toHaveBeenCalled();
  await press('[data-id=s2]');
  (await written()).answer();
  await expect.poll(() => shell.render).toHaveBeenCalled();
});

test('a private member is asked first, and the request can be withdrawn', async () => {
  fill(main, html`${followButton(state as never, 'profile', 'u1')}${followButton(state as never, 'profile', 'u1')}`);
  // The label comes from u1 being among the followers while not yet followed.
  expect(texts('button')).toEqual(['Follow back', 'Follow back']);
  await press('button');
  const ask = await written();
  expect(ask.body).toEqual({ type: 'profile', id: 'u1', following: true });
  // The answer decides, not the wish: following was asked for, but a request is all that was
  // granted.
  ask.answer({ following: false, requested: true });
  await expect.poll(() => texts('button')).toEqual(['Requested ✓', 'Requested ✓']);
  expect(all('button')[1]?.title).toBe('Cancel follow request');
  await press('button');
  const withdraw = await written();
  expect(withdraw.body).toEqual({ type: 'profile', id: 'u1', following: false });
  withdraw.answer({ following: false });
  await expect.poll(() => texts('button')).toEqual(['Follow back', 'Follow back']);
  // A request is not a follow, so the count stands at 0 after asking and withdrawing.
  expect(state.connectionCounts.following).toBe(0);
});

test('of quick reactions the first and the last are sent', async () => {
  const counts = (['happy', 'dead', 'tired'] as const).map((kind) => ({ kind, count: 1 }));
  const item = { type: 'event', id: 's1' };
  // Two bars for the same item, both starting from a reaction of "love".
  const bar = () =>
    html`<div data-reaction-type="event" data-reaction-id="s1" data-mine="love">${reactionButtons({ counts, mine: 'love' })}</div>`;
  fill(main, html`${bar()}${bar()}`);
  await press('[data-react=happy]');
  const first = await written();
  // Both presses come while "happy" is unanswered, the second in the other bar. "tired" replaces
  // "dead" as the waiting choice, and the queue stays empty because `written` has already taken
  // "happy".
  await press('[data-react=dead]');
  await press('div:last-of-type > [data-react=tired]');
  await expect.poll(() => all('[data-pending-reaction=tired]')).toHaveLength(1);
  expect([first.body, sent.length]).toEqual([{ ...item, kind: 'happy' }, 0]);
  // This answer releases the waiting choice; "dead" is never sent.
  first.answer({ ...item, counts, mine: 'happy' });
  const last = await written();
  expect(last.body).toEqual({ ...item, kind: 'tired' });
  last.answer({ ...item, counts, mine: 'tired' });
  await expect.poll(() => texts('div > .selected')).toEqual(['(9_9) 1', '(9_9) 1']);
  await expect.poll(() => all('[data-reaction-busy]')).toHaveLength(0);
  // Pressing the reaction already chosen takes it back, which is sent as a kind of null.
  await press('[data-react=tired]');
  expect((await written()).body).toEqual({ ...item, kind: null });
});
