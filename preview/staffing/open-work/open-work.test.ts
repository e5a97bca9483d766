/*
 * Tests open work through the routes of the app, as several members and staff would use it. Each
 * test gets a new town, signs people in, posts an opening with changes to a common form, and sends
 * actions with the revisions last read. Answers are checked for what each person may see or do;
 * the stores of the town are read or changed directly where a route would not serve, as for the
 * clock or a cancelled show. Within a test the order matters, since each action raises revisions
 * and moves places.
 */
import { beforeEach, expect, test } from 'vitest';
import type { AuditEntry } from '../../../site/records/audit-records.ts';
import type { CrewAvailability, CrewOpportunity, OpportunityList } from '../../../site/records/open-work-records.ts';
import type { CrewShift, ShiftSwapList } from '../../../site/records/shift-records.ts';
import { visit } from '../../../testing/visits.ts';
import { removeAccount } from '../../account/preferences.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { openTown, type Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

let town: Town;
let app: ReturnType<typeof createApp>;
// The tests change stores and the clock, so each needs a town and an app of its own.
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

const root = '/workspace/opportunities';
/**
 * Signs somebody in and returns helpers bound to that visit, so that one test can act as several
 * people in turn.
 */
const as = async (username: string) => {
  const { call } = await visit(app, username);
  const read = async (id: string) => (await call<CrewOpportunity>('GET', `${root}/${id}`)).body;
  // Reads the opportunity just before acting, so that its revisions and schedule acknowledgement
  // are current. Pass an earlier reading as seen to act on stale ones. All confirmations are
  // ticked unless more overrides them.
  const act = async (id: string, action: string, more: object = {}, seen?: CrewOpportunity) => {
    const { revision, termsRevision, own, schedule } = seen ?? (await read(id));
    const boxes = { requirementsConfirmed: true, confirmProfile: true, acceptTerms: true, scheduleAck: schedule.ack };
    return call('POST', `${root}/${id}`, {
      action,
      revision,
      termsRevision,
      applicationRevision: own?.revision,
      ...boxes,
      ...more,
    });
  };
  return { call, read, act };
};

/**
 * A form that is accepted as it stands: one unpaid place, claimed at once, 40 days ahead, with the
 * deadline on the day before. Changes are spread last and win.
 */
const posting = (more: object = {}) => ({
  eventId: 'exit-sign',
  title: 'Stamp hands',
  role: 'other',
  state: 'published',
  slots: '1',
  location: 'Cellar',
  date: town.clock.day(40),
  call: '19:00',
  out: '23:00',
  duties: 'Stamp hands.',
  compensation: 'unpaid',
  method: 'claim',
  simpleVolunteerConfirmed: true,
  waitlist: true,
  releaseRule: 'next_waitlist',
  responseHours: '24',
  visibility: 'members',
  responseDeadlineLocal: `${town.clock.day(39)}T18:00`,
  privateDirections: 'Ring twice.',
  ...more,
});
/**
 * Posts as ines.k, who staffs the show, and returns only the new id.
 */
const posted = async (more?: object) =>
  (await (await as('ines.k')).call<{ id: string }>('POST', root, posting(more))).body.id;

test('the samples hold every state of an application, and more than a page of open work', async () => {
  const states = 'applied waitlisted held offered accepted cancel_requested release_review fulfilled reassigned';
  expect([...town.applications.values()].map(({ state }) => state)).toEqual(expect.arrayContaining(states.split(' ')));
  expect((await (await as('pilar.s')).call<OpportunityList>('GET', root)).body.hasMore).toBe(true);
});

