/** The old calendar with one row for each possible result, and an earlier import. */
import type { Town } from '../../server/town.ts';

/**
 * The shows have to be in the town already: a missing one would give its row an empty date.
 */
export const seed = ({ shows, clock, oldCalendar, cutovers }: Town): void => {
  const dateOf = (id: string) => shows.get(id)?.date ?? '';
  const taken = new Set([...shows.values()].map(({ date }) => date));
  // The first two days from tomorrow without a show. If days 1 and 3 are taken, these are days 2
  // and 4. That keeps “Laundromat Hymns” clear of same-day shows and puts “Exit Sign” on a day of
  // its own.
  const [free = '', later = ''] = Array.from({ length: 200 }, (_, days) => clock.day(days + 1)).filter(
    (day) => !taken.has(day),
  );
  const rows: [title: string, date: string, status: string, ticket?: string][] = [
    ['Low Tide Signal', dateOf('low-tide-signal'), 'On sale'],
    ['Record swap before doors', dateOf('rust-carnival'), 'Idea'],
    ['Laundromat Hymns', free, 'Holding date', 'https://tickets.example/laundromat-hymns'],
    ['Exit Sign', later, 'Confirmed'],
    ['RUST CARNIVAL!', dateOf('rust-carnival'), 'On sale', 'https://tickets.example/rust-carnival'],
    ['Matinee by the Boiler', clock.day(-17), 'Done'],
  ];
  rows.forEach(([title, date, status, ticket = ''], place) => {
    const id = `calendar-row-${place + 1}`;
    oldCalendar.set(id, { id, title, date, status, ticket });
  });
  // Its shows have no `sourceId`, so this batch appears in the history but an undo is refused.
  cutovers.set('first-week', {
    id: 'first-week',
    week: clock.day(-7),
    end: clock.day(-1),
    cutover: clock.day(-60),
    shows: ['last-warm-night', 'coat-check-blues'].map((id) => ({ id, fields: [] })),
  });
};
