/** The assignments of a show, as far as its guide deals with them. */
export { tasksOn as tasksOf } from '../tasks/tasks.ts';
