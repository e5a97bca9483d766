/** A show's operations desk. */
import * as partnerFiles from '../partner-files.ts';
import * as bookingStatus from './booking-status.ts';
import * as deskRoutes from './desk-routes.ts';
import * as releasePacks from './release-packs.ts';
import * as sampleDesk from './sample-desk.ts';

/**
 * The tuple is `as const`, so each entry keeps the type of its own module's exports instead of a
 * union.
 */
export const deskModules = [bookingStatus, releasePacks, deskRoutes, partnerFiles, sampleDesk] as const;
