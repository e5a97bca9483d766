/** The crew flow: small tools that share one address, one frame and one way of sending their forms. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { CrewFlowUI } from './crew-flow.ts';

/**
 * Adds `crewFlow` to the shared list of screens, which gives `shell.screen('crewFlow')` its type.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    crewFlow: CrewFlowUI;
  }
}

/**
 * The tools' code is imported only when the screen is first needed. `flow` is a function, so the
 * screen is looked up at each use and not while the room is being set up. Forms whose mode ends in
 * `filter` or `preview` are not guarded.
 */
export const openRoom: OpenRoom = (shell) => {
  const flow = () => shell.screen('crewFlow');
  return {
    name: 'crew flow',
    screens: { crewFlow: async () => (await import('./crew-flow.ts')).createCrewFlowUI(shell) },
    routes: [
      route({
        path: 'work/flow/:tool?/:show?',
        catalogue: 'none',
        screen: 'crewFlow',
        draw: ({ params: { tool, show } }) => flow().call('page', tool, show),
      }),
    ],
    guarded: ['.crew-flow [data-flow-form]:not([data-flow-mode$="filter"], [data-flow-mode$="preview"])'],
    forms: [deferredForm('.crew-flow [data-flow-form]', async () => (await flow().ready()).form)],
  };
};
