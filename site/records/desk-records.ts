/** What the production desk reads: Today, one show's workspace, the search and the report log. */

import type { AssignablePerson, ToldRight, WorkPerson } from './production-store-records.ts';
import type { Day, ShowOccurrence, Timestamp } from './show-records.ts';
import type { DeskTaskRow } from './task-records.ts';

/** A picture's address, or a record that carries it. */
export type FlyerValue = string | { thumb?: string; src?: string; url?: string } | null | undefined;

/** `GET /workspace/files/<id>`. */
export interface WorkspaceFile {
  base64: string;
  mime: string;
  name: string;
}

/** The header of a show: `GET /workspace/desk/show/<id>/navigation`. */
export interface DeskShow {
  id: string;
  title?: string;
  /** The id of its public page, if it has one. */
  listing?: string;
  /** The show takes part in the crew pilot. */
  pilot?: boolean;
  /** The member may work its door. */
  door?: boolean;
  date?: Day;
  previousDate?: Day;
  time?: string;
  doors?: string;
  loadIn?: string;
  timeZone?: string;
  venue?: string;
  venueId?: string;
  age?: string;
  priority?: string;
  status?: string;
  statusNote?: string;
  occurrence?: ShowOccurrence;
  published?: boolean;
  publication?: string;
  linkedEventId?: string;
  flyer?: FlyerValue;
  rights?: Partial<Record<ToldRight, boolean>> | null;
}

/** One row of a list of work. */
export interface DeskItem {
  title: string;
  href?: string;
  /** The kind of decision; shown in place of `next`. */
  type?: string;
  next?: string;
  event?: { title: string };
  due?: Day;
  kind?: string;
  status?: string;
  blockers?: { label: string }[];
  /** Why a gap in the coverage is listed. */
  reason?: string;
  optionalPhase?: boolean;
}

export interface DeskSavedView {
  id: string;
  name: string;
  pinned: boolean;
  /** The filters of a task list. */
  fields: Record<string, string | boolean>;
}

/** `GET /workspace/desk/preferences`, and the answer to every change of a saved view. */
export interface DeskPreferences {
  views: DeskSavedView[];
}

export interface PinAnswer {
  pinned: boolean;
}

export interface ShowLink {
  href: string;
  title: string;
  date?: Day;
}

export interface DeskShowSummary extends ShowLink {
  id: string;
  venue?: string;
  /** The lead's name. */
  lead?: string;
  status?: string;
  privateDraft?: boolean;
  phaseNumber?: number;
  stage?: string;
  rights: { manage: boolean };
}

export interface AssignableShow {
  id: string;
  title: string;
  date?: Day;
  rights: { assign: boolean; edit: boolean };
}

/** `GET /workspace/desk`. */
export interface DeskHomeView {
  role: string;
  today: Day;
  urgent: DeskItem[];
  mine: DeskItem[];
  review: DeskItem[];
  gaps: DeskItem[];
  pins: ShowLink[];
  recent: ShowLink[];
  views: DeskSavedView[];
  shows: DeskShowSummary[];
  assignable: AssignableShow[];
  canStart: boolean;
  flyerAssignments: boolean;
  vendorDeskTab: boolean;
}

/* ---- One show ---- */

export interface ReadinessItem {
  key: string;
  label: string;
  done: boolean;
  /** Absent counts as required. */
  required?: boolean;
  /** Where to fix it; absent when only staff can. */
  href?: string;
  /** The id of an account. */
  owner?: string;
  ownerName?: string;
  due?: Day;
}

export interface PhaseStep {
  id: string;
  number: number;
  title: string;
  status: string;
  issues: string[];
  firstField?: string;
}

export interface ShowAsset {
  title: string;
  type: string;
  format?: string;
  status: string;
  version?: number;
  fileId?: string;
  mime?: string;
  href?: string;
  credit?: { name?: string; url?: string };
}

export interface ShowCloseout {
  closed: boolean;
  checks: { label: string; href: string; done: boolean }[];
  next: { title: string; href: string; owner: string }[];
}

/** `GET /workspace/shows/:id/team`. */
export interface ShowTeam {
  id: string;
  title: string;
  revision: number;
  canManage: boolean;
  members: (WorkPerson & { lead: boolean; actions: string[] })[];
  /** The promoters who can be added. */
  people: WorkPerson[];
}

