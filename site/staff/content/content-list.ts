/** One section's records: filters, rows, and the changes that apply to several at once. */
import type { PickerItem } from '../../kit/forms/choices.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  actions,
  button,
  fold,
  formFrame,
  formGrid,
  hint,
  linkButton,
  panel,
  recordList,
  recordRow,
  sectionHead,
  stack,
  submitButton,
  tick,
  toned,
} from '../../kit/parts.ts';
import { withReturn } from '../../kit/return-links.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type { ContentList, ContentListRow } from '../../records/content-records.ts';
import { reviewQueueEmpty } from '../review-queue-empty.ts';
import { deskFilters } from '../shared/desk-filters.ts';
import { readersTime } from '../shared/staff-words.ts';
import {
  changeReason,
  inWords,
  listHref,
  recordHref,
  type Section,
  sceneChoices,
  sections,
  sectionTabs,
  stateStamps,
} from './content-sections.ts';

const states = inWords(['draft', 'review', 'scheduled', 'published', 'archived']);

/**
 * The empty first choice keeps any action from being selected in advance. The scene field beside
 * it is meant for the `scene` action only.
 */
const bulkChanges = [
  ['', 'Choose an action'],
  ['scene', 'Save scene change as drafts'],
  ['review', 'Send drafts for content review'],
  ['archive', 'Archive selected public items'],
] as const;

/**
 * Shows the filters that came back with the list, not those in the address. When the form is sent,
 * the desk drops empty values, so "All states" leaves no `status` in the address.
 */
const filterForm = (noun: string, list: ContentList): Markup => {
  const { q, status, scene, source, order, from, until } = list.filters;
  // The fold starts open if a filter inside it is narrowing the list. The order hides no records
  // and the search field is passed separately, so neither of them opens it.
  return deskFilters({
    search: input('q', `Search ${noun}`, q, 'search'),
    name: 'Filters & order',
    open: Boolean(status || scene || source || from || until),
    fields: [
      selectField('status', 'Status', [['', 'All states'], ...states], status),
      selectField('scene', 'Scene', [['', 'All scenes'], ...sceneChoices(list)], scene),
      selectField('source', 'Source', [['', 'All sources'], ...sourceChoices(list)], source),
      selectField('order', 'Order', inWords(['newest', 'oldest', 'title']), order),
      input('from', 'Show date from / optional', from, 'date'),
      input('until', 'Show date through / optional', until, 'date'),
    ],
    attributes: html`data-cc-form="filters"`,
  });
};

/**
 * A source is either a bare code or a finished pair of code and label. A code such as "import"
 * gets a label made from itself, and a pair is used unchanged.
 */
const sourceChoices = ({ sources }: ContentList): PickerItem[] =>
  sources.map((one) => (typeof one === 'string' ? [one, capitalised(one)] : one));

/**
 * The ticks are not in this form but in the one around the rows. The desk joins the two for a
 * preview: it sends the id and version of each ticked record, with the filters and page number.
 * The 0 stands only until the desk counts the ticks on mounting.
 */
const bulkTools = (list: ContentList): Markup =>
  fold(html`Selected items · <span data-cc-count>0</span>`, [
    hint(
      `Select visible checks only the ${list.items.length} records displayed on this filtered result page. It never selects every matching record.`,
    ),
    actions([
      button('Select visible', { small: true, attributes: html`data-cc-select="all"` }),
      button('Clear selection', { small: true, attributes: html`data-cc-select="none"` }),
    ]),
    formFrame({
      body: formGrid([
        selectField('change', 'Bulk action', bulkChanges),
        selectField('sceneId', 'Scene / scene changes only', sceneChoices(list)),
        changeReason(),
      ]),
      actions: submitButton('Preview selected records and field changes'),
      attributes: html`data-cc-form="bulk" novalidate`,
    }),
  ]);

/**
 * `hash` is the list's address, added to the link as the way back. A row with a `resourceHref`
 * opens there instead of in this editor, and its tick is disabled. The desk reads enabled boxes
 * only, so such a row is never counted or sent in a bulk change. Editorial rows have no tick at
 * all.
 */
const listRow = (section: Section, hash: string, row: ContentListRow): Markup => {
  const { id, title, date, source, summary, resourceHref, scheduleFailure, scheduledAt } = row;
  return recordRow({
    title,
    href: withReturn(resourceHref || recordHref(section, id), hash),
    lead:
      section !== 'editorial' &&
      tick('item', `Select ${title}`, id, { attributes: html`${resourceHref && html`disabled`}` }),
    line: [
      dayLabel(date, { empty: 'Date not applicable / not recorded' }),
      source,
      summary,
      scheduleFailure && toned('stopped', `Schedule stopped: ${scheduleFailure}`),
      scheduledAt && toned('waiting', `Scheduled: ${readersTime(scheduledAt)}`),
    ],
    stamp: html`<span class="cc-stamps">${stateStamps(row)}</span>`,
    attributes: html`data-id="${id}"`,
  });
};

/**
 * Depends on no record or visitor, so it is built once. listPage() decides who sees it.
 */
const showRequest = panel('Build the show', '', {
  line: 'Show Sheet collects the facts. Phases guide the work. Work groups tasks u can batch.',
  actions: linkButton('#/work/new-show', 'Start a guided show request'),
});

/**
 * `hash` has to be the address of this very list, with its filters, because both the rows' return
 * links and the pager are made from it.
 */
export const listPage = (section: Section, list: ContentList, hash: string, startsShows: boolean): Markup => {
  const { title, create } = sections[section];
  // `total` counts the matches on all pages, `items` holds those on this one, and
  // `unfilteredTotal` leaves the filters out of account. With no items and an unfiltered total of
  // 12, the empty message is told that filters are the cause. With 0, the section itself is empty.
  const { items, total, number, more, unfilteredTotal } = list;
  const noun = title.toLowerCase();
  const isEditorial = section === 'editorial';
  // The ticks are in a form of their own: they survive a redraw, and do not count as unsaved edits.
  const rows = items.length
    ? html`<form data-cc-form="rows" method="dialog">${recordList(
        items.map((row) => listRow(section, hash, row)),
        { label: title },
      )}</form>`
    : reviewQueueEmpty({
        noun,
        filtered: unfilteredTotal > 0,
        resetHref: listHref(section),
        help: 'Create a private draft or check another content section.',
        className: 'cc-empty empty',
      });
  // The bulk tools are left out for editorial records, which have no ticks, and for an empty page.
  // The element for the count is then missing too, so the desk looks for it before writing to it.
  return html`${[
    sectionTabs(section, list),
    stack([
      isEditorial && html`<p><a href="#/admin/resources">Scene resources & history</a></p>`,
      sectionHead(title, {
        className: 'record-head',
        line: 'Find an item first. Its source and current publication stay visible while u edit.',
        actions: linkButton(recordHref(section, 'new'), create, { kind: 'primary' }),
      }),
      filterForm(noun, list),
      hint(`${total} matching · ${items.length} visible on page ${number}`, { attributes: html`role="status"` }),
      isEditorial ? hint('Editorial publications are reviewed individually.') : items.length > 0 && bulkTools(list),
      rows,
      pager({
        hash,
        page: number,
        more,
        label: 'Content result pages',
        previous: 'Previous page',
        next: 'Next page',
      }),
    ]),
    section === 'shows' && startsShows && showRequest,
  ]}`;
};
