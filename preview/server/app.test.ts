/*
 * Sends requests straight to the app, without a network, and checks rules that span its modules:
 * who may write, what a viewer may see, and when a right, a draft or a repeated request stops
 * counting. Members act through `visit`, while `control` posts the forms of the preview's own
 * pages. Some tests also reach into the town's stores or move its clock, to set up a state or to
 * see what a request left behind. Refusals are told apart by status, with 409 for a copy that is
 * out of date.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import type { AccessInvitation, AccessView } from '../../site/records/access-records.ts';
import type { BoroughPreference } from '../../site/records/borough-records.ts';
import type { Profile } from '../../site/records/profile-records.ts';
import type { Session } from '../../site/records/session-records.ts';
import { decideAccount } from '../../testing/decide-account.ts';
import { visit as visitTown } from '../../testing/visits.ts';
import type { Account } from '../account/people.ts';
import { block } from '../account/preferences.ts';
import { createApp } from './app.ts';
import { hour } from './clock.ts';
import { openTown, type Town } from './town.ts';

let town: Town;
let app: ReturnType<typeof createApp>;

// The app answers from the town it was created with, so the two are replaced together. A change
// that a test makes to `town` is then seen by the next request.
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

const visit = (username?: string) => visitTown(app, username);

const control = (path: string, fields: Record<string, string>) =>
  app.request(`/preview/${path}`, { method: 'POST', body: new URLSearchParams(fields) });

test('only the site’s own page can write, and only while its session lasts', async () => {
  const juno = await visit('juno.park');
  // Left out, the token is the visit's own, as the 200 below shows; a made-up one is refused
  // although the session is good.
  const save = (token?: string) => juno.call('POST', '/presence', {}, token);
  expect((await save('made up')).status).toBe(403);
  expect((await save()).status).toBe(200);
  await juno.call('POST', '/logout', {});
  expect((await save()).status).toBe(403);
  const foreign = await app.request('/preview/restart', {
    method: 'POST',
    headers: { Origin: 'https://elsewhere.example' },
  });
  expect(foreign.status).toBe(403);
});

test('only this machine is answered, and it is led to no other site', async () => {
  const signIn = (to: string) => control('sign-in', { username: 'juno.park', to });
  expect((await signIn('/community/#/shows')).headers.get('Location')).toBe('/community/#/shows');
  // Three of these begin with a slash and still lead away: `//` names another host, browsers read
  // a backslash as a slash, and they drop a tab, which turns `/\t/` into `//`. A check of the
  // first letter would let them through.
  for (const to of ['//evil.example', '/\\evil.example', '/\t/evil.example', 'https://evil.example'])
    expect((await signIn(to)).headers.get('Location')).toBe('/preview/');
  // The app compares the host name without its port, so 4173 makes no difference in the line after
  // this one.
  expect((await app.request('http://evil.example/preview/mail')).status).toBe(403);
  expect((await app.request('http://127.0.0.1:4173/preview/mail')).status).toBe(200);
});

test('a body that cannot be read, or is too large, is refused in words', async () => {
  const headers = { 'Content-Type': 'application/json' };
  const send = async (path: string, body: string) => {
    const answer = await app.request(path, { method: 'POST', headers, body });
    return [answer.status, (await answer.json()).error];
  };
  expect(await send('/preview/sign-in', '{')).toEqual([400, expect.stringContaining('cannot be read')]);
  // One step over the 24 MiB that the app takes: 25 × 1,048,576 = 26,214,400 letters of one byte
  // each.
  const large = 'x'.repeat(25 * 1_048_576);
  expect(await send('/api/community/uploads', large)).toEqual([413, expect.stringContaining('too large')]);
});

test('a call that is still on its way when somebody else signs in does not sign them out', async () => {
  const signIn = async (username: string, cookie = '') => {
    const body = new URLSearchParams({ username });
    const answer = await app.request('/preview/sign-in', { method: 'POST', headers: { cookie }, body });
    // A `Cookie` header takes only the name and value, which stand before the first semicolon; the
    // attributes after it are cut off.
    return answer.headers.get('Set-Cookie')?.split(';')[0] ?? '';
  };
  const cookie = await signIn('juno.park');
  // Sending Juno's cookie along makes this a change of person in one browser, not a second
  // browser.
  await signIn('sol', cookie);
  const late = await app.request('/api/community/session', { headers: { cookie } });
  // The late answer must set no cookie at all, because the browser would put it in place of the
  // one Sol has just received. The call itself is answered as a visitor's, without a user.
  expect([late.headers.get('Set-Cookie'), (await late.json()).user]).toEqual([null, undefined]);
});

test('a visitor signs up, confirms once, and is let in by staff', async () => {
  const nell = await visit();
  const account = { display_name: 'Nell', username: 'nell', email: 'nell@example.org', password: 'twelve letters' };
  await nell.call('POST', '/register', { ...account, returnTo: '#/book' });
  const state = async () => (await nell.call<Session>('GET', '/session')).body;
  expect((await state()).entry?.state).toBe('email_sent');
  const [letter] = (await (await app.request('/preview/mail')).json()) as { href: string }[];
  // The base address only lets `URL` parse an `href` that is a bare path; the `verify` value is
  // all that is used.
  const token = new URL(letter?.href ?? '', 'http://site').searchParams.get('verify');
  expect((await nell.call('POST', '/verify', { token })).body.returnTo).toBe('#/book');
  expect((await nell.call('POST', '/verify', { token })).status).toBe(400);
  // A confirmed address only moves the account on to review. `/bootstrap` stays closed until Sol
  // approves it, which is why it is asked once before and once after.
  expect((await state()).entry?.state).toBe('waiting_review');
  expect((await nell.call('GET', '/bootstrap')).status).toBe(403);
  await decideAccount((await visit('sol')).call, 'nell', 'approve');
  expect((await state()).admission?.approved).toBe(true);
  expect((await nell.call('GET', '/bootstrap')).status).toBe(200);
});

test('a repeated request is carried out once; a refused one may be tried again', async () => {
  const juno = await visit('juno.park');
  // The twelve bytes are just the mark of a WebP file: `RIFF`, four bytes for a size, and `WEBP`.
  const base64 = Buffer.from('RIFF....WEBP').toString('base64');
  const upload = (requestId: string, picture = base64) =>
    juno.call<{ id: string }>('POST', '/uploads', { base64: picture, requestId });
  const first = await upload('one');
  const again = await upload('one');
  const other = await upload('two');
  expect(again.body.id).toBe(first.body.id);
  expect(other.body.id).not.toBe(first.body.id);
  // `AAAA` is three zero bytes and no picture. The same request id then succeeds with a real one,
  // so a refusal must not be kept as the answer to that id.
  expect((await upload('three', 'AAAA')).status).toBe(400);
  expect((await upload('three')).status).toBe(200);
});

// Each row gives a label, the path to read, the path to write, the field that carries the version,
// and a valid change.
test.each([
  ['borough', '/borough-preference', '/borough-preference', 'revision', { borough: 'Millrace', showOnProfile: true }],
  ['account settings', '/account/preferences', '/account/preferences', 'revision', { privacy: 'private' }],
  ['page', '/profiles/juno.park', '/profile', 'editRevision', { bio: 'New words' }],
])('an older version of the %s overwrites nothing', async (_, read, write, field, change) => {
  const juno = await visit('juno.park');
  const held = (await juno.call('GET', read)).body[field];
  // Both saves send the version held from the start. The first is accepted and raises it, so the
  // second, though otherwise the same, is out of date.
  const save = () => juno.call(write === '/account/preferences' ? 'POST' : 'PUT', write, { ...change, [field]: held });
  expect((await save()).status).toBe(200);
  expect((await save()).status).toBe(409);
});

test('a page draft from before a change of privacy cannot undo it', async () => {
  const juno = await visit('juno.park');
  const { editRevision } = (await juno.call<Profile>('GET', '/profiles/juno.park')).body;
  const { revision } = (await juno.call('GET', '/account/preferences')).body;
  await juno.call('POST', '/account/preferences', { revision, privacy: 'ghost' });
  // The page and the account settings count their versions separately. Changing privacy through
  // the settings must raise the page's count too, or this older draft would make a ghost public
  // again.
  expect((await juno.call('PUT', '/profile', { editRevision, privacy: 'public' })).status).toBe(409);
});

describe('each viewer is given only what the owner shares', () => {
  const read = async (viewer: string, owner: string, query = '') =>
    (await visit(viewer)).call<Profile>('GET', `/profiles/${owner}${query}`);

  // Lostproperty follows Marisol within the test and Theo does not, so the two rows for followers
  // differ only in the reader.
  test.each([
    ['everyone', 'theo.l', true],
    ['followers', 'theo.l', false],
    ['followers', 'lostproperty', true],
    ['only_you', 'lostproperty', false],
  ] as const)('attendance for %s, read by @%s', async (audience, viewer, shown) => {
    const page = town.profiles.get('person-marisol');
    if (page) page.sharing = { ...page.sharing, attendance: audience };
    await (await visit('lostproperty')).call('POST', '/follow', {
      type: 'profile',
      id: 'person-marisol',
      following: true,
    });
    const { body } = await read(viewer, 'marisol');
    expect(Boolean(body.history?.length)).toBe(shown);
    expect(Boolean(body.attendanceHidden)).toBe(!shown);
    // An entry in the book whose criteria are of kind `event` would give attendance away as surely
    // as the history, so it has to come and go with it.
    expect(body.book?.some(({ definition }) => definition.criteria.kind === 'event') ?? false).toBe(shown);
  });

  test('private pages are locked, ghosts and blocked people are not there', async () => {
    const locked = (await read('lostproperty', 'nadia.p')).body;
    // A locked page still gives the name but leaves the biography out, while Mara, who may see the
    // page, gets both.
    expect(locked).toMatchObject({ locked: true, display_name: 'Nadia Petrov' });
    expect(locked.bio).toBeUndefined();
    expect((await read('mara.voss', 'nadia.p')).body.bio).toBeTruthy();
    expect((await read('juno.park', 'quill')).status).toBe(404);
    await (await visit('marisol')).call('POST', '/account/blocks', { username: '@juno.park' });
    // A blocked reader gets the same 404 as for a ghost, not a 403, which would admit that the
    // page exists.
    expect((await read('juno.park', 'marisol')).status).toBe(404);
  });

  test('only an administrator sees more, and is told what is hidden', async () => {
    const { body } = await read('sol', 'nadia.p', '?adminView=1');
    expect(body.adminVisibilityHints?.history).toBe(true);
    // The query alone grants nothing: Juno sends the same one and still finds the page locked.
    expect((await read('juno.park', 'nadia.p', '?adminView=1')).body.locked).toBe(true);
  });

  test('the members’ borough map holds no private venue', async () => {
    const { map } = (await (await visit('juno.park')).call<BoroughPreference>('GET', '/borough-preference')).body;
    const venues = map.flatMap((borough) => borough.venues ?? []);
    // Without this count, an empty map would pass the next check and prove nothing.
    expect(venues.length).toBeGreaterThan(5);
    expect(venues.filter((venue) => venue.private)).toEqual([]);
  });
});

/** The answer of every existing route to this person. */
const everyAnswer = async (username?: string): Promise<Map<string, string>> => {
  const { ask } = await visit(username);
  const named: Record<string, string> = { username: 'lostproperty', tab: 'shows', kind: 'artist' };
  const ids = ['rust-carnival', 'surprise-party-for-gerald', 'something-enormous', 'bramble-house', 'new-in-town'];
  // The paths come from the app's own list, so a new GET route is covered without a change here.
  // Entries with `*`, as middleware has, are dropped. A parameter found in `named` takes that
  // value and another one takes the id: `/profiles/:username` becomes `/profiles/lostproperty`,
  // while `/events/:id` is asked once for each of the five ids.
  const paths = app.routes
    .filter(({ method, path }) => method === 'GET' && !path.includes('*') && !path.startsWith('/preview'))
    .flatMap(({ path }) =>
      ids.map((id) => `${path.replace(/:(\w+)/g, (_, name) => named[name] ?? id)}?type=event&eventId=${id}&id=${id}`),
    );
  // A path can be listed more than once, as each handler has its own entry; the set asks it a
  // single time.
  const answers = [...new Set(paths)].map(async (path) => [path, await (await ask(path)).text()] as const);
  return new Map(await Promise.all(answers));
};

