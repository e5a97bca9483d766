/** What running the community costs: logged time and regular payments, with their entries. */

import { area, checked, input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import { pager } from '../../kit/parts/pager.ts';
import { parted } from '../../kit/parts/parted.ts';
import {
  button,
  facts,
  fold,
  formFrame,
  formGrid,
  hint,
  panel,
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
import { words } from './measured-figures.ts';

/**
 * Each field name here is one that `factIn` in operator-ledger.ts reads back, so renaming a field
 * on one side only would turn its value into an empty string, or `actual` into false. The value is
 * a text field with a decimal keyboard because its unit depends on the chosen category: whole
 * minutes for time, USD for recurring amounts.
 */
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

/**
 * The row's id and version travel as data attributes, and `factIn` reads them from the form's
 * dataset as `entry` and `revision`. The version says which state of the record the person was
 * looking at, so it has to come from the same row as the id. Only the reason is typed.
 */
const voidForm = ({ id, version }: OperatorLedgerEntry): Markup =>
  formFrame({
    className: 'form-width',
    attributes: html`data-measure-form="void" data-entry="${id}" data-revision="${version}"`,
    body: input('reason', 'Correction reason', '', 'text', html`required maxlength="1000"`),
    actions: button('Review voiding this record', { submit: true }),
  });

/**
 * Draws one ledger row. The form for voiding it is folded in only if the viewer may record and the
 * row still counts as recorded, so a voided row offers no second voiding.
 */
const entry = (row: OperatorLedgerEntry, canRecord: boolean): Markup => {
  const { id, date, category, reference, state } = row;
  // Every state other than `recorded` gets the void look, while the stamp still shows the state
  // itself.
  const isRecorded = state === 'recorded';
  return recordRow({
    attributes: html`data-id="${id}"`,
    title: parted(dayLabel(date), words(category)),
    line: reference,
    due: amount(row),
    stamp: stamp(state),
    state: !isRecorded && 'void',
    more: canRecord && isRecorded && fold('Correct this source entry', voidForm(row)),
  });
};

/**
 * Makes one figure per category in `minutes`. Null means that nothing is known and must reach
 * `figure` as null: in JavaScript `null / 60` is 0, which would claim zero hours. So 90 minutes
 * become 1.5, 0 stays 0, and null stays null.
 */
const loggedHours = ({ minutes }: OperatorFacts): Markup =>
  figures(
    Object.entries(minutes).map(([category, spent]) => ({
      label: `${words(category)} hours`,
      value: figure(spent === null ? null : spent / 60),
      line: 'Actual logged minutes ÷ 60; this period only. Missing entries are not zero hours.',
    })),
  );

/**
 * All three amounts are handed over in cents. The net comes with the record and is not worked out
 * from the other two here.
 */
const recurringMoney = ({ recurring }: OperatorFacts): Markup =>
  panel('Actual recurring USD', [
    facts([
      ['Revenue', money(recurring.revenueCents)],
      ['Cost', money(recurring.costCents)],
      ['Net', money(recurring.netCents)],
    ]),
    hint('No projections, payment execution or bank verification.'),
  ]);

export const operatorFacts = (
  { window, operations }: MeasurementDashboard,
  period: Markup,
  query: URLSearchParams,
): Markup => {
  const filter = fold(`Report period / ${window.label}`, period, { boxed: true });
  // Without `operations` there is nothing to list or record, so only the period filter is drawn.
  // The destructuring below relies on this check.
  if (!operations) return filter;
  const { notice, canRecord, rows, totalRows, page, more } = operations;
  // `rows` holds the entries of one page, while `totalRows` is the count named in the pager's
  // line. The query goes into the pager's hash, so the chosen period is kept when turning pages.
  // The list's `tabindex="-1"` lets a script focus it without adding a stop for the Tab key.
  return html`${stack([
    filter,
    hint(notice),
    loggedHours(operations),
    recurringMoney(operations),
    canRecord && fold('Record actual time / recurring amount', recordForm(operations), { boxed: true }),
  ])}
  ${section('Source entries', [
    recordList(
      rows.map((row) => entry(row, canRecord)),
      {
        className: 'measure-entries',
        attributes: html`tabindex="-1"`,
        empty: 'No actual entries recorded. Totals remain unknown.',
      },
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
