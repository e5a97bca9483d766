import { sought } from '../words.ts';

/** The name of a row with a tick that belongs to the list's form, not to a form inside the row. */
const tickedName = (row: HTMLElement): string | undefined => {
  const ticked = [...row.querySelectorAll<HTMLInputElement>('input:checked')].find(({ form }) => !row.contains(form));
  // A label like "Include in batch: Poster" says which row it means after the colon.
  const name = ticked && (ticked.ariaLabel?.replace(/^[^:]*: /, '') ?? row.ariaLabel ?? row.textContent);
  return name?.trim().replace(/\s+/g, ' ');
};

/** Below a list, names the rows that are ticked but hidden: they are sent as well. */
const nameHiddenTicks = (rows: readonly HTMLElement[], list: Element | null): void => {
  const names = rows.flatMap((row) => (row.hidden && tickedName(row)) || []);
  const shown = list?.nextElementSibling?.matches('[data-key=hidden-ticks]') ? list.nextElementSibling : undefined;
  const line = shown ?? document.createElement('p');
  line.className = 'hint';
  line.setAttribute('data-key', 'hidden-ticks');
  line.textContent = `Also selected, but hidden by this search: ${names.join('; ')}`;
  if (!names.length) line.remove();
  else if (!shown) list?.after(line);
};

/**
 * Filters a list on the page by a typed text, without asking the server. Returns whether any row is left. A row is
 * searched by its visible text, unless `wordsOf` returns another. Below the list, hidden rows with a tick are named.
 */
export const narrow = (
  rows: Iterable<HTMLElement>,
  typed = '',
  wordsOf = (row: HTMLElement): string | undefined => row.textContent,
): boolean => {
  const all = [...rows];
  const words = sought(typed.trim());
  let isAny = false;
  for (const row of all) {
    row.hidden = !sought(wordsOf(row) ?? '').includes(words);
    isAny ||= !row.hidden;
  }
  for (const [list, own] of Map.groupBy(all, ({ parentElement }) => parentElement)) nameHiddenTicks(own, list);
  return isAny;
};

/** Folds that a search has opened, with their state before it. */
const openBefore = new WeakMap<HTMLDetailsElement, boolean>();

/** Whether a fold was open before any search. */
const wasOpen = (fold: HTMLDetailsElement): boolean => openBefore.get(fold) ?? fold.open;

/** Opens a fold during a search. Afterwards it gets its earlier state back. */
export const openForSearch = (fold: HTMLDetailsElement, isSearched: boolean): void => {
  const before = wasOpen(fold);
  if (isSearched) openBefore.set(fold, before);
  else openBefore.delete(fold);
  fold.open = isSearched || before;
};

/**
 * Updates a group of a filtered list: hides it if none of its `rows` are left. A fold shows how many rows it still has,
 * and is open during a search.
 */
export const followSearch = (group: HTMLElement, rows: string, isSearched: boolean): void => {
  const left = group.querySelectorAll(`${rows}:not([hidden])`).length;
  group.hidden = !left;
  if (!(group instanceof HTMLDetailsElement)) return;
  openForSearch(group, isSearched);
  const count = group.querySelector('summary > .record-due');
  if (count) count.textContent = String(left);
};
