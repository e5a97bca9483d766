/*
 * Checks the production desk through the routes of the app, signed in as different sample people,
 * so that rights, lists and links are tested as a member would meet them. The tests share one town
 * and one app, and the town is reset before each test. Many tests first change a record or the
 * clock of that town directly and then read the desk again to see the effect. Changes that carry a
 * revision depend on order: the helpers fetch the current revision just before sending, and a test
 * passes an older one on purpose where it wants a conflict.
 */
import { beforeEach, expect, test } from 'vitest';
import { startInstant } from '../../site/kit/time/show-clock.ts';
import { dayAfter } from '../../site/kit/time/show-days.ts';
import type {
  DeskHomeView,
  DeskSearchAnswer,
  DeskShow,
  DeskShowView,
  OccurrenceVerification,
  ShowTeam,
  TodaysShows,
} from '../../site/records/desk-records.ts';
import type { ShowPositions } from '../../site/records/position-records.ts';
import { visit } from '../../testing/visits.ts';
import type { Account } from '../account/people.ts';
import { savePartner } from '../operations/partners.ts';
import { changeProduction, productionOf, showAtWork } from '../production/productions.ts';
import { sampleId } from '../sample/sample-people.ts';
import { createApp } from '../server/app.ts';
import { openTown, startAgain } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { teamRevision } from './promoter-team.ts';

const town = openTown();
const app = createApp(town);
// The app was created with this very town object, so the reset has to happen in place. A new town
// here would leave the app answering from the old one.
beforeEach(() => startAgain(town));

const read = async <Answer>(username: string, route: string) =>
  (await visit(app, username)).call<Answer>('GET', `/workspace${route}`);
/**
 * Returns the status alone, because these tests read the outcome of a change back through another
 * route.
 */
const write = async (username: string, route: string, sent: object, method: 'POST' | 'PUT' = 'POST') =>
  (await (await visit(app, username)).call(method, `/workspace${route}`, sent)).status;
/**
 * A person who may not open the show gets an answer without rights, so undefined stands for no
 * access in the tests below.
 */
const rightsOf = async (username: string, show: string) =>
  (await read<DeskShow>(username, `/desk/show/${show}/navigation`)).body.rights;

// Each row names only the rights that matter for that person and show, and other rights are not
// compared. A row with undefined expects no access at all.
test.each([
  ['rafa.d', 'coat-check-blues', { manage: true, assign: true, financial: true, dateReview: false, door: false }],
  ['rafa.d', 'rust-carnival', { manage: true, edit: true, assign: false, financial: false }],
  ['ines.k', 'coat-check-blues', { manage: true, showAdmin: true, financial: false, admin: false }],
  ['lena.w', 'low-tide-signal', { door: true, doorReport: true, day: true, manage: false }],
  ['faye.o', 'exit-sign', { view: true, assign: false, manage: false }],
  ['omar.b', 'exit-sign', { vendor: true, manage: false }],
  ['omar.b', 'something-with-lanterns', undefined],
  ['ruth.n', 'low-tide-signal', undefined],
  ['juno.park', 'low-tide-signal', undefined],
])('the rights of %s on %s', async (username, show, rights) => {
  // With undefined the && stops early and the comparison is with undefined itself, so the matcher
  // is built only for rows that list rights.
  expect(await rightsOf(username, show)).toEqual(rights && expect.objectContaining(rights));
});

test('a show whose phases have all passed has no phase to work on', async () => {
  const { body } = await read<DeskShowView>('rafa.d', '/desk/show/last-warm-night');
  expect(body.phases).toMatchObject({ passed: 9, total: 9, next: '' });
});

