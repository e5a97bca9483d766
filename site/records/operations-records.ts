/** The operational records of a show, for its operations desk and the offers inbox. Amounts are whole cents. */
import type { PayoutTerms } from './payout-records.ts';
import type { AssignablePerson, ShowRights } from './production-store-records.ts';
import type { RosterArtist, RosterGap } from './roster-records.ts';
import type { Schedule } from './run-of-show-records.ts';
import type { ShiftStatus } from './shift-records.ts';
import type { Day, Timestamp } from './show-records.ts';

export interface NamedFile {
  name: string;
}

export interface AgencyRecord<Data> {
  id: string;
  revision: number;
  kind: string;
  /** The member it is addressed to; empty for nobody. */
  owner?: string;
  data: Data;
  /** Computed for display, like `expired`. */
  displayStatus?: string;
  /** A written confirmation that was attached. */
  confirmation?: NamedFile | undefined;
}

/** The answer to a form of the desk. */
export interface AgencySaved {
  id?: string;
  /** How many artists a batch added, and to which show. */
  added?: number;
  event?: string;
  /** The review of an uploaded flyer. */
  taskId?: string;
}

/** A file itself, or the address of one that is kept outside. */
export type AgencyFile = { base64: string; mime: string; name: string } | { url: string };

/* ---- Booking ---- */

export type HoldStatus = 'requested' | 'held' | 'confirmed' | 'released';

export interface HoldData {
  venueId: string;
  venue: string;
  date: Day;
  expires: Day;
  status: HoldStatus;
  proof: string;
  note: string;
}

export type OfferStatus = 'candidate' | 'contacted' | 'offered' | 'confirmed' | 'declined' | 'withdrawn';

export interface OfferData {
  /** Absent for an artist outside the roster. */
  artistId?: string | undefined;
  name: string;
  slot: 'primary' | 'backup';
  status: OfferStatus;
  expires: Day;
  followUp: Day;
  /** Only for those who see the show's finances. */
  guarantee?: number | undefined;
  proof: string;
  conflictChecked: boolean;
  note: string;
}

export interface BookingGap extends RosterGap {
  status: 'pending' | 'approved' | 'declined';
  /** Identifies the two dates that a decision is about. */
  basis: string;
  revision: number;
}

export interface OfferRecord extends AgencyRecord<OfferData> {
  rosterId?: string | undefined;
  gap?: BookingGap | undefined;
}

export type AnnouncementStatus = 'review_requested' | 'approved' | 'changes_requested';

export interface BookingStatus {
  stage: string;
  checklist: { label: string; done: boolean }[];
  /** `current` while the booking is as it was when this was recorded. */
  announcement?: AgencyRecord<{ status: AnnouncementStatus; note: string; current: boolean }> | undefined;
  ticketHandoff: string;
}

/* ---- Money ---- */

export type CostStatus = 'estimate' | 'approval_requested' | 'committed' | 'paid' | 'void';

export interface CostData {
  payee: string;
  category: string;
  paymentPurpose: 'direct' | 'reimbursement';
  due: Day;
  basis: 'fixed' | 'split';
  amount: number | null;
  percent: number | null;
  status: CostStatus;
  paidOn: Day;
  reference: string;
  note: string;
}

export interface CostRecord extends AgencyRecord<CostData> {
  receipt?: NamedFile | undefined;
}

export interface BudgetData {
  cap: number | null;
  ticketNet: number | null;
  expected: number | null;
  note: string;
}

export interface ShowLedger {
  budget?: AgencyRecord<BudgetData> | undefined;
  lines: CostRecord[];
  /** The amount of each line, where it is known. A line that is paid in part has one entry for each part. */
  payables: { id: string; status: CostStatus; amount: number }[];
  projectedCost: number;
  breakEven: number | null;
  netAfterCommitments: number | null;
}

export interface SalesData extends Record<'presale' | 'door' | 'other' | 'refunds' | 'fees', number> {
  paidAttendance: number;
  source: string;
}

export interface AuditData extends Record<'gallery' | 'summary' | 'feedback' | 'followUp', string> {
  status: 'open' | 'closed';
  media: 'waiting' | 'verified' | 'none';
  credits: 'waiting' | 'verified' | 'none';
}

export interface OutcomeData {
  campaignId: string;
  clicks: number;
  purchases: number;
  source: string;
  note: string;
}

export interface FollowupData {
  title: string;
  owner: string;
  due: Day;
  status: 'open' | 'done';
  note: string;
}

