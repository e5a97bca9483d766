/** A published editorial, as members read it. */
import { path } from '../../kit/answers.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { EditorialStory } from '../../records/story-records.ts';

export const openEditorialRoom: OpenRoom = ({ api }) => ({
  name: 'editorial',
  routes: [
    {
      path: 'editorial/:',
      catalogue: 'none',
      async draw({ id = '' }) {
        const [{ publicEditorial }, story] = await Promise.all([
          import('./editorial-page.ts'),
          api<EditorialStory>(path`/editorial/${id}`),
        ]);
        return publicEditorial(story);
      },
    },
  ],
});
