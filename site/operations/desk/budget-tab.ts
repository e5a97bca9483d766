/** The approved budget with its break-even figures, and the expenses and artist deals. */
import { agencyStates, statusGroups } from '../../crew/shared/state-vocabulary.ts';
import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { errorLine } from '../../kit/forms/form-values.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { figures } from '../../kit/parts/figures.ts';
import { cluster, emptyLine, hint, panel, section } from '../../kit/parts.ts';
import type { CostRecord, ShowLedger, ShowOperationsView as View } from '../../records/operations-records.ts';
import { costCategories } from '../shared/channels.ts';
import { area, type Fields, fld, form, opt, requiredField, statusField, upload } from '../shared/desk-form.ts';
import { assignmentBadge, details, lines, pill, receiptButton, records, showPath, usd } from '../shared/desk-parts.ts';

/**
 * A void line counts as settled like a paid one: neither is asked for a receipt any more. A
 * committed line is still open.
 */
const isSettled = ({ data }: CostRecord): boolean => data.status === 'paid' || data.status === 'void';

const isReimbursement = ({ data }: CostRecord): boolean => data.paymentPurpose === 'reimbursement';

/** Finance readers see these figures, but not every page behind them. */
const financesPanel = ({ event: { id }, rights }: View, { payables, lines: costs }: ShowLedger): Markup => {
  // These are the whole rights, not the narrowed ones of budgetTab, so `edit` alone opens the door
  // tally, while the totals and the settlement ask for `financial` too.
  const { edit, financial } = rights;
  // Payables of 200 and 100 committed and 50 paid give 300 and 50; one with another status is in
  // neither figure.
  const total = (wanted: string) =>
    payables.reduce((sum, { status, amount }) => sum + (status === wanted ? amount : 0), 0);
  const receipts = costs.filter((line) => isReimbursement(line) && !line.receipt && !isSettled(line)).length;
  return panel('Show finances', [
    cluster(pill(path`#/work/finance/show/${id}`, 'Open pay, hours & versioned settlement')),
    figures([
      { label: 'Committed and outstanding', value: usd(total('committed')) },
      { label: 'Paid', value: usd(total('paid')) },
      { label: 'Receipts needed', value: receipts, ...(receipts > 0 && { tone: 'attention' }) },
    ]),
    cluster([
      edit && financial && pill(path`#/staff-show/${id}/reconciliation`, 'Ticket Tailor totals'),
      edit && pill(path`#/staff-show/${id}/door-tally`, 'Door tally'),
      edit && financial && pill(path`#/staff-show/${id}/settlement`, 'Settlement and sign-off'),
      pill('#/work/flow/money', 'Open reimbursements'),
    ]),
  ]);
};

const budgetPanel = (view: View, { budget, projectedCost, breakEven, netAfterCommitments }: ShowLedger): Markup => {
  const { admin, edit } = view.rights;
  // Only an admin gets the field for the cap; other editors see the approved sum among the figures
  // but can change just the forecast and the notes.
  const fields = [
    admin && fld('cap', 'Approved show budget (USD)', 'money'),
    fld('ticketNet', 'Net revenue per ticket (USD)', 'money'),
    fld('expected', 'Expected paid attendance', 'number'),
    area('note', 'Budget notes'),
  ];
  // Break-even uses `??` so that 0 tickets is shown as 0, and only a missing figure as a dash.
  return panel('Budget and break-even', [
    figures([
      { label: 'Approved show budget', value: usd(budget?.data.cap) },
      { label: 'Projected cost', value: usd(projectedCost) },
      { label: 'Break-even paid tickets', value: breakEven ?? '—' },
      { label: 'Net after commitments', value: usd(netAfterCommitments) },
    ]),
    edit &&
      details(
        admin ? 'Edit show budget' : 'Edit projected attendance and ticket revenue',
        form(showPath(view, 'budget'), fields, { record: budget, single: true, button: 'Save budget' }),
        { boxed: true },
      ),
  ]);
};

/**
 * Only admins are offered `committed` and `paid`, and costFold withholds the form of a committed
 * line from others, so here an editor can neither approve a cost nor alter an approved one.
 */
const costFields = ({ rights: { admin } }: View): Fields => [
  requiredField('payee', 'Payee'),
  opt('category', 'Category', costCategories),
  opt('paymentPurpose', 'Payment purpose', [
    ['direct', 'Direct payment'],
    ['reimbursement', 'Reimbursement'],
  ]),
  fld('due', 'Payment deadline', 'date'),
  opt('basis', 'Payment type', [
    ['fixed', 'Fixed amount'],
    ['split', 'Share of net show revenue'],
  ]),
  { ...fld('amount', 'Fixed amount (USD)', 'money'), attributes: chooses('basis', 'fixed') },
  { ...fld('percent', 'Share percentage', 'number'), attributes: chooses('basis', 'split') },
  {
    ...statusField('estimate', 'approval_requested', admin && 'committed', admin && 'paid', 'void'),
    attributes: preselected,
  },
  fld('paidOn', 'Paid on', 'date'),
  fld('reference', 'Payment reference'),
  area('note', 'Terms or notes'),
];

