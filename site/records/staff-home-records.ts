/** The home of the staff desk, with the crew's records there: the pilot, handoffs and gear. */
import type { DeskRecord } from './deal-records.ts';
import type { WorkPerson } from './production-store-records.ts';

export type ShowTool =
  'pilot' | 'readiness' | 'crew' | 'briefs' | 'handoffs' | 'agreement' | 'gear' | 'backup' | 'photo' | 'vendor';

export interface AssignedShow extends Record<ShowTool | 'manage', boolean> {
  id: string;
  title: string;
  date: string;
  /** The handoffs that wait for the member. */
  next: { title: string; due: string }[];
}

export type HomeRight = 'content' | 'plans' | 'canManage' | 'cases' | 'admin';

export interface StaffHomeView
  extends Record<HomeRight | 'canAssign' | 'vendorDesk' | 'vendorDeskTab' | 'reference', boolean> {
  shows: AssignedShow[];
}

/* ---- The crew pilot ---- */

export interface Walkthrough {
  minutes: number;
  friction: string;
}

export interface PilotRow {
  key: string;
  title: string;
  memberId: string;
  person?: { username: string } | undefined;
  /** The role is set up. */
  ready: boolean;
  /** What to walk through. */
  check: string;
  completed?: Walkthrough | undefined;
  /** The band's partner offer. */
  assignment?: string | undefined;
}

export interface FrictionData {
  category: string;
  status: 'open' | 'fix scheduled' | 'resolved';
  detail: string;
  note: string;
  taskId?: string | undefined;
  verified?: { note: string } | undefined;
}

export interface PilotView extends Record<'manage' | 'admin' | 'canAssign' | 'room' | 'canPrintGuests', boolean> {
  event: { title: string } & Partial<Record<'date' | 'venue' | 'time', string>>;
  revision: number;
  rows: PilotRow[];
  checklist: { label: string; done: boolean; href?: string | undefined }[];
  source?: string | undefined;
  /** The guest list's cutoff, once the show's start is known. */
  deadline?: { label: string } | null;
  /** A separate show that serves as a door drill. */
  drillId?: string | undefined;
  members: WorkPerson[];
  /** `owner` is who reported the problem, until the fix is assigned to somebody. */
  friction: (DeskRecord<FrictionData> & { owner: string })[];
  canTriage: boolean;
  triageMembers: WorkPerson[];
}

/* ---- Handoffs ---- */

/** `from` delivers, `owner` receives. */
export type HandoffFields = Record<'title' | 'from' | 'owner' | 'due' | 'note', string>;

export interface HandoffData extends Omit<HandoffFields, 'owner'> {
  deliveredNote: string;
  status: 'waiting' | 'ready' | 'acknowledged' | 'cancelled';
}

export interface HandoffRecord extends DeskRecord<HandoffData>, Record<'fromMe' | 'toMe' | 'late', boolean> {
  owner: string;
  fromName: string;
  toName: string;
}

export interface HandoffsView {
  event: { title: string };
  manage: boolean;
  members: WorkPerson[];
  records: HandoffRecord[];
}

export type HandoffBatchAnswer = { sent: { id: string }[] } | { proof: string; rows: HandoffFields[] };

/* ---- Gear ---- */

export type StockStatus = 'Available' | 'In Use' | 'Needs Repair' | 'Out for Repair' | 'Retired';

type GearText = 'name' | 'tag' | 'location' | 'category' | 'model' | 'owner' | 'maintenance' | 'condition' | 'notes';

export interface GearData extends Record<GearText, string> {
  amount: number | null;
  stockStatus?: StockStatus;
  /** On older records `false` means retired. */
  active?: boolean;
}

export interface GearLoan
  extends Record<'pickDate' | 'pickTime' | 'backDate' | 'backTime' | 'note' | 'returnNote', string> {
  status: 'reserved' | 'out' | 'returned' | 'cancelled';
}

export interface GearReservation
  extends DeskRecord<GearLoan>,
    Record<'event_id' | 'event' | 'item' | 'location', string> {
  mine: boolean;
  canManage: boolean;
}

export interface GearRoomView {
  reservations: GearReservation[];
  canView: boolean;
  mayEdit: boolean;
  items: DeskRecord<GearData>[];
  shows: { id: string; date: string; title: string }[];
}

export interface ShowGearView extends Pick<GearRoomView, 'reservations' | 'items'> {
  event: { title: string; date: string };
  manage: boolean;
  members: WorkPerson[];
}
