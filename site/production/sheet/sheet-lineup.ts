/** The lineup picker of the Show Sheet. The form sends a hidden text area with one band per line. */
import { ignoreDoublePresses } from '../../kit/forms/double-press.ts';
import { mountCrewPickers, searchableSelect, setPickerOptions } from '../../kit/forms/searchable-pickers.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { button, iconButton, statusLine } from '../../kit/parts.ts';

const mostBands = 20;

/**
 * Trims each line and drops blank ones, since flatMap turns an empty array into nothing:
 * "Marrow\n\n Two Amps " gives "Marrow" and "Two Amps".
 */
const namesIn = (lineup: string): string[] => lineup.split('\n').flatMap((line) => line.trim() || []);

const isSame = (one: string) => (other: string) => one.toLowerCase() === other.toLowerCase();

const choices = (bands: readonly string[], chosen: readonly string[]) =>
  bands.filter((band) => !chosen.some(isSame(band))).map((band) => [band, band] as const);

/**
 * The line break before the stored lineup is there because an HTML parser drops one that directly
 * follows the textarea tag.
 */
export const lineupPicker = (lineup: string, bands: readonly string[]): Markup =>
  html`<div class="sheet-lineup" data-sheet-lineup>
    ${searchableSelect('', 'Lineup', choices(bands, namesIn(lineup)), { empty: '', placeholder: 'Search bands' })}
    <ol aria-label="Selected bands" data-lineup-chosen hidden></ol>
    <textarea name="lineup" aria-label="Lineup" hidden>${'\n'}${lineup}</textarea>
    <details data-lineup-unlisted>
      <summary>Add unlisted band</summary>
      <div><label>Band name<input data-lineup-name maxlength="120" autocomplete="off"></label>${button('Add band', { attributes: html`data-lineup-add` })}</div>
    </details>
    ${statusLine('', { attributes: html`data-lineup-status` })}
  </div>`;

/** Its listeners are on its own elements, so they need no clean-up. */
export const mountShowSheetLineup = (form: HTMLFormElement, bands: readonly string[]): void => {
  // There is no picker when the lineup is shown as plain text, for instance to a reader.
  const picker = form.querySelector('[data-sheet-lineup]');
  if (!picker) return;
  const part = <Kind extends HTMLElement = HTMLInputElement>(hook: string) => picker.querySelector(hook) as Kind;
  const select = part<HTMLSelectElement>('select');
  const stored = part<HTMLTextAreaElement>('textarea');
  const search = part('[data-crew-query]');
  const typed = part('[data-lineup-name]');
  const list = part('[data-lineup-chosen]');
  const unlisted = part<HTMLDetailsElement>('[data-lineup-unlisted]');
  const say = (text: string) => part('[data-lineup-status]').replaceChildren(text);
  // The hidden text area is the one record of the lineup. It is read anew each time, so text
  // restored into it counts at once.
  const chosen = () => namesIn(stored.value);
  mountCrewPickers(picker, { showEmptyOption: false });

  const draw = (): void => {
    setPickerOptions(select, choices(bands, chosen()), '', '');
    const remove = (name: string) => iconButton('×', `Remove ${name}`, { small: true });
    fill(list, html`${chosen().map((name) => html`<li><span>${name}</span>${remove(name)}</li>`)}`);
    list.hidden = !list.children.length;
  };

  // The text area is written first because draw reads it. Setting a value by script fires no
  // event, so one is sent by hand for the form's own listeners, such as the check for unsaved
  // edits.
  const store = (names: string[], message: string): void => {
    stored.value = names.join('\n');
    draw();
    say(message);
    stored.dispatchEvent(new Event('input', { bubbles: true }));
  };

  /** Returns whether the name was added. */
  const add = (wanted: string): boolean => {
    // A listed band keeps its listed spelling: "marrow" is added as "Marrow".
    const name = bands.find(isSame(wanted)) ?? wanted;
    const refusal =
      (chosen().some(isSame(name)) && `${name} is already on the lineup.`) ||
      (chosen().length >= mostBands && `Remove a band before adding more than ${mostBands}.`);
    if (refusal) say(refusal);
    else store([...chosen(), name], `${name} added.`);
    return !refusal;
  };

  // A name that was typed but not added makes the form invalid, so it cannot be overlooked on
  // saving.
  const checkTyped = () => typed.setCustomValidity(typed.value.trim() ? 'Select Add band to include this name.' : '');
  const clearTyped = (): void => {
    // The input event runs checkTyped again, which lifts the invalid state.
    if (!typed.value) return;
    typed.value = '';
    typed.dispatchEvent(new Event('input', { bubbles: true }));
  };

  const addTyped = (): void => {
    const name = typed.value.replace(/\s+/g, ' ').trim();
    typed.focus();
    if (!name || !add(name)) return;
    clearTyped();
    unlisted.open = false;
    search.focus();
  };

  const restore = (): void => {
    draw();
    checkTyped();
    if (typed.value) unlisted.open = true;
  };

  // A successful add redraws by itself. After a refusal the select would still show the refused
  // band, so it is drawn again.
  select.addEventListener('change', () => select.value && !add(select.value) && draw());
  typed.addEventListener('input', checkTyped);
  typed.addEventListener('keydown', (event) => {
    // Enter while composing only confirms the composed text. Otherwise its default is stopped,
    // because it would submit the whole form.
    if (event.key !== 'Enter' || event.isComposing) return;
    event.preventDefault();
    addTyped();
  });
  part('[data-lineup-add]').addEventListener('click', addTyped);
  // Closing discards the typed name, or an invalid field would stay hidden and block saving.
  unlisted.addEventListener('toggle', () => unlisted.open || clearTyped());
  // The second click of a double click would remove the next band.
  ignoreDoublePresses(list, 'button');
  list.addEventListener('click', ({ target }) => {
    // The items are in the order of the stored names, so an item's position is also the name's
    // position. A click beside the buttons gives -1.
    const at = [...list.children].findIndex((band) => band.querySelector('button')?.contains(target as Node));
    if (at < 0) return;
    store(chosen().toSpliced(at, 1), `${chosen()[at]} removed.`);
    // The redraw has replaced the pressed button, so focus moves to the band now in that place,
    // else to the last one, else to the search. Removing the third of three focuses the second.
    ((list.children[at] ?? list.lastElementChild)?.querySelector('button') ?? search).focus();
  });
  picker.addEventListener('kx-typing-restored', restore);
  restore();
};
