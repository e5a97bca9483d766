/** The task desk: My tasks, the Tasks tab of a show, and the controls of one task. */
import type { OpenRoom, Route } from '../../kit/room.ts';
import type { TaskDesk } from './task-desk.ts';

declare module '../../kit/room.ts' {
  interface Screens {
    taskDesk: TaskDesk;
  }
}

export const openRoom: OpenRoom = (shell) => {
  const desk = () => shell.screen('taskDesk');
  const route = (path: string, page: 'mine' | 'ofShow' | 'detail'): Route => ({
    path,
    screen: 'taskDesk',
    catalogue: 'none',
    draw: (visit) => desk().call(page, visit),
  });
  return {
    name: 'task desk',
    screens: { taskDesk: async () => (await import('./task-desk.ts')).createTaskDesk(shell) },
    routes: [route('work/assignments', 'mine'), route('work/show/:/tasks', 'ofShow'), route('work/task/:', 'detail')],
    guarded: ['[data-desk-dependencies]', '[data-inline-form]', '[data-desk-value]'],
    steps: [
      { at: 'leaving', name: 'task desk', run: () => desk().current()?.leave() },
      { at: 'drawn', name: 'task desk', run: (drawn) => desk().current()?.arrive(drawn) },
    ],
  };
};
