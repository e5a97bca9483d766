/*
 * Plays the preparation pages through requests by named sample members, and checks the status
 * codes, the views and the stored records. The tests share one town and its sample data, so what
 * one changes is there for the next: an answered shift stays answered, and a clock that was set
 * stays set. Most requests carry a revision, and many of the expected 409 answers come from an
 * outdated one or from a step that the current state rules out.
 */
import { expect, test } from 'vitest';
import type { DeskShowView } from '../../../site/records/desk-records.ts';
import type { LeadShowView } from '../../../site/records/lead-records.ts';
import type {
  BriefsView,
  CrewRehearsal,
  ReadinessView,
  ReconfirmationView,
  ShowWeekExceptionList,
} from '../../../site/records/preparation-records.ts';
import { staffDesk } from '../../../testing/staff-desk.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import { withDirections } from '../../staffing/shifts/private-terms.ts';
import type { Shift } from '../../staffing/shifts/shifts.ts';

const { town, tool } = staffDesk();

/**
 * The cast hides a missing shift, so a mistyped id fails only where the result is used.
 */
const shift = (id: string) => town.shifts.get(id) as Shift;

test('an assigned readiness item is the same on the overview, and its owner is told', async () => {
  const ines = await tool<ReadinessView>('ines.k', '/show/rust-carnival/readiness');
  const sent = { key: 'crew', owner: sampleId('rafa.d'), due: town.clock.day(2), revision: 0 };
  // 400 because this person does not produce the show. The next line gets 409 because the date
  // item is done already.
  expect(await ines.send({ ...sent, owner: sampleId('juno.park') })).toBe(400);
  expect(await ines.send({ ...sent, key: 'date' })).toBe(409);
  // The same request twice. The first raises the row to revision 1, so the second, still at
  // revision 0, is refused.
  expect([await ines.send(sent), await ines.send(sent)]).toEqual([200, 409]);
  const { ready } = (await ines.call<DeskShowView>('GET', '/workspace/desk/show/rust-carnival')).body;
  expect(ready?.find(({ key }) => key === 'crew')).toMatchObject({ owner: sent.owner, due: sent.due });
  // A map keeps the order of insertion, so the last notice is the newest one.
  expect([...town.notices.values()].at(-1)).toMatchObject({ account: sent.owner });
  expect((await ines.view()).rows.map(({ href }) => href)).toContain('#/event-edit/rust-carnival/lineup');
});

test('a drill counts each person once, belongs to its member and admits nobody', async () => {
  const tomas = await tool<CrewRehearsal>('tomas.r', '/show/low-tide-signal/rehearsal');
  const entries = town.participation.size;
  expect((await tomas.view()).record).toBeNull();
  // Paid enters, is refused as already inside, leaves and returns; the exit of comp before its
  // entry logs nothing; comp then enters, and the refunded ticket is turned away. That leaves two
  // inside, two admissions, one exit and one re-entry.
  const steps = ['start', 'scan paid', 'scan paid', 'exit comp', 'exit paid', 'scan paid', 'scan comp', 'scan refund'];
  // The index serves as the revision, because each accepted step raises it by one, even a scan
  // that admits nobody.
  for (const [revision, [action, code]] of steps.map((step) => step.split(' ')).entries())
    expect(await tomas.send({ action, code: `practice-${code}`, revision })).toBe(200);
  // A name that plain objects inherit. It has to fail against the list of codes before any lookup
  // by code.
  expect(await tomas.send({ action: 'scan', code: 'constructor', revision: steps.length })).toBe(400);
  const { totals, record } = await tomas.view();
  expect([totals, record?.data.counts]).toEqual([
    { inside: 2, admissions: 2 },
    { reentries: 1, exits: 1 },
  ]);
  expect(town.participation.size).toBe(entries);
});

