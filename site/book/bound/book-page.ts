/** Chooses the page of a book. Each kind of page brings its own code. */
import { html, type Markup, nothing } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { MemberBenefits } from '../../records/benefit-records.ts';
import type { Profile } from '../../records/profile-records.ts';
import { loadBookLooks } from '../looks/book-sheets.ts';
import type { BookRoute } from '../shared/book-routes.ts';
import { isCategory } from '../shared/sticker-rules.ts';
import { type Binding, boundBook, isPrivateBook } from './bound-book.ts';
import type { BookTransition } from './reading-place.ts';

const sectionTitle = (title: string): Markup => html`<h2 class="kx-bound-section-title" tabindex="-1">${title}</h2>`;

const checkInPage = html`<section class="kx-book-check-in">
  ${sectionTitle('Check-in code')}
  <p>Show your QR code or backup number to door staff.</p>
  <button type="button" class="pill primary" data-action="member-code">Show my code</button>
</section>`;

export const createBookPage = (shell: ScreenHelpers) => {
  const cover = shell.screen('bookCover');
  const category = shell.screen('bookCategory');
  const contents = () => import('../collection/contents-page.ts');
  let unlettered = nothing;

  /** Returns the function that draws the page, once its code is loaded. */
  const pageFor = async (route: BookRoute): Promise<(profile: Profile) => Markup> => {
    const { section, owner } = route;
    if (isCategory(section)) {
      const { page } = await category.ready();
      return (profile) => page(profile, owner, section);
    }
    if (section === 'contents') {
      const { contentsPage } = await contents();
      return (profile) => contentsPage(shell.state, profile, owner);
    }
    if (section === 'spreads') {
      const { spreadsPage } = await import('../spreads/spread-pages.ts');
      return (profile) => spreadsPage(profile, route);
    }
    if (section === 'rewards') {
      const [{ benefitsPage }, benefits] = await Promise.all([
        import('../benefits/rewards-page.ts'),
        shell.api<MemberBenefits>('/benefits'),
      ]);
      return () => html`${sectionTitle('Rewards')}${benefitsPage(benefits)}`;
    }
    if (section === 'check-in') return () => checkInPage;
    await cover.ready();
    return () => nothing;
  };

  return {
    async showBoundBook(
      visit: Visit,
      route: BookRoute,
      reading: Promise<Profile>,
      takeTransition: () => BookTransition | undefined,
    ): Promise<Markup> {
      const [page, profile] = await visit.fresh(Promise.all([pageFor(route), reading]));
      if (!route.owner) shell.state.visitedProfile = profile;
      const binding: Binding = {
        profile,
        route,
        content: route.owner || !isPrivateBook(profile) ? page(profile) : nothing,
        drawCover: (options) => cover.current()?.draw(profile, route.owner, options) ?? nothing,
      };
      const still = boundBook(binding);
      // A page of stickers is shown before the typefaces of its titles are loaded.
      const lettering = !isCategory(route.section);
      await visit.fresh(loadBookLooks(still, { lettering }));
      unlettered = lettering ? nothing : still;
      const transition = takeTransition();
      return transition ? boundBook({ ...binding, transition }) : still;
    },

    /**
     * Loads the typefaces that this page still lacks, and the code of the pages that may come next. If that fails,
     * those pages load it themselves.
     */
    readAhead: () => Promise.allSettled([loadBookLooks(unlettered), cover.ready(), category.ready(), contents()]),
  };
};
