/**
 * The screen behind the work pages. It loads a page's record and code in parallel, and handles its forms and buttons.
 * Its listeners are on the page's own section, and it redraws with its own `render`, so a second instance can show a
 * page in a dialog.
 */
import { path } from '../../kit/answers.ts';
import { deferredPage } from '../../kit/deferred.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { workSpace } from '../../kit/parts.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { DrawPage, WorkPage, WorkspaceOptions } from './work-page.ts';
import './workspace.css';

export type WorkspaceUI = ReturnType<typeof createWorkspaceUI>;

const defaults = () => import('../defaults/defaults-pages.ts');

/** The screen, with the tools of the operations desk for assignments. */
export const workspaceWithTools = (shell: ScreenHelpers): WorkspaceUI =>
  createWorkspaceUI({
    ...shell,
    inlineWork: (show, tool) => shell.screen('operationsDesk').call('inlineWork', show, tool),
  });

const serving = deferredPage(() => import('./work-forms.ts'));

let drawings = 0;

export const createWorkspaceUI = (options: WorkspaceOptions) => {
  /**
   * By drawing number. Only a page that reaches the screen is mounted, so a dropped drawing never replaces the current
   * page.
   */
  const drawn = new Map<number, WorkPage>();
  let current: { section: HTMLElement; page: WorkPage; life: AbortController } | undefined;
  /** The markup of the newest drawing, and its number. */
  let newest = { says: '', number: 0 };
  const guide = deferredPage(async () =>
    (await import('../guide/show-guide.ts')).createGuideUI({
      ...options,
      getUser: options.userId,
      getView: () => current?.page.production,
    }),
  );

  const stop = (): void => {
    guide.stop();
    current?.life.abort();
    current = undefined;
  };

  const drawing = async <View>(
    record: string,
    load: () => Promise<DrawPage<View>>,
    { hasForms = true } = {},
  ): Promise<Markup> => {
    const [view, draw] = await Promise.all([options.api<View>(record), load(), hasForms && serving.ready()]);
    const page = await draw(view, { ...options, guide: guide.ready });
    const body = html`${page.body}`;
    // Identical markup keeps its number, so that the page counts as unchanged.
    if (`${body}` !== newest.says) newest = { says: `${body}`, number: ++drawings };
    const { number } = newest;
    drawn.set(number, page);
    return workSpace(body, {
      width: page.width ?? 'full',
      attributes: html`data-work-page="${number}" ${page.attributes}`,
    });
  };

  return {
    production({ params: { show, phase } }: Visit<{ show: string; phase?: string }>): Promise<Markup> {
      void guide.ready().catch(() => {});
      const load = async () => (await import('../page/production-page.ts')).productionPage(phase);
      // The guide handles its own forms, and so does the part below it.
      return drawing(path`/workspace/shows/${show}`, load, { hasForms: false });
    },

    assignment: (task: string): Promise<Markup> =>
      drawing(path`/workspace/tasks/${task}`, async () => (await import('../assignment/page.ts')).assignmentPage),

    board: (): Promise<Markup> => drawing('/workspace', async () => (await import('../board/work-board.ts')).workBoard),

    newShow: ({ params: { day }, query }: Visit<{ day?: string }>): Promise<Markup> =>
      drawing('/workspace', async () =>
        (await import('../new-show/new-show.ts')).newShowPage({ day, template: query.get('template') ?? '' }),
      ),

    presets: (): Promise<Markup> => drawing('/workspace/presets', async () => (await defaults()).presetsPage),
    rules: (): Promise<Markup> => drawing('/workspace/guide-rules', async () => (await defaults()).rulesPage),
    templates: (): Promise<Markup> => drawing('/workspace/templates', async () => (await defaults()).templatesPage),

    mount(root: HTMLElement): void {
      stop();
      const section = root.querySelector<HTMLElement>('[data-work-page]');
      const number = Number(section?.dataset.workPage);
      const page = drawn.get(number);
      if (section && page) current = { section, page, life: new AbortController() };
      // On a page without a guide, this only releases the last one.
      guide.mount(root);
      if (!current) return;
      for (const older of drawn.keys()) if (older < number) drawn.delete(older);
      serving
        .current()
        ?.serveWorkPage(current.section, current.page, options, current.life.signal, () => current?.section);
      current.page.mount?.(current.section, current.life.signal);
    },

    stop,
  };
};
