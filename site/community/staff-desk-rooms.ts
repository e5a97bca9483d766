/** The table of the staff desk's tools, and of a show's staff tabs. It comes with the first of them. */
import type { LateRoom, OpenRoom } from '../kit/room.ts';

export const staffDeskRooms: readonly LateRoom[] = [
  { at: 'work/staff/staffing', load: async () => (await import('../staffing/batch/room.ts')).openStaffingRoom },
  {
    at: 'work/staff/coverage work/staff/workload',
    load: async () => (await import('../staffing/calendar/room.ts')).openCrewCalendarsRoom,
  },
  {
    at: 'work/staff/reference work/staff/reference-organization work/staff/venue-advance',
    load: async () => (await import('../cities/reference/room.ts')).openReferenceRoom,
  },
  {
    at: 'staff-show/:/door-report',
    load: async () => (await import('../specialist/door-report/room.ts')).openDoorReportRoom,
  },
  {
    at: 'staff-show/:/door-tally staff-show/:/settlement staff-show/:/incidents',
    load: async () => (await import('../money/night/room.ts')).openNightRoom,
  },
  {
    at: 'staff-show/:/readiness staff-show/:/rehearsal staff-show/:/reconfirm staff-show/:/briefs',
    load: async () => (await import('../money/preparation/room.ts')).openPreparationRoom,
  },
  {
    at: 'staff-show/:/backup-lead staff-show/:/reconciliation staff-show/:/promo-links staff-show/:/photo-delivery',
    load: async () => (await import('../money/show-cycle/room.ts')).openShowCycleRoom,
  },
  {
    at: 'work/staff/routing staff-show/:/manage',
    load: async () => (await import('../money/manage/room.ts')).openManageRoom,
  },
  {
    at: 'staff-show/:/audit staff-show/:/pace staff-show/:/debrief staff-show/:/save-plan work/staff/show-plans work/staff/review work/staff/insights work/staff/closeout',
    load: async () => (await import('../cities/reviews/room.ts')).openShowReviewsRoom,
  },
  {
    at: 'staff-show/:/roster staff-show/:/set-crowds work/staff/show-queue',
    load: async () => (await import('../cities/lineups/room.ts')).openLineupsRoom,
  },
  { at: 'work/staff/cutover', load: async () => (await import('../cities/cutover/room.ts')).openCutoverRoom },
  {
    at: 'work/staff/$ work/staff/gear staff-show/:/$ staff-show/:/pilot staff-show/:/handoffs staff-show/:/gear',
    load: async () => (await import('../cities/home/room.ts')).openDeskHomeRoom,
  },
  {
    at: 'work/staff/booking staff-show/:/agreements',
    load: async () => (await import('../cities/deals/room.ts')).openDealsRoom,
  },
  {
    at: 'work/staff/waiting work/staff/rollout staff-show/:/waiting staff-show/:/booking-grid',
    load: async () => (await import('../cities/workflows/room.ts')).openWorkflowsRoom,
  },
];

export const openStaffDeskRooms: OpenRoom = () => ({ name: 'staff desk tools', rooms: staffDeskRooms });
