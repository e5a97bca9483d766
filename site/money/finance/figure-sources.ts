/** The sources of a show's figures, and how current each one is. */

import { path } from '../../kit/answers.ts';
import { html, type Value } from '../../kit/markup.ts';
import { cluster, facts, hint, note, panel, recordList, recordRow, section, stamp } from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import type { FinanceShowView } from '../../records/finance-records.ts';
import { link, money, says } from './finance-parts.ts';

/**
 * Words for the stamp of the report. A state without an entry is shown as 'Report status
 * unrecorded'.
 */
const reportStates: Record<string, string> = {
  identity_review: 'Identity needs review',
  awaiting_report: 'Waiting for first complete report',
  failed: 'Last check failed / no usable totals',
  stale: 'Last check failed / showing last good report',
  reconciled: 'Complete Orders report',
};

/**
 * Shows the report even when it has no totals: the three sums and their hint are then left out,
 * while dates, state and issue remain. The amounts are in cents, so gross 10000 and refunds 1500
 * give 8500 after buyer refunds.
 */
export const ticketPanel = ({ ticketFinance: report, figureSources, event }: FinanceShowView): Value => {
  if (!report) return '';
  const { state, totals, providerId, issue } = report;
  // The provider's id is added just for an identity review: state 'identity_review' with id 42
  // gives #/integrations/ticket?identity=42, and other states give the address without a query.
  const health = `#/integrations/ticket${state === 'identity_review' ? path`?identity=${providerId}` : ''}`;
  // The state reconciled is the one that gets the recorded stamp; the rest, unknown ones included,
  // are marked for review.
  return panel(
    'Ticket Tailor Orders report',
    [
      facts(
        [
          ['Linked occurrence', providerId || 'Not recorded'],
          ['Occurrence date', deviceLabel(report.period)],
          ['Last successful report', deviceLabel(report.lastSuccess, event.timeZone)],
          ['Latest check', deviceLabel(report.checkedAt, event.timeZone)],
          totals && ['Gross paid', money(totals.gross)],
          totals && ['Buyer refunds', money(totals.refunds)],
          totals && ['After buyer refunds', money(totals.gross - totals.refunds)],
        ],
        { className: 'beside finance-sums' },
      ),
      totals &&
        hint(
          'USD cents from non-pending payments and refunds. Fees and tax are shown below when separately reconciled.',
        ),
      issue && note('warning', issue),
      cluster([
        issue && figureSources?.canReviewProvider && link(health, 'Open Integration Health'),
        link(path`#/staff-show/${event.id}/reconciliation`, 'Compare with reconciled revenue'),
      ]),
    ],
    {
      actions: stamp(state === 'reconciled' ? 'recorded' : 'review', reportStates[state] ?? 'Report status unrecorded'),
    },
  );
};

/** The value may be missing, but its source is always shown. */
const sourced = (label: string, value: Value, context: Value) =>
  [label, html`${value && html`<strong>${value}</strong> `}<small>${context}</small>`] as const;

/**
 * Puts each figure beside the record it comes from, so payments or revenue with no recorded source
 * are left out and the context says why. Estimated costs are the exception: their amount is shown
 * even without a budget revision.
 */
export const sourcesPanel = (view: FinanceShowView): Value => {
  const { figureSources, settlement, revenue, sales, sharedBlockers } = view;
  if (!figureSources) return '';
  // sales is renamed because the view has sales too: this one tells whether and when the revenue
  // was reconciled, while the view's holds refunds, fees and source.
  const { estimate, recordedAt, sales: recorded, released } = figureSources;
  // Times are shown in the time zone of the event, so the dates in this panel can be compared with
  // each other.
  const at = (time: string) => deviceLabel(time, view.event.timeZone);
  // Undefined if nothing was approved. The array must run from oldest to newest for this to be the
  // current version.
  const last = settlement.versions.at(-1);
  const signOff = last ? `Approved version ${last.version}` : 'Sign-off unrecorded';
  // recordedAt is tested before the payments are shown, so an empty ledger reads as no payments
  // recorded and not as a sum of zero. A stale settlement hides the approved version: with version
  // 3 approved and the source changed since, the row says 'Earlier sign-off / source changed'.
  const body = [
    facts(
      [
        sourced(
          'Estimated costs',
          money(view.projectedCost),
          estimate ? `Budget revision ${estimate.revision} · ${at(estimate.at)}` : 'Budget source unrecorded',
        ),
        sourced(
          'Recorded payments',
          recordedAt && money(view.actualPaid),
          recordedAt ? `Last recorded ${at(recordedAt)}` : 'No payments recorded in the current ledger',
        ),
        sourced(
          'Reconciled revenue',
          recorded?.reconciled && money(revenue.net),
          recorded?.reconciled
            ? `Revenue revision ${recorded.revision} · ${at(recorded.at)}`
            : 'Reconciliation needs recorded source and deduction policy',
        ),
        settlement.stale
          ? sourced('Internal sign-off', 'Earlier sign-off / source changed', '')
          : sourced('Internal sign-off', signOff, last && at(last.at)),
      ],
      { className: 'beside finance-sourced' },
    ),
    released &&
      cluster([
        says(`Released shared net receipts ${money(released.net)} · Version ${released.number} · ${at(released.at)}`),
        link(released.href, 'Open released receipt'),
      ]),
    sales &&
      section(
        'Recorded reconciliation',
        [
          facts(
            [
              ['Revenue before deductions', money(revenue.gross)],
              ['Buyer refunds', money(sales.refunds)],
              ['Provider fees', money(sales.fees)],
              ['Recorded tax', money(revenue.taxDeduction)],
              ['Excluded adjustments', money(revenue.excluded)],
              ['Reconciled net', html`<strong>${money(revenue.net)}</strong>`],
            ],
            { className: 'beside finance-sums' },
          ),
          hint(revenue.formula),
        ],
        { level: 3, className: 'finance-part', line: sales.source || 'Source unrecorded' },
      ),
    sharedBlockers.length > 0 &&
      section(
        'Shared settlement next actions',
        recordList(
          sharedBlockers.map(({ owner, label, href }) =>
            recordRow({ title: label, stamp: stamp('waiting', owner), actions: link(href, 'Open work') }),
          ),
        ),
        { level: 3, className: 'finance-part' },
      ),
  ];
  return panel('Figure sources and timing', body);
};
