/** The task desk: My tasks, the Tasks tab of a show, and the controls of one task. */
import { route } from '../../kit/places.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { TaskDesk } from './task-desk.ts';

/**
 * Connects three work addresses to one screen, whose module is imported only when its factory
 * runs. Each route names the method that draws it. The two steps pass leaving and drawn to the
 * same screen object, so that it can end the work of one page and start that of the next.
 */
declare module '../../kit/room.ts' {
  interface Screens {
    taskDesk: TaskDesk;
  }
}

export const openRoom: OpenRoom = (shell) => {
  // Looked up at each use, because the screen is registered only through the object returned
  // below.
  const desk = () => shell.screen('taskDesk');
  const page = { catalogue: 'none', screen: 'taskDesk' } as const;
  return {
    name: 'task desk',
    screens: { taskDesk: async () => (await import('./task-desk.ts')).createTaskDesk(shell) },
    routes: [
      { ...page, path: 'work/assignments', draw: (visit) => desk().call('mine', visit) },
      route({ ...page, path: 'work/show/:show/tasks', draw: (visit) => desk().call('ofShow', visit) }),
      route({ ...page, path: 'work/task/:task', draw: (visit) => desk().call('detail', visit) }),
    ],
    guarded: ['[data-desk-dependencies]', '[data-inline-form]', '[data-desk-value]'],
    steps: [
      { at: 'leaving', name: 'task desk', run: () => desk().current()?.leave() },
      { at: 'drawn', name: 'task desk', run: (drawn) => desk().current()?.arrive(drawn) },
    ],
  };
};
