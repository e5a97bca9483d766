/** Two records of one date that may be one show, and what merging them would do. */
import type { MergeJournalEntry, Side } from './merge-records.ts';
import type { Day } from './show-records.ts';

export interface ShowIdentity {
  id: string;
  name: string;
  date: Day;
  venue?: string;
  time?: string;
  published: boolean;
}

export interface DuplicateShowPair {
  a: ShowIdentity;
  b: ShowIdentity;
  /** Why they look alike. */
  evidence: string[];
  /** Why they cannot be merged; empty when they can. */
  blocked?: string;
}

/** `GET /workspace/duplicate-shows` and `/admin/records?view=duplicate-shows`. Pages count from 0. */
export interface DuplicateShowList {
  items: DuplicateShowPair[];
  q: string;
  date: string;
  /** In Crew HQ: the productions that may be compared by hand. */
  records?: ShowIdentity[];
  total: number;
  page: number;
  history: Pick<MergeJournalEntry, 'id' | 'source_id' | 'target_id' | 'state' | 'reason'>[];
}

export interface ShowFact {
  name: string;
  value: string;
  image?: string;
}

export interface ShowMergeField extends Record<Side, ShowFact[]> {
  id: string;
  label: string;
  choice: Side;
}

export interface ShowMergePlan {
  /** The editable details that differ. */
  showFields: ShowMergeField[];
  /** The rows that move, by relationship. */
  counts: Record<string, number>;
  collisions: number;
  /** One of the two is public, so its facts are kept. */
  listing: boolean;
  blocked: string[];
  token: string;
}

export interface ShowMergeResult {
  message?: string;
  /** The address of the kept show. */
  destination?: string;
}
