/** Saved views: named sets of filters for shows, assignments, decisions or coverage. */

import { box, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  cluster,
  dotted,
  fieldset,
  formGrid,
  panel,
  recordList,
  recordRow,
  section,
  stamp,
  table,
} from '../../kit/parts.ts';
import { capitalised } from '../../kit/words.ts';
import type { SavedView, SavedViews, ViewColumn, ViewRow } from '../../records/flow-records.ts';
import { filtersOfType, keysOf, viewColumns } from '../shared/flow-words.ts';
import { card, choice, dateLabel, form, muted } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

/**
 * Draws the page of a saved view: a picker, an editor for its filters, and the matching rows,
 * grouped if the view asks for it. `draw` builds all of it from one answer, and `mount` then keeps
 * the record filter in step with the chosen record type. On saving, `body` collects the ticked
 * columns and `saved` turns the returned id into the page's filter, so the redraw opens the view
 * just saved.
 */
const types = { shows: 'Shows', work: 'Assignments', decisions: 'Decisions', coverage: 'Coverage' };

/**
 * A key listed here is offered after a change of type only if `filtersOfType` names it for that
 * type, so a new filter has to be added in both places. "Any" stays available for all types.
 */
const recordFilters = {
  '': 'Any',
  photo: 'Photo shifts',
  flyer: 'Flyer decisions',
  date: 'Date decisions',
  expense: 'Expense decisions',
};

/**
 * Leaves one column out of the choices: sorting offers the title in place of the show, and
 * grouping does without the date.
 */
const columnsBut = (left: ViewColumn) => Object.entries(viewColumns).filter(([key]) => key !== left);

/**
 * A view of someone else's is edited as a copy: the name starts blank, sharing starts unticked,
 * and no id or revision is sent, so the original is not addressed. Your own view sends both, and
 * it alone gets the form to remove it.
 */
const editor = ({ view, canShare }: SavedViews): Markup => {
  const { id, revision, own } = view;
  // The boxes share one field name, which is why `body` has to gather them as a list.
  const boxes = keysOf(viewColumns).map((value) =>
    box('columns', viewColumns[value], value, view.columns.includes(value)),
  );
  const fields = [
    input('title', 'View name', own ? view.title : '', 'text', html`required maxlength="60"`),
    choice('type', 'Records', types, view.type),
    input('query', 'Search terms', view.query),
    input('days', 'Days in view (0 uses all available)', view.days, 'number', html`required min="0" max="366"`),
    choice('sort', 'Sort by', [['title', 'Title'], ...columnsBut('show')], view.sort),
    choice('group', 'Group by', [['', 'No grouping'], ...columnsBut('date')], view.group),
    choice('filter', 'Record filter', recordFilters, view.filter),
  ];
  return html`${[
    card(
      own ? 'Edit saved view' : 'Save a copy',
      form(
        'views',
        [
          formGrid(fields, { columns: 3 }),
          fieldset('Columns', cluster(boxes)),
          canShare && box('shared', 'Share this view with the crew', '1', own && view.shared),
        ],
        own ? 'Save changes' : 'Save view',
        { data: own ? { id, revision } : {}, key: id },
      ),
    ),
    own && form('views', '', 'Remove saved view', { data: { id, revision, action: 'delete' }, danger: true }),
  ]}`;
};

/**
 * Draws the same rows twice, as a table and as a list with a class of its own, so a change to how
 * a column is shown must be made in both. Status is a stamp in either, and is therefore kept out
 * of the list's text line.
 */
const records = (label: string, rows: ViewRow[], columns: ViewColumn[]): Markup => {
  const value = (row: ViewRow, key: ViewColumn) => (key === 'date' ? dateLabel(row.date) : row[key]);
  return html`${table<ViewRow>({
    label,
    rows,
    className: 'flow-view-table',
    columns: [
      { label: 'Record', cell: ({ href, title }) => html`<a href="${href}">${title}</a>` },
      ...columns.map((key) => ({
        label: viewColumns[key] ?? capitalised(key),
        cell: (row: ViewRow) => (key === 'status' && row.status ? stamp(row.status) : value(row, key) || '—'),
      })),
    ],
  })}${recordList(
    rows.map((row) =>
      recordRow({
        title: row.title,
        href: row.href,
        line: dotted(...columns.filter((key) => key !== 'status').map((key) => value(row, key))),
        stamp: columns.includes('status') && row.status && stamp(row.status),
      }),
    ),
    { className: 'flow-view-list' },
  )}`;
};

/**
 * Without a grouping each row gets the view's title as its name, which yields a single section.
 * Sections come in the order in which their names first appear: rows of A, B, A give A with two
 * rows, then B with one. Rows with no value gather under "Unassigned".
 */
const groups = ({ view, rows }: SavedViews): Value => {
  const { title, group } = view;
  if (!rows.length) return panel(title, muted('No matching records.'));
  const nameOf = (row: ViewRow) => (group ? row[group] || 'Unassigned' : title);
  return [...Map.groupBy(rows, nameOf)].map(([name, some]) => section(name, records(name, some, view.columns)));
};

/**
 * Options are disabled as well as hidden, so one that a browser still lists cannot be picked. The
 * value is reset because the old filter may not exist for the new type. Setting it from code fires
 * no event, so one is sent by hand for listeners further up.
 */
const limitFilters = (type: HTMLSelectElement): void => {
  const filter = type.form?.elements.namedItem('filter') as HTMLSelectElement;
  const offered: string[] = ['', ...filtersOfType[type.value as SavedView['type']]];
  for (const option of filter.options) option.hidden = option.disabled = !offered.includes(option.value);
  filter.value = '';
  filter.dispatchEvent(new Event('input', { bubbles: true }));
};

export const views: FlowTool<SavedViews> = {
  draw(answer) {
    const { view, views: all, rows, total } = answer;
    const offered = all.map(({ id, title, shared }) => [id, shared ? `${title} · shared` : title] as const);
    return [
      panel('Saved views', [
        form('', choice('view', 'Choose a view', offered, view.id), 'Open view', { mode: 'filter', inline: true }),
        editor(answer),
      ]),
      groups(answer),
      total > rows.length &&
        muted(`Showing the first ${rows.length} of ${total}. Narrow the view for more specific results.`),
    ];
  },
  // The listener ends with the page's signal, so a redraw does not leave old ones behind.
  mount({ surface, signal }) {
    const type = surface.querySelector<HTMLSelectElement>('[name=type]');
    type?.addEventListener('change', () => limitFilters(type), { signal });
  },
  // Replaces the single `columns` value with the full list: two ticked boxes send two names, none
  // ticked sends an empty list.
  body: (sent) => ({ columns: new FormData(sent).getAll('columns') }),
  saved: ({ id = '' }) => ({ filters: { view: id } }),
};
