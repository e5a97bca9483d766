/**
 * Lists a week's late work, and coming shows without enough crew. Findings are calculated; a fix is an ordinary task.
 */
import { sceneDayOf } from '../../../site/kit/time/scene-clock.ts';
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import type { ReviewFinding, WeeklyReviewView } from '../../../site/records/show-review-records.ts';
import { crewRoleName } from '../../../site/staffing/shared/crew-roles.ts';
import { crewPeople } from '../../crew/crew-members.ts';
import { dueOf } from '../../production/guide/deadlines.ts';
import { guidedShow } from '../../production/guide/guides.ts';
import { phasePlans } from '../../production/guide/phase-plans.ts';
import { phaseOf } from '../../production/guide/phases.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { createTask } from '../../production/tasks/edits.ts';
import { isDone, isOpenWork, isOverdue, type Task, tasksOn } from '../../production/tasks/tasks.ts';
import { read, type Sent } from '../../server/desk-records.ts';
import { oneOf, refuse, text } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { audit } from '../../staff/audit.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { uncoveredRoles } from '../../staffing/shifts/views.ts';
import { toolRoutes } from '../tool-routes.ts';
import { needsFollowUp, submittedAudits } from './audits.ts';
import { lessonFrom, presetFrom } from './debriefs.ts';
import { type Producer, producer } from './producers.ts';

type Week = Pick<WeeklyReviewView, 'from' | 'end' | 'crewThrough'>;
/**
 * What a category has to deliver. `findingsOn` fills in the rest: a missing owner becomes the
 * show's lead, and a missing `resolved` becomes false.
 */
type Found = Pick<ReviewFinding, 'id' | 'title' | 'due'> & Partial<Pick<ReviewFinding, 'owner' | 'resolved'>>;

/**
 * Both ends count, so -6 makes seven days. A week ending on the 14th starts on the 8th and looks
 * for crew through the 28th. Without a day, it ends today.
 */
const weekUntil = (town: Town, sent: unknown): Week => {
  const end = read.day(sent) || town.clock.day();
  return { from: dayAfter(end, -6), end, crewThrough: dayAfter(end, 14) };
};

/**
 * Days are compared as text, in which a task without a due date comes before any week and is left
 * out.
 */
const isIn = ({ from, end }: Week, day: string): boolean => day >= from && day <= end;

/**
 * A finished task is judged by the day it was submitted, or else by its last update. Without this
 * check, late work would leave the review as soon as it was done.
 */
const cameLate = (task: Task): boolean =>
  isDone(task) && !task.optionalPhase && sceneDayOf(task.submittedAt ?? task.updated) > task.due;

/**
 * The keys are part of the finding ids and of the counts, so renaming one cuts its findings off
 * from fixes that were assigned before.
 */
const categories: Record<string, (work: ShowAtWork, week: Week) => Found[]> = {
  late_assignment: ({ town, show }, week) =>
    tasksOn(town, show.id)
      .filter((task) => isIn(week, task.due) && (isOverdue(town, task) || cameLate(task)))
      .map((task) => ({ id: task.id, title: task.title, due: task.due, owner: task.assignee, resolved: isDone(task) })),

  late_phase({ town, show }, week) {
    // Without a guide of its own, a show has no phase deadlines to miss.
    if (!town.guides.has(show.id)) return [];
    const guided = guidedShow(town, show.id);
    return phasePlans
      .filter(({ id }) => isIn(week, dueOf(guided, id)))
      .flatMap((plan) => {
        const { id, title, due, overdue, history } = phaseOf(guided, plan);
        // A phase is listed while it is overdue, or when the submission in the first history entry
        // came after the deadline. Only the second case is reported as resolved.
        const resolved = sceneDayOf(history[0]?.submittedAt) > due;
        return overdue || resolved ? { id, title, due, resolved: !overdue } : [];
      });
  },

  crew_gap({ town, show: { id, date }, production }, { end, crewThrough }) {
    // The show must lie ahead of both the week's end and today. For a week ending on the 14th,
    // viewed on the 16th, that leaves shows from the 16th to the 28th. Private drafts are skipped.
    const isAhead = date >= end && date >= town.clock.day() && date <= crewThrough && !production.privateDraft;
    const roles = isAhead ? uncoveredRoles(town, id).map(crewRoleName) : [];
    // The id is constant because a show has at most one such finding, which names all its open
    // roles. It therefore stays the same when one of the roles is filled.
    return roles.length ? [{ id: 'crew', title: `Cover ${roles.join(', ')}`, due: date }] : [];
  },

  // Needs the global right, not just the management of the show. A report marked `immediate`
  // appears even if its due date lies outside the week, once the show's date is not after the
  // week's end.
  open_audit: ({ town, show, rights }, week) =>
    submittedAudits(town, show.id)
      .filter((report) => rights.global && needsFollowUp(report))
      .filter(({ followupDue, immediate }) => isIn(week, followupDue) || (immediate && show.date <= week.end))
      .map(({ id, followupDue }) => ({ id, title: 'Act on the show audit', due: followupDue || show.date })),
};

