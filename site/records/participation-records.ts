/** Check-in codes, and the private ledger of what members planned, bought, attended and did. */

/** `POST /checkin-code`. */
export interface CheckinCode {
  qrImage: string;
  /** Seven digits, which the door may type instead of scanning. */
  code: string;
  /** In milliseconds, by the server's clock. */
  expires: number;
  /** The dialog sends it to ask whether the code was used. */
  receipt?: string;
}

/** `GET /checkin-status`, by show or by receipt. */
export interface CheckinStatus {
  verified: boolean;
  /** A re-entry, which adds no attendance. */
  alreadyCheckedIn?: boolean;
  title?: string;
  eventId?: string;
}

export type PlanType = 'saved' | 'going';
export type ContributionType =
  'performed' | 'worked' | 'volunteered' | 'vended' | 'credited_media' | 'credited_design' | 'legacy_contribution';
export type EvidenceType = 'self_reported' | 'verified_entry' | 'ticket_purchased' | 'ticket_order' | ContributionType;
export type ParticipationStatus = 'active' | 'accepted' | 'pending' | 'needs_review' | 'reversed' | 'rejected';
export type DatePrecision = 'unknown' | 'year' | 'month' | 'day';

export interface Standing {
  type: EvidenceType | PlanType;
  status: ParticipationStatus;
}

export interface ParticipationPerson {
  id: string;
  name: string;
  username: string;
}

export interface ParticipationShow {
  id: string;
  title: string;
  date: string;
  timeZone?: string | undefined;
}

/** A record as lists show it. */
export interface ParticipationRow extends Standing {
  id: string;
  unread: boolean;
  eventId?: string;
  event?: Omit<ParticipationShow, 'id'>;
  /** A project, or a show from before the catalogue. */
  projectTitle?: string;
  sourceLabel: string;
  /** The audience of a plan. */
  visibility?: string;
  /** For staff. */
  person?: ParticipationPerson;
  anonymous?: boolean;
}

/** `GET /participation/:id`. */
export interface ParticipationRecord extends ParticipationRow {
  revision: number;
  recordedAt: string;
  observedAt: string;
  datePrecision: DatePrecision;
  evidence: string;
  recorder: string;
  orderState?: string;
  relatedShowId?: string;
  latestChange?: { reason: string; before?: Standing; after?: Standing };
  corrections: { id: string; status: string; reason: string }[];
  history: { action: string; at: string; reason: string }[];
  canCorrect: boolean;
  canReview: boolean;
  /** May name the member of an admission. */
  canAssign: boolean;
}

/** `GET /participation/options`. */
export interface ParticipationOptions {
  staff: boolean;
  canImport: boolean;
  /** What a member may report besides having been there. */
  types: string[];
  events: ParticipationShow[];
  projects: { id: string; name: string }[];
  people: ParticipationPerson[];
}

/** `GET /participation` and `GET /participation/staff`. */
export interface ParticipationList {
  options: ParticipationOptions;
  canImport: boolean;
  olderHistoryRemaining: boolean;
  pendingCorrections: { id: string; title: string }[];
  admissionSummary?: { total: number; memberAdmissions: number; anonymousAdmissions: number; label: string };
  items: ParticipationRow[];
  next: number | null;
}

/** `GET /participation/review/:id`. */
export interface ParticipationCorrection {
  id: string;
  revision: number;
  status: 'pending' | 'approved' | 'rejected';
  before: Standing;
  after: Standing;
  record: { id: string; event?: { title: string }; projectTitle?: string };
  reason: string;
  evidence: string;
  result?: string;
  canReview: boolean;
}

/** `POST /participation/:id/seen`: how many changes the reader has still not looked at. */
export interface ParticipationSeen {
  unread: number;
}

/** What the mapped columns of a ticket report say of one seat. */
export interface MappedSeat {
  index: number;
  ticketId: string;
  seatId: string;
  orderState: string;
  admitted: boolean;
  scanAt: string;
  refundAt: string;
  purchasedAt: string;
}

export interface ProviderImportRow extends MappedSeat {
  externalEventId: string;
  purchaseConfirmed: boolean;
  personId: string;
  buyerId: string;
  identityEvidence: string;
}

/** `GET /participation/provider/:id`. */
export interface ProviderImport {
  id: string;
  revision: number;
  status: 'preview' | 'applied';
  report: string;
  exportedAt: string;
  result?: { purchases: number; admissions: number; needsReview: number; protected: number };
  rows: (Pick<ProviderImportRow, 'ticketId' | 'seatId' | 'orderState' | 'admitted' | 'identityEvidence'> & {
    decision: string;
    member?: { name: string; username: string };
  })[];
}
