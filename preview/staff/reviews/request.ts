/** A request of any queue, as the reviews see it. Each queue makes these from its own records. */
import type {
  DecisionEffect,
  ReviewDecision,
  ReviewQueueName,
  ReviewStatus,
} from '../../../site/records/review-records.ts';
import type { Account } from '../../account/people.ts';
import type { ClaimTerms } from '../../pages/access/claims.ts';
import type { ReviewFile } from './review-files.ts';

export interface Deciding {
  reviewer: Account;
  decision: ReviewDecision;
  memberMessage: string;
  approvedActions: string[];
  terms?: ClaimTerms | undefined;
}

export interface Request {
  key: string;
  queue: ReviewQueueName;
  account: Account;
  label: string;
  status: ReviewStatus;
  /** Where its own record knows. */
  received?: string;
  /** What stands in the way of an approval. */
  issues: string[];
  /** What an approval would leave undone, and does not stand in its way. */
  caution?: string | false;
  memberMessage?: string | undefined;
  /** The shared page, as in `artist:<id>`; a page that is only proposed has just its name. */
  page?: string | undefined;
  pageName?: string;
  requestedActions?: string[];
  claimHref?: string;
  /** Why it cannot be approved together with others. */
  alone?: string | false;
  /** What was decided about it on other screens. */
  history?: ReviewFile['history'];
  evidence(): Record<string, unknown>;
  /** Says what a decision would do, or refuses it; `apply` does it. */
  plan(deciding: Deciding): { preview: DecisionEffect; apply(): void };
  resubmit(update: NonNullable<ReviewFile['update']>): void;
  /** An appeal puts it before the reviewers again. Gives the key of the request, where that is a new one. */
  reopen(admin: Account, message: string): string | undefined;
}
