/** The bridge against the preview server, with a simple host and a connection that can fail at any call. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createBridge } from '../../offline-bridge/bridge.ts';
import { createHost } from '../../offline-bridge/host.ts';
import type { ProductionView as View } from '../../site/records/production-records.ts';
import { visit } from '../../testing/visits.ts';
import { createApp } from '../server/app.ts';
import { openTown, type Town } from '../server/town.ts';

/**
 * Required lifts the optional marks of the top level only, so the tests can take `project`,
 * `guide` and `event` straight from an answer. Fields further down, such as `sheetFacts`, keep
 * theirs and still need `?.`.
 */
type ProductionView = Required<View>;

const show = '/workspace/shows/untitled-spring-thing';
const other = '/workspace/shows/rust-carnival';
let town: Town;
let app: ReturnType<typeof createApp>;
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});
// Two tests put the clock forward. Without this, the next test would start with a faked Date.
afterEach(() => vi.useRealTimers());

/**
 * Signs a member in and puts the bridge between a page's calls and the preview server. It comes
 * back online, with both shows copied to the store and the page holding a session token, so a test
 * may go offline at once. `call` goes through the bridge, `direct` goes around it to the server.
 */
const desktop = async () => {
  const browser = await visit(app, 'rafa.d');
  const host = createHost();
  const store = new Map<unknown, unknown>();
  const saves = [] as string[];
  const line = {
    status: '',
    /** Gets every call of the bridge to the server; `pass` sends it on. */
    meddle: (pass: () => Promise<Response>, _route: string) => pass(),
  };
  // Each request is answered, also those that need no result, because the answer carries the `id`
  // the bridge sent. The answer to `unreachable` is that the device is offline, and a key that was
  // not written yet gives no `result` at all, as JSON drops undefined.
  host.connect(({ id, command, key, value, text }) => {
    if (command === 'write') store.set(key, value);
    if (command === 'status') line.status = String(text);
    host.receive(
      JSON.stringify({ id, result: command === 'read' ? store.get(key) : { offline: command === 'unreachable' } }),
    );
  });
  // `line.meddle` is looked up at each call, so a test can replace it halfway. The save is counted
  // inside `pass`, once the server has accepted it; an answer that `meddle` then throws away still
  // counts, which is how a save that was sent twice would show.
  const network: typeof fetch = (input, options) =>
    line.meddle(async () => {
      const answer = await browser.ask(String(input), {
        ...options,
        headers: Object.fromEntries(new Headers(options?.headers)),
      });
      if (options?.method === 'PUT' && answer.ok) saves.push(String(input));
      return answer;
    }, String(input));
  const followed: string[] = [];
  const page = {
    openEntry() {},
    followed: (shows: string[]) => void followed.push(...shows),
    disconnected() {},
    reconnected() {},
    async showOutbox() {},
  };
  const bridge = createBridge({ host, network, base: () => 'http://localhost/community/', page });
  // Read anew by each `call`, so a token that `reload` fetches is used from the next call on. The
  // first read of the show goes out before there is one.
  let csrf = '';
  const call = async <Answer = ProductionView>(route: string, method = 'GET', data?: unknown) => {
    const body = data === undefined ? null : JSON.stringify(data);
    const answer = await bridge.fetch(`/api/community${route}`, { method, body, headers: { 'X-CSRF-Token': csrf } });
    return { status: answer.status, body: (await answer.json()) as Answer & { error?: string; csrf: string } };
  };
  // A new page sends its first reads together with that of the session.
  const first = call(show);
  // `first` is already under way and is awaited only afterwards, so the bridge has to cope with a
  // read that overtakes the session.
  csrf = (await call('/session')).body.csrf;
  await Promise.all([first, bridge.sync()]);
  await call(other);
  // Copies reach the store some time after the page has its answer. A test that went offline
  // before both are there would find nothing to read or edit.
  await vi.waitFor(() => expect([...store.keys()].filter((key) => String(key).startsWith('cache/'))).toHaveLength(2));
  const { device } = bridge;
  // Sets the flag itself and returns the sync, so a test can await the whole replay. `push` takes
  // the other way, a message from the host, and gives nothing to wait for.
  const reconnect = () => {
    device.offline = false;
    return bridge.sync();
  };
  const push = (offline: boolean) => host.receive({ command: 'connection', offline });
  /** Reads the session again, as a newly loaded page does. */
  const reload = async () => {
    csrf = (await call('/session')).body.csrf;
  };
  const outbox = () => device.outbox(device.account?.user ?? '');
  return { call, device, line, saves, store, followed, reconnect, push, reload, outbox, direct: browser.call };
};

