/**
 * The workspace of one show. The Tasks and Show sheet tabs belong to other rooms, which pass their content to its
 * `page`.
 */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { ShowWorkspace } from './show-workspace.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    showWorkspace: ShowWorkspace;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const workspace = () => shell.screen('showWorkspace');
  return {
    name: 'show workspace',
    screens: { showWorkspace: async () => (await import('./show-workspace.ts')).createShowWorkspace(shell) },
    routes: [
      route({
        path: 'work/show/:show/:tab?/:focus?',
        screen: 'showWorkspace',
        catalogue: 'none',
        draw: (visit) => workspace().call('page', visit, visit.params.tab),
      }),
    ],
    guarded: ['[data-occurrence-form]'],
    forms: [
      deferredForm('[data-promoter-team]', async () => (await import('./promoter-team.ts')).promoterTeamForm(shell)),
      deferredForm('[data-occurrence-form]', async () =>
        (await import('../../money/shared/show-occurrence.ts')).occurrenceForm(shell),
      ),
    ],
    listeners: [{ on: 'click', hook: '[data-desk-pin]', run: (button) => workspace().call('pin', button) }],
    steps: [
      { at: 'leaving', name: 'show workspace', run: () => workspace().current()?.leave() },
      // Runs after the tab's own room has placed its sections.
      { at: 'drawn', place: 60, name: 'show workspace', run: (drawn) => workspace().current()?.arrive(drawn) },
    ],
  };
};
