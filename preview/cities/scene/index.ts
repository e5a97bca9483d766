/**
 * Everything that the scene publishes: resources, opportunities, series, prompts and shared posts. Also show learnings.
 */
import * as coPublications from '../roadmap/co-publications.ts';
import * as learnings from '../roadmap/learnings.ts';
import * as prompts from '../roadmap/prompts.ts';
import * as sampleRoadmap from '../roadmap/sample-roadmap.ts';
import * as series from '../roadmap/series.ts';
import * as opportunities from './opportunities.ts';
import * as opportunityRoutes from './opportunity-routes.ts';
import * as resources from './resources.ts';
import * as sampleOpportunities from './sample-opportunities.ts';
import * as sampleResources from './sample-resources.ts';

/**
 * Lists the modules of the scene and the roadmap, with each sample module after those it fills.
 * The `as const` on both inner lists keeps them tuples, so every entry retains its own module's
 * type instead of a union of all.
 */
export const sceneRoom = [
  ...([resources, sampleResources, opportunities, opportunityRoutes, sampleOpportunities] as const),
  ...([series, prompts, coPublications, learnings, sampleRoadmap] as const),
] as const;
