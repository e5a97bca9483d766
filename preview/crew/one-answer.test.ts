/** Pages that answer the same question give the same answer. */
import { beforeEach, expect, test } from 'vitest';
import { dayAfter } from '../../site/kit/time/show-days.ts';
import type { DeskHomeView, DeskShowView, TodaysShows } from '../../site/records/desk-records.ts';
import type { CrewMonthView } from '../../site/records/open-work-records.ts';
import type { ShowOperationsView } from '../../site/records/operations-records.ts';
import type { ReliabilityAnswer } from '../../site/records/reliability-records.ts';
import type { ShiftList } from '../../site/records/shift-records.ts';
import type { NearCoverage } from '../../site/records/show-tool-records.ts';
import { crewRoleName } from '../../site/staffing/shared/crew-roles.ts';
import { visit } from '../../testing/visits.ts';
import { addOffers, saveOffer } from '../booking/offers.ts';
import { checksOf } from '../booking/show-checks.ts';
import { editListing } from '../operations/changes/proposals.ts';
import { timingRowsOf } from '../operations/day/progress.ts';
import { bookingStatusOf } from '../operations/desk/booking-status.ts';
import { openGuide } from '../production/guide/guides.ts';
import { setLineup } from '../production/guide/lineup.ts';
import { showAtWork } from '../production/productions.ts';
import { sheetOfGuide } from '../production/sheet/sheet-facts.ts';
import { sampleId } from '../sample/sample-people.ts';
import { createApp } from '../server/app.ts';
import { hour } from '../server/clock.ts';
import { openTown, type Town } from '../server/town.ts';

let town: Town;
let read: <Answer>(path: string) => Promise<Answer>;
// Each test gets a new town and an app of its own, so records and clocks can be changed freely.
// The read helper is signed in as ines.k.
beforeEach(async () => {
  town = openTown();
  const { call } = await visit(createApp(town), 'ines.k');
  read = async <Answer>(path: string) => (await call<Answer>('GET', path)).body;
});

/**
 * Asks three pages for the open roles of a show and fails unless they agree, order included. The
 * tests below can then look at one list and know that it speaks for the others.
 */
const uncovered = async (show: string): Promise<string[]> => {
  const { coverageGaps } = await read<DeskShowView>(`/workspace/desk/show/${show}`);
  const { presetRoles } = await read<ShowOperationsView>(`/workspace/agency/show/${show}`);
  const { missing } = await read<ShiftList>(`/workspace/shifts?view=coverage&show=${show}`);
  expect([presetRoles, missing]).toEqual([coverageGaps, coverageGaps]);
  return coverageGaps;
};

test('the roles that tonight’s show lacks are open on every list', async () => {
  const listed = town.shows.get('low-tide-signal') ?? expect.unreachable();
  // After midnight, tonight's sample show is dated yesterday, so it gets today's date.
  const show = { ...listed, date: town.clock.day() };
  // The record is replaced by a copy with the new date, so the pages read below find the show on
  // the current day.
  town.shows.set(show.id, show);
  const roles = await uncovered(show.id);
  // Also keeps the loop at the end from passing on an empty list of roles.
  expect(roles).toContain('photo');
  const { gaps } = await read<DeskHomeView>('/workspace/desk');
  expect(gaps.find(({ event }) => event?.title === show.title)?.title).toContain(crewRoleName('photo'));
  const near = (await read<NearCoverage>('/workspace/show-tools/coverage')).items;
  // The same day as start and end limits the month to the night of this show.
  const month = (await read<CrewMonthView>(`/workspace/staff/coverage?from=${show.date}&until=${show.date}`)).entries;
  for (const role of roles) {
    expect(near).toContainEqual(expect.objectContaining({ title: show.title, role }));
    expect(month).toContainEqual(expect.objectContaining({ show: show.title, label: role }));
  }
});

test('a role that is covered for half the night is open on every list until somebody is confirmed for the rest', async () => {
  expect(await uncovered('rust-carnival')).toContain('door');
  const late = town.shifts.get('rust-carnival-door-late') ?? expect.unreachable();
  // The late shift is the part of the night that was still open. Confirming it closes the gap
  // without any change to the other door shift.
  late.status = 'confirmed';
  expect(await uncovered('rust-carnival')).not.toContain('door');
});

