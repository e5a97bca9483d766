/** Booking contacts. The operations desk's forms room sends the contact forms. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { ContactsUI } from './contacts.ts';

/**
 * Lets the type checker know what `shell.screen('contacts')` returns.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    contacts: ContactsUI;
  }
}

/**
 * The contacts screen is imported above as a type only. Its code comes in through the dynamic
 * import under `screens`, so this description can be read without loading it.
 */
export const openRoom: OpenRoom = (shell) => {
  // A function, so that the screen is looked up at each use and not while the room is being
  // described.
  const contacts = () => shell.screen('contacts');
  const page = { catalogue: 'none', screen: 'contacts' } as const;
  return {
    name: 'contacts',
    screens: { contacts: async () => (await import('./contacts.ts')).createContactsUI(shell) },
    routes: [
      { ...page, path: 'work/directory', draw: (visit) => contacts().call('page', visit) },
      route({
        ...page,
        path: 'work/directory/band/:band',
        // The plain directory route calls the same method without a band.
        draw: (visit) => contacts().call('page', visit, visit.params.band),
      }),
    ],
    forms: [
      {
        form: '[data-agency-search="directory"]',
        staysUnsaved: true,
        send: (_, data) => contacts().call('search', data),
      },
      deferredForm('[data-booking-roster-edit]', async () => (await contacts().ready()).override),
    ],
    guarded: ['[data-booking-roster-edit]'],
  };
};
