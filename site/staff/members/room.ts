/** The Member Desk: the directory, the access list and each member's page. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { MemberDesk } from './member-desk.ts';

/**
 * Adds this screen to the shared Screens interface for the type checker, so its name and type are
 * known wherever that interface is used.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    memberDesk: MemberDesk;
  }
}

/**
 * Join without an argument puts commas between the parts, so two names give one selector list that
 * matches either form.
 */
const kinds = (...names: string[]): string => names.map((name) => `[data-mm-form="${name}"]`).join();

/**
 * Used twice below: to bind the filter forms, and to exclude them from the guarded ones, so a
 * changed filter does not count as an unsaved edit.
 */
const filters = kinds('search', 'attendance-filters');

export const openRoom: OpenRoom = (shell) => {
  // A function, so the screen is looked up at each use and not when the room is opened.
  const desk = () => shell.screen('memberDesk');
  const page = { catalogue: 'none', screen: 'memberDesk' } as const;
  // Waits for the desk before reading its forms, since the desk's module is imported on demand.
  const form = (hook: string, name: keyof MemberDesk['forms']) =>
    deferredForm(hook, async () => (await desk().ready()).forms[name]);
  // The last form selector also matches the filter and test-account forms, so the more specific
  // ones are listed before it.
  return {
    name: 'members',
    screens: { memberDesk: async () => (await import('./member-desk.ts')).createMemberDesk(shell) },
    routes: [
      route({ ...page, path: 'admin/members/:member?/:tab?', draw: (visit) => desk().call('page', visit, 'members') }),
      route({ ...page, path: 'admin/access/:member?/:tab?', draw: (visit) => desk().call('page', visit, 'access') }),
    ],
    forms: [
      form(filters, 'filters'),
      form(kinds('test-create', 'test-edit'), 'testAccount'),
      form('[data-customization-form]', 'customization'),
      form('[data-mm-form]', 'change'),
    ],
    // The permission editor's dialog is closed while its preview is read. Its changes still count as unsaved.
    guarded: [`[data-mm-form]:not(${filters})`, '[data-mm-permissions]', '[data-customization-form]'],
  };
};
