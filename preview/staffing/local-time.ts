/**
 * Converts local dates and times to instants. If a time occurs twice as the clocks go back, `fold` says which is meant.
 */
import { clockText } from '../../site/kit/time/clock-display.ts';
import { instantsAt } from '../../site/kit/time/show-clock.ts';
import { dayAfter, validDay } from '../../site/kit/time/show-days.ts';
import { refuse, text } from '../server/http.ts';
import type { StoredTerms } from './shifts/stored-terms.ts';

export const isClockTime = (time: string): boolean => /^(?:[01]\d|2[0-3]):[0-5]\d$/.test(time);

/** The instant of a local time, or a refusal. Pages look for "occurs twice" and "does not exist" in its message. */
export const instantOf = (what: string, date: string, time: string, zone: string, fold?: unknown): string => {
  if (!validDay(date) || !isClockTime(time)) refuse(400, `Enter a valid date and time for the ${what}.`);
  const [first, second] = instantsAt(date, time, zone);
  const named = `The ${what}, ${clockText(time)} on ${date},`;
  if (first === undefined) return refuse(400, `${named} does not exist: the clocks skip it. Choose another time.`);
  if (second !== undefined && fold !== 'earlier' && fold !== 'later')
    refuse(400, `${named} occurs twice that night. Choose the earlier or the later occurrence.`);
  return new Date(fold === 'later' ? (second ?? first) : first).toISOString();
};

/** Like `instantOf`, for the value of a date-and-time field. */
export const instantOfLocal = (what: string, local: unknown, zone: string, fold?: unknown): string => {
  const [date = '', time = ''] = text(local).split('T');
  return instantOf(what, date, time.slice(0, 5), zone, fold);
};

type Folds = Pick<StoredTerms, 'startFold' | 'endFold'>;
export type Hours = Pick<StoredTerms, 'date' | 'call' | 'out' | 'timeZone'> & Partial<Folds>;
export type Span = Pick<StoredTerms, 'startsAt' | 'endsAt' | 'durationMinutes'> & Folds;

/**
 * Start and end of work. An end earlier than the call time is on the next day. Folds are only kept for repeated times.
 */
export const spanOf = ({ date, call, out, timeZone, startFold = '', endFold = '' }: Hours): Span => {
  const startsAt = instantOf('call time', date, call, timeZone, startFold);
  const repeats = (time: string, day = date) => instantsAt(day, time, timeZone).length > 1;
  // For example from the first 1:30 to the second 1:15: that is 45 minutes, not a day.
  const withinTheFold = startFold === 'earlier' && endFold === 'later' && repeats(call) && repeats(out);
  if (call === out && !withinTheFold) refuse(400, 'The expected end must differ from the call time.');
  const endDay = out > call || withinTheFold ? date : dayAfter(date);
  const endsAt = instantOf('expected end', endDay, out, timeZone, endFold);
  if (endsAt <= startsAt) refuse(400, 'The expected end must come after the call time.');
  return {
    startsAt,
    endsAt,
    durationMinutes: (Date.parse(endsAt) - Date.parse(startsAt)) / 60_000,
    startFold: repeats(call) ? startFold : '',
    endFold: repeats(out, endDay) ? endFold : '',
  };
};
