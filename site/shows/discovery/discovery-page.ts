/** The shows page as markup. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { withReturn } from '../../kit/return-links.ts';
import { empty, date as longDate } from '../../kit/small-markup.ts';
import type { DiscoveryShow } from '../../records/show-records.ts';
import { monthName } from '../shared/show-utils.ts';
import { filterTrigger, renderShowFilters } from './community-show-filters.ts';
import { type Discovery, facetName, matchingShows } from './discovery.ts';
import { calendar } from './discovery-calendar.ts';
import { flyerCard, inBatches, listCard } from './discovery-cards.ts';
import { showCountLabel } from './show-counts.ts';
import { accessLabels, ageLabel, priceLabel, savedLabel } from './show-filter-labels.ts';
import { type ShowFilters, showFacetKeys } from './show-filters.ts';
import { showSearchIntent } from './show-search.ts';
import './discovery-page.css';

/**
 * Callers that already have the matches can pass them; the default runs the search only when the
 * argument is left out. The count and the results use the same list and so cannot disagree.
 */
export const discoveryPage = (discovery: Discovery, matching = matchingShows(discovery)): Markup => {
  const { hash, filters, scene } = discovery;
  const { q, view, archive } = filters;
  return html`<section class="discovery" data-layout="${view}">
    <header class="sd-heading">
      <div>
        <p class="eyebrow">${scene?.name ?? 'All public scenes'}</p>
        <h1 class="page-heading">${archive ? 'Show Archive' : 'Upcoming Shows'}</h1>
      </div>
      <nav class="discovery-links" aria-label="More shows">
        <a href="#/scene-packs">Scene packs</a>
        <a href="#/series">Show series</a>
        <a href="${withReturn('#/saved', hash)}">Saved shows</a>
        <button type="button" class="text-button" data-action="sd-archive">${archive ? 'Upcoming shows' : 'Past shows'}</button>
      </nav>
    </header>
    <div class="discovery-bar">
      <form id="show-discovery-search" role="search">
        <input type="search" name="q" aria-label="Find a show, band or venue" placeholder="Find a show, band or venue" maxlength="200" autocomplete="off" value="${q}">
        <button class="pill">Search</button>
      </form>
      ${quickDates(discovery)}
      ${views(filters)}
      ${chosenDates(filters)}
      ${renderShowFilters(discovery)}
      <p class="muted" role="status">${countOf(matching)}</p>
    </div>
    <section class="discovery-results" aria-label="Shows" tabindex="-1">
      <h2 class="sr-only">Shows</h2>
      ${chips(discovery)}
      ${showSearchIntent(q).early && html`<p class="muted">Early shows have listed doors or start by 7 PM, local time.</p>`}
      ${body(discovery, matching)}
    </section>
  </section>`;
};

/**
 * `name` forms both the action and the data attribute: 'when' gives `sd-when` with `data-when`,
 * which the change for that action reads back. Renaming one side alone would break the button.
 * `aria-pressed` needs the words "true" or "false", hence `String`.
 */
const choice = (name: 'when' | 'view', label: string, value: string, chosen: string): Markup =>
  html`<button type="button" class="pill" data-action="sd-${name}" data-${name}="${value}" aria-pressed="${String(value === chosen)}">${label}</button>`;

/**
 * Pressing the active date button again clears it, because its change compares the carried value
 * with the current `when`. The view buttons have no such toggle.
 */
const quickDates = (discovery: Discovery): Markup => {
  const { when } = discovery.filters;
  return html`<div class="discovery-dates">${choice('when', 'Tonight', 'tonight', when)}${choice('when', 'This weekend', 'weekend', when)}${filterTrigger('dates', discovery)}</div>`;
};

/**
 * The timeline is offered only in the archive; the other three views work for both past and coming
 * shows.
 */
const views = ({ view, archive }: ShowFilters): Markup =>
  html`<div class="discovery-views" role="group" aria-label="Show view">
    ${choice('view', 'List', 'list', view)}
    ${choice('view', 'Flyers', 'flyers', view)}
    ${choice('view', 'Calendar', 'calendar', view)}
    ${archive && choice('view', 'Timeline', 'timeline', view)}
  </div>`;

/* ---- What is chosen ---- */

const chosenDates = ({ when, from, to }: ShowFilters): Markup =>
  when === 'range'
    ? html`<p class="discovery-range">${from ? longDate(from) : 'Any start'} – ${to ? longDate(to) : 'Any end'} <button type="button" class="text-button" data-action="sd-reset-dates">Reset dates</button></p>`
    : nothing;

/**
 * One chip for each chosen value, plus "Clear all". Dates and scene get no chip, yet "Clear all"
 * also resets the scene, while dates and archive stay as they are.
 */
