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
  dotted,
  emptyLine,
  fold,
  formGrid,
  hint,
  iconLink,
  linkButton,
  section,
  stack,
  tabs,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import { dayAfter, noonOf } from '../../kit/time/show-days.ts';
import type { ListedPromoShow, Paged, PromoIndexView, PromoItem } from '../../records/promotion-records.ts';
import { isLate, needsAttention, promoTone } from '../shared/promo-states.ts';
import { backToWork } from '../shared/ways-back.ts';
import {
  changedWarning,
  datedTitle,
  form,
  heading,
  home,
  itemHref,
  itemLines,
  itemList,
  paging,
  showHref,
} from './marketing-markup.ts';

const address = (query: URLSearchParams, changes: Record<string, string>): string =>
  `${home}?${new URLSearchParams({ ...Object.fromEntries(query), ...changes, page: '1' })}`;

/** A cell has room for three lines. Whoever has the page read to them hears the rest with the card. */
const compactCard = (item: PromoItem): Markup => {
  const { title, label, event } = item;
  const warning = changedWarning(item);
  const { owner, when } = itemLines(item);
  return dayItem({
    title,
    href: itemHref(item),
    tone: promoTone(item, localToday()),
    line: [
      html`<span class="marketing-line">${isLate(item, localToday()) && 'Overdue · '}${warning || label}</span> `,
      html`<span class="marketing-line">${event.title}</span> `,
      html`<span class="sr-only">${dotted(warning && label, item.channel, owner, when)}</span>`,
    ],
  });
};

const underTheirDays = (items: PromoItem[]): Markup =>
  stack(
    [...Map.groupBy(items, ({ calendarDate }) => calendarDate)].map(([day, some]) =>
      section(
        day === localToday() ? 'Today' : dayLabel(day, { as: 'Friday, March 5', empty: 'Date not set' }),
        itemList(some, '', { ofDay: true }),
        { className: 'month-of-shows' },
      ),
    ),
  );

/** What is over or was called off is folded, unless it still needs somebody, there is nothing else, or it is looked for. */
const plannedItems = (items: PromoItem[], empty: string, isNarrowed = false): Value => {
  const today = localToday();
  const isPast = (item: PromoItem) =>
    !needsAttention(item, today) && (item.state === 'cancelled' || item.calendarDate < today);
  const past = items.filter(isPast);
  if (!items.length) return emptyLine(empty);
  if (isNarrowed || !past.length || past.length === items.length) return underTheirDays(items);
  const ahead = items.filter((item) => !isPast(item));
  return [underTheirDays(ahead), fold('Past and cancelled items', underTheirDays(past), { due: past.length })];
};

const monthAddress = (day: string, query: URLSearchParams): string =>
  address(query, { month: day.slice(0, 7), view: 'calendar' });

const monthAfter = (month: string): string => dayAfter(daysOfMonth(month).at(-1) ?? month);

const monthSwitch = (month: string, query: URLSearchParams): Markup => {
  const first = `${month}-01`;
  return cluster(
    [
      iconLink(monthAddress(dayAfter(first, -1), query), '‹', 'Previous month'),
      html`<h2>${dayLabel(first, { as: 'March 2027' })}</h2>`,
      iconLink(monthAddress(monthAfter(month), query), '›', 'Next month'),
    ],
    { className: 'marketing-month' },
  );
};

const calendar = (rows: Paged<PromoItem>, month: string, query: URLSearchParams): Value => {
  const { items, page, more: goesOn } = rows;
  const first = `${month}-01`;
  const sunday = dayAfter(first, -noonOf(first).getUTCDay());
  const days = Array.from({ length: 42 }, (_, at) => {
    const date = dayAfter(sunday, at);
    const own = items.filter(({ calendarDate }) => calendarDate === date).map(compactCard);
    const rest = own.slice(3);
    const more = rest.length > 0 && html`<details><summary>${rest.length} more items</summary>${rest}</details>`;
    return { date, outside: !date.startsWith(month), items: [own.slice(0, 3), more] };
  });
  const next = monthAddress(monthAfter(month), query);
  const isWhole = page === 1 && !goesOn;
  return html`<div class="stack marketing-calendar">${[
    monthGrid(days, { label: 'Promotion calendar', today: localToday(), sundayFirst: true }),
    html`<div class="marketing-agenda">${plannedItems(items, 'No items in this month and filter.')}</div>`,
    hint('External scheduled date when recorded; otherwise the due date. Each item keeps its show time zone.'),
    actions(linkButton(next, html`Next month <span aria-hidden="true">→</span>`)),
    !isWhole && paging(rows, `${home}?${query}`),
  ]}</div>`;
};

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
  );

const showRow = ({ id, title, date }: ListedPromoShow): DatedRow => ({ title, href: showHref(id), date });

/** A list, unless a `month` is given. */
export const overviewPage = (view: PromoIndexView, query: URLSearchParams, month?: string): Value => {
  const { counts, rows, shows } = view;
  const empty = 'No authorized promotion items match. Open a show below to prepare its first draft.';
  return [
    heading('Promotion', { back: backToWork }),
    html`<div class="marketing-bar line-folds">${[
      month && monthSwitch(month, query),
      cluster([
        badge('planned', `${counts.total} planned items`),
        // None of a kind is no news, good or bad.
        badge('approved', `${counts.ready} ready`, counts.ready ? 'approved' : 'planned'),
        badge('warning', `${counts.attention} need attention`, counts.attention ? 'warning' : 'planned'),
      ]),
      fold('Find show, owner or date', filters(view, !month)),
      tabs('Promotion views', [
        { label: 'Calendar', href: address(query, { view: 'calendar' }), current: Boolean(month) },
        { label: 'List', href: address(query, { view: 'list' }), current: !month },
        ...(view.canEditorial ? [{ label: 'Editorial', href: `${home}/editorial` }] : []),
      ]),
    ]}</div>`,
    month
      ? calendar(rows, month, query)
      : [plannedItems(rows.items, empty, Boolean(view.q || view.start)), paging(rows, `${home}?${query}`)],
    section(
      'Open a show’s promotion workspace',
      shows.length ? showFinder(shows.map(showRow)) : emptyLine('No show promotion access is assigned.'),
    ),
  ];
};
