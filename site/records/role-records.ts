/**
 * The roles workspace: what a member may do, the acts they work for and the shows they coordinate. Amounts are in
 * cents.
 */
import type { AskedItem, ConfirmedShow } from './band-records.ts';
import type { Day, Timestamp } from './show-records.ts';

export type RoleSection = 'roles' | 'artists' | 'shows' | 'history' | 'catalog';

export interface RolePaging {
  page: number;
  hasMore: boolean;
  total: number;
}

export interface RoleCard {
  /** A `reference_only` card grants nothing. */
  state: string;
  /** A public recognition, not private access. */
  publicBadge: boolean;
  name: string;
  task: string;
  scope: string;
  allowed: string[];
  forbidden: string[];
  qualificationSource: string;
  sources: { source: string; scope: string; expires?: Timestamp | undefined }[];
  removal: string;
  history: string;
  destination: string;
}

export interface ArtistRights {
  /** The reader may read the offers that were sent to the act. */
  read: boolean;
  member: boolean;
  advance: boolean;
  respond: boolean;
}

export type CoordinationRights = Record<'media' | 'venue' | 'finance' | 'production' | 'audit', boolean>;

export interface RoleShow {
  title: string;
  date: Day;
  timeZone: string;
  venue: string;
  showState: string;
  rights: Record<string, boolean>;
  review?: { scene: string; dateHref: string; datePending: boolean; phaseHref: string; phasePending: boolean };
  href: string;
}

/** `GET /workspace/roles`. */
export interface RoleWorkspaceView {
  section: RoleSection;
  q: string;
  admin: boolean;
  cards: RolePaging & { items: RoleCard[] };
  artists: {
    name: string;
    relationship: string;
    archived: boolean;
    rights: Pick<ArtistRights, 'read' | 'respond'>;
    href: string;
  }[];
  artistPaging: RolePaging;
  /** `reviewOnly`: the list is of assigned date requests and phases. */
  shows: RolePaging & { items: RoleShow[]; reviewOnly: boolean };
  history: RolePaging & { items: { action: string; at: Timestamp; label: string }[] };
}

/* ---- One act ---- */

export type OfferAnswer = 'accept' | 'decline' | 'question' | 'counter';

export interface OfferedShow {
  title: string;
  date: Day;
  timeZone: string;
  status: string;
  removed: boolean;
}

export interface SentOffer {
  id: string;
  title: string;
  status: string;
  event: OfferedShow;
  brief: string;
  expires: string;
  questions: { by: string; message: string }[];
  canRespond: boolean;
  canQuestion: boolean;
  /** The offer is addressed to the reader, who answers it in My Work. */
  personallyAddressed: boolean;
  history: { actor?: { name: string } | undefined; action: string; at: Timestamp }[];
}

export interface VisitInstructions {
  reportTo: string;
  loadInNote: string;
  travelNotes: string;
  resources: { label: string; url: string }[];
}

export type ArtistList = 'itinerary' | 'offers' | 'requests' | 'visits';

/** `GET /workspace/roles/artist/:id`. */
export interface ArtistWorkView {
  artist: { id: string; name: string; relationship: string };
  rights: ArtistRights;
  grants: { action: string; expires?: Timestamp }[];
  q: string;
  paging: Record<ArtistList, RolePaging>;
  itinerary: ConfirmedShow[];
  /** `stale`: the show changed after they were shared. */
  visits: (VisitInstructions & { show: { title: string }; stale: boolean; warning: string })[];
  offers: SentOffer[];
  requests: AskedItem[];
}

/** `POST /workspace/roles/artist/:id/preview`. */
export interface ArtistResponsePreview {
  action: OfferAnswer;
  artist: { name: string };
  event: OfferedShow;
  offer: { brief: string };
  note: string;
  warning: string;
  signature: string;
}

/* ---- One show ---- */

export interface ReadOnlyLedger {
  notice: string;
  net: number | null;
  netAfterCommitments: number | null;
  lines: {
    payee: string;
    status: string;
    basis: string;
    percent: number | null;
    amount: number | null;
    category: string;
    due: Day;
    settledAmount: number | null;
    paidOn: Day;
  }[];
  deals: { title: string; status: string; brief: string }[];
  canOpenSource: boolean;
}

export interface PublicationItem {
  title: string;
  status: string;
  channel: string;
  due: Day;
}

/** `GET /workspace/roles/show/:id`. Parts for which the reader has no right are left out. */
export interface ShowCoordinationView {
  event: { title: string; date: Day; timeZone: string; venue: string; status: string };
  productionOwner?: { name: string } | undefined;
  rights: CoordinationRights;
  /* For the right `media`. */
  tasks?: {
    title: string;
    status: string;
    owner?: { name: string } | undefined;
    due?: Day | null;
    canOpen: boolean;
    href?: string;
  }[];
  publication?: PublicationItem[];
  artwork?: { image: { thumb?: string; src: string }; rights: string } | undefined;
  venue?:
    | {
        name: string;
        publicHref: string;
        verified: Day;
        /** In the order in which they are read. */
        logistics: Record<string, string | boolean>;
        holds: { venue: string; date: Day; status: string }[];
      }
    | undefined;
  finances?: ReadOnlyLedger | undefined;
  /** For the right `production`. */
  artists?: { id: string; name: string }[];
  /** For the right `audit`. */
  auditHref?: string;
}

/** `GET /workspace/roles/show/:id/visit`. The write sends both revisions back. */
export interface VisitInstructionsEditor {
  artistId: string;
  /** 0 while nothing was ever shared. */
  revision: number;
  projectRevision: number;
  packet?: VisitInstructions | undefined;
}
