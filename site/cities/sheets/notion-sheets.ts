/** The archive of show sheets from before Crew HQ: the list, and one sheet. */
import { path } from '../../kit/answers.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { factColumns } from '../../kit/parts/fact-columns.ts';
import {
  actions,
  asTyped,
  button,
  dotted,
  emptyLine,
  type Fact,
  facts,
  filterBar,
  fold,
  foldList,
  linkButton,
  panel,
  recordList,
  recordRow,
  split,
  stack,
  stamp,
} from '../../kit/parts.ts';
import { redraw } from '../../kit/redraw.ts';
import { pageBackLink, withQuery } from '../../kit/return-links.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ImportedShowSheet, SheetAudit, SheetList } from '../../records/sheet-records.ts';
import { sheetsRoute } from '../shared/sheet-parts.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';
import { webLink } from '../shared/web-link.ts';
import { bindDownloads, fileList } from './sheet-files.ts';
import { importPanel, mountImport } from './sheet-import.ts';

/**
 * Also the start of each sheet's own address, to which `sheetRow` adds the id.
 */
const archive = '#/work/staff/notion-sheets';

/**
 * Pairs of value and label for the select. The value is what the `filter` field holds.
 */
const views = Object.entries({
  all: 'All entries',
  upcoming: 'Upcoming work',
  archive: 'Past and closed',
  review: 'Needs a match',
});

/**
 * Used by the rows and by a sheet's heading. The order must stay that of the widths in `columns`.
 */
const dateAndStatus = ({ date, status }: { date: string; status: string }): string[] => [
  dayLabel(date, { empty: 'Undated' }),
  status,
];

/** The widths of date and status, in rem. */
const columns = [7, 10];

/**
 * A linked working show goes before everything else: such a row gets the link even if its action
 * is `review`. A row with neither has no stamp.
 */
const sheetRow = (row: SheetList['rows'][number]): Markup =>
  recordRow({
    title: row.title,
    href: archive + path`/${row.id}`,
    line: factColumns(columns, dateAndStatus(row)),
    stamp: row.workspaceId
      ? html`<a href="${path`#/work/show/${row.workspaceId}`}">${stamp('connected', 'Working show')}</a>`
      : row.action === 'review' && stamp('waiting', 'Match needed'),
  });

/**
 * Draws everything that changes with a search or an import, so that `mount` can replace it as one
 * piece. The pager appears only if there is a page before or after this one.
 */
const foundSheets = ({ rows, matched, count, page, more }: SheetList, { filters }: StaffPlace): Markup => {
  // The button carries the number of the page it leads to, which the click handler in `mount`
  // reads.
  const turn = (to: number, label: string) => button(label, { attributes: html`data-notion-page="${to}"` });
  return panel('Find a show', [
    filterBar({
      search: input('q', 'Search', filters.q, 'search', html`placeholder="Show, venue, date"`),
      filters: [selectField('filter', 'View', views, filters.filter), button('Find shows', { submit: true })],
      count: `${matched} shown in this view · ${count} imported`,
      attributes: html`data-staff-ops-filter`,
    }),
    recordList(rows.map(sheetRow), { empty: 'No show sheets in this view.', columns: true }),
    (page > 1 || more) &&
      actions([page > 1 && turn(page - 1, 'Previous'), more && turn(page + 1, 'Next')], { className: 'pager' }),
  ]);
};

/**
 * The import panel stands outside the `data-notion-found` wrapper, because the wrapper's content
 * is redrawn after an import.
 */
const listPage = (view: SheetList, place: StaffPlace): Value => [
  kit.top('Notion show sheets', 'Private calendar and original show-sheet archive.'),
  html`<div data-notion-found>${foundSheets(view, place)}</div>`,
  view.canImport && importPanel(),
];

/**
 * Brings single values, lists and missing values to one text: `['A', 'B']` becomes two lines, and
 * `undefined` an empty text.
 */
const fieldList = (fields: [string, string | string[] | undefined][]): Markup =>
  facts(fields.map(([label, value = '']): Fact => [label, asTyped([value].flat().join('\n'))]));

/**
 * The keys are the audit's field names, and their order is the order on the page.
 */
