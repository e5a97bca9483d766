/** A published editorial, as members read it. */
import { path } from '../../kit/answers.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { EditorialStory } from '../../records/story-records.ts';

export const openRoom: OpenRoom = ({ api, screen }) => ({
  name: 'editorial',
  routes: [
    {
      path: 'editorial/:',
      catalogue: 'none',
      async draw(visit) {
        const { id = '' } = visit;
        const [{ publicEditorial }, story] = await Promise.all([
          import('./editorial-page.ts'),
          api<EditorialStory>(path`/editorial/${id}`),
        ]);
        return story.resource
          ? screen('sceneResources').call('page', 'resources', id, '', visit)
          : publicEditorial(story);
      },
    },
  ],
});
