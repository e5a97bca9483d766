/** The sticker book: its addresses, and everything that can be pressed in it. */
import { decoded, path, withoutNull } from '../kit/answers.ts';
import { deferredForm } from '../kit/deferred.ts';
import type { Action, Listener, OpenRoom, Route } from '../kit/room.ts';
import type { Profile } from '../records/profile-records.ts';
import type { createBookPage } from './bound/book-page.ts';
import type { createCoverPlay } from './bound/cover-play.ts';
import { ownBook } from './bound/own-book.ts';
import { createReader } from './bound/reading-place.ts';
import type { createCategoryScreen } from './collection/category-screen.ts';
import type { createBookCoverEditors } from './customize/book-editor.ts';
import type { createFeatured } from './featured/featured-stickers.ts';
import type { createStickerOpening } from './opening/sticker-opening.ts';
import { bookPath, bookRoute, onBookRoute, ownContentsPath, ownerBook } from './shared/book-routes.ts';
import type { createBookSpreads } from './spreads/community-book-spreads.ts';

/**
 * Adds this room's screens to the shared interface, so that `shell.screen('book')` and its
 * siblings are typed. The types come from type-only imports, which leave no code behind; the
 * screens' modules are loaded by the dynamic imports further down.
 */
declare module '../kit/room.ts' {
  interface Screens {
    book: ReturnType<typeof createBookPage>;
    bookCover: ReturnType<typeof createCoverPlay>;
    bookCategory: ReturnType<typeof createCategoryScreen>;
    featuredStickers: ReturnType<typeof createFeatured>;
    stickerOpening: ReturnType<typeof createStickerOpening>;
    bookEditors: ReturnType<typeof createBookCoverEditors>;
    bookSpreads: ReturnType<typeof createBookSpreads>;
  }
}

/**
 * False when a modifier key is held, the kind of click with which browsers open a link in a new
 * tab or window.
 */
const isPlain = (_: Element, { metaKey, ctrlKey, shiftKey, altKey }: MouseEvent): boolean =>
  !(metaKey || ctrlKey || shiftKey || altKey);

/**
 * Gets the handles of the screens and the reader first, then returns tables of routes, listeners,
 * actions, forms and steps that share them through closures. Handlers with `current()?.` do
 * nothing while that screen has no current instance; the others go through `call` or `ready()`.
 */
