/** Bands, venues and the people who put shows on. */

import * as brands from './access/brands.ts';
import * as claimRoutes from './access/claim-routes.ts';
import * as claims from './access/claims.ts';
import * as hub from './access/hub.ts';
import * as invitations from './access/invitations.ts';
import * as sampleAccess from './access/sample-access.ts';
import * as teamRoutes from './access/team-routes.ts';
import * as advances from './advances.ts';
import * as bandInquiries from './band-inquiries.ts';
import * as bandPage from './band-page.ts';
import * as bandTags from './band-tags.ts';
import * as bandWorkspace from './band-workspace.ts';
import * as directory from './directory/directory.ts';
import * as inquiries from './directory/inquiries.ts';
import * as inquiryRoutes from './directory/inquiry-routes.ts';
import * as listings from './directory/listings.ts';
import * as sampleDirectory from './directory/sample-directory.ts';
import * as sampleNewcomers from './directory/sample-newcomers.ts';
import * as directorySettings from './directory/settings.ts';
import * as kits from './kits.ts';
import * as organizations from './organizations/organizations.ts';
import * as organizerCredits from './organizations/organizer-credits.ts';
import * as sampleOrganizations from './organizations/sample-organizations.ts';
import * as pageLooks from './page-looks.ts';
import * as rehearsalPolls from './rehearsal-polls.ts';
import * as rehearsals from './rehearsals.ts';
import * as sampleBands from './sample-bands.ts';
import * as sampleRehearsals from './sample-rehearsals.ts';
import * as sharedDrafts from './shared-drafts.ts';
import * as showReposts from './show-reposts.ts';
import * as submissions from './submissions.ts';
import * as teams from './teams.ts';
import * as arrivalRequests from './venues/arrival-requests.ts';
import * as experiences from './venues/experiences.ts';
import * as policies from './venues/policies.ts';
import * as sampleVenues from './venues/sample-venues.ts';
import * as venueGuide from './venues/venue-guide.ts';

/**
 * The entries are whole modules, and they differ in what they export: kits has stores and
 * showsMedia but no routes, sampleNewcomers has only seed, and organizations has stores, routes
 * and showsMedia. The const assertion keeps the exact type of each entry in its place, where a
 * plain array would blur them into one union. A module imported above takes part only through its
 * entry here, so a new one needs both lines. Helpers such as drafted-page.ts, which has only types
 * and checks of text, are imported by the modules that use them and have no entry.
 */
export const pagesRoom = [
  /* ---- Teams, claims and the directory ---- */
  teams,
  invitations,
  claims,
  claimRoutes,
  teamRoutes,
  hub,
  brands,
  sampleAccess,
  listings,
  directorySettings,
  directory,
  inquiries,
  inquiryRoutes,
  sampleDirectory,
  submissions,

  /* ---- Venues and organizations ---- */
  venueGuide,
  experiences,
  policies,
  arrivalRequests,
  sampleVenues,
  organizations,
  organizerCredits,
  sampleOrganizations,
  sampleNewcomers,
  showReposts,
  bandTags,

  /* ---- Editing a page together ---- */
  pageLooks,
  sharedDrafts,

  /* ---- Bands ---- */
  kits,
  bandPage,
  bandWorkspace,
  bandInquiries,
  advances,
  sampleBands,

  /* ---- Rehearsals ---- */
  rehearsalPolls,
  rehearsals,
  sampleRehearsals,
] as const;
