/** Show series, community prompts and co-publication, with the links to them on other rooms' pages. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { Room, ScreenHelpers } from '../../kit/room.ts';
import { leadingBack } from '../shared/open-page.ts';
import { linkSteps } from './page-links.ts';
import type { RoadmapWorkflows } from './roadmap-workflows.ts';

/**
 * Adds the `roadmap` key to the kit's `Screens` by declaration merging, so that calls on this
 * screen are checked against its real methods. The import above is type-only and leaves nothing at
 * run time, so the workflows still load on demand.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    roadmap: RoadmapWorkflows;
  }
}

export const roadmapRows = (shell: ScreenHelpers) => {
  // Looks the screen up anew in each `draw`, not while these rows are being built.
  const roadmap = () => shell.screen('roadmap');
  const page = { catalogue: 'none', screen: 'roadmap' } as const;
  return {
    screens: { roadmap: async () => (await import('./roadmap-workflows.ts')).createRoadmapWorkflows(shell) },
    routes: [
      route({
        ...page,
        path: 'series/:series?',
        for: 'everyone',
        failed: leadingBack('#/series', 'Show series'),
        // A missing `:series` becomes an empty text, which the workflow takes as the list.
        // Managing needs exactly `manage=1`: with `manage=true` the public view opens.
        draw: ({ params, query }) => roadmap().call('series', params.series ?? '', query.get('manage') === '1'),
      }),
      route({
        ...page,
        path: 'prompts/:prompt?',
        for: 'everyone',
        failed: leadingBack('#/prompts', 'All prompts'),
        draw: ({ params }) => roadmap().call('prompts', params.prompt),
      }),
      route({
        ...page,
        path: 'co-publication/:post?',
        draw: ({ params }) => roadmap().call('coPublications', params.post),
      }),
    ],
    forms: [
      deferredForm('[data-roadmap-form]', async () => (await import('./roadmap-sending.ts')).roadmapSending(shell)),
    ],
    guarded: ['[data-roadmap-form]'],
    steps: linkSteps(shell),
  } satisfies Partial<Room>;
};
