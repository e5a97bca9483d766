/**
 * The roster picker, and the sorting and filtering of the booking directory. Rows contain their own data, so they are
 * moved or hidden, but never redrawn. Importing this file also binds the pickers.
 */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { RosterArtist, RosterGap } from '../../records/roster-records.ts';
import {
  all,
  binding,
  genreKey,
  narrow,
  narrowGenres,
  noMatchLine,
  say,
  searchBox,
  searchKey,
  typedIn,
  whenDrawn,
} from './picker-parts.ts';
import { compareRoster, gapLabel, gapTone, type RosterRow } from './roster-sort.ts';
import {
  chooseSort,
  genreTotal,
  isDefaultOrder,
  moveSort,
  orderOf,
  resetOrder,
  type SortScope,
  showOrder,
  sortControls,
} from './sort-controls.ts';

export { genrePicker, syncGenres } from './genre-picker.ts';

/* ---- Markup ---- */

export const gapBadge = (nearest?: RosterGap | null): Markup =>
  html`<span data-gap-tone="${gapTone(nearest?.days)}" title="${dayLabel(nearest?.date, { empty: 'No other K.X show on record' })}">${gapLabel(nearest)}</span>`;

/**
 * An empty wanted set lets any band through, even one without genres. The set must already hold
 * genreKey values, because only the band's own genres are converted here.
 */
const playsAny = (genres: readonly string[] = [], wanted: ReadonlySet<string>): boolean =>
  !wanted.size || genres.some((genre) => wanted.has(genreKey(genre)));

/**
 * False parts drop out, but each number is put in a text first, so a zero survives the filter. A
 * local band with a pull of 0 and nothing else known reads “Local · 0 pull · 0 K.X shows”.
 */
const factsLine = ({ local, pull, pastCount, reliability, listeners }: RosterArtist): string =>
  [
    local === true && 'Local',
    pull != null && `${pull} pull`,
    `${pastCount ?? 0} K.X shows`,
    reliability != null && `${reliability}% reliability`,
    listeners != null && `${listeners} Morvane listeners`,
  ]
    .filter(Boolean)
    .join(' · ');

/**
 * The facts written here are what factsOf later parses for sorting and genre filtering, so a field
 * that compareRoster starts to use must be added to this JSON too.
 */
const rosterRow = (artist: RosterArtist, hidden: boolean): Markup => {
  const { id, name, genres, local, pull, pastCount, nearest, reliability, listeners } = artist;
  const facts = JSON.stringify({ name, genres, local, pull, pastCount, nearest, reliability, listeners });
  const search = [name, ...genres].join(' ').toLowerCase();
  const marks = html`data-roster-option="${facts}" data-local="${local === true ? 1 : 0}" data-search="${search}"`;
  const genreWords = genres.length > 0 && html`<span>${genres.join(', ')}</span>`;
  return html`<label class="roster-option" data-key="${id}" ${marks} ${hidden && html`hidden`}>
    <input type="checkbox" name="artistIds" value="${id}">
    <span class="roster-words"><strong>${name}</strong> ${genreWords} <small>${factsLine(artist)}</small></span>
    <span class="roster-gap">${gapBadge(nearest)} ${gapTone(nearest?.days) === 'red' && html`<small>K.X approval</small>`}</span>
  </label>`;
};

/**
 * The order is looked up at each comparison, so a comparator that was handed out earlier, as by
 * directoryArtistSort, follows whatever orderOf gives at the time of sorting.
 */
const inOrderOf =
  (scope: SortScope) =>
  (one: RosterRow, other: RosterRow): number =>
    compareRoster(one, other, orderOf(scope));

interface PickerOptions {
  showGenres?: readonly string[];
  /** Shown below the search box. */
  searchTools?: Value;
  multi?: true;
}

/**
 * Bands that miss the show's genres are drawn hidden rather than left out, so that a change of the
 * ticked genres can bring them back.
 */
