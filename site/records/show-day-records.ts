/** A show on its day, as the control room reads and writes it. Times of day are 24-hour. */
import type { RunOfShowRow } from './run-of-show-records.ts';
import type { Day, Timestamp } from './show-records.ts';

export interface DayAccess {
  allowed: boolean;
  manager: boolean;
  door: boolean;
  /** Stays true after midnight until the night is over. */
  today: boolean;
  canProgress: boolean;
  doorReport: boolean;
}

export interface CueProgress {
  step: number;
  status: 'running' | 'done';
  startedAt: Timestamp;
  /** When it was finished. */
  at?: Timestamp | undefined;
}

/** Instants are in milliseconds, except for `startedAt`. */
export interface TimingRow {
  step: number;
  status: string;
  planned: number | null;
  end: number | null;
  startedAt?: Timestamp | undefined;
}

export interface DayTiming {
  /** The server's present instant. */
  stamp: number;
  rows: TimingRow[];
}

/** `GET /workspace/agency/show/:id/day-timing`. */
export interface DayTimingView {
  event: { date: Day };
  access: DayAccess;
  revision: number;
  timing?: DayTiming;
  schedule: RunOfShowRow[];
  scheduleProgress: CueProgress[];
  /** Changes with the rest of the day view, which must then be read again. */
  basis?: string;
}

export type NoticeAudience = 'all' | 'security' | 'care' | 'door' | 'production' | 'media' | 'vendors' | 'street';

export interface DayNoticeData {
  title: string;
  audience: NoticeAudience;
  time: string;
  status: 'open' | 'resolved';
  urgent?: boolean;
  message: string;
}

export interface DayNotice {
  id: string;
  revision: number;
  data: DayNoticeData;
}

export interface DayShift extends Record<'id' | 'name' | 'role' | 'status' | 'call' | 'out' | 'briefing', string> {
  revision: number;
  mine: boolean;
  arrivedAt?: Timestamp | undefined;
}

/** Where and how a vendor sets up. */
export interface VendorSetup
  extends Record<'spot' | 'call' | 'leave' | 'category' | 'instructions' | 'dimensions' | 'needs', string>,
    Record<'contact' | 'phone' | 'email', string> {
  tables: number;
  outlets: number;
  /** The setup is agreed. */
  confirmed: boolean;
}

export interface DayVendor extends Partial<VendorSetup> {
  id: string;
  revision: number;
  name: string;
  status: string;
  arrivedAt?: Timestamp | undefined;
  canLog: boolean;
  own: boolean;
}

export interface DayBriefing
  extends Record<'lead' | 'address' | 'accessibility' | 'age' | 'curfew', string>,
    Record<'vendorNotes' | 'staffing' | 'mediaHandoff', string> {
  curfewNextDay: boolean;
  capacity: number;
  /** A band without a page has no id. */
  lineup: { id?: string | undefined; name: string }[];
}

export interface DayGuest extends Record<'id' | 'first' | 'last' | 'band', string> {
  admitted: boolean;
}

/** `GET /workspace/agency/show/:id/day`. */
export interface ShowDayView
  extends DayTimingView,
    Record<'loadIn' | 'parking' | 'gear' | 'plots' | 'backline' | 'media' | 'packet', string> {
  event: Record<'id' | 'title' | 'date' | 'venue' | 'time' | 'lineup', string> & {
    publicEventId?: string | undefined;
    calledOff?: 'cancelled' | 'postponed' | undefined;
  };
  notices: DayNotice[];
  crew: DayShift[];
  vendors: DayVendor[];
  canManageVendors: boolean;
  briefing: DayBriefing;
  artistDocuments: Record<'artist' | 'kind' | 'name' | 'artistId', string>[];
  bandPlots: (Record<'id' | 'band' | 'arrival' | 'notes' | 'link', string> & { file: boolean })[];
  guests: DayGuest[];
}

/** `POST …/day-progress` for a crew member who has come. */
export interface Arrival {
  type: 'arrival';
  id: string;
  shiftRevision: string;
  day: Day;
  /** When it was recorded. The entry itself may reach the server later. */
  at: Timestamp;
}

export interface MemberCheckin
  extends Record<'code' | 'admission' | 'redemptionId' | 'benefitGuests' | 'evidence' | 'operationId', string> {
  type: 'member';
}

/** When the guest came in. The entry itself may reach the server later. */
interface CameIn {
  at: Timestamp;
}

export interface GuestAdmission extends CameIn {
  type: 'guest';
  guest: string;
}

/** `POST …/door`. */
export type DoorPanelAction = GuestAdmission | (MemberCheckin & CameIn);

export interface DoorAnswer {
  creditStatus?: string;
  /** The member or guest had been let in before. */
  alreadyCheckedIn?: boolean;
  already?: boolean;
}
