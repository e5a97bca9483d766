/** The Content Desk: shows, venues, stickers, benefits, galleries and editorials, each with its private draft. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { ContentDesk } from './content-desk.ts';

declare module '../../kit/room.ts' {
  // Adds the desk to the shared list of screens, so that `shell.screen('contentDesk')` has the
  // right type. The import above is of the type alone and loads no code.
  interface Screens {
    contentDesk: ContentDesk;
  }
}

export const openRoom: OpenRoom = (shell) => {
  // A function, so the screen is looked up at each use and not while the room opens. The desk's
  // module is loaded by the import() below, when the screen is first created.
  const desk = () => shell.screen('contentDesk');
  return {
    name: 'content desk',
    screens: { contentDesk: async () => (await import('./content-desk.ts')).createContentDesk(shell) },
    routes: [
      route({
        path: 'admin/content/:section?/:record?',
        catalogue: 'none',
        screen: 'contentDesk',
        draw: (visit) => desk().call('page', visit),
      }),
    ],
    forms: (['filters', 'bulk', 'editor', 'upload'] as const).map((name) =>
      deferredForm(`[data-cc-form="${name}"]`, async () => (await desk().ready()).forms[name]),
    ),
    guarded: ['[data-cc-form="editor"]', '[data-cc-form="upload"]', '[data-cc-form="bulk"]'],
  };
};
