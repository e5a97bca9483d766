/*
 * Exercises managing, cancelling, deleting and routing shows through requests made as different
 * members, then compares the answers with the town's records. The helper `managing` reads a show's
 * page and sends actions with the revisions found there; several tests also change records
 * directly to set up a case. Each test needs the sample shows in their first state:
 * `low-tide-signal` and `exit-sign` are deleted in one test and used again in later ones.
 */
import { expect, test } from 'vitest';
import type { RoutingPlan, ShowManagement } from '../../../site/records/show-cycle-records.ts';
import { staffDesk } from '../../../testing/staff-desk.ts';
import { visit } from '../../../testing/visits.ts';
import { productionOf } from '../../production/productions.ts';
import { createTask } from '../../production/tasks/edits.ts';
import { tasksOn } from '../../production/tasks/tasks.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { ownedBy } from '../../server/http.ts';
import { isOpen } from '../../server/mail.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import type { Application } from '../../staffing/open-work/openings.ts';

/**
 * `town` holds the records that `app` serves, so a test can prepare a case in it and see the
 * effect of a request at once.
 */
const { town, app, tool } = staffDesk();

const managing = async (username: string, show: string) => {
  const page = await tool<ShowManagement>(username, `/workspace/shows/${show}/manage`);
  // The page is read anew before each action, so several in a row do not fail as outdated. `more`
  // comes last and can replace any field, as the row with the fingerprint `old` does.
  const act = async (action: string, more = {}) => {
    const { revision, listingFingerprint, event } = await page.view();
    return page.post({ revision, listingFingerprint, action, confirmTitle: event?.title, ...more });
  };
  return { ...page, act };
};

// The statuses show how far a request gets: 403 for a missing right or a barred action, 409 for an
// outdated page, and 400 for input that is refused after the bars have let the action through.
test.each([
  ['juno.park', 'rust-carnival', 'cancel', {}, 403],
  ['rafa.d', 'rust-carnival', 'cancel', {}, 403],
  ['rafa.d', 'coat-check-blues', 'delete', {}, 403],
  ['sol', 'last-warm-night', 'cancel', {}, 403],
  ['sol', 'last-warm-night', 'delete', {}, 403],
  ['sol', 'rust-carnival', 'edit', { title: 'New' }, 403],
  ['sol', 'rust-carnival', 'cancel', { listingFingerprint: 'old' }, 409],
  ['sol', 'kite-hospital-in-daylight', 'delete', { confirmTitle: 'borrowed' }, 400],
  ['rafa.d', 'untitled-spring-thing', 'edit', { title: 'New', lineup: 'Nobody At All' }, 400],
])('%s on %s: %s %o is refused', async (username, show, action, more, status) => {
  // The copy is needed because a change made in place would otherwise alter both sides of the
  // comparison.
  const before = structuredClone(town.shows.get(show));
  expect((await (await managing(username, show)).act(action, more)).status).toBe(status);
  expect(town.shows.get(show)).toEqual(before);
});

test('what is decided elsewhere is refused, and sent unchanged it holds nothing else up', async () => {
  const rafa = await managing('rafa.d', 'untitled-spring-thing');
  expect((await rafa.act('edit', { title: 'Spring', date: town.clock.day(97), age: '18+' })).status).toBe(200);
  // The approval is set directly in the record. The date could still be changed one step earlier
  // and is fixed from here on.
  productionOf(town, 'untitled-spring-thing').dateRequest.status = 'approved';
  const { event } = await rafa.view();
  // The whole event is sent back with a new title. The approved date is among the fields but
  // unchanged, so it is dropped before the sheet's rules see it.
  expect((await rafa.act('edit', { ...event, title: 'Late spring' })).status).toBe(200);
  expect((await rafa.act('edit', { ...event, date: town.clock.day(98) })).body.error).toMatch(/date/i);
});

