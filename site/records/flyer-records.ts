/** Flyer commissions: a flyer task with a versioned agreement between a show's team and one artist. */
import type { PayoutTerms } from './payout-records.ts';
import type { AssignablePerson } from './production-store-records.ts';
import type { Timestamp } from './show-records.ts';
import type { TaskDelivery, TaskStatus } from './task-records.ts';
import type { NamedPerson } from './volunteer-records.ts';

/** By the key of a show's fact. */
export type ShowFacts = Record<string, string>;

/** One version of the terms. A text or deadline that is not settled is empty. */
export interface FlyerTerms {
  version: number;
  /** Cents. */
  fee: number | null;
  currency: string;
  /** Anything but `hourly` is flat. */
  payoutBasis?: string;
  revisions: number | null;
  draftDue: Timestamp;
  finalDue: Timestamp;
  paymentDue: Timestamp;
  timeZone: string;
  paymentTerms: string;
  logos: string;
  sizes: string;
  formats: string;
  usage: string;
  credit: { name: string; url: string };
  /** The usage allows publishing it on the show and on social media. */
  publicUse: boolean;
  facts: ShowFacts;
  confirmations: Record<string, boolean>;
  creativeBrief?: string;
  reviewerId: string;
}

/** Terms as they are sent: what is not settled may be missing. */
export type TermsAnswer = Partial<FlyerTerms> & Pick<FlyerTerms, 'version'>;

type SharedTerms = 'fee' | 'currency' | 'timeZone' | `${'draft' | 'final' | 'payment'}Due` | 'paymentTerms' | 'credit';

/** The terms of an assignment without a commission. */
export interface LegacyTerms
  extends Partial<Pick<FlyerTerms, SharedTerms>>,
    Pick<PayoutTerms, 'payoutBasis' | 'payoutRate' | 'payoutMinutes'> {
  brief?: string;
  /** For the first draft. */
  due?: string;
  creditName?: string;
}

export type Readiness = 'work_in_progress' | 'ready_for_review' | 'final_delivery';

export interface ArtworkVersion extends TaskDelivery {
  label?: string;
  readiness?: Readiness;
  /** The version of the terms that it was saved under. */
  commissionVersion?: number;
}

export interface FlyerFeedback {
  version: number;
  action: 'revise' | 'approve';
  note: string;
  reference: string;
  at: Timestamp;
  termsVersion?: number;
}

export interface FlyerQuestion {
  id: string;
  /** The key of a fact or of a term. */
  field: string;
  state: 'open' | 'resolved';
  note: string;
  answer?: string;
}

export interface FlyerPayment {
  state: 'due' | 'recorded_paid' | 'disputed';
  reference: string;
  note: string;
  termsVersion: number;
}

/** The agreement between the team and one artist. */
export interface FlyerAgreement {
  terms: FlyerTerms;
  acceptedVersion?: number;
  accepted: { version: number; at: Timestamp; terms: TermsAnswer }[];
  spendingApproval?: { version: number };
  submittedDeliveryId?: string;
  /** The artist's final handoff. */
  delivery?: { deliveryId: string; termsVersion: number; at: Timestamp };
  /** `version` is that of the artwork. */
  publication?: { version: number };
  payment?: FlyerPayment;
  feedback: FlyerFeedback[];
  questions: FlyerQuestion[];
}

export interface DeadlineChange {
  action: string;
  at: Timestamp;
  reason: string;
  to?: Timestamp;
}

export interface Claim {
  id: string;
  claimedAt: Timestamp;
  startedAt?: Timestamp;
  /** The deadline of the first draft, after all changes to it. */
  deadline: Timestamp;
  firstSubmittedAt?: Timestamp;
  extensions?: DeadlineChange[];
}

/** A claim that has ended. */
export interface ClaimAttempt extends Claim {
  endedAt: Timestamp;
  reason: string;
  commission: { terms: TermsAnswer } & Pick<FlyerAgreement, 'acceptedVersion' | 'payment'>;
  deliveries?: ArtworkVersion[];
}

export type BoardState = 'open' | 'claimed' | 'paused' | 'closed';

export interface OpenClaimState {
  state: BoardState;
  current?: Claim;
  /** For managers. */
  attempts?: Pick<ClaimAttempt, 'claimedAt' | 'endedAt' | 'reason'>[];
}

export interface FlyerFile {
  id: string;
  href: string;
  name: string;
}

