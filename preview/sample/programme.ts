/** The shows of the sample scene as a table, and what is unusual about some of them. */
import { wallClock } from '../../site/kit/time/show-clock.ts';
import { dayAfter, noonOf } from '../../site/kit/time/show-days.ts';
import type { AdmissionListing, Day } from '../../site/records/show-records.ts';
import type { Film } from '../art/films.ts';
import { type Clock, hour } from '../server/clock.ts';
import type { ShowRecord } from '../shows/shows.ts';
import table from './programme.tsv?raw';

/**
 * These are the names the header row of the table is expected to hold. The cast in programme
 * trusts this list and nothing compares the two at run time, so a column must be renamed here and
 * in the table together, or reads of it give undefined where the type promises a string.
 */
type Column =
  | ('title' | 'day' | 'room' | 'bill' | 'by' | 'doors' | 'show' | 'end')
  | ('age' | 'price' | 'tickets' | 'flyer' | 'text');

/**
 * The first line becomes head and the others become rows. Without trimEnd, a newline at the end of
 * the table would add a last row with one empty cell. It also strips trailing tabs from the last
 * row, so that row can come out shorter than head.
 */
const [head = [], ...rows] = table
  .trimEnd()
  .split('\n')
  .map((line) => line.split('\t'));

/**
 * Cells are matched to the header by position. A row shorter than head gets empty strings for the
 * rest, so a missing cell and a blank one read the same.
 */
export const programme = rows.map(
  (cells) => Object.fromEntries(head.map((name, index) => [name, cells[index] ?? ''])) as Record<Column, string>,
);

/**
 * The order is that of getUTCDay, where Sunday is 0, because dayOf subtracts one index from the
 * other.
 */
const weekdays = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'];

/** "-6" days from today, "fri" from today on, "fri +2" weeks later, or "1y 02-14", on a day of an earlier year. */
export const dayOf = (cell: string, clock: Clock): Day => {
  // A cell without a second part leaves later empty, and Number of an empty string is 0, so "fri"
  // means no extra weeks. "+2" is read as 2.
  const [first = '', later = ''] = cell.split(' ');
  // Takes the year from today's date and copies the month and day as written. On a day in 2031,
  // "1y 02-14" gives 2031 - 1, so 2030-02-14.
  if (first.endsWith('y')) return `${Number(clock.day().slice(0, 4)) - Number.parseInt(first, 10)}-${later}`;
  // Whatever is not a weekday must be a number of days, and an empty cell counts as 0.
  if (!weekdays.includes(first)) return clock.day(Number(first));
  // Adding 7 before the remainder keeps the result from 0 to 6, since % keeps a minus sign. On a
  // Wednesday (3), "fri" gives (5 - 3 + 7) % 7 = 2 days, "mon" gives 5, and "wed" gives 0, which
  // is today. "fri +2" gives 2 + 14 = 16.
  return clock.day(((weekdays.indexOf(first) - noonOf(clock.day()).getUTCDay() + 7) % 7) + Number(later) * 7);
};

/** "12" dollars, "12+" fees, "8-15", "from 22", "free" or "pwyc". */
export const priceOf = (cell: string): AdmissionListing | undefined => {
  // Reads the runs of digits in order: "8-15" gives 8 and 15, "12+" gives 12 with max left at 0,
  // and "free" leaves both at 0. Prices have to be whole numbers, because a decimal point would
  // split one into two.
  const [amount = 0, max = 0] = (cell.match(/\d+/g) ?? []).map(Number);
  const money = { currency: 'USD', feesIncluded: false };
  if (cell === 'free') return { type: 'free' };
  if (cell === 'pwyc') return { type: 'pwyc', currency: 'USD' };
  if (cell.startsWith('from')) return { type: 'from', amount, ...money };
  if (max) return { type: 'range', amount, max, ...money };
  // By now the words and the ranges are dealt with. "12" includes the fees and "12+" does not, so
  // feesIncluded has to come after the spread of money to replace its false. An empty cell or a
  // zero has no amount and gives undefined.
  return amount ? { type: 'fixed', amount, ...money, feesIncluded: !cell.endsWith('+') } : undefined;
};

export const films: Record<string, Film> = {
  counterclockwise: { as: 'partial', clips: ['skates'] },
  'rust-carnival': { as: 'feature', clips: ['carnival', 'wheel'] },
  'all-nighter-at-the-tin': { as: 'feature', clips: ['train'] },
  'sleeper-train-non-stop': { as: 'own', clips: ['train'] },
};

