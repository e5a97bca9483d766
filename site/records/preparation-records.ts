/**
 * Getting a show's crew ready: the checklist before doors, the door drill, reconfirmations, briefs and open problems.
 */
import type { ReadinessItem } from './desk-records.ts';
import type { AssignablePerson, WorkPerson } from './production-store-records.ts';
import type { Day, Timestamp } from './show-records.ts';

export interface OwnedReadinessItem extends ReadinessItem {
  owner: string;
  revision: number;
}

export interface ReadinessView {
  title: string;
  rows: OwnedReadinessItem[];
  assign: boolean;
  members: WorkPerson[];
}

/** A line of the run of show; a `dayOffset` means the next day. */
export interface ScheduleLine {
  time: string;
  activity: string;
  dayOffset: number;
}

export interface DrillData {
  snapshot: { date: Day; venue: string; lineup: string; schedule: ScheduleLine[] };
  counts: { reentries: number; exits: number };
  /** The result of each code's last scan. */
  scanNotes: Record<string, string>;
  /** The exercises that were practised. */
  exercises: string[];
}

export interface CrewRehearsal {
  title: string;
  record: { revision: number; data: DrillData } | null;
  totals: { inside: number; admissions: number };
  /** The code of each kind of practice ticket. */
  tickets: Record<string, string>;
  exercises: string[];
}

export type ReconfirmationStatus = 'reconfirm now' | 'overdue' | 'cannot attend' | 'confirmed' | 'arrived';

export interface ShiftReconfirmation {
  id: string;
  revision: number;
  reconfirmRevision: number;
  status: ReconfirmationStatus;
  role: string;
  /** The worker's name. */
  owner: string;
  date: Day;
  call: string;
  venue: string;
  due: Timestamp;
  note: string;
  /** Accounts, the first choice first. */
  backups: string[];
  mine: boolean;
}

export interface ReconfirmationView {
  title: string;
  rows: ShiftReconfirmation[];
  members: AssignablePerson[];
  manage: boolean;
}

export type BriefRole = 'door' | 'sound' | 'media' | 'band';

/** What a brief takes from the show. */
export interface BriefDetails extends Record<'date' | 'time' | 'venue' | 'loadIn' | 'parking' | 'gear', string> {
  capacity: number | null;
  calls: { role: string; date: Day; call: string; instructions: string }[];
  /** The times of the run of show, each as one text. */
  schedule: string[];
}

export interface BriefVersion extends BriefDetails {
  version: number;
  note: string;
  publishedAt: Timestamp;
}

export interface CrewBrief {
  role: BriefRole;
  revision: number;
  brief: BriefVersion | null;
  stale: boolean;
  recipient: boolean;
  seen: boolean;
  /** This and the following fields are for managers. */
  recipientCount?: number;
  /** The names of the recipients. */
  waiting?: string[];
  /** The oldest first. */
  versionHistory?: BriefVersion[];
}

export interface BriefsView {
  title: string;
  rows: CrewBrief[];
  currentTiming: { date: Day; time: string } | null;
  manage: boolean;
}

export interface ShowWeekException {
  kind: string;
  status: string;
  label: string;
  /** The title of the show. */
  show: string;
  date: Day;
  owner?: string;
  /** A day or an instant. */
  due?: string;
  /** The call time, with its day. */
  call?: string;
  timeZone: string;
  href: string;
}

export interface ShowWeekExceptionList {
  items: ShowWeekException[];
  categories: Record<string, string>;
  /** The filters that are applied. */
  kind?: string | null;
  show?: string | null;
  shows: { id: string; title: string; date: Day }[];
  total: number;
  page: number;
  more: boolean;
}
