/** Ambassador offers: guest-list access to one show, for advocacy that is agreed beforehand. */
import type { ReservationState } from './benefit-records.ts';
import type { WorkPerson } from './production-store-records.ts';
import type { Day, Timestamp } from './show-records.ts';

export type AmbassadorPerson = Pick<WorkPerson, 'name' | 'username'>;
export type AmbassadorView = 'offers' | 'access' | 'deliverables' | 'history' | 'review';

export interface AmbassadorAccess {
  state: ReservationState;
  /** Shown instead of the state's usual sentence. */
  reason?: string;
  guests: number;
  guestName?: string;
  guestNameRequired: boolean;
  /** The reservation's page, for whoever may open it. */
  href: string;
}

export interface AmbassadorSubmission {
  status: 'draft' | 'submitted' | 'changes_requested' | 'accepted';
  notes: string;
  links: string[];
  files: { id: string; name: string; href: string }[];
  /** Present after the first review, with who wrote it and when. */
  response?: string;
  reviewer?: AmbassadorPerson | null;
  reviewedAt?: Timestamp;
}

export interface AmbassadorApplication {
  id: string;
  state: 'requested' | 'approved' | 'accepted' | 'denied' | 'cancelled';
  stateReason: string;
  own: boolean;
  person: AmbassadorPerson | null;
  revision: number;
  guests: number;
  /** Present after the acceptance. */
  visibilityChoice?: 'private_work' | 'public_identity';
  /** For public advocacy only. */
  identity?: string;
  access: AmbassadorAccess | null;
  submission: AmbassadorSubmission | null;
  credit: { status: string; href: string } | null;
  history: { action: string; at: Timestamp }[];
}

/** An offer in a list. */
export interface AmbassadorEntry {
  id: string;
  title: string;
  state: string;
  invitation: boolean;
  expired: boolean;
  /** Absent once the show is no longer there. */
  event?: { id: string; title: string; date: Day; timeZone?: string | undefined } | undefined;
  benefit: {
    name: string;
    value: string;
    plusOne: boolean;
    plusOneRules: string;
    guestNameRequired: boolean;
    capacity: number;
    allocationRemaining: number;
  };
  compensation: 'benefit' | 'unpaid' | 'paid';
  /** Flat, in cents; for paid advocacy. */
  payout?: number;
  compensationTerms: string;
  deadline: Timestamp;
  reviewer: AmbassadorPerson | null;
  contact: AmbassadorPerson | null;
  revision: number;
  application: AmbassadorApplication | null;
  /** For those who manage it. */
  applications?: AmbassadorApplication[] | null;
}

/** `GET /workspace/ambassador/offer/<id>`. */
export interface AmbassadorOffer extends AmbassadorEntry {
  eventId: string;
  approvedDetails: string;
  detailsApprovedAt: Timestamp;
  detailsChanged: boolean;
  expectations: string;
  arrival: string;
  assets: { name: string; url: string }[];
  referral: { url: string; notice: string } | null;
  publicAdvocacy: boolean;
  canRequest: boolean;
  manage: boolean;
}

/** `GET /workspace/ambassador`. */
export interface AmbassadorList {
  view: AmbassadorView;
  q: string;
  /** The id of the show that the address names. */
  show?: string;
  page: number;
  total: number;
  hasMore: boolean;
  items: AmbassadorEntry[];
  canManage: boolean;
}

export interface ShowFacts {
  title?: string;
  date?: string;
  venue?: string;
  description?: string;
}

/** `GET /workspace/ambassador/options`. */
export interface AmbassadorOptions {
  shows: { id: string; title: string; date: Day; publicEventId: string; facts?: ShowFacts }[];
  rewards: { id: string; name: string; allocation: number; eventIds: string[] }[];
  people: WorkPerson[];
  canManage: boolean;
  manage?: boolean;
}

export interface AmbassadorFile {
  name: string;
  mime: string;
  base64: string;
}