type Call = Awaited<ReturnType<typeof desktop>>['call'];
/**
 * Reads the show first and saves against the revisions it finds, so a save rests on what this
 * caller sees now: the server's record online, the device's copy offline. Only the changed fields
 * are sent.
 */
const saveSheet = async (call: Call, fields: object, at = show) => {
  const { project, guide } = (await call(at)).body;
  return call(`${at}/guide/sheet`, 'PUT', {
    revision: project.revision,
    listingRevision: guide.sheetFacts?.listingRevision,
    fields,
  });
};
const summaryOf = ({ guide }: ProductionView) => guide.steps.find(({ id }) => id === 'assets')?.summary;
/**
 * Sends the summary it has just read as the base beside the new words. Unlike the sheet, this save
 * names no revision.
 */
const saveSummary = async (call: Call, summary: string) => {
  const base = { fields: {}, summary: summaryOf((await call(show)).body) };
  return call<{ summary: string }>(`${show}/guide/assets`, 'PUT', {
    patch: { base, changes: { fields: {}, summary } },
  });
};
/**
 * A second member on the same town, without a bridge. The order of the arguments is swapped to
 * that of `call`, so saveSheet works for both.
 */
const colleague = async (): Promise<Call> => {
  const { call } = await visit(app, 'sol');
  return ((route: string, method = 'GET', data?: unknown) => call(method, route, data)) as Call;
};

// A replay of two items makes seven calls.
test.each([1, 2, 3, 4, 5, 6, 7].flatMap((at) => [[at, 'before'] as const, [at, 'after'] as const]))(
  'the line drops at call %i of a replay, %s the server has it: nothing is lost or sent twice',
  async (at, when) => {
    // The four saves below make two waiting items, one for the summary and one for the sheet. With
    // `at` 3 and `after`, calls 1 and 2 pass, call 3 reaches the server but its answer is lost,
    // and the replay ends there.
    const { call, device, line, saves, reconnect, outbox, direct } = await desktop();
    device.offline = true;
    await saveSummary(call, 'First words');
    expect((await saveSummary(call, 'Better words')).body.summary).toBe('Better words');
    await saveSheet(call, { title: 'On a Train' });
    await saveSheet(call, { description: 'Between two tunnels.' });
    let calls = 0;
    line.meddle = async (pass) => {
      // Counts on past `at`, so the second replay meets no further fault.
      if (++calls !== at) return pass();
      if (when === 'after') await pass();
      throw new TypeError('Failed to fetch');
    };
    await reconnect();
    // A replay stops at its first failed call. For `at` 7 this also proves that there is a seventh
    // call.
    expect(calls).toBe(at);
    const said = (view: ProductionView) => [view.event.title, view.guide.sheetFacts?.description, summaryOf(view)];
    const written = ['On a Train', 'Between two tunnels.', 'Better words'];
    // Offline again, so that the next read shows the device's own view: whatever the broken replay
    // did or did not deliver, all three texts must be in it.
    device.offline = true;
    expect(said((await call(show)).body)).toEqual(written);
    await reconnect();
    expect(await outbox()).toEqual([]);
    // One accepted save per item over both replays. A third would mean that an item whose answer
    // was lost was written again.
    expect(saves).toHaveLength(2);
    expect(said((await direct<ProductionView>('GET', show)).body)).toEqual(written);
  },
);

/**
 * Lets the server carry out the first call to a guide route and then loses the answer. The line
 * mends itself before it throws, so just one answer is lost.
 */
