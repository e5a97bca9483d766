/*
 * Runs the sign-out against a real registry and real late rooms, while the server call, the
 * message to other tabs and the reload are mocks. Each call of signOut builds a fresh room from
 * the given unsent counts, and the call counts of the mocks then show how far the sign-out came
 * before it stopped.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { Step } from '../kit/room.ts';
import { createLateRooms } from './late-rooms.ts';
import { createRoomRegistry } from './room-registry.ts';
import { createSignOut } from './sign-out.ts';

/**
 * The mock factory is moved above the imports, so the function it returns has to be hoisted too.
 * Without the mock, a finished sign-out would reload the test page.
 */
const left = vi.hoisted(() => vi.fn());
vi.mock('./start-anew.ts', () => ({ startAnew: left }));

const tell = vi.fn();
const end = vi.fn(async () => {});
const cleared = vi.fn();
const ask = vi.spyOn(window, 'confirm');

const mayLeave = vi.fn(() => true);
const signOut = (...unsent: number[]) => {
  // Each count is a step of its own, so signOut(2, 0, 3) needs three answers added up to reach the
  // 5 in the question.
  const steps: Step[] = unsent.map((count) => ({ at: 'unsent', place: 1, name: 'queue', run: async () => count }));
  steps.push({ at: 'signedOut', place: 1, name: 'queue', run: cleared });
  const keeper = { end, member: () => 'juno' };
  // The registry starts without rooms. The counts can only be found if the sign-out opens the late
  // room before it asks.
  const registry = createRoomRegistry([]);
  // The room that keeps the queues has not been opened on this visit.
  const late = createLateRooms(
    [{ moments: ['signedOut'], load: async () => ({ openRoom: () => ({ name: 'test', steps }) }) }],
    registry,
    {} as never,
  );
  return createSignOut({ registry, late, keeper, mayLeave, tell })();
};

// This forgets recorded calls but keeps what the mocks return, so mayLeave still says true and end
// still resolves in the next test.
beforeEach(() => {
  vi.clearAllMocks();
});

const steps = () => [end, cleared, tell, left].map(({ mock }) => mock.calls.length);

test('what this device never sent is asked about once, with its number', async () => {
  ask.mockReturnValue(false);
  await signOut(2, 0, 3);
  expect(ask).toHaveBeenCalledExactlyOnceWith('5 changes made on this device were never sent. Sign out and lose them?');
  expect(steps()).toEqual([0, 0, 0, 0]);
  ask.mockReturnValue(true);
  await signOut(1);
  expect(ask).toHaveBeenLastCalledWith('1 change made on this device was never sent. Sign out and lose it?');
  expect(steps()).toEqual([1, 1, 1, 1]);
  expect(cleared).toHaveBeenCalledWith('juno');
});

test('whoever keeps their typing stays, and a refusal of the server takes nothing', async () => {
  mayLeave.mockReturnValueOnce(false);
  await signOut(0);
  expect(end).not.toHaveBeenCalled();
  end.mockRejectedValueOnce(new Error('Busy.'));
  await expect(signOut(0)).rejects.toThrow('Busy.');
  expect([ask.mock.calls.length, cleared.mock.calls.length, left.mock.calls.length]).toEqual([0, 0, 0]);
});

test('work that no form on the page holds is asked about too, like a draft of another page', async () => {
  // Preventing the event makes dispatchEvent return false, which the sign-out takes as work that
  // would be lost. The listener sits on the window and would outlast this test if it were not
  // removed.
  const unsaved = (event: Event) => event.preventDefault();
  addEventListener('beforeunload', unsaved);
  ask.mockReturnValue(false);
  await signOut(0);
  removeEventListener('beforeunload', unsaved);
  expect(ask).toHaveBeenCalledExactlyOnceWith('Sign out and discard what is not saved yet?');
  expect(end).not.toHaveBeenCalled();
});
