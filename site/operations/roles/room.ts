/** Roles & work: a member's roles, the acts they work for and the shows they coordinate. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import { pathOf } from '../../kit/return-links.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { RoleWorkspaceUI } from './role-workspace.ts';

/**
 * Merges this screen's type into the kit's `Screens`, so that `shell.screen('roleWorkspace')` and
 * the `forms` names below are checked against `RoleWorkspaceUI`.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    roleWorkspace: RoleWorkspaceUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  // A function, so the screen is looked up when a route or form needs it, not while the room is
  // being opened.
  const roles = () => shell.screen('roleWorkspace');
  const page = { catalogue: 'none', screen: 'roleWorkspace' } as const;
  // Waits for the screen to be ready before it takes the handler from its `forms`, since the
  // screen's module is imported on demand.
  const form = (hook: string, name: keyof RoleWorkspaceUI['forms']) =>
    deferredForm(hook, async () => (await roles().ready()).forms[name]);
  // Builds the query from the given parameters alone, so whatever a caller leaves out is not
  // carried over.
  const show = (query: Record<string, string>) => shell.go(`${pathOf(location.hash)}?${new URLSearchParams(query)}`);
  return {
    name: 'roles and work',
    screens: { roleWorkspace: async () => (await import('./role-workspace.ts')).createRoleWorkspaceUI(shell) },
    routes: [
      { ...page, path: 'work/roles/$', draw: (visit) => roles().call('overview', visit) },
      route({ ...page, path: 'work/roles/artist/:band', draw: (visit) => roles().call('band', visit) }),
      route({ ...page, path: 'work/roles/show/:show', draw: (visit) => roles().call('show', visit) }),
    ],
    forms: [
      form('[data-role-action^="filter"]', 'filter'),
      form('[data-role-action="offer-preview"]', 'offer'),
      form('[data-role-action="advance"]', 'advance'),
      form('[data-role-action="visit"]', 'visit'),
    ],
    listeners: [
      {
        on: 'change',
        hook: '[data-role-month]',
        // While the year is being typed, the value begins with zeros.
        takes: (field) => !(field as HTMLInputElement).value.startsWith('0'),
        // Passes no `day`, so choosing a month also ends the choice of a day.
        run: (field) => show({ month: (field as HTMLInputElement).value }),
      },
      {
        on: 'click',
        hook: '[data-role-day]',
        // The month is cut from the day, `2027-05-03` giving `2027-05`, so the calendar stays on
        // the month of the chosen day.
        run: ({ dataset: { roleDay: day = '' } }) => show({ day, month: day.slice(0, 7) }),
      },
    ],
  };
};
