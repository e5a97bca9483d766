/*
 * Gathers this folder's modules in one fixed tuple, so that they can be taken up together.
 */
import * as orders from './orders.ts';
import * as plans from './plans.ts';
import * as routes from './routes.ts';
import * as runs from './runs.ts';
import * as samples from './sample-sources.ts';
import * as sources from './sources.ts';

export const integrations = [sources, orders, plans, runs, routes, samples] as const;
