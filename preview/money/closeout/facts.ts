/** The facts about a past night: whether it took place, and who played. */
import type { ShowOutcome } from '../../../site/records/closeout-records.ts';
import { performersOf } from '../../pages/advances.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { isCompleted } from '../completion.ts';

export const outcomeOf = (town: Town, show: ShowRecord): ShowOutcome =>
  isOff(town, show.id) ? 'cancelled' : isCompleted(show) ? 'completed' : 'not_verified';

/** Whether the show's day has come, or it was called off. */
export const isOver = (town: Town, show: ShowRecord): boolean =>
  isOff(town, show.id) ||
  (Boolean(show.date) && show.date <= town.clock.day(0, show.timeZone) && show.occurrence?.state !== 'postponed');

export const occurrenceWords = (town: Town, show: ShowRecord): string => {
  if (isOff(town, show.id)) return 'Cancelled';
  if (isCompleted(show)) return 'Verified as finished';
  if (show.occurrence?.state === 'postponed') return 'Postponed';
  return isOver(town, show) ? 'Completion not verified' : 'Still to come';
};

/** The bands that played. `null` until the show is verified as finished and somebody has checked the lineup. */
export const reviewedPerformers = (town: Town, show: ShowRecord): string[] | null =>
  isCompleted(show) && town.performances.has(show.id) ? performersOf(town, show.id) : null;

export const bandsNamed = (town: Town, ids: readonly string[]): { id: string; name: string }[] =>
  ids.flatMap((id) => {
    const band = town.bands.get(id);
    return band ? { id, name: band.name } : [];
  });