const loseSaves = (line: Awaited<ReturnType<typeof desktop>>['line']) => {
  line.meddle = async (pass, route) => {
    const answer = await pass();
    if (!route.includes('/guide/')) return answer;
    line.meddle = (next) => next();
    throw new TypeError('Failed to fetch');
  };
};

// After a lost answer the server has 'First', while the device never heard that it was accepted.
// The next edit must recognise those words as its own instead of asking for a review.
test.each(
  (['title', 'summary'] as const).flatMap((field) => [[field, 'replay'] as const, [field, 'online save'] as const]),
)('writing on in the %s after the lost answer of the %s is no clash with oneself', async (field, lost) => {
  const { call, device, line, reconnect, outbox, direct } = await desktop();
  const save = (words: string) => (field === 'title' ? saveSheet(call, { title: words }) : saveSummary(call, words));
  // For a replay the first edit has to wait on the device; for an online save it goes straight out
  // and loses its answer there.
  device.offline = lost === 'replay';
  loseSaves(line);
  await save('First');
  if (lost === 'replay') await reconnect();
  device.offline = true;
  await save('First and second');
  await reconnect();
  const { body } = await direct<ProductionView>('GET', show);
  expect([await outbox(), field === 'title' ? body.event.title : summaryOf(body)]).toEqual([[], 'First and second']);
});

test('a page that began offline saves and reads on once the line is back', async () => {
  const { call, device, push, reload } = await desktop();
  device.offline = true;
  // The session is answered while the device is offline, and `csrf` is not fetched again in this
  // test. The 200 further down shows that the page can save after the line is back without another
  // reload.
  await reload();
  await saveSummary(call, 'On a train');
  push(false);
  // The host's message is only handled later, so the flag has to be awaited. The short interval
  // lets the read below come as early as possible, perhaps while the replay still runs.
  await vi.waitFor(() => expect(device.offline).toBe(false), { interval: 1 });
  expect(summaryOf((await call(show)).body)).toBe('On a train');
  expect((await saveSheet(call, { title: 'At home' })).status).toBe(200);
  // The connection is lost before the sheet is read again.
  device.offline = true;
  // The title was saved but never read back, so the bridge must have put it into its copy at the
  // save.
  expect((await call(show)).body.event.title).toBe('At home');
});

test('a line that comes back while a replay hangs on the old one is used', async () => {
  const { call, device, line, push, reconnect, outbox } = await desktop();
  device.offline = true;
  await saveSummary(call, 'Between tunnels');
  let giveUp = () => {};
  const hanging = new Promise<Response>((_, reject) => {
    giveUp = () => reject(new TypeError('Failed to fetch'));
  });
  // The first call of the replay hangs until `giveUp`; later ones pass.
  line.meddle = vi.fn((pass) => pass()).mockReturnValueOnce(hanging);
  const replay = reconnect();
  push(true);
  push(false);
  // Lets the two messages take effect before the old call fails. Its failure then belongs to a
  // line that has already been replaced and must not leave the device offline.
  await new Promise(setImmediate);
  giveUp();
  await replay;
  expect(await outbox()).toEqual([]);
});

// Both shows are changed on both sides. In `show` it is the same field, the title, which clashes;
// in `other` it is the description here and the title there, which go together.
test('an edit that clashes is set aside and holds its show; other shows and other fields go on', async () => {
  const { call, device, line, followed, reconnect, outbox } = await desktop();
  device.offline = true;
  await saveSheet(call, { title: 'Mine' });
  await saveSummary(call, 'Waits behind it');
  await saveSheet(call, { description: 'Mine too' }, other);
  const theirs = await colleague();
  await saveSheet(theirs, { title: 'Theirs' });
  await saveSheet(theirs, { title: 'Rust Carnival II' }, other);
  await reconnect();
  // The summary waits although it has no clash of its own, because it stands behind the sheet of
  // the same show. The item for `other` has gone.
  expect(await outbox()).toMatchObject([
    { state: 'review', error: expect.stringContaining('This show changed online.') },
    { state: 'pending' },
  ]);
  // The item under review is among the two that are counted as saved.
  expect(line.status).toBe('Online · 2 saved on device · 1 need review');
  // The page reloads both shows from the server.
  expect(followed).toEqual([other, show].map((address) => address.split('/').at(-1)));
  expect((await theirs(other)).body.guide.sheetFacts).toMatchObject({
    title: 'Rust Carnival II',
    description: 'Mine too',
  });
  // The device is online here. A direct save must not pass the edits that still wait for the same
  // show.
  expect((await saveSheet(call, { title: 'Overtaking' })).body.error).toContain('This show has saved offline edits.');
});

