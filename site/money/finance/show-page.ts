/** A show's finances: its figures, what it owes, what it took, and what is still to review. */

import { path } from '../../kit/answers.ts';
import { hiddenField, input, select } from '../../kit/forms/form-controls.ts';
import { isControl } from '../../kit/forms/form-values.ts';
import { moneyLabel } from '../../kit/forms/money.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { saveFile } from '../../kit/page/save-file.ts';
import { longList } from '../../kit/parts/long-list.ts';
import {
  button,
  cluster,
  fieldGroup,
  fold,
  foldingPanel,
  foldList,
  formGrid,
  hint,
  isPhone,
  linkButton,
  panel,
  recordList,
  recordRow,
  section,
  wide,
} from '../../kit/parts.ts';
import { dayInZone, now } from '../../kit/time/scene-clock.ts';
import type { FinanceRow, FinanceShowView, FinanceSource, RevisedPay } from '../../records/finance-records.ts';
import type { ReportedTakings } from '../../records/operations-records.ts';
import { aboutShow } from '../shared/ledger-parts.ts';
import { sourcesFold } from './figure-sources.ts';
import {
  agreedMoney,
  checkedReason,
  dollarField,
  doubtsOnLines,
  type FinancePage,
  type FinancePlace,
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
  withoutPay,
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

const sourceRow = ({ event }: FinanceShowView, { key, label, evidence, terms, lineId }: FinanceSource): Markup =>
  recordRow({
    title: label,
    line: `${evidence} / ${terms.currency || 'not recorded'}`,
    due: sourcePay(terms),
    actions: lineId
      ? link(lineHref(event.id, lineId), 'Open linked obligation')
      : link(lineHref(event.id, 'new') + path`?source=${key}`, 'Link this accepted version'),
  });

/** What is linked already says so in one line, and leaves the list to what is still to do. */
const commitments = (view: FinanceShowView): Value => {
  const rows = (sources: readonly FinanceSource[]) => sources.map((source) => sourceRow(view, source));
  const linked = view.sources.filter(({ lineId }) => lineId);
  const open = view.sources.filter(({ lineId }) => !lineId);
  const empty = 'No versioned accepted commitments recorded.';
  return [
    withoutPay(view),
    (open.length > 0 || !linked.length) &&
      longList(recordList(rows(open), { empty, className: 'long-list links-last' }), open.length),
    linked.length > 0 &&
      foldList([fold('Linked already', recordList(rows(linked), { className: 'whole-rows' }), { due: linked.length })]),
  ];
};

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

const placeMark = (place: FinancePlace): Markup => html`data-finance-place="${place}"`;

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
  const whole = isRevenueAsked(view)
    ? foldingPanel(title, body)
    : fold(html`<h3>${title}</h3>`, body, { due: net !== null && `${money(net)} net` });
  return html`<div ${placeMark('revenue')} tabindex="-1">${whole}</div>`;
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

const bindJumps = (section: HTMLElement): void => {
  for (const pressed of section.querySelectorAll<HTMLElement>('[data-finance-jump]'))
    pressed.addEventListener('click', (event) => {
      event.preventDefault();
      const place = section.querySelector<HTMLElement>(`[data-finance-place="${pressed.dataset.financeJump}"]`);
      place?.querySelector(':scope > .fold')?.setAttribute('open', '');
      const first = place?.querySelector<HTMLElement>('.record-row a, summary, select, input:not([type="hidden"])');
      (first ?? place)?.focus({ preventScroll: true });
      place?.scrollIntoView({ block: 'start', behavior: 'instant' });
    });
};

export const showPage = (view: FinanceShowView): FinancePage => {
  const { event, rights, lines } = view;
  const { id } = event;
  const route = showRoute(event.id);
  const warningsOf = warningsOn(view.revisedPay);
  const doubtsOf = doubtsOnLines(view);
  const figures = figureTiles(view);
  const review = reviewBlock(
    view,
    (to, words) => html`<a href="${showHref(id)}" data-finance-jump="${to}">${words}</a>`,
  );
  // A phone's first screen belongs to what is to be done.
  const isReviewFirst = isPhone() && view.unresolved.length > 0;
  return {
    head: {
      title: event.title,
      ...aboutShow(event),
      back: home,
      actions: linkButton(path`#/staff-show/${id}/settlement`, 'Cash worksheet & second sign-off'),
    },
    body: [
      isReviewFirst ? [review, figures] : [figures, review],
      section(
        'Agreed obligations & estimates',
        ledger(event, lines, {
          warnings: (line) => [...warningsOf(line), ...doubtsOf(line)],
          empty: 'No costs recorded. Blank amounts will stay unresolved.',
        }),
        {
          actions: rights.edit && linkButton(lineHref(id, 'new'), 'Add a finance line', { kind: 'primary' }),
          attributes: placeMark('obligations'),
        },
      ),
      section('Accepted commitments to link', commitments(view), { attributes: placeMark('commitments') }),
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
    watch: { path: route, shown: view, token: ({ basis }: FinanceShowView) => basis },
    mount(section) {
      bindJumps(section);
      if (view.reported) fillReported(section, view.reported);
    },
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
