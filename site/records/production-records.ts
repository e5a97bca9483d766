/** A show as the people who make it see it: its production, its guide, and the guide's phases. */

import type { LiveRow, LiveRowPatch } from './live-records.ts';
import type { AssignablePerson, DateRequest, Production } from './production-store-records.ts';
import type { RunOfShowRow } from './run-of-show-records.ts';
import type { HomepageFeatureRequest } from './show-answers.ts';
import type { Day, Timestamp } from './show-records.ts';
import type { SheetOfGuide } from './show-sheet-records.ts';
import type { WorkTaskRow } from './task-records.ts';

/** `GET /workspace/shows/<id>`. */
export interface ProductionView {
  event: ProductionEvent;
  record: { dateStatus: DateRequest['status']; requestedVenue: string };
  project: {
    /** Sent with every write, except for a phase's save. */
    revision: number;
    updated: Timestamp;
    data: Pick<Production, 'notes' | 'checks' | 'limits' | 'priorityOverride' | 'contentStage'> & {
      lead?: { name: string };
      leadId: string;
      priority: string;
      runOfShow: RunOfShowRow[];
    };
  };
  guide?: ShowGuide;
  tasks: WorkTaskRow[];
  members: AssignablePerson[];
  rights: Partial<
    Record<'editProduction' | 'admin' | 'assign' | 'global' | 'dateReview' | 'phaseReview' | 'canSetPriority', boolean>
  >;
  /** The stage that the calendar shows while nobody has chosen one by hand. */
  contentStage: string;
  cityScope?: { id: string; name: string };
  /** The newest first. */
  audit: { created: Timestamp; actor: string; reason: string }[];
  /** Never sent: the page stores the live channel's latest answer here. */
  liveCanEdit?: boolean;
}

export type GuidedView = ProductionView & { guide: ShowGuide };

export interface ProductionEvent {
  id: string;
  title: string;
  date: Day;
  /** The confirmed start, as a 24-hour time. */
  time: string;
  venue: string;
  age: string;
  /** The bands, with " / " between them. */
  lineup: string;
  description: string;
  ticketUrl: string;
  timeZone?: string;
  published: boolean;
}

/** The fields of an assignment that the guide needs. */
export interface GuideTask {
  id: string;
  title: string;
  kind: string;
  status: string;
  guidePhase?: string;
}

/* ---- The guide ---- */

export type PhaseId =
  'proposal' | 'assets' | 'promo' | 'structure' | 'public' | 'content' | 'final' | 'showweek' | 'postshow';

export type PhaseStatus = 'draft' | 'submitted' | 'passed' | 'revision' | 'failed' | 'changed';
export type ShowState = 'active' | 'past' | 'cancelled' | 'postponed' | 'removed';

export interface Progress {
  done: number;
  total: number;
}

/** The part of a guide that changes while its page is open. The live channel sends it too. */
export interface GuideState {
  steps: GuidePhase[];
  /** The phase to work on next. */
  next: PhaseId;
  passed: number;
  progress: Progress;
  dateApproval: { status: DateRequest['status']; date: Day; note: string };
  venueDecision: { id: string; name: string };
  /** The dates are in order of preference. */
  request: { dates: Day[]; venueIds: string[] };
  guestlistDeadline: {
    status: 'open' | 'closed' | 'unconfirmed';
    label: string;
    /** Staff may set the start time here. */
    configurable: boolean;
    date: Day;
    time: string;
  };
}

/** A show's path from its proposal to its recap; also the answer of `GET /workspace/shows/<id>/guide`. */
export interface ShowGuide extends GuideState, SheetOfGuide {
  showState: ShowState;
  /** Its date and venue are still requests. */
  privateDraft: boolean;
  /** With "phase-one" the proposal sends a date request first. */
  dateRequestMode?: string;
  venues: { id: string; name: string }[];
  /** The day that the deadlines count from. */
  startDate: Day;
  rules: PromoterRules;
  homepageTicket: PublicListing & {
    eligible: boolean;
    mode: 'listing' | 'teaser' | 'private';
    /** A ticket link saved elsewhere for the show. */
    suggested: string;
  };
  /** Suggested values for the fields of these names, while those are empty. */
  logistics: { loadIn: string; parking: string };
  genres: string[];
  linkableEvents: { id: string; title: string; date: Day }[];
  scheduleWarnings: string[];
  /** The public page of the show, once it has one. */
  publicEventId?: string;
  contacts: { venue: string };
  homepageFeatureRequest?: HomepageFeatureRequest;
}

export interface PublicListing {
  url: string;
  sneakPeek: boolean;
  livestreamUrl: string;
  endTime: string;
}

export type PromoterRules = Record<
  'normalMin' | 'normalMax' | 'nightMin' | 'nightMax' | 'dayMax' | 'lineupPercent' | 'guestSlots' | 'guestCutoffHours',
  number
>;

/* ---- One phase ---- */

