/*
 * Runs the head start together with the page's own `api` and records each route that reaches
 * `fetch`. A route that the page asks for but that is missing from the record was answered early.
 * Addresses and early answers belong to the window, so they are put back after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { dropEarly, headStart } from './head-start.ts';
import { createApi } from './server-calls.ts';
import { createState } from './session-keeper.ts';

const member = { user: { id: 'juno' } };
const api = createApi({ state: createState(), pause: () => () => {}, answered() {}, checkSession: async () => {} });
const standing = location.href;

/** Starts a visit at an address. Returns the routes that have been requested when the page gets its session. */
const begin = async (address: string, session: object) => {
  const asked: string[] = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (url) => {
    asked.push(String(url).replace('/api/community', ''));
    return Response.json(session);
  });
  history.replaceState(null, '', address);
  const show = 'event/([^/?]+)';
  headStart([[show, ['/events/$1', '/saves?of=$me'], []]], [[show, ['/entry/shows/$1'], []]], [], '');
  await api('/session');
  return asked;
};

afterEach(() => {
  history.replaceState(null, '', standing);
  vi.restoreAllMocks();
  dropEarly();
});

const ownReads = ['/events/owl', '/saves?of=juno'];
/**
 * Has an id, but no approval yet, so the visitor's routes are requested.
 */
const waiting = { ...member, admission: { approved: false } };

test.each([
  ['a member', '/community/#/event/owl', member, ownReads],
  ['a shared address', '/community/show/owl', member, ownReads],
  ['a visitor', '/community/show/owl', {}, ['/entry/shows/owl']],
  ['somebody who waits to be let in', '/community/#/event/owl', waiting, ['/entry/shows/owl']],
  ['a link from a mail', '/community/?verify=abc#/event/owl', member, []],
])('the first page of %s', async (_, address, session, reads) => {
  // `/session` is there once although the page asks for it too: its call took the early answer.
  // The other routes are already requested by then.
  expect(await begin(address, session)).toEqual(['/session', ...reads]);
});

test('an early answer is taken once, and not after a write other than presence', async () => {
  const asked = await begin('/community/#/event/owl', member);
  asked.length = 0;
  await api('/presence', 'POST');
  await api('/events/owl');
  await api('/events/owl');
  await api('/saves', 'POST');
  await api('/saves?of=juno');
  // The first read of `/events/owl` used the early answer, so only the second is listed. The write
  // to `/saves` made the early `/saves?of=juno` unusable, so that is requested again.
  expect(asked).toEqual(['/presence', '/events/owl', '/saves', '/saves?of=juno']);
});
