/** The page of one show for members: loads its data and handles its events. */
import { path } from '../../kit/answers.ts';
import { fill, html } from '../../kit/markup.ts';
import { animateOnce } from '../../kit/page/motion.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { mountMusic } from '../../posts/shared/community-music.ts';
import { loadVideos } from '../../posts/shared/community-video.ts';
import { rememberPhotos } from '../../posts/shared/photo-cache.ts';
import type { EventPage, SavedUpdate, ShowPhotos, TeaserPage } from '../../records/show-answers.ts';
import { flyerBy } from '../shared/show-parts.ts';
import { mountFriends } from './event-friends.ts';
import { type EventPageView, eventMarkup, flyerAlt, isTeaser } from './event-markup.ts';
import './community-event.css';

/**
 * Kept outside the factory, so that one watcher exists however many pages are created.
 */
let ticketWatcher: IntersectionObserver | undefined;

/** Hides the ticket bar at the bottom of a small screen while the ticket link itself is visible. */
const watchTicketLink = (root: HTMLElement): void => {
  // Comes before the search for the link, so a page without tickets also ends the watch on the
  // page before it.
  ticketWatcher?.disconnect();
  const bar = root.querySelector<HTMLElement>('.ev-phone-action');
  const action = root.querySelector('#event-admission .ev-admission-action');
  if (!bar || !action) return;
  ticketWatcher = new IntersectionObserver(
    ([entry]) => {
      bar.hidden = entry?.isIntersecting ?? false;
    },
    { threshold: 0.25 },
  );
  ticketWatcher.observe(action);
};

export type EventUI = ReturnType<typeof createEventPage>;

/**
 * The methods share the drawn view and must run in order: page loads, markup records the view, and
 * mount and act work on what was recorded.
 */
export const createEventPage = (shell: ScreenHelpers) => {
  const { api, modal, screen, state } = shell;
  /** The view that was last drawn; cleared when another page opens. */
  let drawn: EventPageView | undefined;
  /** The changes stay visible while the page is open, even after the server has marked them as seen. */
  let news: { listing: string; notice: SavedUpdate } | undefined;
  // Listings whose underline has already been animated, so that drawing the same revision again
  // does not repeat it.
  const underlined = new Set<string>();

  // The revision is part of the key, as in "s1:3", so a notice kept for one revision is never
  // shown for the next.
  const listingOf = ({ event }: EventPageView): string => `${event.id}:${event.viewRevision}`;

  // A kept notice is used only if the server reports nothing unread and the listing is the same.
  // Fresh unread changes take its place.
  const noticeFor = (view: EventPageView): SavedUpdate | undefined =>
    !view.savedUpdate?.unreadUpdate && news?.listing === listingOf(view) ? news.notice : view.savedUpdate;

  const acknowledge = (view: EventPageView, root: HTMLElement): void => {
    const marker = root.querySelector<HTMLElement>('[data-ack-show]');
    if (!marker || !view.savedUpdate) return;
    // Stored before the request goes out, so that drawing the page again finds the notice even
    // when the server already counts it as seen.
    news = { listing: listingOf(view), notice: view.savedUpdate };
    const { ackShow: eventId, revision } = marker.dataset;
    // If this fails, the changes are shown again next time.
    api('/show-seen', 'POST', { eventId, revision }).catch(() => {});
    if (underlined.has(news.listing)) return;
    underlined.add(news.listing);
    animateOnce(
      root.querySelector('.kx-show-changed'),
      [{ backgroundSize: '0% 2px' }, { backgroundSize: '100% 2px' }],
      { duration: 310, easing: 'ease-out' },
    );
  };

  const jumpTo = (target: string): void => {
    const element = document.querySelector<HTMLElement>(target);
    element?.scrollIntoView({ block: 'start' });
    // Focus would scroll by itself and could undo the position just set, so that is switched off.
    element?.focus({ preventScroll: true });
  };

  const showFlyer = ({ event, flyerCredit }: EventPageView): void => {
    const { caption } = flyerCredit;
    modal(
      html`<h2>${event.title}</h2>
        <figure class="ev-full-flyer">
          <img src="${event.flyer?.src}" alt="${flyerAlt(event)}">
          <figcaption>${caption && html`${caption} `}${flyerCredit.name ? flyerBy(flyerCredit) : 'Flyer artist credit not added yet.'}</figcaption>
        </figure>`,
      true,
    );
  };

  const actions: Record<string, (view: EventPageView) => unknown> = {
    'jump-admission': () => jumpTo('#event-admission h2'),
    'jump-arrival': () => jumpTo('#event-arrival'),
    flyer: showFlyer,
    share: ({ event }) => screen('plans').call('share', event.id),
    // The correction code is loaded on the first use, not with the page.
    correction: async ({ event }) => (await import('./event-correction.ts')).suggestCorrection(shell, event),
  };

  return {
    // A teaser is returned at once, without asking for photos or videos. Failed photos become an
    // empty list with photosFailed set, so that the page can offer a retry.
    async page(id: string): Promise<EventPageView | TeaserPage> {
      const view = await api<EventPage | TeaserPage>(path`/events/${id}`);
      if (view.event.teaser) return view as TeaserPage;
      const [found, videos] = await Promise.all([
        api<ShowPhotos>(path`/media-associations?type=event&id=${id}`).catch(() => undefined),
        loadVideos(api, { eventId: id }),
      ]);
      return { ...(view as EventPage), photos: found?.photos ?? [], photosFailed: !found, videos };
    },

    // For a teaser the drawn view is cleared, which makes mount stop early and act do nothing.
    markup(view: EventPageView | TeaserPage) {
      drawn = isTeaser(view) ? undefined : view;
      rememberPhotos(state, drawn?.photos ?? []);
      return eventMarkup(state, view, drawn && noticeFor(drawn));
    },

    mount(root: HTMLElement): void {
      mountMusic();
      watchTicketLink(root);
      const view = drawn;
      const page = root.querySelector<HTMLElement>('.ev-page[data-event-id]');
      // The root may hold a teaser or another page by now. Both the view and the notice are
      // dropped then, which is what ends the news of a visit.
      if (!view || page?.dataset.eventId !== view.event.id) {
        drawn = news = undefined;
        return;
      }
      const { event } = view;
      const events = state.catalogue?.events;
      const listed = events?.findIndex(({ id }) => id === event.id) ?? -1;
      // Replaces the entry in its place. A show that the catalogue does not list is not added.
      if (events && listed >= 0) events[listed] = event;
      acknowledge(view, root);
      markLostFlyer(page);
      mountFriends(shell, root.querySelector('[data-event-friends]') as HTMLElement);
    },

    act: (element: HTMLElement) => drawn && actions[element.dataset.evAction ?? '']?.(drawn),
  };
};

const markLostFlyer = (page: HTMLElement): void => {
  const button = page.querySelector<HTMLButtonElement>('[data-ev-action="flyer"]');
  const image = button?.querySelector('img');
  if (!button || !image) return;
  const lost = () => {
    button.disabled = true;
    fill(button, html`Flyer image unavailable`);
  };
  // The image may have failed before mounting, and its error event does not come again. A finished
  // image with a natural width of 0 shows that case; otherwise the listener waits for a failure.
  if (image.complete && image.src && !image.naturalWidth) lost();
  else image.addEventListener('error', lost);
};
