/** The moderation desk: its queue of reports and reviews, and one of them. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type {
  ModerationCase,
  ModerationItem,
  ModerationQueue,
  ModerationSource,
  ModerationTargets,
  UnmanagedReport,
} from '../../../site/records/moderation-records.ts';
import type { Account } from '../../account/people.ts';
import { body, type Env, once, oneOf, refuse, text } from '../../server/http.ts';
import { isAdministrator, staff } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { twoSteps } from '../../server/two-steps.ts';
import type { StoredCase } from '../cases.ts';
import { chosen, matches, namedPerson, pageFrom } from '../paging.ts';
import { beginReview, planChange } from './changes.ts';
import { queueOf } from './queue.ts';
import { conflictsOf, mayDecide, type Review, reportsFor, reviewersOf, reviewsFor, reviewVersion } from './reviews.ts';
import { targetsFor, targetTypes } from './targets.ts';

/**
 * Fields are picked one by one, so the account and owner of the stored case are not copied into
 * the answer. A field added to StoredCase stays out until it is named here.
 */
const sourceOf = ({ id, received, messages, files, notes }: StoredCase): ModerationSource => ({
  id,
  created: received,
  messages,
  files: files.map(({ id, name }) => ({ id, name })),
  notes: notes.map(({ body }) => ({ body })),
});

/**
 * Conflicts, fullAdmin and canDecide are worked out for the person who asks, so the result must
 * not be reused for another viewer.
 */
const caseOf = (town: Town, viewer: Account, review: Review): ModerationCase => {
  const { id, state, owner, created, snapshot, severity, urgency, operatorDispute, appeal } = review;
  // A review opened without a report finds nothing here: source is sent as null and reviewVersion
  // adds 0.
  const source = town.cases.get(review.source ?? '');
  // The version sent is a sum: a review at 3 whose report is at 2 goes out as 5, so a change to
  // either shows. Reviewers leave out the member concerned and accounts that no longer exist.
  return {
    id,
    state,
    priority: urgency,
    owner,
    reviewers: reviewersOf(town)
      .filter(({ id }) => id !== review.affected)
      .flatMap(({ id }) => namedPerson(town, id) ?? []),
    conflicts: conflictsOf(town, review, viewer),
    escalation:
      'Where no independent reviewer is left, leave the review unassigned and ask a full admin to record an operator dispute.',
    created,
    version: reviewVersion(town, review),
    fullAdmin: isAdministrator(viewer),
    canDecide: mayDecide(town, review, viewer),
    source: source ? sourceOf(source) : null,
    moderation: {
      targetType: review.type,
      targetId: review.target,
      snapshot,
      severity,
      urgency,
      operatorDispute,
      notices: town.decisions.get(id)?.notices ?? [],
      decisions: review.decisions.map(({ onAppeal, ...decision }) => decision),
      appeal,
    },
  };
};

/**
 * The order of the keys counts: chosen falls back to the first one, so a missing or unknown state
 * shows the open items.
 */
const stages: Record<string, (item: ModerationItem) => boolean> = {
  open: ({ state }) => state !== 'resolved',
  all: () => true,
  resolved: ({ state }) => state === 'resolved',
  appealed: ({ state }) => state === 'appealed',
  unassigned: ({ state, owner }) => state !== 'resolved' && !owner,
};

