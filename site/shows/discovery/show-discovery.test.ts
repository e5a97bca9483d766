/*
 * Checks the helpers for days, ages, search text and addresses one by one, then runs whole
 * searches over a small fixed list of shows. A search turns an address into filters with
 * `readShowFilters` and passes them to `filterDiscoveryShows` with a fixed instant, so the real
 * date has no influence. The expected lists test the order as well as the selection. The searches
 * share the same show objects, for which the finder keeps prepared entries and sorted lists, so a
 * test must not modify them.
 */
import { expect, test } from 'vitest';
import { validDay, weekendFor } from '../../kit/time/show-days.ts';
import { fold } from '../shared/fold-text.ts';
import { ageEligible } from '../shared/show-age.ts';
import { type FoundShow, filterDiscoveryShows, hasEarlyShowTime } from './show-discovery.ts';
import { priceLimits, readShowFilters, showFilterHash } from './show-filters.ts';
import { showSearchIntent } from './show-search.ts';

test('days and weekends', () => {
  expect(['2026-02-28', '2026-02-30', '2026-2-3', ''].map(validDay)).toEqual([true, false, false, false]);
  // A weekend runs from Friday to Sunday. Monday to Friday look ahead to it, Saturday and Sunday
  // stay inside it, and Monday the 8th moves on to the 12th.
  const weekend = { start: '2026-06-05', end: '2026-06-07' };
  for (const day of ['2026-06-01', '2026-06-05', '2026-06-06', '2026-06-07']) expect(weekendFor(day)).toEqual(weekend);
  expect(weekendFor('2026-06-08').start).toBe('2026-06-12');
});

// An empty age asks for nothing. A policy with other words, such as "18+ with ID", or none at all
// admits no chosen age, because the answer would be a guess.
test.each([
  ['All ages!', ['', 'all', '16'], true],
  ['18+', ['', '18', '21'], true],
  ['18+', ['all', '17'], false],
  ['21+', ['18'], false],
  ['18+ with ID', ['21'], false],
  [undefined, ['18', 'all'], false],
])('%s for %j: %s', (policy, ages, admitted) => {
  for (const age of ages) expect(ageEligible(policy, age)).toBe(admitted);
});

// Accents go, and so does the breve of й, which becomes и; both sides of a comparison must be
// folded alike. Japanese text must not fold to nothing, or different words would match each other.
test('search words of every script keep their letters', () => {
  expect(fold('  Café—NOISE №5 ')).toBe('cafe noise no5');
  expect(fold('Ночной Трамвай!')).toBe('ночнои трамваи');
  expect(fold('夜行バス')).not.toBe('');
  expect(fold('朝')).not.toBe(fold('夜'));
});

test('wishes inside a search', () => {
  expect(showSearchIntent('Upcoming all-ages early shows')).toEqual({
    allAges: true,
    upcoming: true,
    early: true,
    text: '',
  });
  // Without "shows" after it, "early" stays an ordinary search word, so a name that contains it
  // can be found.
  expect(showSearchIntent('early moth')).toEqual({ allAges: false, upcoming: false, early: false, text: 'early moth' });
  expect(showSearchIntent('coming up noise shows')).toMatchObject({ upcoming: true, text: 'noise' });
});

// 19:00 itself still counts as early. In the third row the doors text comes before the show time
// and is not a plain time, so the 18:00 behind it is not consulted.
test.each([
  [{ doorsTime: '19:00' }, true],
  [{ doorsTime: '7:30 PM' }, false],
  [{ doors: 'doors at 6', showTime: '18:00' }, false],
  [{ time: '6pm' }, true],
  [{}, false],
])('%j is early: %s', (times, early) => {
  expect(hasEarlyShowTime({ id: 'a', title: 'A', date: '2026-06-05', ...times })).toBe(early);
});

// Different spellings come back in one form: 05.50 as 5.5 and DOWNTOWN as Downtown Morvane.
test('an address is read strictly and written back short', () => {
  const kept =
    '#/shows?q=two+words&age=18&priceMin=5.5&genre=punk&genre=folk&access=seating&neighborhood=Downtown+Morvane';
  expect(showFilterHash(readShowFilters(kept.replace('5.5', '05.50').replace('Downtown+Morvane', 'DOWNTOWN')))).toBe(
    kept,
  );
  // Impossible or unknown values are dropped, while `age=all` and `saved=0` are real choices and
  // survive.
  const odd = readShowFilters(
    '#/shows?page=0&age=all&saved=0&view=wall&budget=15&day=2026-02-30&month=2026-13&access=sauna',
  );
  expect(showFilterHash(odd)).toBe('#/shows?age=all&saved=0');
  // A minimum of 0 is no limit, and a budget of 20 acts as a maximum of 20.
  expect(priceLimits(readShowFilters('#/shows?priceMin=0&budget=20'))).toEqual({ max: 20 });
});

