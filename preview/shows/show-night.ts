/** The instants of a show's night, which may last past midnight. */
import { morvaneEndInstant } from '../../site/kit/time/show-clock.ts';
import { dayAfter } from '../../site/kit/time/show-days.ts';
import { timeAt } from '../../site/production/shared/run-of-show-rows.ts';
import type { ShowRecord } from './shows.ts';

/** `minute` counts from the midnight that begins the show's date. */
export const instantAt = ({ date, timeZone }: ShowRecord, minute: number): number | null =>
  morvaneEndInstant(dayAfter(date, Math.floor(minute / 1440)), timeAt(minute), timeZone || undefined) ?? null;
