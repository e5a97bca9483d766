/** Reviews of reported posts, images and accounts, and what the member they concern is told. */
import type { ModerationNotice } from './account-records.ts';
import type { CaseMessage, CasePriority } from './case-records.ts';

export type TargetType = 'post' | 'media' | 'account';
export type ModerationAction = 'no_action' | 'hide' | 'restore' | 'restrict' | 'restore_account';
export type ModerationState = 'open' | 'resolved' | 'appealed';
export type Severity = 'unassessed' | 'low' | 'moderate' | 'high' | 'critical';

/** The private case that a review began with. */
export interface ModerationSource {
  id: string;
  created: string;
  messages: CaseMessage[];
  files: { id: string; name: string }[];
  notes: { body: string }[];
  context?: { photo?: { src: string } };
}

/** The target as it was when the review opened. */
export interface Snapshot {
  label: string;
  value: { data?: { body?: string; text?: string; caption?: string }; caption?: string; status?: string };
}

export interface ModerationDecision {
  action: ModerationAction;
  at: string;
  policy: string;
  message: string;
  /** For the staff alone. */
  reason: string;
  actor: string;
}

export interface Appeal {
  state: 'pending' | 'decided';
  submitted: string;
  body: string;
  resolution?: string;
}

export interface ModerationCase {
  id: string;
  state: ModerationState;
  priority: CasePriority;
  /** Empty while nobody has it. */
  owner: string;
  reviewers: { id: string; name: string }[];
  /** Any of these bars the viewer from deciding. */
  conflicts: string[];
  escalation: string;
  received?: string;
  created: string;
  version: number;
  fullAdmin: boolean;
  canDecide: boolean;
  source: ModerationSource | null;
  moderation: {
    targetType: TargetType;
    targetId: string;
    snapshot: Snapshot;
    severity: Severity;
    urgency: CasePriority;
    operatorDispute: boolean;
    notices: ModerationNotice[];
    decisions: ModerationDecision[];
    appeal: Appeal | null;
  };
}

/** A report that is not under review yet. */
export interface UnmanagedReport {
  unmanaged: true;
  id: string;
  source: ModerationSource;
  report: { targetType: string; targetId: string };
}

export interface ModerationItem {
  id: string;
  title: string;
  category: string;
  state: string;
  priority: CasePriority;
  ageDays: number;
  owner: { name: string } | null;
  nextReview: string;
  managed: boolean;
}

export interface ModerationQueue {
  notice: string;
  filters: { q: string; state: string; priority: string; owner: string };
  items: ModerationItem[];
  total: number;
  page: number;
  more: boolean;
}

export interface ModerationTargets {
  items: { id: string; label: string }[];
  more: boolean;
}

export interface ModerationPreview {
  signature: string;
  effect?: string;
  notice?: string;
  target?: { label: string };
  /** Who sees the item again. */
  audience?: string;
  work?: { count: number; notice: string; items: { href: string; title: string }[] };
  /** What the member will read. */
  message?: string;
  decision?: string;
  action?: string;
  /** The entries of an audit export. */
  count?: number;
}

/** `GET /entry/moderation/<id>`. */
export interface OwnDecision {
  target: { label: string };
  notices: ModerationNotice[];
  currentVisibility: string;
  next: string;
  appeal: Appeal | null;
  canAppeal: boolean;
  version: number;
}
