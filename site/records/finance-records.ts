/** Pay & finance. Amounts are whole cents, and `null` while they are unknown. */

import type { CostStatus, SalesData } from './operations-records.ts';
import type { Day, Timestamp } from './show-records.ts';

type Cents = number | null;

export type LineBasis = 'unknown' | 'flat' | 'hourly' | 'split' | 'flat_plus_split' | 'unpaid' | 'benefit';

/** What is owed, and when. Only the basis is always there; other fields are absent until they are agreed. */
export interface AgreedPay {
  basis: LineBasis;
  currency?: string;
  /** The flat amount, also beside a split. */
  amount?: Cents;
  rate?: Cents;
  plannedMinutes?: number | null;
  /** A share in hundredths of a percent. */
  percentBps?: number | null;
  splitPool?: '' | 'net' | 'gross' | 'custom';
  customPool?: Cents;
  splitNote?: string;
  benefits?: string;
  due?: Day;
}

export interface LineTerms extends AgreedPay {
  payee: string;
  /** The payee's account, and the account that answers for the line. */
  payeeId?: string;
  owner?: string;
  category: string;
  paymentPurpose: 'direct' | 'reimbursement';
  evidence?: string;
  /** The line that this one adjusts. */
  adjustmentOf?: string;
  /** The accepted version that is linked, and the commitment that it is a version of. */
  sourceKey?: string;
  sourceId?: string;
  sourceVersion?: string;
}

/** An accepted commitment that a line can link. */
export interface FinanceSource {
  /** Identifies this version. */
  key: string;
  label: string;
  evidence: string;
  kind: string;
  payeeId?: string;
  terms: AgreedPay;
}

export interface Payment {
  id: string;
  direction: 'payout' | 'refund';
  amount: number;
  paidOn: Day;
  reference: string;
  reversed?: boolean;
  correction?: { reason: string; reference: string };
}

export interface WorkedHours {
  minutes: number;
  status: 'submitted' | 'approved';
}

export interface FinanceEvent {
  id: string;
  title: string;
  date: Day;
  timeZone: string;
}

/** A line as the lists of a show have it. */
export interface FinanceRow {
  id: string;
  status: CostStatus;
  sourceChanged: boolean;
  terms: Pick<LineTerms, 'payee' | 'basis' | 'currency' | 'due' | 'sourceKey' | 'sourceId'>;
  calculation: { amount: Cents; formula: string };
  paid: number;
}

export interface FinanceLine extends FinanceRow {
  revision: number;
  /** Its payment was recorded elsewhere before it became a line, and is still to be reviewed. */
  legacy: boolean;
  terms: LineTerms;
  calculation: { amount: Cents; formula: string; missing: string[] };
  projection: { amount: Cents };
  amount: Cents;
  outstanding: Cents;
  hours?: WorkedHours | undefined;
  payments: Payment[];
  /** The oldest first. */
  history: { action: string; at: Timestamp; reason: string }[];
  receipt?: { id: string; name: string } | undefined;
  receiptHistory: { id: string; name: string; created: Timestamp }[];
  /** For the payee and a reviewer of hours. Finance staff read the show beside the line. */
  event?: FinanceEvent;
  /** For a reviewer of hours. */
  payee?: string;
}

/** `GET /workspace/finance/show/:id/line/:line`. The payee and a reviewer of hours get none of the staff's notes. */
export interface FinanceLineView {
  own: boolean;
  hoursOnly: boolean;
  line: FinanceLine;
}

export interface SalesPolicy {
  policy: 'no_separate_deduction' | 'recorded_deductions';
  taxDeduction: number;
  excluded: number;
  policyNote: string;
}

export interface ReconciledSales extends SalesData {
  revision: number;
  finance?: SalesPolicy | undefined;
}

export interface Revenue extends Record<'gross' | 'net' | 'taxDeduction' | 'excluded', Cents> {
  formula: string;
  policyNote: string;
}

export interface FinanceFigures extends Record<'projectedCost' | 'agreedPayable' | 'outstanding' | 'variance', Cents> {
  actualPaid: number;
  revenue: Revenue;
  unresolved: string[];
  sales?: ReconciledSales | undefined;
  lines: FinanceRow[];
}

export interface TicketProviderTotals {
  state: string;
  totals?: { gross: number; refunds: number } | undefined;
  providerId: string;
  period: Day;
  lastSuccess: Timestamp;
  checkedAt: Timestamp;
  issue?: string | undefined;
}

