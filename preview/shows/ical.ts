/** Shows as a calendar file. */
import { clockText, eventLocalTimeLabel } from '../../site/kit/time/clock-display.ts';
import { dayAfter } from '../../site/kit/time/show-days.ts';
import { plainText } from '../../site/kit/widgets/rich-text.ts';
import { communityAdmission } from '../../site/shows/shared/event-admission.ts';
import { publicVenue } from '../../site/shows/shared/public-facts.ts';
import { hoursOf, type ShowHours } from '../../site/shows/shared/show-hours.ts';
import { isCancelled, showDisrupted } from '../../site/shows/shared/show-order.ts';
import { admissionPrice } from '../../site/shows/shared/show-price.ts';
import type { ShowRecord } from './shows.ts';

/**
 * Turns show records into the text of an iCalendar file. Each show becomes a list of property
 * lines; one that throws on the way is logged and dropped, and the rest are framed by the
 * calendar's opening and closing lines. Free text is escaped while its line is built, with
 * backslashes handled in the same pass as commas and semicolons so that added ones are not
 * doubled. Folding comes last, over whole lines, because its line breaks must stay unescaped.
 */
export const escaped = (value: string): string => value.replace(/[\\;,]/g, '\\$&').replace(/\r\n?|\n/g, '\\n');

/** Lines hold at most 75 bytes; the rest goes on after a blank. */
const folded = (line: string): string => {
  const parts = [''];
  let bytes = 0;
  // Goes by code point, so an emoji made of two UTF-16 units is never split between lines.
  for (const character of line) {
    const size = Buffer.byteLength(character);
    // The limit is 74 because the blank that opens a continued line counts as well: 80 plain
    // letters become a line of 74 and a line of a blank and 6.
    if (bytes + size > 74) {
      parts.push('');
      bytes = 0;
    }
    parts[parts.length - 1] += character;
    bytes += size;
  }
  return parts.join('\r\n ');
};

/**
 * Shortens 2027-01-09T07:00:00.000Z to 20270109T070000Z. An invalid time makes toISOString throw,
 * which costs a show its entry.
 */
export const instant = (time: number): string => `${new Date(time).toISOString().replace(/[-:]|\.\d+/g, '')}`;
const wholeDay = (day: string): string => `VALUE=DATE:${day.replaceAll('-', '')}`;

/** The length of the calendar entry for a show without an end. */
const usualLength = 3 * 60 * 60 * 1000;

/**
 * DTEND is exclusive, so a show without a start time fills its day by ending on the day after.
 */
const times = (date: string, { start, end }: ShowHours): string[] =>
  start === null
    ? [`DTSTART;${wholeDay(date)}`, `DTEND;${wholeDay(dayAfter(date))}`]
    : [`DTSTART:${instant(start)}`, `DTEND:${instant(end ?? start + usualLength)}`];

/** The word for a show that is not on as listed; empty for one that is. */
export const disruptionOf = (show: ShowRecord): '' | 'Cancelled' | 'Postponed' =>
  isCancelled(show) ? 'Cancelled' : showDisrupted(show) ? 'Postponed' : '';

const statuses = { '': 'CONFIRMED', Cancelled: 'CANCELLED', Postponed: 'TENTATIVE' };

const entry = (show: ShowRecord, origin: string, now: number): string[] => {
  const disruption = disruptionOf(show);
  const hours = hoursOf(show);
  const where = publicVenue(show);
  const doors = clockText(show.doorsTime);
  // Parts that come out false, null or empty are filtered out before joining, so they leave no
  // blank lines.
  const description = [
    disruption && communityAdmission(show, now).message,
    show.subtitle,
    doors && `Doors ${doors} · ${eventLocalTimeLabel(show.timeZone)}`,
    hours.start !== null && hours.end === null && 'End time unconfirmed',
    admissionPrice(show).label,
    plainText(show.description),
  ];
  // The UID stays the same across edits while SEQUENCE carries the revision, so a calendar app can
  // take a later copy as an update and not as a second show.
  return [
    'BEGIN:VEVENT',
    `UID:${show.id}@k-x.example`,
    `DTSTAMP:${instant(now)}`,
    `SEQUENCE:${show.viewRevision}`,
    ...times(show.date, hours),
    `SUMMARY:${escaped(disruption ? `${disruption}: ${show.title}` : show.title)}`,
    ...(where ? [`LOCATION:${escaped(where)}`] : []),
    `DESCRIPTION:${escaped(description.filter(Boolean).join('\n'))}`,
    `URL:${origin}/community/show/${encodeURIComponent(show.id)}`,
    `STATUS:${statuses[disruption]}`,
    'END:VEVENT',
  ];
};

/** A show that cannot be written is left out; the others are still wanted. */
const entries = (shows: ShowRecord[], origin: string, now: number): string[] =>
  shows.flatMap((show) => {
    try {
      return entry(show, origin, now);
    } catch (failure) {
      console.error(`No calendar entry for ${show.id}.`, failure);
      return [];
    }
  });

export const calendarOf = (name: string, shows: ShowRecord[], origin: string, now: number): string =>
  calendarFile(name, entries(shows, origin, now));

/** The lines of some entries as a whole file. */
export const calendarFile = (name: string, lines: string[]): string =>
  [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//K.X//Shows//EN',
    `X-WR-CALNAME:${escaped(name)}`,
    ...lines,
    'END:VCALENDAR',
    '',
  ]
    .map(folded)
    .join('\r\n');