/**
 * Download and upload use the same route. The key sets this form apart from the cost form of the
 * same line. A receipt can be replaced until the line is paid or void; after that it can only be
 * downloaded.
 */
const receiptSection = (view: View, line: CostRecord): Markup => {
  const { receipt } = line;
  const route = showPath(view, path`receipt/${line.id}`);
  const file = upload('receiptFile', 'Private receipt (PDF, JPEG, PNG or WebP, up to 4 MB)');
  return section(
    'Reimbursement receipt',
    [
      receipt
        ? [lines(['Attached', receipt.name]), receiptButton(route, 'Download receipt')]
        : hint('Receipt required before payment can be recorded.'),
      view.rights.edit &&
        !isSettled(line) &&
        form(route, [file], {
          record: line,
          key: 'receipt',
          quiet: true,
          button: receipt ? 'Replace receipt' : 'Attach receipt',
        }),
    ],
    { level: 3 },
  );
};

/** The content of each line when a status was chosen for it, by the key of its form. */
const chosenFor = new Map<string | undefined, string | undefined>();

// A chosen status is restored after a redraw, but nobody may approve an amount that has changed since.
for (const type of ['change', 'kx-typing-restored'])
  document.addEventListener(type, ({ target: select }) => {
    // The listener sits on the document, so it also serves forms drawn later and has to let the
    // events of all other fields pass.
    if (!(select instanceof HTMLSelectElement && select.form && select.matches('[data-owed] [name=status]'))) return;
    const { key, owed } = select.form.dataset;
    // A choice by hand stores what the line owed at that moment and so passes the comparison
    // below. A restored one passes only if payee and sum are unchanged: chosen at 200 and redrawn
    // at 250, it is cleared. A restored status without a stored choice is cleared as well.
    if (type === 'change') chosenFor.set(key, owed);
    if (chosenFor.get(key) === owed) return;
    // Setting the value by script fires no change event, so the old content stays stored until
    // someone chooses a status anew.
    select.value = '';
    errorLine(select.form).textContent =
      'The amount or payee changed in the meantime. Check it and choose the status again.';
  });

const costFold = (view: View, { payables }: ShowLedger, line: CostRecord): Markup => {
  const { payee, basis, amount, percent, status, reference, note } = line.data;
  const facts = agencyStates(line, view.event);
  // A line can have several payables, which are added up for the settlement amount; with none,
  // that row is left out.
  const settled = payables.filter(({ id }) => id === line.id);
  // A paid line is closed to everyone, a committed one to all but admins; an estimate or a void
  // line stays open to each editor.
  const mayEdit = view.rights.edit && status !== 'paid' && (status !== 'committed' || view.rights.admin);
  // This text is both the sum in the heading and part of data-owed, so a new amount or percentage
  // undoes a restored status. A split without a percentage reads “—% of net show revenue”.
  const sum = basis === 'split' ? `${percent ?? '—'}% of net show revenue` : usd(amount);
  return details(
    {
      title: payee,
      line: isReimbursement(line) && 'Reimbursement',
      due: sum,
      stamp: assignmentBadge(facts[0]?.state === 'due' ? 'due' : status, facts[0]?.label),
    },
    [
      statusGroups(facts),
      html`<span hidden data-finance-record="${line.id}"></span>`,
      settled.length > 0 && lines(['Settlement amount', usd(settled.reduce((total, { amount }) => total + amount, 0))]),
      isReimbursement(line) && receiptSection(view, line),
      mayEdit
        ? form(showPath(view, 'cost'), costFields(view), {
            record: line,
            attributes: html`data-owed="${payee} ${sum}"`,
          })
        : lines(['Payment reference', reference], ['Notes', note]),
    ],
    { id: line.id, state: status === 'void' && 'void' },
  );
};

const newCost = { basis: 'fixed', paymentPurpose: 'direct', status: 'estimate' };

export const budgetTab = (whole: View): Value => {
  const { ledger } = whole;
  // Finance readers may edit the show's other records, but not its money.
  const rights = { ...whole.rights, edit: whole.rights.edit && whole.rights.financial };
  // financesPanel gets `whole`, as it tells the two rights apart itself; the other panels get this
  // view, where `edit` already includes the right to the finances.
  const view = { ...whole, rights };
  if (!ledger) return emptyLine('Finance is available to K.X administrators and the show lead.');
  const add = form(showPath(view, 'cost'), costFields(view), { data: newCost, button: 'Add expense' });
  return [
    financesPanel(whole, ledger),
    budgetPanel(view, ledger),
    panel(
      'Expenses and artist deals',
      [
        records(ledger.lines, (line) => costFold(view, ledger, line), 'No expenses or deals yet.'),
        rights.edit && details('Add expense or deal', add, { boxed: true }),
      ],
      {
        line: 'An admin approves every commitment. Attach receipts to reimbursement expenses before recording payment.',
        className: 'budget-lines',
      },
    ),
  ];
};
