/** The statement with which K.X. and a co-promoter settle a show. Money is in cents. */

export type Side = 'kx' | 'partner';
export type Pair = Record<Side, number>;

export interface SharedLine {
  label: string;
  amount: number;
  paid: Pair;
  evidence: string;
}

/** All of it is for both organizers to read. */
export interface SharedStatement {
  partner: { name: string };
  agreement: string;
  scope: string;
  revisionNote: string;
  /** K.X.'s shares, in hundredths of a percent; the co-promoter has the rest. */
  profitBps: number;
  lossBps: number;
  /** What each collected, and what each paid toward shared costs. */
  revenue: Pair;
  expenses: Pair;
  result: number;
  fixed: Pair;
  /** The result less the fixed allocations. */
  residual: number;
  /** What each has sent to the other already. */
  transfers: Pair;
  allocation: Pair;
  remaining: { from?: Side; amount: number };
  revenueEvidence: string;
  transferEvidence: string;
  lines: SharedLine[];
}

export interface StatementVersion {
  number: number;
  state: 'awaiting_organizers' | 'changes_requested' | 'released';
  approvals: Partial<Record<Side, { current: boolean; at: string }>>;
  releasedAt?: string | undefined;
  sourceVersion?: { revenue: number; expenseTerms: { label: string; revision: number }[] } | undefined;
  stale: boolean;
  response: string;
  statement: SharedStatement;
}

export interface NextAction {
  owner: string;
  label: string;
  href: string;
}

/** What a new version is prepared from. It is K.X.'s own, and sent to nobody who cannot prepare one. */
export interface StatementSource {
  choices: { id: string; name: string }[];
  organizationId: string;
  netRevenue: number | null;
  costs: { id: string; label: string; amount: number }[];
  draftLines: (Omit<SharedLine, 'amount'> & { id: string })[];
}

export interface PartnerSettlement extends Partial<StatementSource> {
  event: { title: string; date: string };
  revision: number;
  blockers: NextAction[];
  releasedNeedsAmendment: boolean;
  pending?: StatementVersion | undefined;
  /** The oldest first. */
  released: StatementVersion[];
  canSubmit: boolean;
  canApprove: boolean;
  canRequestChanges: boolean;
  canRelease: boolean;
  nextVersion: number;
}

/** `POST …/partner-settlement`: what somebody does with the open version. */
export interface StatementStep {
  action: string;
  revision: number;
  version: number | undefined;
  confirm: boolean;
  note: string | null;
}

/** Amounts as they were typed. */
type TypedPair = Record<Side, string>;

/** `POST …/partner-settlement` with a new version. */
export interface StatementSubmission extends StatementStep {
  organizationId: string;
  agreement: string;
  scope: string;
  profitPercent: string;
  lossPercent: string;
  revenue: TypedPair;
  fixed: TypedPair;
  transfers: TypedPair;
  revenueEvidence: string;
  transferEvidence: string;
  revisionNote: string;
  expenses: { id: string | undefined; label: string; paid: TypedPair; evidence: string }[];
}

export interface StatementFile {
  body: string;
  filename: string;
}
