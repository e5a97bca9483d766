/** Pay & finance: a member's own pay, and the private ledger of a show. */
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { FinanceUI } from './finance-workspace.ts';

/**
 * Declaration merging adds the finance key to the shared Screens type, so the lookup by that name
 * below is typed as FinanceUI. It exists for the type checker alone and loads nothing.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    finance: FinanceUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  // The lookup is a function because the screen's code arrives through a dynamic import; it runs
  // at drawing or failure time, not while the room is being opened.
  const finance = () => shell.screen('finance');
  const page = {
    catalogue: 'none',
    screen: 'finance',
    // The page on show gets the first chance to turn a failure into a notice. With no current
    // page, or no notice from it, the failure is thrown again so it is not swallowed here.
    failed(failure: unknown) {
      const notice = finance().current()?.failed(failure);
      if (!notice) throw failure;
      return notice;
    },
  } as const;
  return {
    name: 'finance',
    screens: { finance: async () => (await import('./finance-workspace.ts')).createFinanceUI(shell) },
    routes: [
      { ...page, path: 'work/finance', draw: (visit) => finance().call('list', visit) },
      route({ ...page, path: 'work/finance/show/:show', draw: (visit) => finance().call('show', visit) }),
      route({ ...page, path: 'work/finance/show/:show/line/:line?', draw: (visit) => finance().call('line', visit) }),
      route({
        ...page,
        path: 'work/finance/show/:show/settlement',
        draw: (visit) => finance().call('settlement', visit),
      }),
    ],
  };
};
