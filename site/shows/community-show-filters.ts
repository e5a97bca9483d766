/**
 * The filters of the shows page: a rail of buttons, each with a popup behind it. A popup is drawn when it
 * opens, from the address as it is then, and changes nothing until it is applied.
 */
import { clearInvalid } from '../kit/field-messages.ts';
import { fill, html, type Markup, nothing } from '../kit/markup.ts';
import { type Discovery, facetName } from './discovery.ts';
import { publicLink } from './event-admission.ts';
import { priceLabel, pricePicker, refreshPrice } from './price-picker.ts';
import { fold, foldName } from './show-discovery.ts';
import {
  accessChoices,
  ageChoices,
  ageLabel,
  boroughMap,
  type FilterOption,
  facetChoices,
  genreChoices,
  savedChoices,
} from './show-filter-choices.ts';
import type { ShowFacet } from './show-filters.ts';
import './community-show-filters.css';

/**
 * One filter of the page. `trigger` uses `title`, `shown` and `isActive` for the button; `popup`
 * uses `title`, `search`, `tools` and `fields` for the form, whose field names must match what
 * `formChanges` reads.
 */
interface ShowFilter {
  title: string;
  /** What the button says about the choice; the filter is in use when there is anything to say. */
  shown(discovery: Discovery): string;
  /**
   * Needed where the words on the button do not tell whether the filter is in use: the scene
   * always has words and the date range never has.
   */
  isActive?(discovery: Discovery): boolean;
  /** The words of the search field over the options. */
  search?: string;
  tools?(discovery: Discovery): Markup;
  fields(discovery: Discovery): Markup;
}

/**
 * Two or more choices give a count, such as "2 selected", and one gives its name. None gives an
 * empty string, which `trigger` takes to mean that the filter is not in use.
 */
const several = (chosen: readonly string[], nameOf: (value: string) => string): string =>
  chosen.length > 1 ? `${chosen.length} selected` : chosen.map(nameOf).join('');

/**
 * Makes a filter whose choices are a list in `filters[key]`. The same key looks up the names and
 * the options, so button and popup speak of the same facet.
 */
const facet = (key: ShowFacet, title: string, search: string): ShowFilter => ({
  title,
  search,
  shown: ({ catalog, filters }) => several(filters[key], (value) => facetName(catalog, key, value)),
  fields: (discovery) => optionList('checkbox', 'value', facetChoices(discovery, key), discovery.filters[key]),
});

const filters: Record<string, ShowFilter> = {
  scene: {
    title: 'Scene',
    shown: ({ scene }) => scene?.name ?? 'All public scenes',
    // The default scene is the empty string, so `all` counts as a filter in use although it
    // narrows nothing.
    isActive: ({ filters }) => filters.scene !== '',
    fields({ filters, scenes, preferred }) {
      const options = [
        { value: '', name: `Default · ${preferred?.name ?? ''}` },
        { value: 'all', name: 'All public scenes' },
        ...scenes.map(({ id, name }) => ({ value: id, name })),
      ];
      // An id in the filters that matches no option ticks the default, so the radio group never
      // opens without a choice.
      const isKnown = options.some(({ value }) => value === filters.scene);
      return optionList('radio', 'value', options, [isKnown ? filters.scene : '']);
    },
  },
  genres: {
    title: 'Genres',
    search: 'Search genres',
    shown: ({ filters }) => several(filters.genres, (name) => name),
    fields(discovery) {
      // Genres are matched by folded name, but `optionList` compares exact values. The ticked list
      // therefore holds the options' own spelling and not the one in the filters.
      const chosen = new Set(discovery.filters.genres.map(foldName));
      const options = genreChoices(discovery);
      const ticked = options.flatMap(({ value }) => (chosen.has(foldName(value)) ? value : []));
      return optionList('checkbox', 'genre', options, ticked);
    },
  },
  venue: facet('venue', 'Venue', 'Search venues'),
  promoter: facet('promoter', 'Promoter', 'Search promoters'),
  neighborhood: {
    ...facet('neighborhood', 'Neighborhood', 'Search boroughs or neighborhoods'),
    // There may be no map, and a map may have no source that can be linked: the first leaves the
    // note out, the second only the link.
    tools(discovery) {
      const map = boroughMap(discovery);
      const source = publicLink(map?.source);
      return map
        ? html`<p class="muted">Ranked by past shows.${source && html` <a href="${source}" target="_blank" rel="noopener noreferrer">Morvane Cultural Boroughs map</a>`}</p>`
        : nothing;
    },
  },
  age: {
    title: 'Ages',
    search: 'Search age options',
    shown: ({ filters }) => filters.age && ageLabel(filters.age),
    fields: (discovery) => optionList('radio', 'value', ageChoices(discovery), [discovery.filters.age]),
  },
  budget: { title: 'Price range', shown: ({ filters }) => priceLabel(filters), fields: pricePicker },
  access: {
    title: 'Accessibility',
    search: 'Search access features',
    tools: () => html`<p class="muted">Matches shows with every selected feature confirmed.</p>`,
    shown: ({ filters: { access } }) => (access.length ? `${access.length} selected` : ''),
    fields: (discovery) => optionList('checkbox', 'access', accessChoices(discovery), discovery.filters.access),
  },
  saved: {
    title: 'Saved',
    search: 'Search saved options',
    // If both flags are set, `savedOnly` wins. The radio choice in `fields` tests them in the same
    // order, so button and popup agree.
    shown: ({ filters }) => (filters.savedOnly ? 'Saved only' : filters.unsavedOnly ? 'Unsaved only' : ''),
    fields(discovery) {
      const { savedOnly, unsavedOnly } = discovery.filters;
      return optionList('radio', 'value', savedChoices(discovery), [
        savedOnly ? 'saved' : unsavedOnly ? 'unsaved' : '',
      ]);
    },
  },
};

