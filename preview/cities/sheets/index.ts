/** The archive of show sheets from before Crew HQ. */
import * as sheets from './imported-sheets.ts';
import * as routes from './routes.ts';
import * as samples from './sample-sheets.ts';

export const sheetArchive = [sheets, routes, samples] as const;