test('the crew of the old date covers nothing of the new one, and is not missed on a night that never was', async () => {
  const show = town.shows.get('exit-sign') ?? expect.unreachable();
  // A second app on the same town lets kit.a read their own reliability while ines.k keeps reading
  // the show.
  const kit = await visit(createApp(town), 'kit.a');
  const reliability = async () => (await kit.call<ReliabilityAnswer>('GET', '/staff-reliability')).body.reliability;
  // Before the move the sound role is covered, so the gap found afterwards can only come from the
  // new date.
  expect(await uncovered(show.id)).not.toContain('sound');
  const lead = town.accounts.get(sampleId('ines.k')) ?? expect.unreachable();
  editListing(town, show, { ...show, date: dayAfter(show.date, 7) }, lead);
  expect(await uncovered(show.id)).toEqual(expect.arrayContaining(['sound', 'stage']));

  const { endsAt } = town.shifts.get('exit-sign-sound')?.terms ?? { endsAt: '' };
  // The two readings are taken an hour before and an hour after the old shift would have ended. An
  // equal answer means that the passing of that time counts neither for nor against the person.
  town.clock.set(Date.parse(endsAt) - hour);
  const before = await reliability();
  town.clock.set(Date.parse(endsAt) + hour);
  expect(await reliability()).toEqual(before);
});

test('what the clock says is on is on for today’s shows as well', async () => {
  const show = town.shows.get('low-tide-signal') ?? expect.unreachable();
  const { rows, progress } = town.runsOfShow.get(show.id) ?? expect.unreachable();
  // Without recorded progress the planned times alone decide which cue is on.
  progress.clear();
  // One minute into the second row of the plan, so that row has to be the current one and not the
  // first.
  town.clock.set((timingRowsOf(town, show)[1]?.planned ?? 0) + 60_000);
  const { shows } = await read<TodaysShows>('/workspace/desk/todays-shows');
  const { time, activity } = rows[1]?.value ?? expect.unreachable();
  expect(shows.find(({ id }) => id === show.id)?.cue).toEqual({ current: true, time, activity });
});

test('an act of the bill that is linked to its page stays confirmed, for every page that asks', async () => {
  const show = 'same-amp-new-year';
  const lead = town.accounts.get(sampleId('ines.k')) ?? expect.unreachable();
  // Reads the desk through its route and the booking checklist directly, so both ways of asking
  // are compared in one pair.
  const isConfirmed = async () => {
    const { ready } = await read<DeskShowView>(`/workspace/desk/show/${show}`);
    const { checklist } = bookingStatusOf(showAtWork(town, lead, show));
    return [
      ready.find(({ key }) => key === 'lineup')?.done,
      checklist.find(({ label }) => label === 'Primary lineup confirmed')?.done,
    ];
  };
  // The offers name the artist by page id and not by the name on the bill, and the lineup must
  // still be recognized as confirmed.
  const asSent = { slot: 'primary', status: 'confirmed' };
  addOffers(showAtWork(town, lead, show), [{ ...asSent, artistId: 'velvet-hinge' }]);
  expect(await isConfirmed()).toEqual([true, true]);
  // One candidate in a primary slot is enough to turn both answers to false, although the first
  // act is still confirmed.
  addOffers(showAtWork(town, lead, show), [{ ...asSent, artistId: 'marrow', status: 'candidate' }]);
  expect(await isConfirmed()).toEqual([false, false]);
});

test('a draft’s bill is confirmed once every band on it is', () => {
  const lead = town.accounts.get(sampleId('ines.k')) ?? expect.unreachable();
  const draft = town.shows.get('the-extra-hour') ?? expect.unreachable();
  // The record that setLineup returns is stored here by the test, so the checks below see the bill
  // with both bands.
  town.shows.set(draft.id, setLineup(town, draft, ['Velvet Hinge', 'Marrow']));
  // Built anew at each use, so the offers are saved and checked against the show as it stands in
  // the town at that moment.
  const work = () => showAtWork(town, lead, draft.id);
  const lineup = () => checksOf(town, work().show).lineup;
  const asSent = { slot: 'primary', status: 'confirmed' };
  addOffers(work(), [{ ...asSent, artistId: 'velvet-hinge' }]);
  // One of two bands is confirmed, which leaves the lineup waiting.
  expect(lineup()).toBe('waiting');
  const [marrow] = addOffers(work(), [{ ...asSent, artistId: 'marrow', status: 'offered' }]);
  // While the second band is merely offered, the sheet names the confirmed one alone.
  expect(sheetOfGuide({ ...work(), guide: openGuide(town, draft.id) })).toMatchObject({
    sheetFacts: { lineup: 'Velvet Hinge' },
  });
  // Confirming the existing offer sends along the revision it had when it was added and states
  // that conflicts were checked. With both bands confirmed, the lineup is too.
  saveOffer(work(), marrow, { ...asSent, revision: marrow?.revision, conflictChecked: true });
  expect(lineup()).toBe('confirmed');
});
