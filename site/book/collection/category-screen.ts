/** A category page with its behaviour. */
import type { ScreenHelpers } from '../../kit/room.ts';
import type { Profile } from '../../records/profile-records.ts';
import type { StickerCategory } from '../../records/sticker-records.ts';
import { mountPickersWith, viewSample } from '../customize/picker-ground.ts';
import { ownerBook } from '../shared/book-routes.ts';
import { createBrowsing } from './browsing.ts';
import { categoryPage } from './category-page.ts';
import { celebrateAttendanceRank } from './rank-panel.ts';
import { createStickerRails } from './sticker-rails.ts';

/**
 * Joins the markup of a category page to its behaviour: the saved choices and search from
 * createBrowsing, and the sliding rails. Both are created once per screen and outlive each redraw,
 * so page can ask browsing for the current settings and mount can then bring the new elements to
 * life.
 */
export const createCategoryScreen = (shell: ScreenHelpers) => {
  const browsing = createBrowsing(shell);
  const rails = createStickerRails();
  return {
    page: (profile: Profile, owner: boolean, category: StickerCategory) =>
      categoryPage(shell.state, profile, { category, owner, ...browsing.of(profile, owner, category) }),
    mount(root: HTMLElement): void {
      const page = root.querySelector<HTMLElement>('.kx-book-category');
      // Other pages of the book may be mounted too; they have nothing to do here.
      if (!page) return;
      browsing.mount(page);
      mountPickersWith(page, (_, view) => viewSample(view));
      rails.mount(page);
      // The panel shows the rank of the book's member, while the id is that of the viewer. They
      // belong together only in the own book.
      if (ownerBook(location.hash)) celebrateAttendanceRank(page, shell.userId());
    },
    stop: rails.stop,
    slide: rails.slide,
    change: browsing.change,
    noteArrival: browsing.noteArrival,
    search(box: HTMLInputElement): void {
      browsing.search(box);
      // Sifting changes which stickers are hidden, so the rails are refreshed after it, not
      // before.
      rails.refresh();
    },
  };
};
