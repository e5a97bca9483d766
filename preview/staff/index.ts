/** The Admin Desk. */

import * as adminOverview from './admin-overview.ts';
import * as audit from './audit.ts';
import * as cases from './cases.ts';
import * as olderConsole from './console/routes.ts';
import { contentModules } from './content/index.ts';
import * as ownCases from './inbox/own-cases.ts';
import * as staffInbox from './inbox/staff-inbox.ts';
import { memberDesk } from './members/index.ts';
import { moderationDesk } from './moderation/index.ts';
import { recordModules } from './records/index.ts';
import * as release from './release.ts';
import * as memberRequests from './reviews/member-requests.ts';
import * as ownReviews from './reviews/own-reviews.ts';
import * as reviewFiles from './reviews/review-files.ts';
import * as sampleReviews from './reviews/sample-reviews.ts';
import * as staffReviews from './reviews/staff-reviews.ts';
import * as sampleCases from './sample-cases.ts';

/**
 * These are namespace imports, so an entry holds all that its module exports, such as the `routes`
 * of `ownCases`.
 */
const inbox = [cases, ownCases, staffInbox, sampleCases] as const;
const reviews = [reviewFiles, memberRequests, ownReviews, staffReviews, sampleReviews] as const;

/**
 * The groups are spread into one flat list in this order. `as const` keeps it a tuple with the
 * exact type of each module, where a plain array would widen them to a union. A new module has to
 * join one of the groups or this list to belong to the desk.
 */
export const staffRoom = [
  adminOverview,
  ...inbox,
  ...reviews,
  ...moderationDesk,
  ...contentModules,
  ...recordModules,
  ...memberDesk,
  olderConsole,
  release,
  audit,
] as const;
