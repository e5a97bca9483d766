import { beforeEach, expect, test, vi } from 'vitest';
import { fill, html } from '../kit/markup.ts';
import type { Step } from '../kit/room.ts';
import { layHouse } from './house.ts';
import { createLateRooms } from './late-rooms.ts';
import { createSignOut } from './sign-out.ts';

const main = document.createElement('main');
const end = vi.fn(async () => {});
const cleared = vi.fn();
const ask = vi.spyOn(window, 'confirm');

const mayLeave = vi.fn(() => true);
const signOut = (...unsent: number[]) => {
  const steps: Step[] = unsent.map((count) => ({ at: 'unsent', place: 1, name: 'queue', run: async () => count }));
  steps.push({ at: 'signedOut', place: 1, name: 'queue', run: cleared });
  const keeper = { end, refresh: () => Promise.reject(new Error('The server sleeps.')) };
  const house = layHouse([]);
  // Nobody has been in the room that keeps the queues.
  const late = createLateRooms(
    [{ moments: ['signedOut'], load: async () => ({ openRoom: () => ({ name: 'test', steps }) }) }],
    house,
    {} as never,
  );
  return createSignOut({ house, late, main, keeper, mayLeave, header: () => {} })();
};

beforeEach(() => {
  vi.clearAllMocks();
  fill(main, html`<h1>Mine</h1>`);
});

test('what this device never sent is asked about once, with its number', async () => {
  ask.mockReturnValue(false);
  expect(await signOut(2, 0, 3)).toBe(false);
  expect(ask).toHaveBeenCalledExactlyOnceWith('5 changes made on this device were never sent. Sign out and lose them?');
  expect([end.mock.calls.length, cleared.mock.calls.length, main.textContent]).toEqual([0, 0, 'Mine']);
  ask.mockReturnValue(true);
  expect(await signOut(1)).toBe(true);
  expect(ask).toHaveBeenLastCalledWith('1 change made on this device was never sent. Sign out and lose it?');
  expect([end.mock.calls.length, cleared.mock.calls.length, main.textContent]).toEqual([1, 1, '']);
});

test('whoever keeps their typing stays, and a refusal of the server takes nothing', async () => {
  mayLeave.mockReturnValueOnce(false);
  expect(await signOut(0)).toBe(false);
  expect(end).not.toHaveBeenCalled();
  end.mockRejectedValueOnce(new Error('Busy.'));
  await expect(signOut(0)).rejects.toThrow('Busy.');
  expect([ask.mock.calls.length, cleared.mock.calls.length, main.textContent]).toEqual([0, 0, 'Mine']);
});
