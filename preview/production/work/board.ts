/** The work board: a member's productions and assignments, and what waits for their decision. */
import { Hono } from 'hono';
import { nightInZone } from '../../../site/kit/time/scene-clock.ts';
import type { WorkspaceDecision, WorkspaceView } from '../../../site/records/work-page-records.ts';
import { isStarted, projectsOf } from '../../crew/calendar/projects.ts';
import { crewMember, workspaceOf } from '../../crew/workspace.ts';
import type { Env } from '../../server/http.ts';
import { known } from '../../server/known.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { type WaitingDecision, waitingDecisions } from '../guide/date-requests.ts';
import { venueChoices } from '../guide/guide-view.ts';
import { guidedShow } from '../guide/guides.ts';
import { showsWith } from '../productions.ts';
import { workTaskRows } from '../tasks/views.ts';

const decisionOf = (town: Town, { show: eventId, phase, due }: WaitingDecision): WorkspaceDecision => {
  const { show, production } = guidedShow(town, eventId);
  const { dates, venueIds } = production.dateRequest;
  const about = { eventId, title: show.title, revision: production.revision };
  return phase
    ? known({ ...about, phase: phase.title, step: phase.id, date: due })
    : known({ ...about, phase: 'Date approval', date: dates[0], request: { dates, venueIds }, venueId: show.venueId });
};

/** `items` are sorted by date. Upcoming and undated ones come first, then past ones, the latest first. */
const comingFirst = <Item>(items: Item[], dateOf: (item: Item) => string, night: string): Item[] => {
  const isPast = (item: Item) => (dateOf(item) || night) < night;
  return [...items.filter((item) => !isPast(item)), ...items.filter(isPast).reverse()];
};

export const routes = new Hono<Env>().get('/workspace', (call) => {
  const { town } = call.var;
  const account = crewMember(call);
  const global = holds(account, 'operations_lead');
  const { canStart = false, unread = 0, taskUnread = 0 } = workspaceOf(town, account);
  const unstarted = global
    ? showsWith(town, account, 'global').filter(({ id }) => !isStarted(town.productions.get(id)))
    : [];
  const night = nightInZone(town.clock.now());
  return call.json({
    today: town.clock.day(),
    global,
    canStart,
    taskUnread,
    unreadTotal: unread,
    projects: comingFirst(projectsOf(town, account), ({ event }) => event.date, night),
    events: comingFirst(unstarted, ({ date }) => date, night).map(({ id, title, date }) => ({ id, title, date })),
    tasks: workTaskRows(town, account).filter(({ optionalPhase }) => !optionalPhase),
    reviewQueue: global ? waitingDecisions(town).map((decision) => decisionOf(town, decision)) : [],
    venues: canStart ? venueChoices(town) : [],
  } satisfies WorkspaceView);
});
