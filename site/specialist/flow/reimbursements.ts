/** What people laid out and have not been paid back. */
import { dueWords } from '../../kit/parts/due-words.ts';
import { amount, dotted, linkButton, recordList, recordRow, section } from '../../kit/parts.ts';
import type { Reimbursements } from '../../records/flow-records.ts';
import { dateLabel } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

export const finances: FlowTool<Reimbursements> = {
  draw: ({ rows }) =>
    section(
      'Open reimbursements',
      recordList(
        rows.map((row) =>
          recordRow({
            title: dotted(row.payee, amount(row.amount)),
            line: [row.show, row.status, row.due && dueWords(row.due, { label: dateLabel(row.due) })],
            actions: linkButton(row.href, 'Open expense and receipt', { small: true }),
          }),
        ),
        { empty: 'No open reimbursements in your scope.' },
      ),
    ),
};
