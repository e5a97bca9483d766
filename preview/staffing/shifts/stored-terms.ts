/** The terms of a shift with what the server works out from them, which it keeps to itself. */
import type { ShiftTerms } from '../../../site/records/shift-records.ts';
import type { Timestamp } from '../../../site/records/show-records.ts';

export interface StoredTerms extends ShiftTerms {
  /** The way of payment that a pay change agreed on. */
  paymentMethod?: string;
  startsAt: Timestamp;
  endsAt: Timestamp;
  durationMinutes: number;
}

export const shownTerms = ({ paymentMethod, startsAt, endsAt, durationMinutes, ...terms }: StoredTerms): ShiftTerms =>
  terms;
