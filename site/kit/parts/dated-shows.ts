/** The shows of a desk: upcoming ones first, grouped by month, and past ones in a fold below. */
import type { Day } from '../../records/show-records.ts';
import { followSearch } from '../forms/narrow.ts';
import { html, type Markup, type Value } from '../markup.ts';
import { dayLabel } from '../time/labels.ts';
import { localToday, nightInZone } from '../time/scene-clock.ts';
import type { HeadingLevel } from './extras.ts';
import { section, stack } from './layout.ts';
import { emptyLine } from './notes.ts';
import { fold, foldList, type Row, recordList, recordRow } from './rows.ts';
import './dated-shows.css';

export interface DatedRow extends Omit<Row, 'lead' | 'due'> {
  date: Day;
  /** This desk's open work for the show. */
  open?: Value;
}

interface DatedOptions {
  empty?: Value;
  /** The level of the months' headings. */
  level?: HeadingLevel;
  /** The folds with later and past shows start open, because somebody has searched. */
  unfolded?: boolean;
  /** How many shows of a complete list are visible. Later ones are in a fold. */
  first?: number;
  /** The links to further pages of the list, before the past shows. */
  pager?: Value;
}

const leaf = (date: Day): Markup => {
  const weekday = date === localToday() ? 'Today' : dayLabel(date, { as: 'Fri' });
  return html`<span class="date-leaf"><span class="sr-only">${dayLabel(date, { empty: 'Date not set' })}</span>
    <span aria-hidden="true">${date ? html`${weekday} <b>${Number(date.slice(8))}</b>` : 'TBD'}</span></span>`;
};

const datedRow = ({ date, open, ...row }: DatedRow): Markup =>
  recordRow({
    ...row,
    lead: leaf(date),
    due: open,
  });

export const monthOf = ({ date }: Pick<DatedRow, 'date'>): string =>
  dayLabel(date, { as: 'March 2027', empty: 'Date not set' });

/** Shows in the given order, grouped by month or by the result of `groupOf`. */
export const showsByMonth = (
  shows: readonly DatedRow[],
  level: HeadingLevel = 2,
  groupOf: (show: DatedRow) => string = monthOf,
): Markup =>
  stack(
    [...Map.groupBy(shows, groupOf)].map(([group, some]) =>
      section(group, recordList(some.map(datedRow), { className: 'dated-shows' }), {
        level,
        className: 'month-of-shows',
      }),
    ),
  );

export const datedShows = (
  shows: readonly DatedRow[],
  { empty, level, unfolded = false, first = shows.length, pager }: DatedOptions = {},
): Value => {
  if (!shows.length) return [empty && emptyLine(empty), pager];
  const { over = [], ahead = [] } = Object.groupBy(shows, ({ date }) =>
    date && date < nightInZone() ? 'over' : 'ahead',
  );
  const latestFirst = over.toSorted((one, other) => other.date.localeCompare(one.date));
  if (!ahead.length) return [showsByMonth(latestFirst, level), pager];
  const folded = (title: string, some: DatedRow[]) =>
    some.length > 0 && fold(title, showsByMonth(some, level), { due: some.length, open: unfolded });
  return [
    showsByMonth(ahead.slice(0, first), level),
    pager,
    foldList([folded('Later shows', ahead.slice(first)), folded('Past shows', latestFirst)]),
  ];
};

/** Updates a filtered list: hides months and folds without any rows, and opens the others. */
export const followRows = (list: Element, isNarrowed: boolean): void => {
  for (const group of list.querySelectorAll<HTMLElement>('.month-of-shows, .fold'))
    followSearch(group, '.record-row', isNarrowed);
};
