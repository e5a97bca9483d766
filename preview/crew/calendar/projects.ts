/** Productions as the calendar and the work board list them, how one is started, and its priority. */

import { Hono } from 'hono';
import { priorities, priorityName } from '../../../site/crew/shared/priorities.ts';
import { awaitsReview } from '../../../site/production/shared/work-task.ts';
import type {
  CalendarProject,
  CalendarShow,
  CalendarView,
  CalendarWorkflow,
  SavedPriority,
  StartedProduction,
} from '../../../site/records/calendar-records.ts';
import type { Production } from '../../../site/records/production-store-records.ts';
import type { Account } from '../../account/people.ts';
import { checksOf } from '../../booking/show-checks.ts';
import { archivedShows } from '../../cities/sheets/imported-sheets.ts';
import { scheduleWarnings } from '../../production/guide/deadlines.ts';
import { guidedShow, showStateOf } from '../../production/guide/guides.ts';
import { guideState } from '../../production/guide/phases.ts';
import { automaticStage, priorityOf } from '../../production/production-view.ts';
import {
  changeProduction,
  checkProduction,
  productionOf,
  showAtWork,
  showsWith,
  workOn,
} from '../../production/productions.ts';
import { isDone, isOpenWork, isOverdue, tasksOn } from '../../production/tasks/tasks.ts';
import { body, type Env, member, oneOf, text } from '../../server/http.ts';
import { holds, showRights } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { crewPeople, personOf } from '../crew-members.ts';
import { crewMember, workspaceOf } from '../workspace.ts';

/** Whether somebody has worked on a production. One that was only read still has its default values. */
export const isStarted = (production?: Production): boolean =>
  Boolean(production && (production.revision > 1 || production.lead || production.activity.length));

/** Lists give revision 0 to a show without a production, so 0 fits one that nobody has started. */
export const checkListedRevision = (production: Production, revision: unknown): void => {
  // Reading a show can leave a production at revision 1, while the list still says 0. For one that
  // is not started, 0 is accepted as it is; another value, or a started production, goes through
  // the usual check. The text comparison lets both the number 0 and '0' through.
  if (isStarted(production) || String(revision) !== '0') checkProduction(production, revision);
};

/**
 * A cancelled occurrence overrides the show's own status. Of the flyer only its source is passed
 * on, and an empty url becomes undefined so that no ticket link is offered.
 */
const calendarShowOf = (show: ShowRecord): CalendarShow => {
  const { id, title, date, venue, status, published, occurrence, url, flyer } = show;
  return {
    id,
    title,
    date,
    venue,
    published,
    occurrence,
    status: occurrence?.state === 'cancelled' ? 'cancelled' : status,
    ticketUrl: url || undefined,
    flyer: flyer && { src: flyer.src },
  };
};

/** The guide is optional: a show that does not use it is at no phase. */
const workflowOf = (town: Town, show: ShowRecord): CalendarWorkflow | undefined => {
  const guided = guidedShow(town, show.id);
  const state = showStateOf(town, show);
  const isOn = state === 'active';
  // A private draft gets a workflow even before it has a guide of its own; a public show without
  // one gets none.
  if (!town.guides.has(show.id) && !guided.production.privateDraft) return undefined;
  const { steps, next, passed, dateApproval } = guideState(town, show.id);
  // `next` can name a step that is already passed, and a cancelled show has no next step at all.
  // In both cases `step` is falsy and the answer's `next` is undefined.
  const step = state !== 'cancelled' && steps.find(({ id, status }) => id === next && status !== 'passed');
  // The three warnings are held back unless the show is active, so a cancelled one does not ask
  // for attention. What was passed is still reported. A step blocks when it failed or has a
  // blocker, but no longer once it is passed.
  return {
    next: step ? { number: step.number, title: step.title, due: step.due, status: step.status } : undefined,
    passed,
    blocked: isOn && steps.some(({ status, blocker }) => status !== 'passed' && (blocker || status === 'failed')),
    scheduleWarning: isOn && scheduleWarnings(guided).length > 0,
    datePending: isOn && dateApproval.status === 'requested',
  };
};

