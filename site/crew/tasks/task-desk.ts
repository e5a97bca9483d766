/** The pages of the task desk, and the state of each list, kept until the site is reloaded. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { deskHead, fold, linkButton, recordList, recordRow, sectionHead } from '../../kit/parts.ts';
import type { Drawn, ScreenHelpers, Visit } from '../../kit/room.ts';
import type { DeskPreferences, DeskShowView } from '../../records/desk-records.ts';
import type { DeskTaskDetail, DeskTaskListing } from '../../records/task-records.ts';
import { assignTaskButton } from '../shared/assign-task-button.ts';
import { deskPage, pref } from '../shared/desk-markup.ts';
import { takePickedView } from '../shared/picked-view.ts';
import { firstFilters, fitFilters, useView } from './task-filters.ts';
import { mountTaskList } from './task-list.ts';
import { type ListMemory, type TaskList, taskPanel } from './task-panel.ts';
import './task-desk.css';

/**
 * Draws the three task pages and keeps what must outlast a single page. Drawing only returns
 * markup and stores, under the visit, a function that wires it up; arrive() runs that function
 * once the markup is on the page, and leave() aborts its signal. Both list pages go through
 * panel(), which finds the filters again by show id.
 */
export type TaskDesk = ReturnType<typeof createTaskDesk>;

export const createTaskDesk = (shell: ScreenHelpers) => {
  const { api } = shell;
  const memories = new Map<string, ListMemory>();
  // Held weakly, so an entry can go when its visit is no longer used.
  const mounts = new WeakMap<Visit, (root: HTMLElement, signal: AbortSignal) => void>();
  let actor = '';
  let address = '';
  let life: AbortController | undefined;

  /** `viewer` is set on the member's own list, which starts with their own open tasks. */
  const panel = (visit: Visit, view: DeskTaskListing, { views }: DeskPreferences, viewer = ''): Markup => {
    // Another member must not inherit filters, which may name the previous one as owner.
    if (visit.actor !== actor) memories.clear();
    actor = visit.actor;
    const { id } = view.show;
    const tasks = view.tasks.filter(({ optionalPhase }) => !optionalPhase);
    // Only the first drawing of a list sets its filters. The calendar opens in the month of the
    // show, or in the present month if the show has no date.
    const memory = memories.get(id) ?? {
      filters: firstFilters(view.show.date || view.today, viewer),
      inline: new Set(),
    };
    memories.set(id, memory);
    // `address` still holds the page that last arrived. Redrawing that same page keeps the inline
    // entries, while coming from another address clears them.
    if (visit.hash !== address) memory.inline.clear();
    const picked = takePickedView(id);
    const saved = views.find((one) => one.id === picked);
    // The saved view goes in before fitFilters(), which then resets the values this list offers no
    // choice for.
    if (saved) useView(memory.filters, saved.fields);
    fitFilters(memory.filters, tasks, viewer);
    const list: TaskList = { tasks, members: view.members, today: view.today, views, viewer, memory };
    mounts.set(visit, (root, signal) => {
      // Set on arrival and not while drawing, so a drawing that never reaches the page leaves the
      // earlier list in place.
      memory.shown = list;
      mountTaskList(root, list, shell, signal);
    });
    return taskPanel(list, visit.query.get('offers') === '1');
  };

  return {
    async mine(visit: Visit): Promise<Markup> {
      const [view, settings] = await visit.fresh(
        Promise.all([api<DeskTaskListing>('/workspace/desk/assignments'), api<DeskPreferences>(pref)]),
      );
      const head = deskHead({
        title: 'My tasks',
        line: 'Open a task to do the work, send it for review, or check what’s holding it up.',
        ways: linkButton('#/work/board', 'Work Board'),
        actions: view.members.length > 0 && assignTaskButton(),
      });
      // Passing the actor as viewer makes a new list start with the member's own tasks.
      return deskPage('assignments', head, panel(visit, view, settings, visit.actor));
    },

    ofShow(visit: Visit<{ show: string }>): Promise<Markup> {
      // Requested before the show, so that both load side by side. The page body waits for this
      // same promise, so a failure still surfaces there.
      const settings = api<DeskPreferences>(pref);
      // If the show itself cannot be loaded, that error is shown instead.
      settings.catch(() => {});
      const body = async (view: DeskShowView) => {
        // These tasks are left out by panel(), so they are listed here in a fold of their own.
        const practice = view.tasks.filter(({ optionalPhase }) => optionalPhase);
        const links = recordList(practice.map(({ href, title }) => recordRow({ href, title })));
        return html`${sectionHead('Show tasks', { actions: view.show.rights?.assign && assignTaskButton(view.show.id) })}
          ${panel(visit, view, await visit.fresh(settings))}
          ${practice.length > 0 && fold('Optional phase practice', links, { boxed: true })}`;
      };
      return shell.screen('showWorkspace').call('page', visit, 'tasks', body);
    },

    async detail(visit: Visit<{ task: string }>): Promise<Markup> {
      // The code of the detail page is fetched together with its data, so neither waits for the
      // other.
      const [view, { taskDetail, mountTaskDetail }] = await visit.fresh(
        Promise.all([api<DeskTaskDetail>(path`/workspace/desk/task/${visit.params.task}`), import('./task-detail.ts')]),
      );
      mounts.set(visit, (root, signal) => mountTaskDetail(root, view, shell, signal));
      return taskDetail(view);
    },

    arrive({ root, visit }: Drawn): void {
      // A redraw can arrive without a leave, and the listeners of the earlier drawing must end
      // before new ones are added.
      life?.abort();
      life = new AbortController();
      address = visit.hash;
      const page = root.querySelector<HTMLElement>('[data-task-desk]');
      if (page) mounts.get(visit)?.(page, life.signal);
    },

    leave: () => life?.abort(),
  };
};
