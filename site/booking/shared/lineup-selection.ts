/**
 * Adding several bands to a lineup at once: a row for each band that is ticked in the roster picker or created in the
 * dialog, a warning about similar names, and the request that saves them all. The selection is stored in the form's own
 * fields, so a redraw keeps it like other typing.
 */

import { setDisabled } from '../../kit/forms/disabling.ts';
import { ignoreDoublePresses } from '../../kit/forms/double-press.ts';
import { fileData } from '../../kit/forms/files.ts';
import { type Control, isBox } from '../../kit/forms/form-values.ts';
import { fill, html, type Markup, type Value } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import { actions, button, fileLine, sectionHead, submitButton } from '../../kit/parts.ts';
import type { LineupBatch, LineupItem, NewRosterBand, RosterArtist } from '../../records/roster-records.ts';
import { artistPicker } from './booking-picker.ts';
import { bindRosterArtistDialog, openRosterArtistDialog } from './new-band-dialog.ts';
import { all, binding, say, tell, typedIn, whenDrawn } from './picker-parts.ts';
import { bandExistsMessage, rosterNameKey, similarRosterNames } from './roster-names.ts';

export { bindRosterArtistDialog, newRosterArtistDialog, openRosterArtistDialog } from './new-band-dialog.ts';

/**
 * Save is disabled above this number, and refusalOf stops a new band once this many rows exist.
 */
const mostBands = 20;
/**
 * Limits the files of all rows together, and is also passed on as the limit for a single file.
 */
const mostMegabytes = 4;
const noSelection = 'Select artists above to set their booking details.';

/* ---- Markup ---- */

interface BatchOptions {
  /** The bands of the roster that are not on the bill. */
  candidates: readonly RosterArtist[];
  showGenres: readonly string[];
  /** The ids of bands that already play. Their rows start as confirmed. */
  confirmed?: readonly string[];
  /** The bands that already have an offer. */
  taken: readonly { name: string }[];
  /** The fields to fill in for each band. */
  rowFields: Value;
  /** The label of a row's file field, and the file types it accepts. */
  confirmation: { label: string; accept?: string };
}

/**
 * The contents of a form marked `data-lineup-batch` and `data-show-genres`, without its `revision` and its error line.
 * Put `newRosterArtistDialog(genres, { lineup: true })` beside that form.
 */
export const lineupBatchFields = ({
  candidates,
  showGenres,
  confirmed = [],
  taken,
  rowFields,
  confirmation,
}: BatchOptions): Markup =>
  html`${actions(button(html`<span class="plus" aria-hidden="true">+</span> Create a band`, { attributes: html`data-new-roster-artist` }))}
    ${artistPicker(candidates, {
      showGenres,
      searchTools: html`<div data-lineup-search-tools data-taken="${JSON.stringify(taken.map(({ name }) => ({ name })))}">
        <div class="lineup-matches" data-lineup-matches aria-live="polite" hidden></div>
      </div>`,
    })}
    <input type="text" hidden name="newRosterBands" value="">
    <section class="stack">
      ${sectionHead('Selected artist details', { level: 3 })}
      <p class="muted small" role="status" data-lineup-selection-count>${noSelection}</p>
      <div class="lineup-rows" data-selected-roster-rows data-keep="lineup-rows"></div>
    </section>
    <template data-lineup-row-template data-confirmed="${JSON.stringify(confirmed)}"><article class="lineup-row">
      <header>
        <h4 data-selected-roster-name></h4>
        <p class="muted small" data-new-roster-note hidden></p>
      </header>
      ${button('Remove', { small: true, attributes: html`data-remove-roster-artist` })}
      ${rowFields}
      ${fileLine('confirmationFile', confirmation.label, { ...confirmation, attributes: html`data-carried` })}
    </article></template>
    ${actions(submitButton('Save selected artists', { disabled: true }), { attributes: html`data-primary-actions` })}`;

/* ---- What is selected ---- */

interface Band {
  /**
   * For a roster band the value of its checkbox, for a created one “new:” and the key of its name.
   * Detail rows are matched to bands by it.
   */
  id: string;
  name: string;
  /**
   * Present for bands in the picker, as created is for bands from the dialog. A band with neither
   * is one that is already on the lineup.
   */
  box?: HTMLInputElement;
  created?: NewRosterBand;
}

