/** A choice list with a text field for searching. The real list stays in the form, but hidden. */

import { fill, html, type Markup, nothing } from '../markup.ts';
import { sought } from '../words.ts';
import { type Item, options } from './choices.ts';
import { clearInvalid, describeInvalid, focusTarget } from './field-messages.ts';
import { fieldMounts } from './field-mounts.ts';

interface PickerOptions {
  value?: string | number;
  required?: boolean;
  /** The text of the empty choice; `null` for no such choice. */
  empty?: string | null;
  placeholder?: string;
  attributes?: Markup;
  /** Keeps the choice while a new search is typed. */
  retainSelection?: boolean;
  /** Adds an arrow button that opens the whole list. */
  toggle?: boolean;
}

const withEmpty = (items: readonly Item[], empty: string | null): readonly Item[] =>
  empty === null ? items : [['', empty], ...items];

const searching = html`role="combobox" aria-autocomplete="list" aria-expanded="false" autocomplete="off"`;

export const searchableSelect = (
  name: string,
  label: string,
  items: readonly Item[],
  {
    value = '',
    required = false,
    empty = 'Choose…',
    placeholder = 'Type to search',
    attributes = nothing,
    retainSelection = false,
    toggle = false,
  }: PickerOptions = {},
): Markup =>
  html`<div class="crew-picker" data-crew-picker ${retainSelection && html`data-retain-selection`}>
    <label>${label}<input type="text" data-crew-query ${searching} placeholder="${placeholder}" ${required && html`required`}></label>
    ${toggle && html`<button type="button" class="crew-picker-toggle" data-crew-toggle aria-label="${label} options" aria-expanded="false"></button>`}
    <select name="${name}" aria-label="${label}" ${required && html`aria-required="true"`} hidden ${attributes}>${options(withEmpty(items, empty), value)}</select>
    <button type="button" class="crew-picker-clear" data-crew-clear aria-label="Clear ${label}" hidden>Clear</button>
    <div class="crew-picker-results"><div role="listbox" aria-label="${label}" tabindex="-1" hidden></div><p role="status" hidden></p></div>
  </div>`;

/* ---- Behaviour ---- */

interface PickerMountOptions {
  /** A small picture for each result. For the chosen one, it is also shown before the text. */
  resultArtwork?: (name: string, value: string) => Markup | undefined;
  maxResults?: number;
  showEmptyOption?: boolean;
  noMatches?: string;
  /** The message if a search text was left without choosing a result. */
  unchosen?: string;
}

/** Updates each mounted picker after its list has changed. */
const mounted = new WeakMap<Element, () => void>();

const followLists = ({ target }: Event): void => {
  for (const picker of (target as Element).querySelectorAll('[data-mounted-picker]')) mounted.get(picker)?.();
};

/** Mounts all pickers under `root` that are not mounted yet. */
export const mountCrewPickers = (root: ParentNode, options: PickerMountOptions = {}): void => {
  document.addEventListener('kx-redrawn', followLists);
  for (const picker of root.querySelectorAll<HTMLElement>('[data-crew-picker]:not([data-mounted-picker])')) {
    picker.dataset.mountedPicker = '';
    mounted.set(picker, mountPicker(picker, options));
  }
};

fieldMounts.add(mountCrewPickers);

/** Replaces the choices of a picker's list. If the present one should stay but is not among them, its field says so. */
export const setPickerOptions = (
  select: HTMLSelectElement,
  items: readonly Item[],
  value: string | number = '',
  empty: string | null = 'Choose…',
): void => {
  const query = focusTarget(select) as HTMLInputElement;
  const shown = select.value === String(value) && (select.value ? select.selectedOptions[0]?.text : query.value);
  fill(select, options(withEmpty(items, empty), value));
  select.dispatchEvent(new Event('crew-options'));
  if (shown && !query.value) describeInvalid(select, `“${shown}” was removed when the list changed.`);
};

let pickers = 0;

const isAlwaysOffered = ({ dataset }: HTMLOptionElement): boolean => 'always' in dataset;

