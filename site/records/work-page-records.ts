/** The work board, the request for a new show, and the defaults that new shows are planned from. */
import type { CalendarProject } from './calendar-records.ts';
import type { PhaseId, PromoterRules } from './production-records.ts';
import type { Day } from './show-records.ts';
import type { WorkTaskRow } from './task-records.ts';

/** `GET /workspace` */
export interface WorkspaceView {
  today: Day;
  /** The member runs every show. */
  global: boolean;
  canStart: boolean;
  projects: CalendarProject[];
  /** The shows that a production can be started for; only a global member is sent any. */
  events: { id: string; title: string; date: Day }[];
  tasks: WorkTaskRow[];
  unreadTotal: number;
  taskUnread: number;
  reviewQueue?: WorkspaceDecision[];
  venues?: { id: string; name: string }[];
}

/** Something in a guide that the member has to decide. */
export interface WorkspaceDecision {
  eventId: string;
  title: string;
  /** Its label; "Date approval" is a request for a date. */
  phase: string;
  step?: PhaseId;
  date?: Day;
  request?: { dates: Day[]; venueIds: string[] };
  venueId?: string;
  /** The revision of the production. */
  revision: number;
}

/** `POST /workspace/drafts` */
export interface ShowDraftRequest {
  title: string;
  preset?: string;
  /** In order of preference. */
  preferredDates: Day[];
  requestedVenueIds: string[];
  /** Empty for today. */
  startDate?: Day;
  sceneId?: string;
  /** A past show whose venue and crew roles may be reused. */
  templateShow?: string;
  reuseVenue?: boolean;
  reuseCrew?: boolean;
  requestMode: 'phase-one';
  checkDuplicate?: boolean;
  confirmDuplicate?: boolean;
  requestId?: string;
}

export interface ShowPreset {
  name: string;
  roles: string[];
  /** Days from the show; a phase without one follows the standard timeline. */
  offsets: Partial<Record<PhaseId, number>>;
}

/** `GET /workspace/presets` */
export interface PresetsView {
  presets: Record<string, ShowPreset>;
  phases: { id: PhaseId; title: string }[];
}

/** `GET /workspace/guide-rules` */
export interface RulesView {
  rules: PromoterRules;
}

export type TemplateRow = [title: string, daysFromShow: number];
export type PromotionTemplates = Record<'standard' | 'short', TemplateRow[]>;

/** `GET /workspace/templates` */
export interface TemplatesView {
  templates: PromotionTemplates;
}

export interface AppliedTemplate {
  created: number;
}
