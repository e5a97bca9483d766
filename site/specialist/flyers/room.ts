/** The flyer desk: commissions with their terms and artwork, and the board of open ones. */
import { deferredForm } from '../../kit/deferred.ts';
import { ignoredDoublePress } from '../../kit/forms/double-press.ts';
import { route } from '../../kit/places.ts';
import { pathOf } from '../../kit/return-links.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { FlyerUI } from './flyer-desk.ts';

/**
 * Merges the flyer desk into the shared list of screens, so that `shell.screen('flyers')` and its
 * calls are typed. `FlyerUI` is imported as a type only, which leaves no import of the desk at run
 * time.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    flyers: FlyerUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  // A function, so the screen is looked up at each use and not while the room is being described.
  const flyers = () => shell.screen('flyers');
  const page = { catalogue: 'none', screen: 'flyers' } as const;
  // The handlers live in the desk and are fetched inside the callback. Describing the forms here
  // does not load the desk by itself.
  const form = (hook: string, name: 'action' | 'boardAction' | 'filter') =>
    deferredForm(hook, async () => (await flyers().call('forms'))[name]);
  // The desk module is imported dynamically in `screens`. The fixed addresses stand before
  // `:commission`, whose pattern would also fit words such as `new` and `board`.
  return {
    name: 'flyers',
    screens: { flyers: async () => (await import('./flyer-desk.ts')).createFlyerUI(shell) },
    routes: [
      { ...page, path: 'work/flyers', draw: (visit) => flyers().call('list', visit) },
      { ...page, path: 'work/flyer-assignments', draw: (visit) => flyers().call('list', visit) },
      { ...page, path: 'work/flyers/new', draw: (visit) => flyers().call('creation', visit, false) },
      { ...page, path: 'work/flyers/open-new', draw: (visit) => flyers().call('creation', visit, true) },
      { ...page, path: 'work/flyers/board', draw: (visit) => flyers().call('board', visit) },
      { ...page, path: 'work/flyers/claim', draw: (visit) => flyers().call('claim', visit) },
      { ...page, path: 'work/flyers/attempt', draw: (visit) => flyers().call('attempt', visit) },
      route({ ...page, path: 'work/flyers/:commission', draw: (visit) => flyers().call('commission', visit) }),
    ],
    forms: [
      form('[data-flyer-action]', 'action'),
      form('[data-open-action]', 'boardAction'),
      form('[data-flyer-filter], [data-open-filter]', 'filter'),
    ],
    steps: [
      {
        at: 'placing',
        name: 'commission tabs',
        // The tabs are far down the page, so changing them keeps the scroll position.
        run({ root, from, to, top }) {
          // A change of tab alters only the query, as from `#/work/flyers/f1?tab=brief` to
          // `?tab=terms`, so both paths are equal. The second test limits this to a drawn
          // commission, since paging through the list also keeps the path.
          const isTab = pathOf(from) === pathOf(to) && root.querySelector('[data-flyers] .flyer-next') !== null;
          if (isTab) scrollTo(0, top);
          return isTab;
        },
      },
    ],
    listeners: [
      // After a version was marked as ready, the button to submit it is in the same place.
      ignoredDoublePress(':is([data-flyer-action], [data-open-action]) [type=submit]'),
      {
        on: 'click',
        hook: '[data-flyer-file], [data-open-file]',
        run: (pressed) => flyers().call('openFile', pressed),
      },
    ],
  };
};
