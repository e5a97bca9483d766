/** The production calendar, the member's own entries on it, and the crew brief. */
import type { WorkPerson } from './production-store-records.ts';
import type { CommunityEvent, Day } from './show-records.ts';

/** The fields of a show that its card needs. Shows of the catalogue have them too. */
export interface CalendarShow extends Pick<CommunityEvent, 'id' | 'title' | 'date'> {
  venue?: string | undefined;
  status?: string | undefined;
  published?: boolean | undefined;
  occurrence?: CommunityEvent['occurrence'] | undefined;
  /** The public show that a production belongs to. */
  publicEventId?: string;
  ticketUrl?: string | undefined;
  url?: string | undefined;
  flyer?: { src: string } | undefined;
  archiveHref?: string;
  contentStage?: string;
}

/** How far the show guide has come. */
export interface CalendarWorkflow {
  next?: { number: number; title: string; due: Day; status: string } | undefined;
  passed: number;
  blocked: boolean;
  scheduleWarning: boolean;
  datePending: boolean;
}

/** A production. A show without one has only `event` and the fields that the calendar computes. */
export interface CalendarProject {
  event: CalendarShow;
  lead?: WorkPerson | undefined;
  priority: string;
  /** Empty for automatic. */
  priorityOverride?: string;
  contentStage?: string | undefined;
  revision?: number;
  /** Its record among the imported show sheets. */
  archiveHref?: string | undefined;
  /** The requested venue, while the show has none. */
  notionVenue?: string;
  /** The id of a private file. */
  approvedFlyer?: string | undefined;
  workflow?: CalendarWorkflow | undefined;
  /** Assignments: overdue, waiting for approval, finished, and all. */
  overdue?: number;
  review?: number;
  complete?: number;
  total?: number;
  blocked?: boolean;
  unassigned?: boolean;
  /** The first open item of the show's readiness. */
  readiness?: { label: string; href?: string | undefined } | undefined;
  canAssign?: boolean;
  canReview?: boolean;
}

/** `GET /workspace/personal-calendar` */
export interface CalendarView {
  today: Day;
  /** The member runs every show. */
  global: boolean;
  canStart: boolean;
  canSetPriority: boolean;
  canStaffCalendar: boolean;
  /** Who a show can be assigned to. */
  promoters: { id: string; name: string }[];
  projects: CalendarProject[];
  /** The scene's other shows; only a global member is sent them. */
  events: CalendarShow[];
}

export interface PersonalCalendarEntry {
  kind: 'shift' | 'task' | 'rehearsal';
  day: Day;
  /** The address that opens it. */
  path: string;
  label: string;
  show?: string;
  detail?: string;
  timeZone?: string;
  status?: string;
  overdue?: boolean;
}

export interface PersonalEntries {
  entries: PersonalCalendarEntry[];
}

export interface SavedPriority {
  priority: string;
  priorityOverride: string;
  revision: number;
}

export interface StartedProduction {
  eventId: string;
}

/** `POST /workspace/shows/:id/assign-promoter`. */
export interface PromoterAssignment {
  promoter: string;
  revision: string;
  /** Include the optional tasks of each phase. */
  guided: boolean;
  requestId: string;
}

/** Numbers of practice tasks: new ones, and those taken over from the previous lead. */
export interface AssignedPromoter {
  created: number;
  transferred: number;
}

export interface CrewBriefCard {
  title: string;
  date: Day;
  venue: string;
  flyer?: { src: string } | undefined;
  /** A call has a date only when that is not the show's. */
  calls: { role: string; call: string; date?: Day }[];
  tasks: { title: string; owner: string; due: string }[];
}

export interface CrewBrief {
  /** Absent in the brief of one show. */
  week?: { start: Day; end: Day };
  showCount: number;
  taskCount: number;
  cards: CrewBriefCard[];
  /** The brief as chat messages, in order. */
  chunks: string[];
}
