/** A show's finances: its figures, what it owes, what it took, and what is still to review. */

import { path } from '../../kit/answers.ts';
import { hiddenField, input, select } from '../../kit/forms/form-controls.ts';
import { isControl } from '../../kit/forms/form-values.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import { longList } from '../../kit/parts/long-list.ts';
import {
  button,
  cards,
  cluster,
  fieldGroup,
  foldingPanel,
  formGrid,
  hint,
  linkButton,
  recordList,
  recordRow,
  section,
  toned,
  wide,
} from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { FinanceRow, FinanceShowView, FinanceSource, RevisedPay } from '../../records/finance-records.ts';
import type { ReportedTakings } from '../../records/operations-records.ts';
import { aboutShow } from '../shared/ledger-parts.ts';
import { sourcesPanel, ticketPanel } from './figure-sources.ts';
import {
  agreedMoney,
  checkedReason,
  dollarField,
  dueAfter,
  type FinancePage,
  figureTiles,
  frame,
  home,
  inDollars,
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

const payWords = ({ basis, rate, currency }: RevisedPay['previous']): string =>
  rate === null
    ? 'Unconfirmed'
    : moneyLabel(rate, { currency: currency || 'USD' }) + (basis === 'hourly' ? ' / hour' : ' flat');

const revision = ({ previous, revised }: RevisedPay): string => `${payWords(previous)} → ${payWords(revised)}`;

const lineRow = ({ event, revisedPay }: FinanceShowView, line: FinanceRow): Markup => {
  const { id, status, terms, calculation, paid, sourceChanged } = line;
  const warnings = [
    ...(sourceChanged ? ['Accepted source changed / review required'] : []),
    ...revisedPay.flatMap((pay) => (pay.id === terms.sourceId ? `Revised staff agreement · ${revision(pay)}` : [])),
  ];
  return recordRow({
    title: terms.payee,
    line: `${capitalised(terms.basis)} / ${spaced(status)} / ${terms.currency || 'not recorded'}`,
    due: html`<strong>${money(calculation.amount)}</strong> / paid ${money(paid)}${dueAfter(terms.due)}`,
    actions: link(lineHref(event.id, id), 'Open agreement, hours & payments'),
    body: warnings.map((warning) => toned('attention', warning)),
    state: status === 'void' && 'void',
  });
};

const sourcePay = ({ basis, rate, amount, currency }: FinanceSource['terms']): Value => {
  if (basis === 'hourly') return rate !== null && `${agreedMoney(rate, currency)} / hour`;
  return amount !== null && agreedMoney(amount, currency);
};

const sourceRow = ({ event }: FinanceShowView, { key, label, evidence, terms, lineId }: FinanceSource): Markup =>
  recordRow({
    title: label,
    line: `${evidence} / ${terms.currency || 'not recorded'}`,
    due: sourcePay(terms),
    actions: lineId
      ? link(lineHref(event.id, lineId), 'Open linked obligation')
      : link(lineHref(event.id, 'new') + path`?source=${key}`, 'Link this accepted version'),
  });

const revisedPanel = ({ revisedPay, lines }: FinanceShowView): Value => {
  const rows = revisedPay
    .filter(({ id }) => !lines.some(({ terms }) => terms.sourceId === id))
    .map((pay) =>
      recordRow({
        title: revision(pay),
        actions: link(path`#/work/pay-changes/${pay.offerType}/${pay.id}`, 'Review revised commitment'),
      }),
    );
  return rows.length > 0 && section('Revised crew agreements to review', recordList(rows));
};

const policies = [
  ['', 'Choose recorded treatment'],
  ['no_separate_deduction', 'No separate deduction in these totals'],
  ['recorded_deductions', 'Recorded deductions below'],
] as const;

export const salesAmounts = ['presale', 'door', 'other', 'refunds', 'fees'] as const;

const reportedOffer = ({ source }: ReportedTakings): Markup =>
  cluster([
    button('Fill in the reported figures', { small: true, attributes: html`data-finance-reported` }),
    hint(`${source}. Check each one before u save.`),
  ]);

/** Only the empty fields are filled, as if somebody had typed them. */
const fillReported = (section: HTMLElement, { source, paidAttendance, ...sums }: ReportedTakings): void => {
  const pressed = section.querySelector('[data-finance-reported]');
  const values = {
    ...Object.fromEntries(Object.entries(sums).map(([name, cents]) => [name, inDollars(cents)])),
    paidAttendance: String(paidAttendance ?? ''),
    source,
  };
  pressed?.addEventListener('click', () => {
    for (const [name, value] of Object.entries(values)) {
      const field = pressed.closest('form')?.querySelector(`[name="${name}"]`) ?? null;
      if (!isControl(field) || field.value || !value) continue;
      field.value = value;
      field.dispatchEvent(new Event('input', { bubbles: true }));
    }
  });
};

const revenueForm = ({ sales, reported }: FinanceShowView): Markup => {
  const { policy, taxDeduction, excluded, policyNote } = sales?.finance ?? {};
  const group = (legend: string, body: Value) => fieldGroup(legend, body, { columns: 3, short: true });
  const fields = [
    group('Takings', [
      salesAmounts.map((name) => dollarField(name, `${name} / USD`, sales?.[name], true)),
      input('paidAttendance', 'Recorded paid admissions', sales?.paidAttendance, 'number', html`min="0" required`),
    ]),
    group('Policy', [
      wide(select('policy', 'Actual inclusion/deduction policy', policies, policy, html`required`)),
      dollarField('taxDeduction', 'Recorded tax deduction / USD', taxDeduction),
      dollarField('excluded', 'Recorded excluded revenue / USD', excluded),
      textField('policyNote', 'Explain what is included/excluded', policyNote, true),
    ]),
    group('Source', [textField('source', 'Actual reconciliation source', sales?.source, true), checkedReason()]),
  ];
  const body = [hiddenField('revision', sales?.revision ?? 0), reported && reportedOffer(reported), formGrid(fields)];
  return frame.form('revenue', body, 'Save reconciled revenue');
};

const workArea = (view: FinanceShowView): Markup => {
  const { event, rights, settlement } = view;
  const approval = foldingPanel(
    'Settlement approval',
    [
      settlementState(settlement.status, settlement.stale, ' / inputs changed; new review required'),
      link(`${showHref(event.id)}/settlement`, 'Review calculations & approve a version'),
      rights.admin && link(`${showHref(event.id)}/partner-settlement`, 'Shared organizer statement'),
    ],
    { said: settlement.stale ? 'Needs a new review' : capitalised(spaced(settlement.status)) },
  );
  return html`<div class="finance-work">
    <section class="stack" aria-label="Show finance figures">${figureTiles(view)}${ticketPanel(view)}${sourcesPanel(view)}</section>
    <section class="stack" aria-label="Settlement work">${approval}</section>
  </div>`;
};

export const showPage = (view: FinanceShowView): FinancePage => {
  const { event, rights, lines, sources } = view;
  const { id } = event;
  const route = showRoute(event.id);
  return {
    head: { title: event.title, ...aboutShow(event), back: home },
    body: [
      cluster([
        link(path`#/work/show/${id}/sheet`, 'Show Sheet'),
        link(path`#/production/${id}/proposal`, 'Phases'),
        link(path`#/staff-show/${id}/settlement`, 'Cash worksheet & second sign-off'),
      ]),
      workArea(view),
      section(
        'Agreed obligations & estimates',
        recordList(
          lines.map((line) => lineRow(view, line)),
          { empty: 'No costs recorded. Blank amounts will stay unresolved.', className: 'finance-lines wordy' },
        ),
        { actions: rights.edit && linkButton(lineHref(id, 'new'), 'Add a finance line', { kind: 'primary' }) },
      ),
      section(
        'Accepted commitments to link',
        longList(
          recordList(
            sources.map((source) => sourceRow(view, source)),
            { empty: 'No versioned accepted commitments recorded.', className: 'long-list' },
          ),
          sources.length,
        ),
      ),
      revisedPanel(view),
      reviewBlock(view),
      foldingPanel('Revenue & accounting policy', [
        revenueWords(view),
        rights.admin ? revenueForm(view) : hint('Admins record revenue and its actual inclusion policy.'),
      ]),
      cards([
        foldingPanel('Projected budget', [
          says('Projected ticket revenue and spending cap stay in the existing show budget.'),
          cluster(linkButton(path`#/work/show/${id}/budget`, 'Open existing budget')),
        ]),
        foldingPanel(
          'Private export',
          frame.form('export', checkedReason(), 'Preview private export', { quiet: true }),
        ),
      ]),
    ],
    watch: { path: route, shown: view, token: ({ basis }: FinanceShowView) => basis },
    mount: (section) => view.reported && fillReported(section, view.reported),
    forms: {
      revenue: () => ({ path: `${route}/revenue`, action: 'revenue' }),
      export: () => ({
        path: `${route}/export`,
        action: 'download',
        intent: 'export',
        done({ csv, filename }) {
          const file = new Blob([String(csv)], { type: 'text/csv;charset=utf-8' });
          return void saveFile(file, String(filename), { keptFor: 1000 });
        },
      }),
    },
  };
};
