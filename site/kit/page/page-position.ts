/**
 * Keeps the reader's place when a page is redrawn: the scroll position, the visible blocks, open folds and the control
 * in use. They are found again in the new markup by record keys, attributes and order; the snapshot contains no
 * elements of the old page.
 */
import { type Caret, caretIn, placeCaret } from '../forms/caret.ts';
import { controlsByKey, formsByKey } from '../forms/form-values.ts';
import { pathOf } from '../return-links.ts';

/** Finds the same element in a new copy of its root. */
type Finder = (root: Element) => Element | undefined;

export interface PagePosition {
  top: number;
  left: number;
  focus: Finder | undefined;
  /** The fold or row around the control in use. If the control is gone, the focus moves there. */
  record: Finder | undefined;
  /** The number of the heading above the control in use, starting at 1. */
  headings: number | undefined;
  /** The caret in the focused field. */
  caret: Caret | undefined;
  /** The control is a picker with an open list. */
  listOpen: boolean;
  disclosures: Finder[];
  scrollers: { find: Finder; top: number; left: number }[];
  /** Visible blocks, with their distance from the top of the window. */
  anchors: { key: string; offset: number }[];
}

interface Restoring {
  focus?: boolean;
  anchor?: boolean;
  preserveDisclosures?: boolean;
}

export const samePageView = (from: string, to: string): boolean =>
  Boolean(from) && Boolean(to) && pathOf(from) === pathOf(to);

export const capturePagePosition = (root: Element, { anchor = true } = {}): PagePosition => {
  const control = controlInUse(root);
  const seen = control && isInView(control) ? control : undefined;
  const record = seen && recordAround(seen);
  return {
    top: scrollY,
    left: scrollX,
    focus: seen && controlFinder(seen, root),
    record: record && root.contains(record) ? finderOf(record, root, 'disclosure') : undefined,
    headings: control && headingsAbove(control, root),
    caret: caretIn(control),
    listOpen: control?.getAttribute('aria-expanded') === 'true',
    disclosures: [...root.querySelectorAll('details[open]')].flatMap(
      (block) => finderOf(block, root, 'disclosure') ?? [],
    ),
    scrollers: [root, ...root.querySelectorAll(scrollable)]
      .filter((block) => isLaidOut(block) && (block.scrollTop || block.scrollLeft))
      .flatMap((block) => {
        const find = finderOf(block, root, 'scroller');
        return find ? { find, top: block.scrollTop, left: block.scrollLeft } : [];
      }),
    anchors: anchor && scrollY > 0 ? blocksInView(root) : [],
  };
};

export const restorePagePosition = (
  root: Element,
  position: PagePosition | undefined,
  { focus = true, anchor = true, preserveDisclosures = true }: Restoring = {},
): void => {
  if (!position) return;
  if (preserveDisclosures)
    for (const find of position.disclosures) {
      const block = find(root);
      if (!block?.closest('[inert], [hidden]')) block?.setAttribute('open', '');
    }
  for (const { find, top, left } of position.scrollers) {
    const block = find(root);
    if (!block || !isRendered(block)) continue;
    if (top) block.scrollTop = top;
    if (left) block.scrollLeft = left;
  }
  const top = (anchor ? topByAnchors(root, position) : undefined) ?? position.top;
  scrollTo({ top, left: position.left, behavior: 'instant' });
  const found = focus && (position.focus?.(root) ?? headOf(position.record?.(root)));
  // The fold around the control may be closed now. Then the fold gets the focus.
  const control = found && (foldAround(found) ?? found);
  if (!(control instanceof HTMLElement) || !takesFocus(control)) return;
  // A picker opens its list when it gets the focus. Keep the list closed if it was closed.
  control.toggleAttribute('data-restore-focus', !position.listOpen);
  control.focus({ preventScroll: true });
  control.removeAttribute('data-restore-focus');
  // Content added or removed above may have moved the control out of the window or under the header.
  if (!isSeen(control)) control.scrollIntoView({ block: 'nearest', behavior: 'instant' });
  if (position.caret) placeCaret(control, position.caret);
};

const headingsOf = (root: Element) => [...root.querySelectorAll<HTMLElement>('h1, h2, h3, h4')].filter(takesFocus);

/**
 * The number of headings above a control. After a change of page in a list, the focus moves to the list's first
 * heading.
 */
const headingsAbove = (control: Element, root: Element): number => {
  const place = control.closest('.pager')?.previousElementSibling?.querySelector('h2, h3')?.firstChild ?? control;
  return headingsOf(root).filter((heading) => heading.compareDocumentPosition(place) & 4).length || 1;
};

/** If the control in use is gone, moves the focus to the heading above its place, instead of the top of the page. */
export const focusNearby = (root: HTMLElement, headings: number): void => {
  const landing = headingsOf(root).slice(0, headings).pop() ?? root;
  landing.tabIndex = -1;
  focusAndReveal(landing);
};

