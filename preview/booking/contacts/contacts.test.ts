/*
 * Runs the address book through the real app, signed in as different people, and checks what each
 * may read and write. Every test gets a newly opened town with its sample records, so the expected
 * names, counts and revisions depend on that seed. Most tests go through the HTTP routes and
 * compare statuses or bodies. The last one calls the figure functions directly, on records that it
 * puts into the town itself.
 */
import { beforeEach, expect, test } from 'vitest';
import type { BandBookingFacts, BookingDirectoryView } from '../../../site/records/contact-records.ts';
import { visit } from '../../../testing/visits.ts';
import { newIncident } from '../../money/incidents.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';
import { changeEntry, pullOf, reliabilityOf } from '../band-figures.ts';

/**
 * Assigned anew before each test, so overrides and contacts saved in one do not reach the next.
 * `as` reads it when called and so gets the current town.
 */
let town: Town;
beforeEach(() => {
  town = openTown();
});

/**
 * Reads give back the body and writes the status. A refused read therefore shows up as a body with
 * an `error` property.
 */
const as = async (username: string) => {
  const { call } = await visit(createApp(town), username);
  const base = '/workspace/agency/directory';
  return {
    directory: async (query = '') => (await call<BookingDirectoryView>('GET', `${base}?${query}`)).body,
    facts: async (band: string) => (await call<BandBookingFacts>('GET', `${base}/band/${band}`)).body,
    post: async (route: string, body: object) => (await call('POST', base + route, body)).status,
  };
};

test('a promoter neither reads nor writes how a touring band is reached, and overrides nothing', async () => {
  const promoter = await as('rafa.d');
  const view = await promoter.directory();
  const touring = view.contacts.find(({ artistId }) => artistId === 'rest-stop-oracle');
  expect(touring?.contactRestricted).toBe(true);
  const away = await promoter.facts('rest-stop-oracle');
  const home = await promoter.facts('low-tide-signal');
  // Both words come from the seeded contact of the touring band, one from its email and one from
  // its notes. Searching the whole text catches a leak in any field.
  expect(JSON.stringify([view, away])).not.toMatch(/northbound|Floor space/);
  // The promoter sees that one incident counts against the local band but gets no details of it,
  // since those need operations.
  expect(home).toMatchObject({ artist: { contact: expect.stringContaining('Dee') }, incidentCount: 1, incidents: [] });
  expect(await promoter.post(`/${touring?.id}`, { revision: 1, type: 'crew' })).toBe(403);
  expect(await promoter.post('/band/marrow', { revision: 0, action: 'save', reason: 'Mine', pull: '9' })).toBe(403);
  expect((await (await as('ines.k')).facts('rest-stop-oracle')).artist.contact).toContain('northbound');
});

test('a band member gets their own band and nothing else', async () => {
  const player = await as('marisol');
  const { roster, ...rest } = await player.directory();
  expect(rest).toEqual({ bandOnly: true, contacts: [], canEdit: false, venues: [] });
  expect(roster.map(({ id }) => id)).toContain('velvet-hinge');
  // Membership opens the band's page without giving the right to read contacts, so the property
  // must be missing and not just blank.
  expect((await player.facts('velvet-hinge')).artist).not.toHaveProperty('contact');
  for (const refused of [await player.facts('marrow'), await player.directory('band=marrow')])
    expect(refused).toHaveProperty('error');
});

test('a contact is added once, found by its band’s hometown, and not saved over a newer one', async () => {
  const lead = await as('ines.k');
  // The name is in lower case on purpose: the link to the band must come from the folded name. The
  // fixed `operationId` makes the second post a repeat of the first.
  const sent = { type: 'band', name: 'your other left', email: 'a@b.example', operationId: 'once' };
  // This refused attempt carries the same `operationId` as the next two, so a refusal must not use
  // up the id.
  expect(await lead.post('', { ...sent, agreement: 'javascript:alert(1)' })).toBe(400);
  expect([await lead.post('', sent), await lead.post('', sent)]).toEqual([200, 200]);
  // The plus sign is a space, which makes two terms. Neither is in the contact that was sent, so
  // the match has to come from the linked band.
  const { contacts } = await lead.directory('q=wa+emo');
  expect(contacts).toMatchObject([{ artistId: 'your-other-left' }]);
  // Both saves send revision 1. The first raises the contact to 2, and the second then conflicts.
  const save = () => lead.post(`/${contacts[0]?.id}`, { revision: 1, notes: 'Called' });
  expect([await save(), await save()]).toEqual([200, 409]);
});

