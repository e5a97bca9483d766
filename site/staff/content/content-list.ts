/** One section's records: filters, rows, and the changes that apply to several at once. */
import type { PickerItem } from '../../kit/forms/choices.ts';
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { batchBar } from '../../kit/parts/batch-bar.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  actions,
  button,
  dotted,
  formFrame,
  formGrid,
  hint,
  holdDots,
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
import { appliedFilters } from '../shared/applied-filters.ts';
import { deskFilters, searchField } from '../shared/desk-filters.ts';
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
import { chosenSpan, showSpans } from './show-spans.ts';

const states = inWords(['draft', 'review', 'scheduled', 'published', 'archived']);

const bulkChanges = [
  ['', 'Choose an action'],
  ['scene', 'Save scene change as drafts'],
  ['review', 'Send drafts for content review'],
  ['archive', 'Archive selected public items'],
] as const;

const filterForm = (noun: string, list: ContentList): Markup => {
  const { q, status, scene, source, order, from, until } = list.filters;
  return deskFilters({
    search: searchField('q', `Search ${noun}`, q),
    name: 'Filters & order',
    fields: [
      selectField('status', 'Status', [['', 'All states'], ...states], status),
      selectField('scene', 'Scene', [['', 'All scenes'], ...sceneChoices(list)], scene),
      selectField('source', 'Source', [['', 'All sources'], ...sourceChoices(list)], source),
      selectField('order', 'Order', inWords(['newest', 'oldest', 'title']), order),
      input('from', 'Show date from / optional', from, 'date'),
      input('until', 'Show date through / optional', until, 'date'),
    ],
    apply: 'Apply filters',
    count: `${list.total} matching · ${list.items.length} visible on page ${list.number}`,
    attributes: html`data-cc-form="filters"`,
  });
};

const sourceChoices = ({ sources }: ContentList): PickerItem[] =>
  sources.map((one) => (typeof one === 'string' ? [one, capitalised(one)] : one));

/** What is searched for stands in its field. */
const filterWords = (list: ContentList): Value[] => {
  const { status, scene, source, from, until } = list.filters;
  const labelOf = (choices: readonly PickerItem[], chosen: string) => choices.find(([value]) => value === chosen)?.[1];
  return [
    labelOf(states, status),
    labelOf(sceneChoices(list), scene),
    labelOf(sourceChoices(list), source),
    from && `From ${dayLabel(from)}`,
    until && `Through ${dayLabel(until)}`,
  ];
};

const bulkTools = (list: ContentList): Markup =>
  batchBar({
    selected: html`Selected items · <span data-cc-count>0</span>`,
    clear: { attributes: html`data-cc-select="none"` },
    body: [
      hint(
        `Select visible checks only the ${list.items.length} records displayed on this filtered result page. It never selects every matching record.`,
      ),
      actions([button('Select visible', { small: true, attributes: html`data-cc-select="all"` })]),
      formFrame({
        body: formGrid([
          selectField('change', 'Bulk action', bulkChanges),
          selectField('sceneId', 'Scene / scene changes only', sceneChoices(list)),
          changeReason(),
        ]),
        actions: submitButton('Preview selected records and field changes'),
        attributes: html`data-cc-form="bulk" novalidate`,
      }),
    ],
  });

/** Where most of a list comes from; none where its rows differ. */
const usualSource = (items: readonly ContentListRow[]): string | undefined =>
  items.find(({ source }) => items.filter((one) => one.source === source).length > items.length / 2)?.source;

/** What is counted at the end of a line stays beside its number. */
const holdCount = (summary: string): string =>
  summary.replace(/\d+( [a-z]+){1,2}$/, (count) => count.replaceAll(' ', '\u00a0'));

/** What most rows have in common is left out, so that the others stand out. */
const listRow = (section: Section, hash: string, row: ContentListRow, usual?: string): Markup => {
  const { id, title, resourceHref, scheduleFailure, scheduledAt } = row;
  // Most kinds have no day of their own, so that comes last and quietly.
  const dateless = !row.date && html`<span class="muted cc-aside"> · Date not applicable / not recorded</span>`;
  const isPlain = row.state === 'published' && row.published && !row.hasDraft;
  return recordRow({
    title,
    href: withReturn(resourceHref || recordHref(section, id), hash),
    lead:
      section !== 'editorial' &&
      tick('item', `Select ${title}`, id, { attributes: html`${resourceHref && html`disabled`}` }),
    due: dayLabel(row.date),
    line: [
      html`${dotted(row.source !== usual && row.source, holdDots(holdCount(row.summary)))}${dateless}`,
      scheduleFailure && toned('stopped', `Schedule stopped: ${scheduleFailure}`),
      scheduledAt && toned('waiting', `Scheduled: ${readersTime(scheduledAt)}`),
    ],
    stamp: !isPlain && html`<span class="cc-stamps">${stateStamps(row)}</span>`,
    attributes: html`data-id="${id}"`,
  });
};

const showRequest = panel('Build the show', '', {
  line: 'Show Sheet collects the facts. Phases guide the work. Work groups tasks u can batch.',
  actions: linkButton('#/work/new-show', 'Start a guided show request'),
});

interface ListPlace {
  hash: string;
  /** The filters that the address names. */
  query: URLSearchParams;
  startsShows: boolean;
}

export const listPage = (section: Section, list: ContentList, { hash, query, startsShows }: ListPlace): Markup => {
  const { title, create } = sections[section];
  const noun = title.toLowerCase();
  const isShows = section === 'shows';
  const isEditorial = section === 'editorial';
  // The choice above the form says what its filters amount to.
  const chosen = isShows && chosenSpan(query) ? [] : filterWords(list);
  // The ticks stand in a form of their own, so that they outlive a redraw and yet hold nobody back from leaving.
  const usual = usualSource(list.items);
  const rows = list.items.length
    ? html`<form data-cc-form="rows" method="dialog">${recordList(
        list.items.map((row) => listRow(section, hash, row, usual)),
        { label: title, className: 'titled-rows' },
      )}</form>`
    : reviewQueueEmpty({
        noun,
        filtered: list.unfilteredTotal > 0,
        resetHref: listHref(section),
        help: 'Create a private draft or check another content section.',
        className: 'cc-empty empty',
      });
  return html`${[
    sectionTabs(section, list),
    stack([
      sectionHead(title, {
        className: 'record-head',
        line: 'Find an item first. Its source and current publication stay visible while u edit.',
        actions: linkButton(recordHref(section, 'new'), create, { kind: 'primary' }),
      }),
      isShows && showSpans(query),
      filterForm(noun, list),
      appliedFilters(chosen, list.items.length > 0 && listHref(section)),
      isEditorial &&
        hint(
          html`Editorial publications are reviewed individually. <a href="#/admin/resources">Scene resources & history</a>`,
        ),
      rows,
      pager({
        hash,
        page: list.number,
        more: list.more,
        label: 'Content result pages',
        previous: 'Previous page',
        next: 'Next page',
      }),
      !isEditorial && list.items.length > 0 && bulkTools(list),
    ]),
    isShows && startsShows && showRequest,
  ]}`;
};
