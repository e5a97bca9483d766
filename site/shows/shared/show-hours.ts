/** Start and end of a show, read from its listing. Badges, admission and calendars all use them. */
import { clockValue } from '../../kit/time/clock-display.ts';
import { dayInZone, nightInZone, now, sceneZone } from '../../kit/time/scene-clock.ts';
import { endInstant, listedStartTime, startInstant } from '../../kit/time/show-clock.ts';
import { dayAfter } from '../../kit/time/show-days.ts';
import type { PublicShow } from '../../records/show-records.ts';

export interface ShowHours {
  start: number | null;
  end: number | null;
}

/** The start as a 24-hour time; empty when the listing has none. */
export const startTimeOf = ({ showTime, time, doorsTime, doors }: Omit<PublicShow, 'id' | 'title' | 'date'>): string =>
  [showTime, time, doorsTime || doors].map(listedStartTime).find(Boolean) ?? '';

/** The end as a 24-hour time; empty when the listing has none. */
export const endTimeOf = ({ endTime = '', time = '' }: PublicShow): string => clockValue(endTime) || endOfRange(time);

/** Whether the doors open on the show's date, and the show itself starts after midnight. */
const startsNextDay = (show: PublicShow): boolean => {
  const start = startTimeOf(show);
  return start !== '' && start < '06:00' && start < listedStartTime(show.doorsTime || show.doors);
};

/** Start and end instants. An end earlier than the start is on the next day. */
export const hoursOf = (show: PublicShow): ShowHours => {
  const timeZone = show.timeZone || sceneZone;
  const from = startTimeOf(show);
  const day = startsNextDay(show) ? dayAfter(show.date) : show.date;
  const start = startInstant(day, from, timeZone) ?? null;
  const to = endTimeOf(show);
  if (start === null || !to || to === from) return { start, end: null };
  return { start, end: endInstant(to < from ? dayAfter(day) : day, to, timeZone) ?? null };
};

/** The listed end. `null` also for a mistyped time zone, in which `hoursOf` fails. */
const knownEnd = (show: PublicShow): number | null => {
  try {
    return hoursOf(show).end;
  } catch {
    return null;
  }
};

/**
 * Whether the show's date has passed. A show that lasts past midnight is over at its end. Without a listed end, one that
 * begins at five in the afternoon or later lasts until four in the morning.
 */
export const isNightOver = (show: PublicShow, time: number = now()): boolean => {
  const { date, timeZone } = show;
  if (!date || date >= dayInZone(time, timeZone)) return false;
  const end = knownEnd(show);
  if (end !== null) return time >= end;
  const start = startTimeOf(show);
  const isDaytime = start !== '' && start < '17:00' && !startsNextDay(show);
  return isDaytime || date < nightInZone(time, timeZone);
};

const endOfRange = (time: string): string => {
  const [start = '', end = '', ...rest] = time.split(/\s*(?:\bto\b|[-–—])\s*/i);
  return clockValue(start) && !rest.length ? clockValue(end) : '';
};
