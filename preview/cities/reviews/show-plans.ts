/** Reusable show plans. All promoters can read them, so of a show's tasks only titles and timing are kept. */
import { Hono } from 'hono';
import { dayAfter } from '../../../site/kit/time/show-days.ts';
import { offsetRange } from '../../../site/production/shared/planning-defaults.ts';
import type { PlanTask, SavePlanView, ShowPlan, ShowPlansView } from '../../../site/records/show-review-records.ts';
import type { Account } from '../../account/people.ts';
import { daysBetween } from '../../booking/band-figures.ts';
import { workspaceOf } from '../../crew/workspace.ts';
import { venueChoices } from '../../production/guide/guide-view.ts';
import { changeProduction, productionOf, type ShowAtWork, workOn } from '../../production/productions.ts';
import { createTask } from '../../production/tasks/edits.ts';
import { tasksOn } from '../../production/tasks/tasks.ts';
import { createDraft } from '../../production/work/drafts.ts';
import { read, type Sent } from '../../server/desk-records.ts';
import { type Call, type Env, member, oneOf, refuse, text, texts } from '../../server/http.ts';
import { isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { audit } from '../../staff/audit.ts';
import { isCovered, isOff, shiftsOn } from '../../staffing/shifts/shifts.ts';
import { presetRoles } from '../../staffing/shifts/views.ts';
import { toolRoutes } from '../tool-routes.ts';
import { debriefOf } from './debriefs.ts';

interface KeptPlan extends Omit<ShowPlan['data'], 'venue' | 'tasks' | 'taskCount'> {
  /**
   * Also the last part of the plan's id in the audit log.
   */
  id: string;
  /** Empty for plans of a series. */
  venueId: string;
  /**
   * Title and offset only. `savePlan` removes the task ids, so a plan has no link back to the
   * tasks of its show.
   */
  tasks: PlanTask[];
}

/**
 * The functions below reach this map as `town.showPlans`, so the key must keep that name.
 */
export const stores = () => ({ showPlans: new Map<string, KeptPlan>() });

/**
 * Used both to offer a show as a source and to refuse it, so the list cannot offer a show that
 * `planSourceOf` turns down.
 */
const givesPlan = (town: Town, show: string): boolean => Boolean(debriefOf(town, show)) && !isOff(town, show);

const auditPlan = (town: Town, actor: Account, { id, title }: KeptPlan, did: string): void =>
  void audit(town, {
    actor,
    action: 'production.plan',
    did,
    reason: '',
    object: { id: `plan:${id}`, name: title, href: '#/work/staff/show-plans' },
  });

/* ---- From a show ---- */

export const planSourceOf = ({ town, show }: ShowAtWork): SavePlanView => {
  if (!givesPlan(town, show.id))
    refuse(409, 'A plan is made from a show that has taken place. Save its debrief first.');
  // Roles that were really worked are added to those of the preset. Shifts that nobody covered add
  // nothing, and the set below removes duplicates.
  const worked = shiftsOn(town, show.id).flatMap((shift) => (isCovered(shift) ? shift.terms.role : []));
  // A deadline is kept as days from the show date: a task due three days before the show has
  // offset -3. Tasks without a date, cancelled ones, those of optional phases and those outside
  // `offsetRange` cannot be part of a plan.
  return {
    title: show.title,
    date: show.date,
    venue: show.venue ?? '',
    venueId: show.venueId ?? '',
    roles: [...new Set([...presetRoles(town, show.id), ...worked])],
    debrief: debriefOf(town, show.id)?.lesson ?? '',
    tasks: tasksOn(town, show.id)
      .filter(({ due, status, optionalPhase }) => due && status !== 'cancelled' && !optionalPhase)
      .map(({ id, title, due }) => ({ id, title, offset: daysBetween(show.date, due) }))
      .filter(({ offset }) => offset >= offsetRange.min && offset <= offsetRange.max)
      .sort((one, other) => one.offset - other.offset),
  };
};

export const savePlan = (work: ShowAtWork, sent: Sent): KeptPlan => {
  // Builds the source again, so roles, titles and offsets come from the show itself. The request
  // only chooses among them.
  const { venueId, roles, tasks } = planSourceOf(work);
  const title = text(sent.title, 140) || refuse(400, 'Name the plan.');
  // A show without a venue can only give a plan for a series.
  const type = oneOf(venueId ? ['venue', 'series'] : ['series'], sent.type, 'Choose what the plan is for.');
  // A set, so an id that was sent twice does not make the comparison of sizes below fail.
  const chosen = new Set(texts(sent.taskIds));
  const lesson = read.upTo(500)(sent.lesson);
  const kept = tasks.filter(({ id }) => chosen.has(id)).map(({ title, offset }) => ({ title, offset }));
  // Fewer kept than chosen means that an id is no longer among the show's tasks. Three chosen and
  // two found is refused as a whole, not saved with two.
  if (kept.length < chosen.size) refuse(409, 'A chosen task is no longer on this show.');
  if (!kept.length && !lesson) refuse(400, 'Choose a task or write a lesson.');
  const plan: KeptPlan = {
    id: crypto.randomUUID(),
    title,
    type,
    roles,
    lesson,
    tasks: kept,
    archived: false,
    venueId: type === 'venue' ? venueId : '',
  };
  work.town.showPlans.set(plan.id, plan);
  auditPlan(work.town, work.account, plan, 'saved a reusable show plan');
  return plan;
};

/* ---- To a new show ---- */

interface Promoter {
  town: Town;
  account: Account;
}

const promoter = (call: Call): Promoter => {
  const { town } = call.var;
  const account = member(call);
  // The right to start shows opens the whole tool. Archiving needs more, which `actOnPlan` checks
  // itself.
  return workspaceOf(town, account).canStart ? { town, account } : refuse(403, 'Show creation access required.');
};

const plansView = ({ town, account }: Promoter): ShowPlansView => {
  const admin = isAdministrator(account);
  // Sources are listed for administrators only and leave out merged shows. Active plans come
  // before archived ones, each group by title. Of a plan's tasks only the number is sent, and a
  // venue that is not found becomes an empty name.
  return {
    admin,
    today: town.clock.day(),
    sources: [...town.shows.values()]
      .filter(({ id, mergedInto }) => admin && !mergedInto && givesPlan(town, id))
      .map(({ id, title }) => ({ id, title })),
    plans: [...town.showPlans.values()]
      .sort((one, other) => Number(one.archived) - Number(other.archived) || one.title.localeCompare(other.title))
      .map(({ id, venueId, tasks, ...data }) => ({
        id,
        data: { ...data, venue: town.venues.get(venueId)?.name ?? '', taskCount: tasks.length },
      })),
  };
};

/** Starts a show request from a plan. The venue is only requested, and the tasks have no owners yet. */
const startRequest = ({ town, account }: Promoter, plan: KeptPlan, sent: Sent) => {
  // Must come before `createDraft`, or an archived plan would leave a draft behind.
  if (plan.archived) refuse(409, 'This plan was archived and starts no more requests.');
  // The plan's venue is requested only if it is still among the choices. For a series, or a venue
  // no longer offered, the list is empty.
  const { eventId } = createDraft(town, account, {
    title: text(sent.title),
    preferredDates: [text(sent.date)],
    requestedVenueIds: venueChoices(town).flatMap(({ id }) => (id === plan.venueId ? id : [])),
  });
  // Adds the lesson to the notes that the draft already has. Empty parts are filtered out, so no
  // blank line is left.
  const notes = [productionOf(town, eventId).notes, plan.lesson && `Lesson from “${plan.title}”: ${plan.lesson}`];
  // The roles are copied, so the show and the stored plan do not share one array.
  changeProduction(town, eventId, account.id, `Started from the plan “${plan.title}”`, {
    notes: notes.filter(Boolean).join('\n'),
    crewRoles: [...plan.roles],
  });
  const today = town.clock.day();
  for (const { title, offset } of plan.tasks) {
    // A plan can be longer than the time that is left. With offset -30 and a show 20 days away,
    // the deadline would lie ten days back, so the task is due today. Otherwise the offset itself
    // is passed on instead of a fixed day.
    const isLate = dayAfter(text(sent.date), offset) < today;
    const deadline = isLate ? { due: today } : { dueOffset: offset };
    createTask(town, account.id, { show: eventId, title, ...deadline });
  }
  return { eventId };
};

/**
 * Needs only a town and an account, which is why the samples can pass the work of a show.
 */
export const actOnPlan = (by: Promoter, sent: Sent): unknown => {
  const { town, account } = by;
  const action = oneOf(['draft', 'archive'], sent.action, 'Start a request from the plan, or archive it.');
  const plan = town.showPlans.get(text(sent.id)) ?? refuse(404, 'This plan is no longer available.');
  if (action === 'draft') return startRequest(by, plan, sent);
  if (!isAdministrator(account)) refuse(403, 'Only an administrator archives a plan.');
  // Archiving twice succeeds both times, but only the first is logged.
  if (!plan.archived) auditPlan(town, account, plan, 'archived a reusable show plan');
  return Object.assign(plan, { archived: true });
};

export const routes = new Hono<Env>()
  .route('/', toolRoutes('/show-plans', { open: promoter, read: plansView, write: actOnPlan }))
  .route(
    '/',
    toolRoutes('/show/:id/save-plan', { open: (call) => workOn(call, 'admin'), read: planSourceOf, write: savePlan }),
  );
