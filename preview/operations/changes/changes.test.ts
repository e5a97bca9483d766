/** What happens to a show reaches everybody who agreed to something on it, whichever screen it was done on. */
import { beforeEach, expect, test } from 'vitest';
import { dayLabel } from '../../../site/kit/time/labels.ts';
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import type { LeadShowView } from '../../../site/records/lead-records.ts';
import type { AgencySaved, ShowChangePreview } from '../../../site/records/operations-records.ts';
import type { RunOfShow } from '../../../site/records/run-of-show-records.ts';
import type { ShowEditing } from '../../../site/records/show-answers.ts';
import type { ShowDayView } from '../../../site/records/show-day-records.ts';
import { visit } from '../../../testing/visits.ts';
import type { Account } from '../../account/people.ts';
import { saveOffer } from '../../booking/offers.ts';
import { changeLead } from '../../crew/calendar/assign-promoter.ts';
import { saveGuests } from '../../production/guide/guest-list.ts';
import { showAtWork } from '../../production/productions.ts';
import { createTask } from '../../production/tasks/edits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { ownedBy } from '../../server/http.ts';
import { openTown, type Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import type { Opening } from '../../staffing/open-work/openings.ts';
import { changeNoticesFor } from './changes.ts';
import { previewChange, proposalsOf } from './proposals.ts';

let town: Town;
let app: ReturnType<typeof createApp>;
// Each test gets its own town and an app on top of it, so moved dates and clocks do not reach the
// next test.
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

const show = 'exit-sign';
const as = async (username: string) => (await visit(app, username)).call;
/**
 * Only notices about this one show, in the order in which they are stored. Tests that look at the
 * last ones depend on that order.
 */
const inboxOf = (username: string) => ownedBy(town.notices, sampleId(username)).filter((one) => one.show === show);
const told = (username: string) => inboxOf(username).map(({ text }) => text);

/**
 * Saves the listing as an editor would: read it, change some fields and send it all back. The
 * revision is read anew every time, so a test can make several edits in a row.
 */
const editListing = async (change: object) => {
  const call = await as('ida.g');
  const { event, revision } = (await call<ShowEditing>('GET', `/events/${show}/edit`)).body;
  // The order of the spreads matters. The first two fields only fill in what the event lacks, and
  // `change` comes last so that it wins over everything else, the reason included.
  const sent = {
    admission: { type: 'unknown' },
    publicSetTimes: [],
    ...event,
    revision,
    reason: 'The roof.',
    ...change,
  };
  expect((await call('PUT', `/events/${show}/edit`, sent)).status).toBe(200);
};

test('an edit that moves the listing asks crew and bands again; any other edit asks nobody', async () => {
  const { date } = town.shows.get(show) ?? { date: '' };
  // The harmless edit goes first, while nobody has a change notice yet. Otherwise the empty list
  // below would prove nothing.
  await editListing({ age: '21+' });
  expect(changeNoticesFor(town, sampleId('kit.a'))).toEqual([]);
  const later = dayAfter(date, 7);
  await editListing({ date: later });
  // Crew, band and lead are each represented once, and each has an unseen notice with the new
  // date.
  for (const username of ['kit.a', 'marisol', 'ines.k'])
    expect(changeNoticesFor(town, sampleId(username))[0]).toMatchObject({ seen: false, after: { date: later } });
  // The agreed terms keep the old date, and the new one waits under `pending`. A move does not
  // change what a worker has said yes to.
  expect(town.shifts.get('exit-sign-stage')).toMatchObject({ terms: { date }, pending: { terms: { date: later } } });
  // The room's answer was for the old date, so its check is waiting again and the date request
  // names the new day.
  expect(town.productions.get(show)).toMatchObject({ checks: { venue: 'waiting' }, dateRequest: { dates: [later] } });
});

test('nobody is missed on a night that the show has left', async () => {
  const { startsAt } = town.shifts.get('exit-sign-stage')?.terms ?? { startsAt: '' };
  // One minute after the start of the stage shift is enough for its worker to count as missing.
  town.clock.set(Date.parse(startsAt) + 60_000);
  const sol = await as('sol');
  const issues = async () =>
    (await sol<LeadShowView>('GET', `/workspace/lead/${show}`)).body.issues.map(({ label }) => label).join('\n');
  const late = /Stage: .* has not arrived/;
  // The warning has to be there first. The clock stays where it is, so only the move can make it
  // go away.
  expect(await issues()).toMatch(late);
  await editListing({ date: dayAfter(town.shows.get(show)?.date ?? '', 14) });
  expect(await issues()).not.toMatch(late);
});

test('open work goes along with a show that moves, and whoever has applied hears of it', async () => {
  // Taken before the edit, as the values to compare with once the opening has moved.
  const { commitment, responseDeadline, termsRevision } = town.openings.get('exit-sign-merch') as Opening;
  const { date } = town.shows.get(show) ?? { date: '' };
  await editListing({ date: dayAfter(date, 7) });
  const moved = town.openings.get('exit-sign-merch') as Opening;
  // The work moves by the same seven days as the show, and its terms go up by one revision.
  expect(moved).toMatchObject({ termsRevision: termsRevision + 1, commitment: { date: dayAfter(commitment.date, 7) } });
  const between = (one: string, other: string) => Date.parse(other) - Date.parse(one);
  const distance = between(commitment.startsAt, moved.commitment.startsAt);
  // The deadline to answer moves exactly as far as the start. Comparing the two distances needs no
  // fixed number of hours.
  expect(between(responseDeadline, moved.responseDeadline)).toBe(distance);
  const isTold = (username: string) =>
    ownedBy(town.notices, sampleId(username)).some(({ text }) => text === 'New date, time or place: Merch table');
  // Of the three only Marisol is told, so the notice is not sent to everybody who could see the
  // opening.
  expect(['marisol', 'bea.o', 'juno.park'].map(isTold)).toEqual([true, false, false]);
  // The new date of a postponed show may be set only after the old one has passed.
  town.clock.set(Date.parse(dayAfter(date, 10)));
  // The clock stands ten days after the first date, and so three days after the night that the
  // first move had set.
  await editListing({ date: dayAfter(date, 21) });
  const dates = ['exit-sign-merch', 'exit-sign-flyers-canal'].map((id) => town.openings.get(id)?.commitment.date);
  // The merch table follows both moves, 7 and then 14 days, and ends 21 days after its first date.
  // The flyer work does not follow the second one: it stays five days after the show's first date.
  expect(dates).toEqual([dayAfter(commitment.date, 21), dayAfter(date, 5)]);
});

test('a change of hours announces no band that has said yes since', () => {
  const work = showAtWork(town, town.accounts.get(sampleId('ines.k')) as Account, show);
  // Marrow is confirmed as an offer only, and the public listing is not edited.
  saveOffer(work, undefined, { name: 'Marrow', slot: 'primary', status: 'confirmed', conflictChecked: true });
  const { old, next } = previewChange(work, { doorsTime: '19:00' });
  // Only the doors were to change. If the preview took its line-up from the offers, Marrow would
  // appear in `next` and be announced by accident.
  expect(next.lineup).toBe(old.lineup);
});

test('a move says that the room of the old date stays taken until it is released', async () => {
  const call = await as('sol');
  const { date = '', venueId } = town.shows.get(show) ?? {};
  const desk = `/workspace/agency/show/${show}`;
  // A confirmed hold for the very room and day that the show is about to leave.
  const hold = { venueId, date, status: 'confirmed', note: 'By mail.' };
  const { id } = (await call<AgencySaved>('POST', `${desk}/hold`, hold)).body;
  const sol = showAtWork(town, town.accounts.get(sampleId('sol')) as Account, show);
  // A function, so that the preview is worked out again after the hold is released.
  const warnings = () => previewChange(sol, { date: dayAfter(date, 7) }).scheduleWarnings;
  const stays = `The Anvil Room stays confirmed for this show on ${dayLabel(date)} until an administrator releases it.`;
  expect(warnings()).toContain(stays);
  // The hold was new, so its revision is 1. Once it is released the same move no longer brings the
  // warning.
  await call('POST', `${desk}/hold`, { id, revision: 1, status: 'released' });
  expect(warnings()).not.toContain(stays);
});

test('a move onto a day that one of the acts plays elsewhere names that show to whoever may know of it', async () => {
  const moving = town.shows.get('feedback-picnic') as ShowRecord;
  const elsewhere = town.shows.get(show) as ShowRecord;
  // Both shows are given the same act, and the other show is put on the day that this one is to
  // move to.
  const date = dayAfter(moving.date, 60);
  const artistIds = ['velvet-hinge'];
  town.shows.set(moving.id, { ...moving, artistIds });
  // As a teaser this show is not announced, so its name may not reach everybody who previews the
  // move.
  town.shows.set(elsewhere.id, { ...elsewhere, artistIds, date, teaser: true });
  const rafa = await as('rafa.d');
  const desk = '/workspace/agency/show/feedback-picnic';
  const preview = async (wish: object) => (await rafa<ShowChangePreview>('POST', `${desk}/change-preview`, wish)).body;
  const { scheduleWarnings, reviewRevision } = await preview({ date });
  // Rafa learns that there is a clash on that day, but not which show it is.
  expect(scheduleWarnings.join()).toContain('Velvet Hinge also plays a show that is not announced yet that day.');
  // Either way out removes the warning: the act is dropped from this show, or the show moves to
  // the day after.
  for (const other of [{ date, drop: 'Velvet Hinge' }, { date: dayAfter(date, 1) }])
    expect((await preview(other)).scheduleWarnings.join()).not.toContain('also plays');

  // The change has to name the preview that it was based on. The other previews made in between do
  // not outdate it.
  expect((await rafa('POST', `${desk}/change`, { date, reviewRevision, reason: 'The roof.' })).status).toBe(200);
  const named = 'Velvet Hinge also plays Exit Sign at The Anvil Room';
  const admin = showAtWork(town, town.accounts.get(sampleId('sol')) as Account, 'feedback-picnic');
  // Sol reads the same proposal with the show and the room named. The warning is thus written for
  // whoever reads it, and not kept as Rafa saw it.
  expect(proposalsOf(admin)[0]?.data.scheduleWarnings.join()).toContain(`${named} that day.`);
});

test('whoever heard that a show is cancelled hears that it is on again', async () => {
  await editListing({ status: 'cancelled' });
  await editListing({ status: 'available' });
  // The last two notices, in order. A crew member, somebody from a band and one more person all
  // have to get both, so nobody is left believing that the show is off.
  for (const username of ['kit.a', 'marisol', 'cass.t'])
    expect(told(username).slice(-2)).toEqual([
      'Exit Sign is cancelled.',
      'Exit Sign is on again. Check the date and your work on it.',
    ]);
});

test('a band that is out hears so, and stays in the lead’s sight until the public bill follows', async () => {
  const call = await as('ines.k');
  const desk = `/workspace/agency/show/${show}`;
  const guest = { band: 'Velvet Hinge', first: 'Odile', last: 'F' };
  // The guest belongs to the band that is about to drop out, which ties the name on the list to
  // the line-up.
  saveGuests(town, show, sampleId('ines.k'), [{ id: 'odile', value: guest }]);
  const { bandPlots: plotsBefore, guests } = (await call<ShowDayView>('GET', `${desk}/day`)).body;
  expect(guests).toMatchObject([guest]);
  // Revision 0 stands for an offer that does not exist yet. The withdrawal then names revision 1.
  const offer = { artistId: 'velvet-hinge', slot: 'primary', revision: 0, conflictChecked: true };
  const { id } = (await call<AgencySaved>('POST', `${desk}/offer`, { ...offer, status: 'confirmed' })).body;
  await call('POST', `${desk}/offer`, { id, revision: 1, status: 'withdrawn' });
  expect(told('marisol').at(-1)).toBe('Exit Sign: the offer to Velvet Hinge is withdrawn');
  const issues = async () => (await call<LeadShowView>('GET', `/workspace/lead/${show}`)).body.issues;
  const label = 'Velvet Hinge has dropped out but is still on the public bill';
  // Withdrawing the offer does not edit the public bill. The lead sees the mismatch until somebody
  // changes the listing.
  expect(await issues()).toContainEqual(expect.objectContaining({ label }));
  // Now the listing names only the other act. The issue goes, and the subtitle is written again
  // from the acts that are left.
  await editListing({ artistIds: ['moth-department'] });
  expect(await issues()).not.toContainEqual(expect.objectContaining({ label }));
  expect(town.shows.get(show)?.subtitle).toBe('Moth Department');
  const after = (await call<ShowDayView>('GET', `${desk}/day`)).body;
  // There was one band plot before and there is none now. The guest was never deleted by hand, but
  // goes from the list with the band.
  expect([plotsBefore.length, after.bandPlots, after.guests]).toEqual([1, [], []]);
  // A page of the door that does not know of the change yet cannot admit this band's guests either.
  town.clock.set(Date.parse(`${town.shows.get(show)?.date}T23:00Z`));
  // Sends the guest's old id straight to the door, as a page loaded before the change would.
  const entry = await (await as('sol'))('POST', `${desk}/door`, { type: 'guest', guest: 'odile' });
  expect(entry.body.error).toBe('This name is no longer on the guestlist.');
  const { conflicts } = (await call<RunOfShow>('GET', `${desk}/schedule`)).body.schedule;
  // The set in the running order is not removed along with the band. It is reported as a conflict,
  // so that somebody decides what to do with the time.
  expect(conflicts).toContain('Velvet Hinge has the 9:40 PM set, and is not on the lineup.');
});

test('a former lead’s notices into the show’s rooms end, and the new lead reads what work the other still has', async () => {
  const draft = 'untitled-spring-thing';
  // Picks Rafa's notices by their link, as only those into this show's booking room are to end.
  const notices = () =>
    ownedBy(town.notices, sampleId('rafa.d')).filter(({ href }) => href.includes(`s/${draft}/booking`));
  const sol = town.accounts.get(sampleId('sol')) as Account;
  const hold = { revision: 0, venueId: 'kiln-yard', date: town.clock.day(90), status: 'held' };
  // Sol places the hold, so that Rafa, who still leads the show, has a notice that leads into the
  // booking room.
  await (await as('sol'))('POST', `/workspace/agency/show/${draft}/hold`, hold);
  expect(notices().at(-1)?.ended).toBeUndefined();
  // A task that stays with Rafa after the change of lead, so that there is something to pass on to
  // Ruth.
  createTask(town, sol.id, { show: draft, title: 'Borrow a lamp', assignee: sampleId('rafa.d') });
  changeLead(showAtWork(town, sol, draft), sampleId('ruth.n'));
  // The new lead's notice lists what the former one still has. The work is not handed over by
  // itself.
  expect(ownedBy(town.notices, sampleId('ruth.n')).at(-1)?.note).toMatch(/^Rafael Duarte still has: .*Borrow a lamp/);
  // The notice is kept and marked as ended, with the reason, so Rafa can see why its link no
  // longer applies.
  expect(notices().at(-1)?.ended).toEqual({ why: 'You no longer lead this show.' });
});
