/** Open work that staff post for a show, the applications to it, and what members say of their own time and skills. */
import type { WorkPerson } from './production-store-records.ts';
import type {
  CrewQualification,
  ScheduleCheck,
  ShiftTerms,
  StaffedShow,
  VolunteerPreparation,
} from './shift-records.ts';
import type { Day, Timestamp } from './show-records.ts';

type Labels = Record<string, string>;

/** `GET /workspace/opportunities/options`; `q` narrows the shows and `peopleQ` the people. */
export interface OpportunityOptions {
  shows: StaffedShow[];
  roles: Labels;
  skills: Labels;
  people: WorkPerson[];
  fundedRewards: { id: string; name: string }[];
  scenes: { id: string; name: string }[];
}

/** Unpaid work has no rate, and paid work may have no benefits. */
export type OfferedPay = Pick<ShiftTerms, 'compensation'> &
  Partial<Pick<ShiftTerms, 'payoutBasis' | 'payoutRate' | 'expectedPayout' | 'currency' | 'benefits'>>;

export type OpportunityTerms = Pick<
  ShiftTerms,
  'role' | 'date' | 'call' | 'out' | 'timeZone' | 'location' | 'contactId' | 'startFold' | 'endFold' | 'cashDuties'
> &
  OfferedPay & {
    durationMinutes?: number;
    duties: string;
    responseDeadline: Timestamp;
    responseHours: number;
    /** What happens to a freed place. */
    releaseRule: 'manual' | 'reopen' | 'next_waitlist';
    visibility: 'members' | 'crew' | 'invite_only';
    qualifications: string[];
    preparation: VolunteerPreparation | null;
    simpleVolunteerConfirmed: boolean;
    securityDuties: boolean;
  };

export interface OpportunityQuestion {
  id: string;
  label: string;
  required: boolean;
}

/** After the last four states, the member can apply again. */
export type ApplicationState =
  | 'applied'
  | 'waitlisted'
  | 'held'
  | 'offered'
  | 'accepted'
  | 'cancel_requested'
  | 'release_review'
  | 'fulfilled'
  | 'reassigned'
  | 'withdrawn'
  | 'declined'
  | 'expired'
  | 'released';

export interface OpportunityApplication {
  id: string;
  owner?: { name: string } | undefined;
  state: ApplicationState;
  position?: number | undefined;
  responseUntil?: Timestamp | undefined;
  shiftId?: string | undefined;
  answers: Labels;
  history: { state: ApplicationState; at: Timestamp }[];
  revision: number;
  /** For those who review it. */
  qualification?: { reasons: string[] };
  /** Without a check of its own, that of the opportunity counts. */
  schedule?: ScheduleCheck;
}

/** `GET /workspace/opportunities/:id`. */
export interface CrewOpportunity {
  id: string;
  title: string;
  state: 'draft' | 'published' | 'closed';
  open: boolean;
  event?: { id: string; title: string } | undefined;
  slots: number;
  remaining: number;
  waitlist: boolean;
  waitlistRule: string;
  method: 'interest' | 'claim';
  questions: OpportunityQuestion[];
  qualification: { qualified: boolean; reasons: string[] };
  schedule: ScheduleCheck;
  canApply: boolean;
  canClaim: boolean;
  canJoinWaitlist: boolean;
  own?: OpportunityApplication | undefined;
  manager: boolean;
  contact?: { name: string } | undefined;
  instructions: string;
  revision: number;
  termsRevision: number;
  terms: OpportunityTerms;
  /* For managers only. */
  applications?: OpportunityApplication[];
  privateDirections?: string;
  invitees?: string[];
  editPreparation?: VolunteerPreparation | null;
}

/** An opportunity in a list. */
export type OpportunityRow = Pick<
  CrewOpportunity,
  'id' | 'title' | 'state' | 'open' | 'event' | 'slots' | 'remaining' | 'waitlist' | 'method'
> & {
  qualification: Pick<CrewOpportunity['qualification'], 'qualified'>;
  schedule: Pick<ScheduleCheck, 'blocked'>;
  own?: Pick<OpportunityApplication, 'state'> | undefined;
  terms: OfferedPay & Pick<OpportunityTerms, 'role' | 'date' | 'call' | 'out' | 'timeZone' | 'location'>;
};