/* ---- Finding ---- */

const now = Date.parse('2026-06-06T20:00:00-07:00');
const show = (id: string, date: string, more: Partial<FoundShow> = {}): FoundShow => ({ id, title: id, date, ...more });
const dollars = (amount: number) => ({ type: 'fixed' as const, amount, currency: 'USD' });

/**
 * Measured from Saturday, 6 June, 20:00 at UTC−7. In Tokyo it is already noon on the 7th, so
 * 'east' counts as tonight there. 'unreal' has a date that does not exist and must never be found.
 */
const town: FoundShow[] = [
  show('last night', '2026-06-05', { age: 'All ages' }),
  show('late', '2026-06-06', { showTime: '22:00', genres: ['Noise'], admission: dollars(12), venueId: 'anvil' }),
  show('no time', '2026-06-06', { age: '18+', admission: { type: 'range', amount: 8, max: 25, currency: 'USD' } }),
  show('early', '2026-06-06', { doorsTime: '18:00', age: 'All ages', price: 0, boroughs: ['Downtown Morvane'] }),
  show('off', '2026-06-06', { status: 'cancelled', showTime: '17:00', age: 'All ages', doorsTime: '17:00' }),
  show('east', '2026-06-07', { timeZone: 'Asia/Tokyo', sceneId: 'tokyo', subtitle: 'Ночь' }),
  show('sunday', '2026-06-07', { venue: 'Union Hall', organizers: [{ id: 'kx', name: 'K.X' }] }),
  show('monday', '2026-06-08', {
    accessFacts: { seating: { state: 'yes', confirmed: '2026-05-01', source: 'venue' } },
  }),
  show('unreal', '2026-06-31'),
];

// Some results depend on one detail. 'no time' costs 8 to 25, so it fails a budget of 20 and also
// a minimum of 10. 'off' has early doors and admits all ages, but an early search leaves out
// cancelled shows. Without `prioritizeActive`, 'off' stands first on its day because of its 17:00
// start.
test.each([
  ['', ['off', 'early', 'late', 'no time', 'east', 'sunday', 'monday']],
  ['archive=1', ['last night']],
  ['when=tonight', ['off', 'early', 'late', 'no time', 'east']],
  ['when=weekend', ['off', 'early', 'late', 'no time', 'east', 'sunday']],
  ['when=range&from=2026-06-07&to=2026-06-07', ['east', 'sunday']],
  ['scene=tokyo', ['east']],
  ['genre=NOISE', ['late']],
  ['venue=anvil&venue=Union+Hall', ['late', 'sunday']],
  ['promoter=kx', ['sunday']],
  ['neighborhood=downtown', ['early']],
  ['age=18', ['off', 'early', 'no time']],
  ['budget=free', ['early']],
  ['budget=20', ['early', 'late']],
  ['priceMin=10', ['late']],
  ['priceMax=0', ['early']],
  ['access=seating', ['monday']],
  ['saved=1', ['monday']],
  ['q=all+ages+early+shows', ['early']],
  ['q=%D0%BD%D0%BE%D1%87%D1%8C', ['east']],
  ['q=union+sun', ['sunday']],
])('%s finds %j', (query, found) => {
  const filters = readShowFilters(`#/shows?${query}`);
  expect(filterDiscoveryShows(town, filters, { now, saved: new Set(['monday']) }).map(({ id }) => id)).toEqual(found);
});

// 'last night' is dated yesterday but reported as live, so it moves from the archive to tonight
// and comes first by date. 'off' now goes last despite its early start.
test('a show still on from yesterday belongs to tonight, and what will not happen can stand last', () => {
  const finding = { now, isLive: ({ id }: FoundShow) => id === 'last night', prioritizeActive: true };
  const ids = (query: string) => filterDiscoveryShows(town, readShowFilters(query), finding).map(({ id }) => id);
  expect(ids('#/shows?when=tonight')).toEqual(['last night', 'early', 'late', 'no time', 'east', 'off']);
  expect(ids('#/shows?archive=1')).toEqual([]);
});
