/** Benefits and their reservations. */
import * as definitions from './definitions.ts';
import * as memberRoutes from './member-routes.ts';
import * as reservations from './reservations.ts';
import * as samples from './sample-benefits.ts';
import * as staffRoutes from './staff-routes.ts';

/**
 * `as const` makes this a tuple, so each module keeps the type of its own exports, such as
 * `stores`.
 */
export const benefitModules = [definitions, reservations, memberRoutes, staffRoutes, samples] as const;
