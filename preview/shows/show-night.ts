/** The instants of a show's night, which may last past midnight. */
import { dayInZone } from '../../site/kit/time/scene-clock.ts';
import { endInstant } from '../../site/kit/time/show-clock.ts';
import { dayAfter } from '../../site/kit/time/show-days.ts';
import { timeAt } from '../../site/production/shared/run-of-show-rows.ts';
import { hour } from '../server/clock.ts';
import { previousDatesOf } from './listings.ts';
import type { ShowRecord } from './shows.ts';

/** `minute` counts from the midnight that begins the show's date. */
export const instantAt = ({ date, timeZone }: ShowRecord, minute: number): number | null =>
  endInstant(dayAfter(date, Math.floor(minute / 1440)), timeAt(minute), timeZone || undefined) ?? null;

/** The date that a show was listed for at an instant. */
export const listedDateAt = ({ date, edits }: ShowRecord, at: string): string => {
  const moves = edits.flatMap((edit) =>
    edit.changes.flatMap(({ key, before }) => (key === 'date' && edit.at > at ? before : [])),
  );
  return moves[0] ?? date;
};

/**
 * Whether something happened on a night that was broken off, before the show moved to its present date. That night is
 * still to come.
 */
export const isOfEarlierNight = (show: ShowRecord, at: string): boolean => {
  const dayOf = (later = 0) => (at.includes('T') ? dayInZone(Date.parse(at) + later, show.timeZone) : at);
  // The doors of a show that begins after midnight open on the evening before its date.
  return dayOf() < show.date && previousDatesOf(show).some((date) => date <= dayOf(3 * hour));
};
