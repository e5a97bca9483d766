/*
 * Checks that a band picked for a member who manages none is refused while the manager role is
 * unticked, and that the same pick goes out as a single item once the role is ticked.
 */
import { expect, test } from 'vitest';
import type { MemberView } from './desk-view.ts';
import { changeFrom } from './member-changes.ts';

const record = { choices: ['fan', 'manager'], selected: ['fan'], managerBands: [], version: 1 };

test('bands that somebody manages are only sent with the badge, and are not dropped without it', () => {
  const form = document.createElement('form');
  form.dataset.mmForm = 'recognitions';
  const data = new FormData();
  data.append('roles', 'fan');
  data.append('managerBands', 'velvet-hinge');
  // A function, so that `toThrow` can catch the error and the second call sees the role appended
  // in between.
  const change = () => changeFrom(form, data, { record } as unknown as MemberView);
  expect(change).toThrow('Tick Manager');
  data.append('roles', 'manager');
  expect(change()).toMatchObject({ items: [{ role: 'manager', assigned: true, bandIds: ['velvet-hinge'] }] });
});