export interface RevisedPay {
  id: string;
  offerType: string;
  previous: { basis: string; rate?: Cents; currency?: string };
  revised: RevisedPay['previous'];
}

export type SettlementStatus = 'not_prepared' | 'prepared' | 'approved';

/** `GET /workspace/finance/show/:id`. */
export interface FinanceShowView extends FinanceFigures {
  event: FinanceEvent;
  rights: Record<'admin' | 'edit' | 'hours', boolean>;
  settlement: { status: SettlementStatus; stale: boolean; versions: { version: number; at: Timestamp }[] };
  sources: FinanceSource[];
  revisedPay: RevisedPay[];
  ticketFinance?: TicketProviderTotals | undefined;
  figureSources?: {
    estimate?: { revision: number; at: Timestamp } | undefined;
    recordedAt?: Timestamp | undefined;
    /** Absent before any sales were recorded. */
    sales?: { reconciled: boolean; revision: number; at: Timestamp; source: string } | undefined;
    released?: { net: number; number: number; at: Timestamp; href: string } | undefined;
    canReviewProvider: boolean;
  };
  sharedBlockers: { owner: string; label: string; href: string }[];
  people: { id: string; name: string }[];
  /** The server sends one of these two. It changes with the figures. */
  revision?: number;
  basis?: string;
}

export interface Payee {
  payee: string;
  amount: Cents;
  /** US dollars when absent. */
  currency?: string;
  due?: Day;
  formula?: string;
  basis: LineBasis;
}

export interface SettlementVersion {
  version: number;
  at: Timestamp;
  reason: string;
  snapshot: { payable: number; payees: Payee[] };
}

/** `GET /workspace/finance/show/:id/settlement`. */
export interface FinanceSettlementView {
  event: FinanceEvent;
  source: FinanceFigures;
  status: SettlementStatus;
  stale: boolean;
  revision: number;
  preparedBy: string;
  rights: Record<'edit' | 'sign', boolean>;
  /** The oldest first. */
  versions: SettlementVersion[];
}

/** What a write would record. */
export interface FinancePreview {
  signature: string;
  action?: string;
  payee?: string;
  currency?: string;
  amount?: Cents;
  /** In the `currency` beside them. */
  terms?: Omit<AgreedPay, 'currency' | 'splitPool' | 'customPool' | 'benefits'> & Pick<LineTerms, 'evidence'>;
  minutes?: number;
  evidence?: string;
  direction?: string;
  paymentAmount?: number;
  paidOn?: Day;
  reference?: string;
  payable?: Cents;
  variance?: Cents;
  reason?: string;
  notice?: string;
  legacyPayment?: Pick<Payment, 'amount' | 'paidOn' | 'reference'>;
  source?: { label: string; version: string; terms: Pick<AgreedPay, 'basis' | 'amount' | 'rate' | 'currency'> };
  projected?: { amount: Cents; formula: string };
  unresolved?: string[];
  payees?: Payee[];
  rows?: Payee[];
}

export interface FinanceExport {
  csv: string;
  filename: string;
}

/** `GET /workspace/finance/show/:id/receipt/:line/:receipt`. */
export interface ReceiptFile {
  base64: string;
  mime: string;
  name: string;
}

export interface FinancePage<Item> {
  items: Item[];
  page: number;
  total: number;
  more: boolean;
}

/** `GET /workspace/finance`. */
export interface FinanceIndex {
  q?: string | null;
  partnerStatements: { href: string; title: string }[];
  own: FinancePage<
    Pick<FinanceLine, 'id' | 'amount' | 'paid' | 'outstanding'> & {
      event: Omit<FinanceEvent, 'date'>;
      terms: Pick<LineTerms, 'basis' | 'due'>;
    }
  >;
  agreements: {
    items: {
      label: string;
      version: string;
      event: Pick<FinanceEvent, 'title'>;
      terms: Pick<AgreedPay, 'basis' | 'currency' | 'rate' | 'amount'>;
      href: string;
    }[];
  };
  hoursQueue: {
    items: {
      id: string;
      payee: string;
      event: Pick<FinanceEvent, 'id' | 'title'>;
      hours?: { status: string } | undefined;
    }[];
  };
  shows: FinancePage<Pick<FinanceEvent, 'id' | 'title' | 'date'>>;
}
