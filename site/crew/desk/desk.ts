/** The frame of the production desk: what each page reads, and what the desk remembers for the member. */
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
import { mountFirstFive } from '../../staffing/shared/crew-start.ts';
import { deskPage } from '../shared/desk-markup.ts';
import { briefingsPage, crewPage, gettingStartedPage, reviewsPage, searchPage, todayPage } from './desk-pages.ts';
import './desk.css';

export type DeskUI = ReturnType<typeof createDeskUI>;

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
  const drawnFor = new WeakMap<Visit, Page>();
  let memory = blank('');
  let life: AbortController | undefined;

  const home = () => api<DeskHomeView>('/workspace/desk');

  const pages: Record<string, (visit: Visit) => Promise<Page>> = {
    today: async () => ({ body: todayPage(await home()) }),
    approvals: async () => ({ body: reviewsPage(await home()) }),
    crew: async () => ({ body: crewPage(await home()) }),
    'getting-started': async ({ actor }) => ({ body: gettingStartedPage(await home(), actor), mount: mountFirstFive }),
    'todays-shows': async () => ({ body: briefingsPage(await api<TodaysShows>('/workspace/desk/todays-shows')) }),
    async shows() {
      const [view, { showsPage, mountShowList }] = await Promise.all([home(), import('./show-list.ts')]);
      return { body: showsPage(view), mount: mountShowList };
    },
    async create({ section }) {
      const [view, { createPage }] = await Promise.all([home(), import('./create-page.ts')]);
      return createPage(shell, view, section);
    },
    async search() {
      const { search } = memory;
      const found = await api<DeskSearchAnswer>(path`/workspace/desk/search?q=${search.q}&kind=${search.kind}`);
      return { body: searchPage(found, search) };
    },
    async 'phase-reports'({ section: id }) {
      const { reports, page } = memory;
      const asked = id ? path`/${id}` : `?${new URLSearchParams({ ...reports, page: String(page) })}`;
      const [answer, { reportsMarkup }] = await Promise.all([
        api<PhaseReportLog | PhaseReportEntry>(`/workspace/desk/phase-reports${asked}`),
        import('./phase-reports.ts'),
      ]);
      return { body: reportsMarkup(answer, reports) };
    },
  };

  return {
    async page(visit: Visit): Promise<Markup> {
      const { actor, id: key = 'today' } = visit;
      if (actor !== memory.actor) memory = blank(actor);
      const page = (await pages[key]?.(visit)) as Page;
      drawnFor.set(visit, page);
      return deskPage(key, page.body);
    },

    arrive({ root, visit }: Drawn): void {
      life?.abort();
      life = new AbortController();
      const section = root.querySelector<HTMLElement>('[data-desk-page]');
      if (section) drawnFor.get(visit)?.mount?.(section, life.signal);
    },

    leave: () => life?.abort(),

    /** A search, a filter or a page of the log was chosen. */
    remember(chosen: Partial<typeof memory>) {
      memory = { ...memory, ...chosen };
      return shell.render();
    },
  };
};
