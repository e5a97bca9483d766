/*
 * Checks that rooms from a table load only when something needs them: an address, an element on
 * the page, a verb, a form or a screen. Each test builds a registry without rooms, the late rooms
 * and the real dispatch, then draws pages or clicks as a reader would. It also covers what a room
 * must catch up on when it comes late, such as the session and the page already drawn, and what
 * happens when loading fails.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { messageOf } from '../kit/answers.ts';
import { fill, html, type Markup } from '../kit/markup.ts';
import type { LateRoom, Room, Visit } from '../kit/room.ts';
import { installDispatch } from './dispatch.ts';
import { createLateRooms } from './late-rooms.ts';
import { createRoomRegistry } from './room-registry.ts';

const root = document.createElement('main');
let listening: AbortController;
// Ends the listeners of this test's dispatch, so that they do not answer the clicks of the next
// one.
afterEach(() => listening.abort());

/**
 * Makes a table row whose `load` gives a module with `openRoom`, as an import would. `load` is a
 * mock, so a test can let it fail.
 */
const row = (opens: Omit<LateRoom, 'load'>, room: Partial<Room> = {}) => ({
  ...opens,
  load: vi.fn(async () => ({ openRoom: () => ({ name: 'test', ...room }) })),
});

const open = (...table: LateRoom[]) => {
  document.body.replaceChildren(root);
  const toast = vi.fn();
  const registry = createRoomRegistry([], {
    // `late` is only created further down, and needs the registry itself. This works because the
    // function runs later, when a screen is asked for.
    openScreen: (name): Promise<unknown> => late.forScreen(name),
    failed: (failure) => toast(messageOf(failure)),
  });
  const late = createLateRooms(table, registry, {} as never);
  listening = new AbortController();
  installDispatch(registry, { render: vi.fn(), toast }, { late, signal: listening.signal });
  // Keeps the order of a real page change: the old page is left, the new markup is put in, and
  // then the rooms hear that it is drawn.
  const draw = (hash: string, markup: Markup = html``) => {
    registry.runSteps('leaving', { root });
    fill(root, markup);
    registry.runStepsInBackground('drawn', { root, visit: { hash } as Visit });
  };
  return { registry, late, toast, draw };
};

test('a room opens at its addresses alone, hears of the session, and keeps its rank whenever it came', async () => {
  const told: string[] = [];
  const room = (paths: string) =>
    row({ paths }, { steps: [{ at: 'session', name: paths, run: () => told.push(paths) }] });
  const { registry, late } = open(room('work/staff/vendors'), room('feed event/:show/photos'));
  const signIn = () => registry.runStepsInBackground('session', { session: {}, newActor: true });
  // The session is announced while both rooms are closed. They have to hear of it when they open.
  signIn();
  // None of these fits: `#/work/staff` is too short, `#/feedback` merely begins with the same
  // letters as `feed`, and `#/event/photos` has no part for `:show`.
  for (const elsewhere of ['#/work/staff', '#/feedback', '#/event/photos', '']) await late.forPage(elsewhere);
  expect(told).toEqual([]);
  // A query and further parts after the path still fit. `#/feed` belongs to the room that the
  // first address opened, so that room is not told twice.
  for (const hash of ['#/event/5/photos?page=2', '#/work/staff/vendors/7', '#/feed']) await late.forPage(hash);
  expect(told.splice(0)).toEqual(['feed event/:show/photos', 'work/staff/vendors']);
  signIn();
  // Once open, the rooms hear in the order of the table, not in the order in which they came.
  expect(told).toEqual(['work/staff/vendors', 'feed event/:show/photos']);
});

test('what adds to a page is given that page once, and not one that has gone', async () => {
  const drawn = vi.fn();
  const panel = (name: string): Partial<Room> => ({
    steps: [{ at: 'drawn', name, run: ({ visit }) => drawn(name, visit.hash) }],
  });
  const { draw, late } = open(row({ addsTo: 'me' }, panel('book')), row({ hooks: '[data-slot]' }, panel('posts')));
  draw('#/me');
  // Follows at once, while the room for `me` is still loading. When it comes, its page has gone,
  // so `book` must not be called.
  draw('#/band/5', html`<div data-slot></div>`);
  await late.forElement(root.firstElementChild as Element);
  await vi.waitFor(() => expect(drawn.mock.calls).toEqual([['posts', '#/band/5']]));
});

test('a room that does not come is missed aloud, and tried again', async () => {
  const drawn = vi.fn();
  const panel = row({ addsTo: 'me' }, { steps: [{ at: 'drawn', name: 'panel', run: drawn }] });
  // Fails the first time only; the second drawing has to call `load` again.
  panel.load.mockRejectedValueOnce(new Error('No line.'));
  const { draw, toast } = open(panel);
  draw('#/me');
  await vi.waitFor(() => expect(toast).toHaveBeenCalledWith('No line.'));
  draw('#/me');
  await vi.waitFor(() => expect(drawn).toHaveBeenCalledOnce());
});

test('a verb, a hook, a form and a screen reach their room while it is still closed', async () => {
  const done: string[] = [];
  const { registry } = open(
    row({ actions: 'view-photo' }, { actions: { 'view-photo': () => done.push('verb') } }),
    row(
      { hooks: '[data-like]' },
      {
        listeners: [
          { on: 'click', hook: '[data-like]', run: () => done.push('hook') },
          { on: 'pointerenter', hook: '[data-like]', run: () => done.push('pointer') },
        ],
      },
    ),
    row({ hooks: '#note' }, { forms: [{ form: '#note', onConflict: 'kept', send: () => done.push('form') }] }),
    row({ screens: ['plans'] }, { screens: { plans: async () => ({ share: () => done.push('screen') }) as never } }),
  );
  fill(
    root,
    html`<button data-action="view-photo"></button><button data-like></button><form id="note"><button></button></form>`,
  );
  // The real pointer of the browser may be where the buttons appear.
  root.style.pointerEvents = 'none';
  // The button in the form has no type, so a click on it submits the form.
  for (const button of root.querySelectorAll('button')) button.click();
  await registry.screen('plans').call('share', 'show');
  // Sorted, as each room loads by itself and the order in which they finish is not fixed.
  await vi.waitFor(() => expect(done.toSorted()).toEqual(['form', 'hook', 'screen', 'verb']));
  // The room is open by now, so its listener runs during the dispatch and there is nothing to wait
  // for. `pointerenter` does not bubble, unlike the clicks before.
  root.querySelector('[data-like]')?.dispatchEvent(new PointerEvent('pointerenter'));
  expect(done.at(-1)).toBe('pointer');
});
