/** Today, and the small pages of the desk: Reviews, Crew, Getting started, Today's show and the search. */
import { path } from '../../kit/answers.ts';
import { options } from '../../kit/forms/choices.ts';
import { html, isEmpty, type Markup, type Value } from '../../kit/markup.ts';
import {
  button,
  cluster,
  deskHead,
  emptyLine,
  facts,
  filterBar,
  hint,
  linkButton,
  recordList,
  recordRow,
  submitButton,
} from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import type {
  DeskHomeView,
  DeskSearchAnswer,
  ShowBriefing,
  ShowLink,
  TodaysShows,
} from '../../records/desk-records.ts';
import { firstFive, todayPriorities } from '../../staffing/shared/crew-start.ts';
import { comingWeek } from '../shared/coming-week.ts';
import { arrow, card, chip, dateLabel, eventRows } from '../shared/desk-markup.ts';

const showLinks = (shows: readonly ShowLink[]): Markup =>
  recordList(shows.map(({ href, title, date }) => recordRow({ href, title, line: dateLabel(date) })));

/**
 * Offers one form for each pinned view, in which the member picks the show to open it for. Without
 * a pinned view or without a show, the result is false and there is no card.
 */
const pinnedViews = ({ views, shows }: DeskHomeView): Value => {
  const pinned = views.filter(({ pinned }) => pinned);
  const choices = options(
    shows.map(({ id, title }) => [id, title]),
    '',
  );
  // The submit is handled in room.ts, which reads the view from `data-desk-open-view` and the show
  // from the field named `show`. Both names have to agree with that listener.
  const form = (id: string) =>
    html`<form class="desk-open-view" data-desk-open-view="${id}" data-key="view ${id}"><label>Show<select name="show">${choices}</select></label>${button('Open', { submit: true })}</form>`;
  return (
    pinned.length > 0 &&
    shows.length > 0 &&
    card(
      'Pinned assignment views',
      recordList(pinned.map(({ id, name }) => recordRow({ title: name, body: form(id) }))),
    )
  );
};

/**
 * Fills the grid from one table of cards, and joins the empty texts of the cards without rows into
 * a single line below it. With assignments and approvals but no pins or recent shows, the table
 * gives two cards, and the line has two sentences.
 */
export const todayPage = (view: DeskHomeView): Value => {
  const priorities = todayPriorities(view).map(({ title, href = '', reason }) =>
    recordRow({ title, href, line: reason, actions: linkButton(href, 'Open', { small: true }) }),
  );
  // The rows are built without an empty text, since `isEmpty` has to recognise a list with nothing
  // in it. The text for that case is the third element.
  const cards: [title: string, rows: Markup, empty: string][] = [
    ['Your next assignments', eventRows(view.mine), 'No assignments due in the next week.'],
    ['Needs attention', eventRows([...view.review, ...view.gaps]), 'No approvals or coverage gaps in your view.'],
    ['Pinned work', showLinks(view.pins), 'Pin a show from its workspace to keep it here.'],
    ['Recent shows', showLinks(view.recent), 'Opened show workspaces will appear here.'],
  ];
  const missing = cards.filter(([, rows]) => isEmpty(rows)).map(([, , empty]) => empty);
  return [
    deskHead({ title: 'Today', line: `${view.role} · ${dateLabel(view.today, 'Friday, March 5')}` }),
    card('Do next', recordList(priorities, { empty: 'You’re caught up for today.' }), {
      className: 'desk-panel desk-do-next one-button',
    }),
    html`<div class="desk-grid">
      ${cards.map(([title, rows]) => !isEmpty(rows) && card(title, rows))}
      ${pinnedViews(view)}
    </div>`,
    missing.length > 0 && emptyLine(missing.join(' ')),
  ];
};

export const reviewsPage = ({ review }: DeskHomeView): Value => [
  deskHead({ title: 'Reviews', line: 'Review the work that needs your decision.' }),
  card('Waiting for your decision', eventRows(review, 'You’re caught up.')),
];

/**
 * Lists the gaps, but takes from `mine` only the entries of the kind 'coverage', and leaves out
 * their card if there are none.
 */
export const crewPage = ({ gaps, mine }: DeskHomeView): Value => {
  const coverage = mine.filter(({ kind }) => kind === 'coverage');
  // The title of the event leads if there is one, with the gap's own title in small type after it.
  // Without an event title, the gap's title takes the strong place and the small text is left out,
  // so it is not shown twice.
  const rows = gaps.map(
    ({ href, title, event }) =>
      html`<li><a class="desk-link" href="${href}"><strong>${event?.title || title}</strong> ${event?.title && html`<small>${title}</small>`} ${arrow}</a></li>`,
  );
  return [
    deskHead({ title: 'Crew' }),
    cluster([
      linkButton('#/work/partners', 'Offers & availability'),
      linkButton('#/work/staff/coverage', 'Coverage calendar'),
      linkButton('#/work/staff/workload', 'My workload'),
      linkButton('#/work/getting-started', 'Getting started'),
    ]),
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

/**
 * Each fact has words for a missing value, so the three rows are there for every show. A cue that
 * is `current` is labelled 'Current cue' and a later one 'Next cue'; without a cue the row reads
 * 'Next cue' and 'No upcoming cue'.
 */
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

/**
 * The first of each pair is sent to the server as `kind`. 'all' is also the starting value in
 * desk.ts, so it must stay among them for the select to show it.
 */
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

/**
 * Puts the question back into the form, because the page is drawn anew after a search. Before
 * anything is asked there is neither a list nor an empty line; only a question without matches
 * gets 'Nothing found'. The 100 in the hint is fixed text, and `more` alone decides whether it
 * appears.
 */
export const searchPage = ({ items, more }: DeskSearchAnswer, search: Search): Value => [
  deskHead({ title: 'Search workspace', line: 'Find shows, assignments, crew and files you have access to.' }),
  card('Find something', [
    filterBar({
      attributes: html`data-desk-search`,
      search: html`<label>Search<input type="search" name="q" required maxlength="200" value="${search.q}" placeholder="Show, person, file or task"></label>`,
      filters: html`<label>Search in<select name="kind">${options(scopes, search.kind)}</select></label>${submitButton('Search')}`,
    }),
    search.q &&
      (items.length
        ? recordList(
            items.map(({ href, title, subtitle, kind }) =>
              recordRow({ href, title, line: subtitle, stamp: chip(kind) }),
            ),
          )
        : emptyLine('Nothing found. Try a shorter search.')),
    more && hint('Showing the first 100 matches.'),
  ]),
];
