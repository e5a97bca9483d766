/** The opening set of last night was counted. */
import { timingRowsOf } from '../../operations/day/progress.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { sampleOn } from '../sample-work.ts';
import { actsOf, countSet } from './set-crowds.ts';

/**
 * `countSet` refuses counts outside the show day, so it runs inside `earlier` with a planned time
 * of that night. Without a timing row, nothing is counted.
 */
export const seed = (town: Town): void => {
  const work = sampleOn(town, 'rafa.d', 'coat-check-blues');
  const thatNight = timingRowsOf(town, work.show).at(-1)?.planned;
  if (thatNight) earlier(town, thatNight, () => countSet(work, { artistId: actsOf(work)[0]?.id, crowd: 84 }));
};
