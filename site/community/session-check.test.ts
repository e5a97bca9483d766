/*
 * Lets an open page of `tomas` compare its session with the one the server reports, and counts how
 * often the page is reloaded and drawn. `refresh` is a mock that does not store the new session,
 * so the token left in the state shows whether the check itself has renewed it.
 */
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
/**
 * The page starts with the token `old`, and answers made by `session` carry `new`. The counts are
 * totals, so they rely on the mocks being cleared after each test.
 */
const check = async (now: Session) => {
  state.session = { ...session('tomas', { admission: { approved: true } }), csrf: 'old' };
  vi.spyOn(window, 'fetch').mockResolvedValueOnce(Response.json(now));
  await checkSession({ state, refresh, render });
  return { token: state.session.csrf, taken: refresh.mock.calls.length, drawn: render.mock.calls.length };
};

beforeEach(() => {
  watchTyping();
  fill(document.body, html`<form><label>Memory<textarea name="text"></textarea></label></form>`);
});
afterEach(() => {
  vi.clearAllMocks();
  vi.restoreAllMocks();
});

// The restricted member gets both the new token and a reload, as the token is renewed before the
// standing is compared. For `juno` the ids differ, so the old token stays until a refresh replaces
// the session.
test.each([
  ['the same member under a new token', session('tomas', { admission: { approved: true } }), 'new', 0],
  ['a member who was restricted', session('tomas', { admission: { approved: false } }), 'new', 1],
  ['another member', session('juno', { admission: { approved: true } }), 'old', 1],
  ['nobody, which the next step says', { csrf: 'new' }, 'old', 0],
] as const)('an open page that finds %s', async (_, now, token, times) => {
  expect(await check(now as Session)).toEqual({ token, taken: times, drawn: times });
});

// The answer names `juno`, but it is ignored while the browser is offline.
test('without a connection nobody is taken for somebody else', async () => {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  expect(await check(session('juno'))).toEqual({ token: 'old', taken: 0, drawn: 0 });
});

test('what somebody was writing stays when only their standing has changed', async () => {
  // Typing holds back only the drawing. The new standing is still taken over by `refresh`.
  await userEvent.fill(document.querySelector('textarea') as Element, 'The first night');
  expect(await check(session('tomas', { admission: { approved: false } }))).toMatchObject({ taken: 1, drawn: 0 });
});
