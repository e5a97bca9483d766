/*
 * Sends the calls that `everyCall` lists and looks for exceptions to three rules: people are
 * refused what is not meant for them, a senseless body is refused in words without breaking the
 * server, and reading changes no record. Each test puts the town that comes with the calls behind
 * an app and collects the routes that break its rule, so one failure names them all. The route
 * lists hold the permitted exceptions, so a new route fails for visitors and fans until it is
 * refused or listed.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { everyCall } from '../../testing/every-call.ts';
import { visit } from '../../testing/visits.ts';
import { createApp } from './app.ts';
import type { Town } from './town.ts';

/** Routes as the server lists them. One without a method means all of its methods. */
const listed = (list: string) => {
  // Commas and line breaks both separate names, and the white space around them goes too, so a
  // blank line between groups leaves no empty name.
  const names = list.trim().split(/\s*[,\n]\s*/);
  // A route is looked up in full and then without its method. In the list for visitors `GET
  // /presence` therefore matches, but `POST /presence` does not, as neither it nor the bare
  // `/presence` is there.
  return (route: string) => names.includes(route) || names.includes(route.replace(/^\w+ /, ''));
};

const forVisitors = listed(`
  /session, /register, /verify, /reset, /forgot, /logout, /entry/signup-invite, GET /presence, /measurements/event
  /reaction-counts, /entry/shows, /entry/shows/:id, /entry/shows/:id/corrections, /entry/scene/:kind/:id
  /entry/scene-packs, /entry/scene-packs/:id, /entry/shows/:id/corrections/:receipt
  /scene-resources, /scene-resources/:id, /scene-opportunities, /scene-opportunities/:id
  GET /entry/show-series, GET /entry/show-series/:id, /entry/community-prompts, GET /entry/community-prompts/:id
  /entry/co-publications/post/:id, /entry/co-publications/page/:id`);

/**
 * A fan is allowed these on top of the visitors' routes, so a path is repeated only where members
 * may use more of its methods, as with `/presence`.
 */
const forMembers = listed(`
  /bootstrap, /presence, GET /access, /verification, /admin-setup, /borough-preference, /identity-context
  /entry/preparation, /entry/onboarding, /entry/email, /entry/resubmit, /entry/cases, /entry/reviews, /entry/moderation
  /account/preferences, /account/visitor, /account/export, /account/deletion-request
  /profile, /profile/submit, /profile/approval-seen, /profile/featured, /profile-presentation, /profiles/:username
  /connections, /follows, /follow, /remove-follower, /show-journal, /photo-credits
  /measurements/dashboard, /measurements/preferences, /measurements/feedback, /measurements/ticket-out

  /show-discovery, GET /events/:id, /event-friends/:id, /events/:id/corrections, /events/:id/repost-options, /show-seen
  /saves, /save, /plans/:id/going, /plans/merge, /calendar, /calendar/options, /calendar/subscriptions
  /workspace/duplicate-shows/destination, /workspace/closeout/archive, /workspace/closeout/archive/:id

  /uploads, /media-library, /media-library/bulk, /media-associations, /photos, /photos/:id/view
  /photos/:id/repost-options, /videos, /editorial/:id, /reports, /submissions
  /posts, GET /posts/:id, /post-drafts, PUT /post-drafts/:id, /feed, /feed/seen, /feed/preferences
  /search, /search-history, /notifications, /notifications/preferences, /notifications/actions

  /page-directory, /page-hub, /page-identity/:kind/:id, /page-notices/seen, /page-claims
  /scene-directory/person/:id, /scene-directory/organization/:kind/:id, GET /organization-profiles/:kind/:id
  /organization-profiles/:kind/:id/follow-settings, /scene-directory, /work-inquiries, GET /shared-pages/:kind/:id/reposts, /shared-pages/:kind/:id/posts
  GET /bands/:id, GET /bands/:id/kit, /bands/:id/feature, /bands/:id/inquiries, GET /bands/:id/show-reposts
  GET /venues/:id, GET /venues/:id/guide, /venues/:id/correction, /venues/:id/experience
  GET /venue-guides/show/:id, /venue-guides/show/:id/arrival-requests

  /scene-resources/:id/corrections, /scene-opportunities/manage, /scene-opportunities/:id/reports
  /entry/community-prompts/:id, /co-publications, GET /co-publications/:id, GET /city-operations

  /sticker-book, /sticker-book/design, /wallet, /benefits, /checkin-code, /checkin-status
  /participation, /participation/options, /participation/report`);

