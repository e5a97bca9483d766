/**
 * The genre checklist of a show. Its value is a text such as "Punk, Surf" in a hidden field, which the checkboxes edit.
 */
import { html, type Markup } from '../../kit/markup.ts';
import {
  all,
  binding,
  distinctGenres,
  formless,
  genreKey,
  narrowGenres,
  noMatchLine,
  say,
  searchBox,
  tell,
  tickLine,
  typedIn,
  whenDrawn,
} from './picker-parts.ts';

const hook = '[data-genre-picker]';
const valueField = '[data-guide-field="genres"]';

/**
 * Blank entries are dropped, so “Punk, , Surf” gives Punk and Surf, and an empty text gives no
 * names.
 */
const namesIn = (value: string): string[] =>
  value
    .split(',')
    .map((name) => name.trim())
    .filter(Boolean);

/**
 * Chosen genres join the choices, so one that is missing from the choices still gets a ticked box.
 */
export const genrePicker = (value: string | null | undefined, choices: readonly string[] = []): Markup => {
  const chosen = namesIn(value ?? '');
  const keys = new Set(chosen.map(genreKey));
  return html`<details class="choice-picker booking-picker" data-genre-picker>
    <summary><span>Choose genres</span> <span data-picker-count>${chosen.length} selected</span></summary>
    <div class="choice-body">
      ${searchBox('Search genres', html`data-picker-search`)}
      <div class="choice-options genre-options" role="group" aria-label="Genres">${distinctGenres([
        ...choices,
        ...chosen,
      ]).map((name) => tickLine(name, name, html`${formless} ${keys.has(genreKey(name)) && html`checked`}`))}</div>
      ${noMatchLine('No matching genres.', html`data-picker-empty`)}
    </div>
    <input type="text" hidden name="genres" data-guide-field="genres" value="${value}">
  </details>`;
};

const boxesOf = (picker: Element) => all<HTMLInputElement>(picker, '[type=checkbox]');

const filter = (picker: Element): void =>
  narrowGenres(picker, typedIn(picker, '[data-picker-search]'), picker.querySelector('[data-picker-empty]'));

/** Ticks exactly the genres in a value. */
export const syncGenres = (picker: Element | null | undefined, value: string | null | undefined): void => {
  if (!picker) return;
  const names = namesIn(value ?? '');
  const keys = new Set(names.map(genreKey));
  for (const box of boxesOf(picker)) box.checked = keys.has(genreKey(box.value));
  // Names are counted rather than boxes, so a genre without a checkbox is included.
  say(picker, '[data-picker-count]', `${names.length} selected`);
  filter(picker);
};

const followField = (picker: Element): void => syncGenres(picker, typedIn(picker, valueField));

/** A genre added by a colleague has no checkbox until the next drawing. It is kept. */
const writeField = (box: HTMLElement): void => {
  const picker = box.closest(hook) as Element;
  const field = picker.querySelector(valueField) as HTMLInputElement;
  const boxes = new Map(boxesOf(picker).map((one) => [genreKey(one.value), one]));
  // Only a box that exists and is unticked removes a name; a missing box gives undefined, which
  // passes. With “Punk, Doom”, no box for Doom and Punk just unticked, “Doom” remains.
  const kept = namesIn(field.value).filter((name) => boxes.get(genreKey(name))?.checked !== false);
  const held = new Set(kept.map(genreKey));
  // Ticked genres that are already in the text are skipped, so they keep their place and spelling,
  // and new ones go to the end.
  const added = [...boxes].filter(([key, { checked }]) => checked && !held.has(key)).map(([, { value }]) => value);
  field.value = [...kept, ...added].join(', ');
  // Boxes and count are brought in line before the input event, which must be sent by hand because
  // setting a value in code fires none.
  followField(picker);
  tell(field, 'input');
};

binding([
  ['input', `${hook} [data-picker-search]`, (search) => filter(search.closest(hook) as Element)],
  ['change', `${hook} [type=checkbox]`, writeField],
  ['kx-typing-restored', hook, followField],
])(document);
// A freshly drawn picker takes its ticks from the field, which is the value that counts.
whenDrawn(hook, followField);
