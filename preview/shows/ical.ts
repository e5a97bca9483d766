/** Shows as a calendar file. */
import { clockValue } from '../../site/kit/time/clock-display.ts';
import { listedStartTime, morvaneStartInstant } from '../../site/kit/time/show-clock.ts';
import { dayAfter } from '../../site/kit/time/show-days.ts';
import { plainText } from '../../site/kit/widgets/rich-text.ts';
import { eventAdmission } from '../../site/shows/shared/event-admission.ts';
import type { ShowRecord } from './shows.ts';

const escaped = (value: string): string => value.replace(/[\\;,]/g, '\\$&').replaceAll('\n', '\\n');

/** Lines hold at most 75 bytes; the rest goes on after a blank. */
const folded = (line: string): string => {
  const parts = [''];
  let bytes = 0;
  for (const character of line) {
    const size = Buffer.byteLength(character);
    if (bytes + size > 74) {
      parts.push('');
      bytes = 0;
    }
    parts[parts.length - 1] += character;
    bytes += size;
  }
  return parts.join('\r\n ');
};

const instant = (time: number): string => `${new Date(time).toISOString().replace(/[-:]|\.\d+/g, '')}`;
const wholeDay = (day: string): string => `VALUE=DATE:${day.replaceAll('-', '')}`;

const times = (show: ShowRecord): string[] => {
  const { date, timeZone, showTime, time, doorsTime, endTime } = show;
  const clock = listedStartTime(showTime || time || doorsTime);
  const start = clock ? morvaneStartInstant(date, clock, timeZone) : undefined;
  if (start === undefined) return [`DTSTART;${wholeDay(date)}`, `DTEND;${wholeDay(dayAfter(date))}`];
  const until = clockValue(endTime);
  const end = until ? morvaneStartInstant(until < clock ? dayAfter(date) : date, until, timeZone) : undefined;
  return [`DTSTART:${instant(start)}`, ...(end ? [`DTEND:${instant(end)}`] : [])];
};

const entry = (show: ShowRecord, origin: string, now: number): string[] => {
  const { cancelled, postponed, price } = eventAdmission(show, now);
  const status = (cancelled && 'CANCELLED') || (postponed && 'TENTATIVE') || 'CONFIRMED';
  const where = show.addressPrivate ? 'Private location' : show.venue;
  return [
    'BEGIN:VEVENT',
    `UID:${show.id}@k-x.example`,
    `DTSTAMP:${instant(now)}`,
    `SEQUENCE:${show.viewRevision}`,
    ...times(show),
    `SUMMARY:${escaped(show.title)}`,
    ...(where ? [`LOCATION:${escaped(where)}`] : []),
    `DESCRIPTION:${escaped([show.subtitle, price.label, plainText(show.description)].filter(Boolean).join('\n'))}`,
    `URL:${origin}/community/show/${encodeURIComponent(show.id)}`,
    `STATUS:${status}`,
    'END:VEVENT',
  ];
};

export const calendarOf = (name: string, shows: ShowRecord[], origin: string, now: number): string =>
  [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//K.X//Shows//EN',
    `X-WR-CALNAME:${escaped(name)}`,
    ...shows.flatMap((show) => entry(show, origin, now)),
    'END:VCALENDAR',
    '',
  ]
    .map(folded)
    .join('\r\n');
