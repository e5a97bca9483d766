/** Duplicate shows: one screen for the Admin Desk and one for Crew HQ, each with a review of its own. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { DuplicateShows } from './duplicate-shows.ts';

/**
 * Adds both screens to the shared Screens type, so that their names and methods are known where
 * screens are looked up.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    publicDuplicates: DuplicateShows;
    productionDuplicates: DuplicateShows;
  }
}

export type Mode = 'public' | 'production';

/**
 * Routes, forms and listeners are built from this list. The const assertion keeps the modes as
 * literal types, from which the screen names are made.
 */
const places = [
  ['public', 'admin/duplicate-shows'],
  ['production', 'work/duplicate-shows'],
] as const;

export const openRoom: OpenRoom = (shell) => {
  // The screen's code is imported when the returned function is called, not when the room opens.
  // Each mode gets its own createDuplicateShows(), so memory and lock are separate.
  const create = (mode: Mode) => async () => (await import('./duplicate-shows.ts')).createDuplicateShows(shell, mode);
  const screen = (mode: Mode) => shell.screen(`${mode}Duplicates`);
  const within = (mode: Mode, hook: string) => `[data-duplicate-shows="${mode}"] ${hook}`;
  return {
    name: 'duplicate shows',
    screens: { publicDuplicates: create('public'), productionDuplicates: create('production') },
    routes: places.map(([mode, path]) => ({
      path,
      catalogue: 'none',
      screen: `${mode}Duplicates`,
      draw: (visit) => screen(mode).call('page', visit),
    })),
    forms: places.map(([mode]) =>
      deferredForm(within(mode, '[data-duplicate-form]'), async () => (await screen(mode).ready()).form),
    ),
    guarded: ['merge', 'distinct', 'undo'].map((kind) => `[data-duplicate-form="${kind}"]`),
    listeners: places.flatMap(([mode]) => [
      { on: 'click', hook: within(mode, '[data-duplicate-close]'), run: () => screen(mode).call('close') },
      {
        on: 'change',
        hook: within(mode, '[data-duplicate-form="preview"]'),
        // Without a current screen there is no plan to outdate, so the change is ignored.
        run: () => screen(mode).current()?.choiceChanged(),
      },
    ]),
  };
};
