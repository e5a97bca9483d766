/** The flyer desk: commissions with their terms and artwork, and the board of open ones. */
import { deferredForm } from '../../kit/deferred.ts';
import { ignoredDoublePress } from '../../kit/forms/double-press.ts';
import { pathOf } from '../../kit/return-links.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { FlyerUI } from './flyer-desk.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    flyers: FlyerUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const flyers = () => shell.screen('flyers');
  const form = (hook: string, name: 'action' | 'boardAction' | 'filter') =>
    deferredForm(hook, async () => (await flyers().call('forms'))[name]);
  return {
    name: 'flyers',
    screens: { flyers: async () => (await import('./flyer-desk.ts')).createFlyerUI(shell) },
    routes: ['work/flyers', 'work/flyer-assignments'].map((path) => ({
      path,
      screen: 'flyers',
      catalogue: 'none',
      draw: (visit) => flyers().call('page', visit),
    })),
    forms: [
      form('[data-flyer-action]', 'action'),
      form('[data-open-action]', 'boardAction'),
      form('[data-flyer-filter], [data-open-filter]', 'filter'),
    ],
    steps: [
      {
        at: 'placing',
        name: 'commission tabs',
        // The tabs stand far down the page: the reader stays with them.
        run({ root, from, to, top }) {
          const isTab = pathOf(from) === pathOf(to) && root.querySelector('[data-flyers] .flyer-next') !== null;
          if (isTab) scrollTo(0, top);
          return isTab;
        },
      },
    ],
    listeners: [
      // A version that was just marked ready has its submission in the same place.
      ignoredDoublePress(':is([data-flyer-action], [data-open-action]) [type=submit]'),
      {
        on: 'click',
        hook: '[data-flyer-file], [data-open-file]',
        run: (pressed) => flyers().call('openFile', pressed),
      },
    ],
  };
};