/**
 * Saved as the task's `templateKey`, the only link between a finding and its corrective task.
 */
const fixKey = (finding: string): string => `review:${finding}`;

const findingsOn = (work: ShowAtWork, week: Week): ReviewFinding[] => {
  const { town, show, production, rights } = work;
  // A show that is off gives no findings at all.
  if (isOff(town, show.id)) return [];
  // Tasks that are neither open nor done do not count as a fix, so the finding can be assigned
  // again.
  const tasks = tasksOn(town, show.id).filter((task) => isOpenWork(task) || isDone(task));
  return Object.entries(categories).flatMap(([category, find]) =>
    find(work, week).map(({ id: own, title, due, owner, resolved = false }) => {
      // Built only from the category, the show and the category's own id, as in
      // `crew_gap:exit-sign:crew`. It has to come out the same each time, because `act` calculates
      // the findings anew and looks for the id that the page sent.
      const id = `${category}:${show.id}:${own}`;
      return {
        id,
        category,
        title,
        due,
        resolved,
        showTitle: show.title,
        canAssign: rights.assign,
        owner: owner || production.lead,
        fix: tasks.find((task) => task.templateKey === fixKey(id))?.id,
      };
    }),
  );
};

const reviewOf = ({ town, account, works }: Producer, { end }: Record<string, string>): WeeklyReviewView => {
  const week = weekUntil(town, end);
  const items = works.flatMap((work) => findingsOn(work, week)).sort((one, other) => one.due.localeCompare(other.due));
  // Every category gets a count, even if it is 0. The crew list is sent only if at least one
  // finding can be assigned by this member.
  return {
    ...week,
    items,
    admin: isAdministrator(account),
    counts: Object.fromEntries(
      Object.keys(categories).map((name) => [name, items.filter(({ category }) => category === name).length]),
    ),
    members: items.some(({ canAssign }) => canAssign)
      ? crewPeople(town).map(({ id, name, username }) => ({ id, name, username }))
      : [],
  };
};

const assignFix = ({ town, account, show }: ShowAtWork, finding: ReviewFinding, sent: Sent): Task => {
  if (!finding.canAssign) refuse(403, 'You cannot assign work on this show.');
  // Checked against findings that `act` has just calculated, so a fix assigned since the page was
  // loaded is noticed.
  if (finding.fix) refuse(409, 'This finding has a corrective assignment already.');
  return createTask(town, account.id, {
    show: show.id,
    templateKey: fixKey(finding.id),
    brief: read.text(sent.note),
    title: text(sent.title, 180) || refuse(400, 'Name the corrective action.'),
    assignee: text(sent.owner) || refuse(400, 'Choose an owner.'),
    due: read.day(sent.due) || refuse(400, 'Enter the due date.'),
  });
};

/**
 * The finding only serves to get here: the lesson keeps no link to it.
 */
const addLesson = ({ town, account, rights }: ShowAtWork, sent: Sent): void => {
  if (!rights.admin) refuse(403, 'Only an administrator adds a lesson to a preset.');
  const lesson = lessonFrom(sent.title);
  const preset = presetFrom(sent.preset);
  const key = `${preset} ${lesson}`;
  // The same lesson for the same preset is kept once. Sending it again succeeds without a second
  // audit entry.
  if (town.reviewLessons.has(key)) return;
  town.reviewLessons.set(key, { preset, lesson });
  audit(town, {
    actor: account,
    action: 'production.lesson',
    did: 'added a lesson to a show preset',
    reason: lesson,
    object: { id: `defaults:${preset}`, name: town.showPresets.get(preset)?.name ?? '', href: '#/work/staff/review' },
  });
};

const act = ({ town, works }: Producer, sent: Sent): unknown => {
  const action = oneOf(['assign', 'preset'], sent.action, 'Assign a fix, or add a lesson.');
  // `end` must be the one the page was showing. Another week gives other findings, and the id may
  // not be among them.
  const week = weekUntil(town, sent.end);
  // Searches only the member's own works, so the id of a finding on another show ends in the
  // refusal below, just like one that has gone.
  for (const work of works) {
    const finding = findingsOn(work, week).find(({ id }) => id === sent.id);
    if (finding) return action === 'assign' ? assignFix(work, finding, sent) : addLesson(work, sent);
  }
  return refuse(409, 'This finding is no longer in the review.');
};

export const routes = toolRoutes('/review', { open: producer, read: reviewOf, write: act });