test('the last place goes once; a freed one is held for the next, and for the one after when that runs out', async () => {
  const id = await posted();
  const [lead, first, second, third] = await Promise.all(['ines.k', 'juno.park', 'cass.t', 'marisol'].map(as));
  if (!lead || !first || !second || !third) return;
  // Read while the place is still free, so that the second member's first claim carries a revision
  // from before it was taken.
  const stale = await second.read(id);
  expect((await first.act(id, 'claim')).status).toBe(200);
  expect((await second.act(id, 'claim', {}, stale)).body.error).toBe('The last place has just been taken.');
  await second.act(id, 'claim');
  await third.act(id, 'claim');
  // The refused claim left no application behind. The second member's fresh claim made them first
  // on the waitlist, which puts the third at position 2.
  expect((await third.read(id)).own).toMatchObject({ state: 'waitlisted', position: 2 });

  const { shiftId } = (await first.read(id)).own ?? {};
  const shift = async () => (await first.call<CrewShift>('GET', `/workspace/shifts/${shiftId}`)).body;
  expect(await shift()).toMatchObject({
    status: 'accepted',
    terms: { briefing: 'Stamp hands.\n\nPrivate directions: Ring twice.' },
  });
  // Withdrawing from an accepted place only asks for release. The shift stays accepted until staff
  // agree, and a fellow member may not decide it.
  await first.act(id, 'withdraw', { reason: 'Ill.' });
  expect((await shift()).status).toBe('accepted');
  const [asking] = (await lead.read(id)).applications ?? [];
  const release = { applicationId: asking?.id, applicationRevision: asking?.revision, reason: 'Get well.' };
  expect((await second.act(id, 'release', release)).status).toBe(403);
  await lead.act(id, 'release', release);
  expect((await shift()).status).toBe('cancelled');
  // The status is set in the store to show that a cancelled show suspends the claim but keeps the
  // hold. Once the status is gone, the same held place can be claimed.
  const show = town.shows.get('exit-sign') as ShowRecord;
  show.status = 'cancelled';
  expect(await second.read(id)).toMatchObject({ canClaim: false, own: { state: 'held' } });
  delete show.status;
  // A held place counts as taken: one slot less one hold leaves 0 remaining, though its holder can
  // claim it.
  expect(await second.read(id)).toMatchObject({ canClaim: true, remaining: 0, own: { state: 'held' } });

  // The hold lasts the 24 response hours of the posting, so 25 hours later it has run out and
  // passes to the third member.
  town.clock.set(town.clock.now() + 25 * hour);
  expect((await second.read(id)).own?.state).toBe('expired');
  await third.act(id, 'claim');
  expect((await third.read(id)).own?.state).toBe('accepted');
});

test('paid work that staff save as a draft stands among what an administrator decides', async () => {
  const paid = posting({ compensation: 'paid', payoutBasis: 'flat', rate: '120' });
  const lead = await as('ines.k');
  expect((await lead.call('POST', root, paid)).status).toBe(403);
  // The same terms that were just refused for publishing are accepted as a draft, which then waits
  // on the administrator's desk and not on that of its author.
  await lead.call('POST', root, { ...paid, state: 'draft' });
  const reviews = async (username: string) =>
    JSON.stringify((await (await as(username)).call<{ review: unknown }>('GET', '/workspace/desk')).body.review);
  expect(await reviews('sol')).toContain('Stamp hands');
  expect(await reviews('ines.k')).not.toContain('Stamp hands');
  const sol = await as('sol');
  await sol.call('POST', root, paid);
  const { items } = (await sol.call<{ items: AuditEntry[] }>('GET', '/admin/audit')).body;
  // The newest audit entry comes first, so the administrator's own posting is the one checked
  // here.
  expect(items[0]?.sentence).toMatch(/ published paid work for .+: Stamp hands, /);
});

// Each row changes the valid form in one respect and names a part of the refusal expected. On
// 2099-11-01 clocks go back, so 01:30 comes twice and cannot fix a deadline. A call at 18:00 with
// an out at 17:00 is read as ending the next day, hence the 23 hours.
test.each([
  [{ compensation: 'paid', payoutBasis: 'flat', rate: '50' }, 'An admin must publish'],
  [{ cashDuties: true }, 'Instant claim is for'],
  [{ method: 'interest' }, 'needs instant claim'],
  [{ preparation: { agePolicy: 'unknown' } }, 'Complete the task brief'],
  [{ date: '2099-11-02', responseDeadlineLocal: '2099-11-01T01:30' }, 'occurs twice'],
  [{ eventId: '' }, 'Choose a show'],
  [{ call: '18:00', out: '17:00' }, 'is 23 hours after the call'],
])('posting %j is refused', async (more, refusal) => {
  expect((await (await as('ines.k')).call('POST', root, posting(more))).body.error).toContain(refusal);
});

