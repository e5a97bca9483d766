/** The calls that a worker has accepted, and coming roles without a worker. Both are calculated from the shifts. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import { coverageHours } from '../../../site/money/shared/crew-hours.ts';
import type { CallSheet, CoverageGap, NearCoverage } from '../../../site/records/show-tool-records.ts';
import { isNightOver } from '../../../site/shows/shared/show-hours.ts';
import type { Account } from '../../account/people.ts';
import { crewPeople } from '../../crew/crew-members.ts';
import { crewMember } from '../../crew/workspace.ts';
import { hour } from '../../server/clock.ts';
import { type Env, member } from '../../server/http.ts';
import { showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { scheduleCheck } from '../../staffing/schedule-check.ts';
import { fitsRole } from '../../staffing/shifts/offers.ts';
import { isCovered, isLive, type Shift, shiftHref, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { callTimesOf, showsToCrew, uncoveredRoles } from '../../staffing/shifts/views.ts';
import { callsOf } from '../crew-calls.ts';

/** Qualified people and whether they are free. The reason why somebody is not is private. */
const candidatesFor = (town: Town, show: string, role: string, shift?: Shift): CoverageGap['candidates'] =>
  crewPeople(town)
    .filter(({ id }) => fitsRole(town, town.accounts.get(id) as Account, show, role))
    .map(({ id, name }) => {
      // A role without a shift has no times to compare with anybody's schedule, so nothing more
      // than the qualification can be said.
      if (!shift) return { name, status: 'qualified' };
      // Whoever is already on this shift shows its status, and is not checked against it.
      if (shift.account === id) return { name, status: shift.status };
      const { blocked, warnings } = scheduleCheck(town, id, shift);
      return { name, status: blocked ? 'unavailable' : warnings.length ? 'check schedule' : 'no known conflict' };
    });

/**
 * Joins two kinds of gap: shifts that exist but are not covered, and roles that have no open shift
 * at all.
 */
const gapsOf = (town: Town, account: Account, show: ShowRecord): CoverageGap[] => {
  const now = town.clock.stamp();
  const until = town.clock.stamp(coverageHours * hour);
  const { positions } = showRights(town, account, show.id);
  // A shift brings its own date and call. A bare role falls back on the show's date and the usual
  // call for that role, or an empty call. Only a live shift is linked to directly; otherwise the
  // link opens the form for a new one.
  const gap = (role: string, shift?: Shift): CoverageGap => ({
    title: show.title,
    role,
    state: shift?.status ?? 'needed',
    date: shift?.terms.date ?? show.date,
    call: shift?.terms.call ?? callTimesOf(town, show)[role] ?? '',
    candidates: candidatesFor(town, show.id, role, shift),
    href: shift && isLive(shift) ? shiftHref(shift) : path`#/work/shifts/new?show=${show.id}`,
    accessHref: role === 'door' && positions ? path`#/work/positions/${show.id}` : undefined,
  });
  const shifts = shiftsOn(town, show.id);
  const uncovered = uncoveredRoles(town, show.id);
  // A cancelled shift is not a gap by itself. Its role is one if it has no other shift.
  const open = shifts.filter((shift) => shift.status === 'needed' || (isLive(shift) && !isCovered(shift)));
  // The check for a date comes first because an empty string sorts before every day and would pass
  // as near.
  const isNear = Boolean(show.date) && show.date <= town.clock.day(3) && !isNightOver(show, town.clock.now());
  // A shift counts if it overlaps the window: one that has begun but not ended is in, one that
  // ends exactly now is out. Roles are compared with all of `open`, before the window is applied,
  // so a role whose open shift lies outside it is not listed as a bare role instead.
  return [
    ...open
      .filter(({ terms }) => terms.endsAt > now && terms.startsAt < until)
      .map((shift) => gap(shift.terms.role, shift)),
    ...uncovered.filter((role) => isNear && !open.some(({ terms }) => terms.role === role)).map((role) => gap(role)),
  ];
};

/**
 * The call sheet holds only the member's own calls, so being a member is enough. Coverage goes
 * through crewMember() and then through the shows that this account may staff.
 */
export const routes = new Hono<Env>()
  .get('/workspace/show-tools/call-sheet', (call) => {
    const { town } = call.var;
    return call.json({ fetchedAt: town.clock.stamp(), items: callsOf(town, member(call).id) } satisfies CallSheet);
  })
  .get('/workspace/show-tools/coverage', (call) => {
    const { town } = call.var;
    const account = crewMember(call);
    // Date and call are compared as one text, so on the same date a gap without a call comes
    // before one at 18:30.
    const items = showsToCrew(town, account)
      .flatMap((show) => gapsOf(town, account, show))
      .sort((one, other) => `${one.date} ${one.call}`.localeCompare(`${other.date} ${other.call}`));
    return call.json({ items } satisfies NearCoverage);
  });
