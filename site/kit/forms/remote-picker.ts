/**
 * A picker for long lists that only the server has: it searches there, page by page, and shows chosen items as chips.
 * Their ids are also in a normal form control, so that they count as typing and survive a redraw.
 */
import type { RemoteChoice, RemoteChoices } from '../../records/choice-records.ts';
import { type Api, messageOf, path } from '../answers.ts';
import { loadGuard } from '../load-guard.ts';
import { fill, html, type Markup } from '../markup.ts';
import { awaitChoice, choiceMade } from './field-messages.ts';
import { labelWithNote, nameAndNote } from './form-controls.ts';
import './remote-picker.css';

export interface RemotePicker {
  /** The name of the form field with the chosen ids. */
  name: string;
  /**
   * Becomes the last part of the server path: the route `/options` with the type `artist` asks
   * `/options/artist`.
   */
  type: string;
  label: string;
  /**
   * Empty ids are left out. The ids are kept joined by commas, so an id must not contain one.
   */
  selected?: readonly string[];
  single?: boolean;
  /** Checkboxes with counts and "Clear", or a plain button for each choice. */
  look?: 'boxes' | 'buttons';
  note: string;
  /** The text if nothing matches. */
  empty: string;
  /** For the field with the chosen ids. */
  attributes?: Markup;
}

/**
 * Milliseconds without typing before a search is sent.
 */
const typingPause = 220;
const loading = html`<p class="hint">Loading choices…</p>`;

/**
 * The verb has to be a key of `verbs` in `mountRemotePickers`, or a click does nothing.
 */
const tool = (verb: string, label: string, hidden = false): Markup =>
  html`<button type="button" class="text-button small" data-remote="${verb}" ${hidden && html`hidden`}>${label}</button>`;

/**
 * The hidden input is what the form sends for this item. `pickedChoices` reads the label from the
 * second child, so the order of the elements matters. Until a load has brought the name, the id is
 * shown.
 */
const chip = (name: string, id: string, known?: RemoteChoice): Markup =>
  html`<span class="remote-chip" data-chip="${id}" data-image="${known?.image}">
    <input type="hidden" name="${name}" value="${id}"><span>${known?.label ?? id}</span>
    <button type="button" data-remote="remove" aria-label="Remove ${known?.label ?? 'selection'}">×</button>
  </span>`;

/** The search field and the checkboxes belong to no form: searching is not an edit, and Enter sends nothing. */
const formless = html`form="no-form"`;

/**
 * Draws the picker with its chosen ids, but the search and buttons work only after
 * `mountRemotePickers`. The ids are there twice: joined in the `data-picked` field, from which the
 * picker is redrawn, and in the chips, under the field's name.
 */
export const remotePicker = (picker: RemotePicker): Markup => {
  const { name, type, label, single, look = 'boxes', note, empty, attributes } = picker;
  const ids = picker.selected?.filter(Boolean) ?? [];
  const hasBoxes = look === 'boxes';
  const [named = ''] = nameAndNote(label);
  // "Bands" becomes "Search bands", while a label that begins with "Find " is used as it is.
  const search = named.startsWith('Find ') ? named : `Search ${named.toLowerCase()}`;
  return html`<fieldset class="remote-picker" data-remote-picker="${name}" data-key="${name}" data-type="${type}" data-look="${look}" data-empty="${empty}" ${single && html`data-single`}>
    <legend>${labelWithNote(label)}</legend>
    <input hidden data-picked ${!single && html`data-id-list`} ${attributes} value="${ids.join()}">
    ${hasBoxes && html`<div class="remote-count"><span class="hint" data-remote-count role="status">${ids.length} selected</span>${tool('clear', 'Clear')}</div>`}
    <div class="remote-chips">${ids.map((id) => chip(name, id))}</div>
    <label>${hasBoxes ? search : html`<span class="sr-only">${search}</span>`}<input type="search" ${formless} data-remote-search placeholder="${hasBoxes ? 'Start typing' : search}" autocomplete="off"></label>
    <div class="remote-results">${loading}</div>
    <div class="remote-tools">${hasBoxes && !single && tool('all', 'Select visible results only')}${tool('previous', 'Previous choices', true)}${tool('more', 'More choices', true)}</div>
    <p class="hint">${note}</p>
  </fieldset>`;
};

