/** The Show Sheet tab of a show's workspace. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { ShowSheetScreen } from './show-sheet.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    showSheet: ShowSheetScreen;
  }
}

/**
 * One selector serves both `guarded` and `forms`, and it has to match the `data-guide-form` value
 * that showSheetDocument writes on its form. If either changes alone, the sender is no longer
 * bound to the sheet.
 */
const form = '[data-guide-form="show-sheet"]';

export const openRoom: OpenRoom = (shell) => {
  // Looked up at each use and not once when the room opens, because the screen's module is
  // imported through the async loader below.
  const sheet = () => shell.screen('showSheet');
  return {
    name: 'show sheet',
    screens: { showSheet: async () => (await import('./show-sheet.ts')).createShowSheet(shell) },
    routes: [
      route({
        path: 'work/show/:show/sheet/:focus?',
        screen: 'showSheet',
        catalogue: 'none',
        draw: (visit) => sheet().call('page', visit),
      }),
    ],
    guarded: [form],
    forms: [deferredForm(form, async () => (await sheet().ready()).form())],
    listeners: [
      { on: 'click', hook: '[data-print-sheet]', run: () => sheet().call('print') },
      { on: 'click', hook: '[data-preview-sheet]', run: () => sheet().call('preview') },
    ],
    steps: [{ at: 'drawn', place: 'first', name: 'show sheet', run: (drawn) => sheet().current()?.arrive(drawn) }],
  };
};
