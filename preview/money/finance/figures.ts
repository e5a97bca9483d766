/**
 * Calculates a show's money from its lines, its sales and the accepted commitments. Closeout and statements use it too.
 */
import { path } from '../../../site/kit/answers.ts';
import { moneyLabel } from '../../../site/kit/forms/money.ts';
import type { Revenue } from '../../../site/records/finance-records.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { digest } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { amountsOf, type Pools, paidSoFar, totalOf } from '../line-amounts.ts';
import { isOwed, type PayLine } from '../pay-lines.ts';
import { projectedPools, reconciledPools, salesOf } from '../sales.ts';
import { sourcesOf } from './sources.ts';

export const financeHref = (show: string): string => path`#/work/finance/show/${show}`;

export const lineHref = ({ show, id }: PayLine): string => financeHref(show) + path`/line/${id}`;

/**
 * Gives the revenue and a sentence that explains it. Without a recorded deduction policy, tax and
 * exclusions are `null` and the formula names the parts without stating a result.
 */
const revenueOf = (town: Town, show: string): Revenue => {
  const sales = salesOf(town, show);
  const { net, gross } = reconciledPools(town, show);
  const { taxDeduction = null, excluded = null, policyNote = '' } = sales?.finance ?? {};
  const parts = [
    ['presale, door and other', gross],
    ['refunds', sales?.refunds],
    ['fees', sales?.fees],
    ['tax', taxDeduction],
    ['excluded', excluded],
  ] as const;
  // The first part is the gross and each later one is subtracted, so the order of `parts` is the
  // order of the calculation.
  const sum = parts.map(([name, cents]) => `${moneyLabel(cents)} ${name}`.trim()).join(' − ');
  const formula = sales?.finance ? `${sum} = ${moneyLabel(net)} net` : `Net revenue = ${sum}`;
  return { gross, net, taxDeduction, excluded, policyNote, formula };
};

/** Everything that is needed to calculate the lines of a show. */
export const reckoningOf = (town: Town, show: ShowRecord) => {
  // Sources and sales are read once and shared by every line passed to `reckon`. Call this again
  // after a change, because an older `reckon` still uses the old figures.
  const sources = sourcesOf(town, show);
  const revenue = revenueOf(town, show.id);
  const expected = projectedPools(town, show.id);
  const keys = new Set(sources.map(({ key }) => key));
  const pools: Pools = { net: revenue.net, gross: revenue.gross };
  // An agreed 50000 with 20000 paid leaves 30000 outstanding. A voided line owes 0, so 20000 paid
  // on it gives −20000. An unknown amount leaves the outstanding sum unknown too. A line without a
  // source key can never count as changed.
  const reckon = (line: PayLine) => {
    const paid = paidSoFar(line);
    const { calculation, projection } = amountsOf(line, pools, expected);
    const isVoid = line.status === 'void';
    const amount = isVoid ? 0 : calculation.amount;
    return {
      line,
      calculation,
      paid,
      amount,
      outstanding: amount === null ? null : amount - paid,
      status: line.status,
      projection,
      sourceChanged: !isVoid && line.terms.sourceKey !== '' && !keys.has(line.terms.sourceKey),
    };
  };
  return { sources, revenue, reckon };
};

export type ReckonedLine = ReturnType<ReturnType<typeof reckoningOf>['reckon']>;

/** An open task about a show's money. For a `payment`, the line is agreed and only has to be paid. */
export interface OpenItem {
  /**
   * Built from the line or source id, or just `revenue`, so an item keeps its key while its label
   * changes.
   */
  key: string;
  kind: 'review' | 'payment';
  label: string;
  href: string;
}

/**
 * Any reason here turns the line into a review. A legacy line gets its own message instead of the
 * one about approval. An unknown outstanding sum counts as 0 and so never reads as overpaid, while
 * −1500 is reported as 1500 too much.
 */
