/** Viewing photos, and how bands and venues use the photos they are in. */
import { route } from '../../kit/places.ts';
import type { Action, OpenRoom } from '../../kit/room.ts';
import type { PhotoViewer } from './community-photo-viewer.ts';
import type { PhotoMenu } from './photo-menu.ts';

/**
 * Adds the two screens to the kit's `Screens` interface, so that `shell.screen` knows their types.
 * The imports above are of types only and load neither module.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    photoViewer: PhotoViewer;
    photoMenu: PhotoMenu;
  }
}

/**
 * `as const` keeps the literal names from which `RepostVerb` is made. `repostActions` is a record
 * over that type, so a verb added here without a function there fails the type check.
 */
const repostVerbs = ['photo-repost-options', 'toggle-photo-repost', 'remove-page-repost', 'more-page-reposts'] as const;

const menuVerbs = [
  'unfeature-page-photo',
  'move-page-photo',
  'use-page-photo-image',
  'clear-page-photo-image',
  'save-page-photos',
  'toggle-page-menu-repost',
  'more-tagged-photos',
] as const;

export type RepostVerb = (typeof repostVerbs)[number];
export type MenuVerb = (typeof menuVerbs)[number];

export const openRoom: OpenRoom = (shell) => {
  // The screens are looked up at the time of use. Where `current()?.` is used below, nothing
  // happens if there is no viewer or menu.
  const viewer = () => shell.screen('photoViewer');
  const menu = () => shell.screen('photoMenu');
  // Makes one action for each verb. For `more-tagged-photos` the result has a key of that name,
  // with `act('more-tagged-photos')` as its value.
  const rows = <Verb extends string>(verbs: readonly Verb[], act: (verb: Verb) => Action) =>
    Object.fromEntries(verbs.map((verb) => [verb, act(verb)]));
  return {
    name: 'photos',
    screens: {
      // The viewer's module is imported only when the screen is created, which keeps it out of the
      // first load.
      photoViewer: async () => (await import('./community-photo-viewer.ts')).createPhotoViewer(shell),
      photoMenu: async () => (await import('./photo-menu.ts')).createPhotoMenu(shell),
    },
    routes: [
      route({
        path: 'photo/:photo',
        draw: async (visit) => (await import('./photo-page.ts')).photoPage(shell, visit),
      }),
      route({
        path: 'band-photos/:band',
        screen: 'photoMenu',
        // Bands have the kind `artist` here, the same word as in the addresses of shared pages.
        draw: ({ params, fresh }) => menu().call('page', { kind: 'artist', id: params.band }, fresh),
      }),
      route({
        path: 'venue-photos/:venue',
        screen: 'photoMenu',
        draw: ({ params, fresh }) => menu().call('page', { kind: 'venue', id: params.venue }, fresh),
      }),
    ],
    actions: {
      'view-photo': (button) => viewer().call('open', button),
      ...rows(
        repostVerbs,
        (verb) => async (button) => (await import('./reposts.ts')).repostActions[verb](shell, button),
      ),
      ...rows(
        menuVerbs,
        (verb) => (button) =>
          menu()
            .current()
            ?.actions[verb](button as HTMLButtonElement),
      ),
    },
    forms: [{ form: '#page-photo-search', staysUnsaved: true, send: (_, data) => menu().call('filter', data) }],
    listeners: [
      {
        on: 'change',
        hook: '[data-feature-page-photo]',
        run: (box) =>
          menu()
            .current()
            ?.feature(box as HTMLInputElement),
      },
      {
        on: 'click',
        hook: '#community-dialog [data-photo-credit-link]',
        // A click with a modifier key is left to the browser, which may open the link in a new tab
        // or window. The dialog then stays open.
        takes: (_, event) => !(event.metaKey || event.ctrlKey || event.shiftKey || event.altKey),
        stops: true,
        run(link) {
          const { hash } = link as HTMLAnchorElement;
          // The viewer is left only if the link leads elsewhere. For a link to the present hash
          // the dialog just closes, as setting the same hash again starts no navigation.
          if (hash !== location.hash) viewer().current()?.leave();
          shell.dialog.close();
          location.hash = hash;
        },
      },
    ],
    steps: [
      { at: 'placing', name: 'photo viewer', run: ({ returning }) => returning && viewer().current()?.restore() },
      { at: 'session', name: 'photo viewer', run: ({ newActor }) => newActor && viewer().current()?.forget() },
    ],
  };
};