export const artistPicker = (
  artists: readonly RosterArtist[],
  { showGenres = [], searchTools }: PickerOptions = {},
): Markup => {
  // Empty keys are dropped because one would make the set non-empty, and playsAny would then hide
  // bands for lacking a genre that nobody asked for.
  const wanted = new Set(showGenres.map(genreKey).filter(Boolean));
  return html`<details class="choice-picker booking-picker" data-artist-picker data-artist-sort-scope="lineup">
    <summary><span>Choose roster artists</span> <span data-picker-count>0 selected</span></summary>
    <div class="choice-body">
      ${searchBox('Search name or genre', html`data-picker-search`)}
      ${searchTools}
      ${sortControls('lineup', [...showGenres, ...artists.flatMap(({ genres }) => genres)], showGenres)}
      <label class="checkbox-line"><input type="checkbox" name="localsOnly" data-picker-locals data-narrows>select locals only</label>
      <div class="roster-options" role="group" aria-label="Roster artists" data-sort-results>${artists
        .toSorted(inOrderOf('lineup'))
        .map((artist) => rosterRow(artist, !playsAny(artist.genres, wanted)))}</div>
      ${noMatchLine('No matching artists.', html`data-picker-empty`)}
    </div>
  </details>`;
};

/** The controls of the booking directory, and the function that sorts its rows. */
export const directoryArtistSort = (artists: readonly RosterArtist[]) => ({
  markup: sortControls(
    'directory',
    artists.flatMap(({ genres }) => genres),
  ),
  compare: inOrderOf('directory'),
});

/* ---- Filtering ---- */

const rowsOf = (picker: Element): HTMLElement[] => all(picker, '[data-roster-option]');

/**
 * A row without the attribute gives an empty object. Its genres are then undefined, which playsAny
 * treats as an empty list.
 */
const factsOf = (row: HTMLElement): RosterRow => JSON.parse(row.dataset.rosterOption || '{}');

/** Whether a row contains every word of the query and has one of the ticked genres. */
const testOf = (picker: Element, query: string) => {
  // Words may stand in any order and match inside longer words. A blank query splits into empty
  // terms, which are part of any text, so it excludes nothing.
  const terms = searchKey(query).split(/\s+/);
  // Query and ticks are read once for the whole pass, not once per row, so the test must be made
  // anew after a change.
  const genres = new Set(all<HTMLInputElement>(picker, '[data-artist-genre]:checked').map(({ value }) => value));
  say(picker, '[data-genre-total]', genreTotal(genres.size));
  return (row: HTMLElement, words = row.textContent): boolean =>
    terms.every((term) => searchKey(words).includes(term)) && (!genres.size || playsAny(factsOf(row).genres, genres));
};

export const filterBookingDirectory = (scope: Element | null | undefined, query = ''): void => {
  if (!scope) return;
  const passes = testOf(scope, query);
  narrow(
    rowsOf(scope),
    (row) => passes(row, row.dataset.bookingSearch),
    scope.querySelector('[data-booking-roster-empty]'),
  );
};

/**
 * A ticked band stays in view whatever the search, genres or locals box say, so a selection cannot
 * vanish from sight while it still counts.
 */
const filterPicker = (picker: Element): void => {
  const passes = testOf(picker, typedIn(picker, '[data-picker-search]'));
  const localsOnly = picker.querySelector('[data-picker-locals]:checked');
  narrow(
    rowsOf(picker),
    (row) =>
      Boolean(row.querySelector(':checked')) ||
      ((!localsOnly || row.dataset.local === '1') && passes(row, row.dataset.search)),
    picker.querySelector('[data-picker-empty]'),
  );
  say(picker, '[data-picker-count]', `${all(picker, '[name=artistIds]:checked').length} selected`);
};

const scopeHook = '[data-artist-sort-scope]';
/**
 * closest also accepts the element itself, so a picker can be passed as well as a control inside
 * it.
 */
const around = (element: Element): HTMLElement => element.closest(scopeHook) as HTMLElement;
const scopeOf = (element: Element): SortScope => around(element).dataset.artistSortScope as SortScope;

/**
 * The search box of a lineup picker lies inside it, but the directory's box is looked up in the
 * whole document.
 */
const filter = (picker: HTMLElement): void => {
  if (scopeOf(picker) === 'lineup') filterPicker(picker);
  else filterBookingDirectory(picker, typedIn(document, '[data-agency-search="directory"] [name=q]'));
};

const filterGenreMenu = (picker: Element): void => {
  const menu = picker.querySelector('.roster-genres');
  if (menu)
    narrowGenres(menu, typedIn(menu, '[data-artist-genre-search]'), menu.querySelector('[data-genre-no-matches]'));
};

/* ---- Sorting and scrolling ---- */

const listOf = (picker: Element) => picker.querySelector<HTMLElement>('[data-sort-results]');

