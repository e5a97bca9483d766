/** Requests that staff review before anything is granted: accounts, profile types and access to shared pages. */

export type ReviewQueueName = 'accounts' | 'profiles' | 'access';
export type ReviewStatus = 'pending' | 'waiting_member' | 'approved' | 'denied' | 'revoked' | 'withdrawn';
export type ReviewDecision = 'approve' | 'changes' | 'deny' | 'revoke';

export interface Applicant {
  name: string;
  username: string;
}

export interface Reviewer {
  id: string;
  name: string;
}

export interface ReviewAppeal {
  state: 'pending' | 'upheld' | 'returned_to_review';
  reason: string;
  memberMessage?: string;
}

/** A row of a queue. */
export interface ReviewRequest {
  key: string;
  /** Every write sends the version that it is based on. */
  version: string;
  queue: ReviewQueueName;
  label: string;
  person: Applicant;
  pageName?: string;
  status: ReviewStatus;
  appeal?: ReviewAppeal['state'];
  /** For requests for access to a shared page. */
  requestedActions?: string[] | null;
  ready: { approve: boolean; issues: string[] };
  received?: string;
  ageSeconds?: number | null;
  verification: string;
  reviewer?: Reviewer;
}

export type ReviewFilters = Record<'q' | 'status' | 'owner' | 'verification' | 'sort', string>;

interface Paged<Item> {
  notice: string;
  items: Item[];
  page: number;
  more: boolean;
}

/** `GET /admin/reviews`. */
export interface ReviewQueue extends Paged<ReviewRequest>, ReviewFilters {
  queue: ReviewQueueName;
  total: number;
}

export interface ReviewHistoryEntry {
  action?: string;
  decision?: string;
  at: string;
  actor?: string;
  /** Whom it was assigned to. */
  reviewer?: string;
  reason?: string;
  internalNote?: string;
  memberMessage?: string;
  effect?: string;
}

/** `GET /admin/reviews/item/<key>`. */
export interface ReviewItem extends Omit<ReviewRequest, 'appeal'> {
  notice: string;
  person: Applicant & { privacy: string };
  /** Absent where nothing was submitted. */
  evidence?: (Record<string, unknown> & { assets?: { src: string }[] }) | null;
  canAssignOther: boolean;
  /** For readers who can assign reviewers. */
  reviewers?: Reviewer[];
  /** The applicant is on the page's team now, with these actions. */
  member: boolean;
  currentActions?: string[] | null;
  /** The actions that this decision may approve, for access to a shared page. */
  editableActions?: string[] | null;
  claimHref?: string;
  memberMessage?: string;
  appeal?: ReviewAppeal;
  canResolveAppeal: boolean;
  history: ReviewHistoryEntry[];
}

/** `GET /entry/reviews`. */
export type OwnReviewList = Paged<Pick<ReviewRequest, 'key' | 'label' | 'pageName' | 'status' | 'received'>>;

/** `GET /entry/reviews/<key>`. */
export interface OwnReview extends Pick<ReviewRequest, 'label' | 'status' | 'pageName' | 'verification' | 'version'> {
  memberMessage?: string;
  next: string;
  /** The new request that an appeal led to. */
  followupKey?: string;
  canResubmit: boolean;
  canAppeal: boolean;
  appeal?: ReviewAppeal;
  history: Pick<ReviewHistoryEntry, 'at' | 'decision' | 'memberMessage'>[];
}

/** What one decision, or the outcome of one appeal, would do. */
export interface DecisionEffect {
  decision?: string;
  outcome?: string;
  effect: string;
  person?: Applicant;
  pageName?: string;
  approvedActions?: string[];
  lostActions?: string[];
  memberMessage?: string;
  otherOwners?: number;
  pendingWorkNotice?: string;
  pendingWork?: Record<string, unknown>;
}

export interface BatchEffect {
  decision: string;
  memberMessage: string;
  selected: number;
  included: DecisionEffect[];
  excluded: { key: string; person?: Applicant; reason: string }[];
}

export type ReviewPreview = (DecisionEffect | BatchEffect) & { signature: string };
