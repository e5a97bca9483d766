/** The pages of the five small workflows. Each loads its record and its code in parallel. */
import { apiError, path } from '../../kit/answers.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import type { Markup } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import '../shared/scene-pages.css';

/**
 * Derived from the factory, so a new workflow becomes callable on the screen without a second
 * declaration.
 */
export type RoadmapWorkflows = ReturnType<typeof createRoadmapWorkflows>;

/** These tools have no list. Without a record, they say where to open them. */
const named = (id: string, from: string): string => {
  // The callers are async, so this throw reaches them as a rejected promise, and no record is
  // requested.
  if (!id) throw apiError(`Open this tool from ${from}.`, 404);
  return id;
};

export const createRoadmapWorkflows = ({ api }: Pick<ScreenHelpers, 'api'>) => {
  // The `import()` is already running when it is passed in, and the request starts before either
  // is awaited. If one fails, the whole read fails. `view` is `never` so that each page function
  // can take its own record type without a cast.
  const read = async <Code>(code: Promise<Code>, route: string, draw: (code: Code, view: never) => Markup) =>
    draw(...(await Promise.all([code, api<never>(route)])));

  return {
    // With the id `a` and managing on, the route is `/entry/show-series/a?manage=1`. An empty id
    // adds no slash.
    series: (id: string, manage: boolean) =>
      read(
        import('./series-pages.ts'),
        `/entry/show-series${id && path`/${id}`}${manage ? '?manage=1' : ''}`,
        (pages, view) => {
          if (!id) return pages.seriesList(view, manage);
          return manage ? pages.seriesEditor(view, id) : pages.seriesPage(view, id);
        },
      ),

    prompts: (id = '') =>
      read(import('./prompt-pages.ts'), `/entry/community-prompts${id && path`/${id}`}`, (pages, view) => {
        // `new` has been requested as an id like any other, so the empty form is drawn from an
        // answer too.
        if (!id) return pages.promptList(view);
        return id === 'new' ? pages.newPrompt(view) : pages.promptPage(view);
      }),

    coPublications: (post = '') =>
      read(import('./co-publication-page.ts'), `/co-publications${post && path`/${post}`}`, (page, view) =>
        page.coPublicationPage(view, post),
      ),

    learnings: async (show = '') =>
      read(
        import('./learnings-page.ts'),
        path`/workspace/learnings/${named(show, 'a show’s closeout')}`,
        (page, view) => page.learningsPage(view, show),
      ),

    companion: async (project = '') =>
      read(import('./companion-page.ts'), path`/workspace/video/${named(project, 'a video project')}`, (page, view) =>
        page.companionPage(view),
      ),

    /** "Find dates" only hides rows: hidden ones with a tick are still sent. */
    mount(root: HTMLElement): void {
      // Pages without the search field get no listener. The rows are looked up again at each
      // keystroke, so they are those that stand on the page by then.
      const search = root.querySelector<HTMLInputElement>('[data-series-search]');
      search?.addEventListener('input', () =>
        narrow(root.querySelectorAll<HTMLElement>('label:has([name=eventIds])'), search.value),
      );
    },
  };
};
