/*
 * Checks the booking roster against an opened town with its sample data. Gaps are tested by
 * calling rosterOf directly, while creating bands goes through the app's routes as signed-in
 * visitors. The town and app are shared by all the tests, so shows and bands added by one remain
 * for those after it.
 */
import { expect, test } from 'vitest';
import { gapTone } from '../../site/booking/shared/roster-sort.ts';
import type { CreatedRosterBand, RosterList } from '../../site/records/roster-records.ts';
import { visit } from '../../testing/visits.ts';
import { createApp } from '../server/app.ts';
import { openTown } from '../server/town.ts';
import type { ShowRecord } from '../shows/shows.ts';
import { rosterOf } from './roster.ts';

const town = openTown();
const app = createApp(town);
const bands = '/workspace/agency/directory/bands';
const band = { name: 'Spare Key Club', hometown: 'OR', genres: ['Punk'] };

test('a gap is counted to the nearest other show that takes place', () => {
  const show = town.shows.get('exit-sign') as ShowRecord;
  // Stores a copy of the sample show under a new id, with one band on the bill and a date counted
  // in days from today.
  const bill = (id: string, days: number, more = {}) =>
    town.shows.set(id, { ...show, id, artistIds: ['rest-stop-oracle'], date: town.clock.day(days), ...more });
  bill('booked', 10);
  bill('called-off', 11, { status: 'cancelled' });
  bill('played', -2);
  bill('later', 30);
  // From day 10, the cancelled show is 1 day away but does not count, the played one is 12 days
  // before and the later one 20 days after. So 12 wins, and only the played show is in the past.
  expect(rosterOf(town, town.shows.get('booked')).find(({ id }) => id === 'rest-stop-oracle')).toMatchObject({
    nearest: { days: 12, date: town.clock.day(-2), direction: 'before' },
    pastCount: 1,
  });
  // Seen from the sample show, the roster's gaps must yield five different tones, so a change to
  // the sample dates can break this.
  expect(new Set(rosterOf(town, show).map(({ nearest }) => gapTone(nearest?.days))).size).toBe(5);
});

test('a new band is made once, joins the roster, and has a page that a fan can open', async () => {
  const promoter = await visit(app, 'rafa.d');
  const fan = await visit(app, 'juno.park');
  const create = () => promoter.call<CreatedRosterBand>('POST', bands, { ...band, requestId: 'one' });
  const { id } = (await create()).body.band;
  // The same requestId gives back the first band; a second run of the creation would be refused
  // because the name exists.
  expect((await create()).body.band.id).toBe(id);
  const { roster } = (await promoter.call<RosterList>('GET', bands)).body;
  expect(roster.filter(({ name }) => name === band.name)).toMatchObject([{ ...band, local: false, reliability: 80 }]);
  expect((await fan.call('GET', `/bands/${id}`)).body.band).toMatchObject({ name: band.name });
});

// Each row replaces part of a valid band, so the refusal comes from that part or from the visitor.
// The odd spelling of the second name shows that case, accents and punctuation do not make a name
// new.
test.each([
  ['juno.park', { name: 'Fan Club' }, 403],
  ['rafa.d', { name: ' VÉLVET-hinge! ' }, 409],
  ['rafa.d', { name: 'Elsewhere', hometown: 'XX' }, 400],
  ['rafa.d', { name: 'Made Up', genres: ['Not a genre'] }, 400],
])('%s is refused %j', async (username, sent, status) =>
  expect((await (await visit(app, username)).call('POST', bands, { ...band, ...sent })).status).toBe(status),
);