test('crew see nothing of how a show is run, and the search finds only what they can open', async () => {
  const { body } = await read<DeskShowView>('lena.w', '/desk/show/low-tide-signal');
  expect(body).toMatchObject({ ready: [], activity: [], members: [] });
  // The chain yields the first of the three that has a value, so this holds only if the team, the
  // phases and the occurrence are all missing.
  expect(body.promoterTeam ?? body.phases ?? body.occurrence).toBeUndefined();
  const found = async (username: string) =>
    (await read<DeskSearchAnswer>(username, '/desk/search?q=regatta&kind=all')).body.items;
  expect(await found('lena.w')).toEqual([]);
  // The same search as above finds both the show and its file for somebody with access, which
  // proves that the empty result for lena.w comes from her rights and not from the query.
  expect((await found('ruth.n')).map(({ kind }) => kind)).toEqual(['show', 'file']);
  expect((await read('lena.w', '/files/paper-boat-regatta-flyer')).status).toBe(404);
  expect((await read('ruth.n', '/files/paper-boat-regatta-flyer')).body).toMatchObject({ mime: 'image/webp' });
  expect((await read('juno.park', '/desk')).status).toBe(403);
  expect((await read('rafa.d', '/desk/phase-reports')).status).toBe(403);
});

// The shortest case leaves the least room: with 2 days, the first deadline must be after today and
// the last on the day before the show, so everything is due tomorrow.
test.each([2, 9, 30, 90])('nothing is late on a show created %i days before its night', async (days) => {
  const { call } = await visit(app, 'rafa.d');
  const request = { title: 'Salt', preset: 'normal', preferredDates: [town.clock.day(days)], requestId: 'salt' };
  const { eventId } = (await call<{ eventId: string }>('POST', '/workspace/drafts', request)).body;
  // An item without a deadline becomes an empty text. That would fail the comparison with today or
  // break the order, so the test also requires a due day on each item.
  const due = (await read<DeskShowView>('rafa.d', `/desk/show/${eventId}`)).body.ready.map((item) => item.due ?? '');
  expect(due).toEqual(due.toSorted());
  // A result of 1 means strictly later, so a first deadline of today would fail as well.
  expect(due[0]?.localeCompare(town.clock.day())).toBe(1);
  expect(due.at(-1)).toBe(town.clock.day(days - 1));
});

test('the workspace of an all-night show stays on its date until the show ends, at 5:30', async () => {
  const { id, date } = town.shows.get('all-nighter-at-the-tin') as ShowRecord;
  // The time is set on the morning after the date of the show, since the night runs past midnight.
  const todayAt = async (time: string) => {
    town.clock.set(startInstant(dayAfter(date), time));
    return (await read<DeskShowView>('sol', `/desk/show/${id}`)).body.today;
  };
  // The entries are awaited from left to right, so the clock moves from 05:29 to 05:30. One minute
  // before the end the workspace is still on the show's date, and at the end it moves to the next
  // day.
  expect([await todayAt('05:29'), await todayAt('05:30')]).toEqual([date, dayAfter(date)]);
});

test('every show on an administrator’s desk opens, dated or not', async () => {
  const sol = await visit(app, 'sol');
  const { shows } = (await sol.call<DeskHomeView>('GET', '/workspace/desk')).body;
  // Makes sure that the list holds a show without a date, as otherwise the loop below could pass
  // without trying one.
  expect(shows.some(({ date }) => !date)).toBe(true);
  // Three pages are opened for each show. The route is part of the comparison, so a failure tells
  // which page did not open.
  for (const route of shows.flatMap(({ id }) => [`desk/show/${id}`, `shows/${id}`, `positions/${id}`]))
    expect([route, (await sol.call('GET', `/workspace/${route}`)).status]).toEqual([route, 200]);
});