/**
 * The cast hides a missing element, so use this only for parts that are drawn in both looks. The
 * count is not, and is looked up separately.
 */
const part = <Part extends HTMLElement = HTMLInputElement>(picker: Element, selector: string) =>
  picker.querySelector(selector) as Part;

export const pickersIn = (root: ParentNode): HTMLElement[] => [
  ...root.querySelectorAll<HTMLElement>('[data-remote-picker]'),
];

/**
 * Splitting an empty value gives one empty string; the filter turns that into no ids.
 */
export const pickedIds = (picker: Element): string[] => part(picker, '[data-picked]').value.split(',').filter(Boolean);

/** The chosen items whose names are known. */
export const pickedChoices = (picker: Element): RemoteChoice[] =>
  [...picker.querySelectorAll<HTMLElement>('[data-chip]')].map(
    ({ dataset: { chip: id = '', image = '' }, children }) => ({
      id,
      image,
      label: children[1]?.textContent ?? id,
    }),
  );

/** Chooses exactly these items, as if the person had done it. */
export const setPicked = (picker: Element, ids: readonly string[]): void => {
  // The last id wins in a single picker: "marrow, owl" becomes "owl". Otherwise the order stays
  // and a repeated id counts once.
  const picked = part(picker, '[data-picked]');
  const value = [...new Set(picker.hasAttribute('data-single') ? ids.slice(-1) : ids)].join();
  // Without a change there is no event, so the form does not count as edited and nothing is
  // redrawn.
  if (picked.value === value) return;
  picked.value = value;
  // The event marks the edit and also reaches the listener on the root, which redraws the chips
  // and boxes. Callers need not redraw.
  picked.dispatchEvent(new Event('input', { bubbles: true }));
};

const choiceWords = ({ label, detail, image, canSelect }: RemoteChoice): Markup => {
  const picture = image && html`<img src="${image}" alt="Preview of ${label}" loading="lazy" width="44" height="44">`;
  // Only an explicit `false` forbids a choice; an item without `canSelect` can be chosen.
  const limit = canSelect === false && ' · New reuse not permitted';
  return html`${picture}<span>${label} <small>${detail}${limit}</small></span>`;
};

/**
 * If the server gives no total, the number of items on this page stands in for it.
 */
const results = ({ dataset }: HTMLElement, { items, total = items.length }: RemoteChoices): Markup => {
  const hasBoxes = dataset.look === 'boxes';
  const choices = items.map((choice) =>
    hasBoxes
      ? html`<label class="remote-choice"><input type="checkbox" ${formless} data-remote-box value="${choice.id}">${choiceWords(choice)}</label>`
      : html`<button type="button" class="remote-choice" data-remote="pick" value="${choice.id}">${choiceWords(choice)}</button>`,
  );
  return html`${hasBoxes && html`<p class="hint">${total} matching · ${items.length} visible</p>`}${items.length ? choices : html`<p class="hint">${dataset.empty}</p>`}`;
};

interface Picking {
  api: Api;
  /** The server path, to which the picker's type is added. */
  route: string;
  /** Ends when the page is left. */
  signal: AbortSignal;
  /** Returns `true` if the screen has handled the choice itself. */
  takes?(picker: HTMLElement, choice: RemoteChoice): boolean | undefined;
  /** Runs after the chips were redrawn. */
  changed?(picker: HTMLElement): void;
}

/**
 * Listens on the root instead of on the pickers, so pickers that are drawn later work too. Mount
 * once for each root and call `reload` after a redraw; a second mount would handle each event
 * twice.
 */
