/** "Work here": a button beside every link to an assignment in a list, which opens it in a dialog over that list. */
import { fromHere } from '../../kit/page/from-here.ts';
import type { OpenRoom } from '../../kit/room.ts';
import { addTriggers, listsAssignments } from './triggers.ts';

export const openRoom: OpenRoom = (shell) => {
  let page: HTMLElement | undefined;
  /** Lists redraw their rows by themselves, so add the buttons again. */
  const painting = new MutationObserver(() => page && addTriggers(page));
  const name = 'inline tasks';
  return {
    name,
    guarded: ['[data-inline-task-body] [data-work-form]'],
    listeners: [
      {
        on: 'click',
        hook: '.inline-task-trigger',
        async run(trigger) {
          const isHere = fromHere();
          const { openInlineTask } = await import('./inline-task.ts');
          if (isHere()) await openInlineTask(shell, trigger);
        },
      },
    ],
    steps: [
      { at: 'leaving', name, run: () => painting.disconnect() },
      {
        at: 'drawn',
        name,
        run({ root, visit }) {
          if (!listsAssignments(visit)) return;
          page = root;
          addTriggers(root);
          painting.observe(root, { childList: true, subtree: true });
        },
      },
    ],
  };
};
