/** Finishing a show after it took place, and the history of it that members may read. */
import type { Day, Timestamp } from './show-records.ts';

interface Named {
  id: string;
  name: string;
}

/** Pages count from 1. */
export interface Listed<Item> {
  items: Item[];
  page: number;
  total: number;
  more: boolean;
}

export type CloseoutStatus = 'open' | 'closed';
export type FollowupStatus = 'open' | 'done';

/** `GET /workspace/closeout`. */
export interface CloseoutIndex {
  q?: string | null;
  shows: Listed<{
    id: string;
    title: string;
    date: Day;
    timeZone: string;
    status: CloseoutStatus;
  }>;
  followups: Listed<{ id: string; title: string; due: Day; status: FollowupStatus }>;
  /** Notes about the member (`own`), and appeals that they may decide. */
  coaching: Listed<{ id: string; own: boolean; state: string }>;
}

export type GroupKey = 'occurrence' | 'financial' | 'work' | 'media' | 'safety';

export interface CloseoutGroup {
  key: GroupKey;
  label: string;
  state: 'complete' | 'outstanding';
  outstanding: number;
  /** The fingerprint of the group's facts. The group counts as reviewed while its last review has the same one. */
  basis: string;
}

/** Something that is still outstanding in another record. */
export interface CloseoutNeed {
  key: string;
  group: GroupKey;
  label: string;
  /** Empty when its details are withheld from the viewer. */
  href: string;
  restricted: 'finance' | 'incident' | '';
  followup: { id: string; owner: string; due: Day; status: FollowupStatus } | null;
}

export interface CloseoutHandoff {
  /** The key of its need. */
  id: string;
  department: string;
  label: string;
  href: string;
  /** A name, or "Unassigned". */
  owner: string;
  due: string;
  status: string;
  followupHref: string;
  assignable: boolean;
}

export interface ContributionCandidate {
  key: string;
  personId: string;
  type: string;
  label: string;
  /** Only `pending` and `unreviewed` ones can be verified. */
  status: string;
}

/** Each is `null` while nothing is recorded. */
export type ShowStatistics = Record<
  'verifiedMembers' | 'recordedAdmissions' | 'reportedPaidAdmissions' | 'selfReports',
  number | null
>;

export interface CloseoutSource {
  /** Whether the show took place, in words. */
  occurrence: string;
  completed: boolean;
  cancelled: boolean;
  groups: Record<GroupKey, CloseoutGroup>;
  needs: CloseoutNeed[];
  /** Who may own a follow-up, and whether also one about money or an incident. */
  owners: (Named & { finance: boolean; incident: boolean })[];
  people: Named[];
  statistics: ShowStatistics;
  /** Only for those who see the show's finances; cents, `null` while unresolved. */
  financial?: { outstanding: number | null };
  artists: Named[];
  candidates: ContributionCandidate[];
  /** Empty while the show has no public listing. */
  event: { publicId: string };
}

/** `GET /workspace/closeout/show/:id`. */
export interface CloseoutReview {
  event: { title: string; date: Day; timeZone: string };
  status: CloseoutStatus;
  revision: number;
  /** The fingerprint of all its facts. */
  basis: string;
  handoffs: CloseoutHandoff[];
  reviews: Partial<Record<GroupKey, { basis: string }>>;
  followups: {
    id: string;
    title: string;
    status: FollowupStatus;
    owner: string;
    due: Day;
    note: string;
    revision: number;
  }[];
  /** The keys of the needs without an open follow-up. */
  uncovered: string[];
  lineupReviewed: boolean;
  actualArtistIds: string[];
  recap: string;
  summary: string;
  publication: { withdrawn: boolean } | null;
  /** The oldest first. */
  history: { action: string; at: Timestamp; byName: string; reason: string }[];
  rights: Record<'edit' | 'production' | 'lead' | 'coach' | 'publish', boolean>;
  source: CloseoutSource;
}

/** Every write of the closeout sends these checkboxes, even if its form does not have them. */
export type CloseoutTicks = Record<'lineupReviewed' | 'creditConsent' | 'confirmActual', boolean>;

/** Who played: sent with `review` to the same address. */
export interface LineupReview {
  actualArtistIds: string[];
}

/** Sent with `publish`, besides the texts of the form. */
export interface PublishedFacts {
  statistics: string[];
}

/** `GET /workspace/closeout/show/:id/recap`. */
export interface RecapDraft {
  copy: string;
}

/** `GET /workspace/closeout/followup/:id`. */
export interface CloseoutFollowup {
  title: string;
  event: { title?: string; date: Day; timeZone: string };
  status: FollowupStatus;
  note: string;
  due: Day;
  href: string;
  revision: number;
}

export interface CoachingAppeal {
  state: 'pending' | 'upheld' | 'amended' | 'withdrawn';
  reason: string;
  result: string;
}

/** `GET /workspace/closeout/coaching/:id`. */
export interface CoachingNote {
  notice: string;
  body: string;
  authorName: string;
  canEdit: boolean;
  own: boolean;
  canReview: boolean;
  revision: number;
  appeal: CoachingAppeal | null;
  history: { at: Timestamp; reason: string; body: string }[];
}

export interface CloseoutPreview {
  effect?: string;
  summary?: string;
  facts?: { title: string; date: Day; venue: string; outcome: string };
  recap?: string;
  outstanding?: { label: string; owner: string; due: Day }[];
  items?: { person: string; type: string; label: string }[];
  current?: string;
  replacement?: string;
  reason?: string;
  signature: string;
}

/* ---- The archive ---- */

export type ShowOutcome = 'completed' | 'cancelled' | 'not_verified';

export interface ArchivedShow {
  eventId: string;
  title: string;
  date: Day;
  timeZone: string;
  venue: string;
  flyer: { src: string; alt: string } | null;
  outcome: ShowOutcome;
  state: 'approved' | 'needs_review';
}

/** `GET /workspace/closeout/archive`. */
export interface ShowArchive extends Listed<ArchivedShow> {
  notice: string;
  q?: string | null;
  verifiedCompleted: number;
}

/** `GET /workspace/closeout/archive/:id`. In the state `needs_review`, only `notice` is filled here. */
export interface ShowArchiveEntry extends ArchivedShow {
  notice: string;
  venueId: string;
  lineupReviewed: boolean;
  artists: Named[];
  scheduledArtists: Named[];
  summary: string;
  recap: string;
  flyerCredit: { name: string; url: string };
  galleries: { id: string; title: string }[];
  videos: { id: string; title: string }[];
  statistics: { value: number; label: string }[];
  statisticsAt: Timestamp;
}
