/** Suggestions while typing: a box of links under a search field. Only the latest lookup counts. */
import { loadGuard } from '../load-guard.ts';
import { fill, isEmpty, type Markup } from '../markup.ts';
import './suggestions.css';

export interface Suggesting {
  /** What holds the field `q`, its submit button and the box, as a selector. Give it the class `suggesting`. */
  controls: string;
  /** The hidden box inside it. Give it the class `suggestions`. */
  box: string;
  /** What the box shows for a query; nothing leaves it closed. */
  lookUp(query: string): Promise<Markup>;
  /** What it shows when the lookup fails. A button marked `data-retry-suggestions` in it asks again. */
  failure: Markup;
  /** A suggestion was clicked; it leads on unless the default is prevented. */
  followed?(query: string, link: HTMLAnchorElement, event: MouseEvent): void;
}

const shortest = 2;
const pause = 220;

/** Serves whichever such field is on the page from now on. Called once. */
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

  // Some browsers give a pressed link or button no focus: the field would lose it, and the box go before the click.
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