// The last two columns are the links of the date item and the listing item. For a requested date
// rafa.d gets no link while ines.k is led to the proposal, and after approval the listing leads
// rafa.d to the artwork.
test.each([
  ['rafa.d', 'draft', '#/work/show/<id>/sheet/booking', '#/work/show/<id>/sheet/booking'],
  ['rafa.d', 'requested', undefined, undefined],
  ['ines.k', 'requested', '#/production/<id>/proposal/focus-date', '#/production/<id>/proposal/focus-date'],
  ['rafa.d', 'approved', '#/work/show/<id>/sheet/booking', '#/work/show/<id>/sheet/artwork'],
] as const)('%s finds the way from a %s date to the listing', async (username, status, ...ways) => {
  const id = 'untitled-spring-thing';
  // Sets the status on the stored production directly, so each row starts from the wanted state
  // without going through the request itself.
  productionOf(town, id).dateRequest.status = status;
  const { ready } = (await read<DeskShowView>(username, `/desk/show/${id}`)).body;
  // Undefined covers both an item that is not listed and one that has no link. The show id is
  // replaced so that the table can use one placeholder.
  const wayTo = (name: string) => ready.find(({ key }) => key === name)?.href?.replace(id, '<id>');
  expect([wayTo('date'), wayTo('listing')]).toEqual(ways);
});

test('a briefing stands from the show’s day until its end', async () => {
  const titles = async () =>
    (await read<TodaysShows>('ines.k', '/desk/todays-shows')).body.shows.map(({ title }) => title);
  // Fixes the hour on the current day, so the result does not depend on when the tests run.
  town.clock.set(Date.parse(`${town.clock.day()}T20:00:00Z`));
  expect(await titles()).toContain('The Longest Chord');
  expect(await titles()).not.toContain('Coat Check Blues');
});

test('a co-promoter gets the show from its lead, and loses it with their pin', async () => {
  // The default revision is worked out at each call, so it includes the changes made before.
  // Passing 0 stands for a page that was opened too long ago.
  const change = (by: string, action: string, revision = teamRevision(productionOf(town, 'coat-check-blues'))) =>
    write(by, '/shows/coat-check-blues/co-promoters', { action, member: sampleId('ruth.n'), revision });
  // The calls run one after the other: ruth.n may not add herself, an outdated revision is a
  // conflict, and the lead succeeds with the current one.
  expect([await change('ruth.n', 'add'), await change('rafa.d', 'add', 0), await change('rafa.d', 'add')]).toEqual([
    403, 409, 200,
  ]);
  // Being a co-promoter does not bring the right to change the co-promoters, not even to leave.
  expect(await change('ruth.n', 'remove')).toBe(403);
  await write('ruth.n', '/desk/preferences', { action: 'pin', id: 'coat-check-blues' });
  const pins = async () => (await read<DeskHomeView>('ruth.n', '/desk')).body.pins.length;
  expect(await pins()).toBe(1);
  await change('rafa.d', 'remove');
  // Nobody unpinned the show. The pin goes from her desk along with the access.
  expect(await pins()).toBe(0);
});

test('a position brings its right and takes it away again', async () => {
  // Sends the whole list of people for a position, so a call without names empties it. The
  // revision is read just before, because an earlier change may have moved it.
  const put = (position: string, ...usernames: string[]) => {
    const { revision } = productionOf(town, 'feedback-picnic');
    return write(
      'rafa.d',
      '/positions/feedback-picnic',
      { position, memberIds: usernames.map(sampleId), revision, reason: 'Asked' },
      'PUT',
    );
  };
  // None of these takes effect: rafa.d may not fill finance, and the technical position with two
  // people and the promoter position with juno.park are turned down as bad requests.
  expect([
    await put('finance', 'ruth.n'),
    await put('technical', 'kit.a', 'dev.p'),
    await put('promoter', 'juno.park'),
  ]).toEqual([403, 400, 400]);
  expect(await put('door', 'juno.park')).toBe(200);
  expect(await rightsOf('juno.park', 'feedback-picnic')).toMatchObject({ door: true, manage: false });
  const { body } = await read<ShowPositions>('juno.park', '/positions/feedback-picnic');
  // Somebody with a position sees their own, with its tool, but not who holds the others.
  expect([body.own, body.positions]).toEqual([[{ label: 'Door', tool: 'door' }], undefined]);
  await put('door');
  expect(await rightsOf('juno.park', 'feedback-picnic')).toBeUndefined();
});

