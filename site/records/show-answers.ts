/** The server's answers about shows, path by path, and what the site sends. */

import type { MemberCatalog } from './catalog-records.ts';
import type { MusicArtist } from './music-records.ts';
import type { CommunityPhoto } from './photo-records.ts';
import type {
  AdmissionListing,
  AdmissionSummary,
  CommunityEvent,
  Day,
  DiscoveryShow,
  FlyerCredit,
  PublicSetTime,
  PublicShow,
  ShowUpdate,
  TicketingPlan,
  Timestamp,
} from './show-records.ts';

/* ---- Finding shows ---- */

/** A city with a scene of its own. */
export interface Scene {
  id: string;
  name: string;
  timeZone: string;
}

/** `GET /show-discovery`: every published show, past and to come, with what it can be filtered by. */
export interface ShowDiscoveryCatalog {
  events: DiscoveryShow[];
  scenes: Scene[];
  /** The only scene, if the server has no list of them. */
  scene?: Scene;
  venues: { id: string; name: string; aliases: string[]; sceneId: string }[];
  promoters: { id: string; name: string; sceneId: string }[];
  genres: string[];
  boroughs?: BoroughList;
  /** Only when it was asked for. */
  member?: MemberCatalog;
}

export interface BoroughList {
  sceneId: string;
  names: string[];
  /** Past shows by borough. */
  counts: Record<string, number>;
  /** Where the public map of the boroughs can be seen. */
  source: string;
}

/* ---- The show page ---- */

/** The page of a teaser contains only the show. */
export interface TeaserPage {
  event: CommunityEvent & { teaser: true };
}

/** What changed about a saved show, and whether the member has seen it. */
export interface SavedUpdate {
  unreadUpdate: boolean;
  updateDetails: ShowUpdate[];
}

/** `GET /events/<id>`. */
export interface EventPage {
  event: CommunityEvent;
  admission: AdmissionSummary;
  /** What changed since the member last looked. */
  savedUpdate?: SavedUpdate;
  venue?: { id: string; name: string };
  going?: GoingPlan;
  lineup: (MusicArtist & { performed: boolean })[];
  setTimes: PublicSetTime[];
  setTimesApprovedAt?: Timestamp;
  memory?: { canWrite: boolean; note: string; featured: boolean };
  attendance?: { verified: boolean; checkinOpen: boolean };
  canEdit: boolean;
  /** A reviewed history of the show can be read. */
  archive: boolean;
  history: { updates: { at: Timestamp; changes: ShowUpdate[] }[]; previousDates: Day[] };
  organizers: { href: string; name: string; role: string }[];
  editorial: { id: string; title: string }[];
  galleries: { id: string; title: string }[];
  source: { provider: string; descriptionProvider?: string; descriptionAt?: Timestamp };
  flyerCredit: FlyerCredit;
  sharePath: string;
}

/** `GET /event-friends/<id>`: people the member follows who are going. */
export interface FriendsGoing {
  total: number;
  friends: { username: string; display_name: string; photoUrl?: string; roles?: string[] }[];
}

/** `GET /media-associations?type=event&id=<id>`. */
export interface ShowPhotos {
  photos: CommunityPhoto[];
}

/* ---- The show editor ---- */

/** `GET /events/<id>/edit`. */
export interface ShowEditing {
  event: CommunityEvent;
  revision: string;
  /** The member runs the show in Crew HQ. */
  canManage: boolean;
}

/** `PUT /events/<id>/edit`. Texts are sent as they were typed. */
export interface ShowEdit {
  revision: string;
  title: string;
  date: Day;
  time: string;
  timeZone: string;
  age: string;
  status: string;
  venueId: string;
  artistIds: string[];
  subtitle: string;
  description: string;
  genres: string[];
  url: string;
  annualSeries: string;
  doorsTime: string;
  showTime: string;
  admission: {
    type: AdmissionListing['type'];
    amount: string;
    max: string;
    currency: string;
    /** Absent while unconfirmed. */
    feesIncluded?: boolean;
  };
  ticketing: Omit<TicketingPlan, 'onSaleAt'> & { onSaleDate: string; onSaleTime: string };
  flyerCredit: FlyerCredit;
  publishSetTimes: boolean;
  publicSetTimes: PublicSetTime[];
  /** A new flyer as Base64 WebP. */
  flyerUpload?: string;
  /** Keep the changed fields when the next import runs. */
  keepEdits: boolean;
  reason: string;
}

/* ---- Corrections ---- */

