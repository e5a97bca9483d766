/** Open problems on this week's shows, by kind and by show. Filters and page number are in the address. */
import type { Api } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import {
  cluster,
  deskHead,
  dotted,
  fold,
  linkButton,
  recordList,
  recordRow,
  stamp,
  statusLine,
  tabs,
  workSpace,
} from '../../kit/parts.ts';
import { queryOf, withQuery } from '../../kit/return-links.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import { validDay } from '../../kit/time/show-days.ts';
import type { ShowWeekException, ShowWeekExceptionList } from '../../records/preparation-records.ts';
import { coverageHours } from '../shared/crew-hours.ts';
import './show-week-exceptions.css';

const route = '#/work/show-tools/exceptions';

/** A changed filter starts at the first page. */
const filtered = (hash: string, key: string, value: string): string => {
  // Starts from the present address, so the other filter survives. With kind=x and page=3 in the
  // address, choosing show 7 gives kind=x and show=7, without the page.
  const query = queryOf(hash);
  query.delete('page');
  // An empty value stands for 'all' and removes the key, so no blank parameter is left in the
  // address.
  if (value) query.set(key, value);
  else query.delete(key);
  return withQuery(route, query);
};

/**
 * A due value may be missing, a plain day or an exact moment, and each reads differently.
 */
const dueText = ({ due, call, timeZone: zone }: ShowWeekException): string => {
  if (!due) return 'Due date unassigned';
  // Whatever is not a plain day is treated as a moment and shown in the show's own time zone. A
  // plain day has no time of its own, so the show's call time is added when known, with a label
  // for the zone.
  if (!validDay(due)) return `Due ${instantLabel(due, { zone })}`;
  return `Due ${dayLabel(due)}${call ? ` · ${clockText(call)} ${eventLocalTimeLabel(zone)}` : ''}`;
};

/**
 * The kind is the category's label, not its key: the page looks it up before calling. It goes into
 * the wording of the link.
 */
const row = (item: ShowWeekException, kind = ''): Markup =>
  recordRow({
    title: item.label,
    line: [item.show, dayLabel(item.date), item.owner, dueText(item)],
    stamp: stamp(item.status),
    actions: linkButton(item.href, `Open ${kind} work`, { small: true }),
  });

/**
 * The fold starts open when a show is chosen, so the active filter is visible.
 */
const showFilter = ({ shows, show }: ShowWeekExceptionList, hash: string): Markup => {
  // With no show chosen, show || '' gives '', which equals the id of the 'All shows' link and
  // marks that one as current.
  const link = (id: string, words: Markup | string) =>
    html`<a class="pill small" href="${filtered(hash, 'show', id)}" ${id === (show || '') && html`aria-current="page"`}>${words}</a>`;
  const links = [link('', 'All shows'), shows.map(({ id, title, date }) => link(id, dotted(title, dayLabel(date))))];
  return fold('Filter by show', html`<nav class="exception-shows" aria-label="Show filter">${cluster(links)}</nav>`, {
    open: Boolean(show),
  });
};

/**
 * The address holds the whole state of the page. Its query is passed on to the server, which
 * returns one page of items, and the tabs, show links and pager are built from the same address.
 */
export const showWeekExceptionsPage = async ({ api }: { api: Api }): Promise<Markup> => {
  // Read once, before the wait, so the request and the links agree even if the address changes
  // while the list is loading.
  const { hash } = location;
  const list = await api<ShowWeekExceptionList>(withQuery('/workspace/show-tools/exceptions', queryOf(hash)));
  // The kind, show and page marked as current come from the reply, so the page shows the filters
  // reported there. The total is also taken from the reply, as items may be just one page of it.
  const { items, categories, kind, shows, show, total, page, more } = list;
  return workSpace([
    deskHead({
      title: 'Show-week exceptions',
      ways: [
        linkButton('#/work/shifts', 'Shift desk'),
        linkButton('#/work/show-tools/coverage', `${coverageHours}-hour coverage`),
      ],
    }),
    tabs(
      'Exception type',
      Object.entries({ '': 'All types', ...categories }).map(([key, label]) => ({
        href: filtered(hash, 'kind', key),
        label,
        current: key === (kind || ''),
      })),
      { level: 2 },
    ),
    shows.length > 0 && showFilter(list, hash),
    statusLine(`${total} ${total === 1 ? 'exception' : 'exceptions'}`),
    recordList(
      items.map((item) => row(item, categories[item.kind])),
      { empty: kind || show ? 'No exceptions match these filters.' : 'No open exceptions in your current scope.' },
    ),
    pager({ hash, page, more, next: 'More exceptions', label: 'Exception pages' }),
  ]);
};
