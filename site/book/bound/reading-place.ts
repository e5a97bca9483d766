/** Moving between the pages of a book: which way a page turns, and where the reader was on it. */
import { built, html } from '../../kit/markup.ts';
import { markReturn } from '../../kit/page/restore-card.ts';
import type { Arrival, State } from '../../kit/room.ts';
import { deviceStore } from '../../kit/sync/device-store.ts';
import { type BookRoute, bookRoute, bookSections, onBookRoute } from '../shared/book-routes.ts';

/**
 * Remembers where a reader was on each page of a book, and decides how the next page moves in.
 * `note` collects facts about the page being left, and `depart` stores the place, works out the
 * turn and clears those facts. `wait` needs the pending turn, so it must come before
 * `takeTransition`, which gives the turn out and forgets it. `place` comes last, on the drawn
 * page, and restores focus and scrolling.
 */
export interface BookTransition {
  hash: string;
  kind: 'open' | 'close' | 'page' | 'page-back';
  pedalEngaged: boolean;
}

interface BookPosition {
  section: string;
  /**
   * The window's scroll position; `pageTop` is that of the sheet inside it, which can scroll on
   * its own.
   */
  top: number;
  pageTop: number;
  /**
   * Sideways positions in document order, matched by index when the reader returns.
   */
  rails: number[];
  sticker?: string | undefined;
  /** Where the sticker was opened from, if the reader left by opening one. */
  source?: 'recent' | 'category';
  spread?: string;
}

/** What the reader did on the page they are leaving, for the next page. */
interface Leaving extends Pick<BookPosition, 'sticker' | 'source' | 'spread'> {
  /** They asked to see the sealed stickers. */
  waiting?: boolean;
}

const positions = deviceStore<BookPosition>('kx-book-position', {
  tab: true,
  // `comeBack` indexes into `rails` without testing it, so a stored value without that array is
  // refused.
  is: (stored): stored is BookPosition => Array.isArray((stored as BookPosition).rails),
});

/**
 * Position in this list gives the direction of a turn, so the order of `bookSections` matters.
 */
const order = ['cover', ...Object.keys(bookSections), 'check-in'];

/**
 * From check-in to contents is `page-back`, because contents stands earlier in `order`. From the
 * cover, only contents opens the book: going directly to check-in gives `page`. Two addresses
 * within one section also give `page`.
 */
const turnBetween = (from: string, to: string): BookTransition['kind'] => {
  if (to === 'cover') return 'close';
  if (from === 'cover' && to === 'contents') return 'open';
  return order.indexOf(to) < order.indexOf(from) ? 'page-back' : 'page';
};

const all = (selector: string): HTMLElement[] => [...document.querySelectorAll<HTMLElement>(selector)];
const one = (selector: string) => document.querySelector<HTMLElement>(selector);
const railsOnPage = () => all('.kx-bound-pages .sticker-rail');

/**
 * A row that is only partly visible counts: with its top at -20 and its bottom at 40 it is still
 * the first.
 */
const firstInWindow = (): string | undefined =>
  all('[data-book-sticker]').find((row) => {
    const { top, bottom } = row.getBoundingClientRect();
    return bottom > 0 && top < innerHeight;
  })?.dataset.bookSticker;

/**
 * Focus may go to a control inside the item, while the item itself is what gets marked.
 * `preventScroll` protects the scroll position that was just restored.
 */
const returnTo = (item: HTMLElement | undefined, control = item): void => {
  control?.focus({ preventScroll: true });
  markReturn(item);
};

const comeBack = ({ pageTop, rails, spread, sticker, source }: BookPosition, toSticker: boolean): void => {
  one('.kx-bound-pages')?.scrollTo({ top: pageTop });
  // Skips zeros, and also rails beyond those that were stored.
  for (const [index, rail] of railsOnPage().entries()) if (rails[index]) rail.scrollLeft = rails[index];
  if (spread) returnTo(all('[data-action="book-spread-open"]').find(({ dataset }) => dataset.id === spread));
  // A sticker is stored even if the reader only scrolled past it. Only `source` shows that they
  // opened one, so without it the scroll positions are enough.
  if (!source || !toSticker) return;
  // Recent stickers carry `data-id` and category rows `data-book-sticker`, so the comparison
  // accepts either.
  const item = all(source === 'recent' ? '.kx-sticker-recent [data-id]' : '[data-book-sticker]').find(
    ({ dataset }) => (dataset.bookSticker ?? dataset.id) === sticker,
  );
  // `nearest` moves nothing if the restored scrolling already shows the item.
  item?.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'instant' });
  returnTo(item, item?.querySelector<HTMLElement>('[data-action="sticker-detail"]') ?? item);
};

