/** A band's page with its two further tabs. The editor's preview is the same markup. */
import { path } from '../../kit/answers.ts';
import { fill, html, isEmpty, type Markup, type Value } from '../../kit/markup.ts';
import type { ScreenHelpers, State, Visit } from '../../kit/room.ts';
import { isAdministrator } from '../../kit/session.ts';
import { chips, reaction } from '../../kit/small-markup.ts';
import type { Poller } from '../../kit/sync/poller.ts';
import { now } from '../../kit/time/scene-clock.ts';
import { followButton } from '../../kit/widgets/follow-button.ts';
import { musicRow } from '../../posts/shared/community-music.ts';
import { postSection } from '../../posts/shared/community-posts-ui.ts';
import { loadVideos, type PageVideos, videosMarkup } from '../../posts/shared/community-video.ts';
import { listeningContext } from '../../posts/shared/music-context.ts';
import { featuredSection, repostSection } from '../../posts/shared/page-photos.ts';
import type { BandFeature, BandKit } from '../../records/band-records.ts';
import type { CommunityPost, PostList } from '../../records/post-records.ts';
import type { ShowRepost, ShowRepostList } from '../../records/show-repost-records.ts';
import { showRepostCards } from '../shared/community-shared-show-activity.ts';
import { loadLook, pageCanvas } from '../shared/page-canvas.ts';
import {
  aboutBlock,
  claimAddress,
  contactBlock,
  fansBlock,
  featureWords,
  historyBlock,
  membersBlock,
  pill,
  playedWithBlock,
  pressBlock,
  storyBlock,
  upcomingBlocks,
} from './band-blocks.ts';
import { sortDates } from './band-dates.ts';
import { bandWithDefaults, type KitWithDefaults } from './band-words.ts';

/**
 * Draws a band's public page from its kit and the lists around it. `page` loads the kit, posts,
 * reposts and videos side by side and hands them to `publicMarkup`, which chooses the blocks by
 * the tab in the address. `publicMarkup` takes finished data and does not wait for anything, so
 * the draft preview can call it with edited values; lists that are missing there count as empty.
 * Once the page is shown, `mount` polls for the featured link until `stop` is called.
 */
interface BandView extends KitWithDefaults {
  videos?: PageVideos;
  posts?: CommunityPost[];
  showReposts?: ShowRepost[];
}