const doubtsOn = ({ line, calculation, sourceChanged, outstanding }: ReckonedLine): string[] =>
  [
    ...calculation.missing,
    sourceChanged && 'Its accepted source changed.',
    line.legacy ? 'Review the payment that was recorded before it was linked.' : false,
    !isOwed(line) && !line.legacy && 'The spending commitment is not approved.',
    line.terms.paymentPurpose === 'reimbursement' && !line.receipt && 'Its receipt is missing.',
    (outstanding ?? 0) < 0 && `${moneyLabel(-(outstanding ?? 0))} more was paid than is owed.`,
  ].filter((text) => typeof text === 'string');

/**
 * Gives at most one item for a line. Doubts come first, so a line is not offered for payment until
 * they are settled.
 */
const openOn = (reckoned: ReckonedLine): OpenItem[] => {
  const { line, outstanding } = reckoned;
  const doubts = doubtsOn(reckoned);
  const { payee } = line.terms;
  const item = { key: `line:${line.id}`, href: lineHref(line) };
  if (doubts.length) return [{ ...item, kind: 'review', label: `${payee}: ${doubts.join(' ')}` }];
  if (!outstanding) return [];
  return [{ ...item, kind: 'payment', label: `${payee}: ${moneyLabel(outstanding)} is unpaid.` }];
};

/**
 * Brings the lines, revenue and accepted sources of a show together. `null` means unknown
 * throughout and is passed on to the sums that depend on it, so do not replace it with 0.
 */
export const financeOf = (town: Town, show: ShowRecord) => {
  const { sources, revenue, reckon } = reckoningOf(town, show);
  const stored = rowsOn(town.payLines, show.id);
  const sales = salesOf(town, show.id);
  const href = financeHref(show.id);
  const all = stored.map(reckon);
  const lines = all.filter(({ line }) => line.status !== 'void');
  const payable = totalOf(lines.map(({ amount }) => amount));
  // Payments on voided lines count as well, since that money was spent. With 100000 payable, 30000
  // paid on valid lines and 5000 on a voided one, 65000 is left.
  const paid = totalOf(all.map(({ paid }) => paid)) ?? 0;
  const lacking = sales ? 'Record the deduction policy of the revenue' : 'Reconcile the actual revenue';
  // A cancelled show without sales needs no revenue. Once sales exist, the deduction policy is
  // needed even if the show is off.
  const needsRevenue = revenue.net === null && (Boolean(sales) || !isOff(town, show.id));
  // A voided line means that nothing is owed for that accepted version. It can still be linked again.
  const voided = stored.flatMap(({ status, terms }) => (status === 'void' ? terms.sourceKey : []));
  // Accepted work that still needs a line: unpaid work and versions whose line was voided are left
  // out. A new version has another key, so an old voided line does not hide it.
  const unlinked = sources.filter(
    ({ key, lineId, terms }) => !lineId && terms.basis !== 'unpaid' && !voided.includes(key),
  );
  const left = payable === null ? null : payable - paid;
  const open: OpenItem[] = [
    ...(needsRevenue ? [{ key: 'revenue', kind: 'review' as const, label: lacking, href }] : []),
    ...lines.flatMap(openOn),
    ...unlinked.map(({ id, label, evidence }) => {
      // Only the text before the first comma and space goes into the label.
      const [work = ''] = evidence.split(', ');
      return {
        key: `source:${id}`,
        kind: 'review' as const,
        href,
        label: `${label}: pay not recorded (${work})`,
      };
    }),
  ];
  return {
    revenue,
    sales,
    sources,
    open,
    needsRevenue,
    payable,
    paid,
    /** Without voided lines, which are only in `all`. */
    lines,
    all,
    projectedCost: totalOf(lines.map(({ projection }) => projection.amount)),
    /** Unknown if some accepted work has no line yet: paying all lines would not settle the show. */
    outstanding: left === 0 && unlinked.length ? null : left,
    variance: payable === null || revenue.net === null ? null : revenue.net - payable,
    /** A digest that changes with the sales, with any line and with the accepted version behind it. */
    basis: digest([
      sales?.id,
      sales?.revision,
      all.map(({ line, sourceChanged }) => [line.id, line.revision, sourceChanged]),
    ]),
  };
};

export type ShowFinance = ReturnType<typeof financeOf>;
