/** A member's media library: uploading, searching, crediting and releasing photos. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { MediaLibrary } from './community-media-library.ts';

/**
 * Adds this screen to the shared `Screens` interface, which lets the shell's screen lookups know
 * its type.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    mediaLibrary: MediaLibrary;
  }
}

/**
 * The keys double as the names under which the screen's dialogs offer their forms, so they must
 * match there.
 */
const dialogForms = { details: '#media-details-form', bulk: '#media-bulk-form', delete: '#media-delete-form' } as const;

/**
 * The library's code is imported when its screen is created; the import at the top brings in a
 * type and loads nothing.
 */
export const openRoom: OpenRoom = (shell) => {
  const library = () => shell.screen('mediaLibrary');
  return {
    name: 'media library',
    screens: { mediaLibrary: async () => (await import('./community-media-library.ts')).createMediaLibrary(shell) },
    routes: [
      { path: 'media', catalogue: 'none', screen: 'mediaLibrary', draw: (visit) => library().call('page', visit) },
    ],
    forms: [
      {
        form: '#media-library-filter',
        staysUnsaved: true,
        // A search changes the address instead of drawing results, and the page reads `q` and
        // `filter` back from it. `URLSearchParams` escapes the words: "a&b" becomes `q=a%26b`.
        send: (_, data) =>
          shell.go(`#/media?${new URLSearchParams({ q: `${data.get('q')}`, filter: `${data.get('filter')}` })}`),
      },
      ...(['details', 'bulk', 'delete'] as const).map((name) =>
        deferredForm(dialogForms[name], async () => (await library().call('dialogs')).forms[name]),
      ),
    ],
    guarded: [...Object.values(dialogForms), '#media-upload-form'],
    listeners: [
      { on: 'click', hook: '[data-media-action]', run: (button) => library().call('act', button as HTMLButtonElement) },
      {
        on: 'change',
        hook: '[data-media-select]',
        // Without a current library there is nothing to select in, and the change is ignored.
        run: (box) =>
          library()
            .current()
            ?.select(box as HTMLInputElement),
      },
    ],
    steps: [{ at: 'session', name: 'uploads', run: () => library().current()?.checkMember() }],
  };
};
