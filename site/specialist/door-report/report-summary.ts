/** The totals of a door report, line by line. */
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { type Fact, facts, fold, hint, note } from '../../kit/parts.ts';
import type { DoorReportTotals } from '../../records/door-report-records.ts';
import { ticketLabels } from '../shared/door-report-fields.ts';

/**
 * Shows at most two decimals and no trailing zeros: 1234.567 becomes 1,234.57, and 12.5 stays
 * 12.5.
 */
const counts = new Intl.NumberFormat('en-US', { maximumFractionDigits: 2 });

/** Both return a dash for a value that cannot be computed. */
export const countLabel = (count: number | null): string =>
  count !== null && Number.isFinite(count) ? counts.format(count) : '—';
export const amountLabel = (cents: number | null): string => moneyLabel(cents, { empty: '—' });

/**
 * Sets the rows of the payment fold and their order: cash first, then the kinds in `ticketLabels`.
 * Each key is also looked up in `totals.payment`. The cast there hides a key that has no payment
 * from the type checker.
 */
const paymentLabels = { cash: 'Cash after till and tips', ...ticketLabels };

/**
 * Parts that do not apply are `false` in the list. The warning needs a promoter share of exactly 0
 * and a loss: with `per` at -12500 cents, `-per` passes 12500, so the text names the loss as a
 * positive amount. `Boolean` turns a rounding difference of 0 or `NaN` into `false`, where a bare
 * `&&` would leave the number itself in the list. Capacity and promoter share are checked before
 * their suffix is added, so a missing value shows a dash without a percent sign.
 */
export const summary = (totals: DoorReportTotals): Markup => {
  const { capacityPercent, promoterCut, per, percentageRounding, payment } = totals;
  return html`${[
    facts([
      ['Ticket equivalents', countLabel(totals.tickets)],
      ['Cash equivalents', countLabel(totals.cashTickets)],
      ['Hourly cash admissions', countLabel(totals.hourlyCash)],
      ['Hourly online check-ins', countLabel(totals.hourlyOnline)],
      ['Capacity', Number.isFinite(capacityPercent) ? `${countLabel(capacityPercent)}%` : '—'],
      ['Gross box office', amountLabel(totals.gross)],
      ['Staff pay', amountLabel(totals.staffPay)],
      ['Venue share', amountLabel(totals.venueFee)],
      ['Cash tax · 9%', amountLabel(totals.cashTax)],
      ['Card fees · 5%', amountLabel(totals.cardFees)],
      ['Total expenses', amountLabel(totals.expenses)],
      ['After expenses', amountLabel(per)],
      ['Promoter share', Number.isFinite(promoterCut) ? `${amountLabel(promoterCut)} · ${totals.promoterRate}%` : '—'],
      ['Net after promoter share', html`<strong>${amountLabel(totals.net)}</strong>`],
      ['Merch gross', amountLabel(totals.merchGross)],
    ]),
    promoterCut === 0 &&
      per < 0 &&
      note(
        'warning',
        html`<span>After expenses the show is down <strong>${amountLabel(-per)}</strong>. The promoter payout floor is <strong>$0.00</strong>.</span>`,
      ),
    Boolean(percentageRounding) &&
      hint(
        html`Venue share, cash tax and card fees round separately. That changes this total by <strong>${amountLabel(percentageRounding)}</strong> compared with rounding once after adding them.`,
      ),
    fold(
      'Revenue by payment type',
      facts(
        Object.entries(paymentLabels).map(
          ([key, label]): Fact => [label, amountLabel(payment[key as keyof typeof payment])],
        ),
      ),
    ),
  ]}`;
};
