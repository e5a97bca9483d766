/** The decisions about a member, as they read them, and their appeal. Both are open to restricted accounts. */
import { Hono } from 'hono';
import type { DecisionList } from '../../../site/records/account-records.ts';
import type { OwnDecision } from '../../../site/records/moderation-records.ts';
import { tell } from '../../posts/notices.ts';
import { body, type Call, checkRevision, type Env, once, ownedBy, refuse, signedIn, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { conflictsOf, holdsBlock, type Review, reviewersOf, reviewHref } from './reviews.ts';
import { targetOf } from './targets.ts';

/** Each block is appealed once, for as long as it holds. */
const mayAppeal = (town: Town, review: Review): boolean =>
  !review.appeal && holdsBlock(review) && Boolean(targetOf(town, review.type, review.target)?.isBlocked);

/**
 * Changes nothing until `mayAppeal` agrees, so a second appeal, or one against a block that is
 * already lifted, ends in a 409 with the review untouched.
 */
export const appeal = (town: Town, review: Review, words: string): void => {
  if (!mayAppeal(town, review)) refuse(409, 'This decision cannot be appealed right now.');
  review.appeal = { state: 'pending', submitted: town.clock.stamp(), body: words };
  // Without an owner the review is free for somebody else to take. The version is part of the
  // revision in `planChange`, so a change that was previewed before the appeal no longer has the
  // same revision.
  Object.assign(review, { state: 'appealed', owner: '', version: review.version + 1 });
  // The conflicts are read after the appeal is recorded, so they are judged for the review in its
  // appealed state.
  for (const reviewer of reviewersOf(town))
    if (!conflictsOf(town, review, reviewer).length)
      tell(town, {
        account: reviewer.id,
        kind: 'work',
        text: 'An appeal waits for an independent reviewer.',
        href: reviewHref(review),
      });
};

/**
 * The member's view of the target as it stands now, which can differ from the last decision if
 * another review changed the block.
 */
const visibilityOf = (town: Town, { type, target: id }: Review): string => {
  const target = targetOf(town, type, id);
  if (!target) return 'Deleted';
  if (type === 'account') return target.isBlocked ? 'Community access is restricted' : 'Not restricted';
  return target.isBlocked ? 'Hidden by moderation' : 'No moderation block';
};

/**
 * The waiting appeal comes first: `mayAppeal` is false as soon as an appeal exists, so the last
 * sentence would otherwise be shown while the member still waits.
 */
const nextOf = (town: Town, review: Review): string => {
  if (review.state === 'appealed') return 'The decision holds until another reviewer has read your appeal.';
  if (mayAppeal(town, review)) return 'You can appeal. A reviewer who took no part in this decision will read it.';
  return 'Nothing more is needed from you.';
};

/** Leaves out the staff's own notes: changes that the member cannot see must not cause a conflict. */
const versionOf = ({ decisions, appeal }: Review): number => decisions.length * 2 + (appeal ? 1 : 0);

/**
 * An unknown id, another member's review and a review without a decision all give the same 404. A
 * member therefore cannot tell from the answer that an undecided review about them exists.
 */
const ownReview = (call: Call): Review => {
  const review = call.var.town.moderation.get(call.req.param('id') ?? '');
  const isOwn = review?.affected === signedIn(call).id && review.decisions.length > 0;
  return isOwn ? review : refuse(404, 'This decision was not found.');
};

export const routes = new Hono<Env>()
  .basePath('/entry/moderation')
  .get('/', (call) => {
    const { town } = call.var;
    // An entry in `decisions` has the same id as its review, which supplies the label.
    const items = ownedBy(town.decisions, signedIn(call).id)
      .reverse()
      .map(({ id, notices }) => ({ id, target: { label: town.moderation.get(id)?.snapshot.label ?? '' }, notices }));
    return call.json({ items } satisfies DecisionList);
  })
  .get('/:id', (call) => {
    const { town } = call.var;
    const review = ownReview(call);
    // The fields are picked one by one, so the review's owner, severity and recusals stay out of
    // the member's answer.
    return call.json({
      target: { label: review.snapshot.label },
      notices: town.decisions.get(review.id)?.notices ?? [],
      currentVisibility: visibilityOf(town, review),
      next: nextOf(town, review),
      appeal: review.appeal,
      canAppeal: mayAppeal(town, review),
      version: versionOf(review),
    } satisfies OwnDecision);
  })
  .post('/:id', async (call) => {
    const { town, account } = call.var;
    const review = ownReview(call);
    const sent = await body(call);
    await once(town, account, sent.requestId, () => {
      // One decision gives version 2, the appeal makes it 3, and the decision on that appeal makes
      // it 5. A handoff between reviewers leaves it as it is.
      checkRevision(sent.version, versionOf(review), 'This decision changed since you opened it.');
      // An empty text is refused before `appeal` is called, so it does not use up the one appeal.
      appeal(town, review, text(sent.body, 4000) || refuse(400, 'Write what the reviewer should consider.'));
    });
    return call.json({});
  });