/** Focuses an element and scrolls it into view, as keyboard users continue from there. */
export const focusAndReveal = (landing: HTMLElement): void => {
  landing.focus({ preventScroll: true });
  if (landing.matches(':focus-visible')) landing.scrollIntoView({ block: 'nearest', behavior: 'instant' });
};

/** Returns a function that moves the focus back to a control, even after a redraw: to its new copy, or to its place. */
export const wayBackTo = (control: HTMLElement, root: HTMLElement): (() => void) => {
  const find = controlFinder(control, root);
  const headings = headingsAbove(control, root);
  const record = recordAround(control);
  return () => {
    const found = control.isConnected ? control : find(root);
    // The menu around the control may have closed since, or may no longer contain it.
    const seen = found ? (foldAround(found) ?? found) : headOf(record);
    if (seen) focusAndReveal(seen as HTMLElement);
    if (document.activeElement === document.body) focusNearby(root, headings);
  };
};

const recordAround = (control: Element) => control.closest<HTMLElement>('details, .record-row');

/** The element that takes the focus for a fold or row. */
const headOf = (record: Element | null | undefined): Element | undefined => {
  const line = record?.querySelector(':scope > summary');
  if (record instanceof HTMLElement && !line) record.tabIndex = -1;
  return line ?? record ?? undefined;
};

/** The summary of the closed fold that hides an element. */
const foldAround = (element: Element) => element.closest('details:not([open])')?.querySelector('summary');

const isRendered = (element: Element): boolean => element.getClientRects().length > 0;

/**
 * Whether the browser has laid out an element. If not, it was not scrolled either, and measuring would force a layout.
 */
const isLaidOut = (element: Element): boolean => element.checkVisibility({ contentVisibilityAuto: true });

const isInView = (element: Element): boolean => {
  const { top, bottom } = element.getBoundingClientRect();
  return bottom > 0 && top < innerHeight;
};

const isSeen = (control: Element): boolean => {
  const { left, top, width, height } = control.getBoundingClientRect();
  const there = document.elementFromPoint(left + width / 2, top + height / 2);
  return control.contains(there) || Boolean(there?.contains(control));
};

const takesFocus = (control: HTMLElement): boolean => {
  const modal = document.querySelector('dialog:modal');
  return (
    control.checkVisibility() &&
    !control.closest('[inert]') &&
    !control.matches(':disabled') &&
    (!modal || modal.contains(control))
  );
};

/* ---- Finding elements again ---- */

const recordNames = [
  ...['id', 'data-view-anchor', 'data-motion-card', 'data-post-id', 'data-show-id', 'data-desk-row', 'data-task-id'],
  ...['data-lead-issue', 'data-photo-file', 'data-book-sticker'],
];
/**
 * Also the rows of lists. They are used for folds and for the scroll position, but not to find controls, as their keys
 * may change.
 */
const rowNames = [...recordNames, 'data-id', 'data-key'];
const anyOf = (names: string[]): string => names.map((name) => `[${name}]`).join();
const keyedBlock = anyOf(recordNames);
const controls =
  'a[href], button, summary, input:not([type="hidden"]), select, textarea, [contenteditable], [tabindex]';
const scrollable = 'div, section, nav, ol, ul, table, pre, article, fieldset, aside, details, dialog, textarea';

const exactly = (name: string, value: string): string => `[${name}="${CSS.escape(value)}"]`;

/** The record key of an element, if no other element of its kind under the root has the same one. */
const recordKey = (element: Element, root: Element, names = recordNames): string | undefined =>
  element === root
    ? undefined
    : names
        .flatMap((name) =>
          element.getAttribute(name) ? element.localName + exactly(name, element.getAttribute(name) as string) : [],
        )
        .find((key) => root.querySelectorAll(key).length === 1);

type Kind = 'control' | 'disclosure' | 'scroller';

const selectorOf = (element: Element, kind: Kind): string => {
  const tag = element.localName;
  if (kind !== 'control') return element.classList[0] ? `${tag}.${CSS.escape(element.classList[0])}` : tag;
  // Attributes for a state or a revision are ignored: it is still the same button.
  const telling = [...element.attributes].filter(
    ({ name, value }) => /^(?:name|href|type|data-(?!revision).*)$/.test(name) && !/^(?:true|false)$/.test(value),
  );
  return tag + telling.map(({ name, value }) => exactly(CSS.escape(name), value)).join('');
};

/**
 * The text that identifies an element: its own, or that of its label. A fold's state and counts are left out, as they
 * may change.
 */
const captionOf = (element: Element): string => {
  const label = element.matches('details')
    ? (element.querySelector(':scope > summary > .record-title') ?? element.querySelector('summary'))
    : (element as HTMLInputElement).labels?.[0];
  return ((label ?? element).textContent || element.ariaLabel || '').trim().replace(/\s+/g, ' ');
};

