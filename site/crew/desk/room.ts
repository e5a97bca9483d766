/** The production desk: Today and the pages around it. */
import { textsOf } from '../../kit/forms/form-values.ts';
import { route } from '../../kit/places.ts';
import type { Listener, OpenRoom } from '../../kit/room.ts';
import { pickView } from '../shared/picked-view.ts';
import type { DeskUI } from './desk.ts';

/**
 * Adds the desk to the shared list of screens, so that `shell.screen('desk')` and the calls on it
 * are checked against the real methods.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    desk: DeskUI;
  }
}

/**
 * Connects the addresses and events to the desk: routes call `page`, the search, the report
 * filters and the pager call `remember`, and the steps call `arrive` after drawing and `leave` on
 * the way out. The form of the show list has an empty handler, because show-list.ts already
 * filters on each input.
 */
export const openRoom: OpenRoom = (shell) => {
  const desk = () => shell.screen('desk');
  const page = { catalogue: 'none', screen: 'desk' } as const;
  /** These forms store nothing: they only choose what is shown. */
  const asking = (hook: string, run: (data: FormData, form: HTMLElement) => unknown): Listener => ({
    on: 'submit',
    hook,
    stops: true,
    run: (form) => run(new FormData(form as HTMLFormElement), form),
  });
  return {
    name: 'production desk',
    screens: { desk: async () => (await import('./desk.ts')).createDeskUI(shell) },
    routes: [
      { ...page, path: 'work/today', draw: (visit) => desk().call('page', visit, 'today') },
      { ...page, path: 'work/approvals', draw: (visit) => desk().call('page', visit, 'approvals') },
      { ...page, path: 'work/shows', draw: (visit) => desk().call('page', visit, 'shows') },
      { ...page, path: 'work/crew', draw: (visit) => desk().call('page', visit, 'crew') },
      route({
        ...page,
        path: 'work/create/:show?',
        draw: (visit) => desk().call('page', visit, 'create', visit.params.show),
      }),
      { ...page, path: 'work/getting-started', draw: (visit) => desk().call('page', visit, 'getting-started') },
      { ...page, path: 'work/todays-shows', draw: (visit) => desk().call('page', visit, 'todays-shows') },
      { ...page, path: 'work/search', draw: (visit) => desk().call('page', visit, 'search') },
      route({
        ...page,
        path: 'work/phase-reports/:report?',
        draw: (visit) => desk().call('page', visit, 'phase-reports', visit.params.report),
      }),
    ],
    guarded: ['[data-new-roster-dialog]'],
    listeners: [
      asking('[data-show-list-filters]', () => {}),
      asking('[data-desk-search]', (data) => desk().call('remember', { search: textsOf(data, 'q', 'kind') })),
      asking('[data-phase-report-filters]', (data) =>
        desk().call('remember', { reports: textsOf(data, 'show', 'phase', 'type'), page: 1 }),
      ),
      asking('[data-desk-open-view]', (data, { dataset }) => {
        const { show } = textsOf(data, 'show');
        // Without a chosen show there is no address to go to, so the page stays as it is.
        if (!show) return;
        // Picks the view before the address changes, so that the choice is made by the time the
        // tasks open. The id is encoded below, because a slash in it would split the address:
        // `s/1` becomes `s%2F1`.
        pickView(show, dataset.deskOpenView ?? '');
        shell.go(`#/work/show/${encodeURIComponent(show)}/tasks`);
      }),
      {
        on: 'click',
        hook: '[data-report-page]',
        // Attributes hold text, while the remembered page is a number. The filters are not passed
        // and so stay as they are.
        run: ({ dataset }) => desk().call('remember', { page: Number(dataset.reportPage) }),
      },
    ],
    steps: [
      { at: 'leaving', name: 'production desk', run: () => desk().current()?.leave() },
      { at: 'drawn', name: 'production desk', run: (drawn) => desk().current()?.arrive(drawn) },
    ],
  };
};
