/** The bookers' address book. */
import * as contacts from './contacts.ts';
import * as directory from './directory.ts';
import * as sampleContacts from './sample-contacts.ts';

/**
 * The tuple keeps each module's exact type, so its stores, routes or seed stay visible.
 */
export const contactsModules = [contacts, directory, sampleContacts] as const;
