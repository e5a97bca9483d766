/** The deal memos of a show: drafted, approved, acknowledged by their recipient, and committed to the ledger. */

import { path } from '../../kit/answers.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import { dotted, facts, foldList, linkButton, panel, shortFields } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { AgreementsView, DealMemo } from '../../records/deal-records.ts';
import { buttonRow, recordFold } from '../shared/record-folds.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';

/**
 * Draws the deal memos of one show, with steps that follow the status of each memo's current
 * version. An admin approves a draft, the member it belongs to acknowledges it once approved, and
 * an admin then commits it to the ledger. A new memo and a revision share the same fields and the
 * same draft action. All the forms go to the show's agreements path and differ in the action they
 * carry.
 */
const memoFields = ({ members }: AgreementsView, memo?: DealMemo): Value => {
  // Without a memo every value is undefined, so the same fields serve an empty draft. The amount
  // is held in cents and edited in dollars: 125050 is shown as 1250.50.
  const { kind, title, payee, amount, due, terms } = memo?.data.current ?? {};
  return [
    kit.people('owner', 'Recipient', members, memo?.owner, true),
    kit.select('kind', 'Agreement type', ['artist', 'venue', 'vendor', 'crew'], kind),
    kit.input('title', 'Agreement title', title, 'text', true),
    kit.input('payee', 'Payee', payee, 'text', true),
    shortFields([
      // A missing amount is not zero, so the field stays empty and must be filled in.
      kit.input('amount', 'Agreed USD amount', amount == null ? '' : (amount / 100).toFixed(2), 'text', true),
      kit.input('due', 'Payment deadline', due, 'date', true),
    ]),
    kit.area('terms', 'Approved terms', terms, 5000),
  ];
};

const memoFold = (memo: DealMemo, view: AgreementsView, { show }: StaffPlace): Markup => {
  const { current, history } = memo.data;
  // Only the current version decides which steps are offered; the older ones are there to read.
  const { title, version, status, costId } = current;
  const step = (label: string, action: string, fields: Value = '') =>
    kit.form(kit.showPath(show, 'agreements'), fields, label, kit.recordAction(memo, action));
  // The costId marks a memo that is already in the ledger. While it is missing, an acknowledged
  // memo offers the commit step; once it is set, that step is gone and managers get the budget
  // link. Acknowledging also ends revision, so agreed terms cannot be replaced from this screen.
  return recordFold(
    memo.id,
    [title, `v${version}`],
    [
      facts([
        ['Payee', current.payee],
        ['Agreed amount', kit.usd(current.amount)],
        ['Due', dayLabel(current.due)],
        ['Terms', current.terms],
      ]),
      foldList([
        history.length > 0 &&
          kit.sub(
            'Previous versions',
            facts(
              history.map((one) => [
                `Version ${one.version} · ${one.status}`,
                dotted(one.terms, kit.usd(one.amount), dayLabel(one.due)),
              ]),
            ),
          ),
        view.manage &&
          status !== 'acknowledged' &&
          kit.sub('Revise and reapprove', step('Save new version', 'draft', memoFields(view, memo))),
      ]),
      buttonRow(
        view.admin && status === 'draft' && step('Approve memo', 'approve'),
        memo.mine && status === 'approved' && step('Acknowledge these terms', 'ack'),
        view.admin && status === 'acknowledged' && !costId && step('Commit to show ledger', 'ledger'),
        view.manage && costId && linkButton(path`#/operations/${show}/budget`, 'Open show budget'),
      ),
    ],
    { stamp: kit.badge(status) },
  );
};

/**
 * Readers without the manage right get the list but no draft form, and may still have a memo of
 * their own to acknowledge.
 */
export const dealMemos: StaffTool<AgreementsView> = {
  draw(view, place) {
    const { show } = place;
    return [
      kit.showTop('Deal memos', view.event.title),
      panel(
        'Show agreements',
        foldList(
          view.records.map((memo) => memoFold(memo, view, place)),
          { empty: 'No agreements available.' },
        ),
      ),
      view.manage &&
        panel(
          'Draft a deal memo',
          kit.form(kit.showPath(show, 'agreements'), memoFields(view), 'Save draft', { action: 'draft' }),
        ),
    ];
  },
};
