/** Which shows of a page are still to come. */
import { dayInZone, now } from '../../kit/time/scene-clock.ts';
import type { PageShow } from '../../records/venue-records.ts';

/** Where the show takes place. */
export const todayOf = ({ timeZone }: Pick<PageShow, 'timeZone'>, time?: number): string => dayInZone(time, timeZone);

/** Its end decides, also past midnight; a show that tells none is over with its day. */
export const isUpcoming = (show: PageShow, time: number = now()): boolean => {
  const { completed, date, endsAt } = show;
  return !completed && (endsAt ? time < Date.parse(endsAt) : date >= todayOf(show, time));
};
