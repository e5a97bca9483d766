/** Measurements of how the community is used: the members' choice, the results, and the reports that are sent. */
import { deferredForm } from '../../kit/deferred.ts';
import { queryOf } from '../../kit/return-links.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { MeasurementUI } from './measurement.ts';
import type { MeasurementDashboardUI } from './measurement-dashboard.ts';
import type { UsageEvents } from './usage-events.ts';

/**
 * Adds these screens to the shared `Screens` interface by declaration merging, which is what gives
 * `screen('measurement')` and the others their types.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    measurement: MeasurementUI;
    measurementDashboard: MeasurementDashboardUI;
    usage: UsageEvents;
  }
}

/**
 * Only types are imported from the screens at the top. The code of a screen is loaded by the
 * dynamic imports below when it is first needed, and each form waits for its screen to be ready
 * before it asks for the handler. A static import of a value here would pull that screen into the
 * room's own load.
 */
export const openRoom: OpenRoom = (shell) => {
  const { screen, admitted } = shell;
  return {
    name: 'measurement',
    screens: {
      measurement: async () => (await import('./measurement.ts')).createMeasurement(shell),
      measurementDashboard: async () => (await import('./measurement-dashboard.ts')).createMeasurementDashboard(shell),
      usage: async () => (await import('./usage-events.ts')).createUsageEvents(shell),
    },
    routes: [
      {
        path: 'measurements',
        catalogue: 'none',
        screen: 'measurement',
        draw: (visit) => screen('measurement').call('page', visit),
      },
      {
        path: 'work/measurements',
        catalogue: 'none',
        screen: 'measurementDashboard',
        draw: (visit) => screen('measurementDashboard').call('page', visit),
      },
    ],
    forms: [
      ...(['choice', 'feedback', 'remove_feedback'] as const).map((kind) =>
        deferredForm(`[data-measure-form="${kind}"]`, async () => (await screen('measurement').ready()).forms[kind]),
      ),
      deferredForm('[data-measure-form="filters"]', async () => (await screen('measurementDashboard').ready()).filters),
      deferredForm(
        '[data-measure-form="ledger"], [data-measure-form="void"]',
        async () => (await screen('measurementDashboard').ready()).form,
      ),
    ],
    listeners: [
      {
        on: 'click',
        hook: '[data-measure-reload-choice]',
        // The button is passed on because `loadRule` finds the form, and through it the error
        // line, from the button itself.
        run: (button) => screen('measurement').call('loadRule', button as HTMLButtonElement),
      },
      {
        on: 'click',
        place: 180,
        hook: 'a[data-measure-ticket]',
        // A click that another listener has already cancelled opens no ticket page and is not
        // counted.
        takes: (_, event) => !event.defaultPrevented && admitted(),
        // The failure is swallowed on purpose: counting must not disturb the link that the member
        // follows, nor end in an unhandled rejection.
        run: (link) =>
          screen('usage')
            .call('ticketOpened', link as HTMLAnchorElement)
            .catch(() => {}),
      },
    ],
    steps: [
      {
        at: 'placing',
        place: 40,
        name: 'ledger page',
        // Decides where the reader lands after turning a page of the ledger. Giving back
        // `undefined` means this step did nothing; `true` means it has placed the page.
        run({ root, from, to, returning }) {
          const entries = root.querySelector<HTMLElement>('.measure-entries');
          // Going from `page=2` to `page=3` passes. Changing only the period does not, and neither
          // does an address without a page on both sides, where null equals null. A return is left
          // alone.
          if (!entries || returning || queryOf(from).get('page') === queryOf(to).get('page')) return undefined;
          // Scrolls to the whole section so that its heading is in view, or to the list itself if
          // no section surrounds it.
          (entries.closest('section') ?? entries).scrollIntoView({ behavior: 'instant' });
          // Without `preventScroll`, focusing the list could undo the scroll position that was
          // just set.
          entries.focus({ preventScroll: true });
          return true;
        },
      },
      {
        at: 'drawn',
        place: 'last',
        name: 'usage',
        // Runs after a page is drawn. Whoever is not admitted stops at the first operand, so the
        // usage screen is not even loaded for them, and a failed report stays silent.
        run: (drawn) =>
          admitted() &&
          screen('usage')
            .call('observe', drawn)
            .catch(() => {}),
      },
    ],
    guarded: ['[data-measure-form]:not([data-measure-form="filters"])'],
  };
};