test('completion is verified from the show’s day, against the listing as it was seen, and can be taken back', async () => {
  const seen = async (show: string) => (await read<OccurrenceVerification>('rafa.d', `/shows/${show}/occurrence`)).body;
  // What was just read is sent back with the change on top, so the listing fingerprint is current
  // unless a test replaces it.
  const send = async (show: string, sent: object) =>
    write('rafa.d', `/shows/${show}/occurrence`, { ...(await seen(show)), ...sent });
  const verify = { action: 'complete', confirm: true };
  // The first conflict comes from a show whose day has not come, the second from a fingerprint
  // that no longer fits the listing. The request without confirm fails as incomplete.
  expect(await send('feedback-picnic', verify)).toBe(409);
  expect(await send('coat-check-blues', { ...verify, listingFingerprint: 'old' })).toBe(409);
  expect(await send('coat-check-blues', { action: 'complete' })).toBe(400);
  expect(await send('coat-check-blues', verify)).toBe(200);
  expect(town.shows.get('coat-check-blues')?.occurrence?.state).toBe('completed');
  // Taking a verification back needs a reason, and without one it stays in place.
  expect(await send('coat-check-blues', { action: 'clear' })).toBe(400);
  await send('coat-check-blues', { action: 'clear', reason: 'Wrong show' });
  // Clearing adds an entry and keeps the earlier one, so the history shows both steps in order.
  expect(await seen('coat-check-blues')).toMatchObject({
    completed: false,
    history: [{ action: 'complete' }, { reason: 'Wrong show' }],
  });
});

test('a show editor assigns only when that was approved, and not after being taken off and added again', async () => {
  // The values in sent are spread last, so a test can replace the reason or the revision. That is
  // how the removal at the end sends an older revision.
  const change = (by: string, sent: object) => {
    const revision = teamRevision(productionOf(town, 'feedback-picnic'));
    return write(by, '/shows/feedback-picnic/team', {
      userId: sampleId('ruth.n'),
      reason: 'Agreed',
      revision,
      ...sent,
    });
  };
  const add = { action: 'add', canAssign: true };
  // A reason of spaces counts as no reason.
  expect([await change('rafa.d', { ...add, reason: ' ' }), await change('rafa.d', add)]).toEqual([400, 200]);
  expect(await rightsOf('ruth.n', 'feedback-picnic')).toMatchObject({ assign: true, financial: false });
  const { body } = await read<ShowTeam>('ruth.n', '/shows/feedback-picnic/team');
  expect(body).toMatchObject({ canManage: false, people: [] });
  expect([await change('ruth.n', { action: 'remove' }), await change('rafa.d', { action: 'remove' })]).toEqual([
    403, 200,
  ]);
  // Added again without canAssign, she can manage the show but not assign. The earlier approval
  // does not survive the removal.
  await change('rafa.d', { action: 'add' });
  expect(await rightsOf('ruth.n', 'feedback-picnic')).toMatchObject({ manage: true, assign: false });

  // The promoter who is removed may be saving something else at that moment.
  const opened = (await read<ShowTeam>('rafa.d', '/shows/feedback-picnic/team')).body.revision;
  // A change to the production that leaves the team alone must not make the lead's open page
  // outdated, so the removal with the earlier revision still succeeds.
  changeProduction(town, 'feedback-picnic', sampleId('ruth.n'), 'Draft saved');
  expect(await change('rafa.d', { action: 'remove', revision: opened })).toBe(200);
});

