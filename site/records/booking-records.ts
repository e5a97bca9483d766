/** The booking workspace: holds, exact offers, the confirmed lineup and the advance. Amounts are whole cents. */
import type { AdvanceRequest, DocumentKind } from './band-records.ts';
import type { HoldStatus } from './operations-records.ts';
import type { Day, Timestamp } from './show-records.ts';

export interface BookingPaging {
  page: number;
  more: boolean;
}

export interface ListedShow {
  id: string;
  title: string;
  date: Day;
  venue: string;
}

export interface BookingShow extends Omit<ListedShow, 'id'> {
  timeZone: string;
  showTime?: string | undefined;
  time?: string | undefined;
  doorsTime?: string | undefined;
  published: boolean;
}

/** `GET /workspace/booking`. */
export interface BookingIndex {
  q: string;
  shows: BookingPaging & { items: ListedShow[] };
}

/** `GET /workspace/booking/artist/:artist`. */
export interface ArtistBookings {
  artist: { id: string; name: string };
  q: string;
  offers: { id: string; status: string; slot: string; event: Omit<ListedShow, 'venue'> }[];
  offerPaging: BookingPaging;
  shows: ListedShow[];
  showPaging: BookingPaging;
}

/* ---- Holds ---- */

export interface BookingVenue {
  id: string;
  name: string;
  /** If the venue has several rooms. */
  room?: string | undefined;
}

export interface VenueHold extends Record<'contactName' | 'contactMethod' | 'proof' | 'note', string> {
  id: string;
  revision: number;
  venueId: string;
  venue: string;
  room?: string | undefined;
  date: Day;
  status: HoldStatus;
  displayStatus: string;
  expires: Day;
  queuePosition: number | null;
  /** The request that this one repeats, and the later one that repeats this. */
  priorRequestId?: string | undefined;
  followup?: string | undefined;
  conflict: boolean;
  ownerLabel: string;
  editable: boolean;
  reask: boolean;
}

export type BookingWindow = Record<'date' | 'venueId' | 'start' | 'end', string>;

export interface ComparedWindow extends Record<'venue' | 'date' | 'call' | 'out' | 'timeZone', string> {
  room?: string | undefined;
  conflict: boolean;
  roles: { role: string; state: string; travel: boolean; href: string; booked: boolean }[];
}

/** `POST /workspace/booking/show/:id/compare`. */
export interface WindowComparison {
  windows: ComparedWindow[];
}

/* ---- Offers ---- */

export type PayBasis = 'flat' | 'split' | 'flat_plus_split' | 'unpaid' | 'to_be_agreed';

/** A missing amount is not agreed, which is not the same as unpaid. */
export interface PayTerms extends Record<'guarantee' | 'percent' | 'expensesCap' | 'deposit', number | null> {
  basis: PayBasis | '';
  splitBasis: string;
  expenses: string;
  depositDue: Day;
  paymentDue: Day;
}

export interface OfferTerms extends PayTerms, Record<'contactName' | 'contactMethod' | 'notes' | 'timeZone', string> {
  setMinutes: number | null;
  /** In the show's zone. */
  responseDate: Day;
  responseTime: string;
}

export interface OfferVersion {
  id: string;
  number: number;
  /** `desk_offer` was recorded on the operations desk. */
  direction: 'production_offer' | 'production_amendment' | 'desk_offer' | 'artist_counter';
  sentAt?: Timestamp | undefined;
  at: Timestamp;
  terms: OfferTerms;
}

export interface OfferListRow {
  id: string;
  name: string;
  status: string;
  slot: string;
  amendment: boolean;
  versionNumber?: number | undefined;
  termsBasis: string;
  /** In words, with its zone. */
  deadline: string;
  publicState: string;
  warning: string;
  /** On the bill without an offer, or the artist is not on the roster. */
  legacy: boolean;
}

export interface ArtistOffer extends Pick<OfferListRow, 'id' | 'name' | 'status' | 'slot' | 'publicState' | 'warning'> {
  revision: number;
  pendingVersionId?: string | undefined;
  acceptedVersionId?: string | undefined;
  draft?: { terms: OfferTerms; approval?: { at: Timestamp } | undefined } | undefined;
  versions: OfferVersion[];
  rights: Record<'production' | 'admin' | 'respond', boolean>;
  questions: { note: string; at: Timestamp }[];
  response?: { state: string; note: string } | undefined;
}

