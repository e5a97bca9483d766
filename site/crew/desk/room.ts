/** The production desk: Today and the pages around it. */
import { textsOf } from '../../kit/forms/form-values.ts';
import type { Listener, OpenRoom, Route } from '../../kit/room.ts';
import { pickView } from '../shared/picked-view.ts';
import type { DeskUI } from './desk.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    desk: DeskUI;
  }
}

const keys = 'today approvals shows crew create getting-started todays-shows search phase-reports'.split(' ');

export const openRoom: OpenRoom = (shell) => {
  const desk = () => shell.screen('desk');
  /** These forms store nothing: they choose what is looked at. */
  const asking = (hook: string, run: (data: FormData, form: HTMLElement) => unknown): Listener => ({
    on: 'submit',
    hook,
    stops: true,
    run: (form) => run(new FormData(form as HTMLFormElement), form),
  });
  return {
    name: 'production desk',
    screens: { desk: async () => (await import('./desk.ts')).createDeskUI(shell) },
    routes: keys.map(
      (key): Route => ({
        path: `work/${key}`,
        screen: 'desk',
        catalogue: 'none',
        draw: (visit) => desk().call('page', visit),
      }),
    ),
    guarded: ['[data-new-roster-dialog]'],
    listeners: [
      asking('[data-show-list-filters]', () => {}),
      asking('[data-desk-search]', (data) => desk().call('remember', { search: textsOf(data, 'q', 'kind') })),
      asking('[data-phase-report-filters]', (data) =>
        desk().call('remember', { reports: textsOf(data, 'show', 'phase', 'type'), page: 1 }),
      ),
      asking('[data-desk-open-view]', (data, { dataset }) => {
        const { show } = textsOf(data, 'show');
        if (!show) return;
        pickView(show, dataset.deskOpenView ?? '');
        shell.go(`#/work/show/${encodeURIComponent(show)}/tasks`);
      }),
      {
        on: 'click',
        hook: '[data-report-page]',
        run: ({ dataset }) => desk().call('remember', { page: Number(dataset.reportPage) }),
      },
    ],
    steps: [
      { at: 'leaving', name: 'production desk', run: () => desk().current()?.leave() },
      { at: 'drawn', name: 'production desk', run: (drawn) => desk().current()?.arrive(drawn) },
    ],
  };
};
