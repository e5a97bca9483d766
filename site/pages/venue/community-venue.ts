/** The page of a venue: who they are, what to know before going, what is on and what happened there. */
import { path } from '../../kit/answers.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import { isAdministrator } from '../../kit/session.ts';
import { chips, reaction } from '../../kit/small-markup.ts';
import { followButton } from '../../kit/widgets/follow-button.ts';
import { richText } from '../../kit/widgets/rich-text.ts';
import { postSection } from '../../posts/shared/community-posts-ui.ts';
import { featuredSection, repostSection } from '../../posts/shared/page-photos.ts';
import type { PostList } from '../../records/post-records.ts';
import type { VenueGuideView } from '../../records/venue-records.ts';
import { pageShowHistory } from '../../shows/shared/community-show-history.ts';
import { isNightOver } from '../../shows/shared/show-hours.ts';
import { loadLook, pageCanvas } from '../shared/page-canvas.ts';
import { publicMarkup } from './venue-guide.ts';
import './community-venue.css';

/**
 * Builds a venue's public page from two requests made side by side, the guide view and the posts,
 * and from the event catalogue already held in `state`. `createVenueExperience` closes over the
 * api and the state, so `actions` reads the session as it is when the page is drawn. Small helpers
 * turn parts of the guide view into markup and give false where there is nothing to show. The
 * venue's look has to be loaded before its canvas is built, and shows that have ended are taken
 * out of the guide while the history below still gets the whole catalogue.
 */
const pill = (href: string, label: string): Markup => html`<a class="pill" href="${href}"><span>${label}</span></a>`;

/**
 * A pending request disables the button and changes its words. With no request, or one in another
 * status, the button can be pressed.
 */
const accessButton = ({ venue, request }: VenueGuideView): Markup => {
  const isPending = request?.status === 'pending';
  return html`<button type="button" class="pill" data-action="request-shared" data-kind="venue" data-id="${venue.id}" ${isPending && html`disabled`}>
    <span>${isPending ? 'access request pending' : 'request venue access'}</span>
  </button>`;
};

/**
 * An empty team gives false, so no heading stands over an empty row.
 */
const team = ({ members }: VenueGuideView): Value =>
  members.length > 0 &&
  html`<section class="venue-team"><h2>venue team</h2><div class="actions">${members.map(({ username, display_name }) => pill(path`#/profile/${username}`, display_name))}</div></section>`;

export type VenueExperienceUI = ReturnType<typeof createVenueExperience>;

export const createVenueExperience = ({ api, state }: ScreenHelpers) => {
  const actions = (view: VenueGuideView): Value => {
    const { id, name } = view.venue;
    const isAdmin = isAdministrator(state.session);
    // A session without a workspace leaves both flags undefined, and the advance link is dropped.
    const { canStart, canManage } = state.session.workspace ?? {};
    // The order here is the order on the page. Editing and asking for access exclude each other:
    // an editor gets two links, a visitor without a role gets the request button, and someone with
    // a role but no right to edit gets neither.
    return [
      (canStart || canManage) && pill(path`#/work/staff/venue-advance/${id}`, 'Venue advance'),
      isAdmin && pill(path`#/records?kind=venue&q=${name || id}`, 'Review duplicate records'),
      (view.role || isAdmin) && pill(path`#/team/venue/${id}`, 'team & access'),
      pill(path`#/claims/page?kind=venue&id=${id}&type=correction`, 'suggest a correction'),
      view.canEdit
        ? [pill(path`#/venue-edit/${id}`, 'edit venue page'), pill(path`#/venue-photos/${id}`, 'photos + credits')]
        : !view.role && accessButton(view),
    ];
  };

  return {
    async page({ params, query }: Visit<{ venue: string }>): Promise<Markup> {
      // Neither request waits for the other, but if one fails the whole page fails. A missing or
      // empty `page` in the query becomes 1.
      const [view, { posts }] = await Promise.all([
        api<VenueGuideView>(path`/venues/${params.venue}/guide?page=${query.get('page') || 1}`),
        api<PostList>(path`/shared-pages/venue/${params.venue}/posts`),
      ]);
      const { venue } = view;
      const shows = state.catalogue?.events ?? [];
      // Only the catalogue knows when last night's shows ended. From then on, they are history.
      const over = new Set(shows.filter((show) => isNightOver(show)).map(({ id }) => id));
      // Awaited for its effect, since no result is kept; the canvas is built from the same venue
      // afterwards.
      await loadLook(venue);
      const canvas = pageCanvas(venue, {
        className: 'rd-public-venue',
        under: chips(['venue']),
        body: html`${venue.bio && html`<div class="formatted-copy venue-bio">${richText(venue.bio)}</div>`}
          <div class="actions">${actions(view)}${followButton(state, 'venue', venue.id)}</div>
          ${reaction('venue', venue.id)}`,
      });
      // The shows are filtered in a copy of the view. If the guide lists shows 7 and 9 and the
      // catalogue says 7 is over, 9 alone is passed on; a show that the catalogue doesn't hold
      // stays in.
      return html`<div class="venue-page">
        <div><p class="eyebrow">venue / shared page</p>${canvas}</div>
        ${publicMarkup({ ...view, shows: view.shows.filter(({ id }) => !over.has(id)) })}
        ${postSection(posts)}
        ${featuredSection(state, view.featuredPhotos)}
        ${repostSection(state, view, 'venue', venue.id)}
        <div class="venue-past">${team(view)}${pageShowHistory(shows, venue.id)}</div>
      </div>`;
    },
  };
};
