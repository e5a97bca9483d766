/** What is left to do after shows: one list of all of them, narrowed by typing. */
import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { emptyLine, filterBar, linkButton, recordList, recordRow } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { assignmentPath } from '../../production/shared/work-task.ts';
import type { CloseoutInboxView } from '../../records/show-review-records.ts';
import { filterList } from '../shared/list-filter.ts';
import type { StaffTool } from '../shared/staff-tool.ts';

const rowsOf = ({ id, title, items }: CloseoutInboxView['groups'][number]): Markup[] =>
  items.map(({ label, owner, due, taskId, section, href }) =>
    recordRow({
      title: label,
      line: [title, owner],
      due: dayLabel(due),
      actions: linkButton(taskId ? assignmentPath(taskId) : (href ?? path`#/operations/${id}/${section}`), 'Open', {
        small: true,
      }),
      attributes: html`data-match="${[label, owner, title].join(' ').toLowerCase()}"`,
    }),
  );

export const closeoutInbox: StaffTool<CloseoutInboxView> = {
  draw({ groups }, { kit }) {
    const search = input(
      'find',
      'Find open work',
      '',
      'search',
      html`placeholder="Show, owner or item" data-list-filter`,
    );
    return [
      kit.top('Closeout inbox', 'Outstanding work on shows you can close out.'),
      kit.panel(
        'Needs follow-up',
        groups.length
          ? [
              filterBar({ search }),
              recordList(groups.flatMap(rowsOf), { className: 'one-button' }),
              emptyLine('No matching items.', { attributes: html`data-no-match hidden` }),
            ]
          : kit.note('No outstanding closeout work.'),
      ),
    ];
  },
  mount: (section, _view, _place, signal) => filterList(section, signal, (text, query) => text.includes(query)),
};