/** `GET /workspace/booking/show/:id/offer/:offer`. */
export interface OfferView {
  event: BookingShow;
  offer: ArtistOffer;
}

/* ---- The advance ---- */

export interface ScheduleRow {
  dayOffset: number;
  time: string;
  end: string;
  activity: string;
  durationMinutes: number | null;
  owner?: string;
  notes?: string;
}

export type AdvanceSection =
  'parking' | 'backline' | 'inputList' | 'stagePlot' | 'merch' | 'hospitality' | 'venueRules' | 'wifi' | 'curfew';

export interface AdvancePacket extends Record<'reportTo' | 'loadInNote' | 'travelNotes', string> {
  advance: Partial<Record<AdvanceSection, string>>;
  resources: { label: string; url: string }[];
  /** Empty when it does not expire. */
  expiresAt: Timestamp;
  withdrawn: boolean;
}

export interface PacketContent {
  packet: AdvancePacket | null;
  schedule: ScheduleRow[];
}

export interface PacketLink {
  id: string;
  revision: number;
  created: Timestamp;
  expiresAt: Timestamp;
  revoked: boolean;
  includeWifi: boolean;
}

/** `GET /workspace/booking/show/:id/advance/:artist`, and `/workspace/booking/artist/:artist/show/:id`. */
export interface AdvanceView extends PacketContent {
  event: BookingShow;
  artist: { name: string };
  production: boolean;
  rights?: { edit: boolean };
  suggestions: Record<string, unknown>;
  requests: AdvanceRequest[];
  change?: { latestHref: string; seen: boolean } | undefined;
  task?: { href: string; label: string; due?: Day | undefined } | undefined;
  stale: boolean;
  expired: boolean;
  /** The packet's version; 0 before the first. */
  revision: number;
  projectRevision: number;
  signature: string;
  acknowledged: boolean;
  documents: { href: string; name: string; kind: string }[];
  shares: PacketLink[];
}

/** The first step of a decision about an offer, or of sharing a packet. */
export interface BookingPreview {
  effect?: string;
  warning?: string;
  terms?: OfferTerms | undefined;
  content?: PacketContent;
  warnings?: string[] | null;
  signature: string;
}

/** The second step. A link is sent only once: a repeated request gets `alreadyCreated`. */
export interface BookingConfirmed {
  oneTimeUrl?: boolean;
  url?: string;
  expiresAt?: Timestamp;
  alreadyCreated?: boolean;
  message?: string;
}

export interface PacketCopy {
  html?: string;
  filename?: string;
}

/* ---- The board ---- */

export type Locality = 'local' | 'touring' | 'not_recorded';

export interface LineupEntry {
  id: string;
  name: string;
  status?: string;
  publicState?: string;
  locality?: Locality;
}

export interface AdvanceReadiness {
  id: string;
  name: string;
  shared: boolean;
  expired: boolean;
  requests: Pick<AdvanceRequest, 'status'>[];
}

/** `GET /workspace/booking/show/:id`. */
export interface BookingBoard {
  event: BookingShow;
  rights: { edit: boolean; canReserve: boolean };
  revision: number;
  q: string;
  holds: VenueHold[];
  venues: BookingVenue[];
  offers: BookingPaging & { items: OfferListRow[] };
  confirmed: LineupEntry[];
  lineupOrder?: LineupEntry[];
  schedule: { entries: ScheduleRow[]; conflicts: string[]; gaps: string[] };
  advance: AdvanceReadiness[];
}

/** `GET /artist-advances/show/:id`. */
export interface ShowAdvanceView {
  artists: { id: string; name: string }[];
  canRequest: boolean;
  requests: AdvanceRequest[];
  documents: { artistId: string; artist: string; kind: DocumentKind; name: string }[];
  performance: { canVerify: boolean; revision: number; artists: { id: string; name: string; performed: boolean }[] };
}
