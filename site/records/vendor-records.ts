/** Vendors at shows: their applications, agreements and setup, and the booth map. */
import type { PartnerStatus } from './operations-records.ts';
import type { AssignablePerson } from './production-store-records.ts';
import type { VendorSetup } from './show-day-records.ts';

export interface VendorShow {
  id: string;
  title: string;
  date: string;
  venue: string;
  timeZone: string;
  cancelled: boolean;
}

/** What a vendor says about their stall. */
export type VendorNeeds = Pick<
  VendorSetup,
  'category' | 'tables' | 'outlets' | 'dimensions' | 'needs' | 'contact' | 'phone' | 'email'
>;

export interface AgreementVersion {
  brief: string;
  at: string;
  acceptedAt?: string | undefined;
}

/** An application, a slot on a show, or an application that has become one. */
export interface VendorBooking {
  id: string;
  revision: number;
  show: VendorShow;
  name: string;
  state: PartnerStatus | 'submitted' | 'not_selected' | 'withdrawn';
  /** The member behind it; empty for a vendor without an account. */
  ownerName: string;
  own: boolean;
  /** Its id on the logistics page, once it has a slot. */
  slot?: string | undefined;
  application?: { products: string; reply: string; photo: string } | undefined;
  /** The oldest first. */
  versions: AgreementVersion[];
  expires: string;
  setup: Partial<VendorSetup>;
  setupShared: boolean;
  arrivedAt?: string | undefined;
  canLogArrival: boolean;
}

export interface BoothMap {
  /** Booths by row; an empty name is an aisle. */
  rows: string[][];
  powered: string[];
}

export interface VendorPlan extends BoothMap {
  revision: number;
  /** Members can apply. */
  open: boolean;
  /** The note that applicants read. */
  note: string;
}

export interface VendorLogistics {
  show: VendorShow;
  edit: boolean;
  vendors: VendorBooking[];
  plan: VendorPlan;
  /** Whether the show's venue has a saved map; absent without a venue. */
  preset?: boolean | undefined;
  waiting: number;
  members: AssignablePerson[];
  directory: { id: string; name: string; category: string; note: string }[];
  shows?: VendorShow[];
}

export interface VendorDesk {
  /** The one show that the address names. */
  show?: VendorShow | undefined;
  shows: (VendorShow & { open: boolean })[];
  bookings: VendorBooking[];
}

export interface VendorWork {
  isVendor: boolean;
  bookings: VendorBooking[];
  openShows: (VendorShow & { note: string })[];
  /** The needs of their last booking. */
  usual: Partial<VendorNeeds> & { name?: string };
}
