/** The feed's page: its modes and filters, the updates, and what the member has hidden. */
import { options } from '../../kit/forms/choices.ts';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import { empty } from '../../kit/small-markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ConnectionsView } from '../../records/connection-records.ts';
import type { FeedPage, FeedPreferences, FeedView } from '../../records/feed-records.ts';
import {
  contentKinds,
  feedLocations,
  feedModes,
  feedOrders,
  feedPeriods,
  feedSources,
  keysOf,
} from '../shared/feed-vocabulary.ts';
import { freshBanner } from './fresh-updates.ts';
import { starterRail } from './starter-rail.ts';
import { choiceButton, sourceControl, updateCard } from './update-card.ts';

/**
 * Built once when the module loads and reused by both the normal and the failed page, so it must
 * not depend on the member or the state.
 */
const activities = html`<nav class="actions" aria-label="Community activities"><a class="pill small" href="#/prompts">Community prompts</a><a class="pill small" href="#/co-publication">Co-publication</a></nav>`;

/**
 * `label` is printed after the word Undo, so "hide" gives a button reading "Undo hide"; `message`
 * is a full sentence.
 */
export interface UndoOffer {
  label: string;
  message: string;
}

/**
 * Draws the whole page from the data handed in and looks nothing up. The `data-` attributes are
 * the contract with scene-feed.ts, which finds the section, the stream, the status line and the
 * pressed buttons by them.
 */
export const feedPage = (state: State, preferences: FeedPreferences, page: FeedPage, offer?: UndoOffer): Markup => {
  const { mode, views } = preferences;
  const { profile, navigation } = state.session;
  // `||` rather than `??`, so an empty name falls back as well as a missing one.
  const scene = page.scene?.name || 'Morvane';
  const wider = mode === 'following' ? 'All followed locations' : 'All available locations';
  // A member may post in their own right or through an identity other than "person". If the
  // session has neither a profile nor navigation, this is undefined and the button is left out.
  const mayPost = profile?.canPost || navigation?.identities.some(({ value }) => value !== 'person');
  return html`<section class="scene-feed" data-scene-feed>
    ${activities}
    <header class="page-head"><h1>Scene updates</h1>${mayPost && html`<button type="button" class="pill primary" data-action="new-post">Post an update</button>`}</header>
    <div class="page-tabs" role="group" aria-label="Update mode">${keysOf(feedModes).map(
      (key) =>
        html`<button type="button" data-scene-mode="${key}" aria-pressed="${String(key === mode)}">${feedModes[key]}</button>`,
    )}</div>
    <div class="feed-bar line-folds">
      ${scopeLine(preferences, views[mode].location === 'local' ? `${scene} only` : wider)}
      ${filterPanel(state, preferences, scene)}
      ${!preferences.starterDismissed && starterRail(state, page.starter)}
    </div>
    ${freshBanner}
    <div class="feed-grid" data-scene-stream>${page.items.length ? page.items.map((update) => updateCard(state, preferences, update)) : noUpdates(views[mode])}</div>
    ${page.nextOffset !== null && html`<button type="button" class="pill" data-feed-more>Load more updates</button>`}
    ${!page.items.length && upcomingShows(page)}
    ${preferenceList(preferences)}
    ${status(offer)}
  </section>`;
};

/**
 * Stands in for the page when the settings arrived but the updates did not. The filter form stays,
 * so the member can change the choice or press Retry. There is no page here, so the scene's name
 * comes from the preferences. The banner is left out too, and `showFresh` returns early when it
 * finds none.
 */
export const failedFeed = (state: State, preferences: FeedPreferences, message: string): Markup => {
  const { mode, views, scene } = preferences;
  return html`<section class="scene-feed" data-scene-feed>
    ${activities}
    <header class="page-head"><h1>Updates</h1></header>
    <div class="feed-bar line-folds">
      ${scopeLine(preferences, views[mode].location === 'local' ? 'Morvane only' : 'Your selected wider scope')}
      ${filterPanel(state, preferences, scene?.name || 'Morvane')}
    </div>
    ${empty('Updates could not load', message, html`<button type="button" class="pill primary" data-feed-retry>Retry updates</button>`)}
    ${status()}
  </section>`;
};

/**
 * Also used when only the status line is refilled after a press. Without an offer it gives
 * `nothing`, which leaves that line empty.
 */
export const undoLine = (offer?: UndoOffer): Markup =>
  offer
    ? html`<p>${offer.message}</p><button type="button" class="pill" data-feed-undo>Undo ${offer.label}</button>`
    : nothing;

/**
 * Fills the slot that first holds the "Manage followed accounts" button. The answer may be only
 * part of the list: with 50 items and a total of 120, the first line says "Showing 50 of 120
 * follows".
 */
