/** A member's personal page as the server sends it. What the viewer may not see is left out. */

import type { Privacy, ProfileSharing } from './account-records.ts';
import type { CommunityPhoto } from './photo-records.ts';
import type { CommunityEvent, Day } from './show-records.ts';
import type { StickerBook } from './sticker-records.ts';

/** How a page looks: values of the look's option tables. */
export interface ProfileLook {
  accent: string;
  font: string;
  fontColor: string;
  background: string;
  backgroundColor: string;
  frame: string;
  photoStyle: string;
  photoColor: string;
  bannerStyle: string;
  bannerColor: string;
}

export type ProfileType = 'fan' | 'artist' | 'venue' | 'vendor' | 'photographer';

/** What members write themselves: `PUT /profile` takes these fields and the answer gives them back. */
export interface ProfileContent extends ProfileLook {
  username: string;
  display_name: string;
  pronouns: string;
  /** Restricted rich text. */
  bio: string;
  firstShowMemory: string;
  /** Media ids; empty when there is none. */
  photo: string;
  banner: string;
  backgroundPhoto: string;
  /** Where pictures are cropped, in percent. */
  bannerX: number;
  bannerY: number;
  backgroundX: number;
  backgroundY: number;
  backgroundCredit: string;
  backgroundCreditUrl: string;
  profileMotion: 'system' | 'reduced';
  sections: SectionLayout;
  songUrl: string;
  types: ProfileType[];
  /** Badges shown on the page; absent means all that were awarded. */
  publicRoles?: string[];
  privacy: Privacy;
  public: boolean;
  historyPublic: boolean;
  futurePublic: boolean;
  bookPublic: boolean;
  /** Empty when no scene is shown. */
  profileSceneId: string;
  contactPreference: 'links' | 'bookings' | 'no_contact';
  links: { label: string; url: string }[];
  /** Addresses by platform. */
  connections: Record<string, string>;
  music_links: string[];
  shop_links: string[];
  booking_links: string[];
  portfolio_links: string[];
  genres: string[];
  hometown: string;
  business: string;
  categories: string[];
  favorite_genres: string[];
  favorite_artist_ids: string[];
  featured_artist_id: string;
  featured_artist_note: string;
  /** Sticker ids. */
  featured: string[];
}

export interface SectionLayout {
  order: string[];
  hidden: string[];
}

export interface ProfileReview {
  type: ProfileType;
  status: 'draft' | 'pending' | 'approved' | 'rejected' | 'denied';
  note?: string;
}

/** A photo of the member's portfolio. */
export interface PortfolioPhoto extends CommunityPhoto {
  revision: number;
}

export interface Profile extends Partial<ProfileContent>, StickerBook {
  id: string;
  photoUrl?: string;
  bannerUrl?: string;
  backgroundPhotoUrl?: string;
  legacyTypes?: ProfileType[];
  approvedTypes?: ProfileType[];
  reviews?: ProfileReview[];
  /** Recognition badges that staff awarded. */
  roles?: string[];
  /** Public and approved. */
  publicVisible?: boolean;
  sharing?: ProfileSharing;
  scene?: { id: string; name: string } | null;
  /** Empty while it is hidden. */
  publicBorough?: string;
  /** Older favourites, by name. */
  favorite_artists?: string[];
  attendanceHidden?: boolean;
  history?: AttendedShow[];
  plans?: ProfilePlan[];
  featuredShowMemory?: FeaturedMemory;
  portfolio?: PortfolioPhoto[];
  photography?: PhotographerFacts;
  bands?: PageMembership[];
  venues?: PageMembership[];
  editRevision?: number;
  canPost?: boolean;
  approvalNoticeSeen?: boolean;
  /** Coming shows of the member's own pages. */
  associatedEvents?: CommunityEvent[];
  /** The viewer is an administrator and sees hidden sections, each with a note. */
  adminPresentationView?: boolean;
  adminVisibilityHints?: Record<string, boolean>;
  connectionLists?: { followers: ConnectedPerson[]; following: ConnectedPerson[] };
  ghostProfile?: boolean;
  privateProfile?: boolean;
  adminPrivateView?: boolean;
}

export interface AttendedShow {
  event: { id: string; title: string; date: Day };
  verified: string;
}

/** A show that the member plans to go to. */
export interface ProfilePlan {
  id: string;
  title: string;
  date: Day;
  description?: string;
  /** `private_save` marks a save that only an administrator is shown. */
  planKind?: string;
}

export interface FeaturedMemory {
  eventId?: string;
  title: string;
  verification?: string;
  note?: string;
  lineup?: string;
  /** Only those that are shared. */
  photos?: { url: string; alt?: string }[];
}

export interface PhotographerFacts {
  style?: string;
  availability?: string;
  scene?: { name: string };
  booking?: string;
  galleries?: { id: string; title: string }[];
}

export interface PageMembership {
  id: string;
  name: string;
  role: string;
  positions?: string[];
}

export interface ConnectedPerson {
  href: string;
  display_name: string;
  username: string;
}

/** What the page editor offers: `GET /profile-presentation?include=editor`. */
export interface ProfileOptions {
  scenes: { id: string; name: string }[];
  editorCatalog?: {
    artists: { id: string; name: string; genres: string[] }[];
    venues: { id: string; name: string }[];
    categories: { genres: string[]; services: string[] };
  };
  /** Whom photos can be credited to. */
  photographers?: { id: string; name: string; username: string }[];
  /** The member's requests to join a band or venue page. */
  requests: { kind: string; name: string; status: string }[];
}

/** `GET /account/visitor`. */
export interface VisitorPreview {
  /** An ordinary visitor cannot open the page. */
  locked: boolean;
  identity?: { display_name: string; username: string };
  message?: string;
  profile?: Profile;
}
