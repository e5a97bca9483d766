/** What is left to do after shows, each under its show, narrowed by typing. */
import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { emptyLine, filterBar, fold, foldList, recordList, recordRow } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { assignmentPath } from '../../production/shared/work-task.ts';
import type { CloseoutInboxView } from '../../records/show-review-records.ts';
import { filterList } from '../shared/list-filter.ts';
import type { StaffTool } from '../shared/staff-tool.ts';

type Group = CloseoutInboxView['groups'][number];

const rowOf = ({ id, title }: Group, { label, owner, due, taskId, section, href }: Group['items'][number]): Markup =>
  recordRow({
    title: label,
    line: owner !== 'Unassigned' && owner,
    due: dayLabel(due),
    href: taskId ? assignmentPath(taskId) : (href ?? path`#/operations/${id}/${section}`),
    attributes: html`data-match="${[label, owner, title].join(' ').toLowerCase()}"`,
  });

const showFold = (group: Group, at: number): Markup =>
  fold(
    html`<h3>${group.title}</h3>`,
    recordList(
      group.items.map((item) => rowOf(group, item)),
      { className: 'titled-rows in-columns' },
    ),
    {
      due: group.items.length,
      open: at === 0,
      attributes: html`data-match-group data-view-anchor="${group.id}"`,
    },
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
              foldList(groups.map(showFold)),
              emptyLine('No matching items.', { attributes: html`data-no-match hidden` }),
            ]
          : kit.note('No outstanding closeout work.'),
      ),
    ];
  },
  mount: (section, _view, _place, signal) => filterList(section, signal, (text, query) => text.includes(query)),
};
