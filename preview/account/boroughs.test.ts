/*
 * Checks through the staff's desk that a venue's borough is worked out from its current record at
 * each read, so a corrected address is enough to move it out of the unmatched list.
 */
import { expect, test } from 'vitest';
import type { GeographyDesk } from '../../site/records/borough-records.ts';
import { visit } from '../../testing/visits.ts';
import { createApp } from '../server/app.ts';
import { openTown } from '../server/town.ts';

test('a venue that was listed later waits for a match until its address names a borough', async () => {
  const town = openTown();
  const { call } = await visit(createApp(town), 'sol');
  // Returns each list that holds the venue, so an exact match also proves that it stands in no
  // second one.
  const whereIs = async (venue: string) => {
    const { boroughs, unmapped } = (await call<GeographyDesk>('GET', '/admin/geographical-intelligence')).body;
    return [...boroughs, { name: 'unmatched', venues: unmapped }]
      .filter(({ venues }) => venues.some(({ id }) => id === venue))
      .map(({ name }) => name);
  };
  expect(await whereIs('the-greenhouse-3')).toEqual(['unmatched']);
  // Changes the stored record in place. The new address contains a borough's name, which places
  // the venue without a map point.
  Object.assign(town.venues.get('the-greenhouse-3') ?? {}, { address: '2 Fern Walk, Millrace' });
  expect(await whereIs('the-greenhouse-3')).toEqual(['Millrace']);
});
