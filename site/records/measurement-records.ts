/** How use of the community is measured: what members chose, what is reported, what came out. */
import type { Day } from './show-records.ts';

/* ---- The member's choice ---- */

/** `GET /measurements/preferences`. */
export interface MeasurementPreferences {
  /** How measurement works, in words. */
  notice: string;
  /** The member holds an approved recognition; there is no opting out. */
  required: boolean;
  roles: string[];
  acknowledged: boolean;
  enabled: boolean;
  /** Crew HQ asks for the acknowledgement first. */
  needsAcknowledgement: boolean;
  /** Pages that feedback can be given on. */
  surfaces: string[];
  /** The version of the rule that was read; every choice sends it back. */
  version: number;
}

/** `POST /measurements/preferences`. */
export interface MeasurementChoice {
  /** Sent where the acknowledgement is required. `enabled` is sent where the choice is free. */
  acknowledge: boolean | undefined;
  enabled: boolean | undefined;
  confirm: boolean;
  version: number;
  requestId: string;
}

/** `POST /measurements/feedback`; removing one's own sends the action alone. */
export type PageFeedback =
  { surface: string; outcome: string; reason: string; requestId: string } | { action: 'remove_own' };

/** `POST /measurements/event`. */
export interface MeasurementEvent {
  type: 'visit' | 'discovery_start' | 'show_view';
  surface: string;
  requestId: string;
  /** The search for a show that this belongs to. */
  attemptId?: string;
  eventId?: string;
  sceneId?: string;
  showContext?: string;
}

/** `POST /measurements/ticket-out`. The link itself is never sent. */
export interface TicketClick {
  eventId: string;
  surface: 'shows';
  attemptId?: string;
  requestId: string;
  /** SHA-256 of the link's address, in hexadecimal. */
  targetHash: string;
}

/* ---- What came out ---- */

/** `GET /measurements/dashboard`. */
export interface MeasurementDashboard {
  tab: 'product' | 'shows' | 'support';
  productAllowed: boolean;
  /** The member may open the support view. */
  full: boolean;
  window: { days: number; to: Day; label: string; timeZone: string };
  /** The accounts that the product view counts. */
  cohort: 'non_test' | 'test';
  notice: string;
  /** Sent with every write to the operator ledger. */
  scene: string;

  /** The product view. */
  cards?: MeasurementCard[];
  populations?: MeasuredPopulations;
  breakdowns?: MeasuredBreakdowns;
  feedback?: {
    notice: string;
    helpful: number;
    responses: number;
    breakdown: { surface: string; outcome: string; reason: string; responses: number }[];
  };

  /** The shows view. */
  shows?: { id: string; title: string; date: Day }[];
  show?: ShowResults;
  /** The smallest audience that is shown. */
  minimumAudience?: number;

  /** The support view. */
  operations?: OperatorFacts;
}

export interface MeasurementCard {
  id: string;
  label: string;
  value: number | null;
  unit?: string;
  denominator: number | null;
  /** A fraction; null without an eligible denominator, absent where there is no rate. */
  ratio?: number | null;
  basis: string;
  coverage: string;
}

export interface MeasuredPopulations {
  label: string;
  testAccounts: number;
  acceptedNonTestAccounts: number;
  activeOptInInCohort: number;
  publicShows: number;
  knownImportedShows: number;
  otherOrUnknownShowOrigin: number;
  paidOrders: number | null;
  ordersCoverage: string;
}

export interface MeasuredBreakdowns {
  discoveryBySurface: { surface: string; started: number; opened: number; completed: number }[];
  importStates: { state: string; count: number }[];
  contributionTypes: { type: string; count: number }[];
  corrections: { kind: string; resolved: number; medianHours: number | null }[];
  boundary: { checks: number; items: number; unknown: number };
}

export interface ShowResults {
  event: { id: string; title: string };
  period: string;
  notice: string;
  /** Figures by key; an audience below the minimum is suppressed. */
  audience: Record<string, { state: string; range?: { min: number; max: number }; reason: string }>;
  ticketResults: {
    notice: string;
    links: { label: string; channel: string; clicks: number; attributedPurchases: number | null }[];
  };
  /** Absent outside the member's scope. */
  staffing?: { confirmed: number; completed: number; offeredOrLater: number };
  finance?: { coverage: string; netRecordedRevenue: number | null; netPaymentsRecorded: number | null };
}

/** Amounts are cents, times are minutes; null means that nothing was recorded. */
export interface OperatorFacts {
  notice: string;
  minutes: Record<string, number | null>;
  recurring: { revenueCents: number | null; costCents: number | null; netCents: number | null };
  canRecord: boolean;
  categories: string[];
  /** Fifty to a page. */
  rows: OperatorLedgerEntry[];
  totalRows: number;
  page: number;
  more: boolean;
}

/** One actual fact of running the community. */
export interface OperatorLedgerEntry {
  id: string;
  version: number;
  date: Day;
  category: string;
  /** Whole minutes, or cents for a recurring amount. */
  value: number;
  reference?: string;
  state: 'recorded' | 'void';
}

/** `POST /measurements/ledger`: previewed first (`preview`), then saved (`apply`). */
export interface LedgerWrite {
  intent: 'record' | 'void';
  scene: string;
  reason: string;
  /** To record; the value is as it was typed. */
  entry?: { category: string; date: Day; value: string; reference: string; actual: boolean };
  /** To void. */
  id?: string;
  version?: number;
  action: 'preview' | 'apply';
  /** The signature that the preview gave. */
  preview?: string;
  confirm?: true;
  requestId?: string;
}

export interface LedgerPreview {
  effect: string;
  entry: Pick<OperatorLedgerEntry, 'category' | 'date' | 'value' | 'reference'>;
  intent: LedgerWrite['intent'];
  signature: string;
}
