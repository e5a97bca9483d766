/** Looking back at shows: audits, ticket pace, debriefs, the reviews across shows, and reusable plans. */
import type { OpenRoom } from '../../kit/room.ts';
import { staffRoute } from '../shared/staff-tool.ts';

/**
 * Each loader imports its module when it is called, so one review does not bring in the code of
 * the others. Two routes share `show-plans.ts`, which exports a tool for each, and a repeated
 * import reuses the loaded module. The `:show` part of an address names the show that the page is
 * about.
 */
export const openRoom: OpenRoom = (shell) => ({
  name: 'show reviews',
  routes: [
    staffRoute(shell, 'staff-show/:show/audit', async () => (await import('./show-audit.ts')).showAudit),
    staffRoute(shell, 'staff-show/:show/pace', async () => (await import('./ticket-pace.ts')).ticketPace),
    staffRoute(shell, 'staff-show/:show/debrief', async () => (await import('./show-debrief.ts')).showDebrief),
    staffRoute(shell, 'staff-show/:show/save-plan', async () => (await import('./show-plans.ts')).savePlan),
    staffRoute(shell, 'work/staff/show-plans', async () => (await import('./show-plans.ts')).showPlans),
    staffRoute(shell, 'work/staff/review', async () => (await import('./weekly-review.ts')).weeklyReview),
    staffRoute(shell, 'work/staff/insights', async () => (await import('./bottlenecks.ts')).bottlenecks),
    staffRoute(shell, 'work/staff/closeout', async () => (await import('./closeout-inbox.ts')).closeoutInbox),
  ],
});