test('allocated terms stay, and what is private stays with the staff', async () => {
  const id = await posted();
  const lead = await as('ines.k');
  const fan = await as('juno.park');
  await fan.act(id, 'claim');
  // Sends the whole form again, with the current revision, so that a refusal comes from the
  // changed terms and not from a stale revision.
  const save = async (more: object) =>
    lead.call('PUT', `${root}/${id}`, posting({ ...more, revision: (await lead.read(id)).revision }));
  // Once somebody holds a place, its hours cannot be changed. Closing with the same terms is
  // allowed and leaves the accepted application as it was.
  expect((await save({ call: '18:00' })).body.error).toContain('Close this opportunity');
  expect((await save({ state: 'closed' })).status).toBe(200);
  expect(await fan.read(id)).toMatchObject({ open: false, own: { state: 'accepted' } });

  // The answers are searched as text, so that a private phrase is found in whatever field it might
  // turn up. Even the member who claimed the place does not get the directions here; they stand in
  // the shift's briefing.
  const seen = JSON.stringify([
    await fan.read(id),
    await fan.read('exit-sign-flyers-canal'),
    await fan.read('exit-sign-merch'),
  ]);
  expect(seen).not.toMatch(/Ring twice|bus stop|ferry kiosk/);
  // Hidden work answers 404, as if it did not exist, whereas the qualifications of another member
  // answer 403.
  for (const hidden of ['exit-sign-green-room', 'rust-carnival-parking', 'exit-sign-first-aid'])
    expect((await fan.call('GET', `${root}/${hidden}`)).status).toBe(404);
  expect((await fan.call('GET', `/workspace/qualifications?member=${sampleId('lena.w')}`)).status).toBe(403);
});

test('a closed opportunity is still offered to those who applied, on the terms that were published', async () => {
  // With manual release and the interest method nobody gets a place by applying; staff must
  // approve each application.
  const apply = { method: 'interest', releaseRule: 'manual', waitlist: false, slots: 2 };
  const id = await posted(apply);
  const lead = await as('ines.k');
  const fan = await as('juno.park');
  const other = await as('cass.t');
  for (const member of [fan, other]) await member.act(id, 'apply');
  // Saves the form as closed by default. The changes come last, so the same helper can also
  // publish it again.
  const close = async (more: object) => {
    const { revision } = await lead.read(id);
    return lead.call('PUT', `${root}/${id}`, posting({ ...apply, state: 'closed', revision, ...more }));
  };
  // Takes the application afresh each time, because its revision and schedule acknowledgement must
  // match what the server now holds.
  const approve = async (at: number) => {
    const { id: applicationId, revision, schedule } = (await lead.read(id)).applications?.[at] ?? {};
    const about = { applicationId, applicationRevision: revision, scheduleAck: schedule?.ack };
    return (await lead.act(id, 'approve', about)).status;
  };
  // Three slots were never published, so approval is refused with 409. Publishing the form with
  // its two slots and closing it unchanged makes those terms the announced ones, and approval
  // works although the work is closed.
  await close({ slots: 3 });
  expect(await approve(0)).toBe(409);
  await close({ state: 'published' });
  await close({});
  expect(await approve(0)).toBe(200);
  expect((await fan.read(id)).own?.state).toBe('offered');
});

