/** The replies and handoffs that a show waits for, and the follow-ups of all shows. */

import { path } from '../../kit/answers.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import { promised } from '../../kit/page/promised-place.ts';
import { factColumns, factLine } from '../../kit/parts/fact-columns.ts';
import {
  emptyLine,
  facts,
  foldList,
  linkButton,
  recordList,
  recordRow,
  section,
  toned,
  wide,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { AllWaitingView, WaitingRow, WaitingView } from '../../records/workflow-records.ts';
import { recordFold } from '../shared/record-folds.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';

const dueText = (due: string, today: string): Value => {
  if (!due) return 'No follow-up date';
  return due < today ? toned('stopped', `Overdue · ${dayLabel(due)}`) : `Due ${dayLabel(due)}`;
};

const waitingFold = (row: WaitingRow, view: WaitingView, { kit, show, query }: StaffPlace): Markup => {
  const { id, revision, label, section } = row;
  const isAskedFor = row.title === query.get('item');
  const isStaffTab = section === 'booking-grid' || section === 'handoffs';
  const href = isStaffTab ? kit.showLink(show, section) : path`#/operations/${show}/${section}`;
  return recordFold(
    id,
    [row.title],
    [
      facts([
        ['Waiting on', factLine(row.waitingOn, linkButton(href, `Open ${label.toLowerCase()} work`, { kind: 'text' }))],
        !row.due && ['When', dueText(row.due, view.today)],
      ]),
      facts(row.updates.toReversed().map(({ at, note }) => [dayLabel(at), note])),
      view.edit &&
        kit.form(
          kit.showPath(show, 'waiting'),
          [
            kit.people('owner', 'Next-action owner', view.team, row.owner),
            kit.input('due', 'Follow up on', row.due, 'date'),
            wide(kit.input('next', 'Next action', row.action, 'text', true)),
            kit.area('note', 'Log contact or a handoff'),
          ],
          'Save follow-up',
          { id, revision },
        ),
    ],
    {
      line: factLine(row.action, row.ownerName),
      due: row.due && dueText(row.due, view.today),
      stamp: toned('quiet', label),
      open: isAskedFor,
      attributes: isAskedFor ? promised : undefined,
    },
  );
};

export const showWaiting: StaffTool<WaitingView> = {
  draw: (view, place) => [
    place.kit.showTop('Waiting on', view.title, place.kit.pill('#/work/staff/waiting', 'All follow-ups')),
    place.kit.panel(
      'Replies and next actions',
      foldList(
        view.rows.map((row) => waitingFold(row, view, place)),
        { empty: 'No replies or handoffs waiting on this show.' },
      ),
    ),
  ],
};

/** Show, person and next step, in rem. */
const columns = [12, 9, 14];

export const allWaiting: StaffTool<AllWaitingView> = {
  draw({ today, rows }, { kit }) {
    const list = (some: typeof rows) =>
      recordList(
        some.map(({ title, show, action, ownerName, due, eventId }) =>
          recordRow({
            title,
            line: factColumns(columns, [show, ownerName, action]),
            due: due && dueText(due, today),
            actions: linkButton(path`#/staff-show/${eventId}/waiting?item=${title}`, 'Review follow-up', {
              small: true,
            }),
          }),
        ),
        { className: 'whole-rows in-columns last-fact-below' },
      );
    const dated = rows.filter(({ due }) => due);
    const dateless = rows.filter(({ due }) => !due);
    return [
      kit.top('Waiting on', 'Follow-ups across the shows you manage.'),
      kit.panel('Upcoming and overdue', [
        list(dated),
        dateless.length > 0 && section(dueText('', today), list(dateless), { level: 3, count: dateless.length }),
        !rows.length && emptyLine('No replies or handoffs waiting.'),
      ]),
    ];
  },
};
