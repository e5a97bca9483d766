/**
 * The pages that people usually open first, and what the head start loads early for each of them. A page that is
 * missing here works too, but takes a few requests longer. `npm run bench -- <page> --files` shows what a page waits
 * for.
 */

export interface FirstPage {
  /** A pattern for the complete address after `#/`. */
  address: string;
  /** The routes exactly as the page requests them. `$1` is a group of the pattern, and `$me` the member's id. */
  reads: string[];
  /** The modules under `site/` that the page loads before it is drawn. Their imports are included. */
  modules: string[];
}

/**
 * A read shared by the member's event, feed, band, venue, organization and own pages. Routes are
 * listed exactly as the page requests them, so the query belongs to the text: a change to how a
 * page asks for this has to be repeated here. The visitor pages do not list it, as they read from
 * routes under `/entry/` or the scene lists instead.
 */
const catalogue = '/bootstrap?include=member';
/**
 * Pattern source for one part of an address: letters, digits, underscores, dots and hyphens, so it
 * stops at a slash or a question mark. The backslash is doubled because this is a string that
 * becomes a pattern later. The brackets capture, and that gives `$1` its value: with
 * `event/${id}`, the address `event/abc-1` turns `/events/$1` into `/events/abc-1`. A capturing
 * group placed before it moves the number, as in the organization page, where the kind is `$1` and
 * the id is `$2`. Other groups are therefore written with `?:`.
 */
const id = '([\\w.-]+)';

/**
 * The screens of the sticker book share one read and four modules, and differ in the last module,
 * which is given relative to `book/`: `bound/cover-play.ts` becomes `book/bound/cover-play.ts`.
 * The style sheet has its own entry because the build looks up names ending in `.css` as separate
 * assets, by their file name, and the others as chunks. A path that matches nothing in the bundle
 * stops the build with an error, so a renamed module has to be renamed here too.
 */
const ownBook = (address: string, page: string): FirstPage => ({
  address,
  reads: ['/sticker-book'],
  modules: [
    'book/room.ts',
    'account/looks/room.ts',
    'account/looks/profile-presentation.css',
    'book/bound/book-page.ts',
    `book/${page}`,
  ],
});

/** A page of Crew HQ, including the two gates before it. */
const crewPage = (address: string, reads: string[], modules: string[]): FirstPage => ({
  address,
  reads: ['/borough-preference', '/measurements/preferences', ...reads],
  modules: [
    'account/boroughs/borough-room.ts',
    'account/boroughs/geographical-intelligence.css',
    'account/measurement/acknowledgement-room.ts',
    'community/crew-rooms.ts',
    ...(/^(?:work\/staff|staff-show)/.test(address) ? ['community/staff-desk-rooms.ts'] : []),
    ...modules,
  ],
});

/**
 * A tab of the operations desk for one show. `end` is pattern source and not plain text:
 * `(?:/booking)?` makes the booking tab answer to the bare `operations/<id>` as well, while
 * `/crew(?:/.*)?` needs its own word and accepts anything below it. `tab` only picks the last
 * module, so `booking` gives `operations/desk/booking-tab.ts` after the two rooms and the desk
 * itself. The id comes before `end`, so it stays `$1` in both routes. The gates are added by
 * `crewPage`.
 */
const operationsTab = (tab: string, end: string): FirstPage =>
  crewPage(
    `operations/${id}${end}`,
    ['/workspace/agency/show/$1', '/workspace/desk/show/$1/navigation'],
    ['desk/room', 'forms/room', 'desk/operations-desk', `desk/${tab}-tab`].map((name) => `operations/${name}.ts`),
  );

/** A page of the Admin Desk, including its frame. */
const adminDesk = (address: string, reads: string[], modules: string[]): FirstPage =>
  crewPage(address, ['/admin/overview', ...reads], ['staff/room.ts', 'staff/staff-desk-shell.ts', ...modules]);

/**
 * One object for both lists, as members and visitors get the same scene lists from the same
 * routes. The captured word completes the route: `resources` reads `/scene-resources?` and
 * `opportunities` reads `/scene-opportunities?`. The question mark at the end stays even without a
 * query, since the route must equal the page's own request. Its files are collected once for each
 * list, but get the same numbers both times, because a file that is already in the table keeps its
 * place.
 */