describe('no route tells what another keeps to itself', () => {
  // Gives the paths whose answer contains the word, so a failure names the routes that told. The
  // expressions must have no `g` flag, with which `test` would start from the previous match and
  // could miss one.
  const telling = async (word: RegExp, username?: string) =>
    [...(await everyAnswer(username))].flatMap(([path, text]) => (word.test(text) ? [path] : []));
  // The id counts only with its closing quote, so a longer id that begins the same way is no
  // match.
  const mara = /mara\.voss|person-mara-voss"/;

  test.each<[string, () => void]>([
    ['has blocked them', () => block(town, 'person-mara-voss', 'person-theo-l')],
    ['is a ghost', () => Object.assign(town.profiles.get('person-mara-voss') ?? {}, { privacy: 'ghost' })],
    ['has left', () => Object.assign(town.accounts.get('person-mara-voss') ?? {}, { disabled: true })],
  ])('about a member who %s', async (_, happen) => {
    // Mara has to be found before anything happens. Otherwise the empty list afterwards could just
    // mean that the search finds nobody.
    expect(await telling(mara, 'theo.l')).not.toEqual([]);
    happen();
    expect(await telling(mara, 'theo.l')).toEqual([]);
  });

  test('about a show that is not published, a teaser or a private venue', async () => {
    const secrets = /Surprise Party|Tell nobody/;
    expect(await telling(secrets, 'theo.l')).toEqual([]);
    expect(await telling(secrets)).toEqual([]);
    expect(await telling(/Bramble House|Moth Attic/)).toEqual([]);
    const venue = await telling(/Tin Cathedral/, 'theo.l');
    // Tin Cathedral may be named elsewhere, but not in an answer about this show. The slash and
    // question mark pick out paths that hold the id itself, since every show's id also appears in
    // some query.
    expect(venue.filter((path) => path.includes('/something-enormous?'))).toEqual([]);
  });
});

