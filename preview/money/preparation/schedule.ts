import type { ScheduleLine } from '../../../site/records/preparation-records.ts';
import { runOfShowOf } from '../../production/run-of-show/run-of-show.ts';
import type { Town } from '../../server/town.ts';

/** The run of show without its owners and notes. */
export const scheduleOf = (town: Town, show: string): ScheduleLine[] =>
  runOfShowOf(town, show).map(({ dayOffset, time, activity }) => ({ dayOffset, time, activity }));
