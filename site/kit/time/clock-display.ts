/**
 * Times of day. Records store them as "19:00"; people type them loosely and read them as "7:00 PM". Older records may
 * hold any text with a time in it.
 */
import { datePartsOf, dateWriter } from './date-writer.ts';
import { sceneZone } from './scene-clock.ts';

/** A time like "19:00", or the empty text for none. */
export type ClockTime = string;

const typed = /^(\d{1,2})(?::([0-5]\d))?\s*([ap]m)?$/i;

const twoDigits = (value: number | string): string => String(value).padStart(2, '0');

/** Reads a time that can only mean one thing: "7pm", "7:30 am", "19:00". */
export const clockValue = (text?: string | null): ClockTime => {
  const [, hour, minute, half] = typed.exec((text ?? '').trim()) ?? [];
  if (!hour || (!minute && !half)) return '';
  if (!half) return Number(hour) > 23 ? '' : `${twoDigits(hour)}:${minute}`;
  if (Number(hour) < 1 || Number(hour) > 12) return '';
  const evening = half.toLowerCase() === 'pm' ? 12 : 0;
  return `${twoDigits((Number(hour) % 12) + evening)}:${minute ?? '00'}`;
};

export const minutesOf = (time: ClockTime): number => Number(time.slice(0, 2)) * 60 + Number(time.slice(3));

/** The minutes from a start, or from `early` minutes before it, to the next time the clock shows `time`: 1 to 1440. */
const minutesAfter = (start: ClockTime, time: ClockTime, early = 0): number =>
  (minutesOf(time) - minutesOf(start) + early + 1440) % 1440 || 1440;

/** "630pm", "6.30" and "1830", as people type on a phone. */
const withoutColon = /^(\d{1,2})\.?([0-5]\d)(?=\s*(?:[ap]m)?$)/i;

/**
 * Reads what people type. "7" alone means the evening; with a start, it means the first seven o'clock after that, or
 * after `early` minutes before it.
 */
export const clockEntry = (text: string, start: ClockTime = '', early = 0): ClockTime => {
  const entry = text
    .trim()
    .replace(/([ap])\.\s?m\.?$/i, '$1m')
    .replace(withoutColon, '$1:$2');
  const [, hour, minute, half] = typed.exec(entry) ?? [];
  if (!hour) return '';
  const isPlain = half || Number(hour) > 12 || Number(hour) === 0 || (hour.startsWith('0') && minute);
  if (isPlain) return clockValue(half || minute ? entry : `${hour}:00`);
  const morning = `${twoDigits(Number(hour) % 12)}:${minute ?? '00'}`;
  const evening = `${(Number(hour) % 12) + 12}:${minute ?? '00'}`;
  const untilEvening = minutesAfter(start, evening, early);
  // A set may begin with the doors, before a show at 8 PM: "7" is not the next morning. After one at 11 PM, "5" is.
  const isBefore = early > 0 && (untilEvening === 1440 || (morning >= '05:00' && minutesAfter(evening, start) <= 180));
  return start && !isBefore && minutesAfter(start, morning, early) < untilEvening ? morning : evening;
};

/** A time as people read it: "7:00 PM". */
const shown = (time: ClockTime): string => {
  const hour = Number(time.slice(0, 2));
  return `${hour % 12 || 12}:${time.slice(3)} ${hour < 12 ? 'AM' : 'PM'}`;
};

const timeInText = /(^|[\s(\-–—→])(\d{1,2}(?::[0-5]\d)?\s*[ap]m\b|\d{1,2}:[0-5]\d\b(?!\s*[ap]\.?m\b))(?!:\d|[/\d])/gi;

/** Rewrites every time inside a text the way people read it. */
export const clockText = (text?: string | null): string =>
  (text ?? '').replace(/.+/g, (line) => {
    // Records store "09:30", so a single digit was typed by a person. In "doors 9:30, music 10:30", nobody says which
    // half of the day it is. In "9:00-17:00", the second time does.
    const isOpen = /\b\d:\d/.test(line) && !clockValue(line) && !/\b(?:[02]\d|1[3-9]):/.test(line);
    return line.replace(timeInText, (found, before: string, time: string) => {
      const value = (!isOpen || /m$/i.test(time)) && clockValue(time);
      return value ? before + shown(value) : found;
    });
  });

export const clockRange = (start?: string | null, end?: string | null): string =>
  [clockText(start), clockText(end)].filter(Boolean).join(' – ');

interface ShowTimes {
  doorsTime?: string | null;
  doors?: string | null;
  showTime?: string | null;
  time?: string | null;
  occurrence?: { state: string } | undefined;
}

/**
 * "Doors 7:00 PM" and "Show 8:00 PM", or the one time that a show was listed with. A postponed show has no times yet.
 */
export const showTimeLabels = ({ doorsTime, doors, showTime, time, occurrence }: ShowTimes): string[] => {
  if (occurrence?.state === 'postponed') return ['New date unconfirmed'];
  const label = (words: string, value?: string | null) => (value ? [`${words} ${clockText(value)}`] : []);
  const known = [...label('Doors', doorsTime || doors), ...label('Show', showTime)];
  return known.length ? known : label('Listed time', time);
};

const sceneTime = { timeZone: sceneZone, hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const;

/** The time of day in the scene at a given moment. */
export const localTime = (instant: string | number | Date): string => {
  const { hour, minute } = datePartsOf(dateWriter(sceneTime), new Date(instant));
  return shown(`${hour}:${minute}`);
};

/** How people call the time of a zone: "Morvane time". */
export const eventLocalTimeLabel = (zone?: string | null): string =>
  !zone || zone === sceneZone ? 'Morvane time' : `${(zone.split('/').at(-1) ?? zone).replaceAll('_', ' ')} time`;
