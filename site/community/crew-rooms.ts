/**
 * The table of the rooms of Crew HQ. It comes with the first page of Crew HQ, so that nobody else carries it. A row
 * whose verb, hook or screen is needed outside Crew HQ stands in `rooms.ts` instead.
 */
import { openChromeRoom } from '../crew/chrome/room.ts';
import type { LateRoom, OpenRoom } from '../kit/room.ts';

export const crewRooms: readonly LateRoom[] = [
  /* ---- The frame and the production desk ---- */
  { at: 'work/show', load: async () => (await import('../crew/show/room.ts')).openShowWorkspaceRoom },
  {
    at: 'work/today work/approvals work/shows work/crew work/create work/getting-started work/todays-shows work/search work/phase-reports',
    load: async () => (await import('../crew/desk/room.ts')).openDeskRoom,
  },
  { at: 'work/show-team', load: async () => (await import('../crew/team/room.ts')).openShowTeamRoom },
  { at: 'work/positions', load: async () => (await import('../money/positions/room.ts')).openPositionsRoom },

  /* ---- Tasks ---- */
  {
    at: 'work/assignments work/task work/show/:/tasks',
    load: async () => (await import('../crew/tasks/room.ts')).openTasksRoom,
  },
  { hooks: '[data-quick-assign]', load: async () => (await import('../crew/assign/room.ts')).openAssignRoom },

  /* ---- The calendar and the roster ---- */
  { at: 'work/$', load: async () => (await import('../crew/calendar/room.ts')).openCalendarRoom },

  /* ---- The show guide ---- */
  { at: 'production work/promoter', load: async () => (await import('../production/room.ts')).openProductionRoom },

  /* ---- The Show Sheet and the run of show ---- */
  { at: 'work/show/:/sheet', load: async () => (await import('../production/sheet/room.ts')).openShowSheetRoom },
  {
    at: 'production',
    hooks: '[data-ros-id], a[href^="#/operations/"][href*="/schedule"]:not(nav *)',
    load: async () => (await import('../production/run-of-show/room.ts')).openRunOfShowRoom,
  },

  /* ---- Work pages and assignments ---- */
  {
    at: 'production assignment work/board work/new-show work/presets work/rules work/templates',
    load: async () => (await import('../production/workspace/room.ts')).openWorkPagesRoom,
  },

  /* ---- Shifts ---- */
  { at: 'work/shifts', load: async () => (await import('../staffing/shifts/room.ts')).openShiftsRoom },
  { at: 'work/pay-changes', load: async () => (await import('../money/pay-changes/room.ts')).openPayChangesRoom },

  /* ---- Open work ---- */
  {
    at: 'work/opportunities work/availability work/qualifications',
    load: async () => (await import('../staffing/open-work/room.ts')).openOpenWorkRoom,
  },

  /* ---- My Work and volunteers ---- */
  { at: 'work/home', load: async () => (await import('../staffing/my-work/room.ts')).openMyWorkRoom },
  { at: 'work/volunteer', load: async () => (await import('../staffing/volunteer/room.ts')).openVolunteerRoom },

  /* ---- Ambassadors ---- */
  { at: 'work/ambassador', load: async () => (await import('../staffing/ambassador/room.ts')).openAmbassadorRoom },

  /* ---- Show operations ---- */
  {
    at: 'operations',
    screens: ['operationsDesk'],
    load: async () => (await import('../operations/desk/room.ts')).openOperationsRoom,
  },
  {
    at: 'operations show-day work/partners',
    hooks: '.agency-space',
    load: async () => (await import('../operations/forms/room.ts')).openAgencyFormsRoom,
  },

  /* ---- Show day ---- */
  {
    at: 'show-day',
    moments: ['signedOut'],
    load: async () => (await import('../operations/day/room.ts')).openShowDayRoom,
  },
  {
    at: 'work/partners',
    screens: ['offersInbox'],
    load: async () => (await import('../operations/inbox/room.ts')).openInboxRoom,
  },

  /* ---- "Work here" ---- */
  {
    addsTo: 'work/today work/assignments work/notifications work/staff/workload work/flow/decisions work/flow/advance',
    load: async () => (await import('../production/inline/room.ts')).openInlineTasksRoom,
  },

  /* ---- The Lead Desk ---- */
  { at: 'work/lead', load: async () => (await import('../operations/lead/room.ts')).openLeadDeskRoom },
  { at: 'work/roles', load: async () => (await import('../operations/roles/room.ts')).openRolesRoom },

  /* ---- Booking ---- */
  { at: 'work/booking', load: async () => (await import('../booking/workspace/room.ts')).openBookingRoom },
  {
    addsTo: 'operations show-day',
    load: async () => (await import('../booking/band-advance/room.ts')).openBandAdvanceRoom,
  },

  /* ---- Promotion ---- */
  { at: 'work/marketing', load: async () => (await import('../booking/promotion/room.ts')).openPromotionRoom },

  /* ---- Contacts and the reference library ---- */
  { at: 'work/directory', load: async () => (await import('../booking/contacts/room.ts')).openContactsRoom },

  /* ---- The door ---- */
  { at: 'admin/door work/door', load: async () => (await import('../specialist/door/room.ts')).openDoorRoom },
  { addsTo: '*', load: async () => (await import('../door-offline/expiry-room.ts')).openExpiryRoom },

  /* ---- Security and the technical packet ---- */
  { at: 'work/safety', load: async () => (await import('../specialist/safety/room.ts')).openSafetyRoom },
  { at: 'work/technical', load: async () => (await import('../specialist/technical/room.ts')).openTechnicalRoom },

  /* ---- Crew flow ---- */
  { at: 'work/flow', load: async () => (await import('../specialist/flow/room.ts')).openCrewFlowRoom },
  {
    addsTo: 'show-day',
    load: async () => (await import('../specialist/flow/compact-room.ts')).openCompactDispatchRoom,
  },

  /* ---- Flyers ---- */
  {
    at: 'work/flyers work/flyer-assignments',
    load: async () => (await import('../specialist/flyers/room.ts')).openFlyersRoom,
  },

  /* ---- Photography and video ---- */
  { at: 'work/photography', load: async () => (await import('../specialist/photography/room.ts')).openPhotographyRoom },
  { at: 'work/video', load: async () => (await import('../specialist/video/room.ts')).openVideoWorkRoom },

  /* ---- Vendors ---- */
  {
    at: 'work/vending work/staff/vendors staff-show/:/vendor-logistics',
    load: async () => (await import('../specialist/vendors/room.ts')).openVendorsRoom,
  },

  /* ---- Money ---- */
  { at: 'work/finance', load: async () => (await import('../money/finance/room.ts')).openFinanceRoom },
  { at: 'work/closeout', load: async () => (await import('../money/closeout/room.ts')).openCloseoutRoom },
  {
    at: 'work/duplicate-shows admin/duplicate-shows',
    load: async () => (await import('../money/duplicates/room.ts')).openDuplicatesRoom,
  },
  { at: 'work/show-tools', load: async () => (await import('../money/show-tools/room.ts')).openShowToolsRoom },
  {
    at: 'work/finance/:/:/partner-settlement',
    load: async () => (await import('../money/partner/room.ts')).openPartnerSettlementRoom,
  },

  /* ---- City pilots ---- */
  { at: 'work/cities', load: async () => (await import('../cities/pilots/room.ts')).openCitiesRoom },

  /* ---- Scene resources, learnings and clips ---- */
  {
    at: 'admin/resources admin/opportunities work/learnings work/companion',
    load: async () => (await import('../cities/scene/desk-room.ts')).openSceneDeskRoom,
  },

  /* ---- Cues, reviews and plans ---- */
  {
    at: 'staff-show/:/cues staff-show/:/packet',
    moments: ['signedOut'],
    load: async () => (await import('../cities/cues/room.ts')).openCuesRoom,
  },

  /* ---- The staff desk ---- */
  {
    at: 'work/staff/notion-sheets',
    hooks: '[data-notion-show-files]',
    load: async () => (await import('../cities/sheets/room.ts')).openSheetsRoom,
  },
  { at: 'work/staff staff-show', load: async () => (await import('../cities/desk/room.ts')).openStaffDeskRoom },
  {
    at: 'production/:/date production/:/guestlist-time production/:/link production/:/proposal/focus-date operations/:/:/: staff-show/:/:/:',
    load: async () => (await import('../cities/desk/deep-links.ts')).openDeepLinksRoom,
  },

  /* ---- Imports, connections and exports ---- */
  { at: 'integrations', load: async () => (await import('../cities/integrations/room.ts')).openIntegrationsRoom },
  {
    at: 'integrations/connections work/exports',
    load: async () => (await import('../cities/interop/room.ts')).openInteropRoom,
  },

  /* ---- The Admin Desk ---- */
  { screens: ['staffConsole'], load: async () => (await import('../staff/console/room.ts')).openConsoleRoom },

  /* ---- The staff desk's tools have a table of their own ---- */
  { at: 'work/staff staff-show', load: async () => (await import('./staff-desk-rooms.ts')).openStaffDeskRooms },

  /* ---- The Admin Desk ---- */
  { at: 'admin/content', load: async () => (await import('../staff/content/room.ts')).openContentRoom },
  { at: 'admin/homepage-feature', load: async () => (await import('../booking/homepage/room.ts')).openHomepageRoom },
  { at: 'records', load: async () => (await import('../staff/records/room.ts')).openRecordsRoom },
  { at: 'admin/members admin/access', load: async () => (await import('../staff/members/room.ts')).openMembersRoom },
];

export const openCrewHQ: OpenRoom = (shell) => ({ ...openChromeRoom(shell), rooms: crewRooms });
