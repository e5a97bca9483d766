/** The coming shows that lack a decision or may be doubles, filtered on the page. */
import { crewPage } from '../../crew/shared/crew-pages.ts';
import { path } from '../../kit/answers.ts';
import { selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { factColumns, factLine } from '../../kit/parts/fact-columns.ts';
import { emptyLine, filterBar, linkButton, panel, recordList, recordRow, toned } from '../../kit/parts.ts';
import { withQuery } from '../../kit/return-links.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import { dayAfter } from '../../kit/time/show-days.ts';
import type { QueuedShow, ShowQueueView } from '../../records/show-queue-records.ts';
import { filterList } from '../shared/list-filter.ts';
import type { StaffTool } from '../shared/staff-tool.ts';
import './show-queue.css';

const kinds = Object.entries({
  '': 'All issues',
  date: 'Dates',
  venue: 'Venues',
  lineup: 'Lineups',
  'booking gap': 'Short booking gaps',
  duplicate: 'Possible duplicates',
});

/** Leads to the review of the first two. */
const comparison = (shows: QueuedShow[]): string => {
  const [keepId, mergeId] = shows.map(({ href }) => crewPage(href.split('/').slice(1)).id);
  const pair = keepId && mergeId ? { keepId, mergeId } : {};
  return withQuery('#/work/duplicate-shows', new URLSearchParams(pair));
};

const duplicatePanel = (shows: QueuedShow[]): Markup =>
  panel(
    factLine('Possible duplicate', dayLabel(shows[0]?.date, { empty: 'Date missing' })),
    recordList(
      shows.map(({ href, title, venue }) => recordRow({ title, href, line: venue })),
      { className: 'titled-rows in-columns' },
    ),
    {
      actions: linkButton(comparison(shows), 'Compare shows', { small: true }),
      attributes: html`data-match="duplicate"`,
    },
  );

/** A show without a date, or that still lacks something in its last two weeks, has to be seen to first. */
const dayOf = (date: string): Value => {
  const label = dayLabel(date, { empty: 'Date missing' });
  if (!date) return toned('attention', label);
  const today = localToday();
  if (date > dayAfter(today, 14)) return label;
  return toned(date < today ? 'stopped' : 'attention', label);
};

/** Date and venue, in rem. */
const columns = [6, 10];

type Issue = ShowQueueView['issues'][number];

/** Every page of a show names it second. */
const showOf = ({ href }: Issue): string => href.split('/')[2] ?? '';

const issuesRow = (issues: Issue[]): Markup => {
  const [first] = issues as [Issue];
  const { title, date, venue } = first;
  return recordRow({
    title,
    href: path`#/work/show/${showOf(first)}`,
    line: factColumns(columns, [dayOf(date), venue]),
    // What is missing is the way to where it is decided.
    actions: issues.map(({ kind, label, href }) =>
      linkButton(href, html`<span class="sr-only">Review ${kind}: </span>${label}`, {
        small: true,
        attributes: html`data-match="${kind}"`,
      }),
    ),
    attributes: html`data-match-group`,
  });
};

export const showQueue: StaffTool<ShowQueueView> = {
  draw: ({ issues, duplicates }, { kit }) => [
    kit.top('Show queue', 'Review missing decisions and potential duplicate shows.'),
    filterBar({ filters: selectField('kind', 'Filter issues', kinds, '', { attributes: html`data-list-filter` }) }),
    duplicates.map(duplicatePanel),
    recordList([...Map.groupBy(issues, showOf).values()].map(issuesRow), {
      className: 'in-columns show-issues',
    }),
    emptyLine('No shows to review in this view.', { attributes: html`data-no-match hidden` }),
  ],
  mount: (section, _view, _place, signal) => filterList(section, signal, (kind, chosen) => !chosen || kind === chosen),
};
