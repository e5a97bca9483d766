/** The queue of reports and reviews. */
import { path } from '../../kit/answers.ts';
import { input, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  cluster,
  dotted,
  fold,
  formGrid,
  hint,
  linkButton,
  recordList,
  recordRow,
  section,
  stamp,
  statusLine,
} from '../../kit/parts.ts';
import { queryOf, withReturn } from '../../kit/return-links.ts';
import { capitalised, counted } from '../../kit/words.ts';
import type { ModerationItem, ModerationQueue } from '../../records/moderation-records.ts';
import { countedTitle } from '../shared/counted-title.ts';
import { choices, filterFrame, priorityMark, shown, when } from './moderation-words.ts';
import { hintOf, openingForm } from './opening-form.ts';

type Filters = ModerationQueue['filters'];

/**
 * The keys are the values sent as the `owner` filter; the empty one means no restriction.
 */
const reviewers = { '': 'Everyone', mine: 'Assigned to me', unassigned: 'Unassigned' };

/**
 * Filled from the filters in the answer, not from the address, so the form shows what the queue
 * really applied.
 */
const filterForm = ({ q, state, priority, owner }: Filters): Markup => {
  const fields = [
    input('q', 'Find a case', q, 'search'),
    select('state', 'Status', choices('open all resolved appealed unassigned'), state),
    select('priority', 'Priority', [['', 'Any priority'], ...choices('routine high urgent')], priority),
    select('owner', 'Reviewer', Object.entries(reviewers), owner),
  ];
  return filterFrame('filters', '#/admin/moderation', formGrid(fields), 'Filter cases');
};

/**
 * The status is named in every case, the others only when set. An owner that is not one of the
 * three known keys is shown as it came.
 */
const appliedFilters = ({ q, state, priority, owner }: Filters): Markup =>
  cluster([
    statusLine(
      dotted(
        `Status: ${state === 'all' ? 'All statuses' : shown(state)}`,
        q && `Search: ${q}`,
        priority && `Priority: ${priority}`,
        owner && `Reviewer: ${reviewers[owner as keyof typeof reviewers] ?? owner}`,
      ),
    ),
    linkButton('#/admin/moderation', 'Clear filters', { kind: 'text', small: true }),
  ]);

/**
 * The order matters: the other filters are checked before the status. A search for "tape" among
 * open cases advises clearing filters, even though the status narrows the list as well.
 */
const advice = ({ q, state, priority, owner }: Filters): string => {
  if (q || priority || owner) return 'Clear filters or broaden your search.';
  if (state === 'open') return 'Try All statuses to include resolved reviews.';
  return state === 'all'
    ? 'New reviews will appear here when they are opened.'
    : 'Choose All statuses to see reviews at other stages.';
};

/**
 * The link carries the current address along, so the way back from a case leads to the same
 * filters and page. An item that is not managed yet gets the same link with another label, as its
 * target must be identified first.
 */
const row = (item: ModerationItem, hash: string): Markup => {
  const { id, title, category, state, priority, ageDays, owner, nextReview, managed } = item;
  const href = withReturn(path`#/admin/moderation/${id}`, hash);
  return recordRow({
    title: html`<h3>${title}</h3>`,
    line: [
      capitalised(shown(category)),
      priorityMark(priority),
      `${counted(ageDays, 'day')} old`,
      owner?.name ?? 'Unassigned',
      `Next review: ${when(nextReview)}`,
    ],
    stamp: stamp(state, shown(state)),
    actions: linkButton(href, managed ? 'Review case' : 'Identify target', { small: true }),
  });
};

export const queuePage = ({ notice, filters, items, total, page, more }: ModerationQueue, hash: string): Markup => {
  // `open` is the starting status and does not count as a filter, whereas `all` does. This opens
  // the filter form and shows the line of applied filters with its link to clear them.
  const isFiltered = Boolean(filters.state !== 'open' || filters.q || filters.priority || filters.owner);
  // Other pages can link here with a target: `?post=x1` fills in the form at the bottom and
  // unfolds it. A `source` alone fills its field but leaves the form folded.
  const hinted = hintOf(queryOf(hash));
  const rows = recordList(
    items.map((item) => row(item, hash)),
    { empty: `No cases match these filters. ${advice(filters)}` },
  );
  // The page number comes from the answer, which may differ from the one in the address.
  const pages = pager({ hash, page, more, previous: 'Previous page', next: 'Next page' });
  return html`${hint(notice)}
    ${fold('Find & filter cases', filterForm(filters), { open: isFiltered })}
    ${isFiltered && appliedFilters(filters)}
    ${section(countedTitle('Cases', '/', total), [rows, pages])}
    ${fold('Open a review without an existing report', openingForm(hinted), { open: Boolean(hinted.targetId) })}`;
};
