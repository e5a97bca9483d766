/**
 * An assignment's own page in a dialog. If something was changed, the list behind it is redrawn when the dialog closes.
 */
import { isRefusal, messageOf } from '../../kit/answers.ts';
import { hasTyping, keepTyping, mayDropTyping } from '../../kit/forms/typing.ts';
import { saveUnsavedWork } from '../../kit/forms/unsaved-work.ts';
import { loadGuard } from '../../kit/load-guard.ts';
import { fill, html, type Markup, nothing } from '../../kit/markup.ts';
import { animateOnce } from '../../kit/page/motion.ts';
import { openOwnDialog } from '../../kit/page/own-dialog.ts';
import { capturePagePosition, restorePagePosition } from '../../kit/page/page-position.ts';
import { button, note, statusLine } from '../../kit/parts.ts';
import type { RenderOptions, ScreenHelpers } from '../../kit/room.ts';
import { hostAgencyForms } from '../../operations/shared/desk-hosts.ts';
import { taskSeen } from '../shared/task-seen.ts';
import { workspaceWithTools } from '../workspace/workspace.ts';
import './inline-task.css';

const name = 'inline-task-dialog';

const frame = html`<div class="inline-task-bar dialog-head">
    <strong>Assignment</strong>
    ${button('Close', { small: true, attributes: html`data-close-inline` })}
  </div>
  <div data-inline-task-body>${statusLine('Opening assignment…')}</div>`;

/**
 * Looks the trigger up by id, since a redraw of the list may have replaced the element. The id is
 * escaped because it stands inside a selector.
 */
const triggerOf = (id: string) =>
  document.querySelector<HTMLElement>(`.inline-task-trigger[data-inline-task="${CSS.escape(id)}"]`);

/**
 * Opens one dialog at a time; a further call does nothing while one is there. The promise settles
 * after the first drawing, not when the dialog closes.
 */
export const openInlineTask = async (shell: ScreenHelpers, trigger: HTMLElement): Promise<void> => {
  if (document.querySelector(`.${name}`)) return;
  const id = trigger.dataset.inlineTask ?? '';
  const paints = loadGuard();
  let changed = false;

  const { dialog } = openOwnDialog({ name, title: 'Work on assignment', body: frame, close: false, closed });
  const body = dialog.querySelector('[data-inline-task-body]') as HTMLElement;
  const nextStep = () => body.querySelector('[data-next-task]');
  const announce = (type: string) => document.dispatchEvent(new CustomEvent(type, { detail: dialog }));

  /** If a write is answered after the dialog has closed, the list is redrawn instead. */
  const render = (options: RenderOptions = {}) => (dialog.open ? paint(options) : shell.render(options));
  // The tools inside get this `render` in place of the page's own, so their writes redraw the
  // dialog and not the list behind it.
  const workspace = workspaceWithTools({ ...shell, render });
  hostAgencyForms(body, render);

  // The order matters. Typing and scroll position are read while the old content is still there,
  // and the old workspace is stopped before its markup goes.
  const place = (markup: Markup): void => {
    const typing = keepTyping(body);
    const position = capturePagePosition(dialog, { anchor: false });
    workspace.stop();
    fill(body, markup);
    body.querySelector('.work-space')?.classList.add('production-workspace');
    for (const bar of body.querySelectorAll('.work-nav')) bar.remove();
    typing.restore(body);
    workspace.mount(body);
    announce('kx-dialog-drawn');
    // Restored a second time, because mounting and the listeners of the event above can change the
    // fields.
    typing.restore(body);
    restorePagePosition(dialog, position);
  };

  /** With `update`, redraws after a change made inside. Only the newest call changes the dialog. */
  const paint = async (update?: RenderOptions): Promise<boolean | undefined> => {
    // The result is true when drawn, false when the read failed, and undefined when a newer call
    // or the closing of the dialog has overtaken this one.
    const isNewest = paints.begin();
    // Stays true once set. Even an empty options object counts as a change, so only the first
    // drawing, called without one, does not.
    changed ||= Boolean(update);
    try {
      const markup = await workspace.assignment(id);
      if (!isNewest()) return undefined;
      nextStep()?.classList.add('kx-next-step-done');
      // A cancelled animation rejects `finished`; that must not count as a failed read.
      await animateOnce(nextStep(), [{ opacity: 1 }, { opacity: 0.45 }], { duration: 130 })?.finished.catch(() => {});
      // Asked again because another drawing may have begun during the animation.
      if (!isNewest()) return undefined;
      place(markup);
    } catch (failure) {
      if (!isNewest()) return undefined;
      // A read that got no answer does not replace the current content and its typing.
      if (!update || isRefusal(failure)) place(note('error', messageOf(failure)));
      else if (update.again !== 'saved') shell.toast(messageOf(failure));
      return false;
    }
    // Only the first opening marks the assignment as seen. Later drawings lead the eye and the
    // focus to the next step.
    if (!update) void taskSeen(shell, id);
    else {
      nextStep()?.classList.add('kx-next-step-arrival');
      nextStep()?.querySelector('h2')?.focus({ preventScroll: true });
    }
    return true;
  };

  const close = async (): Promise<void> => {
    try {
      // If unsaved work cannot be saved, the dialog stays open with everything in it.
      await saveUnsavedWork(body);
    } catch (failure) {
      return shell.toast(messageOf(failure));
    }
    const forms = [...body.querySelectorAll('[data-work-form], [data-agency-form]:not([data-ros-id] *)')];
    // Only forms that still hold typing after the save lead to the question.
    if (mayDropTyping(forms.filter(hasTyping), 'Close this assignment and discard unsaved edits?')) dialog.close();
  };

  /** Stop the key itself: a second Escape closes a dialog even if its `cancel` event is prevented. */
  const escaped = (event: Event): void => {
    // With another modal dialog open as well, Escape is left to that one.
    const isOnTop = [...document.querySelectorAll('dialog:modal')].every((other) => other === dialog);
    // A `cancel` event can also bubble up from a file field inside, whose picker was dismissed.
    // That must not close the assignment.
    const isOwn = event instanceof KeyboardEvent ? event.key === 'Escape' && isOnTop : event.target === dialog;
    if (!isOwn || event.defaultPrevented) return;
    event.preventDefault();
    void close();
  };

  // `stays` decides about the page behind: when false, there is neither a redraw nor a return of
  // the focus.
  async function closed(stays: boolean): Promise<void> {
    // This listener sits on the window and would outlive the dialog.
    removeEventListener('keydown', escaped);
    // Drawings still under way are overtaken, so they cannot fill the closed dialog.
    paints.drop();
    workspace.stop();
    announce('kx-dialog-closed');
    fill(body, nothing);
    if (!stays) return;
    if (changed) await shell.render({ again: 'read' });
    // Comes after the redraw, which may have replaced the trigger; then its successor gets the
    // focus.
    (trigger.isConnected ? trigger : triggerOf(id))?.focus({ preventScroll: true });
  }

  dialog.querySelector('[data-close-inline]')?.addEventListener('click', close);
  dialog.addEventListener('cancel', escaped);
  addEventListener('keydown', escaped);
  await paint();
};