export const followedList = (state: State, preferences: FeedPreferences, { items, total }: ConnectionsView): Markup => {
  if (!items.length)
    return html`<p class="muted">Nothing followed yet. Browse Scene to choose people and shared pages.</p>`;
  return html`${
    total > items.length &&
    html`<p class="muted">Showing ${items.length} of ${total} follows. Use your profile’s Following window to search the rest.</p>`
  }${items.map(({ type: kind, id, display_name: name, href = '' }) =>
    sourceControl(state, preferences, { key: `${kind}:${id}`, kind, id, name, href }),
  )}`;
};

/**
 * The element is drawn even when it is empty, because messages are written into it later, and a
 * live region is announced reliably only if it was there before its text changed.
 */
const status = (offer?: UndoOffer): Markup =>
  html`<div class="feed-status" role="status" data-feed-status>${undoLine(offer)}</div>`;

/**
 * Each mode has a view of its own, so the period and the order are read from the view of the
 * current mode.
 */
const scopeLine = ({ mode, views }: FeedPreferences, place: string): Markup =>
  html`<p class="feed-scope" aria-live="polite">${feedModes[mode]} · ${place} · ${feedPeriods[views[mode].period]} · ${feedOrders[views[mode].sort]}</p>`;

/**
 * The form carries its mode in `data-key`, and the submit handler saves under that mode. Whether
 * the fold is open comes from the shared state, since each redraw builds a new element that would
 * otherwise start closed.
 */
const filterPanel = (state: State, { mode, views, hiddenTypes }: FeedPreferences, scene: string): Markup => {
  // `name` is both the key in the view and the name of the form field, so the submitted fields can
  // be sent back as a view without translation.
  const choice = (name: keyof FeedView, label: string, choices: Record<string, string>) =>
    html`<label>${label}<select name="${name}">${options(Object.entries(choices), views[mode][name])}</select></label>`;
  // The boxes say what to show while the settings store what to hide, so a box is ticked when its
  // kind is absent from `hiddenTypes`. The submit handler turns this round again.
  return html`<details class="filter-fold" data-feed-filter-panel${state.feedFiltersOpen && html` open`}>
    <summary>Feed filters</summary>
    <form id="scene-feed-filter" class="filter-fields" role="search" data-key="${mode}">
      ${choice('location', 'Location', feedLocations(mode, scene))}
      ${choice('period', 'Date range', feedPeriods)}
      ${choice('sort', 'Order', feedOrders)}
      ${choice('type', 'Source', feedSources)}
      <fieldset><legend>Content to show</legend>${keysOf(contentKinds).map(
        (kind) =>
          html`<label class="checkbox-line"><input type="checkbox" name="content" value="${kind}"${!hiddenTypes.includes(kind) && html` checked`}>${contentKinds[kind]}</label>`,
      )}</fieldset>
      <button class="pill">Apply filters</button>
      <p class="form-error" role="alert" data-feed-error></p>
    </form>
  </details>`;
};

/**
 * The button for older updates widens the period to "all", so it is left out when that is already
 * the period and pressing it would change nothing.
 */
const noUpdates = ({ period }: FeedView): Markup =>
  empty(
    'No updates in this range',
    'Try a wider date range or change the filters.',
    html`<div class="actions">${
      period !== 'all' && html`<button type="button" class="pill primary" data-feed-older>Show older updates</button>`
    }<a class="pill" href="#/search">Find people and bands</a></div>`,
  );

/**
 * Drawn only below an empty stream, and gives `nothing` if there are no shows either.
 */
const upcomingShows = ({ upcoming }: FeedPage): Markup =>
  upcoming.length
    ? html`<section class="feed-upcoming">
        <h2>Upcoming local shows</h2>
        <ul>${upcoming.map(({ href, title, date }) => html`<li><a href="${href}">${title}</a> · ${dayLabel(date)}</li>`)}</ul>
        <a class="pill" href="#/shows">All shows / calendar</a>
      </section>`
    : nothing;

/**
 * Lists what can be taken back at a later time, after the one-step undo is gone. The buttons carry
 * the stored key in `data-source` or `data-item`, the attributes that the feed's choice handler
 * reads.
 */
const preferenceList = ({ muted, hiddenItems }: FeedPreferences): Markup => {
  // The stored key itself serves as the visible text of the row.
  const lines = (keys: string[], button: (key: string) => Markup) =>
    html`<ul class="rows">${keys.map((key) => html`<li><span>${key}</span>${button(key)}</li>`)}</ul>`;
  return html`<details class="feed-preferences">
    <summary>Following & hidden updates</summary>
    <div>
      <button type="button" class="text-button" data-action="connections" data-tab="following">Search your following list</button>
      <div data-feed-following><button type="button" class="pill" data-feed-load-following>Manage followed accounts</button></div>
      <h2>Muted sources</h2>
      ${muted.length ? lines(muted, (key) => choiceButton('Unmute', 'unmute', html`data-source="${key}"`)) : html`<p class="muted">No muted sources.</p>`}
      ${hiddenItems.length > 0 && html`<h2>Hidden updates</h2>${lines(hiddenItems, (key) => choiceButton('Show again', 'unhide', html`data-item="${key}"`))}`}
    </div>
  </details>`;
};