interface Likeness {
  /** Finds the record around the element, or the root if there is none. */
  scope: string | undefined;
  selector: string;
  caption: string | undefined;
}

const alike = (root: Element, { scope, selector, caption }: Likeness): Element[] =>
  [...((scope ? root.querySelector(scope) : root)?.querySelectorAll(selector) ?? [])].filter(
    (element) => caption === undefined || captionOf(element) === caption,
  );

const byKey =
  (key: string): Finder =>
  (root) =>
    root.querySelector(key) ?? undefined;

const byOrder =
  (likeness: Likeness, ordinal: number, count: number): Finder =>
  (root) => {
    const found = alike(root, likeness);
    return found.length === count ? found[ordinal] : undefined;
  };

const finderOf = (element: Element, root: Element, kind: Kind): Finder | undefined => {
  if (element === root) return (next) => next;
  const key = recordKey(element, root, kind === 'disclosure' ? rowNames : recordNames);
  if (key) return byKey(key);
  const record = element.parentElement?.closest(keyedBlock);
  const likeness: Likeness = {
    scope: record && root.contains(record) ? recordKey(record, root) : undefined,
    selector: selectorOf(element, kind),
    caption: undefined,
  };
  if (kind !== 'scroller' && alike(root, likeness).length > 1) likeness.caption = captionOf(element);
  const found = alike(root, likeness);
  const ordinal = found.indexOf(element);
  if (ordinal < 0 || (kind === 'control' && found.length > 1)) return undefined;
  return byOrder(likeness, ordinal, found.length);
};

const controlFinder = (control: Element, root: Element): Finder => {
  const onPage = finderOf(control, root, 'control');
  const inForm = finderInForm(control, root);
  return (next) => onPage?.(next) ?? inForm?.(next);
};

/**
 * Finds a control by its form: several forms of a page may have fields with the same name or buttons with the same
 * text.
 */
const finderInForm = (control: Element, root: Element): Finder | undefined => {
  const own = [...formsByKey(root)].find(([, form]) => form.contains(control));
  if (!own) return undefined;
  const [name, form] = own;
  const key = [...controlsByKey(form)].find(([, field]) => field === control)?.[0];
  const find = key ? (next: Element) => controlsByKey(next).get(key) : finderOf(control, form, 'control');
  return (next) => {
    const found = formsByKey(next).get(name);
    return found && find?.(found);
  };
};

/* ---- Visible blocks ---- */

const blocksInView = (root: Element): PagePosition['anchors'] => {
  const { left, width } = root.getBoundingClientRect();
  const x = Math.min(Math.max(left + width / 2, 0), innerWidth - 1);
  const anchors = new Map<string, number>();
  for (const height of [0.28, 0.48, 0.7]) {
    for (const element of document.elementsFromPoint(x, innerHeight * height)) {
      const block = element.closest(anyOf(rowNames));
      // A form without a box of its own has no position; the row around it does.
      const isPlace = block && isRendered(block) && !block.closest('dialog, [inert]');
      const key = isPlace && recordKey(block, root, rowNames);
      if (!key || anchors.has(key)) continue;
      anchors.set(key, block.getBoundingClientRect().top);
      break;
    }
  }
  return [...anchors].map(([key, offset]) => ({ key, offset }));
};

/** The scroll position at which a block is where it was before; `undefined` if all of them have moved far away. */
const topByAnchors = (root: Element, { anchors, top }: PagePosition): number | undefined => {
  for (const { key, offset } of anchors) {
    const block = root.querySelector(key);
    if (!block || !isRendered(block)) continue;
    const candidate = scrollY + block.getBoundingClientRect().top - offset;
    if (Math.abs(candidate - top) <= innerHeight) return candidate;
  }
  return undefined;
};

/* ---- The control in use ---- */

const lastUsed = new WeakMap<Element, { control: Element | null; at: number }>();

/** A pressed button loses the focus when it is disabled. For this many milliseconds it still counts as in use. */
const memory = 15_000;

export const controlInUse = (root: Element): Element | undefined => {
  const focused = document.activeElement;
  const used = lastUsed.get(root);
  const control =
    focused && focused !== document.body
      ? focused
      : used && performance.now() - used.at < memory
        ? used.control
        : undefined;
  return control && root.contains(control) && control.matches(controls) ? control : undefined;
};

/** Records which control under `root` was used last. Call it once. */
export const trackPageControls = (root: Element): void => {
  const note = (event: Event) => {
    const target = event.target instanceof Element ? event.target.closest(controls) : null;
    const control = event instanceof SubmitEvent ? (event.submitter ?? target) : target;
    lastUsed.set(root, { control, at: performance.now() });
  };
  for (const type of ['click', 'submit', 'change', 'focusin']) root.addEventListener(type, note, true);
};

/** Redraws something under `root` and keeps the reader's place. */
export const updateInPlace = (root: Element, update: () => void): void => {
  const position = capturePagePosition(root);
  update();
  restorePagePosition(root, position);
};
