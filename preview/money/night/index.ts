/** The night of a show: its door tally and its cash worksheet. */
import * as sampleNight from './sample-night.ts';
import * as tally from './tally.ts';
import * as worksheets from './worksheets.ts';

export const nightModules = [tally, worksheets, sampleNight] as const;
