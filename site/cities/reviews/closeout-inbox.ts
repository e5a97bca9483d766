/** The open work after shows, in one searchable list. */
import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html } from '../../kit/markup.ts';
import { emptyLine, filterBar, linkButton, panel, recordList, recordRow } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { assignmentPath } from '../../production/shared/work-task.ts';
import type { CloseoutInboxView } from '../../records/show-review-records.ts';
import { filterList } from '../shared/list-filter.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffTool } from '../shared/staff-tool.ts';

/**
 * The attributes `data-list-filter`, `data-match` and `data-no-match` join this drawing to
 * `filterList`, so they must be changed on both sides together.
 */
export const closeoutInbox: StaffTool<CloseoutInboxView> = {
  draw({ groups }) {
    // Flattens the groups into one list in their given order: groups of two and three items make
    // five rows. Each row repeats its show's title, since no group heading is left. An item with a
    // task opens that assignment, and one without opens its section of the show's operations page.
    const rows = groups.flatMap(({ id, title, items }) =>
      items.map(({ label, owner, due, taskId, section }) =>
        recordRow({
          title: label,
          line: [title, owner, dayLabel(due)],
          actions: linkButton(taskId ? assignmentPath(taskId) : path`#/operations/${id}/${section}`, 'Open', {
            small: true,
          }),
          attributes: html`data-match="${[label, owner, title].join(' ')}"`,
        }),
      ),
    );
    const search = input(
      'find',
      'Find open work',
      '',
      'search',
      html`placeholder="Show, owner or item" data-list-filter`,
    );
    // The search bar and its hidden empty line are drawn only when there are rows.
    return [
      kit.top('Closeout inbox', 'Outstanding work on shows you can close out.'),
      panel(
        'Needs follow-up',
        rows.length
          ? [
              filterBar({ search }),
              recordList(rows, { oneButton: true }),
              emptyLine('No matching items.', { attributes: html`data-no-match hidden` }),
            ]
          : emptyLine('No outstanding closeout work.'),
      ),
    ];
  },
  // Here `section` is the mounted element, not an item's section. The match is a plain substring
  // test on the text from `data-match`.
  mount: (section, _view, _place, signal) => filterList(section, signal, (text, query) => text.includes(query)),
};
