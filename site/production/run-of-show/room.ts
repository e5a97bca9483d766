/**
 * The run of show: binds its editor wherever its panel is, and opens the panel in place instead of following a link to
 * it.
 */
import { decoded, messageOf, path } from '../../kit/answers.ts';
import { holdUnsavedWork } from '../../kit/forms/unsaved-work.ts';
import { built, fill, html } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import type { OpenRoom, ScreenHelpers } from '../../kit/room.ts';
import type { RunOfShow } from '../../records/run-of-show-records.ts';
import type { RunOfShowController } from './schedule-editor.ts';

const loadEditor = () => import('./schedule-editor.ts');

/** The show of a link to a run of show. Links in tabs and menus open the run of show's own page instead. */
const showOf = (link: Element): string => {
  const [, id = ''] =
    /^#\/operations\/([^/?]+)\/schedule(?:\/[^/?]*)?(?:\?|$)/.exec(link.getAttribute('href') ?? '') ?? [];
  return link.closest('nav, .production-sticky') ? '' : decoded(id);
};

const hostOf = (root: Element, id: string) => root.querySelector<HTMLElement>(`[data-ros-id="${CSS.escape(id)}"]`);

const placeBelow = (link: Element): Element => link.closest('li, .actions, .guide-field') ?? link;

interface Panel {
  life: AbortController;
  controller: RunOfShowController | undefined;
}

/** The panels on the page or in the dialog. */
const createPanels = (root: HTMLElement, { api, toast, userId }: ScreenHelpers) => {
  const panels = new Map<HTMLElement, Panel>();
  const opening = new Set<string>();
  let standsAt = '';

  const bindAll = async (): Promise<void> => {
    if (!root.querySelector('[data-ros-id]')) return;
    const { bindRunOfShow } = await loadEditor();
    for (const host of root.querySelectorAll<HTMLElement>('[data-ros-id]')) {
      if (panels.has(host)) continue;
      const life = new AbortController();
      const controller = bindRunOfShow(host, { api, user: userId(), signal: life.signal });
      panels.set(host, { life, controller });
      if (controller) holdUnsavedWork(root, { ...controller, toast }, life.signal);
    }
  };

  /** A panel that was opened here, or has unsaved rows, moves unchanged into the new drawing of the same page. */
  const carryOver = (host: HTMLElement, { controller }: Panel): void => {
    const id = host.dataset.rosId ?? '';
    const holder = host.closest('[data-ros-inline]');
    const copy = hostOf(root, id);
    const link = [...root.querySelectorAll('a[href]')].find((one) => showOf(one) === id);
    if (copy && controller?.dirty()) copy.replaceWith(host);
    else if (!copy && holder && link) placeBelow(link).after(holder);
  };

  return {
    /** `page` identifies the member and the page of this drawing. Without it, every panel ends. */
    mount(page: string): Promise<void> | undefined {
      for (const [host, panel] of panels) {
        if (page && page === standsAt && !root.contains(host)) carryOver(host, panel);
        if (page && root.contains(host)) continue;
        panel.life.abort();
        panels.delete(host);
      }
      standsAt = page;
      return page ? bindAll() : undefined;
    },

    bindAll,

    /** Repeats a press or an edit once the editor has loaded. */
    async redo(target: HTMLElement, again: () => void): Promise<void> {
      const host = target.closest('[data-ros-id]') as HTMLElement;
      if (panels.has(host)) return;
      await bindAll();
      if (panels.has(host)) again();
    },

    /** A dialog closes without a question, so pending edits are saved now. */
    flush: () => Promise.all([...panels.values()].map(({ controller }) => controller?.dirty() && controller.save())),

    async open(link: Element, id: string): Promise<void> {
      if (opening.has(id)) return;
      if (!hostOf(root, id)) {
        const place = placeBelow(link);
        const holder = document.createElement(place.matches('li') ? 'li' : 'div');
        holder.className = 'agency-wide';
        holder.toggleAttribute('data-ros-inline');
        fill(holder, html`<p class="status-line" role="status">Loading Run of Show…</p>`);
        place.after(holder);
        opening.add(id);
        try {
          const [view, { runOfShowPanel }] = await Promise.all([
            api<RunOfShow>(path`/workspace/agency/show/${id}/schedule`),
            loadEditor(),
          ]);
          // Parse it separately: inside a phase's form, the browser would drop the panel's own form.
          holder.replaceChildren(built(runOfShowPanel(view)));
          await bindAll();
        } catch (failure) {
          if (holder.isConnected) toast(messageOf(failure));
          holder.remove();
        }
        opening.delete(id);
      }
      const host = hostOf(root, id);
      if (!host) return;
      unfold(host);
      host.scrollIntoView({ block: 'start' });
      host.focus({ preventScroll: true });
    },
  };
};

export const openRoom: OpenRoom = (shell) => {
  const everywhere = new Map<HTMLElement, ReturnType<typeof createPanels>>();
  const panelsOf = (root: HTMLElement) => {
    const panels = everywhere.get(root) ?? createPanels(root, shell);
    everywhere.set(root, panels);
    return panels;
  };

  const openInline = (event: MouseEvent): void => {
    const link = event.target instanceof Element && event.target.closest('a[href]');
    const id = link && showOf(link);
    const root = id && link.closest<HTMLElement>('dialog, main');
    if (!root || event.ctrlKey || event.metaKey || event.shiftKey || event.altKey) return;
    event.preventDefault();
    event.stopPropagation();
    void panelsOf(root).open(link, id);
  };

  /** These links do not leave the page, so they run before the steps that would ask or save first. */
  const takeLinks = (): void => {
    addEventListener('click', openInline, true);
    // If the editor failed to load without a connection, load it now. Edits made in the meantime are then saved.
    addEventListener('online', () => {
      for (const panels of everywhere.values()) void panels.bindAll().catch(() => {});
    });
    const work = { dirty: () => false, ownsLink: (link: Element) => showOf(link) !== '' };
    holdUnsavedWork(document.body, work, new AbortController().signal);
  };

  const closeDialog = async (dialog: HTMLDialogElement): Promise<void> => {
    await panelsOf(dialog)
      .flush()
      .catch((failure) => shell.toast(messageOf(failure)));
    if (!dialog.open) panelsOf(dialog).mount('');
  };

  const redo = (target: HTMLElement, again: () => void) => {
    const root = target.closest<HTMLElement>('dialog, main');
    return root && panelsOf(root).redo(target, again);
  };

  const name = 'run of show';
  return {
    name,
    listeners: [
      {
        on: 'click',
        hook: '[data-ros-id] button[type=button]',
        run: (pressed) => redo(pressed, () => pressed.click()),
      },
      {
        on: 'submit',
        hook: '[data-ros-id] form',
        run: (form) => redo(form, () => (form as HTMLFormElement).requestSubmit()),
      },
    ],
    steps: [
      { at: 'start', name, run: takeLinks },
      {
        at: 'drawn',
        name,
        run: ({ root, visit }) => panelsOf(root).mount(visit.actor && `${visit.actor} ${visit.hash}`),
      },
      { at: 'dialog', name, run: (dialog) => panelsOf(dialog).mount('dialog') },
      { at: 'dialogClosed', name, run: closeDialog },
    ],
  };
};
