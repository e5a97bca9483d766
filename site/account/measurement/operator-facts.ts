/** What it takes to run the community: logged time and recurring money, with the entries behind them. */
import { area, checked, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import type { MeasurementDashboard, OperatorFacts, OperatorLedgerEntry } from '../../records/measurement-records.ts';
import { figure, money, panel, words } from './measured-figures.ts';

/** An entry's amount: minutes, or money for what recurs. */
export const amount = ({ category, value }: Pick<OperatorLedgerEntry, 'category' | 'value'>): string =>
  category.startsWith('recurring') ? money(value) : `${figure(value)} minutes`;

const formEnd = (button: string): Markup =>
  html`<p class="form-error" role="alert" data-measure-error></p><div class="actions"><button class="pill">${button}</button></div>`;

const recordForm = ({ categories }: OperatorFacts): Markup =>
  html`<details><summary>Record actual time / recurring amount</summary><form class="sheet-form" data-measure-form="ledger">
    ${selectField(
      'category',
      'Actual fact',
      categories.map((category) => [category, words(category)]),
    )}${input('date', 'Recorded date', localToday(), 'date', html`required`)}
    ${input('value', 'Whole minutes, or USD for recurring amounts', '', 'text', html`required inputmode="decimal" autocomplete="off"`)}
    ${input('reference', 'Unique record reference / no names, case text, URLs or credentials', '', 'text', html`required maxlength="120" autocomplete="off"`)}
    ${area('reason', 'Why this fact is being recorded', '', html`required maxlength="1000" rows="3"`)}
    ${checked('actual', 'This is an actual recorded amount/time, not an estimate or future work.')}
    ${formEnd('Review actual fact')}</form></details>`;

const entry = (row: OperatorLedgerEntry, canRecord: boolean): Markup => {
  const { id, version, date, category, reference, state } = row;
  return html`<li><p>${date} / ${words(category)} / ${amount(row)} / ${words(state)}${reference && html`<br><span class="muted small">${reference}</span>`}</p>${
    canRecord &&
    state === 'recorded' &&
    html`<details><summary>Correct this source entry</summary><form class="sheet-form" data-measure-form="void" data-entry="${id}" data-revision="${version}">
      ${input('reason', 'Correction reason', '', 'text', html`required maxlength="1000"`)}${formEnd('Review voiding this record')}</form></details>`
  }</li>`;
};

const pages = ({ totalRows, page, more }: OperatorFacts, query: URLSearchParams): Markup => {
  const to = (wanted: number, label: string) => {
    const next = new URLSearchParams(query);
    next.set('page', String(wanted));
    return html`<a class="pill" href="#/work/measurements?${next.toString()}">${label}</a>`;
  };
  return html`<p>${figure(totalRows)} entries in the selected period; page ${page}</p>
    <div class="actions">${page > 1 && to(page - 1, 'Previous 50')}${more && to(page + 1, 'Next 50')}</div>`;
};

export const operatorFacts = (
  { window, operations }: MeasurementDashboard,
  period: Markup,
  query: URLSearchParams,
): Markup => {
  const filter = html`<details><summary>Report period / ${window.label}</summary>${period}</details>`;
  if (!operations) return filter;
  const { notice, minutes, recurring, canRecord, rows } = operations;
  return html`${filter}<p>${notice}</p>
    <div class="measure-cards">${Object.entries(minutes).map(([category, spent]) =>
      panel(
        `${words(category)} hours`,
        html`<p class="measure-value">${figure(spent === null ? null : spent / 60)}</p>
          <p class="muted">Actual logged minutes ÷ 60; this period only. Missing entries are not zero hours.</p>`,
      ),
    )}${panel(
      'Actual recurring USD',
      html`<p>Revenue: ${money(recurring.revenueCents)}</p><p>Cost: ${money(recurring.costCents)}</p><p>Net: ${money(recurring.netCents)}</p>
        <p class="muted">No projections, payment execution or bank verification.</p>`,
    )}</div>
    ${canRecord && recordForm(operations)}
    ${panel(
      'Source entries',
      html`${
        rows.length
          ? html`<ul class="measure-entries" tabindex="-1">${rows.map((row) => entry(row, canRecord))}</ul>`
          : html`<p>No actual entries recorded. Totals remain unknown.</p>`
      }${pages(operations, query)}`,
    )}`;
};
