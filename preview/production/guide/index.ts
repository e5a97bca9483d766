/** The show guide. */
import * as guideRoutes from './guide-routes.ts';
import * as guides from './guides.ts';
import * as myShows from './my-shows.ts';
import * as sampleGuides from './sample-guides.ts';

/**
 * The `as const` keeps a tuple, so each module's own exports stay typed.
 */
export const guideModules = [guides, guideRoutes, myShows, sampleGuides] as const;