const batch = '[data-lineup-batch]';
const search = '[data-picker-search]';
const formOf = (element: Element): HTMLFormElement => element.closest(batch) as HTMLFormElement;
const rowsOf = (form: Element): HTMLElement[] => all(form, '[data-selected-roster-artist]');
const focusSearch = (form: Element): void => form.querySelector<HTMLElement>(search)?.focus({ preventScroll: true });

/**
 * Lists ticked and unticked bands alike; refreshRows picks out the ticked ones. The name is read
 * from the strong element in the picker's row, so that markup must keep it.
 */
const rosterBands = (form: Element): Band[] =>
  all<HTMLInputElement>(form, '[name=artistIds]').map((box) => ({
    id: box.value,
    name: box.closest('label')?.querySelector('strong')?.textContent ?? '',
    box,
  }));

/**
 * The hidden field is the only store of created bands and is parsed at each call, so a change
 * counts only once keepNewBands has written it. Since the id comes from the name, two bands with
 * the same name key would share one row; refusalOf prevents this.
 */
const newBands = (form: Element): Band[] =>
  (JSON.parse(typedIn(form, '[name=newRosterBands]') || '[]') as NewRosterBand[]).map((created) => ({
    id: `new:${rosterNameKey(created.name)}`,
    name: created.name,
    created,
  }));

const keepNewBands = (form: Element, bands: readonly Pick<Band, 'created'>[]): void => {
  const field = form.querySelector('[name=newRosterBands]') as HTMLInputElement;
  field.value = bands.length ? JSON.stringify(bands.map(({ created }) => created)) : '';
  tell(field, 'input');
};

const knownBands = (form: Element): Omit<Band, 'id'>[] => [
  ...rosterBands(form),
  ...JSON.parse(form.querySelector<HTMLElement>('[data-lineup-search-tools]')?.dataset.taken || '[]'),
  ...newBands(form),
];

const isLocalsOnly = (form: Element): boolean => Boolean(form.querySelector('[data-picker-locals]:checked'));

/* ---- Possible matches ---- */

const showMatches = (form: Element): void => {
  const list = form.querySelector<HTMLElement>('[data-lineup-matches]');
  if (!list) return;
  const matches = similarRosterNames(typedIn(form, search).trim(), knownBands(form));
  list.hidden = !matches.length;
  fill(
    list,
    html`${matches.length > 0 && html`<strong>Possible matches</strong>`} ${matches.map(({ name, box, created }) =>
      box
        ? button(name, { small: true, attributes: html`data-lineup-match="${box.value}"` })
        : html`<span>${name} <small>· ${created ? 'In your selection' : 'Already on this lineup'}</small></span>`,
    )}`,
  );
};

/**
 * The result tells removeRow whether the id belongs to a roster band. The change event is sent by
 * hand so that followTick runs and the detail rows follow the tick.
 */
const setTick = (form: Element, id: string | undefined, checked: boolean): boolean => {
  const { box } = rosterBands(form).find((band) => band.id === id) ?? {};
  if (!box) return false;
  box.checked = checked;
  tell(box, 'change');
  return true;
};

const takeMatch = (match: HTMLElement): void => {
  const form = formOf(match);
  setTick(form, match.dataset.lineupMatch, true);
  // The tick fills the list of matches again, so the pressed button may be gone and the focus
  // needs a new place.
  focusSearch(form);
};

/* ---- The detail rows ---- */

/** By form and band. A band that was unticked by mistake gets its row back, with what was typed in it. */
const removedRows = new WeakMap<Element, Map<string | undefined, HTMLElement>>();

const removeRowOf = (form: Element, row: HTMLElement): void => {
  const removed = removedRows.get(form) ?? new Map();
  removedRows.set(form, removed.set(row.dataset.selectedRosterArtist, row));
  row.remove();
};