const auditTexts = {
  attendance: 'attendance',
  wentWell: 'What went well',
  needsFixing: 'What needs fixing',
  highlights: 'Notable moments',
  redFlags: 'Red flags',
  actions: 'Follow-up actions',
  notes: 'Notes',
};

/**
 * The scores come first, under their own names, and then the texts. An audit without scores simply
 * starts with the texts.
 */
const auditFold = (audit: SheetAudit): Markup =>
  fold(
    audit.title || 'Show audit',
    fieldList([
      ...Object.entries(audit.scores ?? {}),
      ...Object.entries(auditTexts).map(([key, label]): [string, string] => [
        label,
        audit[key as keyof typeof auditTexts] ?? '',
      ]),
    ]),
  );

/**
 * The record's fields and text form the main column. Without any fields, a line that points to the
 * source takes their place.
 */
const sheetPage = (sheet: ImportedShowSheet): Value => {
  const { title, url, workspaceId, properties, body, assets, audits } = sheet;
  const fields = Object.entries(properties);
  const record = [
    fields.length
      ? panel('Calendar and production fields', fieldList(fields))
      : panel('Calendar record', emptyLine('Open the source in Notion for the original show sheet.')),
    body && panel('Show sheet content', asTyped(body)),
  ];
  // An empty list leaves `false` here, which the check for a second column below relies on.
  const beside = [
    assets.length > 0 &&
      panel('Original attachments', stack(fileList(assets), { attributes: html`data-notion-files` })),
    audits.length > 0 && panel('Archived show audits', foldList(audits.map(auditFold))),
  ];
  // If `webLink` refuses the source's address, the address is shown as plain text instead of a
  // link. The page is split in two only if there are attachments or audits.
  return [
    stack(
      [
        html`<div data-way-out>${pageBackLink(archive, 'Back to Notion Show Sheets')}</div>`,
        kit.top(title, dotted(...dateAndStatus(sheet)), [
          url && (webLink(url, 'Open source in Notion', 'pill') ?? url),
          workspaceId && linkButton(path`#/work/show/${workspaceId}`, 'Open working show'),
        ]),
      ],
      { gap: 'tight' },
    ),
    beside.some(Boolean) ? split(record, beside) : record,
  ];
};

/**
 * An id in the address asks for that one sheet; an empty one asks for the list, with the filters
 * as its query.
 */
const readSheets = ({ shell, record, filters }: StaffPlace): Promise<SheetList | ImportedShowSheet> =>
  shell.api(record ? sheetsRoute + path`/${record}` : withQuery(sheetsRoute, new URLSearchParams(filters)));

export const notionSheets: StaffTool<SheetList | ImportedShowSheet> = {
  read: readSheets,
  // Only the list has `rows`, so the shape of the answer decides which page is drawn.
  draw: (view, place) => ('rows' in view ? listPage(view, place) : sheetPage(view)),
  // Serves both pages: a sheet gets its downloads, and then the missing wrapper ends the work.
  // Only the list goes on to paging and import.
  mount(section, view, place, signal) {
    const { shell, filters } = place;
    const files = section.querySelector('[data-notion-files]');
    if (files && 'assets' in view) bindDownloads(files, shell.api, view.id, view.assets, signal);

    const found = section.querySelector('[data-notion-found]');
    if (!found) return;
    // One listener on the wrapper covers pager buttons that are drawn later too. `closest` also
    // finds the button when the press lands on something inside it.
    const turn = ({ target }: Event): void => {
      const pressed = (target as Element).closest<HTMLElement>('[data-notion-page]');
      if (!pressed) return;
      // The page must be stored before the render, as the new read takes its query from these
      // filters.
      filters.page = pressed.dataset.notionPage ?? '1';
      void shell.render({ again: 'read' });
    };
    found.addEventListener('click', turn, { signal });

    const form = section.querySelector<HTMLFormElement>('[data-notion-import]');
    /** Updates the list after an import. The import form keeps its files and its status line. */
    const follow = async (): Promise<void> => {
      // A failed read leaves the old list standing. The signal is checked after the wait because
      // the page may have been left meanwhile. The filters are read afresh, so the reader keeps
      // the current search and page.
      const latest = await readSheets(place).catch(() => undefined);
      if (latest && 'rows' in latest && !signal.aborted) redraw(found, foundSheets(latest, place));
    };
    if (form) mountImport(form, shell, signal, follow);
  },
};
