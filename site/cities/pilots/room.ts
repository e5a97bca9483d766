/** Cities & operators: the private workspaces in which another city is prepared and run. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import { pathOf } from '../../kit/return-links.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { CityOperations } from './city-operations.ts';

/**
 * Connects the city pages to the shell: addresses go to named calls on one screen, and submitted
 * forms go to handlers that the same screen supplies. The screen's code is imported on demand, so
 * the imports above bring in its type alone.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    cities: CityOperations;
  }
}

/**
 * Matches by the ending of the key, so a new filter form needs a key ending in `_filters` to be
 * handled here and left out of `guarded`.
 */
const filters = '[data-city-form$=_filters]';

export const openRoom: OpenRoom = (shell) => {
  const cities = () => shell.screen('cities');
  const page = { catalogue: 'none', screen: 'cities' } as const;
  // The path with `:city/:tab?` would also fit `work/cities/review/7`, so the paths with fixed
  // words stand before it. Likewise the bare `[data-city-form]` also matches the show and
  // invitation forms and comes last.
  return {
    name: 'cities',
    screens: { cities: async () => (await import('./city-operations.ts')).createCityOperations(shell) },
    routes: [
      { ...page, path: 'work/cities', draw: (visit) => cities().call('index', visit) },
      route({
        ...page,
        path: 'work/cities/invitation/:invitation',
        draw: (visit) => cities().call('ownInvitation', visit),
      }),
      route({ ...page, path: 'work/cities/review/:review', draw: (visit) => cities().call('ownReview', visit) }),
      route({ ...page, path: 'work/cities/incoming/:city', draw: (visit) => cities().call('ownHandoff', visit) }),
      route({ ...page, path: 'work/cities/:city/:tab?', draw: (visit) => cities().call('city', visit) }),
    ],
    forms: [
      {
        form: filters,
        staysUnsaved: true,
        // The form's fields become the new query, as in `?days=30`, so filtering changes the
        // address and saves nothing.
        send: (_, data) => shell.go(`${pathOf(location.hash)}?${new URLSearchParams([...data] as string[][])}`),
      },
      deferredForm('[data-city-form=show]', async () => (await cities().ready()).newShow),
      deferredForm('[data-city-form=invitation]', async () => (await cities().ready()).invitation),
      deferredForm('[data-city-form]', async () => (await cities().ready()).reviewed),
    ],
    guarded: [`[data-city-form]:not(${filters})`],
  };
};
