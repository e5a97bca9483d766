/** Today, and the small pages of the desk: Reviews, Crew, Getting started, Today's show and the search. */
import { path } from '../../kit/answers.ts';
import { options } from '../../kit/forms/choices.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { isPastDue } from '../../kit/parts/due-words.ts';
import { factLine } from '../../kit/parts/fact-columns.ts';
import {
  actions,
  button,
  deskHead,
  emptyLine,
  facts,
  filterBar,
  fold,
  foldList,
  hint,
  linkButton,
  recordList,
  recordRow,
  section,
  submitButton,
  toned,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { capitalised } from '../../kit/words.ts';
import type {
  DeskHomeView,
  DeskItem,
  DeskSearchAnswer,
  ShowBriefing,
  ShowLink,
  TodaysShows,
} from '../../records/desk-records.ts';
import { firstFive, todayPriorities } from '../../staffing/shared/crew-start.ts';
import { comingWeek } from '../shared/coming-week.ts';
import { arrow, card, dateLabel, eventRows } from '../shared/desk-markup.ts';

const showLinks = (title: string, shows: readonly ShowLink[]): Value =>
  shows.length > 0 &&
  card(
    title,
    recordList(
      shows.map(({ href, title, date }) => recordRow({ href, title, due: dateLabel(date) })),
      { className: 'titled-rows' },
    ),
  );

const pinnedViews = ({ views, shows }: DeskHomeView): Value => {
  const choices = options(
    shows.map(({ id, title }) => [id, title]),
    '',
  );
  const rows = views
    .filter(({ pinned }) => pinned)
    .map(({ id, name }) =>
      fold(
        name,
        html`<form class="desk-open-view" data-desk-open-view="${id}" data-key="view ${id}"><label>Show<select name="show">${choices}</select></label>${button('Open', { submit: true })}</form>`,
      ),
    );
  return rows.length > 0 && shows.length > 0 && card('Pinned assignment views', foldList(rows));
};

const reviewsInView = 5;

type Leading = Pick<DeskItem, 'href'>;

/** What is to be done next is not said again. */
const besides = (next: readonly Leading[], items: readonly DeskItem[]): DeskItem[] =>
  items.filter(({ href }) => !href || !next.some((item) => item.href === href));

/** Of a long list of reviews the first ones stand open. */
const attention = (review: readonly DeskItem[], gaps: readonly DeskItem[]): Value => {
  if (review.length <= reviewsInView + 1) return eventRows([...review, ...gaps]);
  return [
    eventRows([...gaps, ...review.slice(0, reviewsInView)]),
    fold('More reviews that wait for you', eventRows(review.slice(reviewsInView)), {
      due: review.length - reviewsInView,
    }),
  ];
};

export const todayPage = (view: DeskHomeView): Value => {
  const next = todayPriorities(view);
  const later = besides(next, view.mine);
  const review = besides(next, view.review);
  const gaps = besides(next, view.gaps);
  const needsAttention = review.length + gaps.length > 0;
  const priorities = next.map((item, at) => {
    const { href = '', title, event, reason, due } = item;
    // Its title says already which roles are missing.
    const isGap = view.gaps.some((gap) => gap.href === href);
    const why = !isGap && (due && due < view.today ? toned('stopped', reason) : reason);
    return recordRow({
      title,
      href,
      lead: html`<span class="desk-rank" aria-hidden="true">${at + 1}</span>`,
      line: factLine(why, event?.title),
      due: isGap && due && dateLabel(due),
      actions: linkButton(href, 'Open', at === 0 ? { kind: 'primary' } : {}),
    });
  });
  const ways = [showLinks('Pinned work', view.pins), showLinks('Recent shows', view.recent), pinnedViews(view)].filter(
    Boolean,
  );
  const cards = [
    later.length > 0 && card('Your next assignments', eventRows(later)),
    needsAttention && card('Needs attention', attention(review, gaps)),
    ways.length > 0 && html`<div class="stack desk-ways">${ways}</div>`,
  ].filter(Boolean);
  const missing = [
    !later.length &&
      (view.mine.length ? 'Nothing else is due in the next week.' : 'No assignments due in the next week.'),
    !needsAttention && (next.length ? 'Nothing else needs attention.' : 'No approvals or coverage gaps in your view.'),
    !view.pins.length && 'Pin a show from its workspace to keep it here.',
    !view.recent.length && 'Opened show workspaces will appear here.',
  ].filter(Boolean);
  return [
    deskHead({ title: 'Today', line: `${view.role} · ${dateLabel(view.today, 'Friday, March 5')}` }),
    card('Do next', recordList(priorities, { empty: 'You’re caught up for today.', className: 'in-columns' }), {
      className: 'desk-panel desk-do-next one-button',
    }),
    cards.length > 0 && html`<div class="desk-grid">${cards}</div>`,
    missing.length > 0 && emptyLine(missing.join(' ')),
  ];
};

/** Where a piece of work, a phase, a date or an expense is approved: these wait on the page of decisions too. */
const decided =
  /^#\/(assignment|production)\/|^#\/work\/(photography|video|companion|marketing)\/|^#\/operations\/[^/]+\/budget\b/;

const isLate = ({ due }: DeskItem): boolean => Boolean(due && isPastDue(due));

/**
 * What is late stands first. People who accepted, applied or reported back follow, as they are nowhere else in one list.
 */
export const reviewsPage = ({ review }: DeskHomeView): Value => {
  const { work = [], people = [] } = Object.groupBy(review, ({ href = '' }) =>
    decided.test(href) ? 'work' : 'people',
  );
  const late = work.filter(isLate);
  const later = work.filter((item) => !isLate(item));
  const first = [...late, ...people];
  const decisions = html`<a href="#/work/flow/decisions">Decisions</a>`;
  return [
    deskHead({ title: 'Reviews', line: 'Review the work that needs your decision.' }),
    card(
      'Waiting for your decision',
      [
        (first.length > 0 || !later.length) && eventRows(first, 'You’re caught up.'),
        later.length > 0 &&
          section('Work, phases and dates to approve', eventRows(later), {
            level: 3,
            count: later.length,
            line: html`Several can be approved at once in ${decisions}.`,
          }),
      ],
      review.length > 0 ? { count: review.length } : {},
    ),
  ];
};

export const crewPage = ({ gaps, mine }: DeskHomeView): Value => {
  const coverage = mine.filter(({ kind }) => kind === 'coverage');
  const rows = gaps.map(
    ({ href, title, event }) =>
      html`<li><a class="desk-link" href="${href}"><strong>${event?.title || title}</strong> ${event?.title && html`<small>${title}</small>`} ${arrow}</a></li>`,
  );
  return [
    deskHead({
      title: 'Crew',
      actions: [
        linkButton('#/work/getting-started', 'Getting started'),
        // Where there is room, the tabs above lead to the same pages.
        actions(
          [
            linkButton('#/work/partners', 'Offers & availability'),
            linkButton('#/work/staff/coverage', 'Coverage calendar'),
            linkButton('#/work/staff/workload', 'My workload'),
          ],
          { className: 'desk-crew-ways' },
        ),
      ],
    }),
    card(
      'Coverage to confirm',
      recordList(rows, { empty: `No coverage gaps in your next ${comingWeek.words}.`, className: 'desk-rows' }),
    ),
    coverage.length > 0 && card('Your crew work', eventRows(coverage)),
  ];
};

export const gettingStartedPage = (view: DeskHomeView, member: string): Value => [
  deskHead({ title: 'Getting started', line: view.role }),
  firstFive(view, member),
];

const briefing = ({ id, title, overnight, venue, time, arrival, lead, cue }: ShowBriefing): Markup =>
  recordRow({
    title,
    line: [overnight && 'Still running from last night', venue, clockText(time)],
    actions: linkButton(path`#/show-day/${id}`, 'Open Show Day'),
    body: facts(
      [
        ['Arrival', clockText(arrival) || 'See briefing'],
        ['Show lead', lead || 'Not assigned'],
        [
          cue?.current ? 'Current cue' : 'Next cue',
          cue ? `${clockText(cue.time)} · ${cue.activity}` : 'No upcoming cue',
        ],
      ],
      { className: 'desk-briefing' },
    ),
  });

export const briefingsPage = ({ date, shows }: TodaysShows): Value => [
  deskHead({ title: 'Today’s show', line: dateLabel(date, 'Friday, March 5, 2027') }),
  card(
    'Day-of-show briefings',
    recordList(shows.map(briefing), { empty: 'No shows with a day-of briefing available to you today.' }),
  ),
];

const scopes = [
  ['all', 'Everything'],
  ['show', 'Shows'],
  ['task', 'Assignments'],
  ['person', 'Crew'],
  ['file', 'Files & assets'],
] as const;

interface Search {
  q: string;
  kind: string;
}

type Found = DeskSearchAnswer['items'][number];

const foundInView = 5;

/** What is called by the words that were looked for stands before what only belongs to such a thing. */
const byTitle = (items: readonly Found[], q: string): Found[] => {
  const words = q.toLowerCase().split(/\s+/);
  const { named = [], others = [] } = Object.groupBy(items, ({ title }) =>
    words.every((word) => title.toLowerCase().includes(word)) ? 'named' : 'others',
  );
  return [...named, ...others];
};

/** Two versions of one file lead to the same place under the same name. */
const eachOnce = (items: readonly Found[]): Found[] => [
  ...new Map(items.map((item) => [`${item.href} ${item.title} ${item.subtitle}`, item])).values(),
];

const foundRows = (items: readonly Found[]): Markup =>
  recordList(
    items.map(({ href, title, subtitle }) => recordRow({ href, title, line: subtitle })),
    { className: 'desk-items titled-rows' },
  );

/** Whoever looks among one kind of thing sees them all. */
const found = ({ items, more }: DeskSearchAnswer, { q, kind: scope }: Search): Value =>
  [...Map.groupBy(eachOnce(items), ({ kind }) => kind)].map(([kind, all]) => {
    const rows = byTitle(all, q);
    const open = scope === 'all' && rows.length > foundInView + 1 ? foundInView : rows.length;
    const name = scopes.find(([key]) => key === kind)?.[1] ?? capitalised(kind);
    return section(
      name,
      [
        foundRows(rows.slice(0, open)),
        open < rows.length &&
          fold(`More in ${name.toLowerCase()}`, foundRows(rows.slice(open)), { due: rows.length - open }),
      ],
      more ? {} : { count: rows.length },
    );
  });

export const searchPage = (answer: DeskSearchAnswer, search: Search): Value => [
  deskHead({ title: 'Search workspace', line: 'Find shows, assignments, crew and files you have access to.' }),
  section(
    'Find something',
    filterBar({
      attributes: html`data-desk-search`,
      search: html`<label><span class="sr-only">Search</span><input type="search" name="q" required maxlength="200" value="${search.q}" placeholder="Show, person, file or task"></label>`,
      filters: html`<label><span class="sr-only">Search in</span><select name="kind">${options(scopes, search.kind)}</select></label>${submitButton('Search')}`,
    }),
    { unseen: true },
  ),
  search.q && (answer.items.length > 0 ? found(answer, search) : emptyLine('Nothing found. Try a shorter search.')),
  answer.more && hint('Showing the first 100 matches.'),
];