/** `POST /workspace/shows/:id/team`. */
export interface ShowTeamChange {
  action: 'add' | 'remove';
  userId: string;
  canAssign: boolean;
  reason: string;
  revision: number;
}

/** `POST /workspace/shows/:id/co-promoters`. */
export interface CoPromoterChange {
  action: string;
  member: string;
  revision: number;
}

export interface PromoterTeam {
  lead?: { name: string };
  /** A former member has no `person`. */
  team: { id: string; person?: { name: string }; openTasks: string[] }[];
  manage: boolean;
  choices: { id: string; name: string }[];
  revision: number;
}

/** `GET /workspace/shows/<id>/occurrence`: whether the show took place. */
export interface OccurrenceVerification {
  completed: boolean;
  at?: Timestamp;
  cancelled: boolean;
  canComplete: boolean;
  canClear: boolean;
  timeZone: string;
  /** The oldest first. */
  history: { action: string; actorName: string; at: Timestamp; reason: string }[];
  revision: number;
  listingFingerprint: string;
}

/** `POST /workspace/shows/<id>/occurrence`. */
export interface OccurrenceChange {
  action: string | undefined;
  confirm: boolean;
  reason: string;
  revision: number;
  listingFingerprint: string | undefined;
}

/** The summary of a show's imported sheet. */
export interface ImportedShow {
  id: string;
  status: string;
  venue?: string;
  pending?: string;
  staff?: string[];
  media?: string[];
  scheduleNeedsReview?: boolean;
  hasFlyer?: boolean;
}

export interface CrewShiftLine {
  /** The role's key. */
  title: string;
  person?: WorkPerson;
  date: Day;
  call?: string;
  status: string;
  href: string;
}

/** `GET /workspace/desk/show/<id>`. */
export interface DeskShowView {
  show: DeskShow;
  today: Day;
  pinned: boolean;
  ready: ReadinessItem[];
  decisions: DeskItem[];
  partners: { href: string; title: string; status: string }[];
  tasks: DeskTaskRow[];
  members: AssignablePerson[];
  phases?: { steps: PhaseStep[]; next: string; passed: number; total: number };
  milestones: { label: string; done: boolean }[];
  activity: { label: string; name: string; created: Timestamp }[];
  artwork?: { fileId: string };
  crew: CrewShiftLine[];
  /** An act without a page has no `href`. */
  lineup: { href?: string; title: string }[];
  lead?: WorkPerson;
  /** The keys of roles that nobody is confirmed for. */
  coverageGaps: string[];
  imported?: ImportedShow;
  promoterTeam?: PromoterTeam;
  assets: ShowAsset[];
  closeout?: ShowCloseout;
  occurrence?: OccurrenceVerification;
}

/* ---- The smaller pages ---- */

export interface ShowBriefing {
  id: string;
  title: string;
  /** The show began last night and is still running. */
  overnight?: boolean;
  venue?: string;
  time?: string;
  arrival?: string;
  lead?: string;
  cue?: { current: boolean; time: string; activity: string };
}

/** `GET /workspace/desk/todays-shows`. */
export interface TodaysShows {
  date: Day;
  shows: ShowBriefing[];
}

/** `GET /workspace/desk/search`. */
export interface DeskSearchAnswer {
  items: { href: string; title: string; subtitle: string; kind: string }[];
  more: boolean;
}

export interface PhaseReportLine {
  id: string;
  title: string;
  status: string;
  phase: string;
  actor: string;
  created: Timestamp;
  event: { id: string; title: string };
}

/** `GET /workspace/desk/phase-reports`. */
export interface PhaseReportLog {
  shows: { id: string; title: string }[];
  phases: { id: string; title: string }[];
  entries: PhaseReportLine[];
  page: number;
  more: boolean;
}

export interface PhaseReportEvidence {
  id: string;
  title: string;
  deliveries: { version: number; stage: string; file?: { name: string }; url?: string }[];
}

/** `GET /workspace/desk/phase-reports/<id>`. */
export interface PhaseReportEntry {
  entry: PhaseReportLine;
  snapshot: {
    fields?: Record<string, unknown>;
    /** `logId` names the submission that a decision is about. */
    report?: { note?: string; logId?: string };
    summary?: string;
    links?: string[];
    evidence?: PhaseReportEvidence[];
  };
}
