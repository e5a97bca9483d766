/** The Lead Desk: the shows that a lead, a supervisor or a staffer follows. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { LeadDeskUI } from './lead-desk.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    leadDesk: LeadDeskUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const desk = () => shell.screen('leadDesk');
  const form = (hook: string, name: keyof LeadDeskUI['forms']) =>
    deferredForm(hook, async () => (await desk().ready()).forms[name]);
  return {
    name: 'lead desk',
    screens: { leadDesk: async () => (await import('./lead-desk.ts')).createLeadDeskUI(shell) },
    routes: [{ path: 'work/lead', screen: 'leadDesk', catalogue: 'none', draw: (visit) => desk().call('page', visit) }],
    forms: [
      form('[data-lead-action^="filter-"]', 'filter'),
      form('[data-lead-action="handoff-preview"]', 'handoff'),
      form('[data-lead-action]', 'write'),
    ],
  };
};
