/** Upcoming shows that lack a decision or may be duplicates, filtered on the page. */
import { selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { emptyLine, filterBar, linkButton, recordList, recordRow } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { QueuedShow, ShowQueueView } from '../../records/show-queue-records.ts';
import { filterList } from '../shared/list-filter.ts';
import * as kit from '../shared/staff-ops-kit.ts';
import type { StaffTool } from '../shared/staff-tool.ts';

/**
 * Draws possible duplicates and single issues in one list, and filters it by kind in the page. The
 * keys of `kinds` are the select's values, and each row carries one of these words in
 * `data-match`, so the two must agree exactly. `mount` connects the select to the rows, and no
 * further request is made.
 */
const kinds = Object.entries({
  '': 'All issues',
  date: 'Dates',
  venue: 'Venues',
  lineup: 'Lineups',
  'booking gap': 'Short booking gaps',
  duplicate: 'Possible duplicates',
});

/**
 * One row holds a whole group of shows. Its heading takes the date of the first show, and an empty
 * group would read "Date missing". The fixed match word is the key of the duplicates filter.
 */
const duplicateRow = (shows: QueuedShow[]): Markup =>
  recordRow({
    title: `Possible duplicate · ${dayLabel(shows[0]?.date, { empty: 'Date missing' })}`,
    body: recordList(
      shows.map(({ href, title, venue }) => recordRow({ title, href, line: venue })),
      { columns: true },
    ),
    attributes: html`data-match="duplicate"`,
  });

/**
 * `kind` serves both as the word in the button and as the filter value. An issue of kind `booking
 * gap` is labelled "Review booking gap" and stays visible under "Short booking gaps".
 */
const issueRow = ({ kind, title, date, venue, label, href }: ShowQueueView['issues'][number]): Markup =>
  recordRow({
    title,
    line: [dayLabel(date, { empty: 'Date missing' }), venue, label],
    actions: linkButton(href, `Review ${kind}`, { small: true }),
    attributes: html`data-match="${kind}"`,
  });

/**
 * Duplicates come before the single issues, whatever their dates.
 */
export const showQueue: StaffTool<ShowQueueView> = {
  draw: ({ issues, duplicates }) => [
    kit.top('Show queue', 'Review missing decisions and potential duplicate shows.'),
    filterBar({ filters: selectField('kind', 'Filter issues', kinds, '', { attributes: html`data-list-filter` }) }),
    recordList([...duplicates.map(duplicateRow), ...issues.map(issueRow)], { columns: true, oneButton: true }),
    emptyLine('No shows to review in this view.', { attributes: html`data-no-match hidden` }),
  ],
  // An empty choice lets each row through. Otherwise the kinds must be equal, not merely contain
  // one another.
  mount: (section, _view, _place, signal) => filterList(section, signal, (kind, chosen) => !chosen || kind === chosen),
};
