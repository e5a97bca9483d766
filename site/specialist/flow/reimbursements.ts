/** Expenses that people have paid and not been reimbursed for. */

import { moneyLabel } from '../../kit/forms/money.ts';
import { dotted, linkButton, recordList, recordRow, section } from '../../kit/parts.ts';
import type { Reimbursements } from '../../records/flow-records.ts';
import { dateLabel } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

/**
 * Rows appear in the order and number in which they arrive: nothing is sorted, filtered or added
 * up here. A row without a due date simply lacks that part of its line, and handling an expense
 * happens on the page its link opens.
 */
export const finances: FlowTool<Reimbursements> = {
  draw: ({ rows }) =>
    section(
      'Open reimbursements',
      recordList(
        rows.map(({ payee, amount, show, status, due, href }) =>
          recordRow({
            title: dotted(payee, moneyLabel(amount)),
            line: [show, status, due && `Due ${dateLabel(due)}`],
            actions: linkButton(href, 'Open expense and receipt', { small: true }),
          }),
        ),
        { empty: 'No open reimbursements in your scope.' },
      ),
    ),
};
