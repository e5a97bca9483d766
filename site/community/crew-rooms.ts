/**
 * The table of the rooms of Crew HQ. It comes with the first page of Crew HQ, so that nobody else carries it. A row
 * whose verb, hook or screen is needed outside Crew HQ stands in `rooms.ts` instead.
 */
import { openChromeRoom } from '../crew/chrome/room.ts';
import type { LateRoom, OpenRoom } from '../kit/room.ts';

export const crewRooms: readonly LateRoom[] = [
  /* ---- The frame and the production desk ---- */
  { at: 'work/show', load: () => import('../crew/show/room.ts') },
  {
    at: 'work/today work/approvals work/shows work/crew work/create work/getting-started work/todays-shows work/search work/phase-reports',
    load: () => import('../crew/desk/room.ts'),
  },
  { at: 'work/show-team', load: () => import('../crew/team/room.ts') },
  { at: 'work/positions', load: () => import('../money/positions/room.ts') },

  /* ---- Tasks ---- */
  {
    at: 'work/assignments work/task work/show/:/tasks',
    load: () => import('../crew/tasks/room.ts'),
  },
  { hooks: '[data-quick-assign]', load: () => import('../crew/assign/room.ts') },

  /* ---- The calendar and the roster ---- */
  { at: 'work/$', load: () => import('../crew/calendar/room.ts') },

  /* ---- The show guide ---- */
  { at: 'production work/promoter', load: () => import('../production/room.ts') },

  /* ---- The Show Sheet and the run of show ---- */
  { at: 'work/show/:/sheet', load: () => import('../production/sheet/room.ts') },
  {
    at: 'production',
    hooks: '[data-ros-id], a[href^="#/operations/"][href*="/schedule"]:not(nav *)',
    load: () => import('../production/run-of-show/room.ts'),
  },

  /* ---- Work pages and assignments ---- */
  {
    at: 'production assignment work/board work/new-show work/presets work/rules work/templates',
    load: () => import('../production/workspace/room.ts'),
  },

  /* ---- Shifts ---- */
  { at: 'work/shifts', load: () => import('../staffing/shifts/room.ts') },
  { at: 'work/pay-changes', load: () => import('../money/pay-changes/room.ts') },

  /* ---- Open work ---- */
  {
    at: 'work/opportunities work/availability work/qualifications',
    load: () => import('../staffing/open-work/room.ts'),
  },

  /* ---- My Work and volunteers ---- */
  { at: 'work/home', load: () => import('../staffing/my-work/room.ts') },
  { at: 'work/volunteer', load: () => import('../staffing/volunteer/room.ts') },

  /* ---- Ambassadors ---- */
  { at: 'work/ambassador', load: () => import('../staffing/ambassador/room.ts') },

  /* ---- Show operations ---- */
  {
    at: 'operations',
    screens: ['operationsDesk'],
    load: () => import('../operations/desk/room.ts'),
  },
  {
    at: 'operations show-day work/partners',
    hooks: '.agency-space',
    load: () => import('../operations/forms/room.ts'),
  },

  /* ---- Show day ---- */
  {
    at: 'show-day',
    moments: ['signedOut'],
    load: () => import('../operations/day/room.ts'),
  },
  {
    at: 'work/partners',
    screens: ['offersInbox'],
    load: () => import('../operations/inbox/room.ts'),
  },

  /* ---- "Work here" ---- */
  {
    addsTo: 'work/today work/assignments work/notifications work/staff/workload work/flow/decisions work/flow/advance',
    load: () => import('../production/inline/room.ts'),
  },

  /* ---- The Lead Desk ---- */
  { at: 'work/lead', load: () => import('../operations/lead/room.ts') },
  { at: 'work/roles', load: () => import('../operations/roles/room.ts') },

  /* ---- Booking ---- */
  { at: 'work/booking', load: () => import('../booking/workspace/room.ts') },
  {
    addsTo: 'operations show-day',
    load: () => import('../booking/band-advance/room.ts'),
  },

  /* ---- Promotion ---- */
  { at: 'work/marketing', load: () => import('../booking/promotion/room.ts') },

  /* ---- Contacts and the reference library ---- */
  { at: 'work/directory', load: () => import('../booking/contacts/room.ts') },

  /* ---- The door ---- */
  { at: 'admin/door work/door', load: () => import('../specialist/door/room.ts') },
  { addsTo: '*', load: () => import('../door-offline/expiry-room.ts') },

  /* ---- Security and the technical packet ---- */
  { at: 'work/safety', load: () => import('../specialist/safety/room.ts') },
  { at: 'work/technical', load: () => import('../specialist/technical/room.ts') },

  /* ---- Crew flow ---- */
  { at: 'work/flow', load: () => import('../specialist/flow/room.ts') },
  {
    addsTo: 'show-day',
    load: () => import('../specialist/flow/compact-room.ts'),
  },

  /* ---- Flyers ---- */
  {
    at: 'work/flyers work/flyer-assignments',
    load: () => import('../specialist/flyers/room.ts'),
  },

  /* ---- Photography and video ---- */
  { at: 'work/photography', load: () => import('../specialist/photography/room.ts') },
  { at: 'work/video', load: () => import('../specialist/video/room.ts') },

  /* ---- Vendors ---- */
  {
    at: 'work/vending work/staff/vendors staff-show/:/vendor-logistics',
    load: () => import('../specialist/vendors/room.ts'),
  },

  /* ---- Money ---- */
  { at: 'work/finance', load: () => import('../money/finance/room.ts') },
  { at: 'work/closeout', load: () => import('../money/closeout/room.ts') },
  {
    at: 'work/duplicate-shows admin/duplicate-shows',
    load: () => import('../money/duplicates/room.ts'),
  },
  { at: 'work/show-tools', load: () => import('../money/show-tools/room.ts') },
  {
    at: 'work/finance/:/:/partner-settlement',
    load: () => import('../money/partner/room.ts'),
  },

  /* ---- City pilots ---- */
  { at: 'work/cities', load: () => import('../cities/pilots/room.ts') },

  /* ---- Scene resources, learnings and clips ---- */
  {
    at: 'admin/resources admin/opportunities work/learnings work/companion',
    load: () => import('../cities/scene/desk-room.ts'),
  },

  /* ---- Cues, reviews and plans ---- */
  {
    at: 'staff-show/:/cues staff-show/:/packet',
    moments: ['signedOut'],
    load: () => import('../cities/cues/room.ts'),
  },

  /* ---- The staff desk ---- */
  {
    at: 'work/staff/notion-sheets',
    hooks: '[data-notion-show-files]',
    load: () => import('../cities/sheets/room.ts'),
  },
  { at: 'work/staff staff-show', load: () => import('../cities/desk/room.ts') },
  {
    at: 'production/:/date production/:/guestlist-time production/:/link production/:/proposal/focus-date operations/:/:/: staff-show/:/:/:',
    load: () => import('../cities/desk/deep-links.ts'),
  },

  /* ---- Imports, connections and exports ---- */
  { at: 'integrations', load: () => import('../cities/integrations/room.ts') },
  {
    at: 'integrations/connections work/exports',
    load: () => import('../cities/interop/room.ts'),
  },

  /* ---- The Admin Desk ---- */
  { screens: ['staffConsole'], load: () => import('../staff/console/room.ts') },

  /* ---- The staff desk's tools have a table of their own ---- */
  { at: 'work/staff staff-show', load: () => import('./staff-desk-rooms.ts') },

  /* ---- The Admin Desk ---- */
  { at: 'admin/content', load: () => import('../staff/content/room.ts') },
  { at: 'admin/homepage-feature', load: () => import('../booking/homepage/room.ts') },
  { at: 'records', load: () => import('../staff/records/room.ts') },
  { at: 'admin/members admin/access', load: () => import('../staff/members/room.ts') },
];

export const openRoom: OpenRoom = (shell) => ({ ...openChromeRoom(shell), rooms: crewRooms });
