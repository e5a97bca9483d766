/** The popup of a filter. It is drawn from the address when it opens, and changes nothing until it is applied. */
import { clearInvalid } from '../../kit/forms/field-messages.ts';
import { fill, html, type Markup, nothing } from '../../kit/markup.ts';
import { publicLink } from '../shared/event-admission.ts';
import { fold } from '../shared/fold-text.ts';
import type { Discovery } from './discovery.ts';
import { pricePicker, refreshPrice } from './price-picker.ts';
import {
  accessChoices,
  ageChoices,
  boroughMap,
  type FilterOption,
  facetChoices,
  genreChoices,
  savedChoices,
} from './show-filter-choices.ts';
import { type FilterKey, filterTitles } from './show-filter-labels.ts';
import type { ShowFacet } from './show-filters.ts';
import { foldName } from './show-search.ts';
import '../../look/work/dialog.css';

/**
 * `fields` draws the inputs whose names `filterChanges` reads under the same key, so a name has to
 * change in both places. Without `search` the popup has no search field.
 */
interface Popup {
  /** The label of the search field above the options. */
  search?: string;
  tools?(discovery: Discovery): Markup;
  fields(discovery: Discovery): Markup;
}

/**
 * The three facets share the field name `value`; the key of the popup tells which filter is meant.
 */
const facet = (key: ShowFacet, search: string): Popup => ({
  search,
  fields: (discovery) => optionList('checkbox', 'value', facetChoices(discovery, key), discovery.filters[key]),
});

const popups: Record<FilterKey, Popup> = {
  scene: {
    fields({ filters, scenes, preferred }) {
      const options = [
        { value: '', name: `Default · ${preferred?.name ?? ''}` },
        { value: 'all', name: 'All public scenes' },
        ...scenes.map(({ id, name }) => ({ value: id, name })),
      ];
      // A scene that is not on the list ticks the default, so that the group is not drawn without
      // a choice. Applying the popup then stores the empty value.
      const isKnown = options.some(({ value }) => value === filters.scene);
      return optionList('radio', 'value', options, [isKnown ? filters.scene : '']);
    },
  },
  genres: {
    search: 'Search genres',
    fields(discovery) {
      // The address may spell a genre differently from the option. `optionList` ticks exact values
      // only, so the chosen genres are matched by folded name and passed on in the spelling of the
      // options.
      const chosen = new Set(discovery.filters.genres.map(foldName));
      const options = genreChoices(discovery);
      const ticked = options.flatMap(({ value }) => (chosen.has(foldName(value)) ? value : []));
      return optionList('checkbox', 'genre', options, ticked);
    },
  },
  venue: facet('venue', 'Search venues'),
  promoter: facet('promoter', 'Search promoters'),
  neighborhood: {
    ...facet('neighborhood', 'Search boroughs or neighborhoods'),
    // The ranking is mentioned only while the options come from the map. With another scene chosen
    // there is no map and no note.
    tools(discovery) {
      const map = boroughMap(discovery);
      const source = publicLink(map?.source);
      return map
        ? html`<p class="muted">Ranked by past shows.${source && html` <a href="${source}" target="_blank" rel="noopener noreferrer">Morvane Cultural Boroughs map</a>`}</p>`
        : nothing;
    },
  },
  age: {
    search: 'Search age options',
    fields: (discovery) => optionList('radio', 'value', ageChoices(discovery), [discovery.filters.age]),
  },
  budget: { fields: pricePicker },
  access: {
    search: 'Search access features',
    tools: () => html`<p class="muted">Matches shows with every selected feature confirmed.</p>`,
    fields: (discovery) => optionList('checkbox', 'access', accessChoices(discovery), discovery.filters.access),
  },
  saved: {
    search: 'Search saved options',
    fields(discovery) {
      // Two flags become the value of one radio group, and `filterChanges.saved` turns it back
      // into flags. The empty value stands for all shows.
      const { savedOnly, unsavedOnly } = discovery.filters;
      const chosen = savedOnly ? 'saved' : unsavedOnly ? 'unsaved' : '';
      return optionList('radio', 'value', savedChoices(discovery), [chosen]);
    },
  },
  dates: {
    fields: ({ filters: { from, to } }) =>
      html`<div class="pair"><label>From<input type="date" name="from" value="${from}"></label><label>Through<input type="date" name="to" value="${to}"></label></div>`,
  },
};

/* ---- Drawing ---- */

const popup = (key: FilterKey, discovery: Discovery): Markup => {
  // Every popup has the same frame, and its key goes into `data-sd-filter`. The date popup differs
  // in its id and has no Clear button.
  const { search, tools, fields } = popups[key];
  const hasDates = key === 'dates';
  return html`<button type="button" class="dialog-close" aria-label="Close">×</button><form class="dialog-frame" role="search" id="${hasDates ? 'show-discovery-dates' : `show-discovery-filter-${key}`}" data-sd-filter="${key}">
    <header class="dialog-head">
      <h2 id="show-filter-title-${key}">${filterTitles[key]}</h2>
      ${search && html`<label><span class="sr-only">${search}</span><input type="search" placeholder="${search}" autocomplete="off" data-sd-option-search></label>`}
      ${tools?.(discovery)}
    </header>
    <div class="dialog-content">${fields(discovery)}</div>
    <footer class="dialog-foot actions">
      ${!hasDates && html`<button type="button" class="text-button" data-sd-clear>Clear</button>`}
      <button type="button" class="pill" data-sd-dismiss>Cancel</button>
      <button class="pill primary">Apply</button>
    </footer>
  </form>`;
};

