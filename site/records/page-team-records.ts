/** Shared pages and the rights of their teams. */
import type { CommunityPost } from './post-records.ts';

export type PageKind = 'artist' | 'venue' | 'promoter' | 'partner' | 'vendor' | 'media_team' | 'service';

/** A right on a page, independent of membership. */
export type PageAction =
  | 'organization.edit'
  | 'organization.publish'
  | 'organization.manage'
  | 'organization.owner'
  | `organization.booking.${string}`;

/** A page that a team runs. */
export interface SharedPage {
  id: string;
  kind: PageKind;
  name: string;
  /** The name of its scene. */
  scene: string;
  status: 'active' | 'archived';
  image?: string;
  /** Official links. */
  links: string[];
  href: string;
}

export interface NamedScene {
  id: string;
  name: string;
}

/** `GET /page-directory`. */
export interface PageMatches {
  total: number;
  items: SharedPage[];
  page: number;
  hasMore: boolean;
  scenes: NamedScene[];
}

/** `GET /page-identity/<kind>/<id>`. The revision goes back with a request about the page. */
export interface PageIdentity {
  page: SharedPage & { identityRevision: number };
}

/* ---- Claims ---- */

export type ClaimType = 'represent' | 'member' | 'correction' | 'recovery' | 'deletion';
export type ClaimRelationship = 'member' | 'manager' | 'representative';
export type ClaimStatus = 'requested' | 'pending' | 'changes_requested' | 'approved' | 'denied' | 'withdrawn';

export interface ProposedPage {
  name: string;
  bio: string;
  hometown: string;
  genres: string[];
  links: string[];
  sceneId?: string;
  partnerType?: string;
}

/** A connection request as lists show it. */
export interface ClaimSummary {
  id: string;
  kind: PageKind;
  page?: SharedPage;
  proposedPage?: ProposedPage;
  requestType: ClaimType;
  status: ClaimStatus;
  nextStep: string;
  requester: { username: string };
  created: string;
}

/** `GET /page-claims/<id>`. */
export interface PageClaim extends ClaimSummary {
  revision: number;
  relationship: ClaimRelationship;
  /** The reviewer's latest. */
  reason: string;
  requestedActions: PageAction[];
  approvedActions: PageAction[];
  invitationId?: string;
  statement: string;
  evidenceLinks: string[];
  positions: string[];
  history: { created: string; to: ClaimStatus; reason: string }[];
}

/** `POST /page-claims`. */
export interface ClaimRequest {
  kind: string;
  /** Empty for a new page, as is the revision. */
  pageId: string;
  identityRevision: string;
  requestType: string;
  relationship: string;
  statement: string;
  evidenceLinks: string[];
  publicAssociation: boolean;
  requestedActions: string[];
  positions: string[];
  proposed: ProposedPage;
  submit: boolean;
}

/** `POST /page-claims/<id>`: what its requester changes, or what a reviewer decides. */
export interface ClaimChange {
  action: string;
  revision: number;
  /** The requester's. */
  statement?: string;
  evidenceLinks: string[];
  positions: string[];
  /** The reviewer's. */
  reason?: string;
  confirmation?: string;
  approvedActions: string[];
}

/* ---- The hub and the team ---- */

export interface PageNotice {
  id: string;
  href: string;
  body: string;
  seen: boolean;
}

export type InvitationState =
  'review_pending' | 'pending' | 'accepted' | 'declined' | 'cancelled' | 'denied' | 'expired';

export interface PageInvitation {
  id: string;
  revision: number;
  pageName: string;
  purpose: 'membership' | 'ownership';
  recipient: { username: string };
  state: InvitationState;
  expires: string;
  reason: string;
  actions: PageAction[];
  /** An owner gives up their ownership with this offer. */
  fromOwner: boolean;
  mine: boolean;
  canCancel: boolean;
}

/** `POST /page-invitations/<id>`. */
export interface InvitationAnswer {
  action: string;
  revision: number;
  publicAssociation: boolean;
}

/** `GET /page-hub`. In the review queue, `page` is that of the requests; elsewhere it is that of the notices. */
export interface PageHub {
  canReview: boolean;
  notices: { unread: number; items: PageNotice[]; hasMore: boolean };
  page: number;
  hasMore: boolean;
  invitations: PageInvitation[];
  pages: (SharedPage & { teamHref: string; canEdit: boolean })[];
  requests: ClaimSummary[];
}

export interface TeamMember {
  id: string;
  name: string;
  username: string;
  role: string;
  positions: string[];
  actions: PageAction[];
  publicAssociation: boolean;
  canEditPositions: boolean;
  canRemove: boolean;
}

export interface TeamChange {
  actorName: string;
  /** Begins with `page-team.`. */
  action: string;
  created: string;
  reason: string;
}

/** `GET /page-teams/<kind>/<id>`. */
export interface PageTeam {
  page: SharedPage;
  revision: number;
  legacyRightsNotice: string;
  unowned: boolean;
  members: TeamMember[];
  memberPage: number;
  hasMoreMembers: boolean;
  invitations: PageInvitation[];
  /** Member ids. */
  owners: string[];
  canManage: boolean;
  canArchive: boolean;
  canTransfer: boolean;
  history: TeamChange[];
}

/** `POST /page-teams/<kind>/<id>`. The optional fields come with the forms that ask for them. */
export interface PageTeamChange {
  action: string | undefined;
  userId: string | undefined;
  revision: number;
  actions: string[];
  visible: boolean;
  reason?: string;
  username?: string;
  fromOwner?: string;
  confirm?: string;
  confirmation?: string;
}

/** What a vendor's page says about its table. */
export interface VendorBrand {
  name: string;
  categories: string[];
}

/** `GET /organizations/<kind>/<id>`: vendor brands, media organizations and services. */
export interface OrganizationView {
  page: SharedPage & { bio: string; canEdit: boolean; canPublish: boolean; member: boolean };
  vendorBrand?: VendorBrand;
  posts: CommunityPost[];
  revision: number;
}
