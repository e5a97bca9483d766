/** How a category page is shown: its view, order, filter and search. For the own book, these choices are saved. */
import type { ScreenHelpers } from '../../kit/room.ts';
import { sought } from '../../kit/words.ts';
import type { BookBrowsing, BookDesign } from '../../records/book-design-records.ts';
import type { Profile } from '../../records/profile-records.ts';
import type { StickerCategory } from '../../records/sticker-records.ts';
import { accessOf, saveDesign, shownBook } from '../bound/own-book.ts';
import { bookChoice, views } from '../shared/book-design.ts';
import { bookRoute } from '../shared/book-routes.ts';
import { isCategory } from '../shared/sticker-rules.ts';

const fields: Record<string, keyof BookBrowsing> = { bookView: 'view', bookSort: 'sort', bookFilter: 'filter' };

/** Hides the stickers that do not match, and the groups left without any, and says how many are shown. */
const sift = (root: ParentNode, typed: string): void => {
  const query = sought(typed.trim());
  let shown = 0;
  for (const group of root.querySelectorAll<HTMLElement>('.book-subcategory')) {
    const before = shown;
    for (const row of group.querySelectorAll<HTMLElement>('[data-book-search-text]')) {
      row.hidden = !sought(row.dataset.bookSearchText ?? '').includes(query);
      if (!row.hidden) shown++;
    }
    group.hidden = shown === before;
  }
  const status = root.querySelector('[data-book-search-status]');
  if (status) status.textContent = shown ? `${shown} stickers match.` : 'No stickers match this search.';
};

/** The element that gets the focus for a list: a picker hides its own list. */
const handleOf = (list: HTMLSelectElement): HTMLInputElement | HTMLSelectElement =>
  list.closest('.kx-book-picker')?.querySelector<HTMLInputElement>('[data-crew-query]') ?? list;

export const createBrowsing = (shell: ScreenHelpers) => {
  const { state } = shell;
  const queries = new Map<string, string>();
  const visited = new Map<string, BookDesign['browsing']>();
  /** Saves run one after the other, so that each builds on the last. */
  let saving: Promise<unknown> = Promise.resolve();
  /** The name of the list whose change causes the present redraw. */
  let changed = '';

  const settingsOf = (
    profile: Profile,
    owner: boolean,
    category: StickerCategory,
    patch?: Partial<BookBrowsing>,
  ): BookBrowsing => {
    const saved = (owner ? profile.bookDesign?.browsing : visited.get(profile.id))?.[category];
    const { view, sort = 'newest', filter = 'all' } = { ...saved, ...patch };
    return { view: bookChoice(views, view, 'album', accessOf(state)), sort, filter };
  };

  const saveBookBrowsing = async (patch?: Partial<BookBrowsing>): Promise<void> => {
    const { owner, section: category } = bookRoute(location.hash);
    const profile = await shownBook(shell);
    if (!profile || !isCategory(category)) return;
    const settings = () => settingsOf(profile, owner, category, patch);
    if (!owner) return void visited.set(profile.id, { ...visited.get(profile.id), [category]: settings() });
    const save = () =>
      shell.userId() === profile.id && saveDesign(shell, { action: 'browse', category, ...settings() });
    saving = saving.then(save, save);
    await saving;
  };

  const listNamed = (name: string) => document.querySelector<HTMLSelectElement>(`.kx-book-controls [name="${name}"]`);

  return {
    of: (profile: Profile, owner: boolean, category: StickerCategory) => ({
      settings: settingsOf(profile, owner, category),
      query: queries.get(category) ?? '',
    }),

    mount(root: HTMLElement): void {
      const typed = root.querySelector<HTMLInputElement>('[data-book-live-search]')?.value;
      if (typed) sift(root, typed);
      // The picker gets the focus back without opening its list.
      const list = changed && listNamed(changed);
      if (list) handleOf(list).dataset.restoreFocus = '';
    },

    search(box: HTMLInputElement): void {
      queries.set(bookRoute(location.hash).section, box.value);
      sift(document, box.value);
    },

    async change(list: HTMLSelectElement): Promise<void> {
      const { hash } = location;
      const handle = handleOf(list);
      handle.dataset.restoreFocus = '';
      try {
        const { whileDisabled } = await import('../../kit/forms/disabling.ts');
        await whileDisabled([list, handle], () => saveBookBrowsing({ [fields[list.name] as string]: list.value }));
      } catch (failure) {
        for (const option of list.options) option.selected = option.defaultSelected;
        list.dispatchEvent(new Event('crew-options'));
        throw failure;
      } finally {
        delete handle.dataset.restoreFocus;
      }
      if (location.hash !== hash) return;
      changed = list.name;
      const isDrawn = await shell.render({ again: 'read' });
      changed = '';
      const drawn = listNamed(list.name);
      if (!drawn) return;
      if (isDrawn && location.hash === hash) handleOf(drawn).focus({ preventScroll: true });
      delete handleOf(drawn).dataset.restoreFocus;
    },

    /** Saves which category of the own book was read last. A failure does not matter. */
    noteArrival(): void {
      const { owner, section } = bookRoute(location.hash);
      if (owner && isCategory(section) && state.session.profile?.bookDesign?.browsing.lastCategory !== section)
        saveBookBrowsing().catch(() => {});
    },
  };
};