/**
 * Anybody may look for work, so every member may read these lists: they hold only their own data, or what is open to
 * all.
 */
const forLookingForWork = listed(`
  /workspace/availability, /workspace/agency/availability, GET /workspace/qualifications, GET /staff-reliability
  GET /workspace/opportunities, /workspace/opportunities/options, GET /workspace/opportunities/:id
  POST /workspace/opportunities/:id, GET /workspace/ambassador, /workspace/ambassador/offer/:id
  GET /workspace/shifts, /workspace/shifts/options, /workspace/shifts/swaps, GET /workspace/volunteer
  /workspace/my-work, /workspace/agency/inbox, /workspace/agency/open-role/:id, /workspace/tasks/accept
  /workspace/tasks/:id/seen
  GET /workspace/desk/preferences, /workspace/promoter, /workspace/booking, /workspace/lead, /workspace/roles
  /workspace/door, /workspace/safety, /workspace/technical, /workspace/vending, GET /workspace/flyers
  GET /workspace/flyers/board, /workspace/photography, GET /workspace/video, /workspace/marketing
  /workspace/positions, /workspace/pay-changes, /workspace/finance, /workspace/show-tools/call-sheet
  /integration-tools, /integration-tools/public-preview`);

/** Fields that tell some calls what they are about. */
const about = {
  eventId: 'rust-carnival',
  queue: 'accounts',
  action: 'accept',
  reposted: true,
  items: [{ id: 'exit-sign-parking', revision: 1 }],
};

test.each([
  ['a visitor', undefined, [forVisitors]],
  ['a fan', 'juno.park', [forVisitors, forMembers, forLookingForWork]],
])('%s is refused whatever is not meant for them', async (_, username, meant) => {
  const { town, calls } = await everyCall('juno');
  const { send } = await visit(createApp(town), username);
  const answered: string[] = [];
  for (const { route, method, path } of calls) {
    // Routes that are meant for this person are passed over; whether they answer properly is not
    // checked here.
    if (meant.some((isMeant) => isMeant(route))) continue;
    const { status } = await (method === 'GET'
      ? send(method, `${path}?queue=accounts`)
      : send(method, path, JSON.stringify(about)));
    // A 400 does not count as a refusal here, because it can mean that the fields were read before
    // anyone asked who was calling.
    if (![401, 403, 404].includes(status)) answered.push(`${status} ${route}`);
  }
  expect(answered).toEqual([]);
});

/** Writes that need no body, or whose fields can all be left out. */
const needNoBody = listed(`
  /presence, /logout, /account/export, /account/deletion-request, /profile/submit, /profile/approval-seen, /checkin-code
  /forgot, /entry/onboarding, /entry/signup-invite, /page-notices/seen, /bands/:id/tag-notifications/seen
  /participation/:id/seen, /workspace/tasks/:id/seen, /workspace/agency/show/:id/change-preview
  /workspace/agency/show/:id/campaign-template, /workspace/flow/public/:id, /workspace/safety/show/:id/report
  /workspace/shows/:id/guide/:phase/evidence
  /admin/sync-shows, /admin/sync-notion, /admin/sync-instagram, /admin/sync-descriptions`);

/** These report a refusal inside a successful answer. */
const answersInWords = listed(
  `PATCH /shared-edit/:kind/:id, /shared-edit/:kind/:id/retain, /shared-edit/:kind/:id/publish`,
);

const folder = new URL('../../site/records/', import.meta.url);
/**
 * Types are gone when the tests run, so the names are taken from the source text: whatever word
 * stands before `:` or `?:`, as `bio` in `bio?: string`. A word that is no field may slip in and
 * only adds to the nonsense.
 */
const written = readdirSync(folder).map((file) => readFileSync(new URL(file, folder), 'utf8'));
/** The name of every field of every record. */
const fields = [...new Set(written.join().match(/\w+(?=\??:)/g))];

/**
 * The versions come last, so they replace the nonsense under the same names. A believable number,
 * 0 for a record that is not there yet or 1 for a new one, lets a call get past the version check
 * to its other fields.
 */
const nonsense = (value: unknown, revision: number) =>
  JSON.stringify({ ...Object.fromEntries(fields.map((name) => [name, value])), revision, version: revision });