test('a partner finds their own offer on Today and on the show, and nobody else’s', async () => {
  // Offers are saved with the lead's view of the show, while the owner in each offer decides who
  // finds it.
  const work = showAtWork(town, town.accounts.get(sampleId('rafa.d')) as Account, 'feedback-picnic');
  const offer = (username: string) =>
    savePartner(work, undefined, {
      type: 'venue',
      title: `For ${username}`,
      status: 'offered',
      owner: sampleId(username),
    });
  const { id } = offer('juno.park');
  const other = offer('kit.a');
  const partnersOf = async (username: string) =>
    (await read<DeskShowView>(username, '/desk/show/feedback-picnic')).body.partners;
  const own = { title: 'For juno.park', href: `#/work/partners/${id}`, status: 'offered' };
  expect(await partnersOf('juno.park')).toEqual([own]);
  expect((await read<DeskHomeView>('juno.park', '/desk')).body.mine).toMatchObject([own]);
  // The lead sees both offers, with links into the operations pages of the show instead of the
  // partner's own page.
  expect((await partnersOf('rafa.d')).map(({ href }) => href)).toEqual(
    [id, other.id].map((one) => `#/operations/feedback-picnic/partners/offer-${one}`),
  );
});

test('new terms stand on Today by the day they are to be answered', async () => {
  const asked = town.shifts.get('rust-carnival-door')?.pending ?? expect.unreachable();
  // The deadline to answer is set to the fourth day from now, and that day has to appear as due,
  // not the date of the shift.
  asked.terms.responseUntil = `${town.clock.day(4)}T20:00:00Z`;
  const terms = { href: '#/work/shifts/rust-carnival-door', due: town.clock.day(4) };
  expect((await read<DeskHomeView>('tomas.r', '/desk')).body.mine).toContainEqual(expect.objectContaining(terms));
});

test('the closeout of a show follows its audit and its unpaid expenses, for its lead alone', async () => {
  const closeoutOf = async (username: string, show: string) =>
    (await read<DeskShowView>(username, `/desk/show/${show}`)).body.closeout;
  const open = await closeoutOf('rafa.d', 'coat-check-blues');
  expect(open?.closed).toBe(false);
  expect(open?.checks).toContainEqual(expect.objectContaining({ label: 'Expenses paid or voided', done: false }));
  expect(open?.next.map(({ href }) => href)).toContain('#/operations/coat-check-blues/budget');
  expect(await closeoutOf('ines.k', 'coat-check-blues')).toBeUndefined();
  expect((await closeoutOf('rafa.d', 'last-warm-night'))?.closed).toBe(true);
  // The audit alone is reopened here, which shows that closed is worked out from it at each read.
  for (const audit of town.closeouts.values()) audit.status = 'open';
  expect((await closeoutOf('rafa.d', 'last-warm-night'))?.closed).toBe(false);
});

test('Reviews lists what waits in the other rooms, for those who may decide it', async () => {
  const staffing = ['Application', 'Replacement', 'Volunteer report', 'Pay change'];
  const production = ['Photography', 'Ambassador request', 'Ambassador work'];
  const listedFor = async (username: string) => {
    const { review } = (await read<DeskHomeView>(username, '/desk')).body;
    // Filtering the fixed list gives a steady order and names each type once, however many rows
    // the desk has and however they are sorted.
    return [...staffing, ...production, 'Settlement'].filter((one) => review.some(({ type }) => type === one));
  };
  expect([await listedFor('faye.o'), await listedFor('rafa.d'), await listedFor('lena.w')]).toEqual([
    staffing,
    production,
    [],
  ]);
  // Settlements have to be prepared before they wait for a decision. They then reach noor.h but
  // not rafa.d.
  for (const settlement of town.settlements.values()) settlement.status = 'prepared';
  expect(await listedFor('noor.h')).toContain('Settlement');
  expect(await listedFor('rafa.d')).not.toContain('Settlement');
});

test('after the night, nobody is asked to prepare its doors', async () => {
  const asked = async () =>
    (await read<DeskShowView>('ines.k', '/desk/show/exit-sign')).body.ready.map(({ key, done }) => `${key} ${done}`);
  expect(await asked()).toEqual(expect.arrayContaining(['crew false', 'door false']));
  // Moves the clock well past the night of the show. The crew and door items, open before, must
  // then be gone altogether and not merely marked done.
  town.clock.set(Date.parse(`${town.clock.day(30)}T12:00:00-08:00`));
  expect(await asked()).toEqual(['date true', 'lineup true', 'artwork true', 'listing true']);
});
