/** Calculates the amount that a line's terms result in. All pages with such an amount use this. */
import { moneyLabel } from '../../site/kit/forms/money.ts';
import { hoursLabel } from '../../site/money/shared/line-terms.ts';
import { hourlyPay } from '../../site/money/shared/payout-terms.ts';
import type { AgreedPay, LineTerms, Payment, WorkedHours } from '../../site/records/finance-records.ts';

/** Stored terms have every field; open ones are `null` or empty. */
export type KeptPay = Required<AgreedPay>;
export type KeptTerms = Required<LineTerms>;

/** The terms for a response, without the open fields. */
export const agreedOf = <Terms extends Partial<LineTerms>>(terms: Required<Terms>): Terms =>
  Object.fromEntries(Object.entries(terms).filter(([, value]) => value !== null && value !== '')) as Terms;

/** The amounts that revenue shares are calculated from. */
export interface Pools {
  net: number | null;
  gross: number | null;
}

export interface Calculation {
  amount: number | null;
  formula: string;
  missing: string[];
}

interface Reckoned {
  terms: KeptPay;
  hours?: (WorkedHours & { evidence: string }) | undefined;
}

const open = (formula: string, ...missing: (string | false)[]): Calculation => ({
  amount: null,
  formula,
  missing: missing.filter((text) => text !== false),
});

const known = (amount: number, formula: string): Calculation => ({ amount, formula, missing: [] });

const flatOf = ({ amount }: KeptPay): Calculation =>
  amount === null ? open('Flat amount', 'Enter the flat amount.') : known(amount, `${moneyLabel(amount)} flat`);

const hourlyOf = ({ rate }: KeptPay, minutes: number | null): Calculation =>
  rate === null || minutes === null
    ? open(
        `${moneyLabel(rate, { empty: 'Rate' })} per hour × approved hours`,
        rate === null && 'Enter the hourly rate.',
        minutes === null && 'The actual hours are not approved yet.',
      )
    : known(hourlyPay(rate, minutes), `${moneyLabel(rate)} per hour × ${hoursLabel(minutes)} hours`);

const poolNames = { '': 'its base', net: 'net revenue', gross: 'gross revenue', custom: 'the custom base' };

const shareOf = ({ percentBps, splitPool, customPool }: KeptPay, pools: Pools): Calculation => {
  const pool = { '': null, ...pools, custom: customPool }[splitPool];
  const formula = `${percentBps === null ? 'A share' : `${percentBps / 100}%`} of ${poolNames[splitPool]}`;
  if (percentBps !== null && pool !== null)
    return known(Math.round((Math.max(0, pool) * percentBps) / 10_000), `${formula} (${moneyLabel(pool)})`);
  const lacking = { '': 'Choose the split base.', custom: 'Enter the custom split base.' }[splitPool as string];
  return open(
    formula,
    percentBps === null && 'Enter the split percentage.',
    pool === null && (lacking ?? 'The revenue is not reconciled yet.'),
  );
};

const sumOfParts = (one: Calculation, other: Calculation): Calculation => ({
  amount: one.amount === null || other.amount === null ? null : one.amount + other.amount,
  formula: `${one.formula} + ${other.formula}`,
  missing: [...one.missing, ...other.missing],
});

/** Hourly work counts with its approved hours. With `projected`, submitted or planned hours are used until then. */
export const calculate = ({ terms, hours }: Reckoned, pools: Pools, projected = false): Calculation => {
  const approved = hours?.status === 'approved' ? hours.minutes : null;
  const minutes = projected ? (hours?.minutes ?? terms.plannedMinutes) : approved;
  const isMoney = terms.basis !== 'unpaid' && terms.basis !== 'benefit';
  if (isMoney && terms.currency !== 'USD')
    return open('No exchange rate is assumed', `Review the currency (${terms.currency || 'not recorded'}).`);
  return {
    unknown: () => open('No rate basis is agreed', 'Agree a rate basis.'),
    flat: () => flatOf(terms),
    hourly: () => hourlyOf(terms, minutes),
    split: () => shareOf(terms, pools),
    flat_plus_split: () => sumOfParts(flatOf(terms), shareOf(terms, pools)),
    unpaid: () => known(0, 'Agreed as unpaid'),
    benefit: () => known(0, 'Comp benefit, no money'),
  }[terms.basis]();
};

/** Payouts less refunds, without those that were corrected. */
export const paidSoFar = ({ payments }: { payments: Payment[] }): number =>
  payments.reduce(
    (sum, { direction, amount, reversed }) => sum + (reversed ? 0 : direction === 'payout' ? amount : -amount),
    0,
  );

type RecordedLine = Reckoned & { status: string; payments: Payment[] };

/** What is owed on a line, and its projection: an estimate until the amount owed is known. */
export const amountsOf = (line: RecordedLine, reconciled: Pools, expected: Pools) => {
  const calculated = calculate(line, reconciled);
  // The operations desk can pay a share before there is a policy. Then the amount is whatever was paid.
  const isAsPaid = calculated.amount === null && line.status === 'paid';
  const calculation = isAsPaid ? { ...calculated, amount: paidSoFar(line), missing: [] } : calculated;
  const projection = calculation.amount === null ? calculate(line, expected, true) : calculation;
  return { calculation, projection };
};

/** `null` if one of the amounts is unknown. */
export const totalOf = (amounts: (number | null)[]): number | null =>
  amounts.reduce((sum, amount) => (sum === null || amount === null ? null : sum + amount), 0);

/** The share of the show's revenue that the terms promise, in hundredths of a percent. */
export const revenueShareOf = ({ basis, percentBps, splitPool }: KeptPay): number =>
  basis.endsWith('split') && splitPool !== 'custom' ? (percentBps ?? 0) : 0;