test('a place that is handed on stays taken while its new holder has it, and only they learn the directions', async () => {
  const id = await posted({ releaseRule: 'reopen', waitlist: false });
  const lead = await as('ines.k');
  const first = await as('kit.a');
  const second = await as('lena.w');
  // Looks the shift up by whoever has it now, so the same call finds another shift, or a newer
  // revision, after a swap.
  const shiftOf = (username: string) =>
    [...town.shifts.values()].find(({ opening, account }) => opening === id && account === sampleId(username));
  const swap = (who: typeof lead, about: string | undefined, action: string, revision: unknown) =>
    who.call<{ id: string }>('POST', `/workspace/agency/shift-swap/${about}`, {
      action,
      revision,
      replacement: 'lena.w',
    });
  await first.act(id, 'claim');
  const request = (await swap(first, shiftOf('kit.a')?.id, 'request', shiftOf('kit.a')?.revision)).body.id;
  const { items } = (await second.call<ShiftSwapList>('GET', '/workspace/shifts/swaps')).body;
  // The replacement has not taken the shift yet, so the terms shown with the request leave out the
  // private directions.
  expect(items.find((one) => one.id === request)?.terms.briefing).toBe('Stamp hands.');
  // The request starts at revision 1 and accepting it makes it 2, which the approval must name.
  await swap(second, request, 'accept', 1);
  await swap(lead, request, 'approve', 2);
  const taken = await first.read(id);
  // A reassigned application takes no place, but the shift of the new holder does: no applicants
  // plus one handed on fills the single slot.
  expect(taken).toMatchObject({ remaining: 0, own: { state: 'reassigned' } });

  const edit = { releaseRule: 'reopen', waitlist: false, privateDirections: 'Use the yard.', revision: taken.revision };
  await lead.call('PUT', `${root}/${id}`, posting(edit));
  // Directions may be edited while the place is taken, and the edit reaches the shift of the
  // present holder but not the former one.
  expect(shiftOf('lena.w')?.terms.briefing).toBe('Stamp hands.\n\nPrivate directions: Use the yard.');
  expect(shiftOf('kit.a')?.terms.briefing).not.toContain('yard');

  const { id: held, revision } = shiftOf('lena.w') ?? {};
  await lead.call('POST', `/workspace/shifts/${held}`, { action: 'cancel', revision, note: 'Ill.' });
  // The cancelled shift no longer counts as handed on, and the posting has no waitlist, so the one
  // place is free again.
  expect((await lead.read(id)).remaining).toBe(1);
});

test('the checks of somebody’s skills go with their account', () => {
  removeAccount(town, sampleId('lena.w'));
  expect([...town.qualifications.values()].map(({ owner }) => owner)).not.toContain(sampleId('lena.w'));
});

test('the more particular rule wins, and unavailable hours block work without telling why', async () => {
  const id = await posted();
  const fan = await as('juno.park');
  const day = town.clock.day(40);
  // Covers a single day. The note is there to show that it never reaches the reasons, which are
  // compared in full below.
  const rule = (kind: string, state: string, start = '', end = '') => ({
    kind,
    state,
    from: day,
    until: day,
    start,
    end,
    note: 'Therapy',
  });
  // Replaces all rules and returns the status if that is refused, otherwise the first day of the
  // calendar and the reasons against the posted work. The calendar is asked for from that day, so
  // it is at index 0.
  const save = async (...rules: object[]) => {
    const route = `/workspace/availability?from=${day}`;
    const { revision } = (await fan.call<CrewAvailability>('GET', route)).body;
    const terms = { revision, timeZone: 'America/Los_Angeles', sharing: 'private' };
    const { status } = await fan.call('PUT', '/workspace/availability', { ...terms, rules });
    if (status !== 200) return status;
    return [(await fan.call<CrewAvailability>('GET', route)).body.days[0], (await fan.read(id)).schedule.reasons];
  };
  // The work runs from 19:00 to 23:00 and the block starts at 22:00, so one hour of overlap is
  // enough to refuse the claim. The period ends on the following date.
  expect(await save(rule('range', 'unavailable', '22:00', '02:00'))).toMatchObject([
    { state: 'unavailable', partial: true, periods: [{ start: '22:00', end: '02:00', endDay: town.clock.day(41) }] },
    ['Marked unavailable at this time.'],
  ]);
  expect((await fan.act(id, 'claim')).status).toBe(409);
  // The exception is sent first and still wins, since the kind of a rule outranks its place in the
  // list. It also removes the hours after midnight, so the day is not partial.
  expect(await save(rule('exception', 'available'), rule('range', 'unavailable', '22:00', '02:00'))).toMatchObject([
    { state: 'available', partial: false },
    [],
  ]);
  // The exception from 18:00 to 23:30 contains the whole work, so no reason remains. The label
  // shows the first of the two unavailable stretches left around it.
  expect(await save(rule('range', 'unavailable'), rule('exception', 'available', '18:00', '23:30'))).toMatchObject([
    { label: '00:00 – 18:00' },
    [],
  ]);
  expect(await save(rule('range', 'unavailable', '', '18:00'))).toBe(400);
});
