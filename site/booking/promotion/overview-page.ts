/** Every planned item of the member's shows, as a month or as a list. */
import { input, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import type { DatedRow } from '../../kit/parts/dated-shows.ts';
import { dayItem, daysOfMonth, monthGrid } from '../../kit/parts/month-grid.ts';
import { showFinder } from '../../kit/parts/show-finder.ts';
import {
  actions,
  badge,
  cluster,
  emptyLine,
  fold,
  formGrid,
  hint,
  linkButton,
  section,
  tabs,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import { dayAfter, noonOf } from '../../kit/time/show-days.ts';
import type { ListedPromoShow, PromoIndexView, PromoItem } from '../../records/promotion-records.ts';
import { needsAttention, promoTone } from '../shared/promo-states.ts';
import { backToWork } from '../shared/ways-back.ts';
import {
  datedTitle,
  form,
  heading,
  home,
  itemBadges,
  itemHref,
  itemLines,
  itemList,
  paging,
  showHref,
} from './marketing-markup.ts';

/**
 * Merges the current query with the changes; on the same key the change wins. `page` comes last
 * and goes back to 1, since a page number of the old selection means nothing in another view or
 * month. So `q=fog&page=3` with `view: 'list'` becomes `q=fog&page=1&view=list`, and the search
 * words survive the switch.
 */
const address = (query: URLSearchParams, changes: Record<string, string>): string =>
  `${home}?${new URLSearchParams({ ...Object.fromEntries(query), ...changes, page: '1' })}`;

/**
 * The card for a day cell of the grid. The space after each line's span keeps the lines apart as
 * words where the spans run on inline.
 */
const compactCard = (item: PromoItem): Markup =>
  dayItem({
    title: html`${itemBadges(item)} <span class="marketing-line">${item.title}</span>`,
    href: itemHref(item),
    tone: promoTone(item),
    line: itemLines(item).map((line) => html`<span class="marketing-line">${line}</span> `),
  });

/**
 * Past and cancelled items are in a fold, unless they still need attention, were searched for, or are the only ones.
 */
const plannedItems = (items: PromoItem[], empty: string, isNarrowed = false): Value => {
  // Read once, so that the whole list is divided by the same day even if midnight passes
  // meanwhile.
  const today = localToday();
  // A cancelled item counts as past whatever its date, a published one from the day after its
  // date. An item in another state stays ahead however old it is, so an overdue draft is not
  // folded away. The `<` compares text, which works because the dates are written as
  // year-month-day.
  const isPast = (item: PromoItem) =>
    item.state === 'cancelled' ||
    (item.state === 'confirmed_published' && item.calendarDate < today && !needsAttention(item));
  const past = items.filter(isPast);
  // An empty `items` also leaves here, because then nothing is past. That is why `empty` is passed
  // on in this place alone: below it, both lists have at least one item.
  if (isNarrowed || !past.length || past.length === items.length) return itemList(items, empty);
  const ahead = items.filter((item) => !isPast(item));
  return [itemList(ahead), fold('Past and cancelled items', itemList(past), { due: past.length })];
};

/**
 * Takes a day and keeps its first seven characters, so '2027-03-31' leads to month '2027-03'. The
 * view is set too, so that the link opens the calendar whatever the query held.
 */
const monthAddress = (day: string, query: URLSearchParams): string =>
  address(query, { month: day.slice(0, 7), view: 'calendar' });

/**
 * Steps one day past the end of the month, which also carries over the year: '2027-12' gives
 * '2028-01-01'. The result is a day, and `monthAddress` cuts it to a month.
 */
const monthAfter = (month: string): string => dayAfter(daysOfMonth(month).at(-1) ?? month);

const calendar = (items: PromoItem[], month: string, query: URLSearchParams): Value => {
  const first = `${month}-01`;
  // `getUTCDay` counts from Sunday as 0, so going back by that number reaches the Sunday on or
  // before the first. March 2027 begins on a Monday, so its grid begins on 28 February.
  const sunday = dayAfter(first, -noonOf(first).getUTCDay());
  // Six full weeks hold any month: 31 days that begin on a Saturday need 6 + 31 = 37 cells, more
  // than five weeks have. The fixed number also keeps the grid the same height from month to
  // month.
  const days = Array.from({ length: 42 }, (_, at) => {
    const date = dayAfter(sunday, at);
    const own = items.filter(({ calendarDate }) => calendarDate === date).map(compactCard);
    // Three cards stay open in a cell and the others go behind a summary. With five items the cell
    // shows three and '2 more items'.
    const rest = own.slice(3);
    const more = rest.length > 0 && html`<details><summary>${rest.length} more items</summary>${rest}</details>`;
    return { date, outside: !date.startsWith(month), items: [own.slice(0, 3), more] };
  });
  const turn = (day: string, label: string) =>
    linkButton(monthAddress(day, query), label, { kind: 'text', small: true });
  // Used twice, beside the month's name and again below the agenda, so a reader at the end of the
  // list need not scroll back up.
  const next = turn(monthAfter(month), 'Next month');
  return html`<div class="stack marketing-calendar">${[
    cluster(
      [turn(dayAfter(first, -1), 'Previous month'), html`<h2>${dayLabel(first, { as: 'March 2027' })}</h2>`, next],
      { apart: true },
    ),
    hint('External scheduled date when recorded; otherwise the due date. Each item keeps its show time zone.'),
    monthGrid(days, { label: 'Promotion calendar', today: localToday(), sundayFirst: true }),
    html`<div class="marketing-agenda">${plannedItems(items, 'No items in this month and filter.')}</div>`,
    actions(next),
  ]}</div>`;
};

/**
 * The date range is offered in the list alone, because in the calendar the month already sets the
 * range. The empty value of the first option in both selections stands for no restriction.
 */
const filters = (view: PromoIndexView, isList: boolean): Markup =>
  form(
    'filters',
    formGrid(
      [
        input('q', 'Search show, task, channel or status', view.q, 'search'),
        selectField(
          'show',
          'Show',
          [['', 'All authorized shows'], ...view.shows.map((show) => [show.id, datedTitle(show)] as const)],
          view.show,
        ),
        selectField(
          'owner',
          'Owner',
          [['', 'All authorized owners'], ...view.people.map(({ id, name }) => [id, name] as const)],
          view.owner,
        ),
        isList && [input('start', 'From', view.start, 'date'), input('end', 'Through', view.end, 'date')],
      ],
      { columns: 3 },
    ),
    'Apply filters',
    { attributes: html`role="search"` },
  );

const showRow = ({ id, title, date }: ListedPromoShow): DatedRow => ({ title, href: showHref(id), date });

/** Without a `month` it is a list. */
export const overviewPage = (view: PromoIndexView, query: URLSearchParams, month?: string): Value => {
  // The badges take their numbers from `counts` and do not count `rows.items`, because `rows` is
  // paged and may hold just a part of the items.
  const { counts, rows, shows } = view;
  const empty = 'No authorized promotion items match. Open a show below to prepare its first draft.';
  return [
    heading('Promotion', { back: backToWork }),
    tabs('Promotion views', [
      { label: 'Calendar', href: address(query, { view: 'calendar' }), current: Boolean(month) },
      { label: 'List', href: address(query, { view: 'list' }), current: !month },
      ...(view.canEditorial ? [{ label: 'Editorial', href: `${home}/editorial` }] : []),
    ]),
    fold('Find show, owner or date', filters(view, !month)),
    cluster([
      badge('planned', `${counts.total} planned items`),
      badge('approved', `${counts.ready} ready`),
      badge('warning', `${counts.attention} need attention`),
    ]),
    month ? calendar(rows.items, month, query) : plannedItems(rows.items, empty, Boolean(view.q || view.start)),
    paging(rows, `${home}?${query}`),
    section(
      'Open a show’s promotion workspace',
      shows.length
        ? showFinder(shows.map(showRow), { first: shows.length })
        : emptyLine('No show promotion access is assigned.'),
    ),
  ];
};
