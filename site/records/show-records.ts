/** A show: as the public feed lists it, and with the facts that only members receive. */

/** A calendar day in the show's own zone: "YYYY-MM-DD". */
export type Day = string;
/** An instant as the server writes it. */
export type Timestamp = string;

/** The file that the public home page reads. */
export interface ShowFeed {
  updatedAt: Day;
  source: string;
  shows: PublicShow[];
}

export interface PublicShow {
  id: string;
  title: string;
  /** The rest of the bill, or a tag line. */
  subtitle?: string;
  /** Only the date, the title and the badge are public yet. */
  teaser?: boolean;
  date: Day;
  /** The day it was on before it moved. */
  previousDate?: Day;
  /** Absent for the scene's own zone. */
  timeZone?: string;
  venue?: string;
  addressPrivate?: boolean;
  /** The listed time in free words: one time of day, or a range. */
  time?: string;
  doorsTime?: string;
  /** Older name of `doorsTime`. */
  doors?: string;
  showTime?: string;
  endTime?: string;
  /** The age policy in the organizer's words. */
  age?: string;
  /** Older listings; read when `admission` gives no price. */
  price?: string | number;
  priceType?: string;
  admission?: AdmissionListing;
  ticketing?: TicketingPlan;
  status?: 'available' | 'cancelled' | 'unavailable';
  statusNote?: string;
  /** The ticket page. */
  url?: string;
  hasTicketLink?: boolean;
  provider?: string;
  featured?: boolean;
  flyer?: Flyer;
  flyerCredit?: FlyerCredit;
  video?: ShowVideo;
  description?: string;
  descriptionSource?: { provider: string; url: string; fetchedAt: Timestamp };
  occurrence?: ShowOccurrence;
  livestreamUrl?: string;
  /** A badge computed by the server; it does not change with the time. */
  showStatus?: { state: string; href?: string };
  /** Facts that changed recently. */
  publicChange?: { fields: ('doors' | 'time' | 'venue')[] };
  sceneId?: string;
  homepageFeature?: HomepageFeature;
}

export interface Flyer {
  src: string;
  alt: string;
  width: number;
  height: number;
  credit?: string;
}

/** Who made a flyer. If the name is empty, `Flyer.credit` is shown. */
export interface FlyerCredit {
  name?: string;
  url?: string;
  caption?: string;
}

export interface ShowVideo {
  src: string;
  /** A short loop for the show's row. */
  background: string;
  poster: string;
  width: number;
  height: number;
}

/** A slide of its own (`feature`), or the moving background of the show's row (`partial`). */
export interface HomepageFeature {
  mode: 'feature' | 'partial' | 'off';
  videos: FeatureMedia[];
  background?: FeatureMedia;
}

export interface FeatureMedia {
  src: string;
  mime: string;
}

/** The listed price. Amounts are whole currency units, not cents. */
export interface AdmissionListing {
  type: 'unknown' | 'free' | 'fixed' | 'from' | 'range' | 'pwyc';
  /** The price, the starting price or the lowest. */
  amount?: number;
  /** Older name of `amount`. */
  min?: number;
  max?: number;
  currency?: string;
  /** Absent means unknown, which is not the same as false. */
  feesIncluded?: boolean;
}

/** How tickets are sold. */
export interface TicketingPlan {
  state: 'unknown' | 'available' | 'sold_out' | 'on_sale_later' | 'no_ticket' | 'waitlist';
  onSaleAt?: Timestamp;
  waitlistUrl?: string;
  sellerName?: string;
  supportUrl?: string;
  instructions?: string;
  rescheduleInstructions?: string;
}

/** What happened to the date; absent while the show takes place as planned. */
export interface ShowOccurrence {
  state: 'cancelled' | 'postponed' | 'completed' | 'rescheduled';
  /** The date that the state is about. */
  date?: Day;
}

/** A price in a form that can be compared. */
export interface PriceInfo {
  type: AdmissionListing['type'];
  label: string;
  min?: number;
  /** The highest possible price; null if there is no limit. */
  cap: number | null;
  currency: string;
}

/** How a visitor gets into a show at one instant. */
export interface AdmissionSummary {
  state:
    | 'cancelled'
    | 'archive'
    | 'postponed'
    | 'on_sale_later'
    | 'waitlist'
    | 'sold_out'
    | 'no_ticket'
    | 'available'
    | 'information'
    | 'link_unavailable';
  label: string;
  message: string;
  /** The ticket or waitlist page, empty when there is none to open. */
  href: string;
  /** The platform of the ticket page, also while only the waitlist is open. */
  platform: string;
  seller: string;
  supportUrl: string;
  instructions: string;
  rescheduleInstructions: string;
  price: PriceInfo;
  cancelled: boolean;
  postponed: boolean;
  past: boolean;
}

/* ---- What members are given ---- */

export interface CommunityEvent extends PublicShow {
  /** Empty while the venue is not confirmed. A venue without a page has only its name, in `venue`. */
  venueId?: string;
  artistIds?: string[];
  /** The acts in playing order; an act without a page has no id. */
  lineup?: { id?: string; name: string }[];
  genres?: string[];
  published?: boolean;
  publication?: Publication;
  /** Older name of `publication`. */
  visibility?: Publication;
  private?: boolean;
  /** Counts the listing's edits. The page sends it back once the member has seen this one. */
  viewRevision?: number;
  location?: { neighborhood?: string; municipality?: string };
  /** Shared by every yearly edition of one show. */
  annualSeries?: string;
  publicSchedule?: { items: PublicSetTime[]; approvedAt?: Timestamp };
  unreadUpdate?: boolean;
  updateDetails?: ShowUpdate[] | null;
}

export type Publication = 'draft' | 'private' | 'unlisted' | 'published';

export interface PublicSetTime {
  artistId: string;
  time: string;
  end: string;
  /** 1 for a set that starts after midnight. */
  dayOffset: number;
}

/** One fact that changed since the member last looked. */
export interface ShowUpdate {
  key: string;
  label: string;
  before: string;
  after: string;
}

export type AccessFeature = 'entranceAccess' | 'restroomAccess' | 'seating';

/** A show with everything that it can be found by. */
export interface DiscoveryShow extends CommunityEvent {
  priceInfo: PriceInfo;
  lineup: { id: string; name: string }[];
  organizers: { id: string; name: string }[];
  genres: string[];
  accessFacts: Partial<Record<AccessFeature, { state: string; confirmed?: string; source?: string }>>;
  boroughs: string[];
  neighborhood?: string;
  municipality?: string;
  aliases: string[];
  venueAliases: string[];
  /** The text to search in, from the server. It replaces all other fields. */
  searchText?: string;
}
