/** Security and care: a show's brief, and the private reports of its crew. */
import type { WorkPerson } from './production-store-records.ts';
import type { Day, Timestamp } from './show-records.ts';
import type { NamedPerson } from './volunteer-records.ts';

/** `GET /workspace/safety`. */
export interface SafetyShowList {
  q: string;
  items: {
    title: string;
    date: Day;
    venue: string;
    href: string;
    shifts: Pick<SafetyShift, 'call' | 'out' | 'location'>[];
  }[];
  page: number;
  hasMore: boolean;
}

export interface SafetyShift extends Record<'id' | 'role' | 'date' | 'call' | 'out', string> {
  location?: string | undefined;
  briefing?: string | undefined;
}

export interface SafetyBriefField {
  key: string;
  label: string;
  /** Empty when missing. */
  value: string;
  source?: string | undefined;
  updated?: Timestamp | undefined;
  /** The show has moved to another venue since; `previousValue` is the fact for the former one. */
  changedVenue: boolean;
  previousValue?: string | undefined;
}

export interface SafetyReport extends Record<'day' | 'time' | 'location' | 'body', string> {
  id: string;
  status: 'draft' | 'submitted' | 'acknowledged' | 'resolved';
  /** A request for assistance. */
  help: boolean;
  title: string;
  /** The action taken. A request for assistance needs neither this nor `involved`. */
  immediate?: string | undefined;
  involved?: string | undefined;
  created: Timestamp;
  owner?: NamedPerson | undefined;
  reviewerId: string;
  recipient?: NamedPerson | undefined;
  /** The named reviewer still has the right to review. */
  reviewerCurrent: boolean;
  acknowledgedAt?: Timestamp | undefined;
  response?: string | undefined;
  handoffs: { at: Timestamp; reason: string }[];
  files: { href: string; name: string }[];
  canEdit: boolean;
  canReview: boolean;
  moderationId?: string | undefined;
  revision: number;
}

/** `GET /workspace/safety/show/:id`. */
export interface SafetyShowView {
  event: Record<'title' | 'date' | 'venue' | 'timeZone' | 'status', string>;
  shifts: SafetyShift[];
  manage: boolean;
  lead?: NamedPerson | undefined;
  fields: SafetyBriefField[];
  acknowledged: boolean;
  /** Identifies the brief as it is shown. */
  basis: string;
  revision: number;
  urgent: string;
  visibility: string;
  reviewers: WorkPerson[];
  canModerate: boolean;
  canReport: boolean;
  q: string;
  filter: string;
  total: number;
  reports: SafetyReport[];
  page: number;
  hasMore: boolean;
}
