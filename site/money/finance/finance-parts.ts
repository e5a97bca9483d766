/** How money, days and states read on every finance page, and the blocks that several of them share. */

import { path } from '../../kit/answers.ts';
import { area, input } from '../../kit/forms/form-controls.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import { longList } from '../../kit/parts/long-list.ts';
import type { Tone } from '../../kit/parts/tones.ts';
import { hint, linkButton, note, toneOf } from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import type { FinanceFigures, FinancePreview } from '../../records/finance-records.ts';
import { countedTitle } from '../../staff/shared/counted-title.ts';
import type { LedgerPage } from '../shared/ledger-desk.ts';
import { type LedgerHead, ledgerFrame } from '../shared/ledger-parts.ts';

export interface FinancePage extends Pick<LedgerPage<FinancePreview, unknown>, 'forms' | 'watch' | 'mount'> {
  head: LedgerHead;
  body: Value;
}

export const home = '#/work/finance';

export const frame = ledgerFrame({
  marker: 'data-finance-workspace',
  hook: 'finance',
  home,
  className: 'finance-workspace',
  eyebrow: 'CREW HQ / PAY & FINANCE',
  motto: 'Private records. Nothing here transfers money.',
});

export const showRoute = (show: string): string => path`/workspace/finance/show/${show}`;

export const showHref = (show: string): string => path`#/work/finance/show/${show}`;

export const lineHref = (show: string, line: string): string => showHref(show) + path`/line/${line}`;

export const money = (cents: number | null | undefined): string => moneyLabel(cents, { empty: 'Not resolved' });

/** Ends a line of pay; a line without a date ends before it. */
export const dueAfter = (due?: string | null): string => (due ? ` / due ${deviceLabel(due)}` : '');

/** No rate of exchange is known here, so an amount in another currency is not shown as dollars. */
export const agreedMoney = (cents: number | null | undefined, currency: string): string =>
  currency === 'USD' ? money(cents) : `Currency review required / ${currency || 'not recorded'}`;

export const splitWords = (percentBps: number, note: string): string => `${percentBps / 100}%${note && ` / ${note}`}`;

export const inDollars = (cents: number | null | undefined): string => (cents == null ? '' : (cents / 100).toFixed(2));

/** Any number with decimals. The server reads it, and only when it counts: a hidden one must not hold up its form. */
export const decimalField = (name: string, label: string, value: Value, required = false): Markup =>
  input(name, label, value, 'text', html`inputmode="decimal" autocomplete="off" ${required && html`required`}`);

export const dollarField = (name: string, label: string, cents?: number | null, required = false): Markup =>
  decimalField(name, label, inDollars(cents), required);

export const textField = (name: string, label: string, value = '', required = false): Markup =>
  area(name, label, value, html`rows="2" ${required && html`required`}`);

export const checkedReason = (value = ''): Markup =>
  area('reason', 'Reason / what u checked', value, html`required rows="2"`);

export const link = (href: string, label: string): Markup => linkButton(href, label, { small: true });

export const says = (text: Value): Markup => html`<p class="finance-words">${text}</p>`;

export const settlementState = (status: string, stale: boolean, changed: string): Markup =>
  html`<p class="finance-state toned" data-tone="${toneOf(stale ? 'stale' : status)}">${spaced(status)}${stale && changed}</p>`;

/** Bands on the bill of whom nothing says what they are paid. */
export const withoutPay = ({ uncounted }: FinanceFigures): Value => {
  const open = uncounted.flatMap(({ payee, isAgreed }) => (isAgreed ? [] : payee));
  return open.length > 0 && says(html`<b>On the bill, no pay agreed on record:</b> ${open.join(', ')}.`);
};

export const uncountedNote = (view: FinanceFigures): Value => {
  const agreed = Map.groupBy(
    view.uncounted.filter(({ isAgreed }) => isAgreed),
    ({ payee }) => payee,
  );
  const sums = [...agreed].map(([payee, jobs]) => {
    const known = jobs.flatMap(({ amount }) => amount ?? []);
    const sum = money(known.reduce((one, other) => one + other, 0));
    return known.length
      ? `${payee} ${sum}${known.length < jobs.length ? ' and more' : ''}`
      : `${payee} (no amount yet)`;
  });
  return (
    view.uncounted.length > 0 &&
    note('warning', [
      sums.length > 0 && says(html`<b>Accepted, not in these sums yet (expected pay):</b> ${sums.join(', ')}.`),
      withoutPay(view),
    ])
  );
};

/** Three names can be read beside the figures; more are counted, and stand in the list of commitments. */
const namesInLine = 3;

export const uncountedLine = ({ uncounted }: FinanceFigures): Value => {
  const accepted = uncounted.filter(({ isAgreed }) => isAgreed);
  const names = [...new Set(accepted.map(({ payee }) => payee))];
  const sum = accepted.reduce((all, { amount }) => all + (amount ?? 0), 0);
  const who = names.length > namesInLine ? `${names.length} people` : names.join(', ');
  return names.length > 0 && hint(`Not counted yet: ${who}${sum ? `, ${money(sum)} accepted` : ''}.`);
};

/** What is not known yet has no tile of its own: all of it is named in one. */
export const figureTiles = (view: FinanceFigures): Markup => {
  const { variance, outstanding, uncounted } = view;
  const isAccepted = uncounted.some(({ isAgreed }) => isAgreed);
  const tones: Record<string, Tone | false | 0 | null> = {
    Outstanding: outstanding && 'attention',
    'Net after obligations': variance && (variance < 0 ? 'stopped' : !uncounted.length && 'good'),
  };
  const sums = Object.entries({
    'Projected costs': view.projectedCost,
    // Before the first line there is nothing to add up, whatever was accepted.
    'Agreed payable': view.lines.length || !isAccepted ? view.agreedPayable : null,
    'Recorded paid': view.actualPaid,
    Outstanding: outstanding,
    'Reconciled net revenue': view.revenue.net,
    'Net after obligations': variance,
  });
  const tiles = sums.flatMap(([label, cents]) =>
    cents === null ? [] : { label, value: money(cents), ...(tones[label] && { tone: tones[label] }) },
  );
  const missing = sums.flatMap(([label, cents]) => (cents === null ? label : []));
  const unresolved = { label: 'Not resolved', value: missing.join(', '), className: 'finance-missing' };
  return figures(missing.length ? [...tiles, unresolved] : tiles, { className: 'finance-figures' });
};

export const doubtList = (texts: string[]): Markup =>
  longList(
    html`<ul class="finance-doubts long-list">${texts.map((text) => html`<li>${text}</li>`)}</ul>`,
    texts.length,
  );

export const reviewBlock = ({ unresolved }: FinanceFigures): Markup =>
  unresolved.length
    ? note('warning', doubtList(unresolved), { title: countedTitle('Needs review', '/', unresolved.length) })
    : note('info', 'Recorded facts are ready for independent review.');

export const revenueWords = ({ revenue }: FinanceFigures): Value => [
  says(revenue.formula),
  says(revenue.policyNote || 'No policy recorded; tax treatment is not inferred.'),
];
