/** The production sheet of a show's venue, wherever a page has a fold for it. */
import type { OpenRoom } from '../../kit/room.ts';

export const openRoom: OpenRoom = ({ api }) => ({
  name: 'venue production sheet',
  listeners: [
    {
      on: 'toggle',
      hook: '[data-venue-sheet][open]',
      run: async (fold) => (await import('./production-sheet.ts')).readSheet(api, fold),
    },
  ],
});