export interface PilotData extends Record<'setupMinutes' | 'followups' | 'reentries' | 'late', number> {
  lesson: string;
  targetPreset: 'normal' | 'night' | 'day';
  applied: boolean;
}

export interface CloseoutException {
  label: string;
  /** A tab of the desk. */
  section: string;
  taskId?: string;
  /** A member's id, "Show lead" or "Administrator". */
  owner: string;
}

export interface CloseoutActions {
  variance: Record<
    'plannedAttendance' | 'actualAttendance' | 'projectedRevenue' | 'actualNet' | 'budgetCap' | 'paid',
    number | null
  >;
  open: CloseoutException[];
  followups: AgencyRecord<FollowupData>[];
  pilot?: AgencyRecord<PilotData> | undefined;
}

export interface DeskCloseout {
  verifiedAttendance: number | null;
  sales?: AgencyRecord<SalesData> | undefined;
  net: number | null;
  remaining: number | null;
  blockers: string[];
  coverage: { id: string; title: string; status: string }[];
  feedback: { role: string; body: string }[];
  item?: AgencyRecord<AuditData> | undefined;
  outcomes: AgencyRecord<OutcomeData>[];
  actions: CloseoutActions;
}

/* ---- Flyers, promotion and partners ---- */

export interface ArtworkRecord extends AgencyRecord<{ format: string; direction: string; taskId: string }> {
  progress: string;
  /** The show changed after the brief was written. */
  stale: boolean;
  ready: boolean;
}

export interface ApprovedAsset {
  id: string;
  format: string;
}

export interface CampaignData
  extends Record<'title' | 'channel' | 'metricTag' | 'copy' | 'proof' | 'evidence', string> {
  due: Day;
  status: 'draft' | 'needs_review' | 'approved' | 'published' | 'cancelled';
  approval?: { current: boolean } | undefined;
}

export type PartnerType = 'band' | 'venue' | 'vendor' | 'flyer_artist' | 'photographer';

export type PartnerStatus = 'offered' | 'accepted' | 'declined' | 'confirmed' | 'cancelled' | 'expired';

export interface PartnerMessage {
  by: 'staff' | 'partner';
  message: string;
}

export interface PartnerData extends PayoutTerms {
  type: PartnerType;
  title: string;
  /** The confirmed band whose production details the recipient sends. */
  band: string;
  status: PartnerStatus;
  expires: Day;
  due: Day;
  brief: string;
  /** From here on: what the recipient returned. */
  answer: string;
  delivery: string;
  arrival: string;
  technical: string;
  stagePlot: string;
  questions: PartnerMessage[];
  attachmentId?: string | undefined;
  stagePlotFile?: boolean;
}

/** What a band sends through its offer. */
export interface BandIntake {
  band: string;
  limit: number;
  guests: { first: string; last: string }[];
  /** The label is empty until the start is confirmed. */
  deadline: { label?: string; status: string };
}

/* ---- Crew ---- */

export interface ShiftData extends PayoutTerms {
  role: string;
  status: ShiftStatus;
  /** The first backup, and then all of them in order; absent where there is none. */
  backup?: string;
  backups?: string[];
  date: Day;
  call: string;
  out: string;
  briefing: string;
  terms?: string;
  /** What was recorded of its confirmation. */
  proof?: string;
  reason?: string;
  openToCrew: boolean;
  arrivedAt?: string;
  stateHistory: { to: string; at: Timestamp }[];
}

/** `GET /workspace/staff/show/:id/coverage?id=<shift>`. */
export interface CrewShortlist {
  members: {
    id: string;
    name: string;
    username: string;
    roleExperience: number;
    venueExperience: number;
  }[];
}

/* ---- Changes ---- */

export type ShowFacts = Record<
  'date' | 'time' | 'doorsTime' | 'venue' | 'venueId' | 'lineup' | 'age' | 'ticketUrl',
  string
>;

/** When and where a show is. */
export type ShowPlan = Pick<ShowFacts, 'date' | 'doorsTime' | 'time' | 'venue'>;

export interface MovedItem {
  title: string;
  old: string;
  proposed: string;
}

/** Everything that a change would touch. */
export interface ChangeImpact {
  old: ShowFacts;
  next: ShowFacts;
  cutoff: { label: string };
  counts: { label: string; count: number; section: string }[];
  set?: { entry: { activity: string; time: string }; start: string } | undefined;
  scheduleWarnings: string[];
  phaseDeadlines: (MovedItem & { preserved: boolean })[];
  /** A `relative` one follows the show's date by itself. */
  deadlines: (MovedItem & { id: string; relative: boolean })[];
  shifts: (MovedItem & { id: string; relative: boolean; reconfirm: boolean })[];
}