const projectOf = (town: Town, account: Account, show: ShowRecord): CalendarProject => {
  const production = productionOf(town, show.id);
  const { revision, priorityOverride, contentStage, dateRequest } = production;
  const checks = checksOf(town, show);
  const rights = showRights(town, account, show.id);
  const isOn = showStateOf(town, show) === 'active';
  const lead = personOf(town, production.lead);
  // The key of the first check that is not confirmed, or undefined when all are. With one check
  // confirmed and the two after it open, the label names the second; the third gets its turn once
  // that is confirmed.
  const unready = isOn && Object.entries(checks).find(([, state]) => state !== 'confirmed')?.[0];
  // Tasks of an optional phase and cancelled ones count neither as done nor as missing, so
  // `complete` can reach `total` without them.
  const tasks = tasksOn(town, show.id).filter(({ optionalPhase, status }) => !optionalPhase && status !== 'cancelled');
  // Ids without a venue record are skipped. If no name is left, the text is empty and the venue
  // that was typed into the request is shown instead.
  const requested = dateRequest.venueIds.flatMap((id) => town.venues.get(id)?.name ?? []).join(' / ');
  // The counts of tasks hold in any state of the show, whereas `blocked`, `unassigned` and
  // `readiness` are raised only while it is active. `unassigned` is true without a lead, or when
  // an open task has nobody; a finished task without an assignee does not matter.
  return {
    event: calendarShowOf(show),
    lead,
    revision,
    priorityOverride,
    contentStage: contentStage || automaticStage(town, show),
    priority: priorityOf(town, show),
    ...(!show.venue && { notionVenue: requested || dateRequest.requestedVenue }),
    approvedFlyer: production.artwork,
    workflow: workflowOf(town, show),
    overdue: tasks.filter((task) => isOverdue(town, task)).length,
    review: tasks.filter(awaitsReview).length,
    complete: tasks.filter(isDone).length,
    total: tasks.length,
    blocked: isOn && [...Object.values(checks), ...tasks.map(({ status }) => status)].includes('blocked'),
    unassigned: isOn && (!lead || tasks.some((task) => isOpenWork(task) && !task.assignee)),
    readiness: unready ? { label: `Confirm the ${unready}` } : undefined,
    canAssign: rights.assign,
    canReview: rights.review,
  };
};

/** The productions that somebody runs, the earliest first. */
export const projectsOf = (town: Town, account: Account): CalendarProject[] =>
  showsWith(town, account, 'manage')
    .filter(({ id }) => isStarted(town.productions.get(id)))
    .map((show) => projectOf(town, account, show));

/** Who can lead a show. */
export const promotersOf = (town: Town): CalendarView['promoters'] =>
  crewPeople(town)
    .filter(({ qualifies }) => qualifies.includes('promoter') || qualifies.includes('show_lead'))
    .map(({ id, name }) => ({ id, name }));

export const routes = new Hono<Env>()
  .basePath('/workspace')
  .get('/personal-calendar', (call) => {
    const { town } = call.var;
    const account = crewMember(call);
    const global = holds(account, 'operations_lead');
    // Shows beyond the member's own are fetched for an operations lead only; for others the list
    // stays empty, and with it the events.
    const others = global ? showsWith(town, account, 'global') : [];
    // `isStarted` keeps the two lists apart: started productions appear under `projects`, and a
    // show is left out of `events` as soon as it is started. Archived shows come first among the
    // events.
    return call.json({
      today: town.clock.day(),
      global,
      canStart: Boolean(workspaceOf(town, account).canStart),
      canSetPriority: global,
      canStaffCalendar: global || holds(account, 'staffing_manager'),
      promoters: global ? promotersOf(town) : [],
      projects: projectsOf(town, account),
      events: [
        ...(global ? archivedShows(town) : []),
        ...others.filter(({ id }) => !isStarted(town.productions.get(id))).map(calendarShowOf),
      ],
    } satisfies CalendarView);
  })
  .post('/shows', async (call) => {
    const sent = await body(call);
    // The show comes from the body here, not from the path, so the right to it is checked through
    // `showAtWork` with the global reach.
    const { town, account, show, production } = showAtWork(call.var.town, member(call), text(sent.eventId), 'global');
    // Asking a second time changes nothing and gives the same answer, so a repeated click adds no
    // second entry to the activity.
    if (!isStarted(production)) changeProduction(town, show.id, account.id, 'Production started');
    return call.json({ eventId: show.id } satisfies StartedProduction);
  })
  .put('/shows/:id/priority', async (call) => {
    const sent = await body(call);
    const { town, account, show, production } = workOn(call, 'canSetPriority');
    // Must come before the change, so that a priority chosen from an outdated list is turned down
    // and not written over somebody else's.
    checkListedRevision(production, sent.revision);
    // The empty choice is allowed and takes the override away, which the label below calls
    // 'Automatic'.
    const priorityOverride = oneOf(
      ['', ...priorities.map(({ id }) => id)],
      sent.priority,
      'Choose a priority from the list.',
    );
    const label = `Calendar priority: ${priorityOverride ? priorityName(priorityOverride) : 'Automatic'}`;
    // The new revision goes back to the page, which needs it for its next change.
    const { revision } = changeProduction(town, show.id, account.id, label, { priorityOverride });
    // Worked out after the change, because without an override the priority in force differs from
    // the empty value that was sent.
    const priority = priorityOf(town, show);
    return call.json({ priority, priorityOverride, revision } satisfies SavedPriority);
  });