test('a cancellation reaches the crew, the listing, task offers and printed links', async () => {
  const offered = createTask(town, sampleId('ines.k'), {
    show: 'rust-carnival',
    title: 'Ice',
    assignee: sampleId('booker'),
  });
  // The first application is copied under a new key and turned into a waitlisted one, which gives
  // this show an applicant who is not crew.
  const [[key, application] = []] = town.applications;
  const waits = { opening: 'rust-carnival-lanterns', account: sampleId('juno.park'), state: 'waitlisted' } as const;
  town.applications.set(`${key} too`, { ...(application as Application), ...waits });
  const ines = await managing('ines.k', 'rust-carnival');
  expect((await ines.act('cancel', { reason: 'The yard is flooded.' })).status).toBe(200);
  // The reason serves as the marker: whoever has a notice with this note was told why the show is
  // cancelled.
  const told = [...town.notices.values()]
    .filter(({ note }) => note === 'The yard is flooded.')
    .map(({ account }) => account);
  expect(told).toEqual(expect.arrayContaining(['rafa.d', 'tomas.r', 'kit.a', 'booker'].map(sampleId)));
  // Applicants hear that the show is cancelled, but not why.
  expect(told).not.toContain(sampleId('juno.park'));
  expect(ownedBy(town.notices, sampleId('juno.park')).at(-1)?.text).toBe('Rust Carnival is cancelled.');
  const listing = await (await visit(app, 'juno.park')).call('GET', '/events/rust-carnival');
  expect(JSON.stringify(listing.body)).toMatch(/"status":"cancelled"/);
  expect(JSON.stringify(listing.body)).not.toContain('flooded');
  // `offered` is the stored task itself, so the cancellation shows on it without another lookup.
  expect(offered.status).toBe('cancelled');
  const reopened = await ines.call('POST', `/workspace/tasks/${offered.id}/action`, {
    action: 'reopen',
    revision: offered.revision,
  });
  expect([reopened.status, reopened.body.error]).toEqual([400, expect.stringContaining('cancelled')]);
  // An address that is already printed must go on leading to the show, where the cancellation can
  // be read.
  expect((await app.request('/t/rust-poles')).headers.get('Location')).toBe('/community/show/rust-carnival');
});

test('a deleted show is gone for everybody, takes its files along, and breaks no list', async () => {
  const doomed = ['rust-carnival', 'exit-sign', 'low-tide-signal', 'untitled-spring-thing'];
  // Addresses with a parameter or a wildcard are left out, so each remaining list can be requested
  // just as it is registered.
  const lists = app.routes.filter(
    ({ method, path }) => method === 'GET' && /^\/api\/community\/workspace[^:*]*$/.test(path),
  );
  const readers = [await visit(app, 'sol'), await visit(app, 'mara.voss')];
  // Each list gives its path if it opens and `false` if not. Comparing the results before and
  // after names the list that broke, and lists that a reader could not open anyway do not count.
  const openLists = () =>
    Promise.all(readers.flatMap(({ ask }) => lists.map(async ({ path }) => (await ask(path)).ok && path)));
  const before = await openLists();
  // The file ids are collected before the deletion, as the tasks that name them are removed with
  // the show.
  const files = doomed.flatMap((show) => tasksOn(town, show)).flatMap((task) => task.files.map(({ id }) => id));
  const attendance = town.attendance.size;
  const awards = town.awards.size;
  // Without pay lines, only the flyer payments on tasks can still stop the deletion, which is what
  // the next step checks.
  town.payLines.clear();
  // A payment that only the flyer desk has recorded also prevents deleting.
  const held = await managing('sol', 'rust-carnival');
  expect((await held.act('delete')).body).toMatchObject({ error: expect.stringMatching(/owed or paid/) });
  for (const { commission } of town.tasks.values()) delete commission?.payment;
  for (const show of doomed) {
    const sol = await managing('sol', show);
    const sent = {
      ...(await sol.view()),
      action: 'delete',
      confirmTitle: town.shows.get(show)?.title,
      requestId: show,
    };
    // The same request goes out twice with one `requestId`. The second must repeat the first
    // answer, although a fresh lookup would now find the show gone.
    expect([(await sol.post(sent)).body, (await sol.post(sent)).body]).toEqual([{ deleted: true }, { deleted: true }]);
    for (const address of [`/events/${show}`, `/workspace/desk/show/${show}`, `/events/${show}/edit`])
      expect([address, (await sol.call('GET', address)).status]).toEqual([address, expect.toBeOneOf([403, 404])]);
  }
  // The count guards against an empty success: with no files at all, the second half would pass
  // without testing anything.
  expect([files.length > 0, files.filter((id) => town.privateFiles.has(id))]).toEqual([true, []]);
  // Attendance and awards belong to people's history, so their number must not change.
  expect([town.attendance.size, town.awards.size]).toEqual([attendance, awards]);
  // Members' own lists must not link to the deleted show.
  expect(await openLists()).toEqual(before);
});

