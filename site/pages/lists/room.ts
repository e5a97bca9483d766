/** The plain lists of the scene: bands, venues, and its photos. */
import { textsOf } from '../../kit/forms/form-values.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';

declare module '../../kit/room.ts' {
  interface State {
    /** The band list's genre and location; its search text is the scene search's `q`. */
    tag?: string;
    /**
     * Unset until the filter is first sent; until then bands uses MV.
     */
    bandLocation?: string;
  }
}

/**
 * The import runs when a route is drawn, so the list code and its styles load on first need; later
 * calls get the same module.
 */
const lists = () => import('./scene-lists.ts');
const photos = () => import('./galleries.ts');

export const openRoom: OpenRoom = (shell) => {
  const { state } = shell;
  return {
    name: 'scene lists',
    routes: [
      { path: 'bands', catalogue: 'new', draw: async () => (await lists()).bands(state) },
      { path: 'venues', catalogue: 'new', draw: async () => (await lists()).venues(state) },
      { path: 'galleries', draw: async () => (await photos()).galleries(state) },
      route({ path: 'gallery/:gallery', draw: async ({ params }) => (await photos()).gallery(shell, params.gallery) }),
    ],
    forms: [
      {
        form: '#band-filter',
        staysUnsaved: true,
        async send(_, data) {
          const { q, tag, location } = textsOf(data, 'q', 'tag', 'location');
          // The filter posts nothing. It stores its three values in the shared state, from which
          // bands draws, so they must be set before render.
          state.searchQuery = q;
          state.tag = tag;
          state.bandLocation = location;
          await shell.render({ again: 'read' });
        },
      },
    ],
  };
};
