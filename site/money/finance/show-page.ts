/** A show's finances: its figures, what it owes, what it took, and what is still to review. */

import { path } from '../../kit/answers.ts';
import { hiddenField, input, select } from '../../kit/forms/form-controls.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import {
  cards,
  cluster,
  formGrid,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  section,
  split,
  toned,
  toneOf,
  wide,
} from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { FinanceRow, FinanceShowView, FinanceSource, RevisedPay } from '../../records/finance-records.ts';
import { aboutShow } from '../shared/ledger-parts.ts';
import { sourcesPanel, ticketPanel } from './figure-sources.ts';
import {
  changeToken,
  checkedReason,
  dollarField,
  dueAfter,
  type FinancePage,
  figureTiles,
  frame,
  home,
  lineHref,
  link,
  money,
  revenueWords,
  reviewBlock,
  says,
  settlementState,
  showHref,
  showRoute,
  textField,
} from './finance-parts.ts';

/**
 * A missing rate reads "Unconfirmed" whatever the basis, while a rate of zero is still written as
 * an amount. With rate 2000, basis 'hourly' and no currency the result is "$20.00 / hour"; a basis
 * other than hourly ends in "flat".
 */
const payWords = ({ basis, rate, currency }: RevisedPay['previous']): string =>
  rate == null
    ? 'Unconfirmed'
    : moneyLabel(rate, { currency: currency || 'USD' }) + (basis === 'hourly' ? ' / hour' : ' flat');

const revision = ({ previous, revised }: RevisedPay): string => `${payWords(previous)} → ${payWords(revised)}`;

/**
 * Void lines are drawn here too, marked by their state, whereas the settlement page leaves them
 * out. Warnings sit in the body of the row they concern, so a line needing review still shows its
 * amounts and its link.
 */
const lineRow = ({ event, revisedPay }: FinanceShowView, line: FinanceRow): Markup => {
  const { id, status, terms, calculation, paid, sourceChanged } = line;
  // Gathers two independent warnings: the accepted source has changed, or a pay revision has the
  // same id as this line's sourceId. In flatMap a matching revision adds its text and an empty
  // array adds nothing, so one line can carry several revisions, or none.
  const warnings = [
    ...(sourceChanged ? ['Accepted source changed / review required'] : []),
    ...revisedPay.flatMap((pay) => (pay.id === terms.sourceId ? `Revised staff agreement · ${revision(pay)}` : [])),
  ];
  return recordRow({
    title: terms.payee,
    line: html`${capitalised(terms.basis)} / ${toned(toneOf(status), spaced(status))} / ${terms.currency || 'not recorded'}`,
    due: html`<strong>${money(calculation.amount)}</strong> / paid ${money(paid)}${dueAfter(terms.due)}`,
    onward: link(lineHref(event.id, id), 'Open agreement, hours & payments'),
    body: warnings.map((warning) => toned('attention', warning)),
    state: status === 'void' && 'void',
  });
};

/**
 * An accepted commitment leads to one of two places: the line that already holds it, or a new line
 * with the commitment's key in the query. Choosing by the existing link keeps the page from
 * inviting a second obligation for the same commitment.
 */
const sourceRow = ({ event, lines }: FinanceShowView, { key, label, evidence, terms }: FinanceSource): Markup => {
  // The match is between the commitment's key and the line's sourceKey, not the sourceId used for
  // pay revisions. If several lines share the key, the first one is opened. The status is not
  // looked at, so a void line counts as linked.
  const linked = lines.find((line) => line.terms.sourceKey === key);
  return recordRow({
    title: label,
    line: `${evidence} / ${terms.currency || 'not recorded'}`,
    actions: linked
      ? link(lineHref(event.id, linked.id), 'Open linked obligation')
      : link(lineHref(event.id, 'new') + path`?source=${key}`, 'Link this accepted version'),
  });
};

/**
 * The counterpart of the warnings in lineRow: a revision that matches a line is shown there, and
 * the rest are listed here for review. With revisions 'door' and 'bar' and one line whose sourceId
 * is 'door', only 'bar' is listed. Both places must compare the same two fields, or a revision
 * could appear twice or not at all.
 */
const revisedPanel = ({ revisedPay, lines }: FinanceShowView): Value => {
  const rows = revisedPay
    .filter(({ id }) => !lines.some(({ terms }) => terms.sourceId === id))
    .map((pay) =>
      recordRow({
        title: revision(pay),
        actions: link(path`#/work/pay-changes/${pay.offerType}/${pay.id}`, 'Review revised commitment'),
      }),
    );
  // An empty list gives false, so the section heading is not drawn with nothing under it.
  return rows.length > 0 && section('Revised crew agreements to review', recordList(rows));
};

/**
 * The first entry has an empty value, so a show without a recorded policy starts on the prompt and
 * not on a treatment nobody chose. The other values are sent as they stand, and
 * 'recorded_deductions' is also named in revenueForm; the two spellings must agree.
 */
const policies = [
  ['', 'Choose recorded treatment'],
  ['no_separate_deduction', 'No separate deduction in these totals'],
  ['recorded_deductions', 'Recorded deductions below'],
] as const;

