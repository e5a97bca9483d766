/** The technical packet: what a show's technical crew, its lead and its bands work from. */
import type { WorkPerson } from './production-store-records.ts';
import type { RunOfShowRow } from './run-of-show-records.ts';
import type { Day, Timestamp } from './show-records.ts';
import type { NamedPerson } from './volunteer-records.ts';

type Somebody = NamedPerson | undefined;

export interface ProductionFact {
  /** Those of a band are `band:<id>:input` and `band:<id>:stage`. */
  key: string;
  label: string;
  artistId?: string | undefined;
  artist?: string | undefined;
  status: 'missing' | 'requested' | 'confirmed';
  value: string;
  /** Its source changed after it was confirmed. */
  changed: boolean;
  owner: Somebody;
  ownerId: string;
  due: Day;
  dueSource: string;
  source: string;
  updated: Timestamp;
  updatedBy: Somebody;
  /** Its value is kept on another sheet, at `sourceHref`. */
  canonical: boolean;
  sourceHref: string;
  revision: number;
}

export interface PacketDocument {
  artistId: string;
  name: string;
  href: string;
  source: string;
  owner: Somebody;
  version: string;
  /** A supplied link, not a file. */
  external: boolean;
}

export interface ShiftUpdate {
  id: string;
  kind: 'arrival' | 'equipment' | 'schedule' | 'completion';
  status: 'open' | 'resolved' | 'changes_requested' | 'confirmed';
  owner: Somebody;
  at: Timestamp;
  packetVersion: string;
  message: string;
  response: string;
  revision: number;
}

/** `GET /workspace/technical/show/:id`, and `…/artist/:band` for a band's view. */
export interface TechnicalPacket {
  event: Record<'id' | 'title' | 'date' | 'venue' | 'timeZone' | 'status', string>;
  artistId?: string | undefined;
  version: string;
  generatedAt: Timestamp;
  /** Stands for all that is material in it. */
  basis: string;
  activityRevision: string;
  manage: boolean;
  canEdit: boolean;
  canAcknowledge: boolean;
  canConfirmCompletion: boolean;
  acknowledgement: { current: boolean; at: Timestamp; needsReview: boolean };
  publicTiming: { start: string; doors?: string | undefined } | null;
  shifts: (Record<'id' | 'role' | 'date' | 'call' | 'start' | 'out' | 'location' | 'status', string> & {
    pendingTerms: boolean;
  })[];
  schedule: Omit<RunOfShowRow, 'notes'>[];
  lead: Somebody;
  contact: Somebody;
  contactId: string;
  contactRevision: number;
  people: WorkPerson[];
  artists: { id: string; name: string }[];
  documents: (PacketDocument & { artist: string; kind: 'input-list' | 'stage-plot'; updated: Timestamp })[];
  files: (PacketDocument & { label: string; at: Timestamp })[];
  sections: ProductionFact[];
  issues: ShiftUpdate[];
  legacyAdvance: { artist: string; notes: string; arrival: string; owner: Somebody; updated: Timestamp }[];
}

/** `GET /workspace/technical`. */
export interface TechnicalShiftList {
  q: string;
  history: boolean;
  page: number;
  hasMore: boolean;
  items: (Record<'title' | 'status' | 'date' | 'venue' | 'role' | 'call' | 'out' | 'timeZone' | 'href', string> & {
    cancelled: boolean;
  })[];
}