const sceneList: FirstPage = {
  address: '(resources|opportunities)',
  reads: ['/scene-$1?'],
  modules: ['cities/scene/room.ts', 'cities/scene/scene-resources.ts', 'cities/scene/list-page.ts'],
};

/**
 * Each entry is turned into its address, its reads and the numbers of its files in a table shared
 * with the visitor pages; files that the entry chunk loads anyway are left out. Where two patterns
 * can fit one address, the narrower one stands first: `work/photography/abc` fits both photography
 * entries, and only the first reads `/workspace/photography/abc`. Its lookahead turns down words
 * such as `new` that are screens and not ids, so `work/photography/new` is left to the broader
 * entry, which adds no read of its own. Keep both the order and the excluded words in step when
 * adding screens.
 */
export const memberPages: FirstPage[] = [
  {
    address: 'shows(?:\\?.*)?',
    reads: ['/show-discovery?include=member'],
    modules: ['shows/room.ts', 'shows/discovery/community-shows.ts'],
  },
  {
    address: `event/${id}`,
    reads: ['/events/$1', '/media-associations?type=event&id=$1', '/videos?eventId=$1', catalogue],
    modules: ['shows/event/event-room.ts', 'shows/event/community-event.ts'],
  },
  {
    address: 'archive',
    reads: ['/workspace/closeout/archive'],
    modules: ['shows/archive/room.ts', 'shows/archive/show-archive.ts'],
  },
  crewPage(
    `work/closeout/show/${id}`,
    ['/workspace/closeout/show/$1', '/workspace/desk/show/$1/navigation'],
    ['money/closeout/room.ts', 'money/closeout/closeout-workspace.ts'],
  ),
  {
    address: 'feed',
    // The request that the updates page makes with its default filters.
    reads: [
      '/feed/preferences',
      '/feed?period=week&type=all&sort=recent&location=local&mode=scene&scope=public&offset=0',
      catalogue,
    ],
    modules: ['posts/feed/room.ts', 'posts/feed/scene-feed.ts'],
  },
  sceneList,
  {
    address: 'media',
    reads: ['/media-library?'],
    modules: ['posts/library/room.ts', 'posts/library/community-media-library.ts'],
  },
  {
    address: 'search',
    reads: ['/scene-directory?sceneId=scene-morvane'],
    modules: [
      'posts/search/room.ts',
      'account/looks/room.ts',
      'pages/directory/room.ts',
      'pages/directory/directory-page.ts',
    ],
  },
  {
    address: `band/${id}(?:/\\w+)?`,
    reads: [
      '/bands/$1/kit',
      '/shared-pages/artist/$1/posts',
      '/bands/$1/show-reposts',
      '/videos?artistId=$1',
      catalogue,
    ],
    modules: [
      'account/looks/room.ts',
      'account/looks/profile-presentation.css',
      'shows/event/event-room.ts',
      'pages/bands/room.ts',
      'pages/bands/band-page.ts',
    ],
  },
  {
    address: `venue/${id}`,
    reads: ['/venues/$1/guide?page=1', '/shared-pages/venue/$1/posts', catalogue],
    modules: [
      'shows/event/event-room.ts',
      'account/looks/room.ts',
      'account/looks/profile-presentation.css',
      'pages/venue/room.ts',
      'pages/venue/community-venue.ts',
    ],
  },
  {
    address: `organization/(promoter|partner)/${id}`,
    reads: ['/organization-profiles/$1/$2', catalogue],
    modules: [
      'shows/event/event-room.ts',
      'account/looks/room.ts',
      'account/looks/profile-presentation.css',
      'pages/organization/room.ts',
      'pages/organization/community-organization.ts',
    ],
  },
  {
    address: 'me',
    reads: ['/saves', '/follows', '/posts?mine=1', catalogue],
    modules: [
      'account/room.ts',
      'account/profile/profile-room.ts',
      'account/looks/room.ts',
      'account/looks/profile-presentation.css',
      'account/profile/my-page.ts',
    ],
  },
  ownBook('book', 'bound/cover-play.ts'),
  ownBook('book/~/contents', 'collection/contents-page.ts'),
  ownBook('book/~/(?:shows|attendance|contributions)', 'collection/category-screen.ts'),
  crewPage(
    'work/marketing',
    [],
    ['booking/promotion/room.ts', 'booking/promotion/marketing.ts', 'booking/promotion/overview-page.ts'],
  ),
  crewPage(
    `work/photography/(?!(?:new|access|profile|voluntary)\\b)${id}(?:\\?.*)?`,
    ['/workspace/photography/$1'],
    ['specialist/photography/room.ts', 'specialist/photography/community-photography.ts'],
  ),
  crewPage(
    'work/photography(?:/[^?]*)?',
    [],
    ['specialist/photography/room.ts', 'specialist/photography/community-photography.ts'],
  ),
  crewPage(
    `work/video/(?!new$)${id}(?:/[a-z]+)?`,
    ['/workspace/video/$1'],
    ['specialist/video/room.ts', 'specialist/video/community-video-work.ts'],
  ),
  crewPage('work/video(?:/[^?]*)?', [], ['specialist/video/room.ts', 'specialist/video/community-video-work.ts']),
  crewPage(
    'work/staff',
    ['/workspace/staff'],
    ['cities/desk/room.ts', 'cities/desk/staff-ops.ts', 'cities/home/room.ts', 'cities/home/home.ts'],
  ),
  crewPage('work/home', ['/workspace/my-work?'], ['staffing/my-work/room.ts']),
  crewPage(
    `work/flyers/(?!(?:new|open-new|board|claim|attempt)$)${id}`,
    ['/workspace/flyers/$1'],
    [
      'specialist/flyers/room.ts',
      'specialist/flyers/flyer-desk.ts',
      'specialist/flyers/commission-page.ts',
      'specialist/flyers/brief-tabs.ts',
    ],
  ),
  crewPage(
    `work/flow/day/${id}`,
    ['/workspace/flow/day/$1', '/workspace/desk/show/$1/navigation'],
    ['specialist/flow/room.ts', 'specialist/flow/crew-flow.ts', 'specialist/flow/dispatch.ts'],
  ),
  crewPage(
    `work/lead/${id}`,
    ['/workspace/lead/$1', '/workspace/desk/show/$1/navigation'],
    ['operations/lead/room.ts', 'operations/lead/lead-desk.ts'],
  ),
  crewPage(
    `work/booking/${id}`,
    ['/workspace/booking/show/$1', '/workspace/desk/show/$1/navigation'],
    ['booking/workspace/room.ts', 'booking/workspace/booking-workspace.ts'],
  ),
  operationsTab('booking', '(?:/booking)?'),
  operationsTab('crew', '/crew(?:/.*)?'),
  crewPage('work/today', ['/workspace/desk'], ['crew/desk/room.ts', 'crew/desk/desk.ts']),
  crewPage(
    `work/show/${id}`,
    ['/workspace/desk/show/$1'],
    ['crew/show/room.ts', 'crew/show/show-workspace.ts', 'crew/show/show-tabs.ts'],
  ),
  crewPage(
    `production/${id}(?:/[a-z]+)?`,
    ['/workspace/shows/$1', '/workspace/desk/show/$1/navigation'],
    [
      'production/room.ts',
      'production/workspace/room.ts',
      'production/workspace/workspace.ts',
      'production/page/production-page.ts',
      'production/guide/show-guide.ts',
      'production/run-of-show/room.ts',
    ],
  ),
  crewPage(
    'work/board',
    ['/workspace'],
    [
      'production/workspace/room.ts',
      'production/workspace/workspace.ts',
      'production/workspace/work-forms.ts',
      'production/board/work-board.ts',
    ],
  ),
  crewPage(
    `assignment/${id}`,
    ['/workspace/tasks/$1'],
    [
      'production/workspace/room.ts',
      'production/workspace/workspace.ts',
      'production/workspace/work-forms.ts',
      'production/assignment/page.ts',
    ],
  ),
  crewPage(
    'work/assignments(?:\\?.*)?',
    ['/workspace/desk/assignments', '/workspace/desk/preferences'],
    ['crew/tasks/room.ts', 'crew/tasks/task-desk.ts'],
  ),
  crewPage(
    `work/show/${id}/tasks`,
    ['/workspace/desk/show/$1', '/workspace/desk/preferences'],
    ['crew/show/room.ts', 'crew/show/show-workspace.ts', 'crew/tasks/room.ts', 'crew/tasks/task-desk.ts'],
  ),
  crewPage(
    `work/finance/show/${id}`,
    ['/workspace/finance/show/$1', '/workspace/desk/show/$1/navigation'],
    ['money/finance/room.ts', 'money/finance/finance-workspace.ts'],
  ),
  crewPage('work', ['/workspace/personal-calendar'], ['crew/calendar/room.ts', 'crew/calendar/calendar-home.ts']),
  crewPage(
    'work/shifts',
    ['/workspace/shifts', '/workspace/shifts/options'],
    ['staffing/shifts/room.ts', 'staffing/shifts/crew-shifts.ts'],
  ),
  crewPage(
    'work/opportunities',
    ['/workspace/opportunities', '/workspace/opportunities/options'],
    ['staffing/open-work/room.ts', 'staffing/open-work/open-work.ts'],
  ),
  crewPage(
    'work/staff/staffing',
    ['/workspace/staff/staffing'],
    ['staffing/batch/room.ts', 'staffing/batch/crew-staffing-desk.ts'],
  ),
  crewPage(
    `work/show/${id}/sheet`,
    ['/workspace/desk/show/$1', '/workspace/shows/$1'],
    ['crew/show/room.ts', 'crew/show/show-workspace.ts', 'production/sheet/room.ts', 'production/sheet/show-sheet.ts'],
  ),
  crewPage(
    `show-day/${id}`,
    ['/workspace/agency/show/$1/day', '/workspace/desk/show/$1/navigation'],
    ['operations/forms/room.ts', 'operations/day/room.ts', 'operations/day/control-room.ts'],
  ),
  crewPage(
    `staff-show/${id}/cues`,
    ['/workspace/staff/show/$1/cues', '/workspace/desk/show/$1/navigation'],
    ['cities/desk/room.ts', 'cities/desk/staff-ops.ts', 'cities/cues/room.ts', 'cities/cues/cue-sheet.ts'],
  ),
  adminDesk('admin/door(?:\\?.*)?', ['/workspace/door'], ['specialist/door/room.ts', 'specialist/door/crew-door.ts']),
  adminDesk('admin', [], ['staff/overview/staff-overview.ts']),
  adminDesk(
    'admin/account-approvals',
    ['/admin/reviews?queue=accounts&status=pending'],
    ['staff/reviews/room.ts', 'staff/reviews/staff-reviews.ts'],
  ),
];

