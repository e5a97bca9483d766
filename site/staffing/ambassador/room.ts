/** Ambassador offers: for members who accept them, and for the staff who publish and review them. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import { queryOf } from '../../kit/return-links.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { AmbassadorUI } from './crew-ambassador.ts';

/**
 * Adds this screen to the shared `Screens` type, so that `shell.screen('ambassador')` knows its
 * methods. The type import disappears at run time and loads nothing.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    ambassador: AmbassadorUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  // A function, so the screen is looked up at each use and not while the room is being opened.
  const screen = () => shell.screen('ambassador');
  const page = { catalogue: 'none', screen: 'ambassador' } as const;
  // The workspace's code is imported only when the screen is first needed. Routes, forms and
  // clicks all go through `screen()`, so they share one interface and its state.
  return {
    name: 'ambassadors',
    screens: { ambassador: async () => (await import('./crew-ambassador.ts')).createAmbassadorUI(shell) },
    routes: [
      { ...page, path: 'work/ambassador', draw: (visit) => screen().call('list', visit) },
      { ...page, path: 'work/ambassador/new', draw: (visit) => screen().call('creator', visit) },
      route({ ...page, path: 'work/ambassador/offer/:offer', draw: (visit) => screen().call('offer', visit) }),
    ],
    forms: [
      { form: '[data-amb-filter]', staysUnsaved: true, send: (form, data) => screen().call('search', form, data) },
      deferredForm('[data-amb-action]', async () => (await screen().ready()).form),
    ],
    steps: [
      {
        // Another request for the same offer is on the same page, so the router would not scroll to it.
        at: 'placing',
        name: 'ambassador request',
        run({ root, to }) {
          const heading =
            queryOf(to).has('application') && root.querySelector<HTMLElement>('[data-amb-application] h2');
          // Without a requested application, or without its heading on the page, this step reports
          // that it did nothing.
          if (!heading) return false;
          // A heading cannot take focus by itself. The value -1 allows it from script without
          // adding a stop for the Tab key.
          heading.tabIndex = -1;
          heading.scrollIntoView({ block: 'start', behavior: 'instant' });
          // Focusing would scroll by itself and could undo the placement just made.
          heading.focus({ preventScroll: true });
          return true;
        },
      },
    ],
    listeners: [
      {
        on: 'click',
        hook: '[data-amb-file]',
        // The hook matches only elements with `data-amb-file`, whose value `download` uses as the
        // address to load.
        run: (pressed) => screen().call('download', pressed as HTMLButtonElement),
      },
    ],
  };
};
