/** How reliable somebody has been: worked out from the work they took on and from reviewed incidents. */

import { Hono } from 'hono';
import { crewScore } from '../../site/crew/shared/crew-score.ts';
import { dayInZone } from '../../site/kit/time/scene-clock.ts';
import { noonOf } from '../../site/kit/time/show-days.ts';
import type { ReliabilityAnswer } from '../../site/records/reliability-records.ts';
import type { StaffReliability } from '../../site/records/shift-records.ts';
import { withUsername } from '../account/people.ts';
import { crewPeople } from '../crew/crew-members.ts';
import { isDone, isOpenWork, tasksAssignedTo } from '../production/tasks/tasks.ts';
import { hour } from '../server/clock.ts';
import { type Env, member, ownedBy, refuse } from '../server/http.ts';
import { isAdministrator } from '../server/rights.ts';
import type { Town } from '../server/town.ts';
import { hadMoved, isCovered, isHeld, isOff } from './shifts/shifts.ts';

/** A piece of work that somebody accepted. Times are in milliseconds. */
interface Undertaking {
  /** The deadline or start of the work, and the delay that still counts as on time. */
  due: number;
  leeway: number;
  /** When it was turned in, or when they arrived. */
  at: number | undefined;
  done: boolean;
  /** The time from which unfinished work counts as missed. */
  judged: number;
}

const shiftsOf = (town: Town, account: string): Undertaking[] =>
  ownedBy(town.shifts, account)
    .filter((shift) => (isHeld(shift) || isCovered(shift)) && !isOff(town, shift.show))
    .filter((shift) => shift.arrivedAt || shift.status === 'completed' || !hadMoved(town, shift))
    .map(({ status, arrivedAt, terms }) => ({
      due: Date.parse(terms.startsAt),
      leeway: hour / 4,
      at: arrivedAt ? Date.parse(arrivedAt) : undefined,
      done: status === 'attended' || status === 'completed',
      // Without the lead's confirmation the member was not expected to work.
      judged: status === 'accepted' ? Number.POSITIVE_INFINITY : Date.parse(terms.endsAt),
    }));

/** A deadline lasts to the end of its day; work without one is on time whenever it comes. */
const tasksOf = (town: Town, account: string): Undertaking[] =>
  tasksAssignedTo(town, account)
    .filter(
      (task) => task.acceptedAt && (isOpenWork(task) || isDone(task)) && !task.optionalPhase && !isOff(town, task.show),
    )
    .map(({ due, submittedAt, show }) => {
      const zone = town.shows.get(show)?.timeZone;
      const at = submittedAt ? +noonOf(dayInZone(Date.parse(submittedAt), zone)) : undefined;
      const isOver = due && due < town.clock.day(0, zone);
      return { at, due: due ? +noonOf(due) : (at ?? 0), leeway: 0, done: Boolean(at), judged: isOver ? 0 : Infinity };
    });

/** A store of work that people take on adds its line here. */
const sources: ((town: Town, account: string) => Undertaking[])[] = [shiftsOf, tasksOf];

const penalties = { low: 8, medium: 15, high: 30, critical: 50, '': 8 };
const halfLife = 180 * 24 * hour;

const share = (part: number, whole: number): number => (whole ? Math.round((100 * part) / whole) : 100);

/** Undefined while there is nothing to judge. */
const reliabilityOf = (town: Town, account: string) => {
  const now = town.clock.now();
  const taken = sources.flatMap((source) => source(town, account));
  const judged = taken.filter((work) => work.done || work.judged <= now);
  const reports = [...town.incidents.values()]
    .map(({ data }) => data)
    .filter(({ staffId, staffScoreApproved }) => staffId === account && staffScoreApproved);
  if (!judged.length && !reports.length) return undefined;

  const completed = judged.filter(({ done }) => done).length;
  const early = judged.filter(({ at, due, leeway }) => at !== undefined && at < due - leeway).length;
  const late = judged.filter(({ at, due, leeway, done }) => !done || (at ?? due) > due + leeway).length;
  const lost = reports.reduce(
    (sum, { day, impact }) => sum + penalties[impact] * 0.5 ** (Math.max(0, now - Date.parse(day)) / halfLife),
    0,
  );
  const tasks = judged.length;
  const completion = share(completed, tasks);
  const timing = share(tasks - late, tasks);
  const shiftReliability = Math.max(0, Math.round(100 - lost));
  return {
    score: Math.round(
      (crewScore.completion * completion + crewScore.timing * timing + crewScore.shifts * shiftReliability) / 100,
    ),
    completion,
    completed,
    tasks,
    assigned: taken.length,
    timing,
    early,
    late,
    shiftReliability,
    onTime: tasks - early - late,
    worked: shiftsOf(town, account).filter(({ done }) => done).length,
    // The person named in a restricted report must not read its title.
    incidentDetails: reports.map(({ day, impact, title, sensitive }) => ({
      date: day,
      impact,
      title: sensitive ? 'Restricted report' : title,
    })),
  };
};

export const staffReliability = (town: Town): StaffReliability[] =>
  crewPeople(town).flatMap(({ id, name, username }) => {
    const found = reliabilityOf(town, id);
    if (!found) return [];
    const { incidentDetails, ...scores } = found;
    const confidence = scores.tasks < 3 ? 'Little history' : scores.tasks < 10 ? 'Some history' : 'Established history';
    return { name, username, confidence, ...scores, incidents: incidentDetails.length };
  });

export const routes = new Hono<Env>().get('/staff-reliability', (call) => {
  const { town } = call.var;
  const viewer = member(call);
  const username = call.req.query('username');
  const account = username ? withUsername(town, username) : viewer;
  if (account !== viewer && !isAdministrator(viewer)) return refuse(403, 'Only administrators see this of others.');
  return call.json({ reliability: account && reliabilityOf(town, account.id) } satisfies ReliabilityAnswer);
});
