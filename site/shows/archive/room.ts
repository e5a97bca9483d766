/** The archive: past shows whose history was approved for members to read. */
import { path } from '../../kit/answers.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';

export const openRoom: OpenRoom = ({ api, go }) => ({
  name: 'show archive',
  routes: [
    route({
      path: 'archive/:show?',
      catalogue: 'none',
      // The page module is imported when the route is drawn, so its code and stylesheet are not
      // loaded with the room.
      draw: async (visit) => (await import('./show-archive.ts')).archivePage(api, visit),
    }),
  ],
  forms: [
    {
      form: '[data-co-action="archive_filters"]',
      staysUnsaved: true,
      // The search lives in the address: the trimmed words become `q`, which `archivePage` hands
      // to the server.
      send: (_, data) => go(path`#/archive?q=${String(data.get('q')).trim()}`),
    },
  ],
  guarded: ['.show-archive [data-show-correction]'],
});
