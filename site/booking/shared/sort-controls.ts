/** The sort order that a booker has chosen for the roster, with its controls. It is kept until the site is reloaded. */
import { options } from '../../kit/forms/choices.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { all, distinctGenres, formless, genreKey, noMatchLine, say, searchBox, tickLine } from './picker-parts.ts';
import { defaultLineupSort, lineupSortFields, type RosterSortKey, type SortField } from './roster-sort.ts';

export type SortScope = 'lineup' | 'directory';

/**
 * The directory has no key for the gap, since its controls do not offer that field.
 */
const defaults: Record<SortScope, readonly RosterSortKey[]> = {
  lineup: defaultLineupSort,
  directory: ['local', 'listeners', 'pull', 'reliability'],
};

/**
 * The chosen orders, shared by all pickers of a scope. The copy is shallow, so its lists are at
 * first those of `defaults`: a change has to replace a list and never alter it in place.
 */
const orders = { ...defaults };

/**
 * Later changes put a new list in place, so ask again instead of keeping the result.
 */
export const orderOf = (scope: SortScope): readonly RosterSortKey[] => orders[scope];

/**
 * Compares the contents, so an order that was changed and then restored by hand counts as the
 * default again.
 */
export const isDefaultOrder = (scope: SortScope): boolean => orders[scope].join() === defaults[scope].join();

export const resetOrder = (scope: SortScope): void => {
  orders[scope] = defaults[scope];
};

/**
 * `chooseSort` keeps at most one key per field, so the first one found is the only one. An unknown
 * field gives `undefined`.
 */
const keyInUse = (scope: SortScope, field?: SortField): RosterSortKey | undefined =>
  field?.choices.find(([key]) => orders[scope].includes(key))?.[0];

const fieldNamed = (id?: string): SortField | undefined => lineupSortFields.find((field) => field.id === id);

/** Changes a field's sort direction, adds the field at the end, or removes it if `choice` is empty. */
export const chooseSort = (scope: SortScope, fieldId: string | undefined, choice: string): void => {
  const field = fieldNamed(fieldId);
  const held = keyInUse(scope, field);
  // Holds one key or none. A choice that the field does not have works like an empty one.
  const chosen = (field?.choices ?? []).flatMap(([key]) => (key === choice ? key : []));
  // A held key is replaced where it stands and so keeps its priority: "pull-low" turns local, pull
  // into local, pull-low. An empty `chosen` removes it.
  orders[scope] = held ? orders[scope].flatMap((key) => (key === held ? chosen : key)) : [...orders[scope], ...chosen];
};

export const moveSort = (scope: SortScope, moved: string | undefined, step: 1 | -1): void => {
  // An unknown key gives -1, so `key` below is `undefined` and nothing moves.
  const at = orders[scope].indexOf(moved as RosterSortKey);
  const key = orders[scope][at];
  const neighbour = orders[scope][at + step];
  // At either end there is no neighbour, and the order stays as it is. `with` returns copies,
  // which leaves the default lists intact. Moving pull up in local, pull first gives local, local
  // and then pull, local.
  if (key && neighbour) orders[scope] = orders[scope].with(at, neighbour).with(at + step, key);
};

/**
 * "pull-low" becomes "Pull · Low to high", while "local" is clear enough as "Local first".
 */
const labels = new Map(
  lineupSortFields.flatMap(({ label, choices }) =>
    choices.map(([key, choice]) => [key, key === 'local' ? choice : `${label} · ${choice}`]),
  ),
);

const priorityList = (order: readonly RosterSortKey[]): Markup => {
  // With no keys, `compareRoster` falls back to the name.
  if (!order.length) return html`<p class="muted small">Sorting by artist name A–Z.</p>`;
  // The button that would move a key past the end is disabled, so a single key has two disabled
  // buttons.
  const mover = (key: RosterSortKey, way: string, sign: string, when: string, atEnd: boolean) =>
    html`<button type="button" class="pill small icon" data-sort-move="${way}" data-sort-key="${key}" aria-label="Move ${labels.get(key)} ${when}" ${atEnd && html`disabled`}>${sign}</button>`;
  return html`<p class="muted small">The first sort wins. The rest break ties in order.</p>
    <ol>${order.map(
      (key, at) =>
        html`<li data-key="${key}"><span>${labels.get(key)}</span>${mover(key, 'up', '↑', 'earlier', at === 0)}${mover(key, 'down', '↓', 'later', at === order.length - 1)}</li>`,
    )}</ol>`;
};

/**
 * No ticked genre means no restriction, hence "All genres" and not "0 selected".
 */
export const genreTotal = (count: number): string => (count ? `${count} selected` : 'All genres');

const genreMenu = (genres: readonly string[], ticked: readonly string[]): Markup => {
  // Equal genres in different spellings count once, and blank ones are dropped, so the total
  // counts distinct genres.
  const keys = new Set(ticked.map(genreKey).filter(Boolean));
  return html`<details class="choice-picker roster-genres" data-key="genres">
    <summary><span>Genres</span> <span data-genre-total>${genreTotal(keys.size)}</span></summary>
    <div class="choice-body">
      ${searchBox('Search genres', html`data-artist-genre-search`)}
      <div class="choice-options genre-options" role="group" aria-label="Genres">${distinctGenres(genres)
        .sort((one, other) => one.localeCompare(other))
        .map((name) =>
          tickLine(
            name,
            genreKey(name),
            html`${formless} data-artist-genre ${keys.has(genreKey(name)) && html`checked`}`,
          ),
        )}</div>
      ${noMatchLine('No matching genres.', html`data-genre-no-matches`)}
    </div>
  </details>`;
};

/**
 * The selects and genre boxes belong to no form, so a picker can stand inside one without being
 * sent. The gap field is offered for a lineup only, and the genre menu is left out if there are no
 * genres.
 */
export const sortControls = (scope: SortScope, genres: readonly string[], ticked: readonly string[] = []): Markup =>
  html`<details class="choice-picker booking-picker roster-sort">
    <summary><span>Sort artists</span> <span data-sort-count>${orders[scope].length} active</span></summary>
    <div class="choice-body">
      <div class="roster-sort-fields">${lineupSortFields
        .filter(({ id }) => scope === 'lineup' || id !== 'gap')
        .map(
          (field) =>
            html`<label>${field.label}<select ${formless} data-roster-sort="${field.id}">${options([['', 'Off'], ...field.choices], keyInUse(scope, field))}</select></label>`,
        )}</div>
      ${genres.length > 0 && genreMenu(genres, ticked)}
      <div data-sort-priority>${priorityList(orders[scope])}</div>
      <button type="button" class="pill small" data-sort-reset>Reset sort</button>
    </div>
  </details>`;

/** Shows the present order in the controls of one picker. */
export const showOrder = (picker: Element, scope: SortScope): void => {
  // Updates the existing controls and redraws only the priority list, so the picker itself stays
  // in place and open.
  say(picker, '[data-sort-count]', `${orders[scope].length} active`);
  // A field without a key in the order gets the empty value, which is its "Off" choice.
  for (const select of all<HTMLSelectElement>(picker, '[data-roster-sort]'))
    select.value = keyInUse(scope, fieldNamed(select.dataset.rosterSort)) ?? '';
  const list = picker.querySelector('[data-sort-priority]');
  if (list) fill(list, priorityList(orders[scope]));
};