/** `POST /workspace/agency/show/:id/change-preview`. */
export interface ShowChangePreview
  extends Pick<ChangeImpact, 'cutoff' | 'set' | 'scheduleWarnings' | 'phaseDeadlines'> {
  /** Sent back with the change that it was given for. */
  reviewRevision: string;
  old: ShowPlan;
  next: ShowPlan;
  counts: { label: string; count: number }[];
  deadlines: MovedItem[];
  shifts: MovedItem[];
  impactedCalls: { role: string; call: string; person: string }[];
  touring: string[];
  affected: { kind: string; title: string }[];
}

export interface ChangeData extends ChangeImpact {
  status: 'proposed' | 'applied' | 'declined';
  reason: string;
  decision: string;
  recipients: string[];
  work: { id: string; label: string }[];
}

export interface ShowChangeProposal extends AgencyRecord<ChangeData> {
  /** How many recipients have acknowledged it. */
  acks: number;
  /** The names of the recipients who have not. */
  outstanding: string[];
  canRemind: boolean;
}

/** An applied change as one of the people it reached reads it. */
export interface ShowChangeNotice {
  id: string;
  title: string;
  superseded: boolean;
  latestHref?: string | undefined;
  seen: boolean;
  before: ShowPlan & Pick<ShowFacts, 'lineup'>;
  after: ShowPlan & Pick<ShowFacts, 'lineup'>;
  set?: { activity: string; previous: string; time: string } | undefined;
  delivery: { inApp: string; email?: string | undefined };
}

/* ---- Publishing ---- */

export type PackFacts = Record<
  'title' | 'date' | 'time' | 'venue' | 'lineup' | 'age' | 'ticketUrl' | 'description',
  string
>;

export interface PackProof {
  channel: string;
  at: Timestamp;
  url: string;
  note: string;
  verified: boolean;
  verification: string;
}

export interface PackData {
  version: number;
  status: 'draft' | 'approved';
  snapshot: PackFacts;
  /** By channel. */
  copy: Record<string, string>;
  credits: string;
  tracking: string;
  assets: ApprovedAsset[];
  proofs: PackProof[];
}

export interface PreflightRow {
  key: string;
  label: string;
  before: string;
  after: string;
  changed: boolean;
}

export interface Preflight {
  listing?: { flyer?: { src: string } | undefined } | undefined;
  rows: PreflightRow[];
  /** When the ticket seller's data last changed. */
  observedAt?: Timestamp | undefined;
  upstream: PreflightRow[];
  channels: { channel: string; status: string; proof?: { verified: boolean } | undefined }[];
}

export interface ReleasePack extends AgencyRecord<PackData> {
  current: boolean;
  preflight?: Preflight | undefined;
}

/* ---- The desk ---- */

export interface OperationsShow {
  id: string;
  title: string;
  date: Day;
  venue: string;
  published: boolean;
  ticketUrl: string;
  timeZone: string;
  leadName: string;
  /** Names with " / " between them. */
  lineup: string;
  time: string;
  publicEventId?: string | undefined;
}

/** `GET /workspace/agency/show/:id`. */
export interface ShowOperationsView {
  event: OperationsShow;
  rights: Pick<ShowRights, 'admin' | 'edit' | 'financial' | 'assign' | 'review'>;
  /** Whom the desk names, and may pick for its records. */
  members: AssignablePerson[];
  shifts: AgencyRecord<ShiftData>[];
  callTimes: Record<string, string>;
  interest: { shiftId: string; owner: string }[];
  schedule: Pick<Schedule, 'entries' | 'shifts'>;
  presetRoles: string[];

  revision: number;
  today: Day;
  venues: { id: string; name: string }[];
  leadName: string;

  booking: BookingStatus;
  holds: AgencyRecord<HoldData>[];
  offers: OfferRecord[];
  artists: RosterArtist[];
  showGenres: string[];
  rosterGenres: string[];
  rosterAccess: boolean;
  reviewGap: boolean;

  ledger?: ShowLedger;
  closeout?: DeskCloseout;

  promo: { artwork: ArtworkRecord[] };
  campaign: AgencyRecord<CampaignData>[];
  partners: AgencyRecord<PartnerData>[];
  confirmedBands: string[];

  changes: ShowChangeProposal[];
  releaseSchedule: { due: Day; channel: string; title: string; status: string; proof: string }[];
  publishing: ReleasePack[];
}
