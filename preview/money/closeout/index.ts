/** Closeout, the archive and duplicate shows. Its samples look back on those of every other room of Crew HQ. */
import * as duplicateShows from '../duplicates/duplicate-shows.ts';
import * as sampleDuplicates from '../duplicates/sample-duplicates.ts';
import * as archive from './archive.ts';
import * as coaching from './coaching.ts';
import * as routes from './routes.ts';
import * as sampleCloseouts from './sample-closeouts.ts';

export const closeoutRoom = [archive, coaching, routes, sampleCloseouts, duplicateShows, sampleDuplicates] as const;
