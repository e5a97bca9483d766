/** The work board: a member's productions and assignments, and what waits for their decision. */
import { Hono } from 'hono';
import type { WorkspaceDecision, WorkspaceView } from '../../../site/records/work-page-records.ts';
import { isStarted, projectsOf } from '../../crew/calendar/projects.ts';
import { crewMember, workspaceOf } from '../../crew/workspace.ts';
import type { Env } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { withoutUndefined } from '../../server/without-undefined.ts';
import { type WaitingDecision, waitingDecisions } from '../guide/date-requests.ts';
import { venueChoices } from '../guide/guide-view.ts';
import { guidedShow } from '../guide/guides.ts';
import { comingFirst, showsWith } from '../productions.ts';
import { workTaskRows } from '../tasks/views.ts';

/**
 * A waiting decision comes in two forms. With a phase, the row names that step of the guide and
 * its due day. Without one, it is a request to approve the date: it carries all proposed days and
 * venues, and shows the first day as its date. The revision is the production's in both cases.
 */
const decisionOf = (town: Town, { show: eventId, phase, due }: WaitingDecision): WorkspaceDecision => {
  const { show, production } = guidedShow(town, eventId);
  const { dates, venueIds } = production.dateRequest;
  const about = { eventId, title: show.title, revision: production.revision };
  return phase
    ? withoutUndefined({ ...about, phase: phase.title, step: phase.id, date: due })
    : withoutUndefined({
        ...about,
        phase: 'Date approval',
        date: dates[0],
        request: { dates, venueIds },
        venueId: show.venueId,
      });
};

/**
 * The lists of unstarted shows and of waiting decisions are filled only for a holder of
 * 'operations_lead'; others get them empty. Tasks are limited by `visibleTasks` for everybody, and
 * practice ones are left out here. Venues are sent only to a member who can start a show.
 */
export const routes = new Hono<Env>().get('/workspace', (call) => {
  const { town } = call.var;
  const account = crewMember(call);
  const global = holds(account, 'operations_lead');
  const { canStart = false, unread = 0, taskUnread = 0 } = workspaceOf(town, account);
  // A show may have no production yet, so `isStarted` can be handed undefined here.
  const unstarted = global
    ? showsWith(town, account, 'global').filter(({ id }) => !isStarted(town.productions.get(id)))
    : [];
  // `comingFirst` is given entries with a `date` of their own, but a project keeps its date inside
  // `event`. Each is wrapped for the sorting and unwrapped in the answer.
  const projects = projectsOf(town, account).map((project) => ({ date: project.event.date, project }));
  return call.json({
    today: town.clock.day(),
    global,
    canStart,
    taskUnread,
    unreadTotal: unread,
    projects: comingFirst(town, projects).map(({ project }) => project),
    events: comingFirst(town, unstarted).map(({ id, title, date }) => ({ id, title, date })),
    tasks: workTaskRows(town, account).filter(({ optionalPhase }) => !optionalPhase),
    reviewQueue: global ? waitingDecisions(town).map((decision) => decisionOf(town, decision)) : [],
    venues: canStart ? venueChoices(town) : [],
  } satisfies WorkspaceView);
});
