/**
 * The table of the rooms of Crew HQ. It loads with the first page of Crew HQ, as nobody else needs it. Rows whose
 * action, hook or screen is also used elsewhere are in `rooms.ts`.
 */
import { openChromeRoom } from '../crew/chrome/room.ts';
import { learnPages, roomsOfCrew } from '../crew/shared/crew-pages.ts';
import type { LateRoom, OpenRoom } from '../kit/room.ts';

/** Pages of rooms that are also used outside Crew HQ. */
learnPages({
  admin: { title: 'Admin Desk', tone: 'review', area: 'admin' },
  'admin/account-approvals': { title: 'Account Approvals' },
  'admin/audit': { title: 'Audit', tone: 'reference' },
  'admin/band-access': { title: 'Page Access', tone: 'booking' },
  'admin/inbox': { title: 'Inbox' },
  'admin/moderation': { title: 'Moderation', tone: 'safety' },
  'admin/profile-approvals': { title: 'Profile Approvals' },
  'admin/redemptions': { title: 'Redemptions', tone: 'money' },
  'admin/reviews': { title: 'Staff Reviews' },
  'work/benefits': { title: 'Crew HQ', tone: 'reference', area: 'work', tool: 'benefits' },
  'work/measurements': { title: 'Crew HQ', tone: 'reference', area: 'work', tool: 'home' },
  'work/notifications': { title: 'Crew HQ', tone: 'review', area: 'work', tool: 'updates' },
  'work/participation': { title: 'Crew HQ', tone: 'reference', area: 'work', tool: 'participation' },
  'work/signup-invites': { title: 'Crew HQ', tone: 'reference', area: 'none', show: 'none' },
});

/**
 * Each `load` wraps its `import()` in a function, so building this table fetches none of the
 * rooms. A room's module is fetched when its `load` is first called, and later calls get the same
 * module. A plain import at the top of the file would bring the room in together with the table.
 */