const actionRow = (state: State, { band: { id, name }, canWorkspace, canEdit, canViewBooking }: BandKit): Markup => {
  const quiet = (href: string, label: string) => html`<a class="text-button small" href="${href}">${label}</a>`;
  // A member who may open the workspace but not edit the page is led to the team tab, since the
  // page editor would refuse them.
  const [tab, label] = canEdit ? ['page', 'Manage page'] : ['team', 'Team & access'];
  return html`<div class="actions band-actions">
    ${followButton(state, 'artist', id)}${reaction('artist', id)}
    ${canWorkspace && pill(path`#/band-workspace/${id}/${tab}`, label)}
    ${quiet(claimAddress(id), 'Claim or update')}
    ${isAdministrator(state.session) && quiet(path`#/records?kind=artist&q=${name}`, 'Review duplicate records')}
    ${canViewBooking && quiet(path`#/work/directory/band/${id}`, 'Crew booking details')}
  </div>`;
};

/**
 * A `listening` that comes with the kit wins; otherwise it is worked out from the kit's own
 * fields, which also serves a kit put together from draft values. The preview leaves out the
 * action row, whose buttons and links belong to the real band.
 */
const head = (state: State, view: KitWithDefaults, preview: boolean): Markup => {
  const { band, kit } = view;
  const { id, name, genres, photoUrl, hometown } = band;
  return pageCanvas(band, {
    under: [hometown && html`<p>${hometown}</p>`, genres.length > 0 && chips(genres)],
    body: [
      musicRow({ id, name, genres, image: photoUrl, listening: kit.listening ?? listeningContext(kit) }),
      !preview && actionRow(state, view),
    ],
  });
};

const tabBar = ({ band, kit, events, videos, featuredPhotos, reposts, posts }: BandView, current: string): Value => {
  // A missing list counts like an empty one.
  const hasAny = (...lists: (readonly unknown[] | undefined)[]) => lists.some((list) => list?.length);
  // A tab is offered when at least one of its lists has an entry. With two events and no media the
  // bar reads Overview, Shows. With neither there is no bar at all, as Overview alone would lead
  // nowhere new.
  const further = [
    hasAny(events, kit.tourDates) && ['shows', 'Shows'],
    hasAny(videos?.items, featuredPhotos, kit.pressPhotos, reposts?.items, posts) && ['media', 'Media'],
  ].filter((tab) => tab !== false);
  // The overview has the plain address of the band, which fits the default tab in `page`. The
  // others add their name, such as `/shows`.
  const link = ([tab, label]: string[]) =>
    html`<a href="${path`#/band/${band.id}`}${tab !== 'overview' && `/${tab}`}" ${tab === current && html`aria-current="page"`}>${label}</a>`;
  return (
    further.length > 0 &&
    html`<nav class="page-tabs" aria-label="Band page">${[['overview', 'Overview'], ...further].map(link)}</nav>`
  );
};

/**
 * The overview and the media tab share these blocks, so a change here shows in both.
 */
const mediaBlock = (state: State, view: BandView): Value => [
  view.videos && videosMarkup(view.videos),
  showRepostCards(view.showReposts ?? [], view.canEdit),
  featuredSection(state, view.featuredPhotos),
  pressBlock(view),
  // Without reposts the section is hidden, but present: the photo viewer may add a first one.
  html`<div ${!view.reposts?.items.length && html`class="band-no-reposts"`}>${repostSection(state, view, 'artist', view.band.id)}</div>`,
  postSection(view.posts ?? []),
];

/** Two columns, a wide and a narrow one, where there is room. */
const columns = (wide: Value, narrow: Value): Markup =>
  html`<div class="band-columns">${[wide, narrow].map((column) => html`<div>${column}</div>`)}</div>`;

export const publicMarkup = (state: State, view: BandView, { tab = 'overview', preview = false } = {}): Markup => {
  const { band, kit, events } = view;
  // A visitor without a chosen scene gets the dates sorted for this one.
  const scene = state.session.navigation?.sceneId ?? 'scene-morvane';
  // The dates are sorted once, with a single reading of the clock. So the upcoming and the past
  // blocks agree on where a show belongs.
  const dates = sortDates(events, kit.tourDates ?? [], scene, now());
  const overview = (): Value => {
    // Drawn ahead of the layout, because the layout depends on whether anything came out. With
    // upcoming shows these take the wide column, and the band's description and members share the
    // narrow one. Without them the description moves to the wide column, so that it does not stay
    // empty.
    const upcoming = html`${upcomingBlocks(dates, band.id, true)}`;
    // The box for the featured link is part of the overview even when there is no feature. It is
    // then hidden, and `mount` needs it as the place where a later one can appear.
    return [
      html`<aside class="band-feature" data-artist-feature data-id="${band.id}" ${!kit.feature && html`hidden`}>${featureWords(kit.feature, preview)}</aside>`,
      isEmpty(upcoming)
        ? columns(aboutBlock(view), membersBlock(view))
        : columns(upcoming, [aboutBlock(view), membersBlock(view)]),
      mediaBlock(state, view),
      columns(
        [historyBlock(dates), playedWithBlock(view), storyBlock(band)],
        [contactBlock(view, preview), !preview && fansBlock(view)],
      ),
    ];
  };
  // The entries are functions, so that just the chosen tab is drawn. An unknown tab name finds no
  // entry in the map and falls back to the overview.
  const tabs = new Map<string, () => Value>([
    ['shows', () => [upcomingBlocks(dates, band.id, false), historyBlock(dates)]],
    ['media', () => [mediaBlock(state, view), contactBlock(view, preview)]],
  ]);
  return html`<section class="artist-experience band-public">
    <header>${head(state, view, preview)}${!preview && tabBar(view, tab)}</header>
    ${(tabs.get(tab) ?? overview)()}
  </section>`;
};

export type BandPageScreen = ReturnType<typeof createBandPage>;

export const createBandPage = ({ api, state }: ScreenHelpers) => {
  let featurePoll: Poller<BandFeature> | undefined;
  return {
    async page({ params: { band, tab = 'overview' } }: Visit<{ band: string; tab?: string }>): Promise<Markup> {
      // The look of the band is loaded as soon as its kit arrives, while the other requests may
      // still be running. The markup waits for it, so the page is not drawn before its look is
      // there. A kit that fails to load fails the whole page.
      const [view, { posts }, { items: showReposts }, videos] = await Promise.all([
        api<BandKit>(path`/bands/${band}/kit`).then(async (kit) => {
          await loadLook(kit.band);
          return kit;
        }),
        api<PostList>(path`/shared-pages/artist/${band}/posts`),
        api<ShowRepostList>(path`/bands/${band}/show-reposts`),
        loadVideos(api, { artistId: band }),
      ]);
      return publicMarkup(state, { ...view, band: bandWithDefaults(view.band), posts, showReposts, videos }, { tab });
    },

    /** Shows and hides the featured link at its set times while the page is open. */
    async mount(root: HTMLElement): Promise<void> {
      // The box is missing on the shows and media tabs, so nothing is polled there. The draft
      // preview draws the same box, hence the further check of the page's name.
      const box = root.querySelector<HTMLElement>('[data-artist-feature]');
      if (!box || root.dataset.page !== 'band') return;
      // Polling is optional here, so a failure to load its code is ignored.
      const polling = await import('../../kit/sync/poller.ts').catch(() => {});
      // The page may have been left during the import. A poll started now would come after `stop`
      // and keep running.
      if (!box.isConnected) return;
      featurePoll = polling?.poll({
        every: 30_000,
        // The band's id is read from the box, since `mount` is given no address.
        load: () => api<BandFeature>(path`/bands/${box.dataset.id ?? ''}/feature`),
        apply({ feature }) {
          // An ended feature hides the box, and a new one shows it. The words are replaced in both
          // cases, so an old link does not linger in the hidden box.
          box.hidden = !feature;
          fill(box, featureWords(feature));
        },
      });
    },

    // Where no poll was started, as on the shows tab of a first visit, this does nothing.
    stop: (): void => featurePoll?.stop(),
  };
};
