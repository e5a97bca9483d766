/** The scene directory, the work listings in it, and the private inquiries that they lead to. */
import type { NamedScene, PageKind } from './page-team-records.ts';

export type ListingKind = 'person' | PageKind;

/** A public photo offered as proof of work. */
export interface WorkSample {
  id: string;
  image: string;
  label: string;
  credit: string;
  /** The service roles that it illustrates. */
  roles: string[];
}

export interface WorkLink {
  label: string;
  url: string;
}

/** One card of the directory. */
export interface DirectoryListing {
  kind: ListingKind;
  name: string;
  username?: string;
  href: string;
  /** A hidden account, which only the administrators' view holds. */
  adminOnly?: boolean;
  privacy?: string;
  roles: string[];
  samples: WorkSample[];
  image?: string;
  /** A work listing is published. */
  work: boolean;
  availability: string;
  canInquire: boolean;
  contactPreference: string;
  location: string;
  scene: string;
  genres: string[];
  nextShow?: string;
  verification?: string;
  /** An accepted owner is on file. */
  claimed?: boolean;
  source?: string;
}

/** `GET /scene-directory`, with the values that the server applied. */
export interface DirectoryResults {
  tab: string;
  q: string;
  sceneId: string;
  scenes: NamedScene[];
  role: string;
  capability: string;
  availability: string;
  genre: string;
  sort: string;
  capabilities: string[];
  genres: string[];
  /** An empty value is not applied. */
  activeFilters: Record<string, string>;
  total: number;
  items: DirectoryListing[];
  page: number;
  hasMore: boolean;
  canIncludeGhost: boolean;
  includeGhost: boolean;
}

export interface DirectorySettings {
  /** Only people have these two, organizations do not. */
  listed: boolean;
  adultConfirmed: boolean;
  workEnabled: boolean;
  sceneId: string;
  location: string;
  roles: string[];
  capabilities: string[];
  genres: string[];
  summary: string;
  aliases: string[];
  availability: string;
  contactPreference: string;
  /** Who answers an organization's inquiries beside its owners and managers. */
  contactUserId?: string;
  workLinks: WorkLink[];
  samples: Pick<WorkSample, 'id' | 'roles'>[];
}

/** `GET /directory-settings/<kind>/<id>`. */
export interface DirectoryEditorView {
  kind: ListingKind;
  id: string;
  name: string;
  privacy?: string;
  /** The signed-in member's own confirmation. */
  adultConfirmed: boolean;
  revision: number;
  settings: DirectorySettings;
  scenes: NamedScene[];
  genres: string[];
  /** The photos that may be chosen. */
  samples: WorkSample[];
  canManage: boolean;
  people: { id: string; name: string; username: string }[];
  organizations: { kind: PageKind; id: string; name: string }[];
}

export interface WorkListing {
  id: string;
  kind: ListingKind;
  work: boolean;
  availability: string;
  workSummary: string;
  roles: string[];
  capabilities: string[];
  samples: WorkSample[];
  workLinks: WorkLink[];
  canInquire: boolean;
}

/** `GET /scene-directory/person/<id>` and `/scene-directory/organization/<kind>/<id>`. */
export interface WorkListingAnswer {
  listing: WorkListing;
}

/* ---- Inquiries ---- */

/** `GET /directory-contact/<kind>/<id>`. */
export interface InquiryComposer {
  target: { kind: ListingKind; id: string; name: string; href: string; availability: string; roles: string[] };
  adultConfirmed: boolean;
  ghost: boolean;
  events: { id: string; title: string; date: string; city: string }[];
  requestId: string;
}

export type InquiryStatus = 'new' | 'details_requested' | 'discussion_accepted' | 'declined' | 'withdrawn' | 'blocked';

export interface InquirySummary {
  id: string;
  eventTitle: string;
  unread: boolean;
  target: { kind: ListingKind; name: string };
  status: InquiryStatus;
  date: string;
  budgetState: 'undecided' | 'amount' | 'unpaid';
  /** In cents. */
  budgetAmount: number;
}

export interface InquiryMessage {
  from: string;
  at: string;
  text: string;
  action: string;
}

/** `GET /work-inquiries/<id>`. */
export interface WorkInquiry extends InquirySummary {
  revision: number;
  role: string;
  requester: { name: string; href?: string };
  city: string;
  /** The scene opportunity that it answers. */
  opportunity?: { title: string; terms: string; expiresAt: string };
  messages: InquiryMessage[];
  canContinue: boolean;
  /** The member answers for the listing. */
  canReply: boolean;
  mine: boolean;
  canBlock: boolean;
}

/** `GET /work-inquiries`. */
export interface InquiryInbox {
  items: InquirySummary[];
  total: number;
  page: number;
  hasMore: boolean;
}
