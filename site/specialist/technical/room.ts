/*
 * Connects the addresses, forms and buttons of the technical desk. The list of shifts is drawn
 * right here from the server's answer, while packet pages, their clicks and their forms are passed
 * to the `technical` screen. That screen's module is imported when the screen is created, so only
 * its type may be imported at the top.
 */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { TechnicalShiftList } from '../../records/technical-records.ts';
import type { TechnicalUI } from './crew-technical.ts';
import { failedPage, shiftList } from './technical-frame.ts';

/**
 * Adds the screen's type to the shared interface, so that calls such as `page` and `press` are
 * checked by name and argument.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    technical: TechnicalUI;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const technical = () => shell.screen('technical');
  const packet = { catalogue: 'none', screen: 'technical', failed: failedPage } as const;
  return {
    name: 'technical',
    screens: { technical: async () => (await import('./crew-technical.ts')).createTechnicalUI(shell) },
    routes: [
      {
        path: 'work/technical',
        catalogue: 'none',
        // The query of the address goes to the server as it is, including what the filter form
        // below put there.
        draw: async ({ query }) => shiftList(await shell.api<TechnicalShiftList>(`/workspace/technical?${query}`)),
        failed: failedPage,
      },
      route({ ...packet, path: 'work/technical/show/:show', draw: (visit) => technical().call('page', visit) }),
      route({
        ...packet,
        path: 'work/technical/show/:show/artist/:band',
        // Same method as for the whole show; the extra `band` parameter selects the artist's
        // packet.
        draw: (visit) => technical().call('page', visit),
      }),
    ],
    forms: [
      {
        form: '[data-tech-filter]',
        staysUnsaved: true,
        // The filter is not posted. It becomes part of the address, which leads back to the list
        // route above.
        send: (_, data) => shell.go(`#/work/technical?${new URLSearchParams([...data] as string[][])}`),
      },
      deferredForm('[data-tech-action]', async () => (await technical().ready()).action),
    ],
    listeners: [
      {
        on: 'click',
        hook: '[data-tech-print], [data-tech-download], [data-tech-file]',
        run: (pressed) => technical().call('press', pressed),
      },
    ],
    guarded: ['[data-tech-action]'],
  };
};
