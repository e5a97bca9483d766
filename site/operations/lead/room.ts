/** The Lead Desk: the shows that a lead, a supervisor or a staffer follows. */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { LeadDeskUI } from './lead-desk.ts';

/**
 * Registers the desk's two routes and three kinds of form with the shell, all served by one
 * screen. Its code is imported when the screen's factory runs, so opening the room does not load
 * it. Routes and forms then reach that screen through the shell under the name declared here.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    leadDesk: LeadDeskUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const desk = () => shell.screen('leadDesk');
  const page = { catalogue: 'none', screen: 'leadDesk' } as const;
  // Waits until the desk is ready before it picks the handler, since the handlers live in the
  // lazily imported screen.
  const form = (hook: string, name: keyof LeadDeskUI['forms']) =>
    deferredForm(hook, async () => (await desk().ready()).forms[name]);
  // The bare data-lead-action selector also matches the filter and handoff forms, so those two
  // stand before it.
  return {
    name: 'lead desk',
    screens: { leadDesk: async () => (await import('./lead-desk.ts')).createLeadDeskUI(shell) },
    routes: [
      { ...page, path: 'work/lead', draw: (visit) => desk().call('overview', visit) },
      route({ ...page, path: 'work/lead/:show', draw: (visit) => desk().call('show', visit) }),
    ],
    forms: [
      form('[data-lead-action^="filter-"]', 'filter'),
      form('[data-lead-action="handoff-preview"]', 'handoff'),
      form('[data-lead-action]', 'write'),
    ],
  };
};
