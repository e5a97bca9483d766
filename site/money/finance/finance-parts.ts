/** Texts for money, days and states on all finance pages, and the parts that several of them share. */

import { path } from '../../kit/answers.ts';
import { area, input } from '../../kit/forms/form-controls.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import { linkButton, note, toneOf } from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { AgreedPay, FinanceFigures, FinancePreview, FinanceShowView } from '../../records/finance-records.ts';
import type { LedgerPage } from '../shared/ledger-desk.ts';
import { type LedgerHead, ledgerFrame } from '../shared/ledger-parts.ts';

export interface FinancePage extends Omit<LedgerPage<FinancePreview, unknown>, 'markup' | 'preview'> {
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

/** A new value means that the figures have changed. */
export const changeToken = ({ revision, basis }: FinanceShowView) => revision ?? basis;

export const showHref = (show: string): string => path`#/work/finance/show/${show}`;

export const lineHref = (show: string, line: string): string => showHref(show) + path`/line/${line}`;

export const money = (cents: number | null | undefined): string => moneyLabel(cents, { empty: 'Not resolved' });

/** The due date at the end of a line of pay. */
export const dueAfter = (due: string | undefined): string => ` / due ${deviceLabel(due)}`;

/** An amount in another currency is not shown as dollars: no exchange rate is known. */
export const agreedMoney = (cents: number | null | undefined, currency: string | undefined): string =>
  currency === 'USD' ? money(cents) : `Currency review required / ${currency || 'not recorded'}`;

/** "50% / of the door"; empty if no split was agreed. */
export const splitWords = ({ percentBps, splitNote }: Pick<AgreedPay, 'percentBps' | 'splitNote'>): string =>
  [percentBps == null ? '' : `${percentBps / 100}%`, splitNote].filter(Boolean).join(' / ');

export const inDollars = (cents: number | null | undefined): string => (cents == null ? '' : (cents / 100).toFixed(2));

/**
 * A field for a decimal number. Only the server checks it: an invalid value in a hidden field must not block the form.
 */
export const decimalField = (name: string, label: string, value: Value, attributes = nothing): Markup =>
  input(name, label, value, 'text', html`inputmode="decimal" autocomplete="off" ${attributes}`);

export const dollarField = (name: string, label: string, cents?: number | null, attributes?: Markup): Markup =>
  decimalField(name, label, inDollars(cents), attributes);

export const textField = (name: string, label: string, value = ''): Markup => area(name, label, value, html`rows="2"`);

export const checkedReason = (): Markup => area('reason', 'Reason / what u checked', '', html`required rows="2"`);

export const link = (href: string, label: string): Markup => linkButton(href, label, { small: true });

export const says = (text: Value): Markup => html`<p class="finance-words">${text}</p>`;

/** A line in which the amount still owed is highlighted. */
export const sums = (words: string): Markup => html`<p class="finance-state">${words}</p>`;

export const settlementState = (status: string, stale: boolean, changed: string): Markup =>
  html`<p class="finance-state toned" data-tone="${toneOf(stale ? 'stale' : status)}">${capitalised(status)}${stale && changed}</p>`;

export const figureTiles = ({ variance, outstanding, ...view }: FinanceFigures): Markup =>
  figures(
    [
      { label: 'Projected costs', value: money(view.projectedCost) },
      { label: 'Agreed payable', value: money(view.agreedPayable) },
      { label: 'Recorded paid', value: money(view.actualPaid) },
      { label: 'Outstanding', value: money(outstanding), ...(outstanding && { tone: 'attention' }) },
      { label: 'Reconciled net revenue', value: money(view.revenue.net) },
      {
        label: 'Net after obligations',
        value: money(variance),
        ...(variance && { tone: variance < 0 ? 'stopped' : 'good' }),
      },
    ],
    { className: 'finance-figures' },
  );

export const doubtList = (doubts: string[]): Markup =>
  html`<ul class="finance-doubts">${doubts.map((doubt) => html`<li>${doubt}</li>`)}</ul>`;

export const reviewBlock = ({ unresolved }: FinanceFigures): Markup =>
  unresolved.length
    ? note('warning', doubtList(unresolved), { title: `Needs review / ${unresolved.length}` })
    : note('info', 'Recorded facts are ready for independent review.');

export const revenueWords = ({ revenue }: FinanceFigures): Value => [
  says(revenue.formula),
  says(revenue.policyNote || 'No policy recorded; tax treatment is not inferred.'),
];
