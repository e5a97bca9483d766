/**
 * The review of duplicate shows: in the Admin Desk for all shows, in Crew HQ for the productions that a member runs.
 */
import { Hono, type MiddlewareHandler } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type { DuplicateShowList, ShowMergeResult } from '../../../site/records/duplicate-show-records.ts';
import type { Account } from '../../account/people.ts';
import { tellPeople } from '../../operations/desk-news.ts';
import { producersOf } from '../../production/productions.ts';
import type { Sent } from '../../server/desk-records.ts';
import { body, type Call, checkRevision, type Env, member, once, oneOf, refuse, text } from '../../server/http.ts';
import { administrator, holds, isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { type AuditLine, audit } from '../../staff/audit.ts';
import { matches, pageAt } from '../../staff/paging.ts';
import { pairKey } from '../../staff/records/identities.ts';
import { applyMerge, type StoredMerge, undoMerge } from '../../staff/records/merges.ts';
import { planShowMerge } from './show-merge.ts';
import { type Desk, identityOf, pairOf, suspectedPairs } from './show-pairs.ts';

/**
 * Who is deciding, and from where. `desk` is `public` in the Admin Desk and `production` in Crew
 * HQ, and it decides which shows and merges are within reach.
 */
interface Reviewer {
  town: Town;
  account: Account;
  desk: Desk;
}

/**
 * The desk sets the first condition: an administrator for `public`, a member for `production`. The
 * second holds for both: the account is an Operations Lead or leads at least one production.
 */
const reviewerOf = (call: Call, desk: Desk): Reviewer => {
  const { town } = call.var;
  const account = desk === 'public' ? administrator(call) : member(call);
  if (!holds(account, 'operations_lead') && ![...town.productions.values()].some(({ lead }) => lead === account.id))
    refuse(403, 'Duplicate shows are reviewed by show leads and Operations Leads.');
  return { town, account, desk };
};

/**
 * The order of the tests counts. A removed production is ruled out first, even for administrators.
 * In Crew HQ, a lead gets their own shows, and an Operations Lead gets those that have a lead or a
 * guide. A show with neither can be merged only in the Admin Desk.
 */
const mayMerge = ({ town, account, desk }: Reviewer, id: string): boolean => {
  const { lead = '', state } = town.productions.get(id) ?? {};
  if (state === 'removed') return false;
  if (desk === 'public') return true;
  return lead === account.id || (holds(account, 'operations_lead') && Boolean(lead || town.guides.has(id)));
};

/**
 * Both the list and the decisions draw on this, so an id sent by hand reaches no show that the
 * list would leave out. A show that was already merged into another is gone from both.
 */
const showsOf = (reviewer: Reviewer): ShowRecord[] =>
  [...reviewer.town.shows.values()].filter(({ id, mergedInto }) => !mergedInto && mayMerge(reviewer, id));

/** Crew HQ does not show merges that were made in the Admin Desk, as their reasons are private to administrators. */
const historyOf = (reviewer: Reviewer): StoredMerge[] =>
  [...reviewer.town.merges.values()]
    .filter(({ kind, inProduction, target_id }) => {
      // Administrators see every merge of shows at either desk. Others see those made in Crew HQ,
      // and only if they may merge the show that was kept.
      const isTheirs = inProduction && mayMerge(reviewer, target_id);
      return kind === 'event' && (isTheirs || isAdministrator(reviewer.account));
    })
    .reverse();

const listOf = (call: Call, desk: Desk): DuplicateShowList => {
  const reviewer = reviewerOf(call, desk);
  const q = text(call.req.query('q'), 200);
  const date = text(call.req.query('date'), 10);
  const shows = showsOf(reviewer).sort((one, other) => other.date.localeCompare(one.date));
  // Pairs are formed only from shows this reviewer may merge, so neither half can be out of reach.
  // The search text may match either show.
  const pairs = suspectedPairs(reviewer.town, shows).filter(
    (pair) => (!date || pair[0].date === date) && pair.some(({ id, title, venue }) => matches(q, id, title, venue)),
  );
  // The address counts pages from 0 and `pageAt` from 1: `page=2` asks for the third page, and the
  // answer is turned back by subtracting 1.
  const { items, page } = pageAt(Number(call.req.query('page')) + 1, pairs, 20);
  return {
    q,
    date,
    page: page - 1,
    total: pairs.length,
    items: items.map((pair) => pairOf(reviewer.town, desk, ...pair)),
    ...(desk === 'production' && { records: shows.map(identityOf) }),
    history: historyOf(reviewer).map(({ id, source_id, target_id, state, reason }) => ({
      id,
      source_id,
      target_id,
      state,
      reason,
    })),
  };
};

/**
 * Looks both shows up again at the time of the request. One that was merged or removed since the
 * list was opened is refused here, before anything is planned.
 */
const bothFrom = (reviewer: Reviewer, { keepId, mergeId }: Sent) => {
  if (!text(keepId) || !text(mergeId) || keepId === mergeId) refuse(400, 'Choose two different shows.');
  const shows = showsOf(reviewer);
  const named = (id: unknown) =>
    shows.find((show) => show.id === id) ??
    refuse(409, 'One of these shows was merged or removed in the meantime, or is not yours to merge.');
  return { keep: named(keepId), merge: named(mergeId) };
};

/**
 * Preview and merge both plan through here, so their tokens can be compared. A pair that is
 * blocked as such is refused at once, while obstacles found by the plan stay in `plan.blocked`:
 * the preview shows them, and only the merge refuses.
 */
const planned = (reviewer: Reviewer, sent: Sent) => {
  const { town, account, desk } = reviewer;
  const shows = bothFrom(reviewer, sent);
  const { blocked } = pairOf(town, desk, shows.keep, shows.merge);
  if (blocked) refuse(409, blocked);
  return { shows, ...planShowMerge(town, account, shows, Object(sent.showChoices)) };
};

/**
 * `did` and `object` go into the audit, and `result` goes back to the browser.
 */
type Decided = Pick<AuditLine, 'did' | 'object'> & { result: ShowMergeResult };

const decisions = {
  merge(reviewer: Reviewer, sent: Sent, reason: string): Decided {
    const { town, account, desk } = reviewer;
    const { shows, plan, changes, merging } = planned(reviewer, sent);
    if (plan.blocked.length) refuse(409, plan.blocked.join(' '));
    if (sent.confirmSame !== true) refuse(400, 'Confirm that these are the same dated show.');
    // The plan was just made anew from the present data. If its token differs from the one sent,
    // the reviewer confirmed something else, so this has to come before `applyMerge`.
    checkRevision(sent.token, plan.token, 'These shows changed since the preview. Press “Preview merge” again.');
    // The mark is set on the stored merge. Without it, `historyOf` would hide the merge from the
    // leads in Crew HQ, and they could not undo it.
    applyMerge(town, merging, changes, reason).inProduction = desk === 'production';
    // Read again, because the merge may have stored a changed show under this id. The title and
    // the news below should be those of the merged show.
    const show = town.shows.get(merging.keepId) ?? shows.keep;
    const sheet = path`#/work/show/${show.id}/sheet`;
    const news = `the duplicate ${shows.merge.title} was merged into this show`;
    tellPeople({ town, account, show }, producersOf(town, show.id), news, sheet);
    const destination = desk === 'production' ? sheet : path`#/event/${show.id}`;
    return {
      did: `merged the show ${shows.merge.title} into ${show.title}`,
      object: { id: show.id, name: show.title, href: destination },
      result: { message: 'Shows merged.', destination },
    };
  },
  distinct(reviewer: Reviewer, sent: Sent): Decided {
    const { keep, merge } = bothFrom(reviewer, sent);
    // Only the key of the pair is stored; the shows themselves are not changed. Deciding the same
    // pair twice has no further effect, as this is a set.
    reviewer.town.distinctRecords.add(pairKey('event', keep.id, merge.id));
    return {
      did: `kept ${keep.title} and ${merge.title} as separate shows`,
      object: { id: keep.id, name: keep.title },
      result: { message: 'Shows kept separate.' },
    };
  },
  undo(reviewer: Reviewer, { id }: Sent): Decided {
    // The search covers only the history that this reviewer can see, so a merge hidden from them
    // cannot be undone by its id.
    const merge = historyOf(reviewer).find((one) => one.id === id) ?? refuse(404, 'This merge is not in the history.');
    undoMerge(reviewer.town, merge);
    return {
      did: `undid the merge of ${merge.source_id} into ${merge.target_id}`,
      object: { id: merge.source_id, href: path`#/work/show/${merge.source_id}/sheet` },
      result: { message: 'Merge undone. Both shows are restored.' },
    };
  },
};

/**
 * `preview` and `inspect` return early: they need no reason and leave no audit line. The other
 * three actions go through `decide`.
 */
const answer = async (call: Call, desk: Desk) => {
  const reviewer = reviewerOf(call, desk);
  const sent = await body(call);
  const { town, account } = reviewer;
  const action = oneOf(['inspect', 'preview', 'merge', 'distinct', 'undo'], sent.action, 'Choose a decision.');
  if (action === 'preview') return call.json(planned(reviewer, sent).plan);
  if (action === 'inspect') {
    const { keep, merge } = bothFrom(reviewer, sent);
    return call.json(pairOf(town, desk, keep, merge));
  }
  // The decision runs before `audit`, and a refusal ends the function, so only decisions that took
  // effect are recorded. A merge is recorded as `records.merge`.
  const decide = (): ShowMergeResult => {
    const reason = text(sent.reason, 2000) || refuse(400, 'Give a reason for this decision.');
    const { result, ...line } = decisions[action](reviewer, sent, reason);
    audit(town, { ...line, actor: account, reason, action: `records.${action}` });
    return result;
  };
  // The change and its audit line are one step inside `once`, under the `requestId` that the
  // browser sent.
  return call.json(await once(town, account, sent.requestId, decide));
};

/** Record Review has the same path, and handles all other requests to it. */
const inAdminDesk: MiddlewareHandler<Env> = async (call, next) => {
  // Only the view `duplicate-shows` is answered here; other reads go on to the next handler.
  if (call.req.method === 'GET')
    return call.req.query('view') === 'duplicate-shows' ? call.json(listOf(call, 'public')) : next();
  // The presence of the key decides, not its value, so `{ showChoices: {} }` comes here too. Every
  // decision sent from this review needs the key, also `distinct` and `undo`, which do not use it.
  return 'showChoices' in (await body(call)) ? answer(call, 'public') : next();
};

/**
 * The administrator check for the first path is made in `reviewerOf`, after the request is known
 * to be for this review. Requests that are passed on have not been checked here.
 */
export const routes = new Hono<Env>()
  .on(['GET', 'POST'], '/admin/records', inAdminDesk)
  .get('/workspace/duplicate-shows', (call) => call.json(listOf(call, 'production')))
  .post('/workspace/duplicate-shows', (call) => answer(call, 'production'));