const addRow = (form: Element, { id, name, created }: Band): void => {
  // A created band gets a fresh row, because one made again under the same name may have another
  // hometown or genres than the old row shows.
  const removed = created ? undefined : removedRows.get(form)?.get(id);
  if (removed) {
    // The element itself comes back, not a copy, so its text and chosen file are still there.
    form.querySelector('[data-selected-roster-rows]')?.append(removed);
    return;
  }
  const template = form.querySelector('[data-lineup-row-template]') as HTMLTemplateElement;
  const row = document.importNode(template.content.firstElementChild as HTMLElement, true);
  // Confirmed entries are compared with the band's name by rosterNameKey, so differences that the
  // key ignores do not matter.
  const plays = (JSON.parse(template.dataset.confirmed || '[]') as string[]).map(rosterNameKey);
  const status = row.querySelector<HTMLSelectElement>('[name=status]');
  if (status && plays.includes(rosterNameKey(name))) status.value = 'confirmed';
  Object.assign(row.dataset, { selectedRosterArtist: id, key: id });
  say(row, '[data-selected-roster-name]', name);
  row.querySelector('[data-remove-roster-artist]')?.setAttribute('aria-label', `Remove ${name} from selection`);
  if (created) {
    say(row, '[data-new-roster-note]', `New roster artist · ${created.hometown} · ${created.genres.join(', ')}`);
    row.querySelector('[data-new-roster-note]')?.removeAttribute('hidden');
  }
  form.querySelector('[data-selected-roster-rows]')?.append(row);
  // Sent after the row is in the form, because an event on a detached row would not bubble to
  // listeners above it.
  row.dispatchEvent(new Event('kx-fields-drawn', { bubbles: true }));
};

/** Rows that are still needed are not changed, so they keep their text and files. */
const refreshRows = (form: Element): void => {
  const selected = [...rosterBands(form).filter(({ box }) => box?.checked), ...newBands(form)];
  for (const row of rowsOf(form))
    if (!selected.some(({ id }) => id === row.dataset.selectedRosterArtist)) removeRowOf(form, row);
  // Missing rows go to the end, so a band that is selected later stands below the earlier ones,
  // whatever the order of the picker.
  for (const band of selected)
    if (!rowsOf(form).some((row) => row.dataset.selectedRosterArtist === band.id)) addRow(form, band);
  const count = selected.length;
  say(form, '[data-lineup-selection-count]', count ? `${count} of ${mostBands} selected` : noSelection);
  const save = form.querySelector<HTMLButtonElement>('[data-primary-actions] button:not([type=button])');
  // Saving needs 1 to 20 bands. The picker itself lets a 21st be ticked, and the button then stays
  // disabled until one is removed.
  if (save) setDisabled(save, count < 1 || count > mostBands);
  showMatches(form);
};

const removeRow = (remove: HTMLElement): void => {
  const form = formOf(remove);
  const id = remove.closest<HTMLElement>('[data-selected-roster-artist]')?.dataset.selectedRosterArtist;
  // Unticking a roster box refreshes the rows through its change event. A created band has no box,
  // so its entry is taken out of the hidden field and the rows are refreshed here.
  if (!setTick(form, id, false)) {
    keepNewBands(
      form,
      newBands(form).filter((band) => band.id !== id),
    );
    refreshRows(form);
  }
  // A closed picker must be opened before its search box can get the focus.
  const picker = form.querySelector<HTMLDetailsElement>('[data-artist-picker]');
  picker?.querySelector<HTMLElement>(picker.open ? search : 'summary')?.focus();
};

/* ---- A band that is not on the roster yet ---- */

const refusalOf = (form: Element, { name, hometown }: NewRosterBand): string | undefined => {
  // Unticked roster bands count as well, so a band that exists must be ticked in the picker rather
  // than created again.
  if (knownBands(form).some((band) => rosterNameKey(band.name) === rosterNameKey(name))) return bandExistsMessage;
  if (rowsOf(form).length >= mostBands)
    return `Save or remove a selection before adding more than ${mostBands} artists.`;
  if (isLocalsOnly(form) && hometown !== 'MV') return 'Choose Morvane or turn off “select locals only” in the picker.';
  return undefined;
};

const addNewBand = (dialog: HTMLDialogElement, created: NewRosterBand): void => {
  const form = dialog.parentElement?.querySelector(`:scope > ${batch}`) as HTMLFormElement;
  const refusal = refusalOf(form, created);
  // Thrown before anything is stored or closed, so the dialog stays open with what was typed in
  // it.
  if (refusal) throw new Error(refusal);
  keepNewBands(form, [...newBands(form), { created }]);
  dialog.close();
  const box = form.querySelector(search) as HTMLInputElement;
  // Clearing the search with an input event also undoes its filtering and refreshes the possible
  // matches.
  box.value = '';
  tell(box, 'input');
  refreshRows(form);
  // The other selected bands already have rows, so the new one is last.
  rowsOf(form).at(-1)?.querySelector('select')?.focus();
};

const bound = new WeakSet<Element>();

const openDialog = (opener: HTMLElement): void => {
  const form = formOf(opener);
  const dialog = form.parentElement?.querySelector<HTMLDialogElement>(':scope > [data-new-roster-dialog]');
  if (!dialog) return;
  if (!bound.has(dialog)) bindRosterArtistDialog(dialog, (band) => addNewBand(dialog, band));
  bound.add(dialog);
  const genres = JSON.parse(form.dataset.showGenres || '[]');
  openRosterArtistDialog(dialog, { name: typedIn(form, search).trim(), genres });
};

