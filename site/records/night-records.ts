/** What is counted and noted on the night of a show: the door tally, the cash worksheet and incidents. */
import type { SalesData } from './operations-records.ts';
import type { WorkPerson } from './production-store-records.ts';

/* ---- The door tally ---- */

export type TallyKind = 'paid' | 'cash' | 'comp' | 'guest' | 'exit' | 'reentry';

export type TallyCounts = Record<'paid' | 'cash' | 'comp' | 'guest' | 'other' | 'exits' | 'reentries', number>;

export interface DoorTally {
  title: string;
  inside: number;
  /** Both are null until a capacity is confirmed. */
  capacity: number | null;
  remaining: number | null;
  /** First entries. */
  admissions: number;
  counts: Partial<TallyCounts>;
  /** What was logged by hand, the newest first. */
  recent: { at: string; kind: TallyKind; count: number; note: string }[];
  /** The viewer may log entries now. */
  record: boolean;
  editCapacity: boolean;
  configRevision: number;
}

/* ---- The cash worksheet ---- */

export interface WorksheetData {
  status: 'awaiting review' | 'signed';
  opening: number;
  counted: number;
  expected: number;
  difference: number;
  note: string;
  signoff: string;
}

export type WorksheetValue = number | string | { status: string; amount: number | null; receipt: boolean } | null;

export interface CashSettlement {
  title: string;
  record: { revision: number; data: WorksheetData } | null;
  source: {
    /** Committed and paid expenses. */
    planned: number | null;
    paid: number | null;
    door: { cash: number };
    net: number | null;
    sales: SalesData | null;
    doorReport: Record<'zelleAdmissions' | 'zelleRevenue' | 'opening' | 'counted', number> | null;
  };
  /** The inputs that changed since the last sign-off; one that was empty has no value. */
  changes: { label: string; before?: WorksheetValue; after?: WorksheetValue; money: boolean }[];
  stale: boolean;
  preparedBy: string;
  signedBy: string;
  canReview: boolean;
  day: string;
  today: string;
}

/* ---- Incidents ---- */

export type IncidentCategory = 'operations' | 'staffing' | 'equipment' | 'artist' | 'medical' | 'safety' | 'harassment';

export interface IncidentData {
  category: IncidentCategory;
  day: string;
  time: string;
  /** The band that is concerned, or empty. The incident counts against it at once, unless its score is voided. */
  bandId: string;
  /** The crew member who is concerned, or empty. The incident counts against them once it is approved. */
  staffId: string;
  impact: '' | 'low' | 'medium' | 'high' | 'critical';
  /** The band had told the team beforehand. */
  communicated: boolean;
  /** In days. */
  notice: number | null;
  title: string;
  body: string;
  immediate: string;
  /** For administrators and the show's lead only. */
  sensitive: boolean;
  status: 'open' | 'assigned' | 'resolved';
  assignee: string;
  due: string;
  followup: string;
  scoreVoided: boolean;
  staffScoreApproved: boolean;
}

export interface IncidentReport {
  id: string;
  revision: number;
  editable: boolean;
  canScore: boolean;
  staffName: string;
  /** The name of whoever follows it up. */
  assignee: string;
  /** The ids of the members who may follow it up. If this is absent, all members may. */
  assignees?: string[] | undefined;
  data: IncidentData;
}

export interface ShowIncidents {
  title: string;
  day: string;
  bands: { id: string; name: string }[];
  staff: { id: string; name: string }[];
  members: WorkPerson[];
  canReviewStaff: boolean;
  records: IncidentReport[];
}
