/** Moderation reviews as the town keeps them, and who may decide one. A review and its notices share their id. */
import { path } from '../../../site/kit/answers.ts';
import type { CasePriority } from '../../../site/records/case-records.ts';
import type {
  Appeal,
  ModerationDecision,
  ModerationState,
  Severity,
  Snapshot,
  TargetType,
} from '../../../site/records/moderation-records.ts';
import { type Account, isHere } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import { refuse } from '../../server/http.ts';
import { holds, isAdministrator } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import type { StoredCase } from '../cases.ts';
import { targetOf } from './targets.ts';

export interface Review {
  id: string;
  type: TargetType;
  target: string;
  /** The member it concerns. They are shown its notices and nothing else. */
  affected: string;
  snapshot: Snapshot;
  /** The id of the private case that the review was opened for. */
  source?: string;
  created: string;
  version: number;
  state: ModerationState;
  owner: string;
  severity: Severity;
  urgency: CasePriority;
  nextReview: string;
  /** Whether an operator dispute was recorded. Then only a full administrator decides. */
  operatorDispute: boolean;
  /** Those who have declared a conflict. */
  recused: string[];
  decisions: (ModerationDecision & { onAppeal?: boolean })[];
  appeal: Appeal | null;
}

export const stores = () => ({ moderation: new Map<string, Review>() });

export const reviewHref = ({ id }: Pick<Review, 'id'>): string => path`#/admin/moderation/${id}`;

export const openReview = (town: Town, given: Pick<Review, 'type' | 'target'> & Partial<Review>): Review => {
  const { label, value, account } = targetOf(town, given.type, given.target) ?? refuse(400, 'Choose one target.');
  const review: Review = {
    id: crypto.randomUUID(),
    affected: account,
    snapshot: { label, value },
    created: town.clock.stamp(),
    version: 1,
    state: 'open',
    owner: '',
    severity: 'unassessed',
    urgency: 'routine',
    nextReview: '',
    operatorDispute: false,
    recused: [],
    decisions: [],
    appeal: null,
    ...given,
  };
  town.moderation.set(review.id, review);
  return review;
};

const isBlock = ({ action }: ModerationDecision): boolean => action === 'hide' || action === 'restrict';

/** Whether the review's target is blocked by this review, going by its latest decision that changed anything. */
export const holdsBlock = ({ decisions }: Review): boolean =>
  decisions
    .filter(({ action }) => action !== 'no_action')
    .slice(-1)
    .some(isBlock);

/** Includes the version of the report, so that nobody decides without having read what the reporter added. */
export const reviewVersion = (town: Town, { version, source = '' }: Review): number =>
  version + (town.cases.get(source)?.version ?? 0);

/** A decision ends the review, answers an appeal that was waiting, and leaves its notice for the member. */
export const recordDecision = (town: Town, review: Review, decision: ModerationDecision, reviewAt: string): void => {
  const onAppeal = review.appeal?.state === 'pending';
  if (onAppeal && review.appeal) review.appeal = { ...review.appeal, state: 'decided', resolution: decision.message };
  // A new block can be appealed again. Other decisions keep the settled appeal.
  else if (isBlock(decision)) review.appeal = null;
  review.decisions.push({ ...decision, onAppeal });
  Object.assign(review, { state: 'resolved', nextReview: reviewAt, version: review.version + 1 });
  const { id, affected: account } = review;
  const { action, at, policy, message } = decision;
  const notices = [...(town.decisions.get(id)?.notices ?? []), { action, at, policy, message, reviewAt }];
  // Deleted first, so that the newest decision is the last entry.
  town.decisions.delete(id);
  town.decisions.set(id, { id, account, notices });
};

export const tellOfDecision = (town: Town, { id, affected }: Review, text: string): void =>
  void tell(town, {
    account: affected,
    kind: 'notification',
    category: 'support',
    text,
    href: path`#/decisions/${id}`,
  });

/** Nobody reads a review, or a report, about themselves: it names who sent it. */
export const reviewsFor = (town: Town, viewer: Account): Review[] =>
  [...town.moderation.values()].filter(({ affected }) => affected !== viewer.id);

export const reportsFor = (town: Town, viewer: Account): StoredCase[] =>
  [...town.cases.values()].filter((held) => held.report && !held.moderationHref && !held.about?.includes(viewer.id));

/** The evidence of a report is open to whoever may review it. */
export const reviewsCase = (town: Town, viewer: Account, held: StoredCase): boolean =>
  holds(viewer, 'moderation') &&
  (reportsFor(town, viewer).includes(held) || reviewsFor(town, viewer).some(({ source }) => source === held.id));

export const reviewersOf = (town: Town): Account[] =>
  [...town.accounts.values()].filter((account) => isHere(account) && holds(account, 'moderation'));

/** The reasons why somebody may not decide a review. */
export const conflictsOf = (town: Town, review: Review, account: Account): string[] =>
  Object.entries({
    'it concerns you': review.affected === account.id,
    'you sent the report': town.cases.get(review.source ?? '')?.account === account.id,
    'you declared a conflict': review.recused.includes(account.id),
    'you made the decision under appeal':
      review.state === 'appealed' && review.decisions.some(({ actor }) => actor === account.id),
    'an operator dispute needs a full admin': review.operatorDispute && !isAdministrator(account),
  }).flatMap(([conflict, applies]) => (applies ? conflict : []));

export const mayDecide = (town: Town, review: Review, account: Account): boolean =>
  review.owner === account.id && !conflictsOf(town, review, account).length;

/** Moderators see the image of a review or a report also while it is hidden. */
export const reviewsMedia = (town: Town, viewer: Account | undefined, media: string): boolean =>
  holds(viewer, 'moderation') &&
  ([...town.moderation.values()].some(({ type, target }) => type === 'media' && target === media) ||
    [...town.cases.values()].some(({ report }) => report?.targetType === 'photo' && report.targetId === media));