const withoutAccents = (text: string): string => sought(text.normalize('NFD').replace(/[\p{M}'‘’]/gu, ''));

const mountPicker = (
  picker: HTMLElement,
  {
    resultArtwork,
    maxResults = 16,
    showEmptyOption = true,
    noMatches = 'No matches.',
    unchosen = 'Choose a result from the list.',
  }: PickerMountOptions,
): (() => void) => {
  const part = <Kind extends HTMLElement>(hook: string) => picker.querySelector<Kind>(hook) as Kind;
  const query = part<HTMLInputElement>('[data-crew-query]');
  const select = part<HTMLSelectElement>('select');
  const clear = part<HTMLButtonElement>('[data-crew-clear]');
  const list = part('[role=listbox]');
  const status = part('[role=listbox] + [role=status]');
  const toggle = picker.querySelector<HTMLButtonElement>('[data-crew-toggle]');
  const keepsChoice = 'retainSelection' in picker.dataset;
  const folded = keepsChoice ? withoutAccents : sought;

  /** Whether a new search is being typed while the old choice is kept. */
  let isSearching = false;
  let isOpen = false;
  let isClearing = false;
  /** The last text that this code put into the text field. If the field has another one, somebody has typed. */
  let shown = '';
  let found: HTMLOptionElement[] = [];
  let highlighted = -1;

  list.id = `${picker.closest('dialog')?.id || 'page'}-crew-picker-${++pickers}`;
  status.id = `${list.id}-status`;
  query.setAttribute('aria-controls', list.id);
  query.setAttribute('aria-describedby', status.id);
  toggle?.setAttribute('aria-controls', list.id);

  const picture = document.createElement('span');
  picture.className = 'kx-picker-selected-art';
  picture.ariaHidden = 'true';
  if (resultArtwork) query.before(picture);

  const emptyChoice = () => [...select.options].find(({ value }) => !value);

  const search = (typed: boolean) => {
    isSearching = typed;
    picker.toggleAttribute('data-picker-searching', typed && Boolean(resultArtwork));
  };

  const chosenLabel = () => (keepsChoice || select.value ? (select.selectedOptions[0]?.label ?? '') : '');

  /** Updates all visible parts from the real list. */
  const sync = () => {
    search(false);
    query.value = shown = chosenLabel();
    query.setCustomValidity('');
    clearInvalid(query);
    query.required = select.ariaRequired === 'true';
    for (const control of [query, clear, toggle]) if (control) control.disabled = select.disabled;
    clear.hidden = !select.value || !emptyChoice();
    const art = resultArtwork?.(select.name, select.value);
    fill(picture, art || nothing);
    picture.hidden = !art;
  };

  /** After a redraw, restores a search text that was left without a choice. */
  const comeBack = () => {
    if (isOpen) find();
    else if (keepsChoice || select.value || !query.value) sync();
    else query.setCustomValidity(unchosen);
  };

  const highlight = (index: number) => {
    list.querySelector('[data-active]')?.removeAttribute('data-active');
    highlighted = index;
    const entry = list.children[index];
    entry?.setAttribute('data-active', '');
    entry?.scrollIntoView({ block: 'nearest' });
    if (entry) query.setAttribute('aria-activedescendant', entry.id);
    else query.removeAttribute('aria-activedescendant');
  };

  const pressedOutside = (event: Event) => {
    if (!picker.contains(event.target as Node)) leave();
  };

  const show = (open: boolean) => {
    isOpen = open;
    list.hidden = !open || !found.length;
    query.setAttribute('aria-expanded', String(!list.hidden));
    if (!open) status.hidden = true;
    highlight(-1);
    if (!toggle) return;
    toggle.setAttribute('aria-expanded', String(open));
    if (open) document.addEventListener('pointerdown', pressedOutside, true);
    else document.removeEventListener('pointerdown', pressedOutside, true);
  };
  const close = () => show(false);
  /** Discards a search text and shows the choice again. */
  const putBack = () => {
    if (keepsChoice) sync();
    close();
  };

  const entry = (option: HTMLOptionElement, index: number) => {
    const art = resultArtwork?.(select.name, option.value);
    const standing = html`aria-selected="${String(option.selected)}" ${option.selected && html`data-current-choice`}`;
    const picture = art && html`<span class="kx-picker-result-art" aria-hidden="true">${art}</span>`;
    return html`<div role="option" id="${list.id}-${index}" data-result="${index}" ${standing}>${picture}<span>${option.label}</span></div>`;
  };

  const find = () => {
    const isFiltered = keepsChoice ? isSearching : !select.value;
    const words = isFiltered ? folded(query.value).trim().replace(/^@/, '').split(/\s+/).filter(Boolean) : [];
    const offersNone =
      showEmptyOption && !query.required && (keepsChoice || (select.options.length > 1 && !words.length));
    const matches = [...select.options].filter((option) => {
      const text = folded(`${option.label} ${option.dataset.search ?? ''}`);
      return (option.value || offersNone) && (isAlwaysOffered(option) || words.every((word) => text.includes(word)));
    });
    const results = matches.filter((option) => !isAlwaysOffered(option));
    found = [...results.slice(0, maxResults), ...matches.filter(isAlwaysOffered)];
    fill(list, html`${found.map(entry)}`);
    status.hidden = found.length > 0 && found.length === matches.length;
    const text = found.length ? 'Type to narrow the results.' : noMatches;
    // Writing the same text again would make screen readers repeat it at every letter.
    if (status.textContent !== text) status.textContent = text;
    show(true);
  };

  const announce = () => {
    for (const type of ['input', 'change']) select.dispatchEvent(new Event(type, { bubbles: true }));
  };

  const choose = (option?: HTMLOptionElement) => {
    if (!option) return;
    option.selected = true;
    sync();
    close();
    announce();
  };

  /** A name that was typed in full counts as chosen. One that is not in the list is reported to the screen. */
  const leave = () => {
    const typed = isSearching ? query.value.trim() : '';
    const named = [...select.options].filter(
      ({ value, label }) => value && [label, ...label.split(' / @')].some((name) => folded(name) === folded(typed)),
    );
    if (named.length === 1) return choose(named[0]);
    const isUnlisted = typed && found.every(isAlwaysOffered);
    putBack();
    if (isUnlisted) select.dispatchEvent(new CustomEvent('kx-unlisted', { bubbles: true, detail: typed }));
  };

  const pressKey = (event: KeyboardEvent) => {
    if (event.isComposing) return;
    if (event.key === 'Escape' && (!list.hidden || (keepsChoice && !status.hidden))) {
      event.preventDefault();
      event.stopPropagation();
      putBack();
      if (keepsChoice) query.select();
    }
    if (event.key === 'Enter') {
      const results = found.filter((option) => !isAlwaysOffered(option));
      const result = found[highlighted] ?? (results.length === 1 ? results[0] : undefined);
      if (!list.hidden && result) choose(result);
      else if (!isSearching) return;
      event.preventDefault();
    }
    if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      event.preventDefault();
      if (list.hidden) find();
      if (!found.length) return;
      const step = event.key === 'ArrowDown' ? 1 : -1;
      const from = highlighted < 0 && step < 0 ? 0 : highlighted;
      highlight((from + step + found.length) % found.length);
    }
  };

  const type = () => {
    // A search text is never a recorded value.
    query.defaultValue = '';
    if (keepsChoice) search(true);
    else {
      if (select.value) {
        select.value = '';
        clear.hidden = true;
        isClearing = true;
        announce();
        isClearing = false;
      }
      query.setCustomValidity(query.value ? unchosen : '');
    }
    find();
  };

  const selectText = () => {
    if (query.value && (keepsChoice || select.value) && !isSearching) query.select();
  };

  query.addEventListener('focus', () => {
    if ('restoreFocus' in query.dataset) return;
    find();
    selectText();
  });
  query.addEventListener('click', () => {
    if (!isOpen) find();
    // The click that set the focus has placed the caret in the text since, so select all again.
    selectText();
  });
  query.addEventListener('input', type);
  query.addEventListener('keydown', pressKey);
  query.addEventListener('blur', (event) => {
    if (toggle && event.relatedTarget === toggle) return;
    if (!keepsChoice && query.value && !select.value) query.setCustomValidity(unchosen);
    leave();
  });

  for (const control of [list, clear]) control.addEventListener('mousedown', (event) => event.preventDefault());
  list.addEventListener('click', (event) => {
    const result = (event.target as Element).closest<HTMLElement>('[data-result]');
    choose(found[Number(result?.dataset.result)]);
  });
  clear.addEventListener('click', () => {
    choose(emptyChoice());
    query.focus();
  });

  toggle?.addEventListener('mousedown', (event) => {
    if (document.activeElement === query) event.preventDefault();
  });
  toggle?.addEventListener('click', () => {
    if (isOpen) putBack();
    else {
      if (keepsChoice) sync();
      find();
    }
  });
  toggle?.addEventListener('keydown', (event) => {
    if (event.key === 'ArrowDown') {
      event.preventDefault();
      query.focus();
    }
    if (event.key === 'Escape' && isOpen) {
      event.preventDefault();
      event.stopPropagation();
      putBack();
    }
  });
  toggle?.addEventListener('blur', (event) => {
    if (event.relatedTarget !== query) leave();
  });

  select.addEventListener('change', () => {
    if (!isClearing) sync();
  });
  select.addEventListener('crew-options', () => {
    sync();
    if (isOpen && document.activeElement === query) find();
    else close();
  });
  picker.addEventListener('kx-typing-restored', ({ target }) => {
    // When typing is restored, the text field comes before the list.
    if (target === select || keepsChoice || !select.value) comeBack();
  });
  comeBack();
  return () => {
    if (isOpen) find();
    // A typed search stays until something is chosen.
    else if (query.value === shown ? chosenLabel() !== shown : select.value) sync();
  };
};
