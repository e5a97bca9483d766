/** The "Create a band" dialog. It only checks the input; the caller creates the band. */
import { hometowns } from '../../account/shared/hometowns.ts';
import { options } from '../../kit/forms/choices.ts';
import { awaitChoice, choiceMade } from '../../kit/forms/field-messages.ts';
import { errorLine, type ListedIn, sendForm } from '../../kit/forms/form-sender.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { askBeforeClosing } from '../../kit/forms/unsaved-dialog.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { button, dialogFrame, fieldset, formGrid, submitButton } from '../../kit/parts.ts';
import type { NewRosterBand } from '../../records/roster-records.ts';
import { all, genreKey, narrowGenres, noMatchLine, searchBox, searchKey, tickLine, typedIn } from './picker-parts.ts';
import { bandIncompleteMessage, rosterNameKey } from './roster-names.ts';

/**
 * Value and label pairs for the location select. 'MV' alone gets a longer label, and its value
 * stays the bare code.
 */
const homes = hometowns.map((code) => [code, code === 'MV' ? 'Morvane (MV)' : code] as const);

/** Put it on the page, beside the form or button that opens it. */
export const newRosterArtistDialog = (genres: readonly string[], { lineup = false } = {}): Markup =>
  html`<dialog class="page-dialog new-roster-dialog" data-new-roster-dialog data-keep="new-band" aria-label="Create a band">
    <button type="button" class="dialog-close" data-new-roster-cancel aria-label="Close">×</button>${dialogFrame({
      form: true,
      attributes: html`data-key="new-roster-band"`,
      title: 'Create a band',
      line: lineup
        ? 'The band page is created when you save the lineup.'
        : 'Creates a roster entry and a shared band page in Community.',
      body: [
        formGrid(html`<label>Band name<input name="name" required maxlength="120" autocomplete="off"></label>
          <label>Home location<select name="hometown" required>${options([['', 'Choose location'], ...homes])}</select></label>`),
        fieldset('Genres', [
          searchBox('Search genres', html`data-new-genre-search`),
          html`<div class="choice-options genre-options">${genres.map((name) => tickLine(name, name, html`name="genres"`))}</div>`,
          noMatchLine('No matching genres.', html`data-genre-no-matches`),
        ]),
      ],
      foot: [
        button('Cancel', { attributes: html`data-new-roster-cancel` }),
        submitButton(lineup ? 'Add to lineup draft' : 'Create band'),
      ],
    })}</dialog>`;

/**
 * The cast hides a possible null, so this only works for a dialog that contains a form.
 */
const formOf = (dialog: Element): HTMLFormElement => dialog.querySelector('form') as HTMLFormElement;

/**
 * Typed as an input for convenience. It also finds the location select, where only `focus()` is
 * used.
 */
const fieldOf = (dialog: Element, selector: string) => dialog.querySelector(selector) as HTMLInputElement;

/**
 * Ticked rows stay visible whatever is typed, so this has to run after a change of ticks as well
 * as after typing.
 */
const filterGenres = (dialog: Element): void =>
  narrowGenres(dialog, typedIn(dialog, '[data-new-genre-search]'), dialog.querySelector('[data-genre-no-matches]'));

/**
 * Can be called again and again on the same dialog: it clears what the last opening left before it
 * fills in the given name and genres. Both are set as live values and not as defaults, so a later
 * `reset()` empties them too.
 */
