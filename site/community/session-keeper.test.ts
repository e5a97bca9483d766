/*
 * Drives the session keeper through signing in, signing out and lost or late answers, with a fake
 * server whose answers the test releases one by one. This makes it possible to replace the session
 * while a request is still open and to see that the old answer changes nothing. Most tests start
 * with `ines` signed in and her catalogue loaded, while the last two open a fresh keeper to watch
 * the first load.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { apiError } from '../kit/answers.ts';
import type { Session } from '../records/session-records.ts';
import { createSessionKeeper, createState } from './session-keeper.ts';
import { startAnew } from './start-anew.ts';

vi.mock('./start-anew.ts', () => ({ startAnew: vi.fn() }));

const ines = { user: { id: 'ines', permissions: [] }, csrf: 'a' } as unknown as Session;
const member = { savedEventIds: ['show-1'], follows: { follows: [{ type: 'artist', id: 'b' }] }, photoCredits: {} };

/** A fake server that answers each request only when the test says so. */
const open = () => {
  const state = createState();
  const calls: string[] = [];
  // Holds one open request per route. A second request to the same route would take the place of
  // the first, so answer them in turn.
  const waiting = new Map<string, { resolve(answer: unknown): void; reject(failure: Error): void }>();
  const live = { start: vi.fn(), stop: vi.fn() };
  const keeper = createSessionKeeper({
    state,
    live,
    api: ((route: string) => {
      calls.push(route);
      return new Promise((resolve, reject) => waiting.set(route, { resolve, reject }));
    }) as never,
    // Only the shows list opens without the catalogue. Any other route, or none, makes `refresh`
    // wait for `/bootstrap`.
    opensLight: (hash) => hash === '#/shows',
    replaced: () => {},
  });
  const answer = async (route: string, value: unknown) => {
    // The keeper may send a request only some steps later, so this waits for it. Removing the
    // entry afterwards makes the next call wait for a new request to the same route.
    await vi.waitFor(() => expect(waiting.has(route)).toBe(true));
    const call = waiting.get(route);
    waiting.delete(route);
    if (value instanceof Error) call?.reject(value);
    else call?.resolve(value);
    await Promise.resolve();
  };
  return { state, calls, live, keeper, answer };
};

let town: ReturnType<typeof open>;
beforeEach(async () => {
  town = open();
  const refresh = town.keeper.refresh();
  await town.answer('/session', ines);
  await town.answer('/bootstrap?include=member', { events: [{ id: 'show-1' }], member });
  await refresh;
});

test('after signing out nothing of the member stays, and no late answer brings them back', async () => {
  const { state, keeper, answer, live } = town;
  expect([...state.saved, ...state.following]).toEqual(['show-1', 'artist:b']);
  // This refresh is still waiting for `/session` when the member signs out. Its answer comes last
  // and must be dropped.
  const late = keeper.refresh();
  const end = keeper.end();
  // A 401 means that the session is already over, so signing out goes on as if it had succeeded.
  await answer('/logout', apiError('Sign in to continue.', 401));
  await end;
  await answer('/session', ines);
  await late;
  expect(state.session.user).toBeUndefined();
  expect(state.saved.size + state.following.size).toBe(0);
  expect(live.stop).toHaveBeenCalled();
});

test('another member than the last one starts anew, also after the session ran out', async () => {
  const { keeper, state } = town;
  const anew = vi.mocked(startAnew);
  // The session runs out, but the keeper remembers `ines` as the last member, which the next two
  // calls are compared with.
  await keeper.refresh({ session: {} });
  // The shows list is used so that no catalogue is requested. Nobody answers `/bootstrap` here,
  // and the test would hang.
  await keeper.refresh({ session: { ...ines, csrf: 'b' }, initialRoute: '#/shows' });
  expect([anew.mock.calls.length, state.session.csrf]).toEqual([0, 'b']);
  await keeper.refresh({ session: { user: { id: 'juno' } } as Session });
  // The token is still `b`, as the page starts anew before the session of `juno` is stored.
  expect([anew.mock.calls.length, state.session.csrf]).toEqual([1, 'b']);
});

test('a sign-out that the server refuses leaves the member signed in', async () => {
  const { state, keeper, answer } = town;
  const end = keeper.end();
  await answer('/logout', apiError('Busy.', 503));
  await expect(end).rejects.toThrow('Busy.');
  expect(state.session.user?.id).toBe('ines');
});

test('a visit that begins on the shows list loads the catalogue once, when a page first needs it', async () => {
  // A separate keeper is needed, because the one from `beforeEach` already has its catalogue.
  const { calls, keeper, answer, state } = open();
  const refresh = keeper.refresh({ initialRoute: '#/shows' });
  await answer('/session', ines);
  await refresh;
  const shows = keeper.discoveryRequest('/show-discovery');
  await answer('/show-discovery?include=member', { events: [], member });
  // The member's part is taken out of the answer and applied to the state instead.
  expect(await shows).toEqual({ events: [] });
  expect(state.saved.has('show-1')).toBe(true);
  // Both calls share one request. The third call below sends none, as the catalogue is held by
  // then.
  const needs = [keeper.needCatalog(), keeper.needCatalog()];
  await answer('/bootstrap?include=member', { events: [], member });
  await Promise.all(needs);
  await keeper.needCatalog();
  expect(calls).toEqual(['/session', '/show-discovery?include=member', '/bootstrap?include=member']);
});

test('a catalogue that was lost, or that came for a replaced session, is asked for again', async () => {
  const { keeper, answer, state, live } = open();
  const refresh = keeper.refresh();
  await answer('/session', ines);
  await answer('/bootstrap?include=member', apiError('Busy.', 503));
  await expect(refresh).rejects.toThrow('Busy.');
  // Live updates start although the catalogue failed, since the member is signed in all the same.
  expect(live.start).toHaveBeenCalled();

  const saved = keeper.needCatalog().then(() => [...state.saved]);
  const reload = keeper.reload();
  // The copy matters: a catalogue belongs to one session object, so the same object would not
  // count as a replacement.
  await answer('/session', { ...ines });
  await reload;
  // Answers the request made for the old session. Its records are dropped, and `needCatalog` asks
  // once more for the new one.
  await answer('/bootstrap?include=member', { events: [], member: { ...member, savedEventIds: ['too late'] } });
  await answer('/bootstrap?include=member', { events: [], member });
  expect(await saved).toEqual(['show-1']);
});
