/** A shift: a versioned agreement between one worker and one show. Amounts are whole cents. */
import type { AssignablePerson, WorkPerson } from './production-store-records.ts';
import type { Day, Timestamp } from './show-records.ts';

/** `needed` is an open place that has not been offered to anybody yet. */
export type ShiftStatus =
  'needed' | 'offered' | 'accepted' | 'confirmed' | 'attended' | 'completed' | 'declined' | 'expired' | 'cancelled';

/** Which of the two is meant, for a time in the hour that the clocks repeat. */
export type ClockFold = '' | 'earlier' | 'later';

/** The structured brief of volunteer and street-team work. */
export interface VolunteerPreparation {
  schema: 1;
  agePolicy: string;
  ageDetails: string;
  physical: string;
  accessibility: string;
  training: string;
  breaks: string;
  supplies: string;
  target: string;
  route: string;
  routeSource: string;
  flyerUrl: string;
  flyerVersion: string;
  benefitRewardId: string;
  routeApproved: boolean;
  flyerApproved: boolean;
  benefitSnapshot?: Record<'name' | 'value' | 'provider' | 'fulfillment' | 'support' | 'exclusions', string>;
}

export interface ShiftTerms {
  role: string;
  date: Day;
  call: string;
  /** If work does not start at the call. */
  start?: string;
  /** A time before the call is on the next day. */
  out: string;
  timeZone: string;
  location: string;
  contactId: string;
  /** Empty on an open place. */
  responseUntil: Timestamp;
  /** Empty while nothing is agreed. */
  compensation: '' | 'unpaid' | 'paid' | 'benefit';
  payoutBasis: 'flat' | 'hourly';
  /** The flat amount, or the rate of an hour. */
  payoutRate: number | null;
  expectedPayout: number | null;
  /** US dollars without it. */
  currency?: string;
  briefing: string;
  terms: string;
  benefits: string;
  /** The keys of the verified skills that it takes. */
  requirements: string[];
  cashDuties: boolean;
  startFold: ClockFold;
  endFold: ClockFold;
  preparation?: VolunteerPreparation | undefined;
}

/** The fields of the shift editor that are sent as they are typed. */
export type ShiftTexts = Record<
  | 'eventId'
  | 'owner'
  | 'role'
  | 'compensation'
  | 'payoutBasis'
  | 'rate'
  | 'date'
  | 'call'
  | 'start'
  | 'out'
  | 'startFold'
  | 'endFold'
  | 'timeZone'
  | 'location'
  | 'contactId'
  | 'deadlineLocal'
  | 'deadlineFold'
  | 'briefing'
  | 'terms'
  | 'benefits',
  string
>;

/** `POST /workspace/shifts` and `PUT /workspace/shifts/:id`. */
export interface ShiftOffer extends ShiftTexts {
  requirements: string[];
  cashDuties: boolean;
  currency: string;
  revision: number;
  requestId: string;
}

/** `POST /workspace/shifts/:id` and `POST /workspace/agency/shift-swap/:id`. */
export interface ShiftAnswer {
  action: string;
  revision: number;
  /** Absent for a request for a replacement, which takes on no work. */
  requirementsConfirmed: boolean | undefined;
  confirmTerms?: string;
  scheduleAck?: string;
  replacement?: string;
  note?: string;
}

/** The result of comparing a piece of work with somebody's availability and their other work. */
export interface ScheduleCheck {
  blocked: boolean;
  reasons: string[];
  warnings: string[];
  /** Identifies these warnings; sent back as `scheduleAck`. */
  ack: string;
}

export type DoorReadiness = '' | 'ready' | 'no_listing' | 'missing_access';

export interface AcceptedVersion {
  version: number;
  at: Timestamp;
  terms: ShiftTerms;
  note: string;
}

export interface ShiftStep {
  to: ShiftStatus;
  at: Timestamp;
  reason: string;
}

