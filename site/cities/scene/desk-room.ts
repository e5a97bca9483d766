/** The same family inside Crew HQ: its pages of the Admin Desk, a show's learnings and a video's companion clip. */
import type { OpenRoom, Route } from '../../kit/room.ts';

export const openRoom: OpenRoom = ({ screen }) => ({
  name: 'scene desk',
  routes: [
    ...(['resources', 'opportunities'] as const).map(
      (kind): Route => ({
        path: `admin/${kind}`,
        catalogue: 'none',
        screen: 'sceneResources',
        draw: (visit) =>
          screen('sceneResources').call('page', kind, visit.section ? 'edit' : 'manage', visit.section, visit),
      }),
    ),
    ...(['learnings', 'companion'] as const).map(
      (tool): Route => ({
        path: `work/${tool}`,
        catalogue: 'none',
        screen: 'roadmap',
        draw: ({ section = '' }) => screen('roadmap').call(tool, section),
      }),
    ),
  ],
});
