/** The technical packet, for a show's technical crew, its lead and its bands. */
import type { WorkPerson } from './production-store-records.ts';
import type { RunOfShowRow } from './run-of-show-records.ts';
import type { Day, Timestamp } from './show-records.ts';
import type { NamedPerson } from './volunteer-records.ts';

type Somebody = NamedPerson | null | undefined;

export interface ProductionFact {
  /** The keys for a band are `band:<id>:input` and `band:<id>:stage`. */
  key: string;
  label: string;
  artistId?: string | undefined;
  artist?: string | undefined;
  status: 'missing' | 'requested' | 'confirmed';
  value: string;
  /** Its source changed after it was confirmed. */
  changed: boolean;
  owner?: Somebody;
  ownerId?: string | undefined;
  due?: Day | undefined;
  dueSource?: string | undefined;
  source?: string | undefined;
  /** Absent until it is changed for the first time. */
  updated?: Timestamp | undefined;
  updatedBy?: Somebody;
  /** The value is stored on another sheet, at `sourceHref`. */
  canonical: boolean;
  sourceHref?: string | undefined;
  revision: number;
}

export interface PacketDocument {
  /** Empty for the whole show. */
  artistId: string;
  name: string;
  href: string;
  source?: string | undefined;
  owner?: Somebody;
  version?: string | undefined;
  /** A supplied link, not a file. */
  external: boolean;
}

export interface ShiftUpdate {
  id: string;
  kind: 'arrival' | 'equipment' | 'schedule' | 'completion';
  status: 'open' | 'resolved' | 'changes_requested' | 'confirmed';
  owner?: Somebody;
  at: Timestamp;
  packetVersion: string;
  message?: string | undefined;
  response?: string | undefined;
  revision: number;
}

export interface BandAdvance {
  artist: string;
  notes?: string | undefined;
  arrival?: string | undefined;
  owner?: Somebody;
  updated?: Timestamp | undefined;
}

/** `GET /workspace/technical/show/:id`, and `…/artist/:band` for a band's view. */
export interface TechnicalPacket {
  event: Record<'id' | 'title' | 'date' | 'venue' | 'timeZone' | 'status', string>;
  artistId?: string | undefined;
  version: string;
  generatedAt: Timestamp;
  /** Changes with everything in the packet that matters. */
  basis: string;
  activityRevision: string;
  manage: boolean;
  canEdit: boolean;
  canAcknowledge: boolean;
  canConfirmCompletion: boolean;
  acknowledgement: { current: boolean; at?: Timestamp | undefined; needsReview: boolean };
  publicTiming: { start: string; doors?: string | undefined } | null;
  shifts: (Record<'id' | 'role' | 'date' | 'call' | 'start' | 'out' | 'status', string> & {
    location?: string | undefined;
    pendingTerms: boolean;
  })[];
  schedule: (Pick<RunOfShowRow, 'time' | 'kind' | 'activity' | 'owner'> & {
    end?: string | undefined;
    dayOffset?: number | undefined;
  })[];
  lead: NamedPerson | null;
  contact: NamedPerson | null;
  contactId: string;
  contactRevision: number;
  people: WorkPerson[];
  artists: { id: string; name: string }[];
  documents: (PacketDocument & { artist: string; kind: 'input-list' | 'stage-plot'; updated: Timestamp })[];
  files: (PacketDocument & { label?: string | undefined; at: Timestamp })[];
  sections: ProductionFact[];
  issues: ShiftUpdate[];
  legacyAdvance?: BandAdvance[] | undefined;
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
