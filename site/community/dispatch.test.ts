/*
 * Checks in the browser how clicks and submits that reach the document are passed to the rows and
 * verbs of the rooms. One registry and one installed dispatch serve every test, and the markup is
 * first drawn into a shared main element. Late rooms are stubbed to have nothing on the way,
 * except where a test queues an answer. Only the heard hooks are emptied between tests, so calls
 * counted on the mocks can carry over.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html } from '../kit/markup.ts';
import type { Listener } from '../kit/room.ts';
import { installDispatch } from './dispatch.ts';
import type { LateRooms } from './late-rooms.ts';
import { createRoomRegistry, type RoomRegistry } from './room-registry.ts';

const page = document.createElement('main');
const toast = vi.fn();
const heard: string[] = [];
const slow = vi.fn(() => new Promise((resolve) => setTimeout(resolve, 80)));
const forElement = vi.fn<LateRooms['forElement']>(() => undefined);
let registry: RoomRegistry;
const listener = (place: number, hook: string, stops = false): Listener => ({
  on: 'click',
  place,
  hook,
  stops,
  run: () => heard.push(hook),
});

beforeAll(() => {
  document.body.append(page);
  const room = {
    name: 'test',
    actions: { slow, fail: () => Promise.reject(new Error('Not today.')) },
    listeners: [listener(30, 'main'), listener(20, 'a', true), listener(10, 'i')],
  };
  registry = createRoomRegistry([room]);
  // Unknown names are only reported when late is given, so the stub has to be there even though it
  // finds nothing.
  installDispatch(registry, { render: vi.fn(), toast }, { late: { forVerb: async () => [], forElement } });
});
afterEach(() => {
  heard.length = 0;
});

test('a verb runs for a press on its icon, and not again while it runs', async () => {
  fill(page, html`<button type="button" data-action="slow"><b>Go</b></button>`);
  const icon = page.querySelector('b') as Element;
  await userEvent.dblClick(icon);
  expect(slow).toHaveBeenCalledOnce();
  // Presses are ignored until the 80 ms of the first run are over, so this presses again until one
  // counts.
  await vi.waitFor(async () => {
    await userEvent.click(icon);
    expect(slow).toHaveBeenCalledTimes(2);
  });
});

test('a verb that fails says so', async () => {
  fill(page, html`<button data-action="fail">Go</button>`);
  await userEvent.click(page.querySelector('button') as Element);
  await vi.waitFor(() => expect(toast).toHaveBeenCalledExactlyOnceWith('Not today.'));
});

test('a verb or a form that no room knows is reported, and the form goes nowhere', async () => {
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  fill(page, html`<button data-action="slwo">Go</button><form id="lost"></form><form id="own"></form>`);
  // Inside main, the row that hooks main would count as a listener for the button, and its verb
  // would not be reported.
  document.body.append(...page.children);
  // This runs before the event bubbles to the document, so the form counts as taken and is not
  // reported.
  document.querySelector('#own')?.addEventListener('submit', (event) => event.preventDefault());
  for (const form of document.forms) form.requestSubmit();
  await userEvent.click(document.querySelector('button') as Element);
  expect(reported.mock.calls.map(([{ message }]) => message)).toEqual([
    'No room knows <form id="lost"></form>',
    'No room knows slwo',
  ]);
});

test('a press that a room still on its way listens for is heard by it, and not reported', async () => {
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {});
  reported.mockClear();
  const late = listener(50, '[data-action=late]', true);
  const opening = async () => {
    await new Promise((resolve) => setTimeout(resolve, 30));
    if (!registry.rows.listeners.includes(late)) registry.join({ name: 'late', listeners: [late] });
    return [{ name: 'late', listeners: [late] }];
  };
  // One press asks twice, once for the event and once for the unknown verb, but the room may join
  // only once.
  forElement.mockImplementationOnce(opening).mockImplementationOnce(opening);
  fill(page, html`<button data-action="late">Go</button>`);
  const button = page.querySelector('button') as Element;
  document.body.append(button);
  await userEvent.click(button);
  await expect.poll(() => heard).toContain('[data-action=late]');
  // A report would come only after the second answer, so its absence means nothing before that.
  await new Promise((resolve) => setTimeout(resolve, 30));
  expect(reported).not.toHaveBeenCalled();
});

test('rows hear a click in their order, until one stops it', async () => {
  fill(page, html`<a href="#/away"><i>x</i></a>`);
  await userEvent.click(page.querySelector('i') as Element);
  expect([heard, location.hash]).toEqual([['i', 'a'], '']);
});
