/** The table of the staff desk's tools and of the staff tabs of a show. It loads with the first of them. */
import { roomsOfCrew } from '../crew/shared/crew-pages.ts';
import type { LateRoom, OpenRoom } from '../kit/room.ts';

/**
 * Each entry ties a group of addresses to the one module that draws them. As load is a function,
 * listing a page fetches nothing until it is called. Pages under work/staff name their last
 * segment as the tab, except for the one ending in $, and pages under staff-show name no tab.
 */
export const staffDeskRooms: readonly LateRoom[] = roomsOfCrew([
  {
    pages: {
      'work/staff/staffing': { tone: 'crew', area: 'crew', tab: 'staffing' },
    },
    load: () => import('../staffing/batch/room.ts'),
  },
  {
    pages: {
      'work/staff/coverage': { tone: 'crew', area: 'crew', tab: 'coverage' },
      'work/staff/workload': { tone: 'crew', area: 'crew', tab: 'workload' },
    },
    // Coverage and workload share this module, so opening either one brings the code for both.
    load: () => import('../staffing/calendar/room.ts'),
  },
  {
    pages: {
      'work/staff/reference': { tab: 'reference' },
      'work/staff/reference-organization': { tab: 'reference-organization' },
      'work/staff/venue-advance': { tab: 'venue-advance' },
    },
    load: () => import('../cities/reference/room.ts'),
  },
  {
    pages: {
      'staff-show/:show/door-report': { tone: 'money' },
    },
    load: () => import('../specialist/door-report/room.ts'),
  },
  {
    pages: {
      'staff-show/:show/door-tally': { tone: 'live' },
      'staff-show/:show/settlement': { tone: 'money' },
      'staff-show/:show/incidents': { tone: 'safety' },
    },
    // The tone belongs to the page and not to the room: these three pages come from one module
    // with three different tones.
    load: () => import('../money/night/room.ts'),
  },
  {
    pages: {
      'staff-show/:show/readiness': { tone: 'review' },
      'staff-show/:show/rehearsal': { tone: 'live' },
      'staff-show/:show/reconfirm': { tone: 'crew' },
      'staff-show/:show/briefs': { tone: 'crew' },
    },
    load: () => import('../money/preparation/room.ts'),
  },
  {
    pages: {
      'staff-show/:show/backup-lead': { tone: 'crew' },
      'staff-show/:show/reconciliation': { tone: 'money' },
      'staff-show/:show/promo-links': { tone: 'artwork' },
      'staff-show/:show/photo-delivery': { tone: 'artwork' },
    },
    load: () => import('../money/show-cycle/room.ts'),
  },
  {
    pages: {
      'work/staff/routing': { tone: 'booking', tab: 'routing' },
      'staff-show/:show/manage': { tone: 'review' },
    },
    load: () => import('../money/manage/room.ts'),
  },
  {
    pages: {
      'staff-show/:show/audit': {},
      'staff-show/:show/pace': { tone: 'money' },
      'staff-show/:show/debrief': {},
      'staff-show/:show/save-plan': {},
      'work/staff/show-plans': { tab: 'show-plans' },
      'work/staff/review': { tone: 'review', tab: 'review' },
      'work/staff/insights': { tone: 'money', tab: 'insights' },
      'work/staff/closeout': { tone: 'money', tab: 'closeout' },
    },
    // One room can serve both kinds of address. Here four pages belong to a show and four to the
    // desk, and only the desk pages carry a tab.
    load: () => import('../cities/reviews/room.ts'),
  },
  {
    pages: {
      'staff-show/:show/roster': { tone: 'booking' },
      'staff-show/:show/set-crowds': { tone: 'live' },
      'work/staff/show-queue': { tone: 'review', area: 'shows', tab: 'show-queue' },
    },
    // The show queue is the only page in this table with the area shows. The others that set an
    // area use crew.
    load: () => import('../cities/lineups/room.ts'),
  },
  {
    pages: {
      'work/staff/cutover': { tab: 'cutover' },
    },
    load: () => import('../cities/cutover/room.ts'),
  },
  {
    pages: {
      'work/staff/$': { tab: '' },
      'work/staff/gear': { tone: 'crew', tab: 'gear' },
      'staff-show/:show/$': {},
      'staff-show/:show/pilot': {},
      'staff-show/:show/handoffs': { tone: 'crew' },
      'staff-show/:show/gear': { tone: 'crew' },
    },
    // Both $ addresses lead here, for the desk and for a show. Gear also appears twice, and the
    // two entries differ by their prefix alone.
    load: () => import('../cities/home/room.ts'),
  },
  {
    pages: {
      'work/staff/booking': { tone: 'booking', tab: 'booking' },
      'staff-show/:show/agreements': { tone: 'money' },
    },
    load: () => import('../cities/deals/room.ts'),
  },
  {
    pages: {
      'work/staff/waiting': { tone: 'review', tab: 'waiting' },
      'work/staff/rollout': { tab: 'rollout' },
      'staff-show/:show/waiting': { tone: 'review' },
      'staff-show/:show/booking-grid': { tone: 'booking' },
    },
    // Waiting exists for the desk and for a single show. A change to this module affects both
    // pages.
    load: () => import('../cities/workflows/room.ts'),
  },
]);

/**
 * Opening this room only hands over the table. The modules named in it stay unloaded until their
 * own load runs.
 */
export const openRoom: OpenRoom = () => ({ name: 'staff desk tools', rooms: staffDeskRooms });
