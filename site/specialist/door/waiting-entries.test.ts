/*
 * Checks that waiting entries are kept per member, leave in the order of their times, and are not
 * sent twice. Each openPage call builds a new queue over the same localStorage, so a second one
 * for the same member starts with empty memory, as after a reload.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { apiError, unanswered } from '../../kit/answers.ts';
import type { DoorAdmission, DoorLookupKind, DoorVerdict } from '../../records/door-records.ts';
import { waitingEntries } from './waiting-entries.ts';

afterEach(() => localStorage.clear());

/**
 * The id is also the last digit of the time, so entry '2' was made a second after entry '1'.
 */
const bodyOf = (operationId: string, kind: DoorLookupKind = 'walkup') =>
  ({ operationId, kind, value: `value of ${operationId}`, at: `2027-01-08T20:00:0${operationId}` }) as DoorAdmission;

/** A page of somebody's; another one of the same member is what a reload leaves. */
const openPage = (user: string, answer: (body: DoorAdmission) => Promise<DoorVerdict>) => {
  const send = vi.fn(answer);
  const arrived = vi.fn();
  const waiting = waitingEntries({ userId: () => user, send, changed() {}, arrived });
  const sent = () => send.mock.calls.map(([{ operationId }]) => operationId);
  return { ...waiting, sent, arrived };
};

const admitted = async (): Promise<DoorVerdict> => ({ status: 'admitted', message: '' });
const cutOff = () => Promise.reject(unanswered('unknown'));

test('entries outlive a reload for the member who made them, and each leaves once', async () => {
  const before = openPage('tomas', cutOff);
  // Added out of order on purpose: the later page must send 1, 2, 3.
  for (const id of ['2', '1', '3']) before.add(bodyOf(id), id);
  before.add(bodyOf('4', 'code'), 'by code');
  await before.sendAll();
  expect([before.items().length, before.isBoundToTab()]).toEqual([4, true]);
  // The entry by code lives only in the first page's memory, which is why the later page never
  // sends it.
  expect(JSON.stringify(localStorage)).not.toContain('value of 4');

  const other = openPage('lena', admitted);
  await other.sendAll();
  expect(other.sent()).toEqual([]);

  const after = openPage('tomas', async ({ operationId }) =>
    operationId === '2' ? Promise.reject(apiError('The door had closed.', 409)) : admitted(),
  );
  // Two overlapping runs and a third one must still send each entry once.
  await Promise.all([after.sendAll(), after.sendAll()]);
  await after.sendAll();
  expect(after.sent()).toEqual(['1', '2', '3']);
  // Entries 1 and 3 were recorded and 2 was refused, so there is one report, of two.
  expect(after.arrived.mock.calls).toEqual([[2]]);
  // Whoever was turned away is still told of after another reload.
  expect(openPage('tomas', admitted).items()).toMatchObject([{ label: '2', error: 'The door had closed.' }]);
});