const chips = ({ filters, catalog }: Discovery): Markup => {
  const { q, age, genres, access } = filters;
  // A key must be the name of a field in the filters, because `without` looks it up there. With
  // genres punk and folk, removing punk sends 'genres' and 'punk' and leaves ['folk']. 'budget'
  // and 'saved' are the exceptions: each resets a group of fields together, so their value stays
  // empty.
  const chosen: [key: string, value: string, label: string][] = [
    ['q', q, q],
    ['age', age, ageLabel(age)],
    ['budget', '', priceLabel(filters)],
    ...showFacetKeys.flatMap((key) =>
      filters[key].map((value): [string, string, string] => [key, value, facetName(catalog, key, value)]),
    ),
    ...genres.map((name): [string, string, string] => ['genres', name, name]),
    ...access.map((feature): [string, string, string] => ['access', feature, accessLabels[feature]]),
    ['saved', '', savedLabel(filters)],
  ];
  // An empty label means that the filter is not set. The label functions must therefore return an
  // empty text for an unset filter, or a chip without a name would appear.
  const active = chosen.filter(([, , label]) => label);
  if (!active.length) return nothing;
  return html`<div class="discovery-chips" role="group" aria-label="Active filters">${active.map(
    ([key, value, label]) =>
      html`<button type="button" data-action="sd-remove" data-key="${key}" data-value="${value}">${label} ×</button>`,
  )}<button type="button" class="text-button" data-action="sd-clear">Clear all</button></div>`;
};

/** The line never breaks between a number and its noun. */
const countOf = (matching: readonly DiscoveryShow[]): Markup =>
  html`${showCountLabel(matching, true)
    .split(/(?<=,) /)
    .map((part, at) => html`${at > 0 && ' '}<span>${part}</span>`)}`;

/* ---- The shows ---- */

const body = (discovery: Discovery, matching: readonly DiscoveryShow[]): Markup => {
  const { view } = discovery.filters;
  // Built before the view is chosen because the calendar needs it too.
  const emptyState = matching.length ? nothing : noShows(discovery);
  // The calendar is drawn even without matches and receives the message to place itself. Returning
  // here also narrows `view` to the keys of `lists`, which has no calendar entry.
  if (view === 'calendar') return calendar(discovery, matching, emptyState);
  return matching.length ? lists[view](discovery, matching) : emptyState;
};

/**
 * Taking `shows` out of the discovery runs its getter, which may filter the whole catalogue by
 * scene. This function is called only when nothing matched, so an ordinary drawing of the list
 * does not pay for it here.
 */
const noShows = ({ filters, shows }: Discovery): Markup => {
  const advice = filters.q
    ? 'Clear your search to keep browsing with the current dates and filters.'
    : 'Try changing the scene, dates or filters.';
  // The buttons undo different things: "Reset dates" also leaves the archive, while "Clear
  // filters" empties the search and the filters but keeps the dates.
  const actions = html`<div class="actions">
    ${filters.q && html`<button type="button" class="pill primary" data-action="sd-clear-search">Clear search</button>`}
    <button type="button" class="pill" data-action="sd-reset-dates">Reset dates</button>
    <button type="button" class="pill" data-action="sd-clear">Clear filters</button>
  </div>`;
  // `shows` holds past shows as well, so a scene with nothing but past shows still gets "No shows
  // match." The second message is for a scene without a single show.
  return shows.length
    ? empty('No shows match.', advice, actions)
    : empty('No published shows yet.', 'Check back for announced dates.', actions);
};

/**
 * Receives all matches; cutting them into batches happens inside the drawing.
 */
type Drawing = (discovery: Discovery, matching: readonly DiscoveryShow[]) => Markup;

/**
 * Takes a card function and returns the drawing, so list and flyers differ only in their card.
 * With 60 matches the first button reads "Show more · 24 of 60".
 */
const inOneList =
  (card: typeof listCard): Drawing =>
  (discovery, matching) =>
    inBatches(
      discovery,
      matching,
      (shown) => `Show more · ${shown} of ${matching.length}`,
      (shown) => html`<div class="discovery-cards">${shown.map((show) => card(discovery, show))}</div>`,
    );

/**
 * Grouping follows the cut into batches, so the last month drawn may be incomplete. The next batch
 * fills up the same section, because each drawing starts from the first show again. `Map.groupBy`
 * keeps the order in which months first appear, so sections follow the display order. A date such
 * as 2026-06-05 belongs to the group 2026-06.
 */
const byMonth =
  (more: string, section: (month: string, cards: Markup) => Markup, card: typeof listCard): Drawing =>
  (discovery, matching) =>
    inBatches(
      discovery,
      matching,
      () => more,
      (shown) =>
        [...Map.groupBy(shown, ({ date }) => date.slice(0, 7))].map(([month, shows]) =>
          section(month, html`<div class="discovery-cards">${shows.map((show) => card(discovery, show))}</div>`),
        ),
    );

/**
 * The type demands a drawing for each view except the calendar, so a view added to the filters
 * does not compile until it has one here. Each month gets a single section, which keeps the
 * `shows-` ids unique within a drawing.
 */
const lists: Record<Exclude<ShowFilters['view'], 'calendar'>, Drawing> = {
  list: inOneList(listCard),
  flyers: inOneList(flyerCard),
  timeline: byMonth(
    'Show more archived shows',
    (month, cards) =>
      html`<details class="discovery-span" id="shows-${month}" open><summary>${monthName(month)}</summary>${cards}</details>`,
    listCard,
  ),
  'poster wall': byMonth(
    'Show more archived flyers',
    (month, cards) =>
      html`<section class="discovery-span" id="shows-${month}"><h2>${monthName(month)}</h2>${cards}</section>`,
    flyerCard,
  ),
};
