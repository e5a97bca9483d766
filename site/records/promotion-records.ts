/** Promotion: planned items, flyer exports, kits for the bands, the editor of stories and the home page's layouts. */
import type { FeatureSlot } from './show-answers.ts';
import type { HomepageFeature } from './show-records.ts';
import type { StoryFacts } from './story-records.ts';

export type PromoState =
  | 'draft'
  | 'needs_review'
  | 'approved'
  | 'scheduled_external'
  | 'published'
  | 'confirmed_published'
  | 'failed'
  | 'cancelled';

export interface Named {
  id: string;
  name: string;
}

export interface PromoShow {
  id: string;
  title: string;
  date: string;
  timeZone: string;
}

export interface Paged<Row> {
  items: Row[];
  total: number;
  page: number;
  more: boolean;
}

export interface PromoHistoryEntry extends Record<'from' | 'at' | 'reason' | 'copy' | 'proof' | 'evidence', string> {
  to: PromoState;
}

export type PromoItemRights = Record<'edit' | 'record' | 'review' | 'confirm', boolean>;

export interface PromoItem
  extends Record<'id' | 'eventId' | 'title' | 'label' | 'channel' | 'purpose' | 'due' | 'next', string>,
    Record<'copy' | 'metricTag' | 'destination' | 'audience' | 'proof' | 'evidence', string> {
  state: PromoState;
  /** The show's facts have not changed since the caption was written. */
  current: boolean;
  staleAsset: boolean;
  event: Pick<PromoShow, 'title' | 'timeZone'>;
  owner?: Named | undefined;
  author?: Named | undefined;
  approver?: Named | undefined;
  dueAt?: string | undefined;
  scheduledAt?: string | undefined;
  /** The day for which it is scheduled elsewhere, or else the day it is due. */
  calendarDate: string;
  calendarTime: string;
  asset?: Pick<PromoAsset, 'id' | 'format' | 'versionLabel'> | undefined;
  lastError?: string | undefined;
  rights: PromoItemRights;
  revision: number;
  /** The oldest first. Lists leave it empty. */
  history: PromoHistoryEntry[];
}

export interface PromoAsset extends Record<'id' | 'format' | 'version', string> {
  /** Absent until a version is approved. */
  versionLabel?: string | undefined;
  credit?: string | undefined;
  /** The permission to reuse the file. */
  usage?: string | undefined;
  mime?: string | undefined;
  /** The assignment that it came from. */
  taskId?: string | undefined;
  ready: boolean;
  stale: boolean;
  /** A link to a file that is stored elsewhere. */
  external: boolean;
  creditUrl?: string | undefined;
  bytes?: number | undefined;
}

export type PromoExport = { credit?: string | undefined } & (
  | { url: string }
  | (Record<'base64' | 'mime' | 'name', string> & { usage?: string | undefined })
);

export type PromoShowFacts = Record<'title' | 'date' | 'time' | 'venue' | 'age' | 'lineup' | 'ticketUrl', string>;

export interface PromoItemView {
  item?: PromoItem;
  event: Omit<PromoShow, 'id'>;
  facts: PromoShowFacts;
  people: Named[];
  assets: PromoAsset[];
  /** For a new item. */
  caption?: { copy: string };
}

/** A show that the reader promotes. */
export type ListedPromoShow = Omit<PromoShow, 'timeZone'>;

export interface PromoIndexView extends Record<'q' | 'show' | 'owner' | 'start' | 'end', string> {
  shows: ListedPromoShow[];
  people: Named[];
  counts: Record<'total' | 'ready' | 'attention', number>;
  rows: Paged<PromoItem>;
  canEditorial: boolean;
}

export interface PromoPackage extends Record<'id' | 'link' | 'caption' | 'credits', string> {
  version: number;
  revision: number;
  assets: PromoAsset[];
}

export interface PromoKit {
  id: string;
  version: number;
  revision: number;
  status: string;
  current: boolean;
  sharedArtists: string[];
  shareWithdrawn: boolean;
}

export interface FactChanges {
  changes: Record<'label' | 'before' | 'after', string>[];
  savedAlerts: string;
  basis: string;
}

export interface PromoShowView {
  facts: PromoShowFacts;
  event: Pick<PromoShow, 'date' | 'timeZone'>;
  next: string;
  nextHref?: string | undefined;
  rights: Record<'assign' | 'edit' | 'coordinate', boolean>;
  announcement: { state: string; allowed: boolean };
  bands: { name: string; instagram: string }[];
  items: PromoItem[];
  assets: PromoAsset[];
  publishedSurfaces?:
    | (Record<'href' | 'date' | 'homepage' | 'credit', string> & {
        share: Record<'title' | 'description' | 'imageAlt' | 'imagePath', string>;
      })
    | undefined;
  promoPackage?: PromoPackage | undefined;
  packs: PromoKit[];
  artists: Named[];
  people: Named[];
  changes: FactChanges;
}

/** What a decision, a sharing, a correction or a publication would do. */
export interface PromoPreview {
  signature: string;
  effect?: string;
  warning?: string;
  copy?: string;
  destination?: string;
  audience?: string | { name: string; recipients: string[] }[];
  scheduledAt?: string | undefined;
  assets?: Pick<PromoAsset, 'format' | 'credit' | 'usage'>[];
  curator?: string;
  criteria?: string;
}

export interface ArtistKits {
  artist: { name: string };
  rows: Paged<{ id: string; version: number; event: Pick<PromoShow, 'title' | 'date'> }>;
}

export interface ArtistKit {
  event: PromoShowFacts & Pick<PromoShow, 'timeZone'>;
  /** By channel. */
  copy: Record<string, string>;
  assets: PromoAsset[];
  notice: string;
}

export interface ReferralReport {
  notice: string;
  verifiedShowAttendance?: number | undefined;
  report?: Record<'source' | 'start' | 'end', string> | undefined;
  links: { label: string; clicks: number; attributableOrders?: number | undefined }[];
}

/* ---- Stories ---- */

export interface StoryList
  extends Paged<Record<'id' | 'title' | 'kind', string> & { published: boolean; curator?: string | undefined }> {
  q: string;
}

type DraftFacts = Pick<StoryFacts, 'kind' | 'curatorCredit' | 'criteria' | 'validThrough' | 'eventIds'>;

/** A new story has none of these yet. */
export interface StoryDraft {
  entry: Partial<Record<'title' | 'credit' | 'body', string>> & {
    editorial?: Partial<DraftFacts> & {
      /** For scene packs only. */
      sceneEntries?: string[] | undefined;
    };
  };
  revision: string;
  published: boolean;
  /** What a scene pack may contain. */
  sceneOptions?: (Named & { kind: string })[];
  events: Omit<PromoShow, 'timeZone'>[];
  history: { action: string; by?: { name: string } | undefined; at: string; reason: string }[];
}

/* ---- The home page ---- */

export type LayoutMode = HomepageFeature['mode'];

export type NamedFiles = Partial<Record<FeatureSlot, { filename: string }>>;

export interface HomepageLayout {
  show: Pick<PromoShow, 'id' | 'title'>;
  mode: LayoutMode;
  draft: NamedFiles;
  /** The mode of an approved request that was copied into the draft and not saved yet. */
  requestedMode?: LayoutMode | undefined;
  revision: number;
}

export interface HomepageShows {
  shows: (Omit<PromoShow, 'timeZone'> & { mode: LayoutMode })[];
}

export interface FeatureRequestReview extends Omit<PromoShow, 'timeZone'> {
  mode: LayoutMode;
  note: string;
  media: NamedFiles;
  canApprove: boolean;
  revision: number;
}
