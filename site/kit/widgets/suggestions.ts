/** Suggestions while people type: a box of links under a search field. Only the answer to the latest text is shown. */
import { loadGuard } from '../load-guard.ts';
import { fill, isEmpty, type Markup } from '../markup.ts';
import './suggestions.css';

export interface Suggesting {
  /** A selector for the element around the field `q`, its submit button and the box. Give it the class `suggesting`. */
  controls: string;
  /** A selector for the hidden box inside that element. Give it the class `suggestions`. */
  box: string;
  /** Returns the contents of the box for a text, or `nothing` to keep the box closed. */
  lookUp(query: string): Promise<Markup>;
  /** The contents of the box when the search failed. A button in it with `data-retry-suggestions` searches again. */
  failure: Markup;
  /** Called when a suggestion is clicked. The browser follows the link unless this prevents the default. */
  followed?(query: string, link: HTMLAnchorElement, event: MouseEvent): void;
}

const shortest = 2;
const pause = 220;

/** Adds suggestions to every such field, also those that are drawn later. Call it once. */
export const bindSuggestions = (suggesting: Suggesting, signal?: AbortSignal): void => {
  const lookups = loadGuard();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isPending = false;

  const partsAround = (target: EventTarget | null) => {
    const controls = target instanceof Element ? target.closest(suggesting.controls) : null;
    const field = controls?.querySelector<HTMLInputElement>('input[name="q"]');
    const box = controls?.querySelector<HTMLElement>(suggesting.box);
    return controls && field && box ? { controls, field, box } : undefined;
  };
  type Parts = NonNullable<ReturnType<typeof partsAround>>;

  const show = ({ field, box }: Parts, shown: boolean): void => {
    box.hidden = !shown;
    field.ariaExpanded = String(shown);
  };

  const dismiss = (parts: Parts): void => {
    lookups.drop();
    clearTimeout(timer);
    isPending = false;
    show(parts, false);
  };

  const ask = (parts: Parts): void => {
    const { field, box } = parts;
    const query = field.value.trim();
    dismiss(parts);
    if (query.length < shortest) return;
    const isLatest = lookups.begin();
    isPending = true;
    timer = setTimeout(async () => {
      const found = await suggesting.lookUp(query).catch(() => suggesting.failure);
      if (!isLatest()) return;
      isPending = false;
      if (!field.isConnected || field.value.trim() !== query) return;
      fill(box, found);
      show(parts, !isEmpty(found));
    }, pause);
  };

  const listen = <On extends keyof DocumentEventMap>(on: On, run: (event: DocumentEventMap[On]) => void) =>
    document.addEventListener(on, run, { capture: true, ...(signal && { signal }) });

  const inside = <On extends keyof DocumentEventMap>(
    on: On,
    run: (parts: Parts, target: Element, event: DocumentEventMap[On]) => void,
  ) =>
    listen(on, (event) => {
      const parts = partsAround(event.target);
      if (parts) run(parts, event.target as Element, event);
    });

  inside('input', ask);

  inside('keydown', (parts, target, event) => {
    const { field, box } = parts;
    if (event.key === 'Escape' && (isPending || !box.hidden)) {
      event.preventDefault();
      dismiss(parts);
      return field.focus();
    }
    const stops = [field, ...box.querySelectorAll('a')];
    const at = stops.indexOf(target as HTMLAnchorElement);
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (box.hidden || !step || at < 0 || at + step < 0) return;
    event.preventDefault();
    stops[at + step]?.focus();
  });

  inside('focusout', (parts, _, { relatedTarget }) => {
    if (!parts.controls.contains(relatedTarget as Node | null)) dismiss(parts);
  });

  // Some browsers do not move the focus to a clicked link or button. The field would lose it, and the box would close
  // before the click arrives.
  inside('mousedown', ({ field }, target, event) => {
    if (document.activeElement === field && target.closest(`button, ${suggesting.box}`)) event.preventDefault();
  });

  inside('click', (parts, target, event) => {
    const link = target.closest('a');
    if (link) suggesting.followed?.(parts.field.value.trim(), link, event);
    if (!target.closest('[data-retry-suggestions]')) return;
    parts.field.focus({ preventScroll: true });
    ask(parts);
  });

  listen('pointerdown', ({ target }) => {
    const parts = partsAround(document.querySelector(suggesting.controls));
    if (parts && !parts.controls.contains(target as Node)) dismiss(parts);
  });

  listen('submit', ({ target }) => {
    const parts = partsAround((target as Element).querySelector(suggesting.box));
    if (parts) dismiss(parts);
  });
};
