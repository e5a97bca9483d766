/*
 * Checks which kind of lookup findArrival settles on for a typed value, and what becomes of it
 * when no answer comes. The table runs against a small map in place of the server, where an
 * entry's label or choices make a person known. The last test lets each request fail as
 * unanswered.
 */
import { expect, test } from 'vitest';
import { unanswered } from '../../kit/answers.ts';
import type { DoorLookup, DoorLookupKind, DoorVerdict } from '../../records/door-records.ts';
import { findArrival } from './lookups.ts';

const asked = (kind: DoorLookupKind, value: string) => ({ kind, value }) as DoorLookup;
/**
 * Keys join kind and value. 'wen' is both guest and member, so that case shows that the earlier
 * kind wins.
 */
const known = new Map([
  ['ticket it_7002', { choices: [{ id: 'it_7002/1', name: 'Seat 1' }] }],
  ['guest wen', { label: 'Wen Takeda' }],
  ['member wen', { label: '@wen' }],
  ['member @juno.park', { label: '@juno.park' }],
  ['code 7002115', { label: 'Code' }],
  ['ticket 8002115', { label: 'Ticket' }],
]);

test.each([
  ['a ticket number', 'code', 'it_7002', 'ticket'],
  ['a guest who is a member too', 'code', 'wen', 'guest'],
  ['a handle', 'code', '@juno.park', 'member'],
  ['a backup code', 'code', '7002115', 'code'],
  ['a backup code under another method', 'ticket', '7002115', 'code'],
  ['a ticket that looks like one', 'ticket', '8002115', 'ticket'],
  ['a mistyped code', 'code', '700 211', 'code'],
  ['an unknown ticket number', 'code', 'it_1', 'ticket'],
  ['an unknown name', 'code', 'Odile', 'guest'],
  ['a method that was chosen', 'member', 'wen', 'member'],
] as const)('%s is found by what was typed', async (_, kind, value, found) => {
  // A pair that is not in the map stays a bare needs_review and counts as unknown. The digit then
  // decides: 'it_1' falls back to the first kind, ticket, and 'Odile' to the second, guest.
  const look = async (body: DoorLookup): Promise<DoorVerdict> => ({
    status: 'needs_review',
    message: '',
    ...known.get(`${body.kind} ${body.value}`),
  });
  expect((await findArrival(asked(kind, value), look)).body).toEqual(asked(found, value));
});

test('without a line only a guest without an account is found', async () => {
  const look = () => Promise.reject(unanswered('unsent'));
  const { answer } = await findArrival(asked('walkup', ''), look);
  expect(answer.status).toBe('valid');
  await expect(findArrival(asked('guest', 'Wen'), look)).rejects.toThrow('Nobody can be looked up');
});
