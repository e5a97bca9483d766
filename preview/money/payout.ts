/** Turns the pay fields of a form into stored cents. */
import { hourlyTerms, typedCents } from '../../site/money/shared/payout-terms.ts';
import type { PayoutTerms } from '../../site/records/payout-records.ts';
import { oneOf, refuse } from '../server/http.ts';

interface PayFields {
  payoutBasis?: unknown;
  expectedPayout?: unknown;
  payoutHours?: unknown;
}

const none = { expectedPayout: null, payoutBasis: undefined, payoutRate: undefined, payoutMinutes: undefined };

/**
 * Reads the pay fields to change. Empty if none was sent; all cleared if the pay type is empty. Shifts pass their
 * `minutes`, other forms send the hours.
 */
export const payoutFrom = (sent: PayFields, minutes?: number): PayoutTerms => {
  if (sent.payoutBasis === undefined && sent.expectedPayout === undefined) return {};
  const amount = String(sent.expectedPayout ?? '').trim();
  if (!sent.payoutBasis && !amount) return { ...none };
  const basis = oneOf(['flat', 'hourly'], sent.payoutBasis, 'Choose a pay type for this amount.');
  const cents = typedCents(amount) ?? refuse(400, 'Enter a dollar amount with up to two decimal places.');
  if (basis === 'flat') return { ...none, payoutBasis: basis, expectedPayout: cents };
  if (minutes !== undefined)
    return minutes > 0 ? hourlyTerms(cents, minutes) : refuse(400, 'Hourly pay needs a start and an end time.');
  const hours = Number(sent.payoutHours);
  if (!(hours >= 0.02 && hours <= 999)) refuse(400, 'Enter the estimated hours, from 0.02 to 999.');
  return hourlyTerms(cents, Math.round(hours * 60));
};
