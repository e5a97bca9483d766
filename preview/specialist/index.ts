/** The door and the desks of the specialists. */
import * as arrivals from './door/arrivals.ts';
import * as doors from './door/doors.ts';
import * as doorEntries from './door/entries.ts';
import * as doorRoutes from './door/routes.ts';
import * as sampleDoor from './door/sample-door.ts';
import * as doorReports from './door-report/reports.ts';
import * as doorReportRoutes from './door-report/routes.ts';
import * as sampleDoorReports from './door-report/sample-reports.ts';
import { crewFlow } from './flow/index.ts';
import * as claims from './flyers/claims.ts';
import * as flyerRoutes from './flyers/routes.ts';
import * as sampleCommissions from './flyers/sample-commissions.ts';
import * as photoAssignments from './photography/assignments.ts';
import * as photoBatches from './photography/batches.ts';
import * as photoPreferences from './photography/preferences.ts';
import * as photoRoutes from './photography/routes.ts';
import * as samplePhotography from './photography/sample-photography.ts';
import * as showGallery from './photography/show-gallery.ts';
import * as briefs from './safety/briefs.ts';
import * as reports from './safety/reports.ts';
import * as safetyRoutes from './safety/routes.ts';
import * as sampleSafety from './safety/sample-safety.ts';
import * as packets from './technical/packets.ts';
import * as technicalRoutes from './technical/routes.ts';
import * as samplePackets from './technical/sample-packets.ts';
import * as vendorBookings from './vendors/bookings.ts';
import * as vendors from './vendors/routes.ts';
import * as sampleVendors from './vendors/sample-vendors.ts';
import * as videoProjects from './video/projects.ts';
import * as videoRoutes from './video/routes.ts';
import * as sampleVideoWork from './video/sample-video-work.ts';

/**
 * Gathers the modules of the specialist desks into one flat list. Each constant holds the module
 * namespaces of one desk, and specialistRoom spreads them one after another, so a reader of the
 * list sees modules and not desks. An import alone has no effect on the list: a new module must
 * also be added to its group.
 */
const door = [doors, arrivals, doorEntries, doorRoutes, sampleDoor] as const;
const doorReport = [doorReports, doorReportRoutes, sampleDoorReports] as const;
const flyers = [claims, flyerRoutes, sampleCommissions] as const;
const safety = [briefs, reports, safetyRoutes, sampleSafety] as const;
const technical = [packets, technicalRoutes, samplePackets] as const;
const vending = [vendorBookings, vendors, sampleVendors] as const;
/**
 * The entries are whole namespaces, so whatever a module exports can be reached through the list.
 * photoAssignments, for example, brings its `stores` function, which creates the `photoBriefs`
 * map.
 */
const photography = [
  photoAssignments,
  photoBatches,
  showGallery,
  photoPreferences,
  photoRoutes,
  samplePhotography,
] as const;
const video = [videoProjects, videoRoutes, sampleVideoWork] as const;

/**
 * `as const` keeps the exact type of each entry instead of widening the list to an array of a
 * union. crewFlow arrives as a list of its own and is spread like the groups above. A new group
 * has to be spread here as well.
 */
export const specialistRoom = [
  ...door,
  ...doorReport,
  ...safety,
  ...technical,
  ...vending,
  ...flyers,
  ...photography,
  ...video,
  ...crewFlow,
] as const;
