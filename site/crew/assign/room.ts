/** The dialog behind every "Assign task" button. */
import { readAddress } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';

/**
 * Opens the quick assignment dialog in two ways: from a click on a button with the
 * data-quick-assign hook, or after a draw whose query carries resume=task. Both paths go through
 * one function that loads the dialog's code on demand, and the resume step remembers the last
 * address it handled.
 */
export const openRoom: OpenRoom = (shell) => {
  const open = async (button: HTMLElement, query?: URLSearchParams) => {
    const { openQuickAssignment } = await import('./quick-assignment.ts');
    // The page may have been redrawn while this code loaded.
    const same = `[data-quick-assign="${CSS.escape(button.dataset.quickAssign ?? '')}"]`;
    const shown = button.isConnected ? button : document.querySelector<HTMLElement>(same);
    if (shown) await openQuickAssignment(shell, shown, query);
  };
  let resumed = '';
  return {
    name: 'assign task',
    guarded: ['.quick-assign-dialog form'],
    listeners: [{ on: 'click', hook: '[data-quick-assign]', run: (button) => open(button) }],
    steps: [
      {
        at: 'drawn',
        name: 'resume an assignment after an invite',
        run({ root, visit: { hash, segments, query, actor } }) {
          const show = readAddress('work/show/:show/tasks', segments)?.places.show;
          const key = `${actor}|${hash}`;
          if (!show || query.get('resume') !== 'task' || key === resumed) return;
          const button = root.querySelector<HTMLElement>(`[data-quick-assign="${CSS.escape(show)}"]`);
          if (!button) return;
          // Set before the dialog opens, so another draw of the same hash for the same actor does
          // not open it again. A missing button returns earlier, so a later draw can still try.
          resumed = key;
          open(button, query).catch(() => shell.toast('The assignment could not be resumed. Press Assign task.'));
        },
      },
    ],
  };
};
