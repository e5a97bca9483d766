/** How money, days and states read on every finance page, and the blocks that several of them share. */

import { path } from '../../kit/answers.ts';
import { area, input } from '../../kit/forms/form-controls.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import { longList } from '../../kit/parts/long-list.ts';
import type { Tone } from '../../kit/parts/tones.ts';
import { linkButton, note, recordList, recordRow, section, toned, toneOf } from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import { counted } from '../../kit/words.ts';
import type { FinanceFigures, FinancePreview, FinanceRow } from '../../records/finance-records.ts';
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
  html`<span class="finance-state toned" data-tone="${toneOf(stale ? 'stale' : status)}">${spaced(status)}${stale && changed}</span>`;

/** Bands on the bill of whom nothing says what they are paid. */
export const withoutPay = ({ uncounted }: FinanceFigures): Value => {
  const open = uncounted.flatMap(({ payee, isAgreed }) => (isAgreed ? [] : payee));
  return open.length > 0 && says(html`<b>On the bill, no pay agreed on record:</b> ${open.join(', ')}.`);
};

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
  const tiles = sums.map(([label, cents]) => ({
    label,
    value: money(cents),
    className: label === 'Outstanding' ? 'finance-owed' : '',
    ...(tones[label] && { tone: tones[label] }),
  }));
  return html`<section aria-label="Show finance figures">
    ${figures(tiles, { className: 'finance-figures' })}
  </section>`;
};

export const doubtList = (doubts: Value[]): Markup =>
  longList(
    html`<ul class="finance-doubts long-list">${doubts.map((doubt) => html`<li>${doubt}</li>`)}</ul>`,
    doubts.length,
  );

const unlinked = 'unlinked';

/** The entries of whoever a text is about: it begins with their name. */
const placesNamed = ({ lines, uncounted }: FinanceFigures) => {
  const waiting = new Set(uncounted.flatMap(({ payee, isAgreed }) => (isAgreed ? payee : [])));
  const places = [
    ...lines.flatMap(({ id, status, terms }) => (status === 'void' ? [] : { id, payee: terms.payee })),
    ...[...waiting].map((payee) => ({ id: unlinked, payee })),
  ];
  return (text: string) => places.filter(({ payee }) => text.startsWith(`${payee}: `));
};

/**
 * What is unresolved, by the line it is about. Of somebody with several entries only the words tell which is meant, so
 * it belongs to none.
 */
const doubtsByPlace = (view: FinanceFigures) => {
  const placesIn = placesNamed(view);
  return Map.groupBy(view.unresolved, (text) => {
    const [place, another] = placesIn(text);
    return another ? undefined : place?.id;
  });
};

/** What is unresolved about one line, for its row: the name stands there already. */
export const doubtsOnLines = (view: FinanceFigures): ((line: FinanceRow) => string[]) => {
  const doubts = doubtsByPlace(view);
  return ({ id, terms }) => (doubts.get(id) ?? []).map((text) => text.slice(terms.payee.length + 2));
};

/** Where on its show's page something is settled: in one of the lists that name people, or with the revenue. */
export type FinancePlace = 'obligations' | 'commitments' | 'revenue';

/** People are counted here, and named in the list to which `way` leads. */
export const reviewBlock = (view: FinanceFigures, way: (to: FinancePlace, words: string) => Markup): Markup => {
  const { unresolved, uncounted } = view;
  if (!unresolved.length) return note('info', 'Recorded facts are ready for independent review.');
  const doubts = doubtsByPlace(view);
  const accepted = uncounted.filter(({ isAgreed }) => isAgreed);
  const people = new Set(accepted.map(({ payee }) => payee)).size;
  const sum = accepted.reduce((all, { amount }) => all + (amount ?? 0), 0);
  const incomplete = [...doubts.keys()].filter((place) => place && place !== unlinked).length;
  const placesIn = placesNamed(view);
  const wayOf = (text: string): Value => {
    const places = placesIn(text);
    if (!places.length) return view.revenue.net === null ? way('revenue', text) : text;
    return places.some(({ id }) => id === unlinked) ? text : way('obligations', text);
  };
  const points = [
    ...(doubts.get(undefined) ?? []).map(wayOf),
    people > 0 &&
      way(
        'commitments',
        `${people} ${people === 1 ? 'person' : 'people'}, ${sum ? `${money(sum)}, ` : ''}not linked yet`,
      ),
    incomplete > 0 && way('obligations', `${counted(incomplete, 'obligation')} to complete`),
  ].filter((point) => point !== false);
  const rows = recordList(
    points.map((title) => recordRow({ title })),
    { className: 'titled-rows long-list finance-review' },
  );
  return section(
    toned('attention', countedTitle('Needs review', '/', unresolved.length)),
    longList(rows, points.length),
  );
};

export const revenueWords = ({ revenue }: FinanceFigures): Value => [
  says(revenue.formula),
  says(revenue.policyNote || 'No policy recorded; tax treatment is not inferred.'),
];