test('a worker answers for their own shift alone, and a place that is given up goes to the first free backup', async () => {
  const at = (username: string) => tool<ReconfirmationView>(username, '/show/rust-carnival/reconfirm');
  const ines = await at('ines.k');
  const kit = await at('kit.a');
  // Reads the row anew for each request, so that the revisions are current and a refusal has
  // another cause. It goes through ines.k because kit.a sees only his own row.
  const naming = async (key: string) => (await ines.view()).rows.find(({ id }) => id === `rust-carnival-${key}`);
  expect((await kit.view()).rows).toMatchObject([{ status: 'reconfirm now', mine: true, backups: [] }]);
  // The order counts: ines.k cannot call a backup while the answer is merely open, and can no
  // longer request one after kit.a has confirmed.
  for (const [who, key, action, status] of [
    [kit, 'door', 'confirm', 403],
    [kit, 'security', 'backup', 403],
    [kit, 'sound', 'decline', 400],
    [ines, 'sound', 'backup', 409],
    [kit, 'sound', 'confirm', 200],
    [ines, 'sound', 'request', 409],
  ] as const)
    expect([key, action, await who.send({ ...(await naming(key)), note: '', action })]).toEqual([key, action, status]);

  // Placed first in the ranking but not available, so the offer has to pass over this person to
  // the next.
  shift('rust-carnival-security').backups.unshift(sampleId('juno.park'));
  expect(await ines.send({ ...(await naming('security')), owner: '', action: 'backup' })).toBe(200);
  const { status, next = '' } = shift('rust-carnival-security');
  expect([status, shift(next).status, shift(next).account]).toEqual(['cancelled', 'offered', sampleId('lena.w')]);

  // At 47 hours before the call, the deadline for an unanswered shift has passed.
  town.clock.set(Date.parse(shift('rust-carnival-door').terms.startsAt) - 47 * hour);
  expect((await (await at('tomas.r')).view()).rows[0]?.status).toBe('overdue');
});

test('a brief goes stale with the show, is acknowledged by version, and keeps private directions out', async () => {
  const at = (username: string) => tool<BriefsView>(username, '/show/rust-carnival/briefs');
  const ines = await at('ines.k');
  const kit = await at('kit.a');
  const ack = (revision: number) => kit.send({ action: 'ack', role: 'sound', revision });
  // A worker gets only the brief of their own role, without the list of people it waits for or its
  // history.
  const [own, ...others] = (await kit.view()).rows;
  expect(own).toMatchObject({ role: 'sound', stale: true });
  expect([others, own?.waiting, own?.versionHistory]).toEqual([[], undefined, undefined]);
  expect(await ack(1)).toBe(409);
  // The directions are added before the brief is published again, so the new version would contain
  // them if they could leak.
  shift('rust-carnival-stage').terms = withDirections(shift('rust-carnival-stage').terms, 'Key under the mat');
  expect(await kit.send({ action: 'publish', role: 'sound', revision: 1 })).toBe(403);
  expect(await ines.send({ action: 'publish', role: 'band' })).toBe(409);
  expect(await ines.send({ action: 'publish', role: 'sound', revision: 1, note: 'One desk.' })).toBe(200);
  // Publishing made version 2, so an acknowledgement of version 1 no longer counts.
  expect([await ack(1), await ack(2)]).toEqual([409, 200]);
  expect(JSON.stringify(await kit.view())).not.toContain('under the mat');
  const { briefs } = (await ines.call<LeadShowView>('GET', '/workspace/lead/rust-carnival')).body;
  expect(briefs.find(({ role }) => role === 'sound')).toMatchObject({
    version: 2,
    stale: false,
    waiting: { length: 1 },
  });
});

test('exceptions are filtered, and keep to the reader’s own shows', async () => {
  const at = (username: string) => tool<ShowWeekExceptionList>(username, '/workspace/show-tools/exceptions');
  const ines = await at('ines.k');
  const { items, total } = (await ines.read('?kind=reconfirm&show=low-tide-signal')).body;
  const overdue = expect.objectContaining({ status: 'overdue', href: '#/staff-show/low-tide-signal/reconfirm' });
  // Expects each match in the first answer, which holds only while all of them fit on one page.
  expect([total > 0, items]).toEqual([true, Array(total).fill(overdue)]);
  // A worker who leads nothing gets an empty list, while somebody outside the crew is refused.
  expect((await (await at('tomas.r')).view()).total).toBe(0);
  expect((await (await at('juno.park')).read()).status).toBe(403);
});
