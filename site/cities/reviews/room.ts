/** Looking back at shows: audits, ticket pace, debriefs, the reviews across shows, and reusable plans. */
import type { OpenRoom } from '../../kit/room.ts';
import { staffTabRoute, staffToolRoute } from '../shared/staff-tool.ts';

export const openRoom: OpenRoom = (shell) => ({
  name: 'show reviews',
  routes: [
    staffTabRoute(shell, 'audit', async () => (await import('./show-audit.ts')).showAudit),
    staffTabRoute(shell, 'pace', async () => (await import('./ticket-pace.ts')).ticketPace),
    staffTabRoute(shell, 'debrief', async () => (await import('./show-debrief.ts')).showDebrief),
    staffTabRoute(shell, 'save-plan', async () => (await import('./show-plans.ts')).savePlan),
    staffToolRoute(shell, 'show-plans', async () => (await import('./show-plans.ts')).showPlans),
    staffToolRoute(shell, 'review', async () => (await import('./weekly-review.ts')).weeklyReview),
    staffToolRoute(shell, 'insights', async () => (await import('./bottlenecks.ts')).bottlenecks),
    staffToolRoute(shell, 'closeout', async () => (await import('./closeout-inbox.ts')).closeoutInbox),
  ],
});