test.each([401, 429, 503])('a %i while the show is read leaves the edit waiting', async (status) => {
  const { call, device, line, reconnect, outbox } = await desktop();
  device.offline = true;
  await saveSheet(call, { title: 'Mine' });
  // Only the read of the show itself is refused. These answers tell of the session or the server,
  // not of the edit, so it must not go to review.
  line.meddle = async (pass, route) => (route.endsWith(show) ? new Response('{}', { status }) : pass());
  await reconnect();
  expect(await outbox()).toMatchObject([{ state: 'pending' }]);
});

test('what another member may do says nothing about an edit that waits', async () => {
  const { call, device, line, reconnect, outbox } = await desktop();
  device.offline = true;
  await saveSheet(call, { title: 'Mine' });
  line.meddle = async (pass, route) => {
    if (!route.endsWith(show)) return pass();
    // The member changes while the answer is on its way, so the empty rights are somebody else's.
    // Taken as the editor's own, they would condemn the edit.
    device.activeMember = 'somebody else';
    return Response.json({ rights: {} });
  };
  await reconnect();
  expect(await outbox()).toMatchObject([{ state: 'pending' }]);
});

test('a save whose connection drops is not queued, and the copy follows what was saved online', async () => {
  const { call, device, line, outbox } = await desktop();
  const { project, guide } = (await call(show)).body;
  await saveSummary(call, 'Saved online');
  line.meddle = () => Promise.reject(new TypeError('Failed to fetch'));
  // Built by hand from the record read above. saveSheet would read the show first and meet the
  // dead line there instead of during the save.
  const edit = {
    revision: project.revision,
    listingRevision: guide.sheetFacts?.listingRevision,
    fields: { title: 'Lost' },
  };
  expect((await call(`${show}/guide/sheet`, 'PUT', edit)).body.error).toContain('Connection dropped during the save.');
  expect([device.offline, await outbox()]).toEqual([true, []]);
  // The summary was not read again after it was saved, so the copy must have taken it from the
  // save.
  expect(summaryOf((await call(show)).body)).toBe('Saved online');
  expect((await saveSheet(call, { startTime: '21:00' }, other)).body.error).toBe(
    'These edits need the current online show record.',
  );
});

test('a locked schedule needs a connection', async () => {
  // Set before `desktop` makes its copies, because an offline edit is judged by the copy and not
  // by the server.
  const { dateRequest } = town.productions.get('untitled-spring-thing') ?? {};
  Object.assign(dateRequest ?? {}, { status: 'approved' });
  Object.assign(town.shows.get('untitled-spring-thing') ?? {}, { doorsTime: '19:00' });
  const { call, device } = await desktop();
  device.offline = true;
  const fixed = [{ date: '2031-05-01' }, { doorsTime: '19:15' }, { startTime: '20:00' }, { venueId: 'dry-dock-4' }];
  for (const change of fixed) expect((await saveSheet(call, change)).status).toBe(409);
  expect((await saveSheet(call, { title: 'Written on a Train' })).status).toBe(200);
});

test('once the lease is over, only what the bridge keeps asks to sign in', async () => {
  const { call, device, store } = await desktop();
  expect(store.get('session')).not.toContain('csrf');
  device.offline = true;
  // One hour past the 24 that a lease lasts. Only Date is faked, so real timeouts and `waitFor` go
  // on working.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 25 * 3_600_000 });
  // The show has a copy that signing in would open again, hence 401. The other two could not be
  // answered offline anyway and give 503.
  const answers = [call(show), call('/workspace/lead'), call('/workspace/agency/response', 'POST', {})];
  expect((await Promise.all(answers)).map(({ status }) => status)).toEqual([401, 503, 503]);
  expect((await call('/session')).body).toEqual({ user: null, csrf: null });
});