/**
 * Each name is at once a key of the sales record, a field name in the revenue form and the source
 * of its label. The settlement page lists its amounts from the same array, so an entry added or
 * moved here changes both pages.
 */
export const salesAmounts = ['presale', 'door', 'other', 'refunds', 'fees'] as const;

/**
 * Copes with a show that has no sales yet: the empty object lets the finance fields come out
 * undefined, the amounts are passed as undefined, and the revision starts at 0. Once sales exist,
 * their revision goes with the form, tying the save to the record that was on screen.
 */
const revenueForm = ({ sales }: FinanceShowView): Markup => {
  const { policy, taxDeduction, excluded, policyNote } = sales?.finance ?? {};
  // One condition is shared by the tax deduction and excluded revenue fields, tying both to the
  // same policy choice.
  const deducts = chooses('policy', 'recorded_deductions');
  const fields = [
    salesAmounts.map((name) => dollarField(name, `${name} / USD`, sales?.[name])),
    input('paidAttendance', 'Recorded paid admissions', sales?.paidAttendance, 'number', html`min="0"`),
    wide(select('policy', 'Actual inclusion/deduction policy', policies, policy)),
    dollarField('taxDeduction', 'Recorded tax deduction / USD', taxDeduction, deducts),
    dollarField('excluded', 'Recorded excluded revenue / USD', excluded, deducts),
    textField('policyNote', 'Explain what is included/excluded', policyNote),
    textField('source', 'Actual reconciliation source', sales?.source),
    checkedReason(),
  ];
  const body = [hiddenField('revision', sales?.revision ?? 0), formGrid(fields, { columns: 3, short: true })];
  return frame.form('revenue', body, 'Save reconciled revenue');
};

/**
 * The way to the settlement page is offered to whoever sees this panel, because that page decides
 * for itself which actions a member gets. The organizer statement is linked for admins only.
 */
const approvalPanel = ({ event, rights, settlement }: FinanceShowView): Markup =>
  panel('Settlement approval', [
    settlementState(settlement.status, settlement.stale, ' / inputs changed; new review required'),
    cluster([
      link(`${showHref(event.id)}/settlement`, 'Review calculations & approve a version'),
      rights.admin && link(`${showHref(event.id)}/partner-settlement`, 'Shared organizer statement'),
    ]),
  ]);

/**
 * Each right opens its own part: edit adds the button for a new line, and admin replaces the
 * revenue hint with the form. The keys under forms have to match the names given to frame.form,
 * 'revenue' and 'export', since that is how a submitted form finds its address and action.
 */
export const showPage = (view: FinanceShowView): FinancePage => {
  const { event, rights, lines, sources } = view;
  const { id } = event;
  const route = showRoute(id);
  return {
    head: {
      title: event.title,
      ...aboutShow(event),
      back: home,
      ways: [
        linkButton(path`#/work/show/${id}/sheet`, 'Show Sheet'),
        linkButton(path`#/production/${id}/proposal`, 'Phases'),
        linkButton(path`#/staff-show/${id}/settlement`, 'Cash worksheet & second sign-off'),
      ],
    },
    body: [
      split(
        html`<section class="stack loose" aria-label="Show finance figures">${[figureTiles(view), ticketPanel(view), sourcesPanel(view)]}</section>`,
        html`<section aria-label="Settlement work">${approvalPanel(view)}</section>`,
      ),
      section(
        'Agreed obligations & estimates',
        recordList(
          lines.map((line) => lineRow(view, line)),
          { empty: 'No costs recorded. Blank amounts will stay unresolved.' },
        ),
        { actions: rights.edit && linkButton(lineHref(id, 'new'), 'Add a finance line', { kind: 'primary' }) },
      ),
      section(
        'Accepted commitments to link',
        recordList(
          sources.map((source) => sourceRow(view, source)),
          { empty: 'No versioned accepted commitments recorded.' },
        ),
      ),
      revisedPanel(view),
      reviewBlock(view),
      panel('Revenue & accounting policy', [
        revenueWords(view),
        rights.admin ? revenueForm(view) : hint('Admins record revenue and its actual inclusion policy.'),
      ]),
      cards([
        panel('Projected budget', [
          says('Projected ticket revenue and spending cap stay in the existing show budget.'),
          cluster(linkButton(path`#/work/show/${id}/budget`, 'Open existing budget')),
        ]),
        panel('Private export', frame.form('export', checkedReason(), 'Preview private export', { quiet: true })),
      ]),
    ],
    watch: { path: route, shown: view, token: changeToken },
    forms: {
      revenue: () => ({ path: `${route}/revenue`, action: 'revenue' }),
      // Unlike the revenue form, the export handles its own answer: the reply brings the file's
      // text and name, which are turned into a download in done.
      export: () => ({
        path: `${route}/export`,
        action: 'download',
        intent: 'export',
        // The reply's fields are made into strings before use. The text goes into a Blob marked as
        // UTF-8 CSV, and void discards whatever saveFile returns, so done itself returns
        // undefined.
        done({ csv, filename }) {
          const file = new Blob([String(csv)], { type: 'text/csv;charset=utf-8' });
          return void saveFile(file, String(filename), { keptFor: 1000 });
        },
      }),
    },
  };
};
