/** What a show owes, as a ledger: to whom, how much, what of it is paid, and by when. */
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { isPastDue } from '../../kit/parts/due-words.ts';
import { amount, dotted, recordList, recordRow, stamp, toned } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { FinanceEvent, FinanceRow } from '../../records/finance-records.ts';
import { lineHref, link } from './finance-parts.ts';

type Cells = Record<'payee' | 'basis' | 'agreed' | 'paid' | 'due' | 'state', Value>;

/** On a phone the day stands beside the basis, and only the two figures keep a column of their own. */
const cells = ({ payee, basis, agreed, paid, due, state }: Cells) => ({
  title: payee,
  line: html`<span class="finance-basis">${basis}</span> <span class="finance-due">${due}</span>`,
  due: html`<span>${agreed}</span> <span>${paid}</span>`,
  stamp: state,
});

const heads = recordRow({
  ...cells({ payee: 'Payee', basis: '', agreed: 'Agreed', paid: 'Paid', due: 'Due', state: 'State' }),
  className: 'finance-heads',
  attributes: html`aria-hidden="true"`,
});

const said = (label: string, value: Value): Markup => html`<span class="sr-only">${label} </span>${value}`;

const isOverdue = ({ status, terms, calculation, paid }: FinanceRow, { timeZone }: FinanceEvent): boolean =>
  status === 'committed' &&
  terms.due !== '' &&
  (calculation.amount === null || paid < calculation.amount) &&
  isPastDue(terms.due, timeZone);

const dueCell = (row: FinanceRow, event: FinanceEvent): Value => {
  const { due } = row.terms;
  if (!due) return '';
  return isOverdue(row, event) ? toned('stopped', `Overdue · ${dayLabel(due)}`) : said('due', dayLabel(due));
};

export interface LedgerLooks {
  /** What stands below the row. */
  warnings?(row: FinanceRow): string[];
  /** Says how each amount comes about, in place of its basis alone. */
  formulas?: boolean;
  empty: string;
}

const ledgerRow = (event: FinanceEvent, row: FinanceRow, { warnings, formulas }: LedgerLooks): Markup => {
  const { id, status, terms, calculation, paid } = row;
  const open = warnings?.(row) ?? [];
  return recordRow({
    ...cells({
      payee: terms.payee,
      // Amounts are dollars unless something else is said.
      basis: [
        (formulas && calculation.formula) || capitalised(terms.basis),
        terms.currency !== 'USD' && ` / ${terms.currency || 'currency not recorded'}`,
      ],
      agreed: said('agreed', amount(calculation.amount, 'Open')),
      paid: said('paid', amount(paid)),
      due: dueCell(row, event),
      state: stamp(status, spaced(status)),
    }),
    actions: link(lineHref(event.id, id), 'Open agreement, hours & payments'),
    body: open.length > 0 && toned('attention', dotted(...open)),
    state: status === 'void' && 'void',
  });
};

export const ledger = (event: FinanceEvent, rows: FinanceRow[], looks: LedgerLooks): Markup =>
  recordList(rows.length ? [heads, ...rows.map((row) => ledgerRow(event, row, looks))] : [], {
    empty: looks.empty,
    className: 'finance-lines whole-rows',
  });
