/** The table of the staff desk's tools, and of a show's staff tabs. It comes with the first of them. */
import type { LateRoom, OpenRoom } from '../kit/room.ts';

export const staffDeskRooms: readonly LateRoom[] = [
  { at: 'work/staff/staffing', load: () => import('../staffing/batch/room.ts') },
  {
    at: 'work/staff/coverage work/staff/workload',
    load: () => import('../staffing/calendar/room.ts'),
  },
  {
    at: 'work/staff/reference work/staff/reference-organization work/staff/venue-advance',
    load: () => import('../cities/reference/room.ts'),
  },
  {
    at: 'staff-show/:/door-report',
    load: () => import('../specialist/door-report/room.ts'),
  },
  {
    at: 'staff-show/:/door-tally staff-show/:/settlement staff-show/:/incidents',
    load: () => import('../money/night/room.ts'),
  },
  {
    at: 'staff-show/:/readiness staff-show/:/rehearsal staff-show/:/reconfirm staff-show/:/briefs',
    load: () => import('../money/preparation/room.ts'),
  },
  {
    at: 'staff-show/:/backup-lead staff-show/:/reconciliation staff-show/:/promo-links staff-show/:/photo-delivery',
    load: () => import('../money/show-cycle/room.ts'),
  },
  {
    at: 'work/staff/routing staff-show/:/manage',
    load: () => import('../money/manage/room.ts'),
  },
  {
    at: 'staff-show/:/audit staff-show/:/pace staff-show/:/debrief staff-show/:/save-plan work/staff/show-plans work/staff/review work/staff/insights work/staff/closeout',
    load: () => import('../cities/reviews/room.ts'),
  },
  {
    at: 'staff-show/:/roster staff-show/:/set-crowds work/staff/show-queue',
    load: () => import('../cities/lineups/room.ts'),
  },
  { at: 'work/staff/cutover', load: () => import('../cities/cutover/room.ts') },
  {
    at: 'work/staff/$ work/staff/gear staff-show/:/$ staff-show/:/pilot staff-show/:/handoffs staff-show/:/gear',
    load: () => import('../cities/home/room.ts'),
  },
  {
    at: 'work/staff/booking staff-show/:/agreements',
    load: () => import('../cities/deals/room.ts'),
  },
  {
    at: 'work/staff/waiting work/staff/rollout staff-show/:/waiting staff-show/:/booking-grid',
    load: () => import('../cities/workflows/room.ts'),
  },
];

export const openRoom: OpenRoom = () => ({ name: 'staff desk tools', rooms: staffDeskRooms });
