/** What people laid out and have not been paid back. */
import { dueWords } from '../../kit/parts/due-words.ts';
import { factColumns } from '../../kit/parts/fact-columns.ts';
import { amount, linkButton, recordList, recordRow, section } from '../../kit/parts.ts';
import type { Reimbursements } from '../../records/flow-records.ts';
import { dateLabel } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

/** Show, state and date, in rem. */
const columns = [13, 12, 12];

export const finances: FlowTool<Reimbursements> = {
  draw: ({ rows }) =>
    section(
      'Open reimbursements',
      recordList(
        rows.map((row) =>
          recordRow({
            title: row.payee,
            line: factColumns(columns, [
              row.show,
              row.status,
              row.due && dueWords(row.due, { label: dateLabel(row.due) }),
            ]),
            due: amount(row.amount),
            actions: linkButton(row.href, 'Open expense and receipt', { small: true }),
          }),
        ),
        { empty: 'No open reimbursements in your scope.', className: 'whole-rows in-columns' },
      ),
    ),
};
