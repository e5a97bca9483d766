/** The work pages: the board, a production, an assignment, the request for a show, and the defaults of new shows. */
import type { OpenRoom, Route } from '../../kit/room.ts';
import type { WorkspaceUI } from './workspace.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    workspace: WorkspaceUI;
  }
}

const paths = [
  'work/board',
  'work/new-show',
  'work/presets',
  'work/rules',
  'work/templates',
  'production/:',
  'assignment/:',
];

export const openRoom: OpenRoom = (shell) => ({
  name: 'work pages',
  screens: {
    workspace: async () => (await import('./workspace.ts')).workspaceWithTools(shell),
  },
  routes: paths.map(
    (path): Route => ({
      path,
      screen: 'workspace',
      catalogue: 'none',
      draw: ({ page, id, section, query }) => shell.screen('workspace').call('page', page, id, section, query),
    }),
  ),
  guarded: ['[data-work-form]'],
});
