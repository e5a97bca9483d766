/** The terms of a shift, with calculated values that are not sent to pages. */
import type { OfferedPay } from '../../../site/records/open-work-records.ts';
import type { ShiftTerms } from '../../../site/records/shift-records.ts';
import type { Timestamp } from '../../../site/records/show-records.ts';
import type { TaskTerms } from '../../../site/records/volunteer-records.ts';

export interface StoredTerms extends ShiftTerms {
  /** Empty when work starts at the call. */
  start: string;
  currency: string;
  /** The way of payment that a pay change agreed on. */
  paymentMethod?: string;
  startsAt: Timestamp;
  endsAt: Timestamp;
  durationMinutes: number;
}

export const shownTerms = ({
  paymentMethod,
  startsAt,
  endsAt,
  durationMinutes,
  start,
  ...terms
}: StoredTerms): ShiftTerms => ({ ...terms, ...(start && { start }) });

export const offeredPay = (terms: StoredTerms): OfferedPay => {
  const { compensation, payoutBasis, payoutRate, expectedPayout, benefits } = terms;
  return {
    compensation,
    ...(compensation === 'paid' && { payoutBasis, payoutRate }),
    ...(payoutBasis === 'hourly' && { expectedPayout }),
    ...(benefits && { benefits }),
  };
};

/** The part of the terms that a list of tasks shows. */
export const taskTerms = (terms: StoredTerms): TaskTerms => {
  const { date, call, out, timeZone, location, durationMinutes } = terms;
  return { ...offeredPay(terms), date, call, out, timeZone, location, durationMinutes };
};
