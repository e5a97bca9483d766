/** The photography desk: offers of coverage, access to a show, and the photos that come of it. */
import type { OpenRoom } from '../../kit/room.ts';
import { mediaRows } from '../shared/media-room.ts';
import type { PhotographyUI } from './community-photography.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    photography: PhotographyUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const desk = () => shell.screen('photography');
  return {
    name: 'photography',
    screens: { photography: async () => (await import('./community-photography.ts')).createPhotographyUI(shell) },
    routes: [
      {
        path: 'work/photography',
        catalogue: 'none',
        screen: 'photography',
        draw: (visit) => desk().call('page', visit),
      },
    ],
    ...mediaRows(shell, {
      key: 'photography',
      refresh: '[data-photo-refresh]',
      load: async () => (await import('./photo-forms.ts')).photoForms(shell),
      listeners: [
        { on: 'click', hook: '[data-photo-focus]', run: (pressed) => desk().call('focus', pressed) },
        { on: 'click', hook: '[data-photo-library-more]', run: (pressed) => desk().call('more', pressed) },
        {
          on: 'change',
          hook: '[data-photography-form=offer] [name=eventId]',
          run: (list) => desk().call('followShow', list as HTMLSelectElement),
        },
      ],
    }),
  };
};