export type Reader = ReturnType<typeof createReader>;

export const createReader = (state: State) => {
  let transition: BookTransition | undefined;
  let leaving: Leaving = {};
  // Outlives `leaving`, which `depart` empties before the next page is placed.
  let arriving = { opening: false, waiting: false };

  // Includes who is reading, so two accounts in one tab do not share places: `u1:own` and `u2:own`
  // are different keys.
  const bookMemberKey = ({ owner, username }: BookRoute): string =>
    `${state.session.user?.id ?? 'visitor'}:${owner ? 'own' : username}`;
  const positionKey = (hash: string): string => `${bookMemberKey(bookRoute(hash))}:${hash}`;

  // Reads the scroll positions from the document, so it must run while the old page is still
  // there. `waiting` is split off because it concerns only the next arrival and is not stored.
  const keepPlace = (hash: string): void => {
    const { waiting, ...noted } = leaving;
    positions.set(positionKey(hash), {
      section: bookRoute(hash).section,
      top: scrollY,
      pageTop: one('.kx-bound-pages')?.scrollTop ?? 0,
      rails: railsOnPage().map(({ scrollLeft }) => scrollLeft),
      sticker: noted.sticker ?? firstInWindow(),
      ...noted,
    });
  };

  return {
    note(more: Leaving): void {
      leaving = { ...leaving, ...more };
    },

    depart({ from, to }: { from: string; to: string }): void {
      const [left, next] = [from, to].map((hash) => (onBookRoute(hash) ? bookRoute(hash) : undefined));
      // Keep no place for a page that was left before it was shown.
      if (left && one('.kx-bound-frame')?.dataset.bindingPage === left.section) keepPlace(from);
      // Falsy when either address is outside the book, or when the two belong to different books.
      // Then nothing turns, and the cleanup below runs.
      const kind =
        left && next && bookMemberKey(left) === bookMemberKey(next) && turnBetween(left.section, next.section);
      // Looks for the pressed footswitch on the cover that is still on screen, so this too must
      // happen before the next page is drawn.
      const pedalEngaged = kind === 'open' && one('[data-book-footswitch][data-engaged]') !== null;
      transition = kind ? { hash: to, kind, pedalEngaged } : undefined;
      arriving = { opening: kind === 'open', waiting: leaving.waiting === true };
      leaving = {};
      // A turn within one book keeps the loaded snapshot. Any other departure drops it, so the
      // member's book is read again next time.
      if (kind) return;
      delete state.bookCompletion;
      delete state.ownerBookSnapshot;
    },

    /** Returns the page turn for this address once: later drawings of the same page do not move. */
    takeTransition(hash: string): BookTransition | undefined {
      // A turn meant for another address is left pending.
      const taken = transition?.hash === hash ? transition : undefined;
      if (taken) transition = undefined;
      return taken;
    },

    /** Keeps the book on screen while its next page loads. */
    wait(root: HTMLElement, hash: string): boolean {
      const pages = transition?.hash === hash && root.querySelector('.kx-bound-pages, .kx-bound-closed');
      if (!pages) return false;
      // Removes an earlier note, so repeated waiting does not stack them.
      pages.querySelector('[data-book-loading]')?.remove();
      // Done before the note is added, so that the note itself does not become inert.
      for (const child of pages.children) child.setAttribute('inert', '');
      pages.prepend(built(html`<p role="status" data-book-loading>Opening Sticker Book page…</p>`));
      return true;
    },

    place({ to, top, scroll }: Arrival): void {
      const { opening, waiting } = arriving;
      const seals = waiting ? one('#book-ready h2') : null;
      const heading = seals ?? one('.kx-bound-section-title, .kx-book-category-title') ?? one('.kx-bound-heading h1');
      heading?.focus({ preventScroll: true });
      const saved = positions.get(positionKey(to));
      // A book that has just been opened uses the position given by the arrival, even if an older
      // one is stored. Other pages use the stored one, and without it `scroll()` decides.
      const wanted = opening && !waiting ? top : saved?.top;
      if (wanted === undefined) scroll();
      else scrollTo({ top: wanted, behavior: 'instant' });
      if (saved) comeBack(saved, !waiting);
      // Comes last, so that the restored scrolling cannot move the sealed stickers out of view
      // again.
      seals?.scrollIntoView({ block: 'nearest', behavior: 'instant' });
    },
  };
};