/** A show that starts some minutes from now, whatever the hour. */
const startingIn = (clock: Clock, minutes: number, length?: number): Partial<ShowRecord> => {
  const step = 5 * 60_000;
  // Rounds to the nearest five minutes, so the start can differ from the request by up to two and
  // a half. At 20:02, 80 minutes ahead is 21:22, which becomes 21:20.
  const start = Math.round((clock.now() + minutes * 60_000) / step) * step;
  // The date comes from the rounded start, so a show that begins after midnight is dated tomorrow.
  const { date, time } = wallClock(start);
  const doors = wallClock(start - hour);
  // The end is a time of day without a date, so it can be smaller than the show time when the show
  // runs past midnight. With -50 and 200 the show began about 50 minutes ago and has about 150 to
  // go. Without a length there is no endTime key at all.
  return {
    date,
    // A show's times are all on its own date, so doors on the evening before are left out.
    ...(doors.date === date && { doorsTime: doors.time }),
    showTime: time,
    ...(length && { endTime: wallClock(start + length * 60_000).time }),
  };
};

/** Details that came from the ticket seller. */
const imported = (clock: Clock): Partial<ShowRecord> => ({
  provider: 'Ticket Tailor',
  descriptionSource: {
    provider: 'Ticket Tailor',
    url: 'https://buytickets.at/morvane',
    fetchedAt: clock.stamp(-50 * hour),
  },
});

/**
 * The cancellation is recorded twice, as the status and as the occurrence on that date, and both
 * have to agree. Without a note the statusNote key is left out, not set to undefined.
 */
const cancelled = (date: Day, statusNote?: string): Partial<ShowRecord> => ({
  status: 'cancelled',
  ...(statusNote && { statusNote }),
  occurrence: { state: 'cancelled', date },
});

/** By the show's id. */
export const extras: Record<string, (clock: Clock, date: Day) => Partial<ShowRecord>> = {
  'low-tide-signal': (clock) => ({
    ...startingIn(clock, -50, 200),
    livestreamUrl: 'https://live.k-x.example/anvil-room',
  }),
  'basement-weather': (clock) => startingIn(clock, 80),
  'doom-dumplings': () => ({
    ticketing: { state: 'no_ticket', instructions: 'Cash at the door. Dumplings are extra and worth it.' },
  }),
  'something-enormous': () => ({ teaser: true, url: '', ticketing: { state: 'unknown' } }),
  'kite-hospital-in-daylight': (_, date) => cancelled(date, 'Cancelled: the dock is under water'),
  'the-show-that-wasnt': (_, date) => cancelled(date),
  'the-apology-recital': (_, date) => ({
    occurrence: { state: 'postponed', date },
    ticketing: {
      state: 'available',
      rescheduleInstructions: 'Keep your ticket. It opens the new date, or ask for your money back.',
    },
  }),
  'rooftop-demonstration': (_, date) => ({
    previousDate: dayAfter(date, -7),
    occurrence: { state: 'rescheduled', date },
    publicChange: { fields: ['doors', 'venue'] },
    ticketing: { state: 'available', rescheduleInstructions: 'Tickets for the old date are good for this one.' },
  }),
  'family-reunion': () => ({ status: 'unavailable', statusNote: 'Sold out', ticketing: { state: 'sold_out' } }),
  'trio-in-the-vault': () => ({
    status: 'unavailable',
    ticketing: { state: 'waitlist', waitlistUrl: 'https://buytickets.at/morvane/trio-in-the-vault/waitlist' },
  }),
  'all-nighter-at-the-tin': (clock) => ({
    ticketing: { state: 'on_sale_later', onSaleAt: clock.stamp(9 * 24 * hour) },
  }),
  'horses-insured': () => ({ priceType: 'pay-what-you-can', url: '' }),
  'nineteen-songs': () => ({ price: '$8' }),
  'library-card': () => ({ price: 'Free' }),
  'kiln-song': () => ({ price: '12 with a mug' }),
  'exit-sign': imported,
  'fridge-royalties': imported,
  'open-noise-table': () => ({ url: '' }),
  'rust-carnival-year-one': () => ({ annualSeries: 'rust-carnival' }),
  'rust-carnival-year-two': () => ({ annualSeries: 'rust-carnival' }),
  'friends-neighbors-rehearsal': () => ({ publication: 'unlisted' }),
  'surprise-party-for-gerald': () => ({ publication: 'private', published: false, private: true }),
  'untitled-spring-thing': () => ({ publication: 'draft', published: false }),
  'basement-wether': () => ({ mergedInto: 'basement-weather', published: false, publication: 'draft' }),
};