test('nothing that a deleted show promised is still on offer', async () => {
  const show = 'low-tide-signal';
  const juno = await visit(app, 'juno.park');
  const { id } = [...town.ambassadorOffers.values()].find((one) => one.show === show && !one.invitees.length) ?? {};
  const offered = async () => (await juno.call('GET', `/workspace/ambassador/offer/${id}`)).body.state === 'published';
  const promised = () => [
    [...town.reservations.values()].some((one) => one.show === show && one.state === 'confirmed'),
    [...town.access.values()].some((one) => one.show === show && one.state === 'pending'),
    [...town.invites.values()].some((one) => one.show === show && isOpen(town, town.links.get(one.token))),
    town.organizerCredits.has(show),
  ];
  // A pending access request and, below, an open invitation are moved to this show. If none were
  // found, the check before the deletion would fail.
  Object.assign([...town.access.values()].find(({ state }) => state === 'pending') ?? {}, { show });
  Object.assign([...town.invites.values()].find(({ token }) => isOpen(town, town.links.get(token))) ?? {}, { show });
  town.payLines.clear();
  // All five must hold before the deletion, otherwise their absence afterwards would prove
  // nothing.
  expect([await offered(), ...promised()]).not.toContain(false);
  expect((await (await managing('sol', show)).act('delete')).status).toBe(200);
  expect([await offered(), ...promised()]).not.toContain(true);
});

test('routing blocks a taken room and an absent band, and starts one draft that its sender can open', async () => {
  const ida = await tool('ida.g', '/routing');
  const { date, venueId } = town.shows.get('exit-sign') as ShowRecord;
  const day = town.clock.day(300);
  const band = [...town.bands.keys()][0];
  const rowOn = async (first: string) =>
    (await ida.post<RoutingPlan>({ action: 'compare', first, venueId, artistIds: [band] })).body.rows[0];
  expect(await rowOn(date)).toMatchObject({ venueState: 'venue taken', canDraft: false });
  // The sender states the revision it has seen. The second report repeats revision 0 after the
  // first was saved, so it gets 409.
  const report = (status: string, revision: number) =>
    ida.send({ action: 'availability', artistId: band, day, status, revision });
  const draft = {
    action: 'draft',
    operationId: 'one',
    title: 'Autumn',
    day,
    venueId,
    artistIds: band,
    lead: sampleId('rafa.d'),
  };
  // The entries run from left to right, each waiting for the one before. The draft is therefore
  // refused while the band is still unavailable.
  expect([await report('unavailable', 0), await report('available', 0), await ida.send(draft)]).toEqual([
    200, 409, 400,
  ]);
  expect([await report('available', 1), (await rowOn(day))?.canDraft]).toEqual([200, true]);
  const { eventId } = (await ida.post(draft)).body;
  // The repeated `operationId` returns the show made first, even though the title differs, so a
  // resent draft does not create a second one.
  expect((await ida.post({ ...draft, title: 'Autumn again' })).body).toEqual({ eventId });
  expect(town.productions.get(String(eventId))).toMatchObject({
    lead: draft.lead,
    dateRequest: { venueIds: [venueId] },
  });
  expect((await ida.call('GET', `/workspace/shows/${eventId}`)).status).toBe(200);

  const rafa = await managing('rafa.d', String(eventId));
  const lineup = town.bands.get(band ?? '')?.name;
  // "8 PM" goes in and the page gives back "20:00", which shows that the time is stored in a form
  // that can be read again.
  expect((await rafa.act('edit', { title: 'Fall', time: '8 PM', venueId, lineup })).status).toBe(200);
  expect(await rafa.view()).toMatchObject({
    event: { title: 'Fall', time: '20:00' },
    venueId,
    lineup: [lineup],
    listing: '',
  });
  // Leading the new show does not open the routing tool to its lead.
  expect((await (await tool('rafa.d', '/routing')).read()).status).toBe(403);
});
