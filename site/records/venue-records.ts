/** A venue's guide, what visitors say about it, and the policies for one show there. */
import type { ShowPolicies, VenueFact, VenueFactKey, VenueRecord } from './page-records.ts';
import type { PagePhotos } from './photo-records.ts';
import type { PageLook } from './shared-edit-records.ts';
import type { Day, PublicShow } from './show-records.ts';

/** A show in the list of a venue or an organization. */
export interface PageShow {
  id: string;
  title: string;
  /** Both are missing while they are not known. */
  date?: Day;
  time?: string;
  timeZone?: string;
  status?: PublicShow['status'];
  completed?: boolean;
}

export interface VenueShow extends PageShow {
  /** The show's own age restriction. */
  age?: string;
}

/** A venue's location, as far as visitors may know it. */
export interface VenuePlace {
  address?: string;
  addressPrivate?: boolean;
  location?: { neighborhood?: string; area?: string; municipality?: string };
  /** Shown in place of a private address. */
  generalArea?: string;
  locationInstructions?: string;
}

/** A venue as its page and its editor receive it. Texts that nobody has written yet are missing. */
export interface VenuePage extends VenuePlace, PageLook {
  id: string;
  name: string;
  bio?: string;
  descriptionCredit?: string;
  descriptionCreditUrl?: string;
  /** Its own name, where it is one of several rooms at a site. */
  room?: string;
  timeZone?: string;
  website?: string;
  links?: string[];
  /** Notes from before the guide; editors carry them along unseen. */
  age?: string;
  parking?: string;
  accessibility?: string;
  guide?: ShowPolicies;
}

/** `GET /venues/<id>`. */
export interface VenueEditing {
  venue: VenuePage;
  canEdit: boolean;
  revision: number;
}

/** `GET /venues/<id>/guide`. */
export interface VenueGuideView extends PagePhotos, Omit<VenueEditing, 'revision'> {
  /** The viewer's role on the venue's team. */
  role?: string;
  /** The viewer's own request for access. */
  request?: { status: string };
  members: { username: string; display_name: string }[];
  /** Only with a public address. */
  mapUrl?: string;
  shows: VenueShow[];
  /** The other rooms at the same site. */
  rooms: Pick<VenueRecord, 'id' | 'room' | 'name'>[];
  experiences: VenueExperiences;
  canModerate: boolean;
}

/* ---- Experiences ---- */

export type ScoreCategory = 'sound' | 'comfort' | 'accessibility' | 'value';

/** From 1 to 5; absent where there is no answer. */
export type Scores = Partial<Record<ScoreCategory, number>>;

export type FeedbackStatus = 'new' | 'reviewing' | 'resolved' | 'closed';

/** `POST /venues/:id/experience`. */
export interface ExperienceEdit {
  eventId: string;
  visitDate: string;
  text: string;
  publicConsent: boolean;
  /** By category; empty for none. */
  values: Record<string, string>;
  revision: number;
}

/** A written experience as it is published, without its author. */
export interface VenueExperience {
  id: string;
  revision: number;
  created: string;
  visitDate?: string;
  event?: { id: string; title: string };
  values: Scores;
  text: string;
  reply?: string;
  canReply: boolean;
  canWithdraw: boolean;
}

export interface VenueExperiences {
  summary: {
    count: number;
    verifiedCount: number;
    aggregate: Scores;
    categoryCounts: Record<ScoreCategory, number>;
    lastRecordedDate?: string;
    /** Older ratings, whose date was never recorded. */
    unrecordedDates: number;
  };
  /** The viewer's own requests for publication, the latest first. */
  mine: {
    status: FeedbackStatus;
    response?: string;
    revision: number;
    eventId: string;
    visitDate: string;
    body: string;
  }[];
  items: VenueExperience[];
  page: number;
  hasMore: boolean;
  /** The viewer's stored scores, as JSON. */
  rating?: { values_json: string; event_id: string };
}

/** `GET /venue-guides/review-queue`. */
export interface VenueReviewQueue {
  items: {
    id: string;
    kind: 'venue_review' | 'venue_reply';
    venue: string;
    body: string;
    /** `publicText` is the version that was published before. */
    data: { venueId: string; publicText?: string; revision: number };
  }[];
  page: number;
  hasMore: boolean;
}

/* ---- One show ---- */

/** `GET /venue-guides/show/<id>`. */
export interface ShowPolicyView {
  id: string;
  revision: string;
  /** Absent while no venue is confirmed. */
  venue?: VenuePlace & { id: string; name: string };
  facts: {
    key: VenueFactKey;
    label: string;
    /** What applies to the show. */
    effective: VenueFact;
    /** Missing while the venue is not decided, or has never stated the fact. */
    venue?: VenueFact | null;
    show?: VenueFact;
  }[];
  overrides: ShowPolicies;
  age: string;
  canEdit: boolean;
  arrival?: { canRequest: boolean; reviewer: string; reviewerRole: string; requests: ArrivalRequest[] };
}

/** `PUT /venue-guides/show/<id>`. */
export type SavedPolicies = Pick<ShowPolicyView, 'age'>;

/** A proposed change of one arrival fact of one show. */
export interface ArrivalRequest {
  id: string;
  key: VenueFactKey;
  status: 'pending' | 'applied' | 'declined' | 'withdrawn';
  before: VenueFact;
  after: VenueFact;
  sender: string;
  reviewer: string;
  reviewerRole: string;
  /** Both notes are private. */
  reason: string;
  resolution?: string;
  acknowledgedAt?: string;
  revision: number;
  canReview: boolean;
  canAcknowledge: boolean;
}
