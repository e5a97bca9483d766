/**
 * Shows where work piles up: phases waiting for a decision, people with many tasks, and shows that are not closed out.
 */
import { Hono } from 'hono';
import { reviewPeriods } from '../../../site/cities/shared/review-periods.ts';
import { sceneDayOf } from '../../../site/kit/time/scene-clock.ts';
import type {
  BottlenecksView,
  CloseoutInboxItem,
  CloseoutInboxView,
} from '../../../site/records/show-review-records.ts';
import { personName } from '../../crew/crew-members.ts';
import { closeoutOf } from '../../crew/readiness.ts';
import { isOver } from '../../money/closeout/facts.ts';
import { opensNeed } from '../../money/closeout/followups.ts';
import { assemble } from '../../money/closeout/needs.ts';
import { waitingDecisions } from '../../production/guide/date-requests.ts';
import { guideOf, keptPhase } from '../../production/guide/guides.ts';
import { phasePlans } from '../../production/guide/phase-plans.ts';
import type { ShowAtWork } from '../../production/productions.ts';
import { isOpenWork, isOverdue } from '../../production/tasks/tasks.ts';
import { hour } from '../../server/clock.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { type Env, oneOf } from '../../server/http.ts';
import { toolRoutes } from '../tool-routes.ts';
import { type Producer, producer } from './producers.ts';

/** To one decimal place. */
const median = (values: number[]): number | null => {
  // Sorts a copy, so the caller's array keeps its order.
  const sorted = values.toSorted((one, other) => one - other);
  // With an odd count both indexes meet on the middle value: for 3 values, 1 and 1. With an even
  // count they are the two middle ones: for 4 values, 1 and 2. An empty list finds nothing at
  // either index, which gives null below.
  const low = sorted[(sorted.length - 1) >> 1];
  const high = sorted[sorted.length >> 1];
  // Multiplying the sum by 5 and dividing by 10 halves it and keeps one decimal: 3 and 4.5 give
  // 37.5, rounded to 38, so 3.8.
  return low === undefined || high === undefined ? null : Math.round((low + high) * 5) / 10;
};

/**
 * The period limits only the decisions. Waiting phases and owners' tasks are counted as they stand
 * now, however old they are.
 */
const bottlenecksOf = ({ town, works }: Producer, query: Record<string, string>): BottlenecksView => {
  const days = Number(oneOf(reviewPeriods, query.days || '30', 'Choose a review period.'));
  const from = town.clock.day(-days);
  const scope = new Set(works.map(({ show }) => show.id));
  const waiting = waitingDecisions(town).filter(({ show }) => scope.has(show));
  const open = [...town.tasks.values()].filter((task) => scope.has(task.show) && isOpenWork(task));
  return {
    days,
    from,
    shows: scope.size,
    phases: phasePlans.map(({ id, title }) => {
      // A decision counts by the day of its review, not of its submission. Both records have an
      // `at`, so the submission's is carried along as `since`; without that, the hours between
      // them could not be worked out. Submitted at 10:00 and reviewed at 16:30 gives 6.5 hours.
      const decided = [...scope]
        .flatMap((show) => keptPhase(guideOf(town, show), id).submissions)
        .flatMap(({ at, review }) => (review && sceneDayOf(review.at) >= from ? { ...review, since: at } : []));
      return {
        title,
        waiting: waiting.filter(({ phase }) => phase?.id === id).length,
        decisions: decided.length,
        revised: decided.filter(({ status }) => status !== 'passed').length,
        medianHours: median(decided.map(({ at, since }) => (Date.parse(at) - Date.parse(since)) / hour)),
      };
    }),
    owners: [...new Set(open.map(({ assignee }) => assignee))]
      .map((owner) => {
        // Tasks without an assignee share one empty owner, so they form a single row called
        // Unassigned.
        const own = open.filter(({ assignee }) => assignee === owner);
        return {
          name: owner ? personName(town, owner) : 'Unassigned',
          open: own.length,
          overdue: own.filter((task) => isOverdue(town, task)).length,
          shows: new Set(own.map(({ show }) => show)).size,
        };
      })
      .sort((one, other) => other.open - one.open || one.name.localeCompare(other.name)),
  };
};

/** The open points of a show's closeout. After it is closed, only its follow-ups. */
const leftOpenOn = (work: ShowAtWork): CloseoutInboxItem[] => {
  const { town, show, rights } = work;
  // Each condition leads to an empty list: no financial right, a show that is not over, or no
  // closeout. `inboxOf` then drops the show.
  const closeout = rights.financial && isOver(town, show) && closeoutOf(work);
  if (!closeout) return [];
  const followups = rowsOn(town.followups, show.id).filter(({ status }) => status === 'open');
  // A closed closeout has no needs here, so the filter at the end lets every open follow-up
  // through.
  const needs = closeout.closed ? [] : assemble(work).needs;
  const nameOf = (owner = '') => (owner ? personName(town, owner) : 'Unassigned');
  return [
    ...needs.map((need) => {
      // A follow-up that belongs to a need is merged into that need's item, and is left out of the
      // second list so that it does not appear twice.
      const followup = followups.find((row) => row.need === need.key);
      // A key such as `task:abc` gives the task id `abc`. Other keys give undefined, and the item
      // then has a due date only if its follow-up has one.
      const taskId = /^task:(.+)/.exec(need.key)?.[1];
      // The follow-up's owner wins even when it is empty, which shows as Unassigned. Without a
      // follow-up, the need's own owner is named only if `opensNeed` agrees.
      const owner = nameOf(followup?.owner ?? (opensNeed(work, need) ? need.owner : ''));
      return {
        label: need.label,
        section: 'closeout',
        taskId,
        owner,
        due: followup?.due ?? town.tasks.get(taskId ?? '')?.due,
      };
    }),
    ...followups
      .filter((row) => !needs.some(({ key }) => key === row.need))
      .map(({ title, owner, due }) => ({ label: title, owner: nameOf(owner), due, section: 'closeout' })),
  ];
};

/**
 * The works come earliest first, so reversing a copy puts the latest show on top.
 */
const inboxOf = ({ works }: Producer): CloseoutInboxView => ({
  groups: works
    .toReversed()
    .map((work) => ({ id: work.show.id, title: work.show.title, items: leftOpenOn(work) }))
    .filter(({ items }) => items.length > 0),
});

export const routes = new Hono<Env>()
  .route('/', toolRoutes('/insights', { open: producer, read: bottlenecksOf }))
  .route('/', toolRoutes('/closeout', { open: producer, read: inboxOf }));
