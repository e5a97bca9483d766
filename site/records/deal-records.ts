/** Booking inquiries, deal memos, and the terms put to the artists of a show. */
import type { WorkPerson } from './production-store-records.ts';

/** A record of the staff desk. Its forms send `id` and `revision`, and its pages show `data`. */
export interface DeskRecord<Data> {
  id: string;
  revision: number;
  data: Data;
}

export type InquiryType = 'local band' | 'touring act' | 'agent';

export interface InquiryRequest
  extends Record<'title' | 'first' | 'last' | 'city' | 'music' | 'website' | 'routing' | 'needs', string> {
  type: InquiryType;
}

/** Sent to staff only. */
export interface InquiryReview extends Record<'staffNotes' | 'holdDate' | 'followUp', string> {
  hold?: { venueId: string; expires: string } | undefined;
  showId?: string | undefined;
}

export type InquiryStatus = 'new' | 'reviewing' | 'held' | 'hold expired' | 'declined' | 'show requested';

export interface InquiryRecord extends DeskRecord<InquiryRequest & Partial<InquiryReview> & { status: InquiryStatus }> {
  submitter?: { username: string } | undefined;
}

export interface InquiriesView {
  /** The reader reviews inquiries; other members receive only their own. */
  staff: boolean;
  admin: boolean;
  venues: { id: string; name: string }[];
  members: WorkPerson[];
  records: InquiryRecord[];
}

export interface MemoVersion extends Record<'title' | 'payee' | 'due' | 'terms', string> {
  kind: 'artist' | 'venue' | 'vendor' | 'crew';
  /** In cents. */
  amount: number | null;
  version: number;
  status: 'draft' | 'approved' | 'acknowledged';
  /** Its line of the show's budget, once it is committed. */
  costId?: string | undefined;
}

export interface DealMemo extends DeskRecord<{ current: MemoVersion; history: MemoVersion[] }> {
  /** The recipient. */
  owner: string;
  mine: boolean;
}

export interface AgreementsView {
  event: { title: string };
  manage: boolean;
  admin: boolean;
  members: WorkPerson[];
  records: DealMemo[];
}

export interface BookingTerms {
  status: 'proposed' | 'counter' | 'approved' | 'applied';
  date: string;
  minutes: number | null;
  /** The guarantee in cents; null while none is recorded. */
  amount: number | null;
  /** Reply by. */
  expires: string;
  note: string;
}

export interface LineupOffer {
  id: string;
  name: string;
  status: string;
  slot: 'primary' | 'backup';
  revision: number;
  /** Null while no terms were ever recorded. The history has the oldest first. */
  terms: { revision: number; data: { current: BookingTerms | null; history: BookingTerms[] } } | null;
}

export interface BookingTermsView {
  title: string;
  event: { id: string; date: string };
  offers: LineupOffer[];
  edit: boolean;
  admin: boolean;
  assign: boolean;
  /** How many records of each kind a replacement affects. */
  impacts: Record<'flyers' | 'promo' | 'schedules' | 'packs', number>;
  people: WorkPerson[];
}
