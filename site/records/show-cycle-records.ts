/** From a show's first date to its aftermath: routing, management, the backup lead, tickets, promo links and photos. */
import type { ScheduleLine } from './preparation-records.ts';
import type { WorkPerson } from './production-store-records.ts';
import type { Day, Timestamp } from './show-records.ts';

export interface CycleShow {
  title: string;
  date: Day;
  venue: string;
}

export interface DueWork {
  due: Day;
  title: string;
}

export interface BackupLeadPlan extends CycleShow {
  revision: number;
  projectRevision: number;
  lead: WorkPerson | null;
  backup: WorkPerson | null;
  /** Empty until the backup has taken command. */
  activatedAt: Timestamp;
  note: string;
  canPlan: boolean;
  canTransfer: boolean;
  members: WorkPerson[];
  tasks: DueWork[];
  waiting: DueWork[];
  schedule: ScheduleLine[];
}

/* ---- Tickets; money is in cents ---- */

export interface TicketExport {
  through: Day;
  source: string;
  paidIssued: number;
  paidAttended: number;
  gross: number;
  refunds: number;
}

export interface TicketCheck {
  key: string;
  label: string;
  /** The seller's figure, and the site's. */
  source: number | null;
  comparison: number | null;
  difference: number | null;
  review: { note: string } | null;
  money: boolean;
}

export interface SellerTotals {
  providerId: string;
  totals?: { gross: number; refunds: number };
  checkedAt: Timestamp;
  issue: string;
}

export interface TicketReconciliation extends CycleShow {
  today: Day;
  record: { revision: number } | null;
  report: TicketExport | null;
  automatic: SellerTotals | null;
  door: Record<string, number>;
  checks: TicketCheck[];
  basis: string;
}

/* ---- Promo links ---- */

export interface PromoLink {
  data: { slug: string; label: string; channel: string; band: string; active: boolean };
  clicks: number;
  /** Absent while no row of the latest report names the link. */
  purchases: number | null;
  revision: number;
}

export interface PromoLinksView extends CycleShow {
  links: PromoLink[];
  report: { data: { start: Day; end: Day; source: string }; revision: number } | null;
  ready: boolean;
  bands: string[];
}

/* ---- Photos ---- */

export interface SingleDelivery {
  id: string;
  owner: string;
  revision: number;
  data: {
    /** Empty for photos that were delivered before there were batches. */
    batchId: string;
    status: string;
    usage: string;
    review: string;
    photo: Record<'band' | 'venue' | 'credit' | 'caption', string>;
  };
}

export interface PhotoDelivery extends CycleShow {
  deliveries: SingleDelivery[];
  review: boolean;
  publish: boolean;
}

/* ---- Routing and management ---- */

type Named = { id: string; name: string };

export interface RoutingView {
  today: Day;
  venues: Named[];
  inquiries: { id: string; data: { title: string; first: Day; last: Day } }[];
  artists: Named[];
  members: WorkPerson[];
}

export type ReportedAvailability = 'unknown' | 'available' | 'unavailable';

export interface RoutingBand extends Named {
  status: string;
  availability: ReportedAvailability;
  note: string;
  revision: number;
}

export interface RoutingRow {
  day: Day;
  venueState: string;
  canDraft: boolean;
  withinInquiry: boolean;
  bands: RoutingBand[];
}

export interface RoutingPlan {
  rows: RoutingRow[];
  venue: { id: string } | null;
  inquiryId: string;
  artists: { id: string }[];
}

export interface ShowManagement {
  event: Record<'title' | 'date' | 'time' | 'age' | 'description' | 'ticketUrl', string>;
  revision: number;
  listingFingerprint: string;
  /** Empty while the show is not public. */
  listing: string;
  venues: Named[];
  venueId: string;
  lineup: string[];
  /** Empty for a reader without access to the show's workspace. */
  workspaceId: string;
  cancelled: boolean;
}
