/** Show series, community prompts and co-publication, and the links to them that join other rooms' pages. */
import { deferredForm } from '../../kit/deferred.ts';
import type { Room, ScreenHelpers } from '../../kit/room.ts';
import { leadingBack } from '../shared/open-page.ts';
import { linkSteps } from './page-links.ts';
import type { RoadmapWorkflows } from './roadmap-workflows.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    roadmap: RoadmapWorkflows;
  }
}

export const roadmapRows = (shell: ScreenHelpers) => {
  const roadmap = () => shell.screen('roadmap');
  const route = { catalogue: 'none', screen: 'roadmap' } as const;
  return {
    screens: { roadmap: async () => (await import('./roadmap-workflows.ts')).createRoadmapWorkflows(shell) },
    routes: [
      {
        ...route,
        path: 'series',
        for: 'everyone',
        failed: leadingBack('#/series', 'Show series'),
        draw: ({ id = '', query }) => roadmap().call('series', id, query.get('manage') === '1'),
      },
      {
        ...route,
        path: 'prompts',
        for: 'everyone',
        failed: leadingBack('#/prompts', 'All prompts'),
        draw: ({ id = '' }) => roadmap().call('prompts', id),
      },
      { ...route, path: 'co-publication', draw: ({ id = '' }) => roadmap().call('coPublications', id) },
    ],
    forms: [
      deferredForm('[data-roadmap-form]', async () => (await import('./roadmap-sending.ts')).roadmapSending(shell)),
    ],
    guarded: ['[data-roadmap-form]'],
    steps: linkSteps(shell),
  } satisfies Partial<Room>;
};
