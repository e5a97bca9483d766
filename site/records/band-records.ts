/** A band's page, its press kit and its private workspace. */
import type { ListeningContext, MusicKit } from './music-records.ts';
import type { PagePhotos } from './photo-records.ts';
import type { PageLook } from './shared-edit-records.ts';

/** A date that the band reports itself. */
export interface TourDate {
  id: string;
  title: string;
  /** Both are missing while they are not known. */
  date?: string;
  time?: string;
  /** As it was typed. */
  timeZone: string;
  location: string;
  venue: string;
  url: string;
  source: 'artist';
}

export interface PressPhoto {
  id: string;
  url?: string;
  credit: string;
  creditUrl: string;
  usage: 'permission_required' | 'press_with_credit';
  rightsConfirmed: boolean;
}

export type BookingAvailability = 'unknown' | 'open' | 'limited' | 'unavailable';

interface KitFields extends MusicKit {
  bookingAvailability?: BookingAvailability;
  bookingNotes?: string;
  tourDates?: TourDate[];
  pressPhotos?: PressPhoto[];
}

export interface FeaturedLink {
  title: string;
  url: string;
}

/** The kit as everybody sees it: the featured link is there only inside its window. */
export interface PublicKit extends KitFields {
  listening?: ListeningContext;
  feature?: FeaturedLink;
}

/** The kit as its editors see it. */
export interface EditedKit extends KitFields {
  featureTitle?: string;
  featureUrl?: string;
  /** Instants. */
  featureStart?: string;
  featureEnd?: string;
}

export interface BandHistory {
  history: string;
  pastMembers: string;
  historyVisible: boolean;
}

/** A band as the server sends it. Texts that its editors have not written are missing. */
export interface BandPage extends PageLook, Partial<BandHistory> {
  id: string;
  name: string;
  hometown?: string;
  homeSceneId?: string;
  genres?: string[];
  bio?: string;
  instagramUrl?: string;
  links?: string[];
}

export interface BandShow {
  id: string;
  title: string;
  date: string;
  time?: string | undefined;
  timeZone?: string | undefined;
  venue: string;
  location?: { municipality?: string; area?: string };
  sceneId: string;
  status?: string | undefined;
  completed: boolean;
  /** The band's performance was confirmed. */
  verified: boolean;
}

export type ContactPurpose = 'booking' | 'press' | 'management';

/** `GET /bands/<id>/kit`. */
export interface BandKit extends PagePhotos {
  band: BandPage;
  kit: PublicKit;
  events: BandShow[];
  contacts: { purpose: ContactPurpose; available: boolean }[];
  members: { username: string; display_name: string; photoUrl?: string; positions: string[]; role: string }[];
  fans: { username: string; display_name: string; count: number }[];
  playedWith: { id: string; name: string }[];
  canWorkspace: boolean;
  canEdit: boolean;
  canViewBooking: boolean;
}

/** `GET /bands/<id>/feature`. */
export interface BandFeature {
  feature?: FeaturedLink;
}

/** `GET /bands/<id>`. */
export interface BandDetail {
  band: BandPage;
  /** For editors only: a history that is not public is not in `band`. */
  editableHistory?: BandHistory;
  canEdit: boolean;
  role: string;
  revision: number;
  rosterInactive?: boolean;
}

/** `PUT /bands/<id>/roster-status`. */
export interface RosterStatus {
  inactive: boolean;
}

/* ---- The workspace ---- */

export interface ConfirmedShow {
  id: string;
  title: string;
  date: string;
  venue: string;
  timeZone: string;
  status?: string | undefined;
  arrival?: string | undefined;
  /** Says whom to ask where no arrival is set. */
  arrivalSource: string;
  sets: { time: string; end?: string | undefined; dayOffset?: number | undefined }[];
  contact: string;
  assignment?: { id: string; status: string; brief: string };
  publicId?: string;
  announcement?: { flyer?: { src: string } | undefined; url?: string | undefined };
}

export type DocumentKind = 'stage-plot' | 'input-list';

export interface BandDocument {
  kind: DocumentKind;
  file?: { name: string; bytes: number };
  sharedShows: string[];
}

export interface BandDocuments {
  revision: number;
  items: BandDocument[];
}

/** `GET /bands/<id>/documents/<kind>`. */
export interface BandDocumentFile {
  base64: string;
  mime: string;
  name: string;
}

export type RequestedSection = 'arrival' | 'backline' | 'inputList' | 'stagePlot' | 'merch' | 'hospitality' | 'travel';

/** One item that production asks of a confirmed band. */
export interface AdvanceRequest {
  id: string;
  revision: number;
  artistId: string;
  title: string;
  instructions: string;
  due?: string;
  status: 'draft' | 'submitted' | 'accepted' | 'changes_requested';
  /** The band's response, or production's response to a question of the band. */
  response: string;
  /** Production's reply to the band's response. */
  reply?: string;
  /** Set when it is the band that asks. */
  direction?: 'artist_question';
  requestedFields?: RequestedSection[];
  answers?: Partial<Record<RequestedSection, string>>;
}

/** The request as the band's list of work has it: there the answer is one text. */
export type AskedItem = Omit<AdvanceRequest, 'artistId' | 'direction' | 'requestedFields' | 'answers'>;

export interface KitEditor {
  kit: EditedKit;
  people: { id: string; display_name: string; username: string }[];
  /** The person named for each purpose; empty for none. */
  contacts: Record<ContactPurpose, string>;
  photos: { id: string; credit: string; caption: string }[];
}

/** `GET /bands/<id>/workspace`. */
export interface BandWorkspace {
  id: string;
  name: string;
  /** `administrator` for one who has no role in the band. */
  role: string;
  positions: string[];
  canEdit: boolean;
  canPublish: boolean;
  shows: ConfirmedShow[];
  documents: BandDocuments;
  requests: AskedItem[];
  editor?: KitEditor;
}

export interface BandInquiry {
  id: string;
  purpose: ContactPurpose;
  status: 'new' | 'reviewing' | 'replied' | 'declined' | 'closed';
  /** Absent on the reader's own inquiry. */
  requester?: { display_name: string; username: string };
  date: string;
  city: string;
  venue: string;
  message: string;
  reply: string;
  canReply: boolean;
  revision: number;
}

/** `GET /bands/<id>/inquiries`. */
export interface BandInquiryList {
  items: BandInquiry[];
  hasMore: boolean;
  page: number;
}
