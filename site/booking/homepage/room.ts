/** The Admin Desk's section for the home page: layouts of shows, and the promoters' requests for one. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { HomepageFeatureDesk } from './homepage-feature-desk.ts';

/**
 * Gives `shell.screen('homepageFeatureDesk')` its type.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    homepageFeatureDesk: HomepageFeatureDesk;
  }
}

/**
 * The three form names are used twice: in the selector, where they must equal the
 * `data-feature-form` values in the markup, and as keys of the desk's `forms`. A new form needs
 * the same name in all these places.
 */
export const openRoom: OpenRoom = (shell) => {
  // Looked up at each use, so describing the room does not ask for the screen.
  const desk = () => shell.screen('homepageFeatureDesk');
  const page = { catalogue: 'none', screen: 'homepageFeatureDesk' } as const;
  return {
    name: 'homepage features',
    screens: {
      // The only import of the desk's code; the one at the top is of its type.
      homepageFeatureDesk: async () => (await import('./homepage-feature-desk.ts')).createHomepageFeatureDesk(shell),
    },
    routes: [
      { ...page, path: 'admin/homepage-feature', draw: () => desk().call('list') },
      { ...page, path: 'admin/homepage-feature/requests', draw: () => desk().call('requests') },
      route({ ...page, path: 'admin/homepage-feature/:show', draw: (visit) => desk().call('layout', visit) }),
    ],
    forms: (['upload', 'layout', 'decision'] as const).map((name) =>
      deferredForm(`[data-feature-form="${name}"]`, async () => (await desk().ready()).forms[name]),
    ),
    listeners: [{ on: 'click', hook: '[data-feature-download]', run: (pressed) => desk().call('download', pressed) }],
    guarded: ['[data-feature-form="layout"]', '[data-feature-form="decision"]'],
  };
};
