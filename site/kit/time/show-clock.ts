/** When a show starts: finds the time in a listed text, and converts local times of any zone. */

import type { Day } from '../../records/show-records.ts';
import { datePartsOf, dateWriter } from './date-writer.ts';
import { sceneZone } from './scene-clock.ts';

const listedTime = String.raw`(\d{1,2}(?::\d{2})?\s*[ap]m|\d{2}:\d{2})`;
const startAlone = new RegExp(`^${listedTime}(?:\\s*(?:\\bto\\b|[-–—])\\s*${listedTime})?$`, 'i');
const doorsThenStart = new RegExp(
  `^doors\\s*(?:at\\s*)?${listedTime}\\s*[/,·]\\s*(?:show|music)\\s*(?:starts\\s*)?(?:at\\s*)?${listedTime}$`,
  'i',
);

/** The start time in a listed text, on the 24-hour clock. ("8 PM to late" has none that could be relied on.) */
export const listedStartTime = (value: string | undefined): string => {
  const text = value?.trim() ?? '';
  const start = startAlone.exec(text)?.[1] ?? doorsThenStart.exec(text)?.[2] ?? '';
  const [, hour = '', minutes = '00', half] = /^(\d+)(?::(\d+))?\s*([ap]m)?$/i.exec(start) ?? [];
  if (!hour || Number(minutes) > 59) return '';
  if (!half) return Number(hour) < 24 ? start : '';
  if (Number(hour) < 1 || Number(hour) > 12) return '';
  const hours = (Number(hour) % 12) + (half.toLowerCase() === 'pm' ? 12 : 0);
  return `${String(hours).padStart(2, '0')}:${minutes}`;
};

const clockFace: Intl.DateTimeFormatOptions = {
  year: 'numeric',
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
};

/** The date and time that a clock in the zone shows. */
export const wallClock = (instant: number, timeZone: string = sceneZone): { date: Day; time: string } => {
  const { year, month, day, hour, minute } = datePartsOf(dateWriter({ ...clockFace, timeZone }), instant);
  return { date: `${year?.padStart(4, '0')}-${month}-${day}`, time: `${hour}:${minute}` };
};

const wholeDay = 24 * 60 * 60 * 1000;

/**
 * The moments at which clocks in the zone show a date and time: none in an hour that is skipped in spring, two in one
 * that is repeated in autumn.
 */
export const instantsAt = (date: Day, time: string, timeZone: string = sceneZone): number[] => {
  if (!/^\d{4}-\d{2}-\d{2}$/.test(date) || !/^(?:[01]\d|2[0-3]):[0-5]\d$/.test(time)) return [];
  const asUtc = (clock: { date: Day; time: string }): number => Date.parse(`${clock.date}T${clock.time}:00Z`);
  const naive = asUtc({ date, time });
  if (Number.isNaN(naive)) return [];
  // One of the two samples always has the right offset, whichever side of a clock change they are on.
  const candidates = [naive - wholeDay, naive + wholeDay]
    .map((sample) => naive - (asUtc(wallClock(sample, timeZone)) - sample))
    .filter((instant) => asUtc(wallClock(instant, timeZone)) === naive);
  return [...new Set(candidates)].sort((one, other) => one - other);
};

/** When an hour comes twice, the first one counts. */
export const startInstant = (date: Day, time: string, timeZone?: string): number | undefined =>
  instantsAt(date, time, timeZone)[0];

const quarterHour = 15 * 60 * 1000;

/**
 * The moment at which clocks in the zone reach a date and time. In an hour that is skipped, this is the moment of the
 * clock change.
 */
export const endInstant = (date: Day, time: string, timeZone: string = sceneZone): number | undefined => {
  const exact = startInstant(date, time, timeZone);
  const quarter = Math.ceil(Date.parse(`${date}T${time}:00Z`) / quarterHour);
  if (exact !== undefined || Number.isNaN(quarter)) return exact;
  // Clocks change on a quarter of an hour, and by two hours at most.
  for (let step = 0; step <= 8; step++) {
    const wall = new Date((quarter + step) * quarterHour).toISOString();
    const instant = startInstant(wall.slice(0, 10), wall.slice(11, 16), timeZone);
    if (instant !== undefined) return instant;
  }
  return undefined;
};
