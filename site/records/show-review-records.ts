/** Looking back at shows: audits, ticket pace, debriefs, the week's findings, and the plans that are made from them. */
import type { CloseoutException } from './operations-records.ts';
import type { PhaseId } from './production-records.ts';
import type { WorkPerson } from './production-store-records.ts';
import type { Day, Timestamp } from './show-records.ts';

export type LessonPreset = 'normal' | 'night' | 'day';

/* ---- Audits ---- */

export type AuditText = 'wentWell' | 'needsFixing' | 'highlights' | 'redFlags' | 'actions' | 'notes';
export type AuditTime = 'doors' | 'firstSet' | 'headliner' | 'end';

export interface ShowAuditData extends Record<AuditText | AuditTime, string> {
  title?: string;
  status: 'draft' | 'submitted';
  /** From 1 to 5, by criterion. */
  scores: Record<string, number>;
  attendance: number | null;
  priority: '' | 'low' | 'medium' | 'high' | 'urgent';
  followupDue: Day;
  immediate: boolean;
  /** Present once the audit is submitted. */
  followupStatus?: 'todo' | 'in_progress' | 'done';
  followupNote: string;
}

export interface ShowAuditReport {
  id: string;
  revision: number;
  author: string;
  canEdit: boolean;
  data: ShowAuditData;
}

export type AuditCriterion = readonly [key: string, name: string, hint: string];

export interface ShowAuditView {
  event: { title: string; date: Day };
  criteria: readonly AuditCriterion[];
  mayWrite: boolean;
  /** The reader may track the follow-up. */
  operations: boolean;
  reports: ShowAuditReport[];
}

/* ---- Ticket pace ---- */

export interface TicketSnapshot {
  total: number;
  paid: number | null;
  providerCap: number | null;
  stamp: Timestamp;
}

export interface TicketPaceView {
  event: { title: string };
  pace: {
    configured: boolean;
    daysRemaining: number | null;
    capacity: number | null;
    breakEven: number | null;
    sevenDayNet: number | null;
    stale: boolean;
    snapshot: TicketSnapshot | null;
    /** The oldest first. */
    samples: { day: Day; total: number }[];
  };
}

/* ---- Across shows ---- */

export interface ReviewFinding {
  id: string;
  category: string;
  title: string;
  showTitle: string;
  due: Day;
  /** It was finished after its deadline. */
  resolved: boolean;
  /** The task that corrects it. */
  fix?: string | undefined;
  canAssign: boolean;
  owner: string;
}

export interface WeeklyReviewView {
  from: Day;
  end: Day;
  crewThrough: Day;
  counts: Record<string, number>;
  admin: boolean;
  members: WorkPerson[];
  items: ReviewFinding[];
}

export interface BottlenecksView {
  days: number;
  shows: number;
  from: Day;
  phases: { title: string; waiting: number; decisions: number; revised: number; medianHours: number | null }[];
  owners: { name: string; open: number; overdue: number; shows: number }[];
}

export interface CloseoutInboxItem extends Omit<CloseoutException, 'taskId'> {
  taskId?: string | undefined;
  due?: Day | undefined;
}

export interface CloseoutInboxView {
  groups: { id: string; title: string; items: CloseoutInboxItem[] }[];
}

/* ---- The debrief ---- */

export interface DebriefData {
  lesson: string;
  summary: string;
  preset: LessonPreset;
  phase: PhaseId;
  applied: boolean;
}

/** Amounts are cents. */
export interface DebriefView {
  title: string;
  date: Day;
  today: Day;
  edit: boolean;
  admin: boolean;
  draft: { revision: number; data: DebriefData } | null;
  attendance: { planned: number | null; actual: number | null };
  projected: number | null;
  net: number | null;
  variance: number | null;
  plannedCost: number | null;
  paid: number | null;
  settlement: string;
  outcomes: { clicks: number; purchases: number; source: string }[];
  attribution: { links: { data: { label: string }; clicks: number; purchases: number | null }[] };
  unpaid: { payee: string; amount: number | null }[];
  review: { payee: string }[];
}

/* ---- Reusable plans ---- */

/** `offset` counts days from the show; before it they are negative. */
export interface PlanTask {
  title: string;
  offset: number;
}

export interface ShowPlan {
  id: string;
  data: {
    title: string;
    type: 'venue' | 'series';
    venue: string;
    roles: string[];
    lesson: string;
    tasks?: PlanTask[];
    taskCount?: number;
    archived: boolean;
  };
}

export interface ShowPlansView {
  admin: boolean;
  /** Finished shows with a debrief. */
  sources: { id: string; title: string }[];
  plans: ShowPlan[];
  today: Day;
}

export interface SavePlanView {
  title: string;
  date: Day;
  venue: string;
  venueId: string;
  roles: string[];
  debrief: string;
  tasks: (PlanTask & { id: string })[];
}
