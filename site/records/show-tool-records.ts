/** The crew's show tools: the coverage of the coming shows, the call sheet, and the door's cash drawer. */
import type { CrewCall } from './crew-call-records.ts';
import type { Day, Timestamp } from './show-records.ts';

/** `GET /workspace/show-tools/call-sheet`. */
export interface CallSheet {
  fetchedAt: Timestamp;
  items: CrewCall[];
}

export interface CoverageGap {
  title: string;
  date: Day;
  call: string;
  role: string;
  state: string;
  candidates: { name: string; status: string }[];
  href: string;
  accessHref?: string | undefined;
}

/** `GET /workspace/show-tools/coverage`. */
export interface NearCoverage {
  items: CoverageGap[];
}

/** One receipt. Amounts are cents. */
export interface DrawerHandoff {
  id: string;
  revision: number;
  state: 'awaiting' | 'acknowledged' | 'discrepancy' | 'resolved';
  from: string;
  to: string;
  /** Withheld from the incoming worker until their own count is in. */
  sent?: number | undefined;
  received?: number | undefined;
  difference?: number | undefined;
  note: string;
  receiverNote: string;
  resolution: string;
  canAcknowledge: boolean;
}

/** `POST /workspace/show-tools/door-drawer/<show>`: a count that is sent, one that confirms it, or how they are squared. */
export interface DrawerAction {
  action: string | undefined;
  /** That of the receipt; none for a new one. */
  id?: string;
  revision: number;
  requestId: string;
  receiver?: string;
  /** Dollars, as typed. */
  amount?: string;
  note?: string;
}

/** `GET /workspace/show-tools/door-drawer/<show>`. */
export interface DoorDrawer {
  event: {
    title: string;
    date: Day;
    room: string;
    capacity: number;
    capacitySource?: { name?: string; verified?: Day };
  };
  members: { id: string; name: string; available: boolean }[];
  canSend: boolean;
  manage: boolean;
  items: DrawerHandoff[];
}
