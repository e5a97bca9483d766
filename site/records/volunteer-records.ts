/** Volunteer and street-team work: a shift as its volunteer sees it, with the report, the credit and the route. */
import type { CrewOpportunity, OfferedPay, OpportunityTerms } from './open-work-records.ts';
import type { ShiftStatus, ShiftTerms } from './shift-records.ts';
import type { Timestamp } from './show-records.ts';

export interface NamedPerson {
  name: string;
  username: string;
}

export interface CompletionReport {
  status: 'draft' | 'submitted' | 'changes_requested' | 'approved';
  submittedAt: Timestamp;
  notes: string;
  /** Flyers distributed. */
  count: number | null;
  /** The reviewer's answer. */
  response: string;
  files: { id: string; name: string; href: string }[];
  revision: number;
}

export type StopOutcome = '' | 'delivered' | 'declined' | 'inaccessible' | 'out_of_stock' | 'unsafe' | 'transferred';

export interface StreetStop {
  id: string;
  label: string;
  outcome: StopOutcome;
  note: string;
}

export interface StreetRoute {
  revision: number;
  art: {
    state: 'stop_use' | 'approved' | 'approved_legacy' | 'none';
    acknowledged?: boolean;
    label?: string;
    credit?: string;
    revision?: string;
    /** A private file, fetched through the server. */
    download?: boolean;
    href?: string;
  };
  canAcknowledge: boolean;
  canRecord: boolean;
  manage: boolean;
  stops: StreetStop[];
  /* For those who manage the show's routes. */
  /** The show's active routes. */
  targets?: {
    id: string;
    revision: number;
    owner: string;
    current: boolean;
    acknowledged: boolean;
    href: string;
  }[];
  assets?: { id: string; version: string; label: string }[];
  packageId?: string;
}

/** The verified contribution. */
export interface TaskCredit {
  status: string;
  verifiedBy?: NamedPerson | undefined;
  verifiedAt: Timestamp;
  /** Empty for a lead who does not review participation. */
  correctionHref: string;
}

export type TaskTerms = Pick<ShiftTerms, 'date' | 'call' | 'out' | 'timeZone' | 'location'> &
  OfferedPay & { durationMinutes?: number | null };

/** A task in a list. */
export interface VolunteerRow {
  title: string;
  event: { title: string };
  status: ShiftStatus;
  cancelRequestedAt: Timestamp;
  submission?: Pick<CompletionReport, 'status'> | undefined;
  credit?: TaskCredit | undefined;
  terms: TaskTerms;
  supervisor?: NamedPerson | undefined;
  href: string;
}

/** A photo that a worker adds to their report: `POST …/proof`. */
export interface TaskProof {
  name: string;
  base64: string;
  permittedPhoto: boolean;
  noBystanders: boolean;
}

/** `GET /workspace/volunteer/shift/:id`. */
export interface VolunteerTask extends VolunteerRow {
  id: string;
  event: { id: string; title: string };
  terms: ShiftTerms & Pick<TaskTerms, 'durationMinutes'>;
  credit?: (TaskCredit & { type: string }) | undefined;
  /** New terms wait for the worker's reply. */
  pendingTerms: boolean;
  own: boolean;
  manage: boolean;
  canStart: boolean;
  arrivedAt: Timestamp;
  /** The show is cancelled, not the task. */
  cancelled: boolean;
  revision: number;
  /** Who can read the notes. */
  visibility: string;
  submission?: CompletionReport | undefined;
  benefit?: { id: string; name: string; state: string; href: string } | undefined;
  benefitOptions: { id: string; name: string; state: string }[];
  sticker: { canCollect: boolean; owned: boolean };
  cancelReason: string;
  streetRoute?: StreetRoute | undefined;
}

export interface OpenTask extends Pick<CrewOpportunity, 'id' | 'title' | 'remaining' | 'method' | 'waitlist'> {
  event?: { title: string } | undefined;
  terms: TaskTerms & Pick<OpportunityTerms, 'preparation'>;
  contact?: NamedPerson | undefined;
}

/** `GET /workspace/volunteer`. */
export interface VolunteerHome {
  view: string;
  role: string;
  q: string;
  total: number;
  page: number;
  hasMore: boolean;
  items: VolunteerRow[];
  /** Only in the list of upcoming work. */
  opportunities?: OpenTask[];
  interests: string[];
  availability: { sharing: string; timeZone: string };
  canManage: boolean;
}