test('overrides reach the roster and the chart, and clearing them leaves no trace', async () => {
  const lead = await as('ines.k');
  const before = await lead.facts('marrow');
  const save = (more: object) => lead.post('/band/marrow', { revision: 0, action: 'save', reason: 'Asked', ...more });
  // Each of these must fail without writing anything, because the save after the loop still sends
  // revision 0.
  const refusals: [object, number][] = [
    [{ reason: '' }, 400],
    [{ reliability: '101' }, 400],
    [{ logo: 'http://a.example/x.png' }, 400],
    [{ metricsDate: town.clock.day(1) }, 400],
    [{ revision: 4 }, 409],
    [{ inactive: true, previousInactive: false }, 403],
  ];
  // The input is compared along with its status, so that a failure shows which case it was.
  for (const [sent, status] of refusals) expect([sent, await save(sent)]).toEqual([sent, status]);

  const day = town.clock.day(-3);
  // The pull of 0 must survive as an override, since its text is "0" and not blank. The blank
  // reliability must leave none. The hometown override is what turns the band from local to
  // touring.
  await save({ hometown: 'OR', genres: 'Doom, Drone', pull: '0', local: '77', reliability: '', metricsDate: day });
  expect((await lead.directory('band=marrow')).roster[0]).toMatchObject({
    local: false,
    genres: ['Doom', 'Drone'],
    pull: 0,
    listeners: 77,
  });
  const { artist, metricHistory } = await lead.facts('marrow');
  expect(artist.metricSources.local).toEqual({ source: 'manual', date: day });
  expect(metricHistory).toContainEqual({ month: day.slice(0, 7), day, local: 77 });

  // The earlier save raised the revision to 1. The pull sent along with the reset must be ignored.
  await save({ revision: 1, action: 'reset', pull: '5' });
  // The history is empty because each overridden metric had a single point, and clearing the
  // override removes it.
  expect(await lead.facts('marrow')).toMatchObject({ artist: before.artist, metricHistory: [] });
});

test('pull and reliability are worked out as their notes say', () => {
  // An imported range counts as its midpoint: 40–60 gives 50.
  changeEntry(town, 'marrow', { imported: { pull: '40–60' }, manual: {} });
  expect(pullOf(town, 'marrow')).toMatchObject({ pull: 50, pullSource: 'imported' });
  const sets = [
    { artistId: 'marrow', crowd: 150 },
    { artistId: 'owl-tax', crowd: 100 },
  ];
  town.crowdCounts.set('night', { show: '', date: town.clock.day(-1), title: 'Night', room: 200, sets });
  // 150 less 55 and 12 shared is 83; with 30% of the 50 before it, 73.
  expect(pullOf(town, 'marrow')).toMatchObject({ pull: 73, pullSource: 'estimated', samples: 1 });

  // The two incidents below differ only in `scoreVoided`. That value is also their key in the map,
  // so neither overwrites the other.
  const data = { day: town.clock.day(-365), title: '' };
  for (const scoreVoided of [true, false])
    town.incidents.set(`${scoreVoided}`, {
      id: '',
      show: '',
      revision: 1,
      by: '',
      data: newIncident({ ...data, bandId: 'marrow', impact: 'high', communicated: true, scoreVoided }),
    });
  expect(reliabilityOf(town, 'marrow', 2)).toMatchObject({ penalty: 0.375, reliability: 93 });
});