export type CorrectionField =
  | 'date'
  | 'doors'
  | 'show_time'
  | 'lineup'
  | 'venue'
  | 'age'
  | 'price'
  | 'access'
  | 'flyer_credit'
  | 'description'
  | 'other';

export type CorrectionStatus = 'new' | 'reviewing' | 'resolved' | 'closed';

/** A correction as staff read it under the show editor. */
export interface CorrectionForReview {
  id: string;
  field: CorrectionField;
  body: string;
  /** It was sent about an older listing. */
  olderRevision: boolean;
  status: CorrectionStatus;
}

/* ---- Saves and plans ---- */

export type PlanGroup = 'upcoming' | 'past' | 'changed';

/** `GET /saves`. */
export interface SavedShows {
  events: (CommunityEvent & { planGroup: PlanGroup })[];
  counts: Record<PlanGroup, number>;
  /** Saves whose listing cannot be shown at present. */
  unavailableCount: number;
  unavailable: { id: string }[];
}

export interface GoingPlan {
  going: boolean;
  audience: 'only_you' | 'followers' | 'everyone';
  revision: number;
}

/* ---- Calendars ---- */

export interface CalendarFile {
  calendar: string;
  count: number;
}

export interface CalendarSubscription {
  id: string;
  label: string;
  state: 'active' | 'revoked';
  created: Timestamp;
}

/** `GET /calendar/options`. */
export interface CalendarOptions {
  subscriptions: CalendarSubscription[];
  public: {
    scenes: { id: string; name: string }[];
    genres: string[];
    venues: { id: string; name: string }[];
    promoters: { id: string; name: string }[];
    feed: string;
    embed: string;
  };
}

/* ---- What visitors read ---- */

/** `GET /entry/shows/<id>`. */
export interface GuestShowView {
  event: PublicShow;
  lineup: { id?: string; name: string }[];
  arrival: ArrivalFact[];
  venueId: string;
  arrivalContact: string;
}

export interface ArrivalFact {
  label: string;
  value: string;
  confirmed?: Day;
  /** Whether the fact was confirmed for this show or holds for the venue. */
  scope: 'show' | 'venue' | 'other';
}

/** `GET /entry/scene/<kind>/<id>`. */
export interface GuestSceneView {
  name: string;
  kind: PageKind;
  shows: PublicShow[];
  music: { url: string; label: string }[];
}

export type PageKind = 'artist' | 'venue' | 'promoter';

/** `GET /entry/scene-packs`. */
export interface ScenePackList {
  items: { id: string; title: string; curator?: string; validThrough?: Day }[];
}

/** `GET /entry/scene-packs/<id>`. */
export interface ScenePack {
  title: string;
  curator?: string;
  validThrough?: Day;
  /** False for an archived selection. */
  current: boolean;
  criteria?: string;
  body: string;
  entries: { kind: PageKind; id: string; name: string }[];
  events: PublicShow[];
}

/* ---- Homepage features ---- */

export type FeatureSlot = 'main' | 'additional' | 'background';

/** A promoter's wish to have a show featured, inside the show guide. */
export interface HomepageFeatureRequest {
  state: 'draft' | 'submitted' | 'approved' | 'declined';
  reviewRole: string;
  revision: number;
  /** Set once the feature is published. */
  placement?: 'feature' | 'partial';
  decision?: string;
  previousRequests: { revision: number; decision: string }[];
  media: Partial<Record<FeatureSlot, { filename: string }>>;
  mode: 'feature' | 'partial';
  note: string;
}

/** `POST …/corrections`. */
export interface CorrectionReceipt {
  id: string;
  message: string;
}

/** `GET /events/<id>/correction-review`. */
export interface CorrectionsForReview {
  items: CorrectionForReview[];
}

export interface CorrectionReviewed {
  status: CorrectionStatus;
  message: string;
}

/** The answer to `PUT /events/<id>/edit`: who can see the show now. */
export interface EditedShow {
  event: Pick<CommunityEvent, 'published' | 'publication' | 'visibility' | 'private'>;
}

/** The page that replaced a merged record, if there is one. */
export interface Successor {
  destination?: string;
}

/** `POST /calendar/subscriptions`. */
export interface SubscriptionWish {
  label: string;
  privacyConfirmed: boolean;
  requestId: string;
}

/** The answer to a new subscription. The secret link is sent only once; a repeated request does not get it. */
export interface NewSubscription {
  url?: string;
}

/** `POST /plans/merge`. */
export interface MergedSaves {
  merged: { original: string }[];
}

/** `GET /plans/<id>/going`. */
export interface GoingAnswer {
  plan?: GoingPlan;
}