/** A query with every name that a read may know. */
const nonsensical = new URLSearchParams(['tab', 'q', 'offset', 'cursor', ...fields].map((name) => [name, '__proto__']));

// Each value upsets a different kind of careless reading. `String()` throws on `{ toString: 1 }`,
// `__proto__` finds something in a plain object used as a table, and -7.5 is both negative and no
// whole number.
test.each([
  ['no JSON', '<'],
  ['an empty record', '{}'],
  ['null in every field', nonsense(null, 1)],
  ['a number in every field', nonsense(-7.5, 0)],
  ['a word in every field', nonsense('__proto__', 1)],
  ['a list in every field', nonsense([null], 0)],
  ['a record in every field', nonsense({ toString: 1 }, 1)],
])('a write with %s is refused in words, and breaks nothing', async (_, body) => {
  const { town, calls } = await everyCall('juno');
  const { send } = await visit(createApp(town), 'sol');
  const faults: string[] = [];
  // False counts as 0 and true as 1, so writes come before reads. The reads then also show whether
  // a write left something behind that cannot be read.
  const writesFirst = calls.toSorted((a, b) => Number(a.method === 'GET') - Number(b.method === 'GET'));
  // Logging out would end the session, and the calls after it would be refused for that reason
  // alone.
  for (const { route, method, path } of writesFirst.filter(({ path }) => path !== '/logout')) {
    // All calls send the same request id, so forget the answers to earlier ones.
    town.answered.clear();
    const answer = await (method === 'GET' ? send(method, `${path}?${nonsensical}`) : send(method, path, body));
    // Only `<` and `{}` are shorter than three characters. `^P` covers POST, PUT and PATCH, so a
    // DELETE may succeed without a body.
    const isEmptyWrite = body.length < 3 && /^P/.test(method) && !needNoBody(route) && !answersInWords(route);
    // A refusal needs at least two words with a space between them; a bare code such as
    // `not_found` is not enough.
    const isUnclear = !answer.ok && !/\w+ \w+/.test(await answer.text());
    if (answer.status >= 500 || isUnclear || (answer.ok && isEmptyWrite)) faults.push(`${answer.status} ${route}`);
  }
  expect(faults).toEqual([]);
  // If some call had ended the session, later refusals would have passed without testing anything.
  expect((await send('GET', '/wallet')).ok, 'still signed in').toBe(true);
});

/** Every record of every store, written out. */
const recordsOf = (town: Town): Map<string, string> => {
  // JSON writes a map or a set as `{}`, so one inside a record is turned into a list first, or
  // changes within it would go unseen.
  const plain = (_: string, value: unknown) => (value instanceof Map || value instanceof Set ? [...value] : value);
  const records = Object.entries(town).flatMap(([name, store]) =>
    store instanceof Map || store instanceof Set
      ? Array.from(store.entries(), ([key, record]) => [`${name} ${key}`, JSON.stringify(record, plain)] as const)
      : [],
  );
  return new Map(records);
};

test('reading changes no store', async () => {
  const { town, calls } = await everyCall('juno');
  const app = createApp(town);
  // Reading the shared draft of a page makes the reader one of its editors, so these reads are left out.
  const reads = calls.filter(({ method, route }) => method === 'GET' && !route.includes('/shared-edit/'));
  // Each read is also made for a second show. A path without the first show's id comes out twice,
  // and the set in the loop below drops the copy.
  const paths = reads.flatMap(({ path }) => [path, path.replace('rust-carnival', 'second-hand-moon')]);
  const readers = await Promise.all(['sol', 'ines.k', 'juno.park', undefined].map((name) => visit(app, name)));
  // While the clock stands still, nothing becomes due.
  vi.useFakeTimers({ toFake: ['Date'] });
  try {
    // The app does whatever is due before it answers. This call gets that done at the frozen time,
    // so it is not taken for the effect of a read.
    await readers[0]?.send('GET', '/session');
    const before = recordsOf(town);
    for (const { send } of readers) for (const path of new Set(paths)) await send('GET', path);
    const after = recordsOf(town);
    // The first person to read a technical packet gives its version a number.
    const keys = [...new Set([...before.keys(), ...after.keys()])].filter((key) => !key.startsWith('packetVersions '));
    expect(keys.filter((key) => before.get(key) !== after.get(key))).toEqual([]);
  } finally {
    // Runs after a failure too, or the clock would stand still for whatever follows.
    vi.useRealTimers();
  }
});
