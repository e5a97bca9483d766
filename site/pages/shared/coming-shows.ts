/** Which shows of a page are still to come. */
import { dayInZone, nightInZone } from '../../kit/time/scene-clock.ts';
import type { PageShow } from '../../records/venue-records.ts';

/** Today's date where the show takes place. */
export const todayOf = ({ timeZone }: Pick<PageShow, 'timeZone'>, now?: number): string => dayInZone(now, timeZone);

export const isUpcoming = (show: PageShow, now?: number): boolean =>
  !show.completed && Boolean(show.date && show.date >= nightInZone(now, show.timeZone));
