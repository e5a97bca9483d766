/** The production calendar. */
import { deferredForm } from '../../kit/deferred.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { CalendarHome } from './calendar-home.ts';

/**
 * Adds the calendar to the shell's known screens, so that `shell.screen('calendar')` has the type
 * of its home. Only the type is imported, so this loads no code.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    calendar: CalendarHome;
  }
}

const within = (hook: string): string => `[data-work-calendar] ${hook}`;
const assignForm = '[data-work-form="assign-promoter"]';

/**
 * The code of the page and of the promoter form is loaded when first needed; until the screen
 * exists, the listeners do nothing. The screen is looked up at each event, so they reach the
 * current one.
 */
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
    guarded: [assignForm],
    forms: [deferredForm(assignForm, async () => (await import('./assign-promoter.ts')).assignPromoterForm(shell))],
    listeners: [
      { on: 'click', hook: within('[data-work-action]'), run: (button) => calendar()?.press(button) },
      {
        on: 'click',
        hook: '[data-calendar-cell]',
        // A link or button inside a day has its own effect, so a click on it must not open the day
        // as well.
        takes: (_, { target }) => !(target as Element).closest('a, button'),
        run: (cell) => calendar()?.pressCell(cell),
      },
      { on: 'change', hook: within(':is(input, select)'), run: (field) => calendar()?.change(field) },
      { on: 'input', hook: '[data-calendar-filter]', run: (form) => calendar()?.filter(form) },
      // The calendar was already filtered while typing, so Enter does nothing.
      { on: 'submit', hook: '[data-calendar-filter]', stops: true, run() {} },
      { on: 'toggle', hook: '[data-calendar-fold]', run: (fold) => calendar()?.toggle(fold) },
    ],
  };
};