test('the status line says so when the lease ends, although nothing else happens', async () => {
  // Must come before `desktop`: a timeout that the bridge sets while it starts would otherwise be
  // a real one and not fire when the clock is moved.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  const { call, device, line } = await desktop();
  device.offline = true;
  await saveSheet(call, { title: 'Mine' });
  expect(line.status).toBe('Offline · 1 saved on device');
  await vi.advanceTimersByTimeAsync(24 * 3_600_000);
  expect(line.status).toBe('Offline · sign in online to prepare this device');
});

test('what was kept under a right that was taken away is not found again', async () => {
  const { call, device, reload } = await desktop();
  const rafa = [...town.accounts.values()].find(({ username }) => username === 'rafa.d');
  Object.assign(rafa ?? {}, { permissions: [{ capability: 'content', event_id: '*' }] });
  // Still online, so the bridge learns of the new permissions. The copy of the show was made under
  // the old ones and must no longer match.
  await reload();
  device.offline = true;
  expect((await call(show)).body.error).toContain('Open this screen online once');
});

test('writing on after a failed replay does not write over a colleague', async () => {
  const { call, device, line, reconnect, outbox } = await desktop();
  device.offline = true;
  await saveSheet(call, { title: 'Mine' });
  // The replay gets as far as the save, which fails without reaching the server.
  line.meddle = async (pass, route) => (route.endsWith('/sheet') ? new Response('{}', { status: 503 }) : pass());
  await reconnect();
  await saveSheet(await colleague(), { title: 'Theirs' });
  // The device's copy of the show has the colleague's title by now.
  await call(show);
  device.offline = true;
  // The second edit joins the waiting one, which must keep the base it began with. If it took the
  // colleague's title from the newer copy as its base, the replay would see no clash and overwrite
  // it.
  await saveSheet(call, { title: 'Mine, longer' });
  line.meddle = (pass) => pass();
  await reconnect();
  expect(await outbox()).toMatchObject([{ state: 'review' }]);
});

test('an answer that comes after signing out is not kept, and nothing of before is found again', async () => {
  const { call, device, line, store, reconnect } = await desktop();
  let release = () => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  let answered = 0;
  line.meddle = async (pass, route) => {
    const answer = await pass();
    // Counts each answer before it is held, and lets the one to the logout through. `++answered`
    // is never 0, so the count itself does not decide whether to wait.
    if (!route.endsWith('/logout') && ++answered) await held;
    return answer;
  };
  const late = Promise.all([call('/saves'), call('/session'), reconnect()]);
  // All three requests have been answered by the server, but none of the answers has reached the
  // bridge.
  await vi.waitFor(() => expect(answered).toBe(3));
  await vi.waitFor(() => call('/logout', 'POST', {}));
  // The answers arrive when nobody is signed in any more. The extra turn after `late` gives a
  // store write that was begun then the time to show up.
  release();
  await late;
  await new Promise(setImmediate);
  expect(store.get('session')).toBeNull();
  expect([...store.keys()].join()).not.toContain('/saves');
  device.offline = true;
  expect((await call(show)).status).toBe(401);
});

test.each(['page', 'replay'])('members go on from the entry address, however slow the store is: %s', async (first) => {
  const { ask } = await visit(app, 'rafa.d');
  const host = createHost();
  // Leaves writes without an answer, as a store would that never finishes. Opening the entry must
  // not wait for one.
  host.connect(({ id, command }) => command !== 'write' && host.receive({ id, result: null }));
  const openEntry = vi.fn();
  const page = { openEntry, followed() {}, disconnected() {}, reconnected() {}, async showOutbox() {} };
  const network: typeof fetch = (input) => ask(String(input));
  const bridge = createBridge({ host, network, base: () => 'http://localhost/community/', page });
  await bridge.started;
  const load = () => bridge.fetch('/api/community/session');
  // Both start at once and the race ends with the quicker, so the entry must be open by then, and
  // only once although either could open it.
  await Promise.race([first === 'page' ? load() : bridge.sync(), load()]);
  expect(openEntry).toHaveBeenCalledOnce();
});
