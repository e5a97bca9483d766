/** The one inbox: what a member is told, how they want to be told, and what staff see of its delivery. */

export type NotificationSurface = 'community' | 'work';
export type NotificationAction = 'read' | 'unread' | 'dismiss' | 'restore';

/** Unread alerts, in total and by area. Every action on the inbox answers them. */
export interface NotificationCounts {
  unread: number;
  work: number;
  community: number;
}

/** A show or a source that can be muted; `key` is a kind and an id joined by a colon. */
export interface MuteTarget {
  key: string;
  label: string;
}

export interface NotificationChange {
  key: string;
  label?: string;
  before?: unknown;
  after?: unknown;
}

interface NotificationFacts {
  id: string;
  read: boolean;
  type: string;
  surface: NotificationSurface;
  body: string;
  /** The show or item it is about. */
  context?: { title: string; date?: string };
  created: string;
  /** The member can no longer open the item. */
  accessEnded: boolean;
  explanation?: string;
}

/** A row of the inbox. */
export interface NotificationItem extends NotificationFacts {
  muted: boolean;
  /** False when the member has turned its alerts off. */
  enabled: boolean;
  /** `quiet` and `digest_pending` hold the alert back. */
  alertState: string;
}

/** `GET /notifications/<id>`. */
export interface NotificationDetail extends NotificationFacts {
  actor?: { name: string };
  changes: NotificationChange[];
  href: string;
  dismissed: boolean;
  muteTargets: MuteTarget[];
  /** The state of its e-mail: words joined by underscores. */
  delivery: { state: string };
}

/** `GET /notifications`. */
export interface NotificationInbox {
  unread: number;
  categories: Record<string, string>;
  items: NotificationItem[];
  /** `filtered` when the filters hide every notification. */
  empty: string;
  page: number;
  hasMore: boolean;
}

export type AlertMode = 'immediate' | 'digest' | 'off';

/** What a member chooses on the preferences page. */
export interface NotificationChoices {
  revision: number;
  categories: Record<string, { inApp: AlertMode; email: AlertMode }>;
  /** Times are "HH:MM". */
  quiet: { enabled: boolean; start: string; end: string; timeZone: string };
  digestHour: number;
  /** Urgent work e-mail may pass quiet hours. */
  urgentEmail: boolean;
  /** How much an e-mail may reveal. */
  preview: 'private' | 'public_details';
}

/** `GET /notifications/preferences`, and every `PUT` to it. */
export interface NotificationPreferences extends NotificationChoices {
  categoriesLabels: Record<string, string>;
  supportedChannels: { email: boolean };
  muted: string[];
  mutedItems?: MuteTarget[];
  securityNotice: string;
}

/** An e-mail that failed, or whose outcome nobody knows. */
export interface DeliveryIssue {
  id: string;
  /** A username. */
  recipient: string;
  category: string;
  state: string;
  attempts: number;
  reason: string;
  created: string;
}

/** `GET /notifications/staff`. */
export interface NotificationStaffView {
  emailConfigured: boolean;
  /** This installation sends only to a test sink. */
  previewOnly: boolean;
  items: DeliveryIssue[];
  hasMore: boolean;
  shows: { id: string; title: string; date: string }[];
}

export interface BroadcastPreview {
  estimate: number;
  excluded: number;
  includedBecause: string;
  channel: string;
  category: string;
  reason: string;
  body: string;
  privacy: string;
  /** Identifies the preview; sending the message repeats it. */
  revision: string;
}
