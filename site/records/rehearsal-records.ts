/** A band's rehearsals, planned by asking its players when they can come. */
import type { Day } from './show-records.ts';

/** Which of the two is meant, for a time in the hour that the clocks repeat. */
export type Fold = '' | 'earlier' | 'later';
export type ReplyState = 'available' | 'unavailable' | 'maybe';
export type RehearsalState = 'draft' | 'open' | 'closed' | 'confirmed' | 'cancelled';

/** A stretch of time as it is typed; an empty end date is the same day. */
export interface RehearsalTime {
  date: Day;
  start: string;
  endDate: Day;
  end: string;
  startFold: Fold;
  endFold: Fold;
}

export interface AvailabilityWindow extends RehearsalTime {
  state: 'available' | 'unavailable';
}

export interface PlayerReply {
  name: string;
  required: boolean;
  state: ReplyState | '';
}

export type ReplyCounts = Record<ReplyState | 'unanswered', number>;

export interface RehearsalSlot extends RehearsalTime {
  id: string;
  timeZone: string;
  from: number;
  to: number;
  /** Every required player is available. */
  complete: boolean;
  required: ReplyCounts;
  optional: ReplyCounts;
  /** In the order of the poll's participants. */
  answers: PlayerReply[];
}

export interface RehearsalEvent {
  slot: RehearsalSlot;
  location: string;
  notes: string;
  /** Confirmed although required replies were unresolved. */
  acknowledged: boolean;
  people: PlayerReply[];
  reminderAt: number | null;
}

export interface RehearsalDecision {
  action: string;
  at: string;
  slot?: RehearsalSlot;
  previous?: RehearsalSlot;
  acknowledged?: boolean;
  removed?: string[];
  reason?: string;
}

export interface RehearsalSummary {
  id: string;
  title: string;
  state: RehearsalState;
  completed: boolean;
  /** The viewer's reply is awaited. */
  awaiting: boolean;
  event: RehearsalEvent | null;
  /** The rehearsal that a reschedule released. */
  previousEvent: RehearsalEvent | null;
}

export interface BandRehearsalPoll extends RehearsalSummary {
  revision: number;
  manage: boolean;
  respond: boolean;
  purpose: string;
  timeZone: string;
  reminderHours: number;
  deadline: number | null;
  deadlineWall: string;
  deadlineFold: Fold;
  /** `stale`: this player had replied to a time that was withdrawn. */
  participants: { id: string; name: string; required: boolean; note: string; stale: boolean }[];
  /** Invited players who have left the band. */
  missing: { id: string; name: string }[];
  slots: RehearsalSlot[];
  retired: Pick<RehearsalSlot, 'date' | 'start' | 'endDate' | 'end' | 'timeZone'>[];
  mine: { answers: Record<string, ReplyState>; note: string; revision: number } | null;
  /** Oldest first. */
  history: RehearsalDecision[];
  calendarAvailable: boolean;
}

export interface BandRehearsalList {
  viewer: string;
  manage: boolean;
  timeZone: string;
  people: { id: string; name: string }[];
  bands: { id: string; name: string }[];
  upcoming: RehearsalSummary[];
  requests: RehearsalSummary[];
  past: RehearsalSummary[];
  page: number;
  more: boolean;
}

/** What the editor sends. */
export interface RehearsalPlan {
  title: string;
  purpose: string;
  timeZone: string;
  reminderHours: string;
  deadline: string;
  deadlineFold: Fold;
  participants: { id: string; required: boolean }[];
  slots: RehearsalTime[];
}

/** `POST …/respond`. */
export interface RehearsalReply {
  responseRevision: number;
  note: string;
  /** By candidate time. */
  answers: Record<string, string>;
}

/** `POST …/confirm`. */
export interface RehearsalChoice {
  slotId?: string;
  location?: string;
  notes?: string;
  /** Required players have not agreed to this time. */
  acknowledged: boolean;
}

export interface RehearsalSuggestions {
  answers: Record<string, ReplyState>;
}

export interface RehearsalCalendar {
  calendar: string;
}
