/** The Lead Desk: the shows that somebody follows, and one show as their role on it sees it. */
import type { WorkPerson } from './production-store-records.ts';
import type { RunOfShowRow } from './run-of-show-records.ts';
import type { DoorReadiness, ShiftStatus } from './shift-records.ts';
import type { Day, Timestamp } from './show-records.ts';

type Named = Pick<WorkPerson, 'name'>;

export type LeadList = 'upcoming' | 'today' | 'needs_attention' | 'all' | 'past';

export type LeadPanel =
  | 'attention'
  | 'day'
  | 'staffing'
  | 'schedule'
  | 'artists'
  | 'vendors'
  | 'media'
  | 'closeout'
  | 'handoff'
  | 'supervisors';

export type AttentionFilter = 'active' | 'all' | 'dismissed' | 'acknowledged';

export interface LeadRights {
  /** Full authority over the show: its producers and the lead on duty. */
  full: boolean;
  /** Logs the progress of the night. */
  canCommand: boolean;
  oversight: boolean;
  /** Sees the show for its staffing alone. */
  staffing: boolean;
  /** Opens the shift agreements. */
  sourceStaffing: boolean;
  /** Edits the run of show. */
  producer: boolean;
  canHandoff: boolean;
  canAppoint: boolean;
  /** The departments that the member supervises. */
  departments: string[];
}

export interface LeadShowCard {
  /** Empty for a show that cannot be opened. */
  id: string;
  date: Day;
  venue: string;
  title: string;
  status: string;
  lead?: Named | undefined;
  urgent: number;
  coverage: { confirmed: number; total: number };
  rights: Pick<LeadRights, 'staffing' | 'canCommand' | 'oversight'>;
}

/** `GET /workspace/lead`. */
export interface LeadDeskOverview {
  q: string;
  view: LeadList;
  total: number;
  page: number;
  hasMore: boolean;
  shows: LeadShowCard[];
}

export interface OutstandingItem {
  label: string;
  owner?: Named | undefined;
  /** A calendar day (until its end in the show's zone) or an instant; empty if none is recorded. */
  due?: string | null;
}

export interface LeadAttentionItem extends OutstandingItem {
  /** `shift:` and an id, for a problem with a shift itself. */
  key: string;
  /** Both go back with every write on the item, as `basis` and `revision`. */
  signature: string;
  attentionRevision: number;
  /** From 3 on it is urgent. */
  severity: number;
  late: boolean;
  state: 'open' | 'acknowledged' | 'dismissed';
  /** Where the member can open the source. */
  href?: string;
  canDelegate: boolean;
  canDismiss: boolean;
  /* Of a hidden item. */
  dismissedUntil?: Timestamp;
  dismissReason?: string;
}

export interface LeadSchedule {
  entries: RunOfShowRow[];
  /** Positions in `entries`. */
  timing: Record<'running' | 'scheduled' | 'next', number | null>;
  progress: { step: number; status: string }[];
  revision: number;
  canProgress: boolean;
}

export interface LeadStaffingRow {
  id: string;
  revision: number;
  role: string;
  owner?: Named | undefined;
  status: ShiftStatus;
  /** Changed terms wait for the worker's reply. */
  pending: boolean;
  confirmed: boolean;
  canConfirm: boolean;
  date: Day;
  call: string;
  out: string;
  timeZone: string;
  location: string;
  doorReadiness: DoorReadiness;
  /** Start and end in milliseconds; empty if no arrival can be logged. */
  interval?: [number, number] | null | undefined;
  arrivedAt?: Timestamp;
}

export interface LeadCommand {
  active?: Pick<WorkPerson, 'id' | 'name'> | undefined;
  /** Who may take command, with the state of their shift. */
  qualified: { id: string; status: ShiftStatus; person?: Named | undefined }[];
  revision: number;
  /** A handoff could not take effect. */
  blocked: boolean;
  scheduled: { id: string; from?: Named | undefined; to?: Named | undefined; effectiveAt: Timestamp; reason: string }[];
  history: { effectiveAt: Timestamp; status: string; reason: string; snapshot?: HandoffSnapshot | null }[];
}

export interface HandoffSnapshot {
  outstanding: OutstandingItem[];
}

/** `POST /workspace/lead/:id/preview`. */
export interface LeadHandoffPreview {
  effectiveAt: Timestamp;
  to: string;
  reason: string;
  snapshot: HandoffSnapshot & { warning: string };
  signature: string;
}

export interface LeadBrief {
  role: string;
  /** A brief was shared. */
  brief: boolean;
  version: number;
  stale: boolean;
  /** Who has not acknowledged it. */
  waiting: string[];
}

/** `GET /workspace/lead/:id`. */
export interface LeadShowView {
  /** Changes when anything else in this answer changes. */
  basis?: string;
  event: {
    title: string;
    date: Day;
    venue: string;
    timeZone: string;
    status: string;
    productionOwner?: Named | undefined;
  };
  rights: LeadRights;
  panels: LeadPanel[];
  panel: LeadPanel;
  /** Labels by key. */
  departments: Record<string, string>;
  members: WorkPerson[];
  command: LeadCommand;
  q: string;
  page: number;
  hasMore: boolean;
  attentionState: AttentionFilter;
  issues: LeadAttentionItem[];
  unresolved: number;
  acknowledged: number;
  dismissed: number;
  urgent: number;
  schedule: LeadSchedule;
  staffing: LeadStaffingRow[];
  contacts: { label: string; person?: Omit<WorkPerson, 'id'> | undefined; value?: string | undefined }[];
  changes: { status: string; at: Timestamp; fields: string[] }[];
  notes: { title: string; audience: string; message: string; by?: Named | undefined; at: Timestamp }[];
  briefs: LeadBrief[];
  supervisors: { person?: Named | undefined; action: string }[];
  /** A document's `href` lies under the community interface, and answers the file itself. */
  artists: { name: string; href: string; documents: { kind: string; name: string; href: string }[] }[];
  vendors: { name: string; state: string; space?: string; arrivedAt?: Timestamp; href: string }[];
  media: { title: string; status: string; owner?: Named | undefined; due?: Day | null; href?: string }[];
  closeout: {
    happened: boolean;
    datePassed: boolean;
    status: string;
    unfinishedWork: number;
    href: string;
    canFinance: boolean;
  };
}
