/** The production calendar. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { CalendarHome } from './calendar-home.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    calendar: CalendarHome;
  }
}

const within = (hook: string): string => `[data-work-calendar] ${hook}`;
const assignForm = '[data-work-form="assign-promoter"]';

export const openRoom: OpenRoom = (shell) => {
  const calendar = () => shell.screen('calendar').current();
  return {
    name: 'calendar',
    screens: { calendar: async () => (await import('./calendar-home.ts')).createCalendarHome(shell) },
    routes: [
      {
        path: 'work/$',
        screen: 'calendar',
        catalogue: 'none',
        draw: (visit) => shell.screen('calendar').call('page', visit),
      },
    ],
    steps: [
      {
        at: 'placing',
        name: 'today on a phone',
        // There a month is a list, and its first days are over.
        run({ root, returning }) {
          const today = root.querySelector('[data-calendar-cell][aria-current="date"]');
          if (!today || returning || !matchMedia('(width <= 640px)').matches) return false;
          today.scrollIntoView({ block: 'start', behavior: 'instant' });
          const range = root.querySelector('.kx-calendar-range');
          import('../../kit/page/rest-clear.ts').then(({ restClear }) => restClear(range)).catch(() => {});
          return true;
        },
      },
    ],
    guarded: [assignForm],
    forms: [deferredForm(assignForm, async () => (await import('./assign-promoter.ts')).assignPromoterForm(shell))],
    listeners: [
      { on: 'click', hook: within('[data-work-action]'), run: (button) => calendar()?.press(button) },
      {
        on: 'click',
        hook: '[data-calendar-cell]',
        takes: (_, { target }) => !(target as Element).closest('a, button'),
        run: (cell) => calendar()?.pressCell(cell),
      },
      { on: 'change', hook: within(':is(input, select)'), run: (field) => calendar()?.change(field) },
      { on: 'input', hook: '[data-calendar-filter]', run: (form) => calendar()?.filter(form) },
      { on: 'toggle', hook: '[data-calendar-fold]', run: (fold) => calendar()?.toggle(fold) },
    ],
  };
};