/** `GET /workspace/opportunities`. */
export interface OpportunityList {
  items: OpportunityRow[];
  total: number;
  page: number;
  hasMore: boolean;
  canCreate: boolean;
  roles: Labels;
  /** Roles that were opened from a show's own desk. */
  legacy: { title: string; date: Day; role: string }[];
}

/** The fields of the editor that are sent as they are typed. */
export type OpportunityTexts = Record<
  | 'eventId'
  | 'title'
  | 'role'
  | 'state'
  | 'slots'
  | 'date'
  | 'call'
  | 'out'
  | 'startFold'
  | 'endFold'
  | 'location'
  | 'contactId'
  | 'compensation'
  | 'payoutBasis'
  | 'rate'
  | 'benefits'
  | 'method'
  | 'visibility'
  | 'releaseRule'
  | 'responseHours'
  | 'responseDeadlineLocal'
  | 'responseFold'
  | 'duties'
  | 'instructions'
  | 'privateDirections',
  string
>;

/** `POST /workspace/opportunities` and `PUT /workspace/opportunities/:id`. */
export interface OpportunityEdit extends OpportunityTexts {
  simpleVolunteerConfirmed: boolean;
  cashDuties: boolean;
  securityDuties: boolean;
  waitlist: boolean;
  preparation: VolunteerPreparation | null;
  qualifications: string[];
  invitees: string[];
  questions: OpportunityQuestion[];
  revision: number;
  requestId: string;
}

/** `POST /workspace/opportunities/:id`. */
export interface OpportunityAction {
  action: 'apply' | 'claim' | 'withdraw' | 'approve' | 'decline' | 'release';
  requestId: string;
  revision: number;
  termsRevision: number;
  applicationRevision?: number | undefined;
  applicationId?: string | undefined;
  requirementsConfirmed: boolean;
  confirmProfile: boolean;
  acceptTerms: boolean;
  reason: string;
  answers: Labels;
  scheduleAck: string;
}

export interface AvailabilityRule {
  id?: string | undefined;
  kind: 'exception' | 'range' | 'recurring';
  state: 'available' | 'unavailable';
  from: Day;
  until: Day;
  /** Both empty: all day. */
  start: string;
  end: string;
  /** 0 is Sunday. */
  weekdays: number[];
  note: string;
}

export interface AvailabilityDay {
  date: Day;
  state: AvailabilityRule['state'] | 'not_specified';
  partial: boolean;
  label: string;
  periods: { start: string; end: string; endDay: Day; state: AvailabilityRule['state'] }[];
}

/** `PUT /workspace/availability`. */
export interface AvailabilityEdit {
  timeZone: string;
  sharing: string;
  /** Minutes, as typed. */
  travelMinutes: string;
  interests: string[];
  rules: AvailabilityRule[];
  revision: number;
}

/** `GET /workspace/availability`. */
export interface CrewAvailability {
  from: Day;
  until: Day;
  timeZone: string;
  sharing: 'private' | 'staff';
  travelMinutes: number | null;
  interests: string[];
  rules: AvailabilityRule[];
  days: AvailabilityDay[];
  /** Whole days blocked from the offers inbox. */
  legacy: { date: Day; timeZone: string }[];
  history: { revision: number; at: Timestamp }[];
  revision: number;
}

/** `GET /workspace/qualifications`. */
export interface QualificationList {
  owner: WorkPerson;
  own: boolean;
  items: CrewQualification[];
  skills: Labels;
  canVerify: boolean;
}

export interface CrewMonthEntry {
  day: Day;
  id: string;
  kind: 'open' | 'shift' | 'task';
  /** A role, or a task's title. */
  label: string;
  show: string;
  owner: string;
  detail: string;
  path: string;
  canOffer: boolean;
  interested: boolean;
}

/** `GET /workspace/staff/coverage` and `/workload`. */
export interface CrewMonthView {
  today: Day;
  entries: CrewMonthEntry[];
  roles: string[];
  role: string;
  canSeeAll: boolean;
  all: boolean;
  scope: string;
}