/** Stands beside the quick dates, not in the rail. */
const dates: ShowFilter = {
  title: 'Date range',
  shown: () => '',
  // The quick dates share `when`, so the popup counts as in use only for `range`, not merely
  // because dates are filled in.
  isActive: ({ filters }) => filters.when === 'range',
  fields: ({ filters: { from, to } }) =>
    html`<div class="pair"><label>From<input type="date" name="from" value="${from}"></label><label>Through<input type="date" name="to" value="${to}"></label></div>`,
};

/* ---- Drawing ---- */

export const renderShowFilters = (discovery: Discovery): Markup =>
  html`<div class="show-filters" role="group" aria-label="Show filters">${Object.entries(filters).map(([key, filter]) => trigger(key, filter, discovery))}</div>`;

export const dateRangeFilter = (discovery: Discovery): Markup => trigger('dates', dates, discovery);

/**
 * Draws the button and, beside it, an empty dialog that `mountShowFilterPopups` fills on a click.
 * The ids built from `key` tie the two together, and the dialog's label is the heading that
 * `popup` draws.
 */
const trigger = (key: string, { title, shown, isActive }: ShowFilter, discovery: Discovery): Markup => {
  const value = shown(discovery);
  // The `??` looks at the words only when a filter has no `isActive`; an answer of `false` stands.
  // So the default scene shows its name on the button without being marked as active.
  const active = isActive?.(discovery) ?? value !== '';
  return html`<button type="button" class="pill" data-sd-open="${key}" aria-haspopup="dialog" aria-controls="show-filter-${key}"${active && html` data-filter-active`}>${title}${value && html` <span>${value}</span>`}</button><dialog class="show-filter" id="show-filter-${key}" aria-labelledby="show-filter-title-${key}"></dialog>`;
};

/**
 * Builds the form for one opening, with its fields ticked from `discovery`. The key `dates` is not
 * in `filters` and reaches its entry through the fallback; it also has a form id of its own and no
 * Clear button.
 */
const popup = (key: string, discovery: Discovery): Markup => {
  const { title, search, tools, fields } = filters[key] ?? dates;
  return html`<form id="${key === 'dates' ? 'show-discovery-dates' : `show-discovery-filter-${key}`}" data-sd-filter="${key}">
    <header>
      <h2 id="show-filter-title-${key}">${title}</h2>
      ${search && html`<label><span class="sr-only">${search}</span><input type="search" placeholder="${search}" autocomplete="off" data-sd-option-search></label>`}
      ${tools?.(discovery)}
    </header>
    <div class="show-filter-options">${fields(discovery)}</div>
    <footer>
      ${key !== 'dates' && html`<button type="button" class="text-button" data-sd-clear>Clear</button>`}
      <button type="button" class="pill" data-sd-dismiss>Cancel</button>
      <button class="pill primary">Apply</button>
    </footer>
  </form>`;
};

/**
 * `chosen` must hold exact option values. Name and aliases are folded into `data-option-text`, the
 * text `refreshOptions` searches, so an option can be found by a word that is not in its visible
 * name.
 */
const optionList = (
  type: 'checkbox' | 'radio',
  name: string,
  options: readonly FilterOption[],
  chosen: readonly string[],
): Markup =>
  html`<div class="show-filter-grid">${options.map(
    (option) =>
      html`<label class="checkbox-line" data-sd-option data-option-text="${fold([option.name, ...(option.aliases ?? [])].join(' '))}"><input type="${type}" name="${name}" value="${option.value}"${chosen.includes(option.value) && html` checked`}><span>${option.name}</span> ${countOf(option)}</label>`,
  )}</div><p data-sd-no-options hidden>No matching options.</p>`;

