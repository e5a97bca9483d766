/*
 * Gathers the modules of open work into one tuple, whose exact type keeps what each of them
 * exports.
 */
import * as applications from './applications.ts';
import * as availability from './availability.ts';
import * as openings from './openings.ts';
import * as qualifications from './qualifications.ts';
import * as routes from './routes.ts';
import * as sampleOpenWork from './sample-open-work.ts';

export const openWork = [availability, qualifications, openings, applications, routes, sampleOpenWork] as const;
