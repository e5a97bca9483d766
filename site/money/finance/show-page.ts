/** A show's finances: its figures, what it owes, what it took, and what is still to review. */

import { path } from '../../kit/answers.ts';
import { hiddenField, input, select } from '../../kit/forms/form-controls.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import {
  cluster,
  fieldGroup,
  fold,
  foldingPanel,
  foldList,
  formGrid,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  section,
  wide,
} from '../../kit/parts.ts';
import { dayInZone, now } from '../../kit/time/scene-clock.ts';
import type { FinanceRow, FinanceShowView, FinanceSource, RevisedPay } from '../../records/finance-records.ts';
import { aboutShow } from '../shared/ledger-parts.ts';
import { sourcesFold } from './figure-sources.ts';
import {
  agreedMoney,
  changeToken,
  checkedReason,
  dollarField,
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
import { ledger } from './ledger.ts';

const payWords = ({ basis, rate, currency }: RevisedPay['previous']): string =>
  rate === null
    ? 'Unconfirmed'
    : moneyLabel(rate, { currency: currency || 'USD' }) + (basis === 'hourly' ? ' / hour' : ' flat');

const revision = ({ previous, revised }: RevisedPay): string => `${payWords(previous)} → ${payWords(revised)}`;

const warningsOn =
  (revisedPay: RevisedPay[]) =>
  ({ sourceChanged, terms }: FinanceRow): string[] => [
    ...(sourceChanged ? ['Accepted source changed / review required'] : []),
    ...revisedPay.flatMap((pay) => (pay.id === terms.sourceId ? `Revised staff agreement · ${revision(pay)}` : [])),
  ];

const sourcePay = ({ basis, rate, amount, currency }: FinanceSource['terms']): Value => {
  if (basis === 'hourly') return rate !== null && `${agreedMoney(rate, currency)} / hour`;
  return amount !== null && agreedMoney(amount, currency);
};

const sourceRow = ({ event, lines }: FinanceShowView, { key, label, evidence, terms }: FinanceSource): Markup => {
  const linked = lines.find((line) => line.terms.sourceKey === key);
  return recordRow({
    title: label,
    line: `${evidence} / ${terms.currency || 'not recorded'}`,
    due: sourcePay(terms),
    actions: linked
      ? link(lineHref(event.id, linked.id), 'Open linked obligation')
      : link(lineHref(event.id, 'new') + path`?source=${key}`, 'Link this accepted version'),
  });
};

const commitments = (view: FinanceShowView): Markup =>
  recordList(
    view.sources.map((source) => sourceRow(view, source)),
    { empty: 'No versioned accepted commitments recorded.', className: 'links-last' },
  );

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

const revenueForm = ({ sales }: FinanceShowView): Markup => {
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
  const body = [hiddenField('revision', sales?.revision ?? 0), formGrid(fields)];
  return frame.form('revenue', body, 'Save reconciled revenue');
};

/** There is nothing to reconcile before the night, nor once it is done. */
const isRevenueAsked = ({ event, revenue }: FinanceShowView): boolean =>
  revenue.net === null && event.date <= dayInZone(now(), event.timeZone);

const revenuePart = (view: FinanceShowView): Markup => {
  const { net } = view.revenue;
  const title = 'Revenue & accounting policy';
  const body = [
    revenueWords(view),
    view.rights.admin ? revenueForm(view) : hint('Admins record revenue and its actual inclusion policy.'),
  ];
  return isRevenueAsked(view)
    ? foldingPanel(title, body)
    : fold(html`<h3>${title}</h3>`, body, { due: net !== null && `${money(net)} net` });
};

const approvalPart = ({ event, rights, settlement }: FinanceShowView): Markup => {
  const { status, stale } = settlement;
  const links = [
    link(`${showHref(event.id)}/settlement`, 'Review calculations & approve a version'),
    rights.admin && link(`${showHref(event.id)}/partner-settlement`, 'Shared organizer statement'),
  ];
  const state = settlementState(status, stale, ' / inputs changed; new review required');
  return section('Settlement approval', '', { line: state, actions: links });
};

export const showPage = (view: FinanceShowView): FinancePage => {
  const { event, rights, lines } = view;
  const { id } = event;
  const route = showRoute(event.id);
  return {
    head: {
      title: event.title,
      ...aboutShow(event),
      back: home,
      actions: linkButton(path`#/staff-show/${id}/settlement`, 'Cash worksheet & second sign-off'),
    },
    body: [
      figureTiles(view),
      reviewBlock(view),
      section(
        'Agreed obligations & estimates',
        ledger(event, lines, {
          warnings: warningsOn(view.revisedPay),
          empty: 'No costs recorded. Blank amounts will stay unresolved.',
        }),
        {
          actions: rights.edit && linkButton(lineHref(id, 'new'), 'Add a finance line', { kind: 'primary' }),
        },
      ),
      section('Accepted commitments to link', commitments(view)),
      revisedPanel(view),
      approvalPart(view),
      isRevenueAsked(view) && revenuePart(view),
      panel('Records', [
        foldList([
          sourcesFold(view),
          !isRevenueAsked(view) && revenuePart(view),
          fold(html`<h3>Projected budget</h3>`, [
            says('Projected ticket revenue and spending cap stay in the existing show budget.'),
            cluster(linkButton(path`#/work/show/${id}/budget`, 'Open existing budget')),
          ]),
          fold(
            html`<h3>Private export</h3>`,
            frame.form('export', checkedReason(), 'Preview private export', { quiet: true }),
          ),
        ]),
      ]),
    ],
    watch: { path: route, shown: view, token: changeToken },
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
