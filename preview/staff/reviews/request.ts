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
  /** Set where the request's own record has the date. Otherwise the staff's file has it. */
  received?: string;
  /** The reasons why it cannot be approved. */
  issues: string[];
  /** Something that approval would leave undone. It does not prevent approval. */
  caution?: string | false;
  memberMessage?: string | undefined;
  /** The shared page, as in `artist:<id>`; a page that is only proposed has just its name. */
  page?: string | undefined;
  pageName?: string;
  requestedActions?: string[];
  claimHref?: string;
  /** The message that explains why it cannot be approved in a batch. */
  alone?: string | false;
  /** Decisions made outside the review queues. */
  history?: ReviewFile['history'];
  evidence(): Record<string, unknown>;
  /** Returns the effect of a decision, or refuses it; `apply` carries it out. */
  plan(deciding: Deciding): { preview: DecisionEffect; apply(): void };
  resubmit(update: NonNullable<ReviewFile['update']>): void;
  /** Returns the request to the reviewers after an appeal. Gives the key of the new request, if one was made. */
  reopen(admin: Account, message: string): string | undefined;
}
