/** The production room: where a show is made, from its proposal to its recap. */
import type { OpenRoom } from '../kit/room.ts';
import type { GuideUI } from './show-guide.ts';

declare module '../kit/room.ts' {
  interface Screens {
    guide: GuideUI;
  }
}

export const openProductionRoom: OpenRoom = (shell) => ({
  name: 'production',
  screens: {
    guide: async () => (await import('./show-guide.ts')).createGuideUI(shell),
  },
  routes: [
    {
      path: 'production/:',
      screen: 'guide',
      catalogue: 'none',
      draw: ({ id = '', section }) => shell.screen('guide').call('page', id, section),
    },
  ],
});
