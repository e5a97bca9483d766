/*
 * Checks the link to the operations desk on an empty reconfirmation page. The page's own answer
 * says `manage: false` in both cases, so the rights in the desk's navigation answer alone decide
 * whether there is one link or none.
 */
import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { openRoom as openStaffDeskRoom } from '../../cities/desk/room.ts';
import { openRoom } from './room.ts';

test.each([
  ['a co-promoter', { manage: true }, 1],
  ['crew', { manage: false }, 0],
])('%s with no confirmed shift to see is led to the operations desk only if it is open', async (_, rights, links) => {
  const { open, pageAt, main } = madeUpShell({
    '/workspace/staff/show/s1/reconfirm': { title: 'Rust Carnival', manage: false, members: [], rows: [] },
    '/workspace/desk/show/s1/navigation': { id: 's1', rights },
  });
  open(openStaffDeskRoom);
  open(openRoom);
  await pageAt('#/staff-show/s1/reconfirm');
  expect(main.textContent).toContain('No confirmed shifts yet.');
  expect(main.querySelectorAll('a[href="#/operations/s1"]')).toHaveLength(links);
});
