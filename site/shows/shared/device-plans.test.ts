/*
 * Checks how device saves are read, limited and kept when the browser refuses to store them. The
 * tests share the module's memory and the storage, so their order matters: the last one starts
 * from the single save "new" that the second leaves behind.
 */
import { expect, test, vi } from 'vitest';
import { clearDevicePlans, devicePlans, onDevicePlans, setDevicePlan } from './device-plans.ts';

const key = 'kx-device-saves:v1';
const store = (value: unknown) => localStorage.setItem(key, JSON.stringify(value));

test('what is stored is read with care', () => {
  store({});
  expect(devicePlans().ids).toEqual([]);
  store(['a', 3, 'x'.repeat(101), 'b', 'a']);
  expect(devicePlans().ids).toEqual(['a', 'b']);
});

test('the oldest save makes room, and an id that is too long saves nothing', () => {
  // The list is full at 1000, so one more save pushes out s0.
  store(Array.from({ length: 1000 }, (_, index) => `s${index}`));
  const { ids } = setDevicePlan('new', true);
  expect([ids.length, ids[0], ids.at(-1)]).toEqual([1000, 's1', 'new']);
  expect(setDevicePlan('x'.repeat(101), true).ids).toEqual(ids);
  clearDevicePlans(ids.slice(0, 999));
  expect(devicePlans().ids).toEqual(['new']);
});

test('saves last for the visit while the browser keeps nothing, and other tabs are heard', () => {
  const heard = vi.fn();
  onDevicePlans(heard);
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full');
  });
  expect(setDevicePlan('b', true)).toEqual({ ids: ['new', 'b'], persistent: false });
  full.mockRestore();
  expect(setDevicePlan('c', true)).toEqual({ ids: ['new', 'b', 'c'], persistent: true });
  dispatchEvent(new StorageEvent('storage', { key }));
  // Two saves and one storage event make three calls; the save that could not be stored is
  // announced as well.
  expect(heard).toHaveBeenCalledTimes(3);
});