/**
 * What a signed-out visitor needs for a show, and also the tail of the band and venue entries,
 * which add their own room and the looks before it. The addresses repeat some of the member pages,
 * but the two lists are converted separately, so `event/abc` can read four routes for a member and
 * just `/entry/shows/abc` for a visitor. A module added here is loaded early on all three kinds of
 * page.
 */
const visitorModules = ['shows/event/event-room.ts', 'shows/event/guest-pages.ts'];

/** Pages for people who are signed out or not yet admitted. */
export const visitorPages: FirstPage[] = [
  { address: `event/${id}`, reads: ['/entry/shows/$1'], modules: visitorModules },
  {
    address: `band/${id}`,
    reads: ['/entry/scene/artist/$1'],
    modules: [
      'pages/bands/room.ts',
      'account/looks/room.ts',
      'account/looks/profile-presentation.css',
      ...visitorModules,
    ],
  },
  {
    address: `venue/${id}`,
    reads: ['/entry/scene/venue/$1'],
    modules: [
      'pages/venue/room.ts',
      'account/looks/room.ts',
      'account/looks/profile-presentation.css',
      ...visitorModules,
    ],
  },
  sceneList,
  {
    address: 'shows|join|login',
    reads: ['/entry/shows'],
    modules: ['shows/room.ts', 'account/entry/entry-gate.ts', 'account/entry/entry-pages.css'],
  },
];
