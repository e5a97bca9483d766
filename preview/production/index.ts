/** Productions, their tasks and the show guide. */

import { guideModules } from './guide/index.ts';
import * as live from './live.ts';
import * as productionView from './production-view.ts';
import * as productions from './productions.ts';
import * as runOfShow from './run-of-show/run-of-show.ts';
import * as sampleRunOfShow from './run-of-show/sample-run-of-show.ts';
import * as scheduleRoutes from './run-of-show/schedule-routes.ts';
import * as sampleDrafts from './sample-drafts.ts';
import * as sampleProductions from './sample-productions.ts';
import * as sheetSaves from './sheet/sheet-saves.ts';
import { taskModules } from './tasks/index.ts';
import { workModules } from './work/index.ts';
import * as workspaceFiles from './workspace-files.ts';

/**
 * Lists whole modules, because they differ in what they offer: live has stores and routes,
 * productions has stores, and production-view has routes. The spread lists keep everything on one
 * level, and the const assertion preserves the exact type of each module instead of one common
 * type.
 */
export const productionRoom = [
  productions,
  sampleProductions,
  sampleDrafts,
  workspaceFiles,
  productionView,
  live,
  runOfShow,
  scheduleRoutes,
  sampleRunOfShow,
  sheetSaves,
  ...guideModules,
  ...taskModules,
  ...workModules,
] as const;
