/** A show's door report: the reconciled figures of the night, and what they come to. Money is in cents. */
import type { WorkPerson } from './production-store-records.ts';

export type StaffPosition = 'door' | 'sound' | 'show_lead';
export type DoorCost = 'hospitality' | 'soundRental' | 'drumRental' | 'guarantee';
/** How a ticket was paid, when not in cash. */
export type TicketKind = 'card' | 'onlineGA' | 'onlineDOS' | 'venmo' | 'cashapp' | 'zelle';
export type MerchPayment = 'venmo' | 'cashapp' | 'zelle' | 'cash' | 'card';
export type DoorAmount = 'doorRate' | 'presaleRate' | 'drawer' | 'till' | 'tips';

export interface TimeWindow {
  start: string;
  end: string;
  cash: number;
  online: number;
  tickets: number;
  notes: string;
}

export interface PaidShift {
  role: StaffPosition;
  /** Empty for somebody who was saved by name only. */
  memberId: string;
  name: string;
  call: string;
  in: string;
  out: string;
  notes: string;
}

export interface MerchItem extends Record<MerchPayment, number> {
  name: string;
  price: number;
}

export interface DoorReportData extends Record<TicketKind | DoorAmount, number> {
  status: 'draft' | 'submitted';
  capacity: number;
  venuePercent: number;
  costs: Record<DoorCost, number>;
  /** Per hour. */
  rates: Record<StaffPosition, number>;
  hourly: TimeWindow[];
  staff: PaidShift[];
  merch: MerchItem[];
  notes: string;
}

export interface DoorReportTotals {
  payment: Record<'cash' | TicketKind, number>;
  /** The cash divided by the door price, not rounded. */
  cashTickets: number | null;
  hourlyCash: number;
  hourlyOnline: number;
  staff: (PaidShift & { minutes: number | null; pay: number | null })[];
  staffPay: number;
  venueFee: number;
  cashTax: number;
  cardFees: number;
  /** The difference between rounding the three percentages one by one and rounding their sum. */
  percentageRounding: number;
  gross: number;
  expenses: number;
  tickets: number | null;
  capacityPercent: number | null;
  promoterRate: number | null;
  /** The gross after expenses. */
  per: number;
  promoterCut: number | null;
  net: number | null;
  merch: (MerchItem & { sold: number; gross: number })[];
  merchGross: number;
}

export interface DoorReport {
  title: string;
  day: string;
  tally: { firstEntries: number; cash: number; paid: number };
  totals: DoorReportTotals;
  /** Absent before the first save. */
  record?: { revision: number } | undefined;
  editable: boolean;
  canSubmit: boolean;
  guarantees: {
    total: number;
    /** The guarantee was entered by hand, or it is no longer the confirmed total. */
    override: boolean;
    /** What each act is owed; only for those who see the show's finances. */
    artists: { name: string; amount: number }[];
  };
  people: (WorkPerson & { qualifies: string[] })[];
  callTimes: Record<string, string>;
  data: DoorReportData;
}

/** The answer to a save. */
export interface DoorReportSaved {
  revision: number;
}
