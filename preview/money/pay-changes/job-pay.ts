/** Converts the pay of a job between its stored form and that of a pay request. */
import { hourlyTerms } from '../../../site/money/shared/payout-terms.ts';
import type { PayTerms } from '../../../site/records/pay-change-records.ts';
import type { PayoutTerms } from '../../../site/records/payout-records.ts';

/**
 * Gives undefined when there is no expected payout, even if a rate is set. An expected payout of 0
 * still counts as pay.
 */
export const askablePay = (pay: PayoutTerms): PayTerms | undefined => {
  const { expectedPayout: total, payoutRate, payoutMinutes, paymentMethod: method } = pay;
  const basis = pay.payoutBasis === 'hourly' ? 'hourly' : 'flat';
  if (total == null) return undefined;
  // A flat job often has no rate of its own: an expected payout of 5000 alone gives rate 5000 and
  // total 5000.
  return { basis, total, rate: payoutRate ?? total, minutes: payoutMinutes ?? undefined, ...(method && { method }) };
};

/**
 * The total passed in is ignored. Hourly pay is worked out again from rate and minutes, and flat
 * pay takes its rate as the expected payout.
 */
export const agreedPay = ({ basis, rate, minutes, method }: PayTerms): PayoutTerms => ({
  ...(basis === 'hourly' ? hourlyTerms(rate ?? 0, minutes ?? 0) : { payoutBasis: basis, expectedPayout: rate }),
  ...(method && { paymentMethod: method }),
});