/* ---- The request ---- */

/** Searches that were typed in since the last band was ticked. A name that was only typed would be silently left out. */
const openSearches = new WeakSet<Element>();

const checkSearch = (form: HTMLFormElement): void => {
  const box = form.querySelector(search) as HTMLInputElement;
  const typed = box.value.trim();
  // Text that was left in the box after a tick does not block saving. Typing “Surf”, ticking a
  // band and saving works; typing again after the tick is refused until the search is cleared or
  // another band is ticked.
  if (!typed || !openSearches.has(box)) return;
  unfold(box);
  throw new Error(`“${typed}” is not selected. Choose it from the results, or clear the search.`);
};

const fileOf = (row: Element): File | undefined =>
  row.querySelector<HTMLInputElement>('[name=confirmationFile]')?.files?.[0];

const itemOf = async (row: HTMLElement, bands: readonly Band[]): Promise<LineupItem> => {
  const id = row.dataset.selectedRosterArtist as string;
  const newArtist = bands.find((band) => band.id === id)?.created;
  // Tick boxes give true or false and other fields their value. File fields are left out, as the
  // file is added below as base64.
  const fields = all<Control>(row, ':is(input, select, textarea)[name]:not([type=file])').map((field) => [
    field.name,
    isBox(field) ? field.checked : field.value,
  ]);
  // The band's identity is spread last, so it wins over a field with the same name.
  const item = { ...Object.fromEntries(fields), ...(newArtist ? { newArtist } : { artistId: id }) };
  const file = fileOf(row);
  // A missing file and an empty one are treated alike: the item goes without file data.
  if (!file?.size) return item;
  const base64 = await fileData(file, { megabytes: mostMegabytes }).catch(() => {
    throw new Error(`Could not read ${file.name}.`);
  });
  return { ...item, base64, fileName: file.name };
};

export const lineupBatchInput = async (form: HTMLFormElement): Promise<LineupBatch> => {
  checkSearch(form);
  const rows = rowsOf(form);
  const bands = newBands(form);
  // The total is checked before any file is read. Two files of 2.5 MB are each below 4 MB, but
  // their 5,242,880 bytes exceed the limit of 4,194,304. Exactly that limit passes.
  if (rows.reduce((bytes, row) => bytes + (fileOf(row)?.size ?? 0), 0) > mostMegabytes * 1_048_576)
    throw new Error(`Keep confirmation files to ${mostMegabytes} MB total when adding artists together.`);
  // Revision and locals setting are read before the wait for the files, so they belong to the same
  // moment as the rows.
  const revision = typedIn(form, '[name=revision]');
  const localsOnly = isLocalsOnly(form);
  return { items: await Promise.all(rows.map((row) => itemOf(row, bands))), revision, localsOnly };
};

const followSearch = (box: HTMLElement): void => {
  openSearches.add(box);
  showMatches(formOf(box));
};

const followTick = (tick: HTMLElement): void => {
  const form = formOf(tick);
  // A tick settles the search, so the text left in the box no longer stops checkSearch.
  openSearches.delete(form.querySelector(search) as Element);
  refreshRows(form);
};

const bindBatches = binding([
  ['input', `${batch} ${search}`, followSearch],
  ['change', `${batch} [name=artistIds]`, followTick],
  ['kx-typing-restored', `${batch} :is([name=artistIds], [name=newRosterBands])`, (box) => refreshRows(formOf(box))],
  ['click', `${batch} [data-lineup-match]`, takeMatch],
  ['click', `${batch} [data-remove-roster-artist]`, removeRow],
  ['click', `${batch} [data-new-roster-artist]`, openDialog],
]);

/** Handles every batch form under a root. Call it when a screen is mounted. */
export const bindLineupSelection = (root: HTMLElement, { signal }: { signal?: AbortSignal } = {}): void => {
  // After a removal the next row can move under the pointer, where the second half of a double
  // press would remove it as well.
  ignoreDoublePresses(root, `${batch} [data-remove-roster-artist]`, signal);
  bindBatches(root, signal);
  // Forms that are already under the root get their rows at once, from the ticks and the hidden
  // field.
  for (const form of all(root, batch)) refreshRows(form);
};

whenDrawn(batch, refreshRows);
