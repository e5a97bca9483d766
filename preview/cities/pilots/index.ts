/** City pilots. */
import * as pilots from './pilots.ts';
import * as routes from './routes.ts';
import * as sampleCities from './sample-cities.ts';

/**
 * `as const` keeps a readonly tuple in which each module has its own type.
 */
export const cityPilots = [pilots, routes, sampleCities] as const;
