/** The rehearsal polls of a band. The band's workspace asks for their page. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { BandRehearsalsUI } from './band-rehearsals.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    rehearsals: BandRehearsalsUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  // Every press and edit happens on a page that this screen has drawn, so the screen is loaded.
  const drawn = () => shell.screen('rehearsals').current();
  return {
    name: 'rehearsals',
    screens: { rehearsals: async () => (await import('./band-rehearsals.ts')).createBandRehearsalsUI(shell) },
    forms: [deferredForm('[data-rehearsal-form]', async () => (await shell.screen('rehearsals').ready()).form)],
    // The editors keep their typing themselves.
    guarded: ['[data-rehearsal-form]:not([data-rehearsal-form="edit"], [data-rehearsal-form="reschedule"])'],
    listeners: [
      {
        on: 'click',
        hook: '[data-rehearsal]',
        stops: true,
        run: (pressed) => drawn()?.press(pressed as HTMLButtonElement),
      },
      {
        on: 'input',
        hook: '[data-rehearsal-form] :is([name], [data-clock-input])',
        run: (field) => drawn()?.typed(field as HTMLSelectElement),
      },
    ],
  };
};
