/** A published editorial for members. */
import { path } from '../../kit/answers.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { EditorialStory } from '../../records/story-records.ts';

export const openRoom: OpenRoom = ({ api, screen }) => ({
  name: 'editorial',
  routes: [
    route({
      path: 'editorial/:story',
      catalogue: 'none',
      async draw(visit) {
        // The page module and the story are requested side by side, so neither waits for the
        // other. If either fails, the whole draw rejects.
        const [{ publicEditorial }, story] = await Promise.all([
          import('./editorial-page.ts'),
          api<EditorialStory>(path`/editorial/${visit.params.story}`),
        ]);
        // A story with a truthy `resource` is handed to another screen under the same id.
        return story.resource
          ? screen('sceneResources').call('page', 'resources', { record: visit.params.story }, visit)
          : publicEditorial(story);
      },
    }),
  ],
});
