/** The Member Desk: the directory, the access list and each member's page. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { MemberDesk } from './member-desk.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    memberDesk: MemberDesk;
  }
}

const kinds = (...names: string[]): string => names.map((name) => `[data-mm-form="${name}"]`).join();

const filters = kinds('search', 'attendance-filters');

export const openRoom: OpenRoom = (shell) => {
  const desk = () => shell.screen('memberDesk');
  const form = (hook: string, name: keyof MemberDesk['forms']) =>
    deferredForm(hook, async () => (await desk().ready()).forms[name]);
  return {
    name: 'members',
    screens: { memberDesk: async () => (await import('./member-desk.ts')).createMemberDesk(shell) },
    routes: ['admin/members', 'admin/access'].map((path) => ({
      path,
      catalogue: 'none',
      screen: 'memberDesk',
      draw: (visit) => desk().call('page', visit),
    })),
    forms: [
      form(filters, 'filters'),
      form(kinds('test-create', 'test-edit'), 'testAccount'),
      form('[data-customization-form]', 'customization'),
      form('[data-mm-form]', 'change'),
    ],
    // The permission editor's dialog is shut while its preview is read; what is ticked there still counts.
    guarded: [`[data-mm-form]:not(${filters})`, '[data-mm-permissions]', '[data-customization-form]'],
  };
};
