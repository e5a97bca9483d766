/** The settlement of a show: one person prepares its figures, and another approves them. */

import { hiddenField, type Item, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { facts, fold, foldList, formGrid, hint, panel, recordList, recordRow, section } from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { FinanceSettlementView, SettlementVersion } from '../../records/finance-records.ts';
import { aboutShow } from '../shared/ledger-parts.ts';
import {
  checkedReason,
  dueAfter,
  type FinancePage,
  figureTiles,
  frame,
  money,
  revenueWords,
  reviewBlock,
  says,
  settlementState,
  showHref,
  showRoute,
} from './finance-parts.ts';
import { salesAmounts } from './show-page.ts';

/**
 * The two rights are tested separately, so a member may be offered both actions, one or neither.
 * With neither, a read-only hint replaces the form. The hidden revision travels with the
 * submission, tying it to the settlement the member was looking at.
 */
const settlementForm = ({ rights, preparedBy, revision }: FinanceSettlementView, member: string): Value => {
  const offered: Item[] = [];
  if (rights.edit) offered.push(['prepare_settlement', 'Prepare current settlement / amendment']);
  // Keeps preparing and approving in different hands: a member who holds both rights and prepared
  // the current version is offered only a new preparation, while another member with the sign
  // right is offered the approval.
  if (rights.sign && preparedBy !== member) offered.push(['approve_settlement', 'Approve this exact prepared version']);
  const fields = formGrid([select('intent', 'Action', offered), checkedReason()]);
  return offered.length
    ? frame.form('settlement', [hiddenField('revision', revision), fields], 'Preview settlement')
    : hint('Read-only settlement access.');
};

/**
 * Figures come from the snapshot stored with the version, not from the show's present lines, so
 * later edits to those lines do not alter what the history shows. The approval time is written in
 * the zone the caller passes, which is the show's own. A payee without a formula is described by
 * the basis instead.
 */
const versionFold = ({ version, at, reason, snapshot }: SettlementVersion, zone: string): Markup =>
  fold(`Version ${version} / ${deviceLabel(at, zone)}`, [
    says(reason),
    says(`Agreed payable ${money(snapshot.payable)}`),
    snapshot.payees.map(({ payee, amount, formula, basis }) =>
      hint(`${payee} / ${money(amount)} / ${formula || spaced(basis)}`),
    ),
  ]);

/**
 * Draws current figures from source and past ones from versions, and joins them with the approval
 * form. The watch token is made of revision and stale, so a settlement whose inputs changed gives
 * a different token even if its revision did not move. On submission the chosen intent serves as
 * both action and intent.
 */
export const settlementPage = (view: FinanceSettlementView, member: string): FinancePage => {
  const { event, source, status, stale, versions } = view;
  // One address serves both the watch and the form, so the figures being watched and the action
  // sent belong to the same settlement.
  const route = `${showRoute(event.id)}/settlement`;
  // Void lines owe nothing to a payee and are left out of the list. If all the lines are void, the
  // list is empty and its "No costs recorded." text applies. The tiles and the review block still
  // receive the whole source.
  const payees = source.lines.filter((line) => line.status !== 'void');
  return {
    head: { title: 'Settlement review', ...aboutShow(event), back: showHref(event.id) },
    body: [
      figureTiles(source),
      reviewBlock(source),
      panel('Actual revenue calculation', [
        facts(
          [
            ...salesAmounts.map((name) => [capitalised(name), money(source.sales?.[name])] as const),
            ['Recorded tax deduction', money(source.revenue.taxDeduction)],
            ['Recorded excluded revenue', money(source.revenue.excluded)],
          ],
          { className: 'beside finance-sums' },
        ),
        revenueWords(source),
      ]),
      section(
        'Exact payees',
        recordList(
          payees.map(({ terms, calculation }) =>
            recordRow({
              title: terms.payee,
              line: calculation.formula,
              due: html`<strong>${money(calculation.amount)}</strong> / ${terms.currency || 'not recorded'}${dueAfter(terms.due)}`,
            }),
          ),
          { empty: 'No costs recorded.' },
        ),
      ),
      panel('Independent approval', [
        settlementState(status, stale, ' / inputs changed'),
        says(
          'Spending commitments stay admin-approved. A different authorized admin or assigned Show Lead signs the settlement. Payment evidence is recorded separately.',
        ),
        settlementForm(view, member),
      ]),
      section(
        'Approved version history',
        foldList(
          versions.map((version) => versionFold(version, event.timeZone)),
          { empty: 'No approved financial version yet.' },
        ),
      ),
    ],
    watch: { path: route, shown: view, token: ({ revision, stale }: FinanceSettlementView) => [revision, stale] },
    forms: { settlement: ({ intent = '' }) => ({ path: route, action: intent, intent }) },
  };
};