test('access that was given for a time ends with it', async () => {
  const sol = await visit('sol');
  const theo = await visit('theo.l');
  const rights = async () => (await theo.call<Session>('GET', '/session')).body.user?.permissions;
  const until = new Date(town.clock.now() + 2 * hour).toISOString();
  const grant = { operation: 'grant', userId: 'person-theo-l', action: 'content', scopeType: 'site', scopeId: '*' };
  expect((await theo.call('POST', '/access', { ...grant, expires: until, reason: 'me' })).status).toBe(403);
  await sol.call('POST', '/access', { ...grant, expires: until, reason: 'Helps with listings' });
  expect(await rights()).toEqual([{ capability: 'content', event_id: '*' }]);
  // Three hours on is past the two that were granted. Nothing is revoked in between: the passing
  // of time alone must empty the rights.
  town.clock.set(town.clock.now() + 3 * hour);
  expect(await rights()).toEqual([]);
});

test('an invitation to access ends when its sender may no longer give it', async () => {
  const sol = await visit('sol');
  const theo = await visit('theo.l');
  const wish = { operation: 'invite', action: 'content', scopeType: 'site', scopeId: '*', reason: 'Listings' };
  expect((await sol.call('POST', '/access', { ...wish, userId: 'person-wes-d' })).status).toBe(400);
  await sol.call('POST', '/access', { ...wish, userId: 'person-theo-l' });
  const invitation = async () => (await theo.call<AccessView>('GET', '/access')).body.invitations[0];
  const { id, state, revision } = (await invitation()) as AccessInvitation;
  expect(state).toBe('pending');
  (town.accounts.get('person-sol') as Account).permissions = [];
  // The id and revision are current, so the refusal can only come from Sol's lost permissions,
  // which were taken away directly in the store.
  expect((await theo.call('POST', '/access', { operation: 'accept', id, revision })).status).toBe(409);
  expect((await invitation())?.state).toBe('cancelled');
});

