/** Chooses the page of a book, and brings it to life once it stands. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { Profile } from '../../records/profile-records.ts';
import { createBrowsing } from '../collection/browsing.ts';
import { categoryPage } from '../collection/category-page.ts';
import { contentsPage } from '../collection/contents-page.ts';
import { celebrateAttendanceRank } from '../collection/rank-panel.ts';
import { createStickerRails } from '../collection/sticker-rails.ts';
import { mountBookPickers } from '../customize/community-book-pickers.ts';
import { createFeatured } from '../featured/featured-stickers.ts';
import { loadBookLooks } from '../looks/book-sheets.ts';
import { type BookRoute, ownerBook } from '../shared/book-routes.ts';
import { isCategory } from '../shared/sticker-rules.ts';
import { spreadsPage } from '../spreads/spread-pages.ts';
import { boundBook, isPrivateBook } from './bound-book.ts';
import { createCoverPlay } from './cover-play.ts';
import type { BookTransition } from './reading-place.ts';

const sectionTitle = (title: string): Markup => html`<h2 class="kx-bound-section-title" tabindex="-1">${title}</h2>`;

const checkInPage = html`<section class="kx-book-check-in">
  ${sectionTitle('Check-in code')}
  <p>Show your QR code or backup number to door staff.</p>
  <button type="button" class="pill primary" data-action="member-code">Show my code</button>
</section>`;

export const createBookPage = (shell: ScreenHelpers) => {
  const { state } = shell;
  const cover = createCoverPlay(shell);
  const browsing = createBrowsing(shell);
  const rails = createStickerRails();
  const featured = createFeatured(shell);

  const bodyOf = async (_visit: Visit, route: BookRoute, profile: Profile): Promise<Markup> => {
    const { section, owner } = route;
    if (section === 'cover' || (!owner && isPrivateBook(profile))) return nothing;
    if (section === 'rewards') return html`${sectionTitle('Rewards')}`;
    if (section === 'check-in') return checkInPage;
    if (section === 'spreads') return spreadsPage(profile, route);
    if (!isCategory(section)) return contentsPage(state, profile, owner);
    return categoryPage(state, profile, { category: section, owner, ...browsing.of(profile, owner, section) });
  };

  return {
    cover,
    browsing,
    rails,
    featured,

    async showBoundBook(
      visit: Visit,
      route: BookRoute,
      profile: Profile,
      takeTransition: () => BookTransition | undefined,
    ): Promise<Markup> {
      const content = await visit.fresh(bodyOf(visit, route, profile));
      const { coverControls, coverToggles } = profile.bookDesign ?? {};
      const settings = route.owner
        ? cover.ownSettings(profile.id, profile.bookDesign)
        : { coverControls, coverToggles };
      const binding = { profile, route, content, ...settings };
      const still = boundBook(binding);
      await visit.fresh(loadBookLooks(still));
      const transition = takeTransition();
      return transition ? boundBook({ ...binding, transition }) : still;
    },

    mount(root: HTMLElement): void {
      const pages = root.querySelector<HTMLElement>('.kx-bound-pages');
      if (!pages) return;
      browsing.mount(pages);
      mountBookPickers(pages);
      rails.mount(pages);
      featured.mount(pages);
      if (ownerBook(location.hash)) celebrateAttendanceRank(pages, shell.userId());
    },
    stop: rails.stop,
  };
};
