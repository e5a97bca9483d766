/** Booking contacts. The contact forms are sent by the desk's forms room. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { ContactsUI } from './contacts.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    contacts: ContactsUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const contacts = () => shell.screen('contacts');
  return {
    name: 'contacts',
    screens: { contacts: async () => (await import('./contacts.ts')).createContactsUI(shell) },
    routes: [
      {
        path: 'work/directory',
        catalogue: 'none',
        screen: 'contacts',
        draw: (visit) => contacts().call('page', visit),
      },
    ],
    forms: [
      { form: '[data-agency-search="directory"]', passing: true, send: (_, data) => contacts().call('search', data) },
      deferredForm('[data-booking-roster-edit]', async () => (await contacts().ready()).override),
    ],
    guarded: ['[data-booking-roster-edit]'],
  };
};
