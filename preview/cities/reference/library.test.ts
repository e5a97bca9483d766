/*
 * Exercises the reference library through the app's own routes. One test compares what three
 * members with different rights may open; the other follows a snapshot import that is refused,
 * accepted, and then repeated. Both work on a town that is opened afresh before each test, and
 * call the staff routes through a helper bound to one username. Results are read from the answers
 * and also from the town's maps, which show what was really saved.
 */
import { beforeEach, expect, test } from 'vitest';
import type { CrewReference } from '../../../site/records/reference-records.ts';
import { visit } from '../../../testing/visits.ts';
import { entryOf } from '../../booking/band-figures.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

/**
 * A body turns the call into a POST, and its absence into a GET. That is why the import below is
 * asked with `{}`.
 */
const as = async (username: string) => {
  const { call } = await visit(createApp(town), username);
  return <Answer = Record<string, unknown>>(route: string, body?: object) =>
    call<Answer>(body ? 'POST' : 'GET', `/workspace/staff${route}`, body);
};

test.each([
  ['gus.m', [200, 403, 403, 403, 403], false],
  ['rafa.d', [200, 200, 200, 403, 403], true],
  ['ines.k', [200, 200, 200, 200, 403], true],
])('what the library opens to %s', async (username, statuses, promotes) => {
  const ask = await as(username);
  const reads = ['/reference', '/venue-advance', '/reference/diagram/1', '/reference/organization'];
  // `Promise.all` keeps the order of `reads`, so each status lines up with its route. The import
  // comes last and is refused for its rights before its body matters.
  const answers = [...(await Promise.all(reads.map((route) => ask(route)))), await ask('/reference/import', {})];
  expect(answers.map(({ status }) => status)).toEqual(statuses);
  const { docs } = (await ask<CrewReference>('/reference')).body;
  expect(docs.some(({ title }) => title.startsWith('Promoter'))).toBe(promotes);
});

test('an import is kept whole or not at all, may be repeated, and leaves an edited structure alone', async () => {
  const ask = await as('sol');
  const { revision } = (await ask('/reference/organization')).body;
  // Both edits send the revision that was read once. The first save raises it, so the second is
  // out of date and gets 409.
  const edit = async () => (await ask('/reference/organization', { revision, body: 'Ours' })).status;
  expect([await edit(), await edit()]).toEqual([200, 409]);

  const snapshot = {
    captured: '2026-01-05',
    roster: [
      { name: 'marrow', pull: '10-20' },
      { name: 'New Tenants', hometown: 'OR', genres: ['Punk'] },
    ],
    venues: [{ name: 'The Shed', capacity: 0 }],
    audits: [{ date: '2020-02-02', title: 'Old night', room: 50, sets: [{ band: 'Marrow', crowd: 40 }] }],
    organization: { body: 'Theirs' },
  };
  const bands = town.bands.size;
  // `null` and `[]` both turn into a record without a capture date. The third has good bands but
  // one undated audit, which must keep those bands out too.
  for (const refused of [null, [], { ...snapshot, audits: [{ title: 'No date' }] }])
    expect((await ask('/reference/import', { snapshot: refused })).status).toBe(400);
  expect(town.bands.size).toBe(bands);

  // In the second round the band, the venue and the audit are found under the same keys, so the
  // counts below do not grow.
  for (const _ of [1, 2])
    expect((await ask('/reference/import', { snapshot })).body).toEqual({ roster: 2, venues: 1, audits: 1 });
  // The imported night, and last night, which was counted in Crew HQ.
  expect([town.bands.size, town.crowdCounts.size, entryOf(town, 'marrow').imported.pull]).toEqual([
    bands + 1,
    2,
    '10-20',
  ]);
  // The town has no page for this venue, so its id is made from its name. A capacity of 0 must
  // survive as a figure.
  expect((await ask('/venue-advance/reference-the-shed')).body).toMatchObject({ listed: false, data: { capacity: 0 } });
  expect((await ask('/reference/organization')).body.body).toBe('Ours');
  expect((await ask('/reference/diagram/2', { name: 'Ashen-Crow-2.png', base64: btoa('<svg/>') })).status).toBe(400);
});
