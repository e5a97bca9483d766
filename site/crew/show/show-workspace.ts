/** The frame of a show's workspace: finds the tab to show, and draws what all tabs share. */
import { path } from '../../kit/answers.ts';
import { sendPress } from '../../kit/forms/after-write.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import type { Drawn, ScreenHelpers, Visit } from '../../kit/room.ts';
import type { DeskShowView, PinAnswer } from '../../records/desk-records.ts';
import type { ToldRight } from '../../records/production-store-records.ts';
import { deskPage, pref } from '../shared/desk-markup.ts';
import { showInContext } from '../shared/show-context.ts';
import { pinLabel, showHeading } from './show-heading.ts';
import './show-workspace.css';

export type ShowWorkspace = ReturnType<typeof createShowWorkspace>;

/** The content below the header on one tab. */
export type TabBody = (view: DeskShowView) => Value | Promise<Value>;

/**
 * A tab that is not listed here needs no right, so tools and assets open for whoever can load the
 * show.
 */
const needs: Record<string, ToldRight> = {
  sheet: 'manage',
  approvals: 'review',
  access: 'manage',
  closeout: 'financial',
};
/**
 * These are drawn by `tabBody`. Any other name needs a `body` from the caller, or the overview is
 * shown.
 */
const ownTabs = ['tools', 'assets', 'approvals', 'access', 'closeout'];

/**
 * Imported on demand, so a tab that brings its own body does not have to wait for the desk's tabs.
 */
const loadTabs = () => import('./show-tabs.ts');

interface Drawing {
  show: string;
  /** The part of the address that names a section of the tab. */
  focus: string;
  tabs: Awaited<ReturnType<typeof loadTabs>> | undefined;
}

export const createShowWorkspace = (shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast'>) => {
  const { api } = shell;
  // Filled by `page` and read by `arrive` under the same visit object. The weak keys let an entry
  // go together with its visit.
  const drawnFor = new WeakMap<Visit, Drawing>();
  let life: AbortController | undefined;
  let visited = '';
  let focused = '';

  return {
    /** If the member may not open a tab, the overview is shown. */
    async page(visit: Visit<{ show: string; focus?: string }>, asked = '', body?: TabBody): Promise<Markup> {
      const { show, focus = '' } = visit.params;
      // The view and the tabs load side by side. With a `body` the tabs are skipped at first, and
      // loaded below if a right is missing and the overview has to be drawn after all.
      const [view, early] = await visit.fresh(
        Promise.all([api<DeskShowView>(path`/workspace/desk/show/${show}`), body ? undefined : loadTabs()]),
      );
      showInContext(visit, view.show);
      // `asked` comes from the address, so a word such as `constructor` must not find an inherited
      // property.
      const needed = Object.hasOwn(needs, asked) && needs[asked];
      const isOpen = (body || ownTabs.includes(asked)) && (!needed || view.show.rights?.[needed]);
      const tab = isOpen ? asked : 'overview';
      const tabs = body && isOpen ? undefined : (early ?? (await loadTabs()));
      const content = tabs ? tabs.tabBody(tab, view, visit.query) : await body?.(view);
      drawnFor.set(visit, { show: view.show.id, focus, tabs });
      return deskPage(
        'show',
        showHeading(view, tab, tab === 'overview' ? tabs?.headingExtras(view) : undefined),
        content,
      );
    },

    arrive({ root, visit }: Drawn): void {
      const drawn = root.querySelector('[data-desk-page="show"]') && drawnFor.get(visit);
      // Anything but a show page clears both values, so the next arrival at the same show counts
      // again. The actor is part of the key, so a change of member counts as well.
      const [arrival, target] = drawn ? [`${visit.actor} ${drawn.show}`, drawn.focus ? visit.hash : ''] : ['', ''];
      // Counting a visit is a side matter: nobody waits for it, and a failure is dropped.
      if (drawn && arrival !== visited) api(pref, 'POST', { action: 'visit', id: drawn.show }).catch(() => {});
      // The whole hash is compared, so redrawing the same address does not pull the focus back to
      // the section.
      if (target && target !== focused) goToSection(root, drawn?.focus ?? '');
      [visited, focused] = [arrival, target];
      // Ends the listeners and loads of the previous drawing before the new one is mounted.
      life?.abort();
      life = new AbortController();
      drawn?.tabs?.mountTab(root, api, life.signal);
    },

    leave: () => life?.abort(),

    pin: (button: HTMLElement) =>
      sendPress(button, shell, {
        send: () => api<PinAnswer>(pref, 'POST', { action: 'pin', id: button.dataset.deskPin }),
        saved({ pinned }) {
          button.textContent = pinLabel(pinned);
        },
        draws: false,
      }),
  };
};

const goToSection = (root: HTMLElement, word: string): void => {
  // The word comes from the address and is escaped, so that a quote in it cannot break the
  // selector.
  const target = root.querySelector(
    word === 'occurrence' ? '[data-show-occurrence]' : `[data-sheet-section="${CSS.escape(word)}"]`,
  );
  if (!target) return;
  requestAnimationFrame(() => {
    // Unfolding comes first, because content in a closed fold can neither be scrolled to nor take
    // the focus.
    unfold(target);
    target.scrollIntoView({ block: 'start' });
    const title = target.querySelector<HTMLElement>('summary, legend');
    // A summary can already be reached by keyboard, so its `tabIndex` must not change.
    if (title?.matches('legend')) title.tabIndex = -1;
    // Without `preventScroll`, focusing could move the page away from the start of the section.
    title?.focus({ preventScroll: true });
  });
};