export const openRoom: OpenRoom = (shell) => {
  const { api, state, dialog, go } = shell;
  const book = shell.screen('book');
  const opening = shell.screen('stickerOpening');
  const cover = shell.screen('bookCover');
  const category = shell.screen('bookCategory');
  const featured = shell.screen('featuredStickers');
  const editors = shell.screen('bookEditors');
  const spreads = shell.screen('bookSpreads');
  const reader = createReader(state);
  /** The button that opened the inspector. */
  let inspected: HTMLElement | undefined;

  // Shared by the routes `book` and `wallet`, which differ in their path alone. `bookRoute` tells
  // them apart by the hash.
  const page: Omit<Route, 'path'> = {
    when: ({ hash }) => onBookRoute(hash),
    catalogue: 'none',
    screen: 'book',
    draw(visit) {
      const route = bookRoute(visit.hash);
      // The own book comes from `ownBook`, another member's from the API. `route.username` is
      // still written as in the address, so it is decoded before it goes into the path.
      const reading = route.owner
        ? ownBook(shell, { fresh: true })
        : api<Profile>(path`/profiles/${decoded(route.username)}?stickerBook=1&view=book`).then(withoutNull);
      // Keeps an early failure from being reported as an unhandled rejection before the screen
      // listens. `reading` itself still rejects, so `showBoundBook` receives the error.
      reading.catch(() => {});
      // The transition is passed as a function, so it is taken when the screen asks for it and not
      // when drawing begins.
      return book.call('showBoundBook', visit, route, reading, () => reader.takeTransition(visit.hash));
    },
  };

  // Stays in the book that is open: from `#/book/mara/contents`, `turnTo('shows')` goes to
  // `#/book/mara/shows`. A button without a category passes undefined and so leads to the
  // contents.
  const turnTo = (section = 'contents', detail = '') => go(bookPath(bookRoute(location.hash), section, detail));
  const styleInside: Action = ({ dataset }) => editors.call('cover', 'inside', dataset.category, dataset.id);

  const listeners: Listener[] = [
    {
      on: 'click',
      place: 106,
      hook: '[data-community-tab="book"]',
      takes: isPlain,
      stops: true,
      // Inside the own book this tab leads to the contents. From its cover, from another member's
      // book or from outside the book it leads to the own cover.
      run: () =>
        go(ownerBook(location.hash) && bookRoute(location.hash).section !== 'cover' ? ownContentsPath : '#/book'),
    },
    {
      on: 'click',
      hook: '[data-cover-emblem-action]',
      stops: true,
      run: (button) => cover.current()?.pressEmblem(button),
    },
    {
      on: 'click',
      hook: '[data-book-footswitch]',
      takes: isPlain,
      stops: true,
      run: (link) => cover.current()?.pressFootswitch(link),
    },
    { on: 'click', hook: '[data-book-open-waiting]', takes: isPlain, run: () => reader.note({ waiting: true }) },
    {
      on: 'click',
      hook: '.kx-sticker-inspect a[href^="#/"]',
      takes: isPlain,
      // Relies on `inspected`, set by `sticker-detail`, because the link pressed here is in the
      // inspector and not beside the sticker. It records whether that button was among the recent
      // stickers; without a button, the source is `category`.
      run: () =>
        reader.note({
          sticker: inspected?.dataset.id,
          source: inspected?.closest('.kx-sticker-recent') ? 'recent' : 'category',
        }),
    },
    {
      on: 'click',
      hook: '[data-action="page-retry"]',
      // Drops the snapshot on pages of the own book only, so a retry in another member's book
      // leaves it in place.
      run: () => ownerBook(location.hash) && delete state.ownerBookSnapshot,
    },
    { on: 'click', hook: '[data-featured-move]', stops: true, run: (button) => featured.current()?.step(button) },
    { on: 'click', hook: '[data-spread-export]', run: (button) => spreads.call('exportSpread', button) },
    {
      on: 'keydown',
      hook: 'body:has(.kx-bound-settings[open]):not(:has(dialog[open]))',
      // Together with the hook, which requires open settings and no open dialog, this leaves
      // Escape to a dialog while one is open.
      takes: (_, { key }) => key === 'Escape',
      stops: true,
      run(body) {
        body.querySelector('.kx-bound-settings')?.removeAttribute('open');
        // Closing hides the controls inside, one of which may have the focus, so it moves to the
        // summary that stays visible.
        body.querySelector<HTMLElement>('.kx-bound-settings summary')?.focus();
      },
    },
    {
      on: 'input',
      hook: '[data-book-live-search]',
      run: (box) => category.current()?.search(box as HTMLInputElement),
    },
    {
      on: 'change',
      hook: '[data-book-page-picker]',
      run(picker) {
        const { value } = picker as HTMLSelectElement;
        // Other values of the picker are ignored, so a choice cannot lead out of the book.
        if (value.startsWith('#/book/')) go(value);
      },
    },
    {
      on: 'change',
      hook: 'select:is([name=bookView], [name=bookSort], [name=bookFilter])',
      run: (list) => category.current()?.change(list as HTMLSelectElement),
    },
    {
      on: 'change',
      hook: '[data-featured-choice]',
      run: (box) => featured.call('choose', box as HTMLInputElement),
    },
  ];

  return {
    name: 'book',
    screens: {
      // These functions import their module when they are called, so opening the room does not
      // load the screens' code by itself.
      book: async () => (await import('./bound/book-page.ts')).createBookPage(shell),
      bookCover: async () => (await import('./bound/cover-play.ts')).createCoverPlay(shell),
      bookCategory: async () => (await import('./collection/category-screen.ts')).createCategoryScreen(shell),
      featuredStickers: async () => (await import('./featured/featured-stickers.ts')).createFeatured(shell),
      stickerOpening: async () => (await import('./opening/sticker-opening.ts')).createStickerOpening(shell),
      bookEditors: async () => (await import('./customize/book-editor.ts')).createBookCoverEditors(shell),
      bookSpreads: async () => (await import('./spreads/community-book-spreads.ts')).createBookSpreads(shell),
    },
    routes: [
      { path: 'book', ...page },
      { path: 'wallet', ...page },
    ],
    listeners,
    actions: {
      'book-category': ({ dataset }) => turnTo(dataset.category),
      'sticker-prev': (button) => category.current()?.slide(button, -1),
      'sticker-next': (button) => category.current()?.slide(button, 1),
      'book-cover-edit': () => editors.call('cover'),
      'book-inside-edit': styleInside,
      'book-category-cover': styleInside,
      'book-spread-edit': ({ dataset }) => spreads.call('edit', dataset.id),
      'book-spread-open'({ dataset: { id = '' } }) {
        // Noted before the address changes, while the reader is still on the page that the note
        // belongs to. Without an id, `turnTo` gets an empty detail and opens the section's own
        // address.
        reader.note({ spread: id });
        turnTo('spreads', id);
      },
      'sticker-open': (seal) => opening.call('open', seal),
      'sticker-file': () => opening.call('file'),
      'sticker-open-all': () => opening.call('confirmAll'),
      'sticker-confirm-all': (button) => opening.call('openAll', button),
      'sticker-keep-closed': () => dialog.close(),
      'sticker-seal-more': () => opening.call('showMore'),
      'sticker-detail'(button) {
        // Kept for the listener on the inspector's links, which needs to know where the sticker
        // was opened from.
        inspected = button;
        return opening.call('detail', button.dataset.id ?? '');
      },
      'sticker-feature': (button) => opening.call('feature', button),
    },
    forms: [
      deferredForm('#featured-stickers', async () => (await featured.ready()).form),
      deferredForm('[data-book-design-form]', async () => (await editors.ready()).form),
      deferredForm('.kx-spread-editor', async () => (await spreads.ready()).form),
    ],
    steps: [
      // Runs after all steps that may keep the reader on the page.
      { at: 'departing', place: 'last', name: 'book pages', run: reader.depart },
      { at: 'waiting', name: 'page turn', run: ({ root, visit }) => reader.wait(root, visit.hash) },
      {
        at: 'drawn',
        name: 'book pages',
        // Runs in sequence: the featured stickers are mounted before the book reads ahead, and a
        // failed mount ends the step before that. Loading the opening code is not awaited, and its
        // failure is swallowed, so it holds up neither.
        async run({ root }) {
          if (!root.querySelector('.kx-bound-heading')) return;
          // Seals break at the first touch, so their code is loaded in advance.
          if (root.querySelector('#book-ready')) opening.ready().catch(() => {});
          // The check for a current instance prevents a second mount when the page is drawn again.
          if (root.querySelector('.kx-featured-fold') && !featured.current()) await featured.call('mount', root);
          await book.call('readAhead');
        },
      },
      {
        at: 'placing',
        name: 'book pages',
        // Answers whether this room has placed the reader. It gives false for an address outside
        // the book, and also for a book address whose page has no bound heading, such as one that
        // was not drawn as a book.
        run(arrival) {
          if (!onBookRoute(arrival.to) || !arrival.root.querySelector('.kx-bound-heading')) return false;
          reader.place(arrival);
          // Pressed by script on arrival, after the reader has been placed. An open dialog holds
          // it back.
          if (!dialog.open) arrival.root.querySelector<HTMLElement>('.kx-book-check-in button')?.click();
          category.current()?.noteArrival();
          return true;
        },
      },
      { at: 'dialogClosed', name: 'revealed sticker', run: () => opening.current()?.closed() },
    ],
  };
};
