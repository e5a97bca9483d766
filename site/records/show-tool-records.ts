/** The crew's show tools: the coverage of upcoming shows, the call sheet, and the door's cash drawer. */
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
  /** Hidden from the incoming worker until they have sent their own count. */
  sent?: number | undefined;
  received?: number | undefined;
  difference?: number | undefined;
  note: string;
  receiverNote: string;
  resolution: string;
  canAcknowledge: boolean;
}

/** `POST /workspace/show-tools/door-drawer/<show>`: sends a count, confirms one, or resolves a difference. */
export interface DrawerAction {
  action: string | undefined;
  /** The id of the receipt; absent for a new one. */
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
