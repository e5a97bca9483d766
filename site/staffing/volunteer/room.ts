/*
 * Connects the volunteer pages to the shell: their routes, forms and clicks. The list page is
 * drawn here directly from its answer, while a single task belongs to the `volunteerTask` screen,
 * whose code is imported when that screen is created. Task pages, task forms and file clicks are
 * all passed on to that one screen, so the state of the open task lives there and none is kept
 * here.
 */
import { deferredForm } from '../../kit/deferred.ts';
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { VolunteerHome } from '../../records/volunteer-records.ts';
import type { VolunteerTaskScreen } from './task.ts';
import { failedPage } from './volunteer-frame.ts';

declare module '../../kit/room.ts' {
  // Merges into the kit's own interface, which gives the name `volunteerTask` its type wherever
  // screens are looked up by name.
  interface Screens {
    volunteerTask: VolunteerTaskScreen;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const task = () => shell.screen('volunteerTask');
  return {
    name: 'volunteer',
    screens: { volunteerTask: async () => (await import('./task.ts')).createVolunteerTask(shell) },
    routes: [
      {
        path: 'work/volunteer',
        catalogue: 'none',
        async draw(visit) {
          // The page's code and its data are requested together, so neither waits for the other.
          // If one fails, the draw fails.
          const [{ volunteerHome }, list] = await Promise.all([
            import('./volunteer-home.ts'),
            shell.api<VolunteerHome>(`/workspace/volunteer?${visit.query}`),
          ]);
          return volunteerHome(list, visit);
        },
        failed: failedPage,
      },
      route({
        path: 'work/volunteer/shift/:shift',
        catalogue: 'none',
        screen: 'volunteerTask',
        draw: (visit) => task().call('page', visit),
        failed: failedPage,
      }),
    ],
    forms: [
      {
        form: '[data-vol-filter]',
        staysUnsaved: true,
        // The filter writes nothing: its fields become the query of the address, which the list
        // route then passes to the API.
        send: (_, data) => shell.go(`#/work/volunteer?${new URLSearchParams([...data] as string[][])}`),
      },
      deferredForm('[data-vol-action]', async () => (await task().ready()).action),
    ],
    listeners: [
      // Without a connection the current page stays: its brief and route are all that the worker has.
      { on: 'click', hook: '[data-vol-refresh]', run: () => shell.render({ again: 'read' }) },
      { on: 'click', hook: '[data-vol-file], [data-vol-artwork]', run: (pressed) => task().call('openFile', pressed) },
    ],
  };
};
