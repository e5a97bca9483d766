/** The staffing manager: many offers for one show in one batch. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { StaffingDesk } from './crew-staffing-desk.ts';

/**
 * Adds the desk's type to the shared `Screens`, so that `shell.screen('staffing')` is typed.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    staffing: StaffingDesk;
  }
}

export const openRoom: OpenRoom = (shell) => {
  // A function, so the screen is looked up at each use. The desk's code comes with the dynamic
  // import below, which is why it is imported above as a type only.
  const staffing = () => shell.screen('staffing');
  return {
    name: 'staffing',
    screens: { staffing: async () => (await import('./crew-staffing-desk.ts')).createStaffingDesk(shell) },
    routes: [
      {
        path: 'work/staff/staffing',
        catalogue: 'none',
        screen: 'staffing',
        draw: (visit) => staffing().call('page', visit),
      },
    ],
    forms: [deferredForm('[data-staffing-offers]', async () => (await staffing().ready()).form)],
    guarded: ['[data-staffing-offers]'],
  };
};
