/*
 * Gives `sortDates` one date at a time, at a fixed moment, and checks which of its lists the date
 * lands in. The cases cover the scene, the zone, completion, cancellation and a missing day.
 */
import { expect, test } from 'vitest';
import type { BandShow, TourDate } from '../../records/band-records.ts';
import { sortDates } from './band-dates.ts';

/** The evening of the ninth in Morvane, and the tenth in Berlin. */
const now = Date.parse('2027-05-10T03:00:00Z');

/**
 * The casts let these bases leave out fields; each case adds its own `date`.
 */
const show = { id: 'x', sceneId: 'home', completed: false, verified: false } as BandShow;
const tour = { id: 'x', source: 'artist', timeZone: '' } as TourDate;

test.each<[string, BandShow | TourDate, string | undefined]>([
  ['tonight', { ...show, date: '2027-05-09' }, 'local'],
  ['tonight in another scene', { ...show, date: '2027-05-09', sceneId: 'away' }, 'outside'],
  ['over in its own zone', { ...show, date: '2027-05-09', timeZone: 'Europe/Berlin' }, 'listed'],
  ['completed today', { ...show, date: '2027-05-09', completed: true, verified: true }, 'verified'],
  ['cancelled, still to come', { ...show, date: '2027-05-10', status: 'cancelled' }, undefined],
  ['cancelled last month', { ...show, date: '2027-04-10', status: 'cancelled' }, 'listed'],
  ['a tour date in a zone that nobody knows', { ...tour, date: '2027-05-09', timeZone: 'Pacific' }, 'outside'],
  ['a tour date without a day', { ...tour, date: '' }, 'reported'],
])('%s', (_, date, list) => {
  // Collecting the names of the lists that are not empty also catches a date that lands in two of
  // them.
  const sorted = 'source' in date ? sortDates([], [date], 'home', now) : sortDates([date], [], 'home', now);
  expect(Object.entries(sorted).flatMap(([name, dates]) => (dates.length ? name : []))).toEqual(list ? [list] : []);
});
