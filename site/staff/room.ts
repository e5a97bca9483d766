/** The Admin Desk: its frame around every staff page, and the pages that belong to no other desk. */
import { statusOf } from '../kit/answers.ts';
import { hasTyping } from '../kit/forms/typing.ts';
import { readAddress, route } from '../kit/places.ts';
import { pathOf } from '../kit/return-links.ts';
import type { OpenRoom, Visit } from '../kit/room.ts';
import { isStaff } from '../kit/session.ts';
import type { AdminOverview, ReleaseStatus } from '../records/staff-records.ts';
import type { StaffOverview } from './overview/staff-overview.ts';

type Frame = typeof import('./staff-desk-shell.ts');

declare module '../kit/room.ts' {
  interface Screens {
    staffFrame: Frame;
    staffOverview: StaffOverview;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const { state } = shell;
  const frame = () => shell.screen('staffFrame');

  let asked: { drawing: number; overview: Promise<AdminOverview> } | undefined;
  /** Loads the overview once for each drawing, in parallel with the page's own records. */
  const overview = (): Promise<AdminOverview> => {
    if (asked?.drawing !== state.renderRevision) {
      asked = { drawing: state.renderRevision, overview: shell.api('/admin/overview') };
      asked.overview.catch(() => {});
    }
    return asked.overview;
  };

  const overviewPage = {
    catalogue: 'none',
    screen: 'staffOverview',
    draw: (visit: Visit) => shell.screen('staffOverview').call('page', visit, overview()),
  } as const;

  return {
    name: 'staff',
    screens: {
      staffFrame: async () => ({ ...(await import('./staff-desk-shell.ts')) }),
      staffOverview: async () => (await import('./overview/staff-overview.ts')).createStaffOverview(shell),
    },
    routes: [
      { ...overviewPage, path: 'admin/$' },
      { ...overviewPage, path: 'admin/overview' },
      // Addresses that belong to no desk open the older console.
      route({
        path: 'admin/:tab',
        screen: 'staffConsole',
        draw: (visit) => shell.screen('staffConsole').call('page', visit),
      }),
      {
        path: 'admin/release',
        catalogue: 'none',
        async draw() {
          const [{ releaseStatusMarkup }, release] = await Promise.all([
            import('./release-status.ts'),
            shell.api<ReleaseStatus>('/admin/release'),
          ]);
          return releaseStatusMarkup(release);
        },
      },
    ],
    listeners: [
      {
        on: 'keydown',
        hook: '[data-staff-route]',
        // While the list is closed, an arrow key would open the next section at once.
        takes: (list, { key }) => 'showPicker' in list && /^Arrow(?:Up|Down)$/.test(key),
        stops: true,
        run: (list) => (list as HTMLSelectElement).showPicker(),
      },
      {
        on: 'change',
        hook: '[data-staff-route]',
        run(element) {
          const list = element as HTMLSelectElement;
          const section = list.value;
          // If the member stays because of unsaved typing, the select goes back to the current section.
          for (const option of list.options) option.selected = option.defaultSelected;
          shell.go(section);
        },
      },
    ],
    steps: [
      {
        at: 'composing',
        name: 'admin desk',
        run({ visit, page }) {
          const isRelease = readAddress('admin/release', visit.segments) !== undefined;
          if (visit.page !== 'admin' || isRelease || !isStaff(state.session)) return undefined;
          void overview();
          frame()
            .ready()
            .catch(() => {});
          if (visit.segments.length < 3 || visit.options.again) return undefined;
          return page.catch(async (failure) => {
            // If a page no longer exists, stay on the old one as long as it has unsaved typing.
            if (statusOf(failure) !== 404 || [...document.forms].some(hasTyping)) throw failure;
            return (await import('./missing-record.ts')).missingRecord(shell, visit, failure);
          });
        },
      },
      {
        at: 'staffPage',
        name: 'admin desk',
        run: ({ section, body }) => frame().call('frameStaffPage', shell, overview(), section, body),
      },
      {
        at: 'status',
        name: 'admin desk',
        run: () => frame().current()?.updateSectionSelect(document, state.session.approvalCounts),
      },
      {
        at: 'placing',
        place: 'last',
        name: 'admin desk heading',
        run({ root, from, to, returning }) {
          if (!from || returning || pathOf(from) === pathOf(to)) return;
          // A record's own name is a heading below the section's.
          const headings = root.querySelectorAll<HTMLElement>('[data-staff-heading]');
          headings[headings.length - 1]?.focus({ preventScroll: true });
        },
      },
    ],
  };
};