/** Scrolls to the top, or to the first band whose gap is just long enough, where a booker starts to look. */
const position = (picker: Element, atYellow = false): void => {
  const list = listOf(picker);
  if (!list) return;
  // Even with atYellow, a typed search sends the list to the top, where its first result is.
  const row =
    atYellow &&
    !typedIn(picker, '[data-picker-search]').trim() &&
    list.querySelector('[data-roster-option]:not([hidden]):has([data-gap-tone="yellow"])');
  // Both tops are measured from the window, so their difference is the distance from the list's
  // visible edge. Adding the present scroll gives the target: with a scroll of 40, a row at 300
  // and the list at 100, it is 240.
  list.scrollTop = row ? list.scrollTop + row.getBoundingClientRect().top - list.getBoundingClientRect().top : 0;
};

const sortRows = (list: Element, scope: SortScope): void => {
  const compare = inOrderOf(scope);
  // Facts are parsed once per row instead of in each comparison. Rows with
  // data-focused-roster-band come first, and the chosen order applies within each group.
  const rows = all(list, ':scope > [data-roster-option]')
    .map((row) => ({ row, facts: factsOf(row), pinned: Number('focusedRosterBand' in row.dataset) }))
    .sort((one, other) => other.pinned - one.pinned || compare(one.facts, other.facts));
  list.append(...rows.map(({ row }) => row));
};

/**
 * Pickers of one scope share an order, so each of them in the document is updated. Only a reset of
 * the lineup looks for the yellow gap; other changes scroll to the top.
 */
const followOrder = (scope: SortScope, wasReset = false): void => {
  for (const picker of all(document, `[data-artist-sort-scope="${scope}"]`)) {
    showOrder(picker, scope);
    const list = listOf(picker);
    if (list) sortRows(list, scope);
    position(picker, wasReset && scope === 'lineup');
  }
};

const choose = (select: HTMLElement): void => {
  // The choice must be stored first, because followOrder reads it back through the scope.
  chooseSort(scopeOf(select), select.dataset.rosterSort, (select as HTMLSelectElement).value);
  followOrder(scopeOf(select));
};

const move = (button: HTMLElement): void => {
  const picker = around(button);
  const scope = scopeOf(button);
  const { sortKey, sortMove } = button.dataset;
  moveSort(scope, sortKey, sortMove === 'up' ? -1 : 1);
  followOrder(scope);
  // By now the pressed button may be disabled. The focus then goes to the first enabled button of
  // the same key, so that a keyboard user can keep moving it.
  const buttons = all(picker, `[data-sort-key="${sortKey}"]:enabled`);
  (buttons.find(({ dataset }) => dataset.sortMove === sortMove) ?? buttons[0])?.focus();
};

const reset = (button: HTMLElement): void => {
  resetOrder(scopeOf(button));
  followOrder(scopeOf(button), true);
};

const tickGenre = (box: HTMLElement): void => {
  filter(around(box));
  position(around(box));
};

/**
 * Pickers that have had their first positioning. Later openings do not scroll them again.
 */
const opened = new WeakSet<Element>();

/** A list without a height cannot be scrolled yet, so try again at the next opening. */
const openFirst = (picker: HTMLElement): void => {
  if (opened.has(picker) || !picker.matches('[open]')) return;
  // Filtering comes before position, which looks for a row that is not hidden.
  filterPicker(picker);
  if (!listOf(picker)?.clientHeight) return;
  opened.add(picker);
  position(picker, isDefaultOrder('lineup'));
};

const inPicker = (hook: string): string => `[data-artist-picker] ${hook}`;

/** Handles every picker under a root. For the whole document, this happens when the file is loaded. */
export const bindBookingPickers = binding([
  ['input', inPicker('[data-picker-search]'), (search) => filterPicker(around(search))],
  ['change kx-typing-restored', inPicker('[name]'), (box) => filterPicker(around(box))],
  ['input', '[data-artist-genre-search]', (search) => filterGenreMenu(around(search))],
  ['change', '[data-artist-genre]', tickGenre],
  ['change', '[data-roster-sort]', choose],
  ['click', '[data-sort-move]', move],
  ['click', '[data-sort-reset]', reset],
  ['toggle', '[data-artist-picker]', openFirst],
]);

bindBookingPickers(document);
// The hook matches both lineup pickers and the directory, and filter chooses between them.
whenDrawn(scopeHook, (picker) => {
  filter(picker);
  filterGenreMenu(picker);
});