export const crewRooms: readonly LateRoom[] = roomsOfCrew([
  /* ---- The frame and the production desk ---- */
  {
    pages: {
      'work/show/:show': { title: 'Show Workspace', tone: 'review', tab: 'tools' },
      'work/show/:show/$': { tab: 'overview' },
      'work/show/:show/overview': { tab: 'overview' },
      'work/show/:show/closeout': { tone: 'money' },
    },
    // Some addresses below a show never arrive here, because the rules in `addresses.ts` move
    // them: `#/work/show/tide/budget` becomes `#/operations/tide/budget`. The tasks and the sheet
    // of a show have keys in rows further down, with rooms of their own.
    load: () => import('../crew/show/room.ts'),
  },
  {
    pages: {
      'work/today': { title: 'Crew HQ', tone: 'review', area: 'work', tool: 'today' },
      'work/approvals': { title: 'Crew HQ', tone: 'review', area: 'work', tool: 'review' },
      'work/shows': { title: 'Crew HQ', tone: 'booking', area: 'shows', tab: 'shows' },
      'work/todays-shows': { title: 'Crew HQ', tone: 'live', area: 'shows', tab: 'todays-shows' },
      'work/crew': { title: 'Crew HQ', tone: 'crew', area: 'crew', tab: 'crew' },
      'work/getting-started': { title: 'Crew HQ', tone: 'reference', area: 'crew', tab: 'crew' },
      'work/create': { title: 'Crew HQ', tone: 'booking', area: 'create', tool: 'create' },
      'work/create/:show': { tab: 'tools' },
      'work/search': { title: 'Work Search', tone: 'reference', area: 'search' },
      'work/phase-reports': { title: 'Crew HQ', tone: 'review', area: 'desk' },
    },
    // `work/today` is also named in the "Work here" row, which adds to this page. The two are tied
    // by the text of the address alone, so a new name has to be entered in both.
    load: () => import('../crew/desk/room.ts'),
  },
  {
    pages: { 'work/show-team/:show': { title: 'Crew HQ', tone: 'reference', tab: 'team' } },
    load: () => import('../crew/team/room.ts'),
  },
  {
    pages: {
      'work/positions': { title: 'Show positions', tone: 'reference', area: 'work', tool: 'positions' },
      'work/positions/:show': { tab: 'positions' },
    },
    load: () => import('../money/positions/room.ts'),
  },

  /* ---- Tasks ---- */
  {
    pages: {
      'work/assignments': { title: 'Assignments', tone: 'crew', area: 'work', tool: 'tasks' },
      'work/task/:task': {
        title: 'Crew HQ',
        tone: 'reference',
        area: 'work',
        tool: 'tasks',
        tab: 'tasks',
        show: 'asked',
      },
      'work/show/:show/tasks': { tone: 'crew', tab: 'tasks' },
    },
    // The old address `#/assignments` ends up here with `offers=1` added to its query:
    // `#/assignments?show=tide` becomes `#/work/assignments?show=tide&offers=1`. The page
    // `work/show/:show/tasks` lies below the show workspace, but this room draws it.
    load: () => import('../crew/tasks/room.ts'),
  },
  { hooks: '[data-quick-assign]', load: () => import('../crew/assign/room.ts') },

  /* ---- The calendar and the roster ---- */
  {
    pages: { 'work/$': { title: 'Show Calendar', tone: 'booking', area: 'calendar' } },
    // The calendar is at `#/work` itself; the breadcrumb labels a way back to that address
    // "Calendar". The key ends in `$`, unlike a plain `work`, which is also the beginning of
    // addresses such as `work/shifts`.
    load: () => import('../crew/calendar/room.ts'),
  },

  /* ---- The show guide ---- */
  {
    pages: {
      production: { title: 'Production Phases', tone: 'review', area: 'shows' },
      'production/:show': { tab: 'phases' },
      'production/:show/access': { tab: 'tools' },
      'work/promoter': { title: 'Promoter Desk', tone: 'reference', area: 'work', tool: 'promoter' },
    },
    // Other rows name addresses of this room too: run of show and the work pages list
    // `production`, and the deep links list longer addresses below it. Whoever renames
    // `production` has to change those texts as well.
    load: () => import('../production/room.ts'),
  },

  /* ---- The Show Sheet and the run of show ---- */
  {
    pages: {
      'work/show/:show/sheet': { title: 'Show Sheet', tone: 'reference', tab: 'sheet' },
      'work/show/:show/sheet/booking': { tone: 'booking' },
      'work/show/:show/sheet/lineup': { tone: 'booking' },
      'work/show/:show/sheet/artwork': { tone: 'artwork' },
    },
    // Four former tabs of the sheet are moved by `sheetTabs` in `addresses.ts`:
    // `#/work/show/tide/sheet/run-of-show` becomes `#/operations/tide/schedule`. The tabs
    // `booking`, `lineup` and `artwork` are not in that map, so the rule returns `undefined` for
    // them and they stay here.
    load: () => import('../production/sheet/room.ts'),
  },
  {
    alsoAt: 'production',
    hooks: '[data-ros-id], a[href^="#/operations/"][href*="/schedule"]:not(nav *)',
    // The selector matches elements with `data-ros-id` and links to a show's schedule, such as
    // `#/operations/tide/schedule`. The exception for `nav` belongs to the second half alone: a
    // schedule link in a navigation bar does not match, while an element with `data-ros-id`
    // matches there too.
    load: () => import('../production/run-of-show/room.ts'),
  },

  /* ---- Work pages and assignments ---- */
  {
    alsoAt: 'production assignment work/board work/new-show work/presets work/rules work/templates',
    pages: {
      assignment: { title: 'Assignment', tone: 'crew', area: 'work', tool: 'tasks', tab: 'tasks', show: 'asked' },
      'work/board': { title: 'Crew HQ', tone: 'crew', area: 'work', tool: 'tasks' },
      'work/new-show': { title: 'Crew HQ', tone: 'booking', area: 'calendar' },
      'work/presets': { title: 'Crew HQ', tone: 'reference', area: 'desk' },
      'work/rules': { title: 'Crew HQ', tone: 'reference', area: 'desk' },
      'work/templates': { title: 'Crew HQ', tone: 'artwork', area: 'desk' },
    },
    // The six pages in `pages` are repeated in `alsoAt`, whose addresses are separated by spaces.
    // `production` is in `alsoAt` alone; its title and tone are in the row of the show guide.
    load: () => import('../production/workspace/room.ts'),
  },

  /* ---- Shifts ---- */
  {
    pages: { 'work/shifts': { title: 'Crew Shifts', tone: 'reference', area: 'work', tool: 'shifts' } },
    load: () => import('../staffing/shifts/room.ts'),
  },
  {
    pages: { 'work/pay-changes': { title: 'Crew HQ', tone: 'reference', area: 'none' } },
    load: () => import('../money/pay-changes/room.ts'),
  },

  /* ---- Open work ---- */
  {
    pages: {
      'work/opportunities': { title: 'Open Opportunities', tone: 'reference', area: 'work', tool: 'opportunities' },
      'work/availability': { title: 'Crew HQ', tone: 'reference', area: 'work', tool: 'availability' },
      'work/qualifications': { title: 'Crew HQ', tone: 'reference', area: 'work', tool: 'qualifications' },
    },
    load: () => import('../staffing/open-work/room.ts'),
  },

  /* ---- My Work and volunteers ---- */
  {
    pages: { 'work/home': { title: 'My Work', tone: 'reference', area: 'work', tool: 'home' } },
    load: () => import('../staffing/my-work/room.ts'),
  },
  {
    pages: {
      'work/volunteer': {
        title: 'Volunteer Work',
        tone: 'reference',
        area: 'work',
        tool: 'volunteer',
        tab: 'volunteer',
        show: 'asked',
      },
    },
    load: () => import('../staffing/volunteer/room.ts'),
  },

  /* ---- Ambassadors ---- */
  {
    pages: {
      'work/ambassador': {
        title: 'Ambassador Offers',
        tone: 'reference',
        area: 'work',
        tool: 'ambassador',
        tab: 'ambassador',
        show: 'asked',
      },
    },
    load: () => import('../staffing/ambassador/room.ts'),
  },

  /* ---- Show operations ---- */
  {
    pages: {
      'operations/:show': { title: 'Community', tone: 'booking', tab: 'tools' },
      'operations/:show/flyers': { tone: 'artwork' },
      'operations/:show/promotion': { tone: 'artwork' },
      'operations/:show/publishing': { tone: 'artwork' },
      'operations/:show/partners': { tone: 'crew' },
      'operations/:show/crew': { tone: 'crew' },
      'operations/:show/changes': { tone: 'review' },
      'operations/:show/schedule': { tone: 'live' },
      'operations/:show/budget': { tone: 'money' },
      'operations/:show/closeout': { tone: 'money' },
    },
    screens: ['operationsDesk'],
    // Old addresses of the Show Sheet lead here: its `logistics` tab becomes
    // `#/operations/tide/crew`, its `run-of-show` tab `#/operations/tide/schedule`. The targets
    // are written out in `addresses.ts`, so renaming `crew`, `schedule` or `budget` here would
    // leave those rules pointing at the old names.
    load: () => import('../operations/desk/room.ts'),
  },
  {
    alsoAt: 'operations show-day work/partners',
    hooks: '.agency-space',
    // This row has no titles of its own. The three addresses in `alsoAt` get theirs from the rows
    // of show operations, show day and crew offers.
    load: () => import('../operations/forms/room.ts'),
  },

  /* ---- Show day ---- */
  {
    pages: { 'show-day/:show': { title: 'Show Day', tone: 'live', tab: 'day' } },
    moments: ['signedOut'],
    screens: ['controlRoom'],
    // The former `week` tab of the Show Sheet leads here, as `#/show-day/tide`. Three more rows of
    // this table name `show-day`: one in `alsoAt` and two in `addsTo`.
    load: () => import('../operations/day/room.ts'),
  },
  {
    pages: {
      'work/partners': { title: 'Crew Offers', tone: 'crew', area: 'offers', tool: 'offers' },
      'work/partners/roles': { tool: 'role-interest' },
      'work/partners/:assignment': { tool: 'home' },
      'work/partners/offers': { tool: 'offers' },
      'work/partners/swaps': { tool: 'offers' },
      'work/partners/availability': { tool: 'offers' },
      'work/partners/changes': { tool: 'offers' },
    },
    screens: ['offersInbox'],
    // `#/work/partners/swaps` fits `:assignment` as well as its own key. The words `roles`,
    // `offers`, `swaps`, `availability` and `changes` are therefore taken: an assignment with one
    // of them as its id would have the same address as the fixed page.
    load: () => import('../operations/inbox/room.ts'),
  },

  /* ---- "Work here" ---- */
  {
    addsTo: 'work/today work/assignments work/notifications work/staff/workload work/flow/decisions work/flow/advance',
    // Adds to pages that are described elsewhere. `work/today`, `work/assignments` and the two
    // flow pages have rows in this table, and `work/notifications` gets its title from
    // `learnPages` above.
    load: () => import('../production/inline/room.ts'),
  },

  /* ---- The Lead Desk ---- */
  {
    pages: {
      'work/lead': { title: 'Lead Desk', tone: 'reference', area: 'work', tool: 'lead' },
      'work/lead/:show': { tab: 'tools' },
    },
    load: () => import('../operations/lead/room.ts'),
  },
  {
    pages: {
      'work/roles': { title: 'Roles & Work', tone: 'reference', area: 'work', tool: 'roles' },
      'work/roles/show/:show': { show: 'none' },
    },
    load: () => import('../operations/roles/room.ts'),
  },

  /* ---- Booking ---- */
  {
    pages: {
      'work/booking': { title: 'Crew HQ', tone: 'booking', area: 'work', tool: 'booking' },
      'work/booking/:show': { tab: 'booking' },
      'work/booking/:show/offer/:offer': { show: 'asked' },
      'work/booking/artist/:band': { show: 'none' },
    },
    // `#/work/booking/artist/marrow` also begins like `work/booking/:show`, with `artist` in the
    // place of the show. Its own key says `show: 'none'`, as that segment names no show.
    load: () => import('../booking/workspace/room.ts'),
  },
  {
    addsTo: 'operations show-day',
    load: () => import('../booking/band-advance/room.ts'),
  },

  /* ---- Promotion ---- */
  {
    pages: {
      'work/marketing': { title: 'Crew HQ', tone: 'reference', area: 'work', tool: 'marketing' },
      'work/marketing/show/:show': { tab: 'marketing' },
    },
    load: () => import('../booking/promotion/room.ts'),
  },

  /* ---- Contacts and the reference library ---- */
  {
    pages: { 'work/directory': { title: 'Crew HQ', tone: 'booking', area: 'shows', tab: 'directory' } },
    // Old addresses of reference bands are moved below this page:
    // `#/work/staff/reference-band/marrow` becomes `#/work/directory/band/marrow`. There is no
    // separate key for bands, so the beginning `work/directory` has to cover them.
    load: () => import('../booking/contacts/room.ts'),
  },
  { hooks: '[data-venue-sheet]', load: () => import('../cities/reference/sheet-room.ts') },

  /* ---- The door ---- */
  {
    pages: {
      'admin/door': { title: 'Door', tone: 'live' },
      'work/door': { title: 'Crew HQ', tone: 'reference', area: 'none' },
    },
    screens: ['door'],
    // `#/work/door` moves to `#/admin/door` and keeps its query, so `#/work/door?show=tide`
    // becomes `#/admin/door?show=tide`. That rule takes the exact page alone: `#/work/door/tide`
    // is left as it is and comes under the key `work/door`.
    load: () => import('../specialist/door/room.ts'),
  },
  { addsTo: '*', load: () => import('../door-offline/expiry-room.ts') },

  /* ---- Security and the technical packet ---- */
  {
    pages: {
      'work/safety': { title: 'Crew HQ', tone: 'reference', area: 'work', tool: 'safety' },
      'work/safety/show/:show': { tab: 'safety' },
    },
    load: () => import('../specialist/safety/room.ts'),
  },
  {
    pages: {
      'work/technical': { title: 'Technical Work', tone: 'reference', area: 'work', tool: 'technical' },
      'work/technical/show/:show': { tab: 'technical' },
      'work/technical/show/:show/artist/:band': { show: 'none' },
    },
    load: () => import('../specialist/technical/room.ts'),
  },

  /* ---- Crew flow ---- */
  {
    pages: {
      'work/flow': { title: 'Crew HQ', tone: 'reference', area: 'desk', show: 'none' },
      'work/flow/month': { tone: 'booking', area: 'shows', tab: 'month' },
      'work/flow/relationships': { tone: 'booking' },
      'work/flow/terms': { tone: 'booking' },
      'work/flow/terms/:show': { tab: 'tools', show: 'named' },
      'work/flow/public': { tone: 'artwork' },
      'work/flow/public/:show': { tab: 'tools', show: 'named' },
      'work/flow/advance': { tone: 'crew', area: 'work', tool: 'advance' },
      'work/flow/advance/:show': { tab: 'tools', show: 'named' },
      'work/flow/decisions': { tone: 'review', area: 'work', tool: 'review' },
      'work/flow/day': { tone: 'live' },
      'work/flow/day/:show': { tab: 'day', show: 'named' },
      'work/flow/rehearsal': { tone: 'live', area: 'work', tool: 'rehearsal' },
      'work/flow/rehearsal/:show': { tab: 'tools', show: 'named' },
      'work/flow/money': { tone: 'money' },
      'work/flow/results': { tone: 'money' },
      'work/flow/views': { area: 'work', tool: 'views' },
      'work/flow/recipes/:show': { tab: 'tools', show: 'named' },
    },
    // `work/flow` says `show: 'none'`, and each of the six keys that end in `:show` answers it
    // with `show: 'named'`. A new page for a single show should follow them. The pages `advance`
    // and `decisions` are also listed in the "Work here" row.
    load: () => import('../specialist/flow/room.ts'),
  },
  {
    addsTo: 'show-day',
    load: () => import('../specialist/flow/compact-room.ts'),
  },

  /* ---- Flyers ---- */
  {
    pages: {
      'work/flyers': {
        title: 'Flyer Work',
        tone: 'reference',
        area: 'work',
        tool: 'flyers',
        tab: 'flyers',
        show: 'asked',
      },
      'work/flyer-assignments': { title: 'Crew HQ', tone: 'artwork', area: 'work', tool: 'flyers' },
    },
    // `work/flyer-assignments` is not below `work/flyers`. Addresses are split at their slashes,
    // and `flyer-assignments` is another segment than `flyers`, so this page needs a title, a tone
    // and an area of its own.
    load: () => import('../specialist/flyers/room.ts'),
  },

  /* ---- Photography and video ---- */
  {
    pages: {
      'work/photography': {
        title: 'Photography',
        tone: 'reference',
        area: 'work',
        tool: 'photography',
        tab: 'tools',
        show: 'asked',
      },
    },
    load: () => import('../specialist/photography/room.ts'),
  },
  {
    pages: {
      'work/video': { title: 'K.X TV', tone: 'reference', area: 'work', tool: 'video', tab: 'tools', show: 'asked' },
    },
    load: () => import('../specialist/video/room.ts'),
  },

  /* ---- Vendors ---- */
  {
    pages: {
      'work/vending': { title: 'Vendor Work', tone: 'reference', area: 'work', tool: 'vending', show: 'none' },
      'work/staff/vendors': { title: 'Vendor Desk', tone: 'vendors', area: 'vendors', show: 'none' },
      'staff-show/:show/vendor-logistics': { tone: 'vendors' },
    },
    // Two of these pages lie below addresses of the staff desk, `work/staff` and
    // `staff-show/:show`, but have their own room. The longer keys are what sets them apart.
    load: () => import('../specialist/vendors/room.ts'),
  },

  /* ---- Money ---- */
  {
    pages: {
      'work/finance': { title: 'Crew HQ', tone: 'reference', area: 'work', tool: 'finance' },
      'work/finance/show/:show': { tab: 'finance' },
    },
    load: () => import('../money/finance/room.ts'),
  },
  {
    pages: {
      'work/closeout': { title: 'Crew HQ', tone: 'reference', area: 'work', tool: 'closeout' },
      'work/closeout/show/:show': { tab: 'closeout' },
    },
    // The `closeout` tab of the Show Sheet leads to `#/work/closeout/show/tide`.
    // `#/work/closeout/archive` does not arrive here, as it is moved to `#/archive`. The keys
    // `operations/:show/closeout` and `work/show/:show/closeout` belong to other rooms.
    load: () => import('../money/closeout/room.ts'),
  },
  {
    pages: {
      'work/duplicate-shows': {
        title: 'Production duplicate shows',
        tone: 'reference',
        area: 'shows',
        tab: 'duplicate-shows',
      },
      'admin/duplicate-shows': { title: 'Duplicate shows' },
    },
    load: () => import('../money/duplicates/room.ts'),
  },
  {
    pages: {
      'work/show-tools': { title: 'Crew HQ', tone: 'reference', area: 'none' },
      'work/show-tools/door-drawer/:show': { tab: 'tools' },
    },
    load: () => import('../money/show-tools/room.ts'),
  },
  {
    alsoAt: 'work/finance/show/:show/partner-settlement',
    // One page below `work/finance/show/:show`, which the finance row describes. This row adds no
    // title or tab for it.
    load: () => import('../money/partner/room.ts'),
  },

  /* ---- City pilots ---- */
  {
    pages: { 'work/cities': { title: 'City Operations', tone: 'reference', area: 'cities', tool: 'home' } },
    load: () => import('../cities/pilots/room.ts'),
  },

  /* ---- Scene resources, learnings and clips ---- */
  {
    pages: {
      'admin/resources': {},
      'admin/opportunities': {},
      'work/learnings': { title: 'Crew HQ', tone: 'reference', area: 'none', show: 'none' },
      'work/companion': { title: 'Crew HQ', tone: 'reference', area: 'none' },
    },
    // An empty object still puts its address in this row, although it says nothing about the page.
    // Deleting such a key as useless would take the address away from the room.
    load: () => import('../cities/scene/desk-room.ts'),
  },

  /* ---- Cues, reviews and plans ---- */
  {
    pages: {
      'staff-show/:show/cues': { tone: 'live' },
      'staff-show/:show/packet': { tone: 'live' },
    },
    moments: ['signedOut'],
    load: () => import('../cities/cues/room.ts'),
  },

  /* ---- The staff desk ---- */
  {
    pages: { 'work/staff/notion-sheets': {} },
    hooks: '[data-notion-show-files]',
    load: () => import('../cities/sheets/room.ts'),
  },
  {
    pages: {
      'work/staff': { title: 'Staff Work', tone: 'reference', area: 'desk' },
      'staff-show': { title: 'Show Operations', tone: 'reference', area: 'shows' },
      'staff-show/:show': { tab: 'tools' },
    },
    // The breadcrumb treats `staff-show` like `event` and `archive`: if the address carries a way
    // back to the calendar, the link reads "Calendar". It looks at the first segment alone, so
    // this also holds for `#/staff-show/tide/cues`, which another room draws.
    load: () => import('../cities/desk/room.ts'),
  },
  {
    alsoAt:
      'production/:/date production/:/guestlist-time production/:/link production/:/proposal/focus-date operations/:/:/: staff-show/:/:/:',
    // A bare `:` stands where other rows write a named place such as `:show`. `operations/:/:/:`
    // is four segments long, so `#/operations/tide/budget`, with three, falls short of it.
    load: () => import('../cities/desk/deep-links.ts'),
  },

  /* ---- Imports, connections and exports ---- */
  {
    pages: { integrations: { title: 'Community', tone: 'reference', area: 'admin' } },
    load: () => import('../cities/integrations/room.ts'),
  },
  {
    pages: {
      'integrations/connections': {},
      'work/exports': { title: 'Crew HQ', tone: 'reference', area: 'work', tool: 'home', show: 'none' },
    },
    load: () => import('../cities/interop/room.ts'),
  },

  /* ---- The Admin Desk ---- */
  { screens: ['staffConsole'], load: () => import('../staff/console/room.ts') },

  /* ---- The tools of the staff desk have their own table ---- */
  { alsoAt: 'work/staff staff-show', load: () => import('./staff-desk-rooms.ts') },

  /* ---- The Admin Desk ---- */
  {
    pages: { 'admin/content': { title: 'Content Desk', tone: 'artwork' } },
    load: () => import('../staff/content/room.ts'),
  },
  { pages: { 'admin/homepage-feature': { show: 'none' } }, load: () => import('../booking/homepage/room.ts') },
  {
    pages: { records: { title: 'Community', tone: 'reference', area: 'admin' } },
    load: () => import('../staff/records/room.ts'),
  },
  {
    pages: {
      'admin/members': { title: 'Members', tone: 'crew' },
      'admin/access': {},
    },
    // Two rules in `addresses.ts` work together here. `#/admin/members/staff-access` first becomes
    // `#/admin/access`. For a member who is not an admin of every show, the next rule turns that
    // into `#/admin/members` in the same pass. Both results are pages of this room.
    load: () => import('../staff/members/room.ts'),
  },
]);

/**
 * `rooms` comes after the spread, so this table wins over a property of that name from
 * `openChromeRoom`. The table is built once, when the module loads, and each call hands out the
 * same array.
 */
export const openRoom: OpenRoom = (shell) => ({ ...openChromeRoom(shell), rooms: crewRooms });
