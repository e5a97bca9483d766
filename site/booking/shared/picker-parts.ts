/** Shared by the roster picker and the genre checklist. */
import { fieldMounts } from '../../kit/forms/field-mounts.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { sought } from '../../kit/words.ts';
import './booking-picker.css';

/** The form in which genres are compared. */
export const genreKey = (text: string): string => text.normalize('NFKC').trim().toLowerCase();

/** The form in which searches compare names and genres. */
export const searchKey = (text: string): string => sought(genreKey(text));

/** Removes duplicates: of equal genres, the last spelling is kept. */
export const distinctGenres = (names: readonly string[]): string[] => [
  ...new Map(names.filter(genreKey).map((name) => [genreKey(name), name])).values(),
];

/**
 * Marks a control that belongs to no form, so that it is not sent, Enter in it sends nothing, and it never counts as
 * unsaved.
 */
export const formless = html`form=""`;

export const searchBox = (label: string, hook: Markup): Markup =>
  html`<input type="search" ${formless} ${hook} aria-label="${label}" placeholder="${label}" autocomplete="off">`;

export const tickLine = (label: string, value: string, attributes: Value): Markup =>
  html`<label class="checkbox-line"><input type="checkbox" value="${value}" ${attributes}><span>${label}</span></label>`;

export const noMatchLine = (text: string, hook: Markup, hidden = true): Markup =>
  html`<p class="muted small" role="status" ${hook} ${hidden && html`hidden`}>${text}</p>`;

export const all = <Found extends Element = HTMLElement>(within: ParentNode, selector: string): Found[] => [
  ...within.querySelectorAll<Found>(selector),
];

export const typedIn = (within: ParentNode, selector: string): string =>
  within.querySelector<HTMLInputElement>(selector)?.value ?? '';

export const say = (within: ParentNode, selector: string, text: string): void => {
  const line = within.querySelector(selector);
  if (line && line.textContent !== text) line.textContent = text;
};

/** Hides the rows that do not match, and shows the empty line if none is left. */
export const narrow = (rows: HTMLElement[], passes: (row: HTMLElement) => boolean, emptyLine: Element | null): void => {
  const inUse = rows.find((row) => row.querySelector(':focus-visible'));
  for (const row of rows) row.toggleAttribute('hidden', !passes(row));
  // Unticking by keyboard may hide the focused row, so the focus moves to the search field.
  if (inUse?.hidden) inUse.closest('details')?.querySelector<HTMLElement>('[type=search]')?.focus();
  emptyLine?.toggleAttribute(
    'hidden',
    rows.some(({ hidden }) => !hidden),
  );
};

/** Filters a list of genre checkboxes. Ticked ones are always shown. */
export const narrowGenres = (list: Element, query: string, emptyLine: Element | null): void =>
  narrow(
    all(list, '.checkbox-line'),
    (line) => Boolean(line.querySelector(':checked')) || searchKey(line.textContent).includes(searchKey(query)),
    emptyLine,
  );

export const tell = (element: Element, type: 'input' | 'change'): void =>
  void element.dispatchEvent(new Event(type, { bubbles: true }));

/** A handler, with its event types and the selector of an element around the target. */
export type Reaction = readonly [types: string, hook: string, run: (element: HTMLElement) => void];

/** Returns a function that binds the handlers on a root. If several roots receive an event, it is handled once. */
export const binding = (reactions: readonly Reaction[]): ((root: EventTarget, signal?: AbortSignal) => void) => {
  const rows = reactions.map(([types, hook, run]) => ({ types, hook, run, served: new WeakSet<Event>() }));
  return (root, signal) => {
    for (const { types, hook, run, served } of rows) {
      const serve = (event: Event) => {
        const element = event.target instanceof Element && event.target.closest<HTMLElement>(hook);
        if (!element || served.has(event)) return;
        served.add(event);
        run(element);
      };
      // `toggle` events do not bubble, so listen in the capture phase.
      for (const type of types.split(' '))
        root.addEventListener(type, serve, { capture: type === 'toggle', ...(signal && { signal }) });
    }
  };
};

/** Runs `refresh` for all matching elements whenever they are drawn, including redraws. */
export const whenDrawn = (hook: string, refresh: (element: HTMLElement) => void): void => {
  const refreshAll = (root: ParentNode) => {
    const around = root instanceof Element && root.closest<HTMLElement>(hook);
    for (const element of around ? [around] : all(root, hook)) refresh(element);
  };
  fieldMounts.add(refreshAll);
  document.addEventListener('kx-redrawn', ({ target }) => refreshAll(target as Element));
};
