/** Assignments. */
import * as deliveries from './deliveries.ts';
import * as deskRoutes from './desk-routes.ts';
import * as edits from './edits.ts';
import * as sampleProofs from './sample-proofs.ts';
import * as sampleTasks from './sample-tasks.ts';
import * as taskRoutes from './task-routes.ts';
import * as tasks from './tasks.ts';

/**
 * Lists the modules for assignments together, with `tasks` first and the samples last; `as const`
 * keeps the type of each one.
 */
export const taskModules = [tasks, edits, taskRoutes, deskRoutes, deliveries, sampleTasks, sampleProofs] as const;
