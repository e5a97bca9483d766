/** What was sent to a member from the desks of shows, as their offers inbox reads it. */
import type {
  AgencyRecord,
  ApprovedAsset,
  BandIntake,
  PartnerData,
  ShiftData,
  ShowChangeNotice,
} from './operations-records.ts';
import type { ScheduleCheck, ShiftSwap } from './shift-records.ts';
import type { Day } from './show-records.ts';

/** The fields of all kinds of items. Each item has only those of its kind. */
export interface InboxData
  extends Partial<Omit<ShiftData & Omit<PartnerData, 'status'>, 'status'>>,
    Partial<Record<'copy' | 'channel' | 'ticketUrl' | 'note' | 'evidence', string>> {
  status: string;
  /** The copy is approved for the show as it is now. */
  approvalCurrent?: boolean;
  assets?: ApprovedAsset[];
  /** A volunteer brief, which is answered on the shift's own page. */
  preparation?: object | undefined;
  vendorApplicationId?: string;
}

export interface InboxItem extends AgencyRecord<InboxData> {
  eventId: string;
  event: { title: string; date: Day; venue: string; timeZone: string; leadName?: string };
  schedule?: ScheduleCheck | undefined;
  reconfirmation?: { canConfirm: boolean; reconfirmRevision: number } | undefined;
  directPay?: boolean;
  canFeedback?: boolean;
  /** The name of the member's private file. */
  attachment?: string | undefined;
  intake?: BandIntake | undefined;
}

export interface OpenCrewRole extends Record<'id' | 'role' | 'title' | 'date' | 'call' | 'out', string> {
  interested: boolean;
}

/** `GET /workspace/agency/inbox`, and `GET /workspace/agency/assignment/:id` with its one item. */
export interface OffersInboxView {
  items: InboxItem[];
  changes: ShowChangeNotice[];
  unavailable: { data: { date: Day } }[];
  swaps: ShiftSwap[];
  openRoles: OpenCrewRole[];
}
