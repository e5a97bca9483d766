/** The show day and the offers inbox. */
import * as inboxRoutes from '../inbox/inbox-routes.ts';
import * as dayNotices from './day-notices.ts';
import * as dayRoutes from './day-routes.ts';
import * as door from './door.ts';
import * as sampleDay from './sample-day.ts';

export const dayModules = [dayNotices, door, dayRoutes, inboxRoutes, sampleDay] as const;
