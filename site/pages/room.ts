/** The pages room: bands, venues and the people who put shows on. */
import type { OpenRoom } from '../kit/room.ts';

export const openPagesRoom: OpenRoom = (shell) => ({
  name: 'pages',
  steps: [
    {
      at: 'drawn',
      name: 'show policies',
      async run({ root, visit }) {
        const slot = root.querySelector<HTMLElement>('[data-event-practical]');
        if (slot && visit.id) await (await import('./show-policies.ts')).mountShowPolicies(shell, slot, visit.id);
      },
    },
  ],
});
