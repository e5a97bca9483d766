/** The music room: handles the buttons of music rows on any page. */
import type { OpenRoom } from '../../kit/room.ts';
import { pressMusic } from './sample-player.ts';

export const openRoom: OpenRoom = () => ({
  name: 'music',
  listeners: [
    {
      on: 'click',
      hook: '[data-music-action]',
      stops: true,
      run: pressMusic,
    },
    {
      on: 'click',
      hook: '[data-music-return]',
      stops: true,
      run() {
        const admission = document.getElementById('event-admission');
        // The jump comes first, and the focus then leaves the scroll position alone, so the
        // section's top stays in view. On a page without that section the press does nothing.
        admission?.scrollIntoView({ block: 'start', behavior: 'instant' });
        admission?.querySelector('h2')?.focus({ preventScroll: true });
      },
    },
  ],
});
