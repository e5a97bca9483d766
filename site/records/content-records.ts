/** The Content Desk: a private working draft beside every public record. */
import type { BenefitDelivery } from './benefit-records.ts';
import type { VenueFact, VenueFactKey } from './page-records.ts';
import type { Scene } from './show-answers.ts';
import type { StoryFacts } from './story-records.ts';

export type ContentKind = 'event' | 'venue' | 'achievement' | 'reward' | 'gallery' | 'editorial';

export type ContentState = 'draft' | 'review' | 'scheduled' | 'published' | 'archived';

export type ContentIntent = 'save' | 'publish' | 'review' | 'schedule' | 'cancel_schedule' | 'version' | 'archive';

export type ContentFilters = Record<'q' | 'status' | 'scene' | 'source' | 'order' | 'from' | 'until', string>;

export interface ContentListRow {
  id: string;
  title: string;
  state: ContentState;
  published: boolean;
  hasDraft: boolean;
  date: string;
  source: string;
  summary: string;
  scheduleFailure: string;
  scheduledAt: string;
  /** A scene resource is edited on a screen of its own. */
  resourceHref?: string;
  version: string;
}

interface InSection {
  /** The sections that this member may open; all of them when absent. */
  sections?: { page: string }[];
  scenes: Pick<Scene, 'id' | 'name'>[];
}

/** `GET /admin/content-desk/<section>`. */
export interface ContentList extends InSection {
  filters: ContentFilters;
  sources: (string | [value: string, label: string])[];
  items: ContentListRow[];
  total: number;
  unfilteredTotal: number;
  number: number;
  more: boolean;
}

export type VenueGuide = Partial<Record<VenueFactKey, VenueFact>>;

export interface ShowFields {
  title: string;
  date: string;
  time: string;
  age: string;
  status: string;
  venueId: string;
  artistIds: string[];
  genres: string[];
  subtitle: string;
  description: string;
  url: string;
  keepEdits: boolean;
}

export interface VenueFields {
  name: string;
  website: string;
  address: string;
  manualOverride: boolean;
  guide: VenueGuide;
}

export interface StickerFields {
  name: string;
  description: string;
  criteria: { kind: string; threshold: number; eventId: string; contribution: string };
  automatic: boolean;
  artwork: string;
  artistCredit: { name: string; url: string };
  shape: string;
  artworkRightsConfirmed: boolean;
}

export interface BenefitFields {
  name: string;
  description: string;
  type: string;
  terms: string;
  limit: number;
  allocation: number;
  /** A day of the scene, or an instant. */
  expires: string;
  eventIds: string[];
  achievementIds: string[];
  roles: string[];
  /** `null` before anything of it was written. */
  benefit: Partial<BenefitDelivery> | null;
}

export interface GalleryFields {
  title: string;
  eventId: string;
  images: { id: string }[];
  /** Alternative texts by the photo's id. */
  imageAlts: Record<string, string>;
}

export interface StoryFields {
  title: string;
  credit: string;
  body: string;
  editorial: StoryFacts;
  /** The editor who answers for a scene resource; never public. */
  resourceOwnerId?: string | undefined;
}

/** The editable fields of a record: those of its kind. */
export type ContentFields = Partial<
  ShowFields & VenueFields & StickerFields & BenefitFields & GalleryFields & StoryFields & { sceneId: string }
>;

export interface RuleImpact {
  /** Stickers that were earned under the rule. */
  earned?: number;
  /** Places that were used, or not given back. */
  committedAllocation?: number;
  reviewRequired: { id: string; version: string; name: string; holder: string; state: string; terms: string }[];
  /** Of a sticker: the benefits that ask for it. */
  benefits?: { name: string }[];
}

export interface ContentHistoryRow {
  action: string;
  at: string;
  actor: string;
  reason: string;
  rule?: { before: unknown; after: unknown };
}

/** `GET /admin/content-desk/<section>/<id>`; the id `new` answers a blank record. */
export interface ContentEntry extends InSection {
  kind: ContentKind;
  entry: ContentFields;
  state: ContentState;
  published: boolean;
  source: { provider: string; notice: string; manualFields?: string[]; venueOverride?: boolean };
  scheduleFailure: string;
  scheduledAt?: string;
  links: { href: string; label: string }[];
  /** Of a sticker or a benefit. */
  current?: { ruleVersion?: number } | null;
  impact?: RuleImpact;
  history: ContentHistoryRow[];
  version: string;
  facts?: [key: VenueFactKey, label: string, type: string][];
  guide?: VenueGuide;
}

export interface ReviewedBenefit {
  id: string;
  version: string;
  decision: 'keep_original';
}

/** `POST /admin/content-desk/<section>/<id>`. */
export interface ContentChange {
  entry: ContentFields;
  intent: ContentIntent;
  version: string;
  reason: string;
  ruleMode: string;
  publishAt: string;
  creditConsent: boolean;
  reviewedBenefits: ReviewedBenefit[];
}

export interface ContentEffect {
  action: string;
  id: string;
  entry: Pick<ContentFields, 'title' | 'name' | 'body'>;
  effect: string;
  impact?: Pick<RuleImpact, 'earned' | 'committedAllocation'>;
  reviewedBenefits: ReviewedBenefit[];
  diff?: { field: string; before: unknown; after: unknown }[];
}

export interface ContentPreview extends ContentEffect {
  signature: string;
}

/** `POST /admin/content-desk/<section>`. */
export interface ContentBulkChange {
  change: string;
  sceneId: string;
  reason: string;
  items: { id: string; version: string }[];
  filters: ContentFilters & { page: number };
}

export interface ContentBulkPreview {
  count: number;
  scope: string;
  items: ContentEffect[];
  signature: string;
}