/** `GET /workspace/shifts/:id`, and the answer of every write on it. */
export interface CrewShift {
  id: string;
  eventId: string;
  event: { id: string; title: string };
  status: ShiftStatus;
  version: number;
  revision: number;
  terms: ShiftTerms;
  pending?:
    | {
        version: number;
        expired: boolean;
        differences: (keyof ShiftTerms)[];
        terms: ShiftTerms;
      }
    | undefined;
  acceptedVersions: AcceptedVersion[];
  history: ShiftStep[];
  /** Absent on an open place. */
  owner?: { id: string; name: string } | undefined;
  contact?: { name: string; username: string } | undefined;
  confirmer: string;
  mine: boolean;
  manager: boolean;
  canConfirm: boolean;
  canManageDoorAccess: boolean;
  doorReadiness: DoorReadiness;
  directPay: boolean;
  /** The show is cancelled, not the shift. */
  cancelled: boolean;
  /** For a cancelled shift. */
  cancelReason?: string;
  schedule: ScheduleCheck;
}

export type ShiftAction =
  | 'accept'
  | 'decline'
  | 'accept_changes'
  | 'decline_changes'
  | 'confirm'
  | 'withdraw_changes'
  | 'reopen'
  | 'cancel'
  | 'arrive'
  | 'complete';

export interface StaffedShow {
  id: string;
  title: string;
  date: Day;
  timeZone: string;
  venue: string;
  leadId: string;
}

/** `GET /workspace/shifts/options`. */
export interface ShiftOptions {
  roles: Record<string, string>;
  skills: Record<string, string>;
  shows: StaffedShow[];
  members: (WorkPerson & { qualifies: string[] })[];
}

export interface ShiftListItem extends Pick<CrewShift, 'id' | 'status' | 'terms' | 'doorReadiness'> {
  statusLabel: string;
  /** The title of the show. */
  title: string;
  owner?: { name: string } | undefined;
  pending?: { version: number } | undefined;
  updated: Timestamp;
}

/** `GET /workspace/shifts`. */
export interface ShiftList {
  items: ShiftListItem[];
  total: number;
  page: number;
  hasMore: boolean;
  canManage: boolean;
  /* These two only if a show was chosen. */
  /** The roles that nobody covers. */
  missing?: string[];
  eventId?: string;
}

export type SwapStatus = 'requested' | 'accepted' | 'approved' | 'declined' | 'rejected' | 'cancelled' | 'expired';

/** A request that somebody else take over a shift. */
export interface ShiftSwap {
  id: string;
  role: string;
  title: string;
  date: Day;
  status: SwapStatus;
  from: string;
  to: string;
  terms: ShiftTerms;
  expires: Timestamp;
  changed: boolean;
  canReply: boolean;
  canReview: boolean;
  canCancel: boolean;
  schedule: ScheduleCheck;
  revision: number;
}

/** `GET /workspace/shifts/swaps`. */
export interface ShiftSwapList {
  items: ShiftSwap[];
  /** The manager's links are shown if either of these two is set. */
  manager?: boolean;
  canManage?: boolean;
}

/** `GET /workspace/agency/shift-swap/:shift`. */
export interface Replacements {
  members: { username: string; name: string }[];
}

/** `GET /workspace/staff/staffing`. */
export interface StaffingView {
  shows: (Omit<StaffedShow, 'timeZone'> & {
    publicEventId?: string;
    /** When each role is usually called. */
    callTimes: Record<string, string>;
  })[];
  people: AssignablePerson[];
  roles: string[];
  scoped: string;
  day: Day;
  canSeeReliability: boolean;
}

/** One person of `GET /workspace/staff/staffing?view=reliability`. Scores are out of 100. */
export interface StaffReliability {
  name: string;
  username: string;
  score: number;
  /** How much history the score rests on. */
  confidence: string;
  completion: number;
  completed: number;
  tasks: number;
  assigned: number;
  timing: number;
  early: number;
  onTime: number;
  late: number;
  shiftReliability: number;
  worked: number;
  incidents: number;
}

/** A skill that staff have verified for somebody. It grants no permission. */
export interface CrewQualification {
  id: string;
  owner: string;
  state: 'verified' | 'revoked';
  revision: number;
  data: {
    skill: string;
    validFrom: Day;
    /** Empty when it does not run out. */
    expires: Day;
    reason: string;
    evidenceLink: string;
    verifiedAt: Timestamp;
    timeZone: string;
    history: { state: 'verified' | 'revoked'; reason: string; at: Timestamp }[];
  };
}
