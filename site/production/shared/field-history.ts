/**
 * Who changed which field and when, with a button to restore each earlier value. It is read again whenever it is
 * opened.
 */
import { type Api, messageOf } from '../../kit/answers.ts';
import { whileDisabled } from '../../kit/forms/disabling.ts';
import { fill, html, type Markup } from '../../kit/markup.ts';
import { button, emptyLine } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import type { FieldHistory } from '../../records/production-records.ts';

/**
 * `false` reads "Unchecked" and is not taken for a missing value. `null`, `undefined` and an empty
 * text read "Empty", while the number 0 is shown as 0.
 */
const shown = (field: string, value: unknown): string => {
  if (typeof value === 'boolean') return value ? 'Checked' : 'Unchecked';
  const words = String(value ?? '');
  return (field === 'time' || field === 'end' ? clockText(words) : words) || 'Empty';
};

/**
 * Each button carries the id of its entry and the position of the change within that entry, which
 * `restore` sends back. The changes must therefore be drawn in the order in which they came,
 * without filtering or sorting.
 */
const listOf = ({ entries, canEdit }: FieldHistory): Markup => {
  if (!entries.length) return emptyLine('No recorded changes yet.');
  return html`<ol>${entries.map(
    ({ id, actor, created, changes }) => html`<li>
      <strong>${actor}</strong> <time datetime="${created}">${instantLabel(created, { zone: 'device', as: 'Mar 5, 2027, 7:00:00 PM' })}</time>
      <ul>${changes.map(
        ({ label, field, before, after }, index) => html`<li>
          <strong>${label}</strong>
          <p>${shown(field, before)} → ${shown(field, after)}</p>
          ${canEdit && button('Restore previous value', { small: true, attributes: html`data-restore="${id}" data-index="${index}"` })}
        </li>`,
      )}</ul>
    </li>`,
  )}</ol>`;
};

interface HistoryOptions {
  api: Api;
  /**
   * Aborting it removes both listeners and keeps a late answer from being drawn.
   */
  signal: AbortSignal;
  path: string;
  /**
   * `index` counts from 0 within the changes of the entry `id`.
   */
  save(id: string, index: number): Promise<unknown>;
  /** Runs before a value is restored. If it fails, nothing is restored. */
  before?(): unknown;
  after?(): unknown;
}

export const mountFieldHistory = (
  root: HTMLElement | null | undefined,
  { api, signal, path, save, before, after }: HistoryOptions,
): void => {
  if (!root) return;
  const results = root.querySelector('[data-field-history-results]') as HTMLElement;
  const status = root.querySelector('[data-field-history-status]') as HTMLElement;
  // Set only while a request is running, so that calls to `load` in the meantime share it.
  let loading: Promise<void> | undefined;

  // Does not reject if the request fails: the error is drawn in place of the list. `loading` is
  // cleared before drawing, so the next call reads afresh.
  const load = (): Promise<void> =>
    (loading ??= api<FieldHistory>(path)
      .then(listOf, (failure) => emptyLine(messageOf(failure)))
      .then((list) => {
        loading = undefined;
        if (!signal.aborted) fill(results, list);
      }));

  const restore = async ({ dataset }: HTMLElement): Promise<void> => {
    status.textContent = '';
    try {
      await before?.();
      await save(dataset.restore ?? '', Number(dataset.index));
      await after?.();
    } catch (failure) {
      status.textContent = messageOf(failure);
      return;
    }
    status.textContent = 'Field restored.';
    // A read that began before the save may bring the old list, and `load` would just hand back
    // that running request. It has to end first.
    await loading;
    await load();
    // The pressed button was removed with the old list.
    if (document.activeElement === document.body) root.querySelector('summary')?.focus({ preventScroll: true });
  };

  // The event fires on closing as well, hence the look at `open`. It does not bubble, so it is
  // heard on the fold itself.
  root.addEventListener('toggle', () => root.hasAttribute('open') && load(), { signal });
  root.addEventListener(
    'click',
    ({ target }) => {
      const pressed = (target as Element).closest<HTMLButtonElement>('[data-restore]');
      if (pressed) void whileDisabled([pressed], () => restore(pressed));
    },
    { signal },
  );
};
