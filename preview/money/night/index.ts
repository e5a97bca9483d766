/** The night of a show: its door tally and its cash worksheet. */
import * as tally from './tally.ts';

export const nightModules = [tally] as const;
