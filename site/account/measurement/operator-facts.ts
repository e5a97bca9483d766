/** What it takes to run the community: logged time and recurring money, with the entries behind them. */

import { area, checked, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import { longList } from '../../kit/parts/long-list.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  button,
  fold,
  formFrame,
  formGrid,
  hint,
  recordList,
  recordRow,
  section,
  stack,
  stamp,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import type { MeasurementDashboard, OperatorFacts, OperatorLedgerEntry } from '../../records/measurement-records.ts';
import { amount, figure, money } from '../shared/operator-amounts.ts';
import { measuredSheet, periodFold, words } from './measured-figures.ts';

const recordForm = ({ categories }: OperatorFacts): Markup =>
  formFrame({
    attributes: html`data-measure-form="ledger"`,
    body: formGrid([
      selectField(
        'category',
        'Actual fact',
        categories.map((category) => [category, words(category)]),
      ),
      input('date', 'Recorded date', localToday(), 'date', html`required`),
      input(
        'value',
        'Whole minutes, or USD for recurring amounts',
        '',
        'text',
        html`required inputmode="decimal" autocomplete="off"`,
      ),
      input(
        'reference',
        'Unique record reference / no names, case text, URLs or credentials',
        '',
        'text',
        html`required maxlength="120" autocomplete="off"`,
      ),
      area('reason', 'Why this fact is being recorded', '', html`required maxlength="1000" rows="3"`),
      checked('actual', 'This is an actual recorded amount/time, not an estimate or future work.'),
    ]),
    actions: button('Review actual fact', { submit: true }),
  });

const voidForm = ({ id, version }: OperatorLedgerEntry): Markup =>
  formFrame({
    className: 'form-width',
    attributes: html`data-measure-form="void" data-entry="${id}" data-revision="${version}"`,
    body: input('reason', 'Correction reason', '', 'text', html`required maxlength="1000"`),
    actions: button('Review voiding this record', { submit: true }),
  });

const entry = (row: OperatorLedgerEntry, canRecord: boolean): Markup => {
  const { id, date, category, reference, state } = row;
  const isRecorded = state === 'recorded';
  return recordRow({
    attributes: html`data-id="${id}"`,
    title: words(category),
    line: [dayLabel(date), reference],
    // Nearly all are recorded; a stamp is for the one that is not.
    due: [amount(row), isRecorded && html`<span class="sr-only"> ${state}</span>`],
    stamp: !isRecorded && stamp(state),
    state: !isRecorded && 'void',
    more: canRecord && isRecorded && fold(html`Correct<span class="sr-only"> this source entry</span>`, voidForm(row)),
  });
};

const totals = ({ minutes, recurring }: OperatorFacts): Markup =>
  figures(
    [
      ...Object.entries(minutes).map(([category, spent]) => ({
        label: `${words(category)} hours`,
        value: figure(spent === null ? null : spent / 60),
      })),
      {
        label: 'Actual recurring USD',
        value: recurring.netCents === null ? 'Net: Unknown' : html`<small>Net:</small> ${money(recurring.netCents)}`,
        line: html`<span>Revenue: ${money(recurring.revenueCents)}</span> <span>Cost: ${money(recurring.costCents)}</span>`,
      },
    ],
    { className: 'measured last-is-wide' },
  );

export const operatorFacts = (
  { window, operations }: MeasurementDashboard,
  period: Markup,
  query: URLSearchParams,
): Markup => {
  const filter = periodFold('Report period', window.label, period);
  if (!operations) return filter;
  const { notice, canRecord, rows, totalRows, page, more } = operations;
  return html`${stack([
    filter,
    hint(
      `${notice} Actual logged minutes ÷ 60; this period only. Missing entries are not zero hours. No projections, payment execution or bank verification.`,
    ),
    measuredSheet(totals(operations), [
      canRecord && fold('Record actual time / recurring amount', recordForm(operations)),
    ]),
  ])}
  ${section('Source entries', [
    longList(
      recordList(
        rows.map((row) => entry(row, canRecord)),
        {
          className: 'measure-entries long-list',
          attributes: html`tabindex="-1"`,
          empty: 'No actual entries recorded. Totals remain unknown.',
        },
      ),
      rows.length,
    ),
    pager({
      hash: `#/work/measurements?${query}`,
      page,
      more,
      previous: 'Previous 50',
      next: 'Next 50',
      line: `${figure(totalRows)} entries in the selected period; page ${page}`,
    }),
  ])}`;
};
