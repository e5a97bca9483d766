/** The scene's own pages. Anybody reads resources and opportunities; replying and editing are for members. */
import { path } from '../../kit/answers.ts';
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom, Route } from '../../kit/room.ts';
import { roadmapRows } from '../roadmap/roadmap-rows.ts';
import { leadingBack } from '../shared/open-page.ts';
import type { SceneResources } from './scene-resources.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    sceneResources: SceneResources;
  }
}

const forMembers = /^(?:(?:manage|edit)\/|[^/]*\/(?:respond|report|correction)$)/;

/** Resources are maintained at the Admin Desk. */
const moved: Route[] = [
  { path: 'resources/manage', for: 'everyone', draw: (visit) => visit.redirect('#/admin/resources') },
  {
    path: 'resources/edit',
    for: 'everyone',
    draw: (visit) => visit.redirect(path`#/admin/resources/${visit.section ?? 'new'}`),
  },
];

export const openRoom: OpenRoom = (shell) => {
  const screen = () => shell.screen('sceneResources');
  const routes = (['resources', 'opportunities'] as const).flatMap((kind): Route[] => {
    const route: Route = {
      path: kind,
      catalogue: 'none',
      screen: 'sceneResources',
      draw: (visit) => screen().call('page', kind, visit.id, visit.section, visit),
    };
    const open: Route = {
      ...route,
      for: 'everyone',
      when: ({ id = '', section = '' }) => !forMembers.test(`${id}/${section}`),
      failed: leadingBack(`#/${kind}`, `Back to ${kind}`),
    };
    return [open, route];
  });
  const roadmap = roadmapRows(shell);
  return {
    name: 'scene',
    screens: {
      ...roadmap.screens,
      sceneResources: async () => (await import('./scene-resources.ts')).createSceneResources(shell),
    },
    routes: [...routes, ...moved, ...roadmap.routes],
    forms: [
      ...roadmap.forms,
      deferredForm('[data-sr-form="filters"]', async () =>
        (await import('../../staff/shared/desk-fields.ts')).filterForm(shell.go),
      ),
      deferredForm('[data-sr-form="resource"], [data-sr-form="opportunity"]', () => screen().call('saveForm')),
      deferredForm('[data-sr-form]', async () => (await import('./reply-page.ts')).replyForm(shell)),
    ],
    guarded: ['[data-sr-form]:not([data-sr-form="filters"])', ...roadmap.guarded],
    steps: roadmap.steps,
  };
};
