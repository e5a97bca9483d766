/** The scene's pages inside Crew HQ: those of the Admin Desk, a show's learnings and a video's companion clip. */
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';

const listing = { catalogue: 'none', screen: 'sceneResources' } as const;
/**
 * This room only uses the `roadmap` screen; its type is declared beside the roadmap rows.
 */
const tool = { catalogue: 'none', screen: 'roadmap' } as const;

export const openRoom: OpenRoom = ({ screen }) => ({
  name: 'scene desk',
  routes: [
    {
      ...listing,
      path: 'admin/resources',
      draw: (visit) => screen('sceneResources').call('manage', 'resources', visit),
    },
    route({
      ...listing,
      path: 'admin/resources/:resource',
      // `new` arrives here as the resource as well: the list's "Create resource" button leads to
      // `admin/resources/new`.
      draw: (visit) => screen('sceneResources').call('edit', 'resources', visit.params.resource, visit),
    }),
    {
      ...listing,
      path: 'admin/opportunities',
      draw: (visit) => screen('sceneResources').call('manage', 'opportunities', visit),
    },
    route({
      ...listing,
      path: 'admin/opportunities/:opportunity',
      draw: (visit) => screen('sceneResources').call('edit', 'opportunities', visit.params.opportunity, visit),
    }),
    route({
      ...tool,
      path: 'work/learnings/:show?',
      // The parameter is optional on purpose of the address alone: a bare `work/learnings` still
      // reaches the workflow, which answers with a 404 that says where to open the tool.
      draw: ({ params }) => screen('roadmap').call('learnings', params.show),
    }),
    route({
      ...tool,
      path: 'work/companion/:project?',
      // Without a project the workflow refuses in the same way and points to a video project.
      draw: ({ params }) => screen('roadmap').call('companion', params.project),
    }),
  ],
});
