/** Bands: their page, their private workspace and editor, inquiries to them, and their documents on any page. */
import { path } from '../../kit/answers.ts';
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { BandDocumentFile } from '../../records/band-records.ts';
import type { BandEditorScreen } from './band-editor.ts';
import type { BandPageScreen } from './band-page.ts';
import type { BandWorkspaceScreen } from './band-workspace.ts';

/**
 * This merges three names into the shared `Screens` interface, so that `screen('bandPage')` knows
 * its type. They must be the same names as the keys of `screens` below.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    bandPage: BandPageScreen;
    bandWorkspace: BandWorkspaceScreen;
    bandEditor: BandEditorScreen;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const { api, screen } = shell;

  // The values come from the `data-` attributes of the pressed button: `data-show-id` arrives as
  // `showId`, and the query is added only when it is there.
  const download = async ({ artistId = '', artistDocument = '', showId }: DOMStringMap): Promise<void> => {
    const address = path`/bands/${artistId}/documents/${artistDocument}` + (showId ? path`?showId=${showId}` : '');
    // The record and the module that saves it load side by side. If either fails, the whole call
    // rejects and no file is saved.
    const [file, { downloadFile }] = await Promise.all([
      api<BandDocumentFile>(address),
      import('../../kit/forms/files.ts'),
    ]);
    downloadFile({ ...file, filename: file.name });
  };

  return {
    name: 'bands',
    screens: {
      // The screen modules are imported only as types at the top of the file, so opening the room
      // does not load their code; these imports do, when a screen is asked for.
      bandPage: async () => (await import('./band-page.ts')).createBandPage(shell),
      bandWorkspace: async () => (await import('./band-workspace.ts')).createBandWorkspace(shell),
      bandEditor: async () => (await import('./band-editor.ts')).createBandEditor(shell),
    },
    routes: [
      route({
        path: 'band/:band/:tab?',
        catalogue: 'new',
        screen: 'bandPage',
        draw: (visit) => screen('bandPage').call('page', visit),
      }),
      route({
        path: 'band-edit/:band',
        catalogue: 'new',
        screen: 'bandEditor',
        draw: (visit) => screen('bandEditor').call('editor', visit),
      }),
      route({
        path: 'band-workspace/:band/:tab?',
        screen: 'bandWorkspace',
        draw: (visit) => screen('bandWorkspace').call('workspace', visit),
      }),
      route({
        path: 'band-inquiry/:band/:purpose?',
        screen: 'bandWorkspace',
        draw: (visit) => screen('bandWorkspace').call('inquiry', visit),
      }),
    ],
    guarded: ['[data-artist-form]'],
    forms: [
      deferredForm('[data-artist-form]', async () => (await screen('bandWorkspace').ready()).form),
      deferredForm('[data-band-roster-status]', async () => (await screen('bandEditor').ready()).rosterForm),
    ],
    listeners: [
      {
        on: 'click',
        hook: 'button[data-artist-document]',
        stops: true,
        // The button stays disabled until the download settles, so a second click meanwhile cannot
        // start the same request again. The cast holds because the hook matches only `button`
        // elements.
        run: async (button) =>
          (await import('../../kit/forms/disabling.ts')).whileDisabled([button as HTMLButtonElement], () =>
            download(button.dataset),
          ),
      },
    ],
  };
};
