/** The times of a rehearsal poll: read from what was typed, in the poll's own zone. */
import { instantsAt } from '../../site/kit/time/show-clock.ts';
import type { Fold, RehearsalTime, ReplyState } from '../../site/records/rehearsal-records.ts';
import { hour } from '../server/clock.ts';
import { oneOf, refuse, text } from '../server/http.ts';

/**
 * A time both as it was typed and as the instants `from` and `to`. Comparisons use the instants;
 * the typed parts are for display.
 */
export interface Stretch extends RehearsalTime {
  timeZone: string;
  from: number;
  to: number;
}

const folds: Fold[] = ['', 'earlier', 'later'];

/**
 * A missing value becomes '', which is allowed here. `instantFrom` insists on a choice where the
 * local time is ambiguous.
 */
export const foldFrom = (value: unknown): Fold =>
  oneOf(folds, value ?? '', 'Choose the earlier or the later occurrence.');

/** The instant of a local time. If the clocks go back and it occurs twice, `fold` says which one is meant. */
export const instantFrom = (date: string, time: string, fold: Fold, zone: string): number => {
  if (!/^2\d{3}-\d\d-\d\d$/.test(date) || !time) refuse(400, 'Give every time a date, a start and an end.');
  // In Los Angeles 02:30 on 2027-03-14 is skipped and gives no instant, while 01:30 on 2027-11-07
  // gives two.
  const [first, second] = instantsAt(date, time, zone);
  if (first === undefined) return refuse(400, `${date} ${time} does not exist in ${zone}. Choose another time.`);
  if (second === undefined) return first;
  // For a time that occurs once the line above has already returned, so a needless fold is ignored
  // and not refused.
  if (!fold) refuse(400, `${date} ${time} comes twice in ${zone}. Choose the earlier or the later occurrence.`);
  return fold === 'later' ? second : first;
};

const stretchFrom = (row: Record<string, unknown>, timeZone: string): Stretch => {
  const [date = '', start = '', end = ''] = [row.date, row.start, row.end].map((value) => text(value, 10));
  // Without an end date the stretch ends on the day it starts. From 22:00 to 01:00 then lies
  // backwards and is refused below.
  const endDate = text(row.endDate, 10) || date;
  const startFold = foldFrom(row.startFold);
  const endFold = foldFrom(row.endFold);
  const from = instantFrom(date, start, startFold, timeZone);
  const to = instantFrom(endDate, end, endFold, timeZone);
  // Compares instants and not clock readings: 01:30 to 01:30 is valid when the first is the
  // earlier and the second the later occurrence.
  if (to <= from) refuse(400, 'A time must end after it starts. Give an end date if it runs past midnight.');
  return { date, start, endDate, end, startFold, endFold, timeZone, from, to };
};

/**
 * Anything but an array counts as no rows. The limit holds for candidate times and availability
 * windows alike, and is checked before a row is read.
 */
const rowsFrom = (value: unknown): Record<string, unknown>[] => {
  const rows = Array.isArray(value) ? value.map((row) => ({ ...row })) : [];
  return rows.length > 20 ? refuse(400, 'Up to 20 times can be added.') : rows;
};

export const isSameTime = (one: Stretch, other: Stretch): boolean => one.from === other.from && one.to === other.to;

/** Candidate times, the earliest first. */
export const timesFrom = (value: unknown, timeZone: string): Stretch[] => {
  const times = rowsFrom(value).map((row) => stretchFrom(row, timeZone));
  // Exactly 24 hours passes. These are elapsed hours, so a change of the clocks does not distort
  // the length.
  if (times.some(({ from, to }) => to - from > 24 * hour)) refuse(400, 'A rehearsal can last 24 hours at most.');
  // A time whose first match sits at another place is a repeat. `takePlan` matches by the same
  // test, so two equal times would end up sharing one id.
  if (times.some((time, place) => times.findIndex((other) => isSameTime(time, other)) !== place))
    refuse(400, 'Two candidate times are the same.');
  return times.sort((one, other) => one.from - other.from);
};

/**
 * Windows skip the length and duplicate checks of `timesFrom`. Any state other than 'available'
 * counts as busy.
 */
export const windowsFrom = (value: unknown, timeZone: string) =>
  rowsFrom(value).map((row) => ({ ...stretchFrom(row, timeZone), isFree: row.state === 'available' }));

/**
 * Moves `reached` forward through windows that join up. For 19:00 to 21:00, windows 18:00–20:00
 * and 20:00–22:00 take it from 19 to 20 to 22, which covers the time. A gap stops it, which is why
 * the windows must be sorted first.
 */
const covers = (windows: readonly Stretch[], { from, to }: Stretch): boolean =>
  windows
    .toSorted((one, other) => one.from - other.from)
    .reduce((reached, window) => (window.from <= reached ? Math.max(reached, window.to) : reached), from) >= to;

/** The reply that somebody's availability suggests for a time; undefined where the two do not overlap. */
export const suggestion = (time: Stretch, windows: ReturnType<typeof windowsFrom>): ReplyState | undefined => {
  // Strict on both sides, so a window that ends just as the time starts does not touch it.
  const touching = windows.filter(({ from, to }) => from < time.to && to > time.from);
  if (!touching.length) return undefined;
  const blocked = touching.filter(({ isFree }) => !isFree);
  if (covers(blocked, time)) return 'unavailable';
  // Any busy stretch inside the time rules out 'available', even if free windows cover the whole
  // of it.
  return !blocked.length && covers(touching, time) ? 'available' : 'maybe';
};