export const routes = new Hono<Env>()
  .basePath('/admin/moderation-cases')
  .get('/', (call) => {
    const viewer = staff(call, 'moderation');
    const { q = '', priority = '', owner = '' } = call.req.query();
    const state = chosen(call, 'state', Object.keys(stages));
    // This filter has to run before ownerId is dropped in the next step. "mine" turns into the
    // viewer's id, and "unassigned" into the blank owner of a review that nobody has taken.
    // Filtering keeps the order that queueOf made.
    const found = queueOf(call.var.town, viewer)
      .filter((item) => !owner || item.ownerId === (owner === 'mine' ? viewer.id : owner.replace('unassigned', '')))
      .map(({ ownerId, received, ...item }) => item)
      .filter((item) => stages[state]?.(item) && (!priority || item.priority === priority))
      .filter(({ id, title, category }) => matches(q, title, category, id));
    // The total counts what is left after the filters, on all pages. With 45 found, page=9 is
    // brought back to page 3, which holds the last 5.
    return call.json({
      notice: 'A report changes nothing by itself. The member is never told who sent it.',
      filters: { q, state, priority, owner },
      ...pageFrom(call, found, 20),
      total: found.length,
    } satisfies ModerationQueue);
  })
  .get('/targets', (call) => {
    const viewer = staff(call, 'moderation');
    const { type, q = '' } = call.req.query();
    // An exact id finds its target even if none of the texts match.
    const found = targetsFor(call.var.town, viewer, oneOf(targetTypes, type, 'Choose a target type.')).filter(
      ({ id, label, value }) => id === q || matches(q, label, value.data?.body, value.caption),
    );
    const { items, more } = pageFrom(call, found, 8);
    // Targets also carry their content, their account and a block function, so the answer is cut
    // down to id and label.
    return call.json({ items: items.map(({ id, label }) => ({ id, label })), more } satisfies ModerationTargets);
  })
  .get('/:id', (call) => {
    const viewer = staff(call, 'moderation');
    const { town } = call.var;
    const id = call.req.param('id');
    // The id of a report leads to its review as well. Reviews are tried first because reportsFor
    // skips a report that has a moderationHref.
    const review = reviewsFor(town, viewer).find((review) => review.id === id || review.source === id);
    if (review) return call.json(caseOf(town, viewer, review));
    const held = reportsFor(town, viewer).find((report) => report.id === id);
    if (!held?.report) return refuse(404, 'This case was not found.');
    const { targetType, targetId } = held.report;
    // The picture is added only while the media is still stored; otherwise the spread of false
    // adds nothing.
    const isPictured = targetType === 'photo' && town.media.has(targetId);
    return call.json({
      unmanaged: true,
      id,
      source: {
        ...sourceOf(held),
        ...(isPictured && { context: { photo: { src: path`/community/media/${targetId}` } } }),
      },
      report: { targetType, targetId },
    } satisfies UnmanagedReport);
  })
  .post('/', async (call) => {
    const actor = staff(call, 'moderation');
    const { town } = call.var;
    const sent = await body(call);
    // The checks and the opening sit in one function, which is handed to once together with the
    // requestId.
    const open = () => {
      const type = oneOf(targetTypes, sent.type, 'Choose a target type.');
      // The id is looked up in the same list that the picker shows. That keeps out the moderator's
      // own content, and private posts that nobody reported.
      const target =
        targetsFor(town, actor, type).find(({ id }) => id === sent.targetId) ?? refuse(400, 'Choose one target.');
      const reason = text(sent.reason, 2000) || refuse(400, 'Say why this needs review.');
      const sourceId = text(sent.sourceId);
      // A report is optional, but an id that is given must belong to one still waiting and not
      // about this moderator.
      const source = reportsFor(town, actor).find(({ id }) => id === sourceId);
      if (sourceId && !source) refuse(400, 'No report that waits for a review has this ID.');
      return { id: beginReview(town, actor, { type, target: target.id }, reason, source).id };
    };
    return call.json(await once(town, actor, sent.requestId, open));
  })
  .post('/:id', async (call) => {
    const actor = staff(call, 'moderation');
    const { town } = call.var;
    // Unlike the GET route, this accepts the id of the review alone, not that of its report.
    const review =
      reviewsFor(town, actor).find(({ id }) => id === call.req.param('id')) ?? refuse(404, 'This case was not found.');
    return call.json(await twoSteps(call, (sent: Record<string, unknown>) => planChange(town, review, actor, sent)));
  });
