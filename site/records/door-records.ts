/** The door station: its shows, its lookups of arrivals, and the server's verdicts. */
import type { WorkPerson } from './production-store-records.ts';
import type { Timestamp } from './show-records.ts';
import type { DrawerHandoff } from './show-tool-records.ts';

interface ShowFacts {
  id: string;
  title: string;
  date: string;
  venue: string;
  timeZone: string;
}

export interface DoorShow extends ShowFacts {
  open: boolean;
  /** Why the door is open or not. */
  reason: string;
  assigned: boolean;
}

export interface DoorShowList {
  shows: DoorShow[];
  canCorrect: boolean;
}

export interface DoorEvent extends ShowFacts {
  closeAt: string;
}

export interface OpenedDoor {
  event: DoorEvent;
  /** Proof that this member opened this show's door. */
  contextToken: string;
  canCorrect: boolean;
}

export type DrawerReceipt = Pick<DrawerHandoff, 'id' | 'state'>;

export interface DoorOverview {
  room?: string | undefined;
  capacity: number | null;
  capacitySource?: { name?: string; verified?: string } | undefined;
  drawerHref?: string | undefined;
  receipt?: DrawerReceipt | undefined;
}

export interface DoorContext extends OpenedDoor {
  actorId: string;
  overview?: DoorOverview;
}

export type DoorLookupKind = 'code' | 'member' | 'ticket' | 'guest' | 'benefit' | 'walkup';

export type AdmissionType = 'paid' | 'cash' | 'comp' | 'free' | 'voucher' | 'guest' | 'exception';

export interface DoorLookup {
  kind: DoorLookupKind;
  value: string;
  contextToken: string;
  /** New for each lookup. The choices and the admission that follow from it send the same one. */
  operationId: string;
  expectedMemberId?: string;
}

/** The fields of the admission form that are sent as they are. */
export type AdmissionTexts = {
  admission: AdmissionType;
  evidence: string;
  /** For vouchers only. */
  benefitGuests?: string;
  /** Dollars, as typed. */
  amount: string;
};

/** `POST /workspace/door/admit`. */
export interface DoorAdmission extends DoorLookup, AdmissionTexts {
  /** When the guest came in. The entry itself may reach the server later. */
  at: Timestamp;
  moneyCollected: boolean;
  verifiedIdentity: boolean;
  confirmedAdmission: boolean;
}

/** The answer to a lookup, and to an admission. */
export interface DoorVerdict {
  status: 'valid' | 'admitted' | 'already_admitted' | 'wrong_event' | 'expired' | 'needs_review';
  message: string;
  person?: WorkPerson | undefined;
  /** The name of a guest without an account. */
  label?: string | undefined;
  admittedAt?: string;
  /** Replaces `admittedAt` when the time at the door is not known. */
  recordedAt?: string;
  choices?: { id: string; name: string }[];
  entitlement?: { guests: number; access?: { guestName?: string; reservedOnSellout: boolean } | undefined } | undefined;
  /** What the server suggests. */
  admission?: AdmissionType | undefined;
}

/** Somebody who is expected, and the lookup that finds them. */
export interface RosterEntry
  extends Pick<DoorLookup, 'kind' | 'value'>,
    Pick<DoorVerdict, 'admission' | 'entitlement'> {
  label: string;
  admitted: boolean;
}

export interface DoorRoster {
  preparedAt: string;
  entries: RosterEntry[];
}