export interface FlyerRights {
  manage?: boolean;
  canManage?: boolean;
  canReview?: boolean;
}

/** What may still be owed for earlier claims, for managers. */
interface EarlierClaims {
  open?: { attempts?: Pick<ClaimAttempt, 'id' | 'claimedAt' | 'commission'>[] };
}

/** A commission as a list has it. */
export interface FlyerRow {
  id: string;
  title: string;
  status: TaskStatus | '';
  event: { title: string; timeZone: string };
  reviewer?: NamedPerson;
  next: string;
  /** What the show's staff still owe the artist. */
  missing: string[];
  own: boolean;
  commission?: FlyerAgreement & EarlierClaims;
  legacyTerms?: LegacyTerms;
  /** The oldest first. */
  deliveries: ArtworkVersion[];
  approvedDeliveryId?: string;
  open?: { current?: Pick<Claim, 'deadline'> };
  finalDelivery?: 'pending';
}

export interface FlyerCommission extends Omit<FlyerRow, 'finalDelivery'>, Required<FlyerRights> {
  revision?: number;
  event: { id?: string; title: string; timeZone: string; publicEventId?: string };
  open?: OpenClaimState;
  /** The show's facts changed after the brief was written. */
  changed: boolean;
  factLabels: Record<string, string>;
  currentFacts: ShowFacts;
  canPublish: boolean;
  canPay: boolean;
  canRecordPaid: boolean;
  directPay: boolean;
  files: FlyerFile[];
  updateRequests: { reason: string; at: Timestamp }[];
}

/** A commission as the server sends it: fields that are empty, or not for this reader, are missing. */
export type Sparse<Job extends FlyerRow | FlyerCommission> = Partial<Omit<Job, 'commission'>> & {
  id: string;
  commission?: Partial<Omit<FlyerAgreement, 'terms'>> & EarlierClaims & { schema: number; terms: TermsAnswer };
};

/** `GET /workspace/flyers/attempt/<job>/<attempt>`. */
export interface PriorClaimView {
  title: string;
  attempt: ClaimAttempt;
  files?: Pick<FlyerFile, 'id' | 'href'>[];
}

/** `GET /workspace/flyers/<id>`. Somebody whose claim on it has ended is shown that claim. */
export type FlyerAnswer = (Sparse<FlyerCommission> & { history?: false }) | (PriorClaimView & { history: true });

/** The viewer's own claims that have ended, if there are any. */
export interface PriorClaims {
  history?: { href: string; title: string; endedAt: Timestamp }[];
  historyPage?: number;
  historyTotal?: number;
  historyHasMore?: boolean;
}

interface Listing<Item> extends PriorClaims {
  scope?: string;
  q: string;
  page: number;
  hasMore: boolean;
  total: number;
  canCreate: boolean;
  items: Item[];
}

/** `GET /workspace/flyers`. */
export interface FlyerListView<Row = FlyerRow> extends Listing<Row>, FlyerRights {
  filter: 'active' | 'history' | 'all';
}

/** `GET /workspace/flyers/options`. */
export interface FlyerOptions extends FlyerRights {
  shows: { id: string; event: { title: string; date: string }; facts: ShowFacts }[];
  people: Omit<AssignablePerson, 'doorScopes'>[];
}

export interface FlyerSaved {
  id: string;
}

/** How long a claim has for its first draft. */
export interface ClaimWindow {
  rule: 'from_claim' | 'fixed';
  days: number;
  fixedDue: Timestamp;
}

/** `GET /workspace/flyers/board/<id>`. */
export interface OpenFlyerCard extends ClaimWindow {
  id: string;
  state: BoardState;
  title: string;
  show: { title: string };
  terms: TermsAnswer;
  timeZone: string;
  eligibility: string;
  missing: string[];
  available: boolean;
  unavailableReason?: string;
  manage: boolean;
  brief: string;
  submissionRule: string;
  reopeningRule: string;
}

/** `GET /workspace/flyers/board`. */
export type OpenBoardView = Listing<OpenFlyerCard>;

export interface OfferedQuote {
  outcome: 'confirm';
  quoteId: string;
  terms: TermsAnswer;
  deadline: Timestamp;
  expiresAt: Timestamp;
}

export type ClaimQuote = OfferedQuote | { outcome: 'unavailable'; message?: string };

export interface ClaimAnswer {
  outcome: 'claimed' | 'already_yours' | 'unavailable';
  deadline?: Timestamp;
  message?: string;
}