test('the ledger takes only what was looked at, and only once', async () => {
  const sol = await visit('sol');
  const entry = {
    category: 'recurring_cost',
    date: town.clock.day(),
    value: '12.5',
    reference: 'strings',
    actual: true,
  };
  const fact = { intent: 'record', scene: 'scene-morvane', reason: 'New strings', entry };
  // Every attempt carries the request id `r` and the signature it is given; `changed` replaces
  // single fields after the preview.
  const apply = (preview: unknown, changed = {}) =>
    sol.call('POST', '/measurements/ledger', {
      ...fact,
      ...changed,
      action: 'apply',
      preview,
      confirm: true,
      requestId: 'r',
    });
  const { signature, entry: seen } = (await sol.call('POST', '/measurements/ledger', { ...fact, action: 'preview' }))
    .body;
  // The typed amount comes back in cents: 12.5 becomes 1250.
  expect(seen).toMatchObject({ value: 1250 });
  // The signature belongs to the entry as it was previewed, so another reason no longer fits it.
  // This refusal does not use up the request id, as the next line shows.
  expect((await apply(signature, { reason: 'Other' })).status).toBe(409);
  expect((await apply(signature)).status).toBe(200);
  expect((await apply(signature)).status).toBe(200);
  // The second identical call also answers 200, so only the store can show that the entry was
  // written once.
  expect([...town.ledger.values()].filter(({ reference }) => reference === 'strings')).toHaveLength(1);
});

test('trouble meets the calls it was made for, and the poll only by name', async () => {
  const juno = await visit('juno.park');
  await control('trouble', { kind: '503', times: '1' });
  // The poll neither meets the trouble nor uses up its one time, which is still there for the
  // first call to `/follows`.
  expect((await juno.call('POST', '/presence', {})).status).toBe(200);
  expect((await juno.call('GET', '/follows')).status).toBe(503);
  expect((await juno.call('GET', '/follows')).status).toBe(200);
  await control('trouble', { kind: '409', path: 'PUT /profile' });
  expect((await juno.call('GET', '/profiles/marisol')).status).toBe(200);
  expect((await juno.call('PUT', '/profile', {})).status).toBe(409);
});
