/** The crew flow. */
import * as dispatch from './dispatch.ts';
import * as recipes from './recipes.ts';
import * as rehearsal from './rehearsal.ts';
import * as relationships from './relationships.ts';
import * as results from './results.ts';
import * as routes from './routes.ts';
import * as sampleFlow from './sample-flow.ts';
import * as views from './views.ts';

/**
 * The list holds whole modules, so exports such as `stores` and `dispatchWrites` stay within
 * reach. `as const` keeps each module's own type.
 */
export const crewFlow = [dispatch, rehearsal, views, recipes, relationships, results, routes, sampleFlow] as const;
