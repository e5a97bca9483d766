/** What the older, tabbed console of the Admin Desk reads and sends. */
import type { IntegrationHealth, SyncStatus } from './integration-records.ts';

export interface NamedMember {
  display_name: string;
  username: string;
}

export interface AccountRequest extends NamedMember {
  id: string;
  email: string;
  status: string;
  verified: boolean;
  reviewState?: 'changes_requested';
  introduction?: string;
  created: string;
}

export interface ProfileSubmission extends NamedMember {
  user_id: string;
  type: string;
  status: string;
  submitted: string;
  snapshot: { bio?: string } & Record<string, string | (string | { label: string; url: string })[]>;
  profile: { photoUrl?: string; portfolio?: { url: string; band: string; venue: string; credit: string }[] };
  /** The version that a decision is made on. */
  fingerprint: string;
  note?: string;
}

export type BandRole = 'member' | 'manager';

export interface BandRequest extends NamedMember {
  user_id: string;
  artist_id: string;
  bandName: string;
  role: BandRole;
  statement: string;
  positions: string[];
  /** The version that a decision is made on. */
  created: string;
}

export type AccessKind = 'artist' | 'venue';

export interface SharedPageRequest extends NamedMember {
  id: string;
  /** The version that a decision is made on. */
  created: string;
  kind: AccessKind;
  name: string;
  statement: string;
  /** Empty while the page is only proposed. */
  target_id: string;
  proposed?: { bio?: string; hometown?: string; genres?: string[]; links?: string[] };
}

export interface PageLink {
  user_id: string;
  target: string;
  display_name: string;
  role: string;
}

export interface ListedShow {
  id: string;
  title: string;
  date: string;
}

/** What `GET /admin` adds to the overview. Each list comes only to those who work on it. */
export interface ConsoleLists {
  accountRequests?: AccountRequest[];
  profileReviews?: ProfileSubmission[];
  bandRequests?: BandRequest[];
  bandMembers?: (PageLink & { bandName: string })[];
  sharedPageRequests?: SharedPageRequest[];
  venueMembers?: (PageLink & { venueName: string })[];
  members?: (NamedMember & { id: string })[];
  /** The shows whose attendance can be recorded or corrected. */
  events?: ListedShow[];
  /** A state word for each outside service. */
  integrations?: Record<string, string>;
  reports?: Record<string, number>;
  catalogSync?: SyncStatus;
  integrationHealth?: { rows: IntegrationHealth[] };
}

export type BulkAction =
  'account-review' | 'profile-review' | 'band-review' | 'shared-page-review' | 'venue-access-revoke' | 'attendance';

export type BulkItem = Record<string, string | boolean>;

/** `POST /admin/bulk`: changes of one kind, each checked by itself. */
export interface BulkChange {
  action: BulkAction;
  items: BulkItem[];
}

/** One for each item, in their order. */
export interface BulkResults {
  results: { ok: boolean; error?: string }[];
}

/** `GET /admin/attendance?userId=`. */
export interface VerifiedAttendance {
  eventIds: string[];
}

/** `POST /admin/checkin-preview`. */
export interface CheckinPreview {
  member: NamedMember & { photoUrl?: string };
  alreadyCheckedIn: boolean;
}
