/** Pay & finance: a member's own pay, and the private ledger of a show. */
import type { OpenRoom } from '../../kit/room.ts';
import type { FinanceUI } from './finance-workspace.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    finance: FinanceUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const finance = () => shell.screen('finance');
  return {
    name: 'finance',
    screens: { finance: async () => (await import('./finance-workspace.ts')).createFinanceUI(shell) },
    routes: [
      {
        path: 'work/finance',
        catalogue: 'none',
        screen: 'finance',
        draw: (visit) => finance().call('page', visit),
        failed(failure) {
          const page = finance().current()?.failed(failure);
          if (!page) throw failure;
          return page;
        },
      },
    ],
  };
};
