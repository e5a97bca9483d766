/*
 * Gives each brief role its title; `Record` makes a missing role a type error.
 */
import type { BriefRole } from '../../records/preparation-records.ts';

export const briefTitles: Record<BriefRole, string> = {
  door: 'Door',
  sound: 'Sound + stage',
  media: 'Photo + video',
  band: 'Band reps',
};
