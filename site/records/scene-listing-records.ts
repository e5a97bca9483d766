/** Scene resources and scene opportunities: two kinds of public listing, served by one family of screens. */
import type { StoryFields } from './content-records.ts';
import type { VenueFact } from './page-records.ts';
import type { NamedScene } from './page-team-records.ts';
import type { Day, Timestamp } from './show-records.ts';
import type { ResourceFacts, StoryFacts } from './story-records.ts';

export type SceneListingKind = 'resources' | 'opportunities';

/** A value, a value with its label, or a record. */
export type SceneChoice = string | [value: string, label: string] | { id: string; name?: string; title?: string };

export interface SceneChange {
  action: string;
  at: Timestamp;
  reason: string;
}

/** `GET /scene-resources`, `/scene-opportunities`, and `/manage` of both. */
export interface SceneListPage<Row = SceneResourceRow | SceneOpportunityRow> {
  notice: string;
  canManage: boolean;
  canCreate: boolean;
  filters: Record<'q' | 'topic' | 'purpose' | 'scene' | 'status', string>;
  /** For resources. */
  options?: { topics: SceneChoice[]; scenes: NamedScene[] };
  /** For opportunities. */
  purposes?: SceneChoice[];
  scenes?: NamedScene[];
  total: number;
  items: Row[];
  page: number;
  more: boolean;
}

/** A correction, a report or a response. */
export interface SceneReply {
  body: string;
  /** The same text as in `body`. */
  message: string;
  version: string | number;
  confirm: boolean;
  requestId: string;
}

export interface SceneEditPreview<Entry> {
  effect: string;
  /** The entry as it would be saved. */
  entry: Entry;
  publicContact?: { name: string };
  signature: string;
}

/* ---- Resources ---- */

export type Freshness = 'current' | 'needs_review' | 'owner_needed';

export interface SceneResourceRow {
  state: Freshness | 'archive_record' | 'draft' | 'review' | 'archived';
  topic: string;
  title: string;
  /** Its maintainer, if there is one, or the editorial credit of an archive record. */
  owner?: string | null;
  reviewedAt: Day;
  reviewBy: Day;
  href: string;
}

export interface ResourceVenue {
  id: string;
  name: string;
  generalArea?: string;
  location?: { municipality?: string };
  guide?: Record<string, Pick<VenueFact, 'state' | 'detail'> & { stale: boolean }> | null;
}

/** `GET /scene-resources/<id>`. */
export interface SceneResource extends Pick<ResourceFacts, 'topic' | 'reviewedAt' | 'reviewBy' | 'sources'> {
  id: string;
  title: string;
  version: string;
  scene: { name: string };
  kind: string;
  /** Absent while there is no maintainer. */
  owner?: string | null;
  contributor: string;
  editorialCredit: string;
  reviewContext: string;
  freshness: { state: Freshness };
  body: string;
  venues: ResourceVenue[];
  artists: { id: string; name: string }[];
  events: { id: string; title: string; date: Day }[];
  notice: string;
  canCorrect: boolean;
  canManage: boolean;
}

export interface ResourceEntry extends StoryFields {
  sceneId: string;
  resourceOwnerId: string;
  editorial: StoryFields['editorial'] & { resource: ResourceFacts };
}

/** Before the first save the editorial facts may be missing. */
type HeldResource = Omit<ResourceEntry, 'editorial'> & {
  editorial?: (Partial<Omit<StoryFacts, 'resource'>> & { resource?: Partial<ResourceFacts> | null }) | null;
};

/** `GET /scene-resources/<id or new>/edit`. */
export interface SceneResourceEdit {
  id: string;
  version: string;
  notice: string;
  history: SceneChange[];
  entry: HeldResource;
  options: Record<'kinds' | 'topics' | 'artists' | 'venues' | 'events', SceneChoice[]> &
    Record<'scenes' | 'owners', { id: string; name: string }[]>;
}

export interface ResourceSave {
  intent: string;
  version: string;
  reason: string;
  creditConsent: boolean;
  entry: HeldResource & { editorial: { resource: ResourceFacts } };
}

/* ---- Opportunities ---- */

export interface OpportunityBudget {
  budgetState: string;
  /** In US dollars. */
  budgetAmount: number | string;
}

/** `GET /scene-opportunities/<id>/respond`. */
export interface OpportunityBrief extends OpportunityBudget {
  title: string;
  terms: string;
  contact: { name: string };
  expiresAt: Timestamp;
  scene: { timeZone: string };
  version: number;
}

export interface SceneOpportunityRow extends Omit<OpportunityBrief, 'version'> {
  status: string;
  purpose: string;
  role: string;
  scene: { name: string; timeZone: string };
  href: string;
}

/** `GET /scene-opportunities/<id>`. */
export interface SceneOpportunity extends Omit<SceneOpportunityRow, 'href'> {
  id: string;
  version: number;
  genres: string[];
  dateState: string;
  date: Day;
  contact: { href: string; name: string };
  contactPreference: string;
  notice: string;
  canRespond: boolean;
  requiresAdultConfirmation: boolean;
  canEdit: boolean;
  canPause: boolean;
}

export interface OpportunityEntry
  extends OpportunityBudget,
    Pick<SceneOpportunity, 'title' | 'purpose' | 'role' | 'genres' | 'dateState' | 'date' | 'expiresAt' | 'terms'> {
  sceneId: string;
  contactKind: string;
  contactId: string;
  contactRole: string;
}

/** A new one may come without genres. */
export type HeldOpportunity = Omit<OpportunityEntry, 'genres'> & { genres?: string[] | null };

export interface OpportunityContact {
  kind: string;
  id: string;
  name: string;
  roles: string[];
}

/** `GET /scene-opportunities/<id or new>/edit`. */
export interface SceneOpportunityEdit {
  id: string;
  revision: number;
  notice: string;
  history: SceneChange[];
  canEdit: boolean;
  canPause: boolean;
  entry: HeldOpportunity;
  purposes: SceneChoice[];
  genres: SceneChoice[];
  scenes: NamedScene[];
  /** For its owner: their own listings that accept private inquiries. */
  contacts?: OpportunityContact[];
}

/** Staff texts are sent beside the entry, never in it. */
export interface OpportunitySave {
  intent: string;
  revision: number;
  reason: string;
  memberNotice: string;
  publicConsent: boolean;
  entry: HeldOpportunity;
}
