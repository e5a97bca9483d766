/** The Admin Desk. */
import * as adminOverview from './admin-overview.ts';
import * as release from './release.ts';

export const staffRoom = [adminOverview, release] as const;
