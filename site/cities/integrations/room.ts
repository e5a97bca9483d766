/** Integration Health: the state of the outside sources, their import previews, and open decisions. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { Integrations } from './integrations.ts';

/**
 * Merges the screen into the shared `Screens` type, so that `shell.screen('integrations')` is
 * typed. The import above is type-only and does not load the screen's code.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    integrations: Integrations;
  }
}

/**
 * The screen's module is imported only when its loader is called. The import form matches both
 * form hooks, so the narrower `apply` hook is listed before the general one.
 */
export const openRoom: OpenRoom = (shell) => {
  // Asks the shell at each use, so nothing here holds on to the screen.
  const health = () => shell.screen('integrations');
  return {
    name: 'integrations',
    screens: { integrations: async () => (await import('./integrations.ts')).createIntegrations(shell) },
    routes: [
      route({
        path: 'integrations/:provider?',
        catalogue: 'none',
        screen: 'integrations',
        draw: async (visit) => shell.staffFrame('integrations', await health().call('page', visit)),
      }),
    ],
    forms: [
      deferredForm('[data-integration-form=apply]', async () => (await health().ready()).apply),
      deferredForm('[data-integration-form]', async () => (await health().ready()).decision),
    ],
    listeners: [
      {
        on: 'click',
        hook: 'button[data-integration]',
        run: (button) => health().call('press', button as HTMLButtonElement),
      },
    ],
    guarded: ['[data-integration-form]'],
  };
};