export const openRosterArtistDialog = (
  dialog: HTMLDialogElement,
  { name = '', genres = [] }: { name?: string; genres?: readonly string[] } = {},
): void => {
  // Compared by key, so a given " Rock " ticks the box "rock". A genre without a checkbox is
  // dropped.
  const ticked = new Set(genres.map(genreKey));
  // Must come before the prefilling, which it would otherwise wipe out.
  formOf(dialog).reset();
  fieldOf(dialog, '[name=name]').value = name;
  const search = fieldOf(dialog, '[data-new-genre-search]');
  // The search box belongs to no form, so the reset above does not reach it.
  search.value = '';
  choiceMade(search);
  for (const box of all<HTMLInputElement>(dialog, '[name=genres]')) box.checked = ticked.has(genreKey(box.value));
  // Runs after the ticks and the search text are set, since both decide which rows are shown.
  filterGenres(dialog);
  errorLine(formOf(dialog)).textContent = '';
  dialog.showModal();
  // Nothing closes the dialog while the band is being created.
  askBeforeClosing(
    dialog,
    formOf(dialog),
    'Close and discard this new band?',
    (form) => !form.querySelector('[aria-busy]') && hasTyping(form),
  );
  // `showModal()` moves the focus by itself, so this has to come later. With a name already given,
  // the location is the next field to fill in.
  fieldOf(dialog, name ? '[name=hometown]' : '[name=name]').focus();
};

/**
 * Throws for incomplete input. It is called inside `row.send`, before its result goes to `submit`,
 * so the caller never receives a partial band.
 */
const bandFrom = (data: FormData): NewRosterBand => {
  const name = String(data.get('name')).trim();
  const hometown = String(data.get('hometown'));
  const genres = data.getAll('genres').map(String);
  // The key is empty only for a blank name, so "!!!" passes. The "Choose location" entry has an
  // empty value and is refused; 12 genres pass, 13 do not.
  if (!rosterNameKey(name) || !hometown || !genres.length || genres.length > 12) throw new Error(bandIncompleteMessage);
  return { name, hometown, genres };
};

interface DialogBinding {
  /**
   * Aborting it removes the listeners that are bound here.
   */
  signal?: AbortSignal | undefined;
  /** Shows a failure that arrives after the page was left. */
  toast?(message: string): void;
  listedIn?: ListedIn;
}

/** `submit` closes the dialog if it succeeds; a failure is shown in the dialog. A retry uses the same request id. */
export const bindRosterArtistDialog = (
  dialog: HTMLDialogElement,
  submit: (band: NewRosterBand, requestId: string) => unknown,
  { signal, toast = () => {}, listedIn }: DialogBinding = {},
): void => {
  // Shared by the handlers below: while it is true, Escape, the close buttons and a second submit
  // do nothing.
  let sending = false;
  const on = (type: string, run: (event: Event) => void) => dialog.addEventListener(type, run, signal && { signal });
  const row = {
    staysUnsaved: true,
    onConflict: 'kept' as const,
    listedIn: () => listedIn,
    send: (_: unknown, data: FormData, id: string) => submit(bandFrom(data), id),
  };

  // Input events bubble, so this one listener hears the name, the checkboxes and the search box.
  on('input', ({ target }) => {
    filterGenres(dialog);
    const search = fieldOf(dialog, '[data-new-genre-search]');
    // True if a ticked genre contains the typed text, such as "ro" with "Rock" ticked. An empty
    // search matches any ticked genre.
    const isTicked = all<HTMLInputElement>(dialog, '[name=genres]:checked').some(({ value }) =>
      searchKey(value).includes(searchKey(search.value)),
    );
    if (isTicked || (target as HTMLInputElement).name === 'genres') choiceMade(search);
    else if (target === search) awaitChoice(search);
  });
  // Escape fires `cancel` before the dialog closes, so preventing it keeps the dialog open.
  on('cancel', (event) => sending && event.preventDefault());
  on('click', ({ target }) => !sending && (target as Element).closest('[data-new-roster-cancel]') && dialog.close());
  // Discarded input must not count as unsaved.
  on('close', () => !sending && !dialog.open && formOf(dialog).reset());
  on('submit', async (event) => {
    event.preventDefault();
    // Submit events bubble, so handlers further up the page would otherwise receive this form too.
    event.stopPropagation();
    if (sending) return;
    // Set before the first `await`, so that a second submit already finds it.
    sending = true;
    const isDone = await sendForm(formOf(dialog), row, { toast });
    sending = false;
    // The `close` listener skips its reset while sending, so a successful send is cleared here.
    // After a failure the input stays for a retry.
    if (isDone && !dialog.open) formOf(dialog).reset();
  });
};
