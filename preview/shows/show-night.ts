/** The instants of a show's night, which may last past midnight. */
import { dayInZone } from '../../site/kit/time/scene-clock.ts';
import { morvaneEndInstant } from '../../site/kit/time/show-clock.ts';
import { dayAfter } from '../../site/kit/time/show-days.ts';
import { timeAt } from '../../site/production/shared/run-of-show-rows.ts';
import { previousDatesOf } from './listings.ts';
import type { ShowRecord } from './shows.ts';

/** `minute` counts from the midnight that begins the show's date. */
export const instantAt = ({ date, timeZone }: ShowRecord, minute: number): number | null =>
  morvaneEndInstant(dayAfter(date, Math.floor(minute / 1440)), timeAt(minute), timeZone || undefined) ?? null;

/** It happened on a night that was broken off before the show moved to its present date, where it is still to happen. */
export const isOfEarlierNight = (show: ShowRecord, at: string): boolean => {
  const day = at.includes('T') ? dayInZone(Date.parse(at), show.timeZone) : at;
  return day < show.date && previousDatesOf(show).some((date) => date <= day);
};
