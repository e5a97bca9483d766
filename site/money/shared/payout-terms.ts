/** Texts and numbers for expected pay, and the link to change it. Small enough for lists; forms import the editor. */

import { dollars, formatMoney, moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { ClockTime } from '../../kit/time/clock-display.ts';
import { minutesOf } from '../../kit/time/clock-display.ts';
import type { PayoutTerms } from '../../records/payout-records.ts';

const durationLabel = (minutes: number): string =>
  `${Math.floor(minutes / 60)} hr${minutes % 60 ? ` ${minutes % 60} min` : ''}`;

/** "$120.00 flat" or "$37.50 estimated · $25.00/hr × 1 hr 30 min"; empty while no pay is agreed. */
export const payoutLabel = (terms?: PayoutTerms | null): string => {
  const { expectedPayout, payoutBasis, payoutRate, payoutMinutes, payoutCurrency, commission } = terms ?? {};
  if (expectedPayout == null) return '';
  if (commission?.schema && !payoutCurrency) return `${(expectedPayout / 100).toFixed(2)} · currency unconfirmed`;
  const money = (cents: number) => moneyLabel(cents, { currency: payoutCurrency || 'USD' });
  return payoutBasis === 'hourly' && payoutRate != null
    ? `${money(expectedPayout)} estimated · ${money(payoutRate)}/hr × ${durationLabel(payoutMinutes ?? 0)}`
    : `${money(expectedPayout)} flat`;
};

/** A typed dollar amount in cents; `undefined` if the text is not an amount. */
export const typedCents = (amount: unknown): number | undefined =>
  formatMoney(amount) ? Math.round(Number(dollars(amount)) * 100) : undefined;

/** From call to out. Work past midnight ends on the next day. 0 while a time is missing. */
export const workedMinutes = (start?: ClockTime, end?: ClockTime): number =>
  start && end ? (minutesOf(end) - minutesOf(start) + 1440) % 1440 : 0;

/** What hourly work pays, in cents. */
export const hourlyPay = (rate: number, minutes: number): number => Math.round((rate * minutes) / 60);

export const hourlyTerms = (payoutRate: number, payoutMinutes: number): PayoutTerms => ({
  payoutBasis: 'hourly',
  payoutRate,
  payoutMinutes,
  expectedPayout: hourlyPay(payoutRate, payoutMinutes),
});

export const payChangeLink = (type: string, id: string, eligible: unknown, label = 'Request a pay change'): Markup =>
  eligible ? html`<a class="pill" href="#/work/pay-changes/${type}/${encodeURIComponent(id)}">${label}</a>` : nothing;
