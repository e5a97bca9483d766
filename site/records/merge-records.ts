/** Finding, comparing and merging records that stand for one real band, venue or show. */

export type RecordKind = 'artist' | 'venue' | 'event';

export interface SelectableRecord {
  id: string;
  name: string;
  location: string;
}

export interface DuplicatePair {
  a: SelectableRecord;
  b: SelectableRecord;
  /** Why they look alike. */
  reason: string;
  differentLocation: boolean;
}

export interface MergeJournalEntry {
  id: string;
  kind: RecordKind;
  /** The merged record, and the one that was kept. */
  source_id: string;
  target_id: string;
  /** `merged` for as long as it can be undone. */
  state: string;
  created: string;
  reason: string;
}

export interface GenreRule {
  label: string;
  aliases: string[];
}

/** `GET /admin/records`; its pages count from 0. */
export interface RecordList {
  records: SelectableRecord[];
  recordTotal: number;
  items: DuplicatePair[];
  total: number;
  genres?: { rules: GenreRule[]; revision: number };
  history: MergeJournalEntry[];
}

export type Side = 'keep' | 'merge';

/** What is being reviewed. */
export interface ReviewState {
  kind: RecordKind;
  q: string;
  page: number;
  pair: [string, string] | null;
  keepId: string;
  mergeId: string;
  /** Whose value wins, by field. */
  choices: Record<string, Side>;
}

/** `POST /admin/records`. */
export interface RecordMerge extends Partial<ReviewState> {
  action: 'preview' | 'merge' | 'distinct' | 'undo' | 'genres' | 'venue-site';
  reason?: string;
  token?: string;
  confirmSame?: boolean;
  /** A journal entry, or a venue. */
  id?: string;
  label?: string;
  aliases?: string[];
  revision?: number;
  siteId?: string;
  siteName?: string;
  room?: string;
  requestId?: string;
}

export interface RecordIdentity {
  name: string;
  location: string;
  date?: string;
  sources: string[];
  updated: string;
  genres: string[];
  links: string[];
}

export interface MergePreview extends Record<Side, RecordIdentity> {
  relatedShows: Record<Side, { id: string; title: string; date: string }[]>;
  /** Rows by table. */
  linked: Record<Side, Record<string, number>>;
  counts: Record<string, number>;
  collisions: number;
  conflicts: { field: string; keep: unknown; merge: unknown; combined: boolean }[];
  recovery: string;
  token: string;
}

export interface MergeReceipt {
  message?: string;
  destination?: string;
  recovery?: string;
}

/** `GET /admin/records/venue-site`. */
export interface VenueSite {
  record: { id: string; siteId: string; room: string };
  token: string;
}
