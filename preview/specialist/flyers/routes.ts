/** The flyer desk: its lists, a commission, and the open board. */
import { Hono } from 'hono';
import { isFinishedTask } from '../../../site/crew/shared/finished-tasks.ts';
import { path } from '../../../site/kit/answers.ts';
import type {
  FlyerAnswer,
  FlyerListView,
  FlyerOptions,
  FlyerRow,
  FlyerSaved,
  OpenBoardView,
  PriorClaims,
  Sparse,
} from '../../../site/records/flyer-records.ts';
import type { Account } from '../../account/people.ts';
import { crewPeople, qualifiesOf } from '../../crew/crew-members.ts';
import { comingFirst, showsWith } from '../../production/productions.ts';
import { type Task, taskRights } from '../../production/tasks/tasks.ts';
import { visibleTasks } from '../../production/tasks/views.ts';
import type { Sent } from '../../server/desk-records.ts';
import { pictureFrom, typeOf } from '../../server/files.ts';
import { body, type Call, type Env, member, once, refuse, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { matches, pageAt } from '../../staff/paging.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { checkStep, saveVersion, takeStep } from './actions.ts';
import { claim, postingOf, quote } from './claims.ts';
import { boardStateOf, type FlyerAtWork, factsOf, isFlyer, owesHandoff } from './commissions.ts';
import { createCommission } from './terms.ts';
import { awaitsPublication, commissionView, flyerRow, openCard, priorClaimView } from './views.ts';

/**
 * Ends the request by throwing, so it can stand wherever a value is expected. A missing commission
 * and a forbidden one get the same answer.
 */
const unavailable = (): never => refuse(404, 'This commission is not available to your account.');

/**
 * Finds the commission in the address and checks only that it is a flyer task on an existing show.
 * It grants nothing: a handler must still ask `isParty`, `onBoard` or `attemptsOf` what this
 * member may see.
 */
const named = (call: Call): FlyerAtWork => {
  const { town } = call.var;
  const account = member(call);
  const task = town.tasks.get(call.req.param('id') ?? '');
  return task?.kind === 'flyer' && town.shows.has(task.show) ? { town, account, task } : unavailable();
};

const isParty = ({ town, account, task }: FlyerAtWork): boolean => {
  const { own, manage } = taskRights(town, account, task);
  return own || manage;
};

const isArtist = (town: Town, account: Account): boolean => qualifiesOf(town, account).includes('flyer');

/**
 * Guards each step and upload. An artist who merely sees a posting on the board is not a party,
 * and so cannot act on it before claiming it.
 */
const asParty = (call: Call): FlyerAtWork => {
  const work = named(call);
  return isParty(work) ? work : unavailable();
};

/**
 * Wider than `asParty`: any member qualified for flyers may look, quote and claim, but only where
 * the commission has a posting.
 */
const onBoard = (call: Call): FlyerAtWork => {
  const work = named(call);
  return work.task.commission?.open && (isParty(work) || isArtist(work.town, work.account)) ? work : unavailable();
};

/**
 * Returns only the member's own ended attempts, in stored order, so the last item is the latest
 * one stored. A task without a posting gives an empty list.
 */
const attemptsOf = ({ commission }: Task, { id }: Account) =>
  commission?.open?.attempts.filter(({ artist }) => artist === id) ?? [];

/**
 * Gathers the member's ended claims from the whole town, the latest ending first. It reads its own
 * `historyPage`, so turning these pages leaves the main list where it is.
 */
const priorClaims = (call: Call): PriorClaims => {
  const all = [...call.var.town.tasks.values()]
    .flatMap((task) =>
      attemptsOf(task, member(call)).map(({ id, endedAt }) => ({
        title: task.title,
        endedAt,
        href: path`#/work/flyers/attempt?job=${task.id}&attempt=${id}`,
      })),
    )
    .sort((one, other) => other.endedAt.localeCompare(one.endedAt));
  const { items, page, more } = pageAt(call.req.query('historyPage'), all, 12);
  // With no history the fields are left out altogether, not sent as an empty list.
  return all.length ? { history: items, historyPage: page, historyTotal: all.length, historyHasMore: more } : {};
};

const deskRights = (town: Town, account: Account) => ({
  canManage: showsWith(town, account, 'manage').length > 0,
});

/** One page of the tasks that a search finds, the nearest deadline first. */
const listing = <Item>(call: Call, tasks: Task[], itemOf: (work: FlyerAtWork) => Item) => {
  const { town } = call.var;
  const account = member(call);
  const q = text(call.req.query('q'), 200);
  // Tasks without a deadline go last, because "9" sorts after a date that begins with "2".
  // Filtering comes first and makes a new array, so the caller's order is left alone.
  const found = tasks
    .filter(({ title, show, brief }) => matches(q, title, town.shows.get(show)?.title, brief))
    .sort((one, other) => (one.due || '9').localeCompare(other.due || '9'));
  // Pages are cut after searching and sorting, so `total` counts every match and not just the
  // twelve on this page.
  const { items, page, more } = pageAt(call.req.query('page'), found, 12);
  return {
    q,
    page,
    hasMore: more,
    total: found.length,
    ...priorClaims(call),
    items: items.map((task) => itemOf({ town, account, task })),
    canCreate: showsWith(town, account, 'assign').length > 0,
  };
};

/** A repeat with the same request id is not carried out again, and gets the first answer. */
const writing = (write: (call: Call, sent: Sent) => object | Promise<object>) => async (call: Call) => {
  // The body is read before `once`, as the request id is in it. The write itself runs inside
  // `once`, which is what keeps a repeat from doing it twice.
  const sent = await body(call);
  return call.json(await once(call.var.town, member(call), sent.requestId, () => write(call, sent)));
};

const creating = (open: boolean) =>
  writing((call, sent): FlyerSaved => ({ id: createCommission(call.var.town, member(call), sent, open).id }));

const stepping = writing(async (call, sent): Promise<FlyerSaved> => {
  const work = asParty(call);
  // The board addresses carry the action in the path, while `/:id` has it only in the body, hence
  // the fallback.
  await takeStep(work, call.req.param('action') ?? sent.action, sent);
  return { id: work.task.id };
});

const uploading = (hasImage: boolean) =>
  writing((call, sent): FlyerSaved => {
    const work = asParty(call);
    // Checked before the picture is decoded, so somebody other than the assignee is refused
    // whatever they sent.
    checkStep(work, sent, ['own']);
    const bytes = hasImage ? pictureFrom(sent.base64) : undefined;
    // For a link, `bytes` is undefined and so is the whole file argument, leaving the version to
    // what was sent. An uploaded file with an empty name is called "artwork".
    saveVersion(work, sent, bytes && { bytes, type: typeOf(bytes), name: text(sent.name, 255) || 'artwork' });
    return { id: work.task.id };
  });

/**
 * Hono tries handlers in the order they are added, so fixed addresses must stay above the patterns
 * that also match them. Below `/:id`, `/options` and `/board` would be looked up as commissions,
 * and below `/board/:id/:action`, `quote` and `claim` would run as steps of the task.
 */
export const routes = new Hono<Env>()
  .basePath('/workspace/flyers')
  .get('/', (call) => {
    const { town } = call.var;
    const account = member(call);
    const asked = call.req.query();
    const scope = asked.scope === 'manage' ? 'manage' : 'own';
    const filter = asked.filter === 'history' || asked.filter === 'all' ? asked.filter : 'active';
    // A finished task stays active while its handoff is owed and, for managers, while it awaits
    // publication. A show that is off makes its tasks inactive regardless.
    const isActive = (task: Task) =>
      !isOff(town, task.show) &&
      (!isFinishedTask(task) || owesHandoff(task) || (scope === 'manage' && awaitsPublication(task)));
    // The scope picks by right or by assignment, then the filter splits the rest: `active` keeps
    // what `isActive` accepts, `history` exactly what it rejects, and `all` both.
    const tasks = visibleTasks(town, account, asked.show)
      .flatMap(({ task, rights }) => ((scope === 'manage' ? rights.manage : task.assignee === account.id) ? task : []))
      .filter((task) => isFlyer(task) && (filter === 'all' || isActive(task) === (filter === 'active')));
    const view = { ...listing(call, tasks, flyerRow), ...deskRights(town, account) };
    return call.json({ ...view, scope, filter } satisfies FlyerListView<Sparse<FlyerRow>>);
  })
  .post('/', creating(false))
  .get('/options', (call) => {
    const { town } = call.var;
    const account = member(call);
    const all = showsWith(town, account, 'assign').filter(({ id }) => !isOff(town, id));
    if (!all.length) refuse(403, 'You cannot commission work on any show.');
    // A dated show that has passed is offered only if its production has a lead. Today's show and
    // undated ones are kept.
    const shows = comingFirst(town, all)
      .filter(({ id, date }) => !date || date >= town.clock.day() || town.productions.get(id)?.lead)
      .map(({ id, title, date }) => ({ id, event: { title, date }, facts: factsOf(town, id) }));
    const people = crewPeople(town).map(({ id, name, username, qualifies }) => ({ id, name, username, qualifies }));
    return call.json({ shows, people, canManage: true } satisfies FlyerOptions);
  })
  .get('/board', (call) => {
    const { town } = call.var;
    const account = member(call);
    const scope = call.req.query('scope') === 'manage' ? 'manage' : 'open';
    // Worked out once, as it depends on the member and not on the task.
    const sees = isArtist(town, account);
    // Managers see their postings in any state with the `manage` scope. The open list has only
    // those still free to claim, on shows that are not off.
    const tasks = [...town.tasks.values()].filter((task) => {
      if (!task.commission?.open || !town.shows.has(task.show)) return false;
      const { manage } = taskRights(town, account, task);
      if (scope === 'manage') return manage;
      return (sees || manage) && boardStateOf(task, postingOf(task)) === 'open' && !isOff(town, task.show);
    });
    return call.json({ ...listing(call, tasks, openCard), scope } satisfies OpenBoardView);
  })
  .post('/board', creating(true))
  .get('/board/:id', (call) => call.json(openCard(onBoard(call))))
  .post(
    '/board/:id/quote',
    writing((call) => quote(onBoard(call))),
  )
  .post(
    '/board/:id/claim',
    writing((call, sent) => claim(onBoard(call), sent)),
  )
  .post('/board/:id/:action', stepping)
  .get('/attempt/:id/:attempt', (call) => {
    // Uses `named` alone, because an artist whose claim ended is no longer a party. The search
    // covers only their own attempts, so another artist's attempt id gives 404.
    const { account, task } = named(call);
    const attempt = attemptsOf(task, account).find(({ id }) => id === call.req.param('attempt'));
    return call.json(priorClaimView(task, attempt ?? unavailable()));
  })
  .get('/:id', (call) => {
    const work = named(call);
    if (isParty(work)) return call.json(commissionView(work));
    // Somebody who is not a party gets their latest attempt here, if they had one, and otherwise
    // the usual 404.
    const past = priorClaimView(work.task, attemptsOf(work.task, work.account).at(-1) ?? unavailable());
    return call.json({ ...past, history: true } satisfies FlyerAnswer);
  })
  .post('/:id', stepping)
  .post('/:id/files', uploading(true))
  .post('/:id/delivery', uploading(false));
