/** Staff change a guide's deadlines: a preview first, then the change. */

import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import { dayAfter, validDay } from '../../../site/kit/time/show-days.ts';
import type {
  DeadlineChange,
  DeadlinePlan,
  DeadlineWish,
  ShortNotice,
} from '../../../site/records/production-records.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { personOf } from '../../crew/crew-members.ts';
import type { Sent } from '../../server/desk-records.ts';
import { digest, refuse, text, texts } from '../../server/http.ts';
import { isHeld, shiftsOn } from '../../staffing/shifts/shifts.ts';
import type { ShowAtWork } from '../productions.ts';
import { editTask, movedDeadline } from '../tasks/edits.ts';
import { tasksOn } from '../tasks/tasks.ts';
import { daysBetween, dueOf, standardDue, startOf } from './deadlines.ts';
import { recordDecision } from './guide-news.ts';
import { guidedShow, keptPhase, openGuide, openPhase } from './guides.ts';
import { phasePlans } from './phase-plans.ts';

/** Spreads the phases before show week evenly over the days that are left. */
export const shortNotice = ({ town, show }: ShowAtWork): ShortNotice => {
  if (!show.date) refuse(400, 'This show has no date yet.');
  const startDate = town.clock.day(0, show.timeZone);
  // The show day itself is not counted. A show today, tomorrow or in the past leaves 0, which puts
  // every phase except `postshow` on the start date. With 17 days to go, `left` is 16, so the
  // first phase is due 2 days after the start and the fourth 8 days after it.
  const left = Math.max(0, daysBetween(startDate, show.date) - 1);
  const dates = phasePlans.map(({ id }, at) => [
    id,
    id === 'postshow' ? dayAfter(show.date, 7) : dayAfter(startDate, Math.floor((left * (at + 1)) / 8)),
  ]);
  return { startDate, dates: Object.fromEntries(dates) };
};

/**
 * Works out the whole plan without changing a deadline. Preview and change both call it, so what
 * is applied follows the same rules as what was shown.
 */
const planned = ({ town, account, show }: ShowAtWork, sent: Sent<DeadlineWish>) => {
  const guided = guidedShow(town, show.id);
  const startDate = text(sent.startDate) || startOf(guided);
  if (!validDay(startDate)) refuse(400, 'Enter a real date for the workflow start.');
  const reason = text(sent.reason, 2000) || refuse(400, 'Give the reason for these deadlines.');
  const phases = phasePlans.map(({ id, title }) => {
    const old = dueOf(guided, id);
    const standard = standardDue(guided, id, startDate);
    // `Object` turns missing dates into an empty object, so that each phase without a date follows
    // the start.
    const given = text((Object(sent.dates) as Sent)[id]);
    if (given && !validDay(given)) refuse(400, `${title}: enter a real date.`);
    // A deadline that was not changed here, and never set by hand, follows the start date.
    const follows = !given || (given === old && !keptPhase(guided.guide, id).deadline);
    // For a phase due at the end of week 2, moving the start from 1 to 4 March moves the standard
    // deadline from 14 to 17 March.
    const proposed = follows ? standard : given;
    return { id, title, old, proposed, override: proposed !== standard };
  });
  // Equal days pass, which short notice needs, as it can put several phases on one day.
  for (const [at, { title, proposed }] of phases.slice(0, 7).entries()) {
    const before = phases[at - 1];
    if (before && proposed < before.proposed) refuse(400, `${title} would be due before ${before.title}.`);
  }
  const tasks = tasksOn(town, show.id).flatMap((task) => {
    const { id, title, due, assignee, guidePhase } = task;
    const { old, proposed = due } = phases.find((phase) => phase.id === guidePhase) ?? {};
    // A commission's deadlines are part of its terms, so they do not move along.
    const isFree = !isFinishedTask(task) && !task.commission;
    // A task moves only if its phase does, and then to the phase's new day. Without a phase,
    // `proposed` falls back to the task's own `due`, so nothing moves.
    const moves = sent.moveLinked === true && isFree && due && old !== proposed && due !== proposed;
    return moves ? [{ id, title, owner: personOf(town, assignee)?.name ?? '', old: due, proposed }] : [];
  });
  const acceptedCalls = shiftsOn(town, show.id)
    .filter((shift) => isHeld(shift) && shift.terms.endsAt > town.clock.stamp())
    .sort((one, other) => one.terms.startsAt.localeCompare(other.terms.startsAt))
    .map(({ terms: { role, date, call } }) => ({ role: crewRoleName(role), date, call }));
  const plan = { rows: phases.map(({ id, ...row }) => row), tasks, acceptedCalls };
  // The accepted calls are not changed by the plan, but they count in the signature too. If one is
  // added, or a listed task or deadline changes after the preview, the signature differs and the
  // change is refused.
  const signature = digest([account.id, show.id, startDate, reason, plan]);
  return { startDate, reason, phases, plan: { ...plan, signature } satisfies DeadlinePlan };
};

export const previewDeadlines = (work: ShowAtWork, sent: Sent<DeadlineWish>): DeadlinePlan => planned(work, sent).plan;

export const applyDeadlines = (work: ShowAtWork, sent: Sent<DeadlineChange>): void => {
  const { town, show } = work;
  // The plan is computed again from the present state, and before any write, because `old` would
  // shift once the new start date is stored.
  const { startDate, reason, phases, plan } = planned(work, sent);
  if (sent.confirm !== true) refuse(400, 'Confirm the exact deadline plan.');
  if (sent.preview !== plan.signature) refuse(409, 'This changed since it was previewed.');
  openGuide(town, show.id).startDate = startDate;
  for (const { id, old, proposed, override } of phases) {
    const kept = openPhase(town, show.id, id);
    // Without a stored deadline the phase follows the standard timeline again. This also applies
    // to a typed date that equals the standard one.
    if (!override) delete kept.deadline;
    else if (old !== proposed || !kept.deadline) kept.deadline = { due: proposed, reason, at: town.clock.stamp() };
  }
  for (const task of tasksOn(town, show.id)) {
    // The sent ids only choose among the plan's tasks, so an id outside the plan moves nothing.
    const move = plan.tasks.find(({ id }) => id === task.id && texts(sent.selectedTasks).includes(id));
    const moved = move && { ...movedDeadline(town, task, move.proposed), dueOffset: undefined };
    if (moved) editTask(town, task, work.account.id, moved, 'Deadline moved with its phase');
  }
  recordDecision(work, 'deadlines', 'Phase deadlines changed', 'proposal', reason);
};
