/** The pages of promoters and partners, and their credits on shows. */
import type { CommunityPost } from './post-records.ts';
import type { PageShow } from './venue-records.ts';

export type OrganizationKind = 'promoter' | 'partner';

export type PartnerType = 'publisher' | 'label' | 'booking_agency' | 'ticket_provider' | 'other';

export type ContactPurpose = 'booking' | 'press' | 'support' | 'management';

/** What its editors write. */
export interface OrganizationValues {
  name: string;
  sceneId: string;
  serviceArea: string;
  partnerType: PartnerType | '';
  bio: string;
  genres: string[];
  website: string;
  /** Where questions about tickets and arrival go. */
  contactUrl: string;
  supportUrl: string;
  links: string[];
  /** Media ids. */
  photo: string;
  banner: string;
  photoCredit: string;
  bannerCredit: string;
}

/** Member ids; empty where nobody is listed. */
export type OrganizationContacts = Record<ContactPurpose, string>;

/** The stored record of an organization. A new one has little more than its name. */
export interface OrganizationRecord extends Partial<OrganizationValues> {
  id: string;
  name: string;
  sceneId: string;
  contacts?: OrganizationContacts;
  revision?: number;
}

/** An organization as the server sends it. Texts that its editors have not written are missing. */
export interface PublicOrganization extends Partial<Omit<OrganizationValues, 'name' | 'sceneId' | 'photo' | 'banner'>> {
  kind: OrganizationKind;
  id: string;
  name: string;
  status: string;
  scene?: string;
  /** An accepted owner is on file. */
  claimed: boolean;
  image?: string;
  bannerUrl?: string;
  contacts: { purpose: ContactPurpose; href: string; name: string; username: string }[];
  verification: { verified: boolean; summary: string; explanation: string };
}

export interface RepresentationDecision {
  at: string;
  reason: string;
  representativeId: string;
  evidence: string[];
}

export interface OrganizationShow extends PageShow {
  /** The venue's name. */
  venue?: string;
}

/** `GET /organization-profiles/<kind>/<id>`. */
export interface OrganizationPageView {
  page: PublicOrganization;
  shows: OrganizationShow[];
  pagination: Record<'upcoming' | 'past', { page: number; hasMore: boolean }>;
  posts: CommunityPost[];
  followPreference: { sceneOnly: boolean; notifications: boolean };
  member: boolean;
  canEdit: boolean;
  canPublish: boolean;
  canManage: boolean;
  canVerify: boolean;
  managedVenues: { id: string; name: string }[];
  revision: number;
  verificationRevision: number;
  /** Only with `canEdit`. */
  editor?: {
    raw: Partial<OrganizationValues>;
    scenes: { id: string; name: string }[];
    people: { id: string; name: string; username: string }[];
    contacts: Partial<OrganizationContacts>;
  };
  /** Both only with `canVerify`. */
  verification?: { state: string; stored?: RepresentationDecision };
  representatives?: { id: string; name: string }[];
}

/* ---- Credits ---- */

export interface OrganizerCredit {
  id: string;
  organizationId: string;
  role: string;
  state: 'pending' | 'accepted' | 'declined' | 'removed';
  /** The show's date changed after the credit: it is hidden until it is reviewed again. */
  staleDate?: boolean;
  reason: string;
  revision: number;
  /** On a show's panel: the viewer may accept or decline. */
  canResolve?: boolean;
  /** Absent when the show is no longer available. */
  show?: { title: string; date: string };
  /** In the organization's list: the show's date as the credit has it on record. */
  date?: string;
}

export interface PublicCredit {
  name: string;
  href: string;
  role: string;
}

/** `GET /organization-profiles/promoter/<id>/credits`. */
export interface OrganizerCreditList {
  items: OrganizerCredit[];
  page: number;
  hasMore: boolean;
}

/** `GET /organization-show-credits/<show id>`. */
export interface OrganizationShowCredits {
  credits: PublicCredit[];
  canPropose: boolean;
  requests: OrganizerCredit[];
  choices: { id: string; name: string }[];
  revision: string;
  date: string;
}
