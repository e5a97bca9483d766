/** A show and its run of show, as every page of the booking workspace receives them. */
import { sceneZone } from '../../../site/kit/time/scene-clock.ts';
import { endMinute, startMinute } from '../../../site/production/shared/run-of-show-rows.ts';
import type { BookingShow, ListedShow, ScheduleRow } from '../../../site/records/booking-records.ts';
import type { RunOfShowRow } from '../../../site/records/run-of-show-records.ts';
import type { ShowRecord } from '../../shows/shows.ts';

export const listed = ({ id, title, date, venue = '' }: ShowRecord): ListedShow => ({ id, title, date, venue });

export const bookingShow = (show: ShowRecord): BookingShow => {
  const { title, date, venue = '', timeZone = sceneZone, showTime, time, doorsTime, published } = show;
  return { title, date, venue, timeZone, showTime, time, doorsTime, published };
};

/** Without the crew's owner and notes. */
export const sharedRow = (row: RunOfShowRow): ScheduleRow => {
  const { dayOffset, time, end, activity } = row;
  return { dayOffset, time, end, activity, durationMinutes: time && end ? endMinute(row) - startMinute(row) : null };
};
