import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { watchTyping } from '../kit/forms/typing.ts';
import { fill, html } from '../kit/markup.ts';
import type { Session } from '../records/session-records.ts';
import { checkSession } from './session-check.ts';
import { createState } from './session-keeper.ts';

const session = (id: string, more: object = {}) => ({ csrf: 'new', user: { id, username: id }, ...more }) as Session;

const refresh = vi.fn(async () => {});
const render = vi.fn();
const state = createState();
const check = async (now: Session) => {
  state.session = { ...session('tomas', { admission: { approved: true } }), csrf: 'old' };
  vi.spyOn(window, 'fetch').mockResolvedValueOnce(Response.json(now));
  await checkSession({ state, refresh, render, toast: () => {} });
  return { token: state.session.csrf, taken: refresh.mock.calls.length, drawn: render.mock.calls.length };
};

beforeEach(() => {
  watchTyping();
  fill(document.body, html`<form><label>Memory<textarea name="text"></textarea></label></form>`);
});
afterEach(() => vi.clearAllMocks());

test.each([
  ['the same member under a new token', session('tomas', { admission: { approved: true } }), 'new', 0],
  ['a member who was restricted', session('tomas', { admission: { approved: false } }), 'new', 1],
  ['another member', session('juno', { admission: { approved: true } }), 'old', 1],
  ['nobody, which the next step says', { csrf: 'new' }, 'old', 0],
  ['the desktop edition’s store, which has no token', { ...session('juno'), csrf: '' }, 'old', 0],
] as const)('an open page that finds %s', async (_, now, token, times) => {
  expect(await check(now as Session)).toEqual({ token, taken: times, drawn: times });
});

test('what somebody was writing stays while they are the same, and can be copied once another is there', async () => {
  await userEvent.fill(document.querySelector('textarea') as Element, 'The first night');
  expect(await check(session('tomas', { admission: { approved: false } }))).toMatchObject({ taken: 1, drawn: 0 });
  expect(await check(session('juno'))).toMatchObject({ taken: 2, drawn: 1 });
  const dialog = document.querySelector('dialog[open]');
  expect(dialog?.textContent).toContain('@juno has signed in.');
  expect(dialog?.querySelector<HTMLTextAreaElement>('textarea, input')?.value).toBe('The first night');
});
