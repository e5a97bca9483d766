/** What is left to do after shows, each under its show, narrowed by typing. */
import { path } from '../../kit/answers.ts';
import { input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { emptyLine, filterBar, fold, foldList, recordList, recordRow, section } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { assignmentPath } from '../../production/shared/work-task.ts';
import type { CloseoutInboxView } from '../../records/show-review-records.ts';
import { filterList } from '../shared/list-filter.ts';
import type { StaffTool } from '../shared/staff-tool.ts';
import './reviews.css';

type Group = CloseoutInboxView['groups'][number];

type Item = Group['items'][number];

/** Whoever it is about, and whoever was asked to see to it. */
const peopleOf = ({ owner, person }: Item): Value[] => {
  const asked = owner !== 'Unassigned' && owner !== person && owner;
  return person ? [person, asked && `Assigned to ${asked}`] : [asked];
};

const rowOf = (group: Group, item: Item): Markup => {
  const { label, title = label, owner, due, taskId, section, href } = item;
  return recordRow({
    title,
    line: peopleOf(item),
    due: dayLabel(due),
    href: taskId ? assignmentPath(taskId) : (href ?? path`#/operations/${group.id}/${section}`),
    attributes: html`data-match="${[label, owner, group.title].join(' ').toLowerCase()}"`,
  });
};

const rowsOf = (group: Group, items: readonly Item[]): Markup =>
  recordList(
    items.map((item) => rowOf(group, item)),
    { className: 'titled-rows in-columns' },
  );

/** A list that is seen at a glance needs no headings. */
const shortList = 6;

const parts = (group: Group): Value => {
  if (group.items.length <= shortList) return rowsOf(group, group.items);
  const byPart = Map.groupBy(group.items, (item) => item.group ?? 'Follow-ups');
  return [...byPart].map(([title, items]) =>
    section(title, rowsOf(group, items), { level: 4, className: 'closeout-part', attributes: html`data-match-group` }),
  );
};

const showFold = (group: Group, at: number): Markup =>
  fold(html`<h3>${group.title}</h3>`, parts(group), {
    line: dayLabel(group.date),
    due: group.items.length,
    open: at === 0,
    attributes: html`data-match-group data-view-anchor="${group.id}"`,
  });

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
              foldList(groups.map(showFold), { className: 'in-columns' }),
              emptyLine('No matching items.', { attributes: html`data-no-match hidden` }),
            ]
          : kit.note('No outstanding closeout work.'),
      ),
    ];
  },
  mount: (page, _view, _place, signal) => filterList(page, signal, (text, query) => text.includes(query)),
};
