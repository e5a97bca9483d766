import { afterEach, expect, test, vi } from 'vitest';
import type { Session } from '../records/session-records.ts';
import { createApi } from './server-calls.ts';
import { createState } from './session-keeper.ts';

const state = createState();
const resume = vi.fn();
const pause = vi.fn(() => resume);
const answered = vi.fn();
const api = createApi({ state, pause, answered });
const server = vi.spyOn(window, 'fetch');
const answers = (body: string, status = 200) => server.mockResolvedValueOnce(new Response(body, { status }));

afterEach(() => vi.clearAllMocks());

test.each([
  ['{"error":"The door is full."}', 500, 'The door is full.', 500],
  ['{}', 404, 'Please try again.', 404],
  ['<h1>Bad gateway</h1>', 502, 'Community accounts are not running on this host yet.', undefined],
  ['<h1>Welcome</h1>', 200, 'Community accounts are not running on this host yet.', undefined],
])('%s with status %i fails with “%s”', async (body, status, message, known) => {
  answers(body, status);
  await expect(api('/shows')).rejects.toMatchObject({ message, ...(known && { status: known }) });
  answers(body, status);
  expect(await api('/shows').catch((failure) => failure.status)).toBe(known);
});

test('a write carries the session token, and a staff write holds polls back until it has ended', async () => {
  state.session = { csrf: 'token' };
  answers('{"error":"No."}', 403);
  await api('/workspace/tasks', 'POST', { a: 1 }).catch(() => {});
  const sent = server.mock.calls[0]?.[1] as RequestInit;
  expect(sent.headers).toMatchObject({ 'X-CSRF-Token': 'token' });
  expect(sent.body).toBe('{"a":1}');
  expect([pause.mock.calls.length, resume.mock.calls.length]).toEqual([1, 1]);
  answers('{}');
  await api('/workspace/tasks');
  expect(pause).toHaveBeenCalledTimes(1);
});

test('a write goes on under the new token of a member who signed in again elsewhere, and of nobody else', async () => {
  const write = async (user: string) => {
    state.session = { csrf: 'old', user: { id: 'sol' } } as Session;
    answers('{"error":"This page is out of date."}', 403);
    answers(JSON.stringify({ csrf: 'new', user: { id: user } }));
    answers('{"saved":true}');
    return api('/save', 'POST', { a: 1 }).catch(({ status }) => status);
  };
  expect(await write('sol')).toEqual({ saved: true });
  expect(server.mock.lastCall?.[1]).toMatchObject({ headers: { 'X-CSRF-Token': 'new' }, body: '{"a":1}' });
  expect(await write('noor')).toBe(403);
  server.mockReset();
});

test('live counts that come with a write are dropped when another session is in force', async () => {
  const write = () => api('/save', 'POST', {});
  answers('{"unreadFollowPosts":3}');
  await write();
  expect(answered).toHaveBeenCalledWith('/save', { unreadFollowPosts: 3 });
  // A poll that a staff write has overtaken must not bring the old counts back this way.
  answers('{"unreadFollowPosts":1}');
  await api('/presence', 'POST', {});
  let arrive = (_: Response) => {};
  server.mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)));
  const late = write();
  state.session = {} as Session;
  arrive(new Response('{"unreadFollowPosts":9}'));
  await late;
  expect(answered).toHaveBeenCalledTimes(1);
});
