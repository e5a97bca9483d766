import { afterEach, expect, test } from 'vitest';
import { built, type Markup } from '../../kit/markup.ts';
import { observeServerTime } from '../../kit/time/scene-clock.ts';
import type { VenueFact } from '../../records/page-records.ts';
import type { PageShow, VenueGuideView } from '../../records/venue-records.ts';
import { unknownFact } from '../shared/venue-facts.ts';
import { factRow } from './fact-rows.ts';
import { publicMarkup } from './venue-guide.ts';

const words = (markup: Markup) => built(markup).textContent?.replace(/\s+/g, ' ').trim();

const guide = (venue: object, shows: Partial<PageShow>[] = []) =>
  publicMarkup({
    venue: { id: 'cellar', location: {}, guide: {}, ...venue },
    shows,
    rooms: [],
    experiences: { summary: { count: 1, aggregate: {}, categoryCounts: {} }, mine: [], items: [], page: 1 },
  } as unknown as VenueGuideView);

afterEach(() => observeServerTime(new Date().toUTCString()));

test.each<[Partial<VenueFact>, string]>([
  [{ state: 'provided' }, 'Not provided Confirmation date not provided'],
  [{ state: 'yes', detail: 'Ramp', source: 'Jo' }, 'Yes Ramp Confirmation date not provided · Jo'],
  [
    { confirmed: '2027-03-01', sourceUrl: 'https://a.example' },
    'Confirmed Mar 1, 2027 by Source not provided · Source',
  ],
  [{ sourceUrl: 'https://jo:secret@a.example' }, 'Unknown / not confirmed Confirmation date not provided'],
])('a fact reads as its state and source allow: %j', (fact, end) =>
  expect(words(factRow('', { ...unknownFact, ...fact }))?.slice(-end.length)).toBe(end),
);

test('a private venue tells its area and neither address nor map', () => {
  const said = words(guide({ addressPrivate: true, address: '1 Secret Lane', location: { municipality: 'Morvane' } }));
  expect(said).toContain('Private locationMorvaneExact-location release instructions have not been provided.');
  expect(said).not.toMatch(/Secret|Open map/);
});

test('a show is upcoming by the night in its own zone, and a mistyped zone counts as the scene’s', () => {
  observeServerTime('Tue, 02 Mar 2027 09:30:00 GMT');
  const shows: Partial<PageShow>[] = [
    { title: 'Later', date: '2027-03-09' },
    { title: 'East', date: '2027-03-01', timeZone: 'America/New_York' },
    { title: 'Mistyped', date: '2027-03-01', timeZone: 'Pacific' },
    { title: 'Off', date: '2027-03-05', status: 'cancelled' },
    { title: 'Done', date: '2027-03-01', completed: true },
  ];
  const titles = built(guide({}, shows)).querySelectorAll('.page-show-title');
  expect([...titles].map(({ textContent }) => textContent)).toEqual(['Mistyped', 'Later']);
});
