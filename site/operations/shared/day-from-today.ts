/** What stands in place of a running clock while it is not the day of the show. */
import { dayLabel } from '../../kit/time/labels.ts';
import { noonOf, validDay } from '../../kit/time/show-days.ts';
import type { Day } from '../../records/show-records.ts';

const wholeDay = 24 * 60 * 60 * 1000;

/** "Fri, Mar 5 · in 12 days". */
export const dayFromToday = (date: Day, today: Day): string => {
  if (!validDay(date)) return 'Date not set';
  const days = Math.round((noonOf(date).getTime() - noonOf(today).getTime()) / wholeDay);
  const away = new Intl.RelativeTimeFormat('en', { numeric: 'auto' }).format(days, 'day');
  return `${dayLabel(date, { as: 'Fri, Mar 5' })} · ${away}`;
};
