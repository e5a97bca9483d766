/** The site's outside connections, and what organizers hand on: calendars, exports, work contacts, channel links. */

export interface IntegrationConnection {
  id: string;
  name: string;
  state: string;
  direction: string;
  adapter: string;
  accountState: string;
  scope: string;
  /** The facts of the site that come from this connection, in words. */
  owner: string;
  limit: string;
  revoke: string;
  /** Never a secret. */
  accountLabel: string;
  purposeNote: string;
  lastSuccess?: string | null;
  lastAttempt?: string | null;
  failures: number | null;
  canControl: boolean;
  paused: boolean;
  docs?: string;
  version: number;
}

/** `GET /admin/integration-connections`. */
export interface ConnectionsView {
  notice: string;
  rows: IntegrationConnection[];
  ownership: { field: string; source: string }[];
  logs: { action: string; entity: string; created: string }[];
}

export interface DatedShow {
  id: string;
  title: string;
  date?: string;
}

type Named = { id: string; name: string };

/** `GET /integration-tools`. */
export interface IntegrationToolsView {
  notice: string;
  contactNotice: string;
  /** Where the member works, or has shared their contacts before. */
  contactShows: DatedShow[];
  /** Those that the member may edit. */
  shows: DatedShow[];
  fields: string[];
  calendar: { scenes: Named[]; genres: string[]; venues: Named[]; promoters: Named[] };
}

export interface SharedContacts {
  shared: boolean;
  expiresAt: string;
  workEmail: string;
  workPhone: string;
  emailAllowed: boolean;
  phoneAllowed: boolean;
  smsAllowed: boolean;
}

/** `GET /integration-tools/contact/:id`. */
export interface ContactShare {
  show: { title: string };
  notice: string;
  canShare: boolean;
  version: number;
  /** Absent before the first share. */
  entry?: SharedContacts | null;
}

/** `POST /integration-tools/contact/:id`, previewed and then confirmed. */
export interface ContactShareChange {
  intent: string;
  version: number;
  consent: boolean;
  entry: Omit<SharedContacts, 'shared'>;
}

/** `GET /integration-tools/discord/:id`. */
export interface ChannelHandoff {
  show: string;
  notice: string;
  version: number;
  /** Absent before a channel is recorded. */
  entry?: { status: string; url: string } | null;
}

/** `GET /integration-tools/public-preview`. */
export interface PublicCalendarPreview {
  total: number;
  notice: string;
  attribution: string;
  rows: { date: string; title: string; status?: string }[];
  feed: string;
  embed: string;
  code: string;
}

/** The first step of every change and export. */
export interface InteropPreview {
  effect?: string;
  consent?: string;
  /** The exact data that will be written or exported. */
  rows?: unknown[];
  entry?: object;
  url?: string;
  signature: string;
}

export interface ExportFile {
  body: string;
  type: string;
  filename: string;
}