export type TableType = 'bands' | 'schedule' | 'posts' | 'guests';

export interface PhaseField {
  id: string;
  label: string;
  type: 'text' | 'url' | 'date' | 'number' | 'time' | 'textarea' | 'select' | 'checkbox' | 'confirmed' | TableType;
  required?: boolean;
  options?: [value: string, label: string][];
  help?: string;
}

export type RowCells = Record<string, string | number>;
/** A band's name, or the cells of a row. */
export type RowValue = string | RowCells;
export type FieldValue = string | boolean | RowValue[];

export interface PhaseReport {
  summary: string;
  links: string[];
  blocker: string;
  evidenceTaskIds: string[];
}

export interface PhaseValues extends Partial<PhaseReport> {
  fields: Record<string, FieldValue>;
}

export interface FieldName {
  field: string;
  label: string;
}

export interface Requirement {
  key: string;
  label: string;
  done: boolean;
  exception?: { reason: string; replacement: string };
}

export type PhaseDecision = 'passed' | 'revision' | 'proof_required' | 'failed';

export interface GuidePhase extends Partial<PhaseReport> {
  id: PhaseId;
  number: number;
  title: string;
  status: PhaseStatus;
  due: Day;
  rangeStart: Day;
  overdue: boolean;
  nextActor: string;
  nextAction: string;
  canSubmit: boolean;
  progress: Progress;
  gates: { label: string }[];
  requirements: Requirement[];
  /** Facts changed since the last submission. */
  changes: FieldName[];
  contract: {
    owner?: { name: string; username?: string };
    approver: string;
    dueRule: string;
    evidence: string;
    effects: string;
    deadline?: { reason: string; at: Timestamp };
  };
  exceptions: {
    label: string;
    reason: string;
    replacement: string;
    actorName: string;
    at: Timestamp;
    revoked?: boolean;
    invalidatedAt?: Timestamp;
  }[];
  history: {
    status: 'submitted' | PhaseDecision;
    submittedBy: string;
    submittedAt: Timestamp;
    reviewedBy?: string;
    reviewedAt?: Timestamp;
    note: string;
    corrections: FieldName[];
  }[];
  /** The review of the latest submission. */
  report?: { status: PhaseStatus; note: string; proofRequired: boolean };
  stop: string;
  intro: string;
  definition: PhaseField[];
  fields: Record<string, FieldValue>;
  rows?: Record<string, LiveRow<RowValue>[]>;
  /** Who changed a field last, by name. */
  edited?: Record<string, string>;
}

/* ---- Writes ---- */

/** The body of `PUT …/guide/<phase>` is `{patch}`. It has no revision: the starting values in `base` guard it. */
export interface GuidePatch {
  base: { fields: Record<string, FieldValue | null> } & { [Key in keyof PhaseReport]?: PhaseReport[Key] | null };
  changes: PhaseValues;
  rows: Record<string, LiveRowPatch<RowValue>>;
}

export type PhaseSaveResult = { revision: number } & Pick<GuidePhase, 'fields' | 'rows' | keyof PhaseReport> &
  Pick<GuideState, 'request' | 'dateApproval'>;

/** The assignment that holds a phase's screenshots. */
export interface PhaseEvidence {
  revision: number;
  taskId: string;
  taskRevision: number;
}

/** `POST …/guide/schedule-preview`. */
export interface DeadlineWish {
  startDate: string;
  /** By phase. */
  dates: Record<string, string>;
  reason: string;
  /** The open tasks of a phase move with its deadline. */
  moveLinked: boolean;
  revision: number;
}

/** `PUT …/guide/schedule`. */
export interface DeadlineChange extends DeadlineWish {
  /** The signature of the plan that was previewed. */
  preview: string;
  confirm: boolean;
  selectedTasks: string[];
}

export interface DeadlinePlan {
  signature: string;
  rows: { title: string; old: Day; proposed: Day; override: boolean }[];
  tasks?: { id: string; title: string; owner: string; old: string; proposed: Day }[];
  acceptedCalls?: { role: string; date: Day; call: string }[];
}

export interface ShortNotice {
  dates: Record<string, Day>;
  startDate: Day;
}

export interface FieldHistory {
  entries: { id: string; actor: string; created: Timestamp; changes: FieldChange[] }[];
  canEdit: boolean;
}

export interface FieldChange extends FieldName {
  before?: unknown;
  after?: unknown;
}

/** `GET /workspace/promoter`. */
export interface MyShowsView {
  shows: {
    event: Pick<ProductionEvent, 'id' | 'title' | 'date' | 'timeZone' | 'venue'>;
    showState: ShowState;
    next?: { id: PhaseId; number: number; title: string; action: string; actor: string };
    needsAction: boolean;
    visibility: string;
    owner?: { name: string };
    passed: number;
    progress: Progress;
  }[];
  canStart: boolean;
  q: string;
  page: number;
  more: boolean;
}
