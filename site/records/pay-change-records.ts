/** A request for other pay on an offer. Amounts are whole cents. */
import type { ScheduleCheck } from './shift-records.ts';
import type { Timestamp } from './show-records.ts';

export type PayChangeState = 'pending' | 'declined' | 'approved' | 'superseded' | 'expired';

export interface PayTerms {
  basis: 'flat' | 'hourly';
  /** The flat amount, or the rate of an hour. */
  rate: number | null;
  total: number | null;
  currency?: string;
  /** Absent when the offer's own terms apply. */
  method?: string | undefined;
  minutes?: number | undefined;
}

/** `GET /workspace/pay-changes/:type/:id`: the pay receipt of an offer. */
export interface PayChangeRequest {
  name: string;
  event: string;
  /** The state of the latest request. */
  state?: PayChangeState | undefined;
  revision: number;
  offerRevision: number;
  original: PayTerms;
  proposed?: PayTerms | undefined;
  decision?: string | undefined;
  submittedAt?: Timestamp | undefined;
  decidedAt?: Timestamp | undefined;
  acceptedVersion?: string | number | undefined;
  originalHref: string;
  own: boolean;
  offerActive: boolean;
  canRequest: boolean;
  canReview: boolean;
  fixedHours: boolean;
  offeredHours?: number | undefined;
  schedule?: ScheduleCheck | undefined;
  requiresPreparation: boolean;
  history: { state: string; at?: Timestamp; original: PayTerms; proposed: PayTerms }[];
}

/** `POST /workspace/pay-changes/:type/:id`. */
export interface PayChangeAction {
  action: string;
  confirm: boolean;
  requirementsConfirmed: boolean;
  revision: number;
  offerRevision: number;
  requestId: string;
  /* Only with a request. */
  basis?: string;
  rate?: string;
  hours?: string;
  method?: string;
  scheduleAck?: string;
  /** Only with a decision. */
  note?: string;
}

/** `GET /workspace/pay-changes`. */
export interface PayChangeList {
  mode: 'pending' | 'history';
  page: number;
  total: number;
  items: { href: string; title: string; event: string; state: PayChangeState; deadline: string }[];
}
