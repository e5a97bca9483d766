/*
 * Sends requests through one shared `api` while `window.fetch` hands out queued answers, and
 * checks what callers get back and which callbacks run. The state and the mocks also live through
 * the whole run, so a session set by one test is still in force in the next. Clearing the mocks
 * between tests removes their recorded calls but not answers still queued, so each test has to use
 * up what it queues.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  type ApiError,
  fateHeader,
  isUnanswered,
  mayBeDone,
  messageOf,
  statusOf,
  unreachable,
} from '../kit/answers.ts';
import type { Session } from '../records/session-records.ts';
import { createApi } from './server-calls.ts';
import { createState } from './session-keeper.ts';

const state = createState();
const resume = vi.fn();
const pause = vi.fn(() => resume);
/**
 * Records which answers reach the live counts. Polls and answers for a replaced session must not
 * show up here.
 */
const answered = vi.fn();
/**
 * By default the session stays unknown, so a 403 goes to the caller without a second request.
 */
const checkSession = vi.fn(async (): Promise<Session | undefined> => undefined);
const api = createApi({ state, pause, answered, checkSession });
const server = vi.spyOn(window, 'fetch');
/**
 * A body can be read only once, so each expected request needs its own response.
 */
const answers = (body: string, status = 200) => server.mockResolvedValueOnce(new Response(body, { status }));

afterEach(() => vi.clearAllMocks());

// The last column is the status the caller may see. Bodies that are not JSON give none, even with
// a 200, because nothing shows that the community server itself has answered.
test.each([
  ['{"error":"The door is full."}', 500, 'The door is full.', 500],
  ['{}', 404, 'Please try again.', 404],
  ['<h1>Bad gateway</h1>', 502, 'Community accounts are not running on this host yet.', undefined],
  ['<h1>Welcome</h1>', 200, 'Community accounts are not running on this host yet.', undefined],
])('%s with status %i fails with “%s”', async (body, status, message, known) => {
  answers(body, status);
  await expect(api('/shows')).rejects.toMatchObject({ message, ...(known && { status: known }) });
  // The first call has used up its answer, so the same one is queued again to look at the failure
  // itself.
  answers(body, status);
  const failure = (await api('/shows').catch((reason) => reason)) as ApiError;
  // Only the 404 rules out that the request took effect. After a 500 or an unreadable answer it
  // may have been done.
  expect([failure.status, mayBeDone(failure)]).toEqual([known, known !== 404]);
});

test('a write carries the session token, and a staff write holds polls back until it has ended', async () => {
  state.session = { csrf: 'token' };
  answers('{"error":"No."}', 403);
  await api('/workspace/tasks', 'POST', { a: 1 }).catch(() => {});
  const sent = server.mock.calls[0]?.[1] as RequestInit;
  expect(sent.headers).toMatchObject({ 'X-CSRF-Token': 'token' });
  expect(sent.body).toBe('{"a":1}');
  // The write failed with a 403, yet the pause has ended, as `resume` is called in a `finally`
  // block.
  expect([pause.mock.calls.length, resume.mock.calls.length]).toEqual([1, 1]);
  answers('{}');
  // Reading from a staff route must not pause polls, so the count below stays at 1.
  await api('/workspace/tasks');
  // The heartbeat of a shared page does not count as a write either.
  answers('{}');
  await api('/workspace/shows/exit-sign/live', 'POST', {});
  expect(pause).toHaveBeenCalledTimes(1);
});

test('a saved write whose answer is no record tells no live counts', async () => {
  // The first three bodies are valid JSON but no objects. The caller still gets them unchanged,
  // while only the fourth is passed on.
  for (const body of ['true', 'null', '"saved"', '{"unread":1}']) {
    answers(body);
    expect(await api('/save', 'POST', {})).toEqual(JSON.parse(body));
  }
  expect(answered.mock.calls).toEqual([['/save', { unread: 1 }]]);
});

test('a write goes on under the new token of a member who signed in again elsewhere', async () => {
  const write = async (token: string) => {
    state.session = { csrf: 'old' };
    // Changes the token inside the same session object, as the real check does. The call notices
    // the repeat is needed by comparing the token before and after.
    checkSession.mockImplementationOnce(async () => {
      state.session.csrf = token;
      return state.session;
    });
    answers('{"error":"This page is out of date."}', 403);
    // Only sent if the write is repeated. With the token `old` nothing has changed, so this answer
    // stays in the queue.
    answers('{"saved":true}');
    return api('/save', 'POST', { a: 1 }).catch(({ status }) => status);
  };
  expect(await write('new')).toEqual({ saved: true });
  expect(server.mock.lastCall?.[1]).toMatchObject({ headers: { 'X-CSRF-Token': 'new' }, body: '{"a":1}' });
  expect(await write('old')).toBe(403);
  // Drops the answer left over from the second write, which the next test would otherwise receive.
  server.mockReset();
});

test('whoever is signed in no longer reads what to do, and keeps the page', async () => {
  state.session = { csrf: 'old', user: { id: 'juno' } } as Session;
  // The check finds nobody signed in while the page still holds `juno`, so the write fails before
  // it is repeated.
  checkSession.mockResolvedValueOnce({});
  answers('{"error":"This page is out of date."}', 403);
  await expect(api('/save', 'POST', {})).rejects.toThrow('Sign in to continue.');
});

test('live counts that come with a write are dropped when another session is in force', async () => {
  const write = () => api('/save', 'POST', {});
  answers('{"unreadFollowPosts":3}');
  await write();
  expect(answered).toHaveBeenCalledWith('/save', { unreadFollowPosts: 3 });
  // A poll that was sent before a write of the staff must not bring back the old counts.
  answers('{"unreadFollowPosts":1}');
  await api('/presence', 'POST', {});
  // The promise below stores its resolver here at once, so the test decides when the answer
  // arrives.
  let arrive = (_: Response) => {};
  server.mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)));
  const late = write();
  // A new object is enough to count as another session, because the call compares identity and not
  // content.
  state.session = {} as Session;
  arrive(new Response('{"unreadFollowPosts":9}'));
  await late;
  expect(answered).toHaveBeenCalledTimes(1);
});

test.each([
  ['a browser', () => server.mockRejectedValueOnce(new TypeError('Load failed')), unreachable],
  [
    'the desktop edition',
    () => {
      // This header marks an answer that did not come from the server. It takes precedence over
      // the 503, so the caller sees no status but keeps the text.
      const headers = { [fateHeader]: 'unsent' };
      server.mockResolvedValueOnce(new Response('{"error":"Not offline."}', { status: 503, headers }));
    },
    'Not offline.',
  ],
])('%s without a connection fails alike: no status, and words that say what to do', async (_, cut, message) => {
  cut();
  const failure = await api('/saves').catch((reason) => reason);
  expect([isUnanswered(failure), statusOf(failure), messageOf(failure)]).toEqual([true, undefined, message]);
});
