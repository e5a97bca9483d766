/** The photography desk: offers of coverage, access to a show, and the delivered photos. */
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import { mediaRows } from '../shared/media-room.ts';
import type { PhotographyUI } from './community-photography.ts';

/**
 * Ties the screen's name to its type, so that `shell.screen('photography')` knows the methods that
 * can be called. The type import loads nothing at run time.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    photography: PhotographyUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  // A function, so that the screen is asked for at each use and not when the room opens.
  const desk = () => shell.screen('photography');
  // `as const` keeps both values as literal types, which would otherwise widen to string.
  const page = { catalogue: 'none', screen: 'photography' } as const;
  // `work/photography/new` would also fit the pattern of `:assignment`, so the fixed paths are
  // listed before it.
  return {
    name: 'photography',
    screens: { photography: async () => (await import('./community-photography.ts')).createPhotographyUI(shell) },
    routes: [
      { ...page, path: 'work/photography', draw: (visit) => desk().call('list', visit) },
      { ...page, path: 'work/photography/access', draw: (visit) => desk().call('access', visit) },
      { ...page, path: 'work/photography/profile', draw: (visit) => desk().call('profile', visit) },
      { ...page, path: 'work/photography/new', draw: (visit) => desk().call('offer', visit) },
      { ...page, path: 'work/photography/voluntary', draw: (visit) => desk().call('voluntary', visit) },
      route({ ...page, path: 'work/photography/batch/:batch', draw: (visit) => desk().call('batch', visit) }),
      route({ ...page, path: 'work/photography/:assignment', draw: (visit) => desk().call('assignment', visit) }),
    ],
    ...mediaRows(shell, {
      key: 'photography',
      refresh: '[data-photo-refresh]',
      // The form handlers come from a module of their own, which is imported when they are loaded.
      load: async () => (await import('./photo-forms.ts')).photoForms(shell),
      listeners: [
        { on: 'click', hook: '[data-photo-focus]', run: (pressed) => desk().call('focus', pressed) },
        { on: 'click', hook: '[data-photo-library-more]', run: (pressed) => desk().call('more', pressed) },
        {
          on: 'change',
          hook: '[data-photography-form=offer] [name=eventId]',
          // The cast is not checked at run time: the field `eventId` of the offer form has to be a
          // select.
          run: (list) => desk().call('followShow', list as HTMLSelectElement),
        },
      ],
    }),
  };
};
