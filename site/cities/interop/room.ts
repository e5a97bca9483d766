/** Connections & handoffs for administrators, and the calendar and exports for whoever works on shows. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { InteropTools } from './interop-tools.ts';

/**
 * Registers the two routes and the forms of this area, and loads the screen's code only when it is
 * needed. Both routes draw through the one `interopTools` screen, and the forms get their senders
 * from it once it is ready. The type added to `Screens` lets the shell know that screen by name.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    interopTools: InteropTools;
  }
}

/**
 * The calendar form also matches the general `[data-interop-form]` selector. It therefore has its
 * own entry ahead of that one, and is excluded from the guarded forms.
 */
const calendar = '[data-interop-form=public]';

export const openRoom: OpenRoom = (shell) => {
  const tools = () => shell.screen('interopTools');
  const page = { catalogue: 'none', screen: 'interopTools' } as const;
  return {
    name: 'interop',
    screens: { interopTools: async () => (await import('./interop-tools.ts')).createInteropTools(shell) },
    routes: [
      route({
        ...page,
        path: 'integrations/connections/:connection?',
        draw: async (visit) => shell.staffFrame('integrations', await tools().call('connections', visit)),
      }),
      route({ ...page, path: 'work/exports/:tab?/:show?', draw: (visit) => tools().call('exports', visit) }),
    ],
    forms: [
      deferredForm(calendar, async () => (await tools().ready()).calendar),
      deferredForm('[data-interop-form]', async () => (await tools().ready()).reviewed),
    ],
    guarded: [`[data-interop-form]:not(${calendar})`],
  };
};