export const mountRemotePickers = (root: HTMLElement, { api, route, signal, takes, changed }: Picking) => {
  // What is remembered for one picker. `items` holds the current page, while `known` grows with
  // each answer, so that a chip keeps its name when its item is no longer among the results.
  const fresh = () => ({
    loads: loadGuard(),
    page: 1,
    items: [] as RemoteChoice[],
    known: new Map<string, RemoteChoice>(),
    timer: 0,
  });
  // Keyed by element: a picker that is drawn as a new element starts afresh, and the memory of a
  // removed one can be freed.
  const memories = new WeakMap<Element, ReturnType<typeof fresh>>();
  const memoryOf = (picker: Element) => {
    const memory = memories.get(picker) ?? fresh();
    memories.set(picker, memory);
    return memory;
  };

  // Brings chips, count and checkboxes in line with the ids in `data-picked`. It does not change
  // those ids, so it can run at any time without causing an edit.
  const drawPicked = (picker: HTMLElement): void => {
    const { known } = memoryOf(picker);
    const ids = pickedIds(picker);
    const chips = part(picker, '.remote-chips');
    // Asked before the chips are replaced, as the focused button goes away with them.
    const hadFocus = chips.contains(document.activeElement);
    fill(chips, html`${ids.map((id) => chip(picker.dataset.remotePicker ?? '', id, known.get(id)))}`);
    // After a removal the focus goes to the first remaining chip, or to the search field if none
    // is left, so that keyboard users keep their place.
    if (hadFocus) (chips.querySelector('button') ?? part(picker, '[data-remote-search]')).focus();
    if (memoryOf(picker).items.some(({ id }) => ids.includes(id))) choiceMade(part(picker, '[data-remote-search]'));
    const count = picker.querySelector('[data-remote-count]');
    // The count is a status region. It is written only when it differs, so that screen readers do
    // not announce the same number again.
    if (count && count.textContent !== `${ids.length} selected`) count.textContent = `${ids.length} selected`;
    for (const box of picker.querySelectorAll<HTMLInputElement>('[data-remote-box]')) {
      box.checked = ids.includes(box.value);
      // A ticked box stays usable even if its item may not be newly chosen. Otherwise an existing
      // choice could not be unticked.
      box.disabled = !box.checked && known.get(box.value)?.canSelect === false;
    }
    // Also runs for the first drawing and after each successful load, so it does not mean that the
    // choice was edited.
    changed?.(picker);
  };

  // Fetches one page of results for the current search text and redraws the picker. Failures end
  // up as a message in the results, so callers need not wait for it or catch anything.
  const load = async (picker: HTMLElement, page = 1): Promise<void> => {
    const memory = memoryOf(picker);
    const isNewest = memory.loads.begin();
    // An answer counts only while no newer load or typing has replaced it, the picker is still in
    // the document and the page has not been left.
    const counts = () => isNewest() && picker.isConnected && !signal.aborted;
    const area = part(picker, '.remote-results');
    const search = part(picker, '[data-remote-search]');
    // Keep the height while a page loads, so that the content below does not jump.
    area.style.minHeight = `${area.offsetHeight}px`;
    // The focused result is about to be removed, so the focus moves first.
    if (area.contains(document.activeElement)) search.focus();
    fill(area, loading);
    // The page is stored before the request, so that "Retry choices" asks for the same one. With
    // no items, "Select visible results only" adds nothing while loading.
    Object.assign(memory, { page, items: [] });
    // The chosen ids go along so that the answer can name them even if they do not match the
    // search.
    const asked = path`/${picker.dataset.type ?? ''}?q=${search.value}&page=${page}&selected=${pickedIds(picker).join()}`;
    try {
      const answer = await api<RemoteChoices>(route + asked);
      if (!counts()) return;
      memory.items = answer.items;
      // Has to come before `drawPicked`, which takes the labels from here. If an item is in both
      // lists, the one from the results is kept.
      for (const choice of [...answer.selected, ...answer.items]) memory.known.set(choice.id, choice);
      fill(area, results(picker, answer));
      for (const [verb, hidden] of Object.entries({ previous: page === 1, more: !answer.more })) {
        const button = part(picker, `[data-remote=${verb}]`);
        // A button that becomes hidden loses the focus, for example "Previous choices" on
        // returning to page 1.
        if (hidden && button === document.activeElement) search.focus();
        button.hidden = hidden;
      }
      // Comes after the results are filled in, because the new checkboxes still need their ticks
      // and limits.
      drawPicked(picker);
      // On a phone the results would otherwise open behind the form's bar.
      if (search === document.activeElement) area.scrollIntoView({ block: 'nearest' });
    } catch (failure) {
      // The failure of an outdated search must not cover the results of a newer one.
      if (!counts()) return;
      fill(area, html`<p class="form-error" role="alert">${messageOf(failure)}</p>${tool('retry', 'Retry choices')}`);
    }
    area.style.minHeight = '';
  };

  // Adds one item, from a click or from the screen through the returned `pick`. If `takes` returns
  // true, the chosen ids stay as they are.
  const pick = (picker: HTMLElement, choice: RemoteChoice | undefined): void => {
    choiceMade(part(picker, '[data-remote-search]'));
    if (!choice || takes?.(picker, choice)) return;
    // A choice that comes from the screen may not have been in any answer, and its chip needs the
    // name.
    memoryOf(picker).known.set(choice.id, choice);
    // Goes to the end, because a single picker keeps the last id.
    setPicked(picker, [...pickedIds(picker), choice.id]);
  };
  const pickById = (picker: HTMLElement, id: string) => pick(picker, memoryOf(picker).known.get(id));
  // Without an id the list stays the same, and `setPicked` then does nothing.
  const drop = (picker: HTMLElement, id?: string) =>
    setPicked(
      picker,
      pickedIds(picker).filter((one) => one !== id),
    );

  const verbs: Record<string, (picker: HTMLElement, button: HTMLButtonElement) => unknown> = {
    pick: (picker, { value }) => pickById(picker, value),
    remove: (picker, button) => drop(picker, button.parentElement?.dataset.chip),
    clear: (picker) => setPicked(picker, []),
    all(picker) {
      const offered = memoryOf(picker).items.filter(({ canSelect }) => canSelect !== false);
      // Adds to what is chosen already. With "marrow" chosen and "marrow" and "owl" visible, the
      // result is "marrow, owl", since repeated ids are dropped.
      setPicked(picker, [...pickedIds(picker), ...offered.map(({ id }) => id)]);
    },
    previous: (picker) => load(picker, Math.max(1, memoryOf(picker).page - 1)),
    more: (picker) => load(picker, memoryOf(picker).page + 1),
    retry: (picker) => load(picker, memoryOf(picker).page),
  };

  // Handles events of one type for the elements that match `hook`. `closest` also finds a button
  // when the click landed on the text or picture inside it. The signal removes the listener when
  // the page is left.
  const on = <Target extends HTMLElement = HTMLInputElement>(
    type: string,
    hook: string,
    run: (picker: HTMLElement, target: Target) => unknown,
  ): void =>
    root.addEventListener(
      type,
      (event) => {
        const target = (event.target as Element).closest<Target>(hook);
        const picker = target?.closest<HTMLElement>('[data-remote-picker]');
        if (target && picker) void run(picker, target);
      },
      { signal },
    );

  on<HTMLButtonElement>('click', '[data-remote]', (picker, button) =>
    verbs[button.dataset.remote ?? '']?.(picker, button),
  );
  on('input', '[data-remote-box]', (picker, { checked, value }) =>
    checked ? pickById(picker, value) : drop(picker, value),
  );
  // The changes made by `setPicked` arrive here, so chips and boxes are redrawn in one place.
  on('input', '[data-picked]', drawPicked);
  // Restored typing is put into the `data-picked` field, but the form sends the ids of the chips,
  // so they have to be redrawn from it.
  on('kx-typing-restored', '[data-picked]', drawPicked);
  on('input', '[data-remote-search]', (picker, search) => {
    const memory = memoryOf(picker);
    awaitChoice(search);
    // Drops a running load at once and not after the pause, or its answer could still appear under
    // the new text.
    memory.loads.drop();
    clearTimeout(memory.timer);
    // The signal does not stop a timer, so it is checked when the timer fires. A new search starts
    // at page 1.
    memory.timer = window.setTimeout(() => signal.aborted || load(picker), typingPause);
  });

  /** Shows the chosen items in every picker and loads its first page, also after a redraw. */
  const reload = (): void => {
    // The chips are drawn first, with ids in place of names that are not known yet, and again when
    // the load has brought them.
    for (const picker of pickersIn(root)) {
      drawPicked(picker);
      void load(picker);
    }
  };
  reload();
  return { reload, pick };
};
