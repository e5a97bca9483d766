/** The frame of the production desk: loads the data of each page, and stores the member's filters. */
import { path } from '../../kit/answers.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import type { Drawn, ScreenHelpers, Visit } from '../../kit/room.ts';
import type {
  DeskHomeView,
  DeskSearchAnswer,
  PhaseReportEntry,
  PhaseReportLog,
  TodaysShows,
} from '../../records/desk-records.ts';
import type { Day } from '../../records/show-records.ts';
import { mountFirstFive } from '../../staffing/shared/crew-start.ts';
import { deskPage } from '../shared/desk-markup.ts';
import { followDay } from '../shared/follow-day.ts';
import { briefingsPage, crewPage, gettingStartedPage, reviewsPage, searchPage, todayPage } from './desk-pages.ts';
import './desk.css';

export type DeskUI = ReturnType<typeof createDeskUI>;

/**
 * `mount` gets the drawn section and a signal that is aborted when the page is left or another
 * drawing arrives, so its listeners must be tied to that signal.
 */
interface Page {
  body: Value;
  mount?(root: HTMLElement, signal: AbortSignal): void;
}

const blank = (actor: string) => ({
  actor,
  search: { q: '', kind: 'all' },
  reports: { show: '', phase: '', type: '' },
  page: 1,
});

export const createDeskUI = (shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast'>) => {
  const { api } = shell;
  // Carries a page from `page()`, which only returns markup, to `arrive()`, which has the elements
  // for `mount`. The visit is the key, and the weak map does not keep old visits alive.
  const drawnFor = new WeakMap<Visit, Page>();
  // Outlives the single visit, so a search or filter is still there when the same member returns
  // to the page.
  let memory = blank('');
  let life: AbortController | undefined;

  const home = () => api<DeskHomeView>('/workspace/desk');

  const turning = (day: Day) => (_: HTMLElement, signal: AbortSignal) => followDay(shell, day, signal);

  const pages = {
    async today() {
      const view = await home();
      return { body: todayPage(view), mount: turning(view.today) };
    },
    approvals: async () => ({ body: reviewsPage(await home()) }),
    crew: async () => ({ body: crewPage(await home()) }),
    'getting-started': async () => ({
      body: gettingStartedPage(await home(), memory.actor),
      mount: mountFirstFive,
    }),
    async 'todays-shows'() {
      const view = await api<TodaysShows>('/workspace/desk/todays-shows');
      return { body: briefingsPage(view), mount: turning(view.date) };
    },
    async shows() {
      const [view, { showsPage, mountShowList }] = await Promise.all([home(), import('./show-list.ts')]);
      return { body: showsPage(view), mount: mountShowList };
    },
    async create(show?: string) {
      const [view, { createPage }] = await Promise.all([home(), import('./create-page.ts')]);
      return createPage(shell, view, show);
    },
    async search() {
      const { search } = memory;
      const found = await api<DeskSearchAnswer>(path`/workspace/desk/search?q=${search.q}&kind=${search.kind}`);
      return { body: searchPage(found, search) };
    },
    async 'phase-reports'(report?: string) {
      const { reports, page } = memory;
      // A single report is asked for by its id alone; the filters and the page number go along
      // only for the log, at first as `?show=&phase=&type=&page=1`.
      const asked = report ? path`/${report}` : `?${new URLSearchParams({ ...reports, page: String(page) })}`;
      const [answer, { reportsMarkup }] = await Promise.all([
        api<PhaseReportLog | PhaseReportEntry>(`/workspace/desk/phase-reports${asked}`),
        import('./phase-reports.ts'),
      ]);
      return { body: reportsMarkup(answer, reports) };
    },
  } satisfies Record<string, (record?: string) => Promise<Page>>;

  return {
    /** `record` is the id of the show or report in the address. */
    async page(visit: Visit, key: keyof typeof pages, record?: string): Promise<Markup> {
      // Has to come before the page is loaded, since the search and the phase reports read
      // `memory`: another member must not begin with the filters of the previous one.
      if (visit.actor !== memory.actor) memory = blank(visit.actor);
      const page: Page = await pages[key](record);
      drawnFor.set(visit, page);
      return deskPage(key, page.body);
    },

    // Aborts the previous signal first, so that a page drawn twice without `leave` in between does
    // not keep two sets of listeners.
    arrive({ root, visit }: Drawn): void {
      life?.abort();
      life = new AbortController();
      const section = root.querySelector<HTMLElement>('[data-desk-page]');
      if (section) drawnFor.get(visit)?.mount?.(section, life.signal);
    },

    leave: () => life?.abort(),

    /** Stores a chosen search, filter or page of the log. */
    remember(chosen: Partial<typeof memory>) {
      // Merges at the top level only, so `search` and `reports` have to be given whole, while `{
      // page: 2 }` keeps both. The merge precedes the render, so that the new drawing reads the
      // new values.
      memory = { ...memory, ...chosen };
      return shell.render();
    },
  };
};