/**
 * An option is idle if its count is 0, unless it has a past count. The folded name and aliases go
 * into `data-option-text`, where `refreshOptions` searches them. That is how an alias is found
 * although it is not shown.
 */
const optionList = (
  type: 'checkbox' | 'radio',
  name: string,
  options: readonly FilterOption[],
  chosen: readonly string[],
): Markup =>
  html`<div class="show-filter-grid">${options.map((option) => {
    const isIdle = option.count === 0 && option.historicalCount === undefined;
    const words = fold([option.name, ...(option.aliases ?? [])].join(' '));
    const tick = chosen.includes(option.value) && html` checked`;
    const box = html`<input type="${type}" name="${name}" value="${option.value}"${tick}>`;
    return html`<label class="checkbox-line" data-sd-option${isIdle && html` data-idle`} data-option-text="${words}">${box}<span>${option.name}</span> ${countOf(option)}</label>`;
  })}</div>
    <p data-sd-no-options hidden>No matching options.</p>`;

const countOf = ({ count, historicalCount }: FilterOption): Markup => {
  // A past count wins even if it is 0. Options with neither number, such as scenes, show none. The
  // label spells out what the bare figure means, as in “1 past show” or “3 shows”.
  const number = historicalCount ?? count;
  if (number === undefined) return nothing;
  const kind = `${historicalCount === undefined ? '' : 'past '}${number === 1 ? 'show' : 'shows'}`;
  return html`<small aria-label="${number} ${kind}">${number}</small>`;
};

/* ---- Behaviour ---- */

export const openFilter = (dialog: HTMLDialogElement, key: FilterKey, discovery: Discovery): void => {
  // The page may have been redrawn while this code was loading.
  if (dialog.open || !dialog.isConnected) return;
  // The form is new at each opening, so the listeners below are added to fresh elements and do not
  // pile up.
  fill(dialog, popup(key, discovery));
  const form = dialog.querySelector('form') as HTMLFormElement;
  const search = form.querySelector<HTMLInputElement>('[data-sd-option-search]');
  // One listener on the form covers all fields, as `input` events bubble. Typing in the search
  // field narrows the options but leaves the price alone.
  form.addEventListener('input', ({ target }) => {
    if (target !== search) refreshPrice(form, target);
    refreshOptions(form);
    // If two fields contradict each other, changing either one clears the error of both.
    for (const field of form.querySelectorAll<HTMLInputElement>('[aria-invalid]'))
      if (field.validity.valid) clearInvalid(field);
  });
  // Enter in a text field submits its form, so without this a search would apply the filter and
  // not just narrow the list.
  search?.addEventListener('keydown', (event) => {
    if (event.key === 'Enter') event.preventDefault();
  });
  // The × stands outside the form, so the buttons are looked up in the dialog. Both close it
  // without submitting.
  for (const button of dialog.querySelectorAll('.dialog-close, [data-sd-dismiss]'))
    button.addEventListener('click', () => dialog.close());
  // Clears the fields only; the filters stay as they are until the form is applied.
  form.querySelector('[data-sd-clear]')?.addEventListener('click', () => {
    for (const field of form.querySelectorAll('input')) {
      // Checkboxes lose their tick, and in a radio group the choice with the empty value is taken,
      // which is the default. Sliders are skipped because an empty value would put them in the
      // middle of their range.
      if (field.type === 'checkbox' || field.type === 'radio') field.checked = field.type === 'radio' && !field.value;
      else if (field.type !== 'range') field.value = '';
    }
    // Changing fields from code sends no `input` event, so both refreshes have to be called here.
    refreshOptions(form);
    refreshPrice(form);
  });
  refreshOptions(form);
  refreshPrice(form);
  dialog.showModal();
  // Emptying the dialog throws away whatever was not applied. `once` is needed because each
  // opening adds this listener to the same dialog.
  dialog.addEventListener('close', () => fill(dialog, nothing), { once: true });
  const first = search ?? form.querySelector<HTMLElement>('input:enabled, input:checked, [data-sd-dismiss]');
  first?.focus({ preventScroll: true });
};

/** Shows the options that match the search. Ticked options are always shown. */
const refreshOptions = (form: HTMLFormElement): void => {
  // An empty text splits into one empty word, which is part of any text, so without a search all
  // options are found.
  const words = fold(form.querySelector<HTMLInputElement>('[data-sd-option-search]')?.value).split(' ');
  const options = [...form.querySelectorAll<HTMLElement>('[data-sd-option]')];
  // Each typed word must occur somewhere in the text, in any order and also as part of a longer
  // word.
  const found = options.filter(({ dataset }) => words.every((word) => dataset.optionText?.includes(word)));
  // A tick hidden by the search would still be sent with the form, so ticked options stay visible.
  for (const option of options) option.hidden = !found.includes(option) && !option.querySelector(':checked');
  const none = form.querySelector<HTMLElement>('[data-sd-no-options]');
  // Only real matches count here. The message can therefore stand below options that are visible
  // just because they are ticked.
  if (none) none.hidden = found.length > 0;
};
