/** Private conversations between one member and the staff, and the reports that begin some of them. */
import type { PhotoCredit } from './media-records.ts';

export type CaseState = 'new' | 'assigned' | 'waiting_member' | 'waiting_staff' | 'resolved' | 'closed';

export type CaseCategory =
  | 'suggestion'
  | 'complaint'
  | 'tip'
  | 'safety'
  | 'information'
  | 'attendance'
  | 'image_removal'
  | 'attribution'
  | 'report'
  | 'ambassador'
  | 'appeal'
  | 'account_deletion'
  | 'venue_review'
  | 'venue_reply'
  | 'access';

/** Which of the staff may read a case. */
export type CaseLane = 'support' | 'restricted' | 'attendance' | 'media' | 'access' | 'publication';

export type CasePriority = 'routine' | 'high' | 'urgent';

export interface CaseMessage {
  side: 'member' | 'staff';
  at: string;
  body: string;
  links?: string[];
}

/** A link to a record that a case is about. */
export interface CaseLink {
  href: string;
  label: string;
  /** The link leads to a photo. */
  image?: boolean;
}

/** `POST /reports`. */
export interface PrivateReport {
  requestId: string;
  targetType: string;
  targetId: string;
  category: string;
  reason: string;
  evidenceLinks: string[];
  /** Empty when there is no image. */
  evidenceMediaId: string;
}

export interface ReportReceipt {
  id: string;
  message: string;
  status: string;
}

export interface CaseFile {
  id: string;
  name: string;
  bytes: number;
  audience: 'member' | 'staff';
}

/** `GET <case>/files/<id>`. */
export interface CaseFileContent {
  name: string;
  mime: string;
  base64: string;
}

export interface AttendanceCorrection {
  kind: 'attendance';
  eventId: string;
  eventTitle?: string;
  original: { verified: boolean };
  proposed: { verified: boolean };
  submitted: string;
}

interface Named {
  id: string;
  name: string;
}

/** What both sides of a case are given. */
export interface PrivateCase {
  id: string;
  subject: string;
  state: CaseState;
  category: CaseCategory;
  unread: boolean;
  received: string;
  /** Who can read the thread. */
  privacy: string;
  messages: CaseMessage[];
  files: CaseFile[];
  /** It was linked to another case as a duplicate. */
  merged: boolean;
  outcome: { decision: string; at: string; text: string } | null;
  /** An `AttendanceCorrection`, or any named values. */
  correction: Record<string, unknown> | null;
  contact: string;
  routing: CaseLink[];
  related: { href: string; id: string; relation?: string }[];
  version: number;
}

/** `GET /entry/cases/<id>`. */
export interface OwnCase extends PrivateCase {
  next: string;
  submittedReference?: string;
  canReply: boolean;
}

export interface EmailReceipt {
  at: string;
  state: string;
  to: string;
  providerId?: string;
}

/** `GET /admin/cases/<id>`. */
export interface StaffCase extends PrivateCase {
  lane: CaseLane;
  priority: CasePriority;
  ageSeconds: number | null;
  owner: Named | null;
  reviewers: Named[];
  needsTriage: boolean;
  triaged: boolean;
  nextReview?: string;
  /** The moderation review that owns its decisions. */
  moderationHref?: string;
  emailConfigured: boolean;
  emails: EmailReceipt[];
  publicNotice?: string;
  publicationHref?: string;
  canCredit: boolean;
  context?: { photo: PhotoCredit & { src: string }; creditRequest?: { proposed?: PhotoCredit } };
  notes: { at: string; body: string }[];
  history: { action: string; at: string; actor: string; reason?: string; outcome?: string }[];
}

export interface CaseCard extends Pick<PrivateCase, 'id' | 'state' | 'unread' | 'subject' | 'category'> {
  ageSeconds: number | null;
  /** These three are for the staff. */
  priority?: CasePriority;
  sender?: { name: string } | null;
  owner?: { name: string } | null;
}

export interface CaseList {
  items: CaseCard[];
  total: number;
  page: number;
  more: boolean;
  unfilteredTotal: number;
}

/** `GET /entry/cases`. */
export interface OwnCaseList extends CaseList {
  notice: string;
  canCreate: boolean;
}

/** The filters of the list; those that are not set are left out. */
export type CaseFilters = Partial<Record<'q' | 'state' | 'category' | 'lane' | 'owner' | 'priority' | 'sort', string>>;

/** A report that nobody has looked at yet. The server may send only its id and category. */
export type WaitingReport = Pick<PrivateCase, 'id' | 'category'>;

/** `GET /admin/cases`. */
export interface StaffCaseList extends CaseList {
  filters: CaseFilters;
  restrictedTriageTotal: number;
  restrictedTriage: WaitingReport[];
}

export type CaseIntent =
  'reply' | 'email' | 'note' | 'assign' | 'manage' | 'resolve' | 'close' | 'merge' | 'reopen' | 'credit';

/** What a staff action would record. */
export interface CasePreview {
  signature: string;
  id: string;
  action?: string;
  decision?: string;
  channel?: string;
  effect: string;
  to?: string;
  text?: string;
  body?: string;
  outcome?: string;
  state?: CaseState;
  /** Empty for no owner. */
  owner?: string;
  targetId?: string;
  targetSubject?: string;
  current?: Record<string, unknown>;
  proposed?: Record<string, unknown>;
}

/** The answer to any write; `emailState` follows an e-mail. */
export interface CaseWritten {
  version: number;
  emailState?: string;
}
