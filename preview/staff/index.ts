/** The Admin Desk. */
import * as adminOverview from './admin-overview.ts';
import * as audit from './audit.ts';
import * as cases from './cases.ts';
import * as release from './release.ts';

export const staffRoom = [adminOverview, cases, release, audit] as const;
