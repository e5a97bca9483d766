/*
 * Gathers the three volunteer modules into one list for other code.
 */
import * as routes from './routes.ts';
import * as sampleVolunteers from './sample-volunteers.ts';
import * as volunteerTasks from './volunteer-tasks.ts';

export const volunteers = [volunteerTasks, routes, sampleVolunteers] as const;