/**
 * A count of past shows takes precedence over the current one. A `historicalCount` of 1 is read
 * out as "1 past show", a `count` of 3 as "3 shows". Zero is drawn too; only a missing number
 * leaves the mark out.
 */
const countOf = ({ count, historicalCount }: FilterOption): Markup => {
  const number = historicalCount ?? count;
  if (number === undefined) return nothing;
  const kind = `${historicalCount === undefined ? '' : 'past '}${number === 1 ? 'show' : 'shows'}`;
  return html`<small aria-label="${number} ${kind}">${number}</small>`;
};

/* ---- At work ---- */

/** Binds every button under `root` to its popup; `read` gives the page as it is when one opens. */
export const mountShowFilterPopups = (root: ParentNode, read: () => Discovery): void => {
  for (const button of root.querySelectorAll<HTMLElement>('[data-sd-open]')) {
    const key = button.dataset.sdOpen as string;
    const dialog = root.querySelector<HTMLDialogElement>(`#show-filter-${key}`);
    if (!dialog) continue;
    button.addEventListener('click', () => {
      // The form must be in the dialog before `open` runs, because `open` looks its fields up
      // there. `read` is called at the click, so the ticks follow the filters as they are now.
      fill(dialog, popup(key, read()));
      open(dialog);
    });
    // `close` also fires when the Escape key dismisses the dialog. Emptying it drops unapplied
    // choices, and the listeners that `open` put on the form go with them.
    dialog.addEventListener('close', () => fill(dialog, nothing));
  }
};

/**
 * Wires up a freshly drawn form and shows it. As each opening has a new form, the listeners do not
 * pile up.
 */
const open = (dialog: HTMLDialogElement): void => {
  const form = dialog.querySelector('form') as HTMLFormElement;
  const search = form.querySelector<HTMLInputElement>('[data-sd-option-search]');
  const refresh = () => {
    refreshOptions(form);
    refreshPrice(form);
  };
  // One listener serves every field. Typing in the option search is kept from `refreshPrice`, as
  // it changes no choice.
  form.addEventListener('input', ({ target }) => {
    if (target !== search) refreshPrice(form, target);
    refreshOptions(form);
    // Of two fields that contradict each other either can be mended.
    for (const field of form.querySelectorAll<HTMLInputElement>('[aria-invalid]'))
      if (field.validity.valid) clearInvalid(field);
  });
  // Enter in a form field would submit the form, and so apply the filter in the middle of a
  // search.
  search?.addEventListener('keydown', (event) => {
    if (event.key === 'Enter') event.preventDefault();
  });
  form.querySelector('[data-sd-dismiss]')?.addEventListener('click', () => dialog.close());
  form.querySelector('[data-sd-clear]')?.addEventListener('click', () => {
    for (const field of form.querySelectorAll('input')) {
      // Checkboxes are unticked, while a radio group goes back to the option whose value is empty,
      // its default. Nothing is applied yet: the reader must still press Apply.
      if (field.type === 'checkbox' || field.type === 'radio') field.checked = field.type === 'radio' && !field.value;
      else if (field.type !== 'range') field.value = '';
    }
    // Fields changed by a script fire no `input` event, so the list and the price are brought up
    // to date by hand.
    refresh();
  });
  refresh();
  dialog.showModal();
  // Without a search field the first match in the order of the document gets the focus, whichever
  // selector it fits; a form with no usable input still has its Cancel button.
  const first = search ?? form.querySelector<HTMLElement>('input:enabled, input:checked, [data-sd-dismiss]');
  first?.focus({ preventScroll: true });
};

/** Shows the options that a search finds; what is ticked always stays in sight. */
const refreshOptions = (form: HTMLFormElement): void => {
  // A blank search splits into one empty word, which every text includes, so all options are
  // found.
  const words = fold(form.querySelector<HTMLInputElement>('[data-sd-option-search]')?.value).split(' ');
  const options = [...form.querySelectorAll<HTMLElement>('[data-sd-option]')];
  // Each word must occur somewhere in the text, in any order and also as part of a word: "dock
  // old" finds "old docks".
  const found = options.filter(({ dataset }) => words.every((word) => dataset.optionText?.includes(word)));
  for (const option of options) option.hidden = !found.includes(option) && !option.querySelector(':checked');
  const none = form.querySelector<HTMLElement>('[data-sd-no-options]');
  // The message goes by what was found, not by what is visible, so it can stand below options that
  // remain only because they are ticked.
  if (none) none.hidden = found.length > 0;
};
