/*
 * Draws single tools of the desk from small made-up views and checks the links, fields and texts
 * that come out. `drawn` calls a tool's `draw` directly, so no request, frame or mount takes part.
 * The views hold little more than the case at hand needs. The last test leaves pages aside and
 * checks which choices a booking cell offers.
 */
import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { built, html } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { GridCell } from '../../records/workflow-records.ts';
import { dealMemos } from '../deals/deal-memos.ts';
import { bookingInquiries } from '../deals/inquiries.ts';
import type { StaffPlace, StaffTool } from '../shared/staff-tool.ts';
import { choicesFor } from '../workflows/booking-grid.ts';
import { gearRoom } from './gear.ts';
import { deskHome } from './home.ts';

/**
 * Only the shell and the show are filled in; a tool that reads another part of the place gets
 * undefined.
 */
const place = { shell: madeUpShell({}).shell as ScreenHelpers, show: 'a-show' } as StaffPlace;
const drawn = (tool: StaffTool, view: object) => built(html`${tool.draw(view, place)}`);
const links = (page: ParentNode) => [...page.querySelectorAll('a')].map(({ textContent }) => textContent);
const fieldValue = (page: ParentNode, name: string) => page.querySelector<HTMLInputElement>(`[name=${name}]`)?.value;

test('the home lists handoffs by their dates, and a show’s tools only for those who do not manage it', () => {
  const page = drawn(deskHome, {
    shows: [
      { id: 'one', title: 'One', date: '', manage: true, gear: true, next: [{ title: 'March', due: '2027-03-01' }] },
      { id: 'two', title: 'Two', date: '', gear: true, next: [{ title: 'February', due: '2027-02-28' }] },
    ],
  });
  // February comes before March although its show is second in the list. Both shows have
  // equipment, but only the second, which is not managed, gets the link to it.
  expect(links(page)).toEqual(['February', 'March', 'Open show workspace', 'Open show workspace', 'Equipment']);
});

test('an inquiry’s address that could run a script is shown, not linked', () => {
  const data = { title: 'A tour', status: 'new', music: 'javascript:alert(1)', website: 'https://example.org/' };
  const page = drawn(bookingInquiries, { staff: true, members: [], records: [{ id: 'one', revision: 1, data }] });
  expect(links(page)).toEqual(['Website']);
  expect(page.textContent).toMatch(/javascript:alert.*Account unavailable/s);
  expect(page.textContent).not.toContain('Hold date');
});

test('older records are not given values that they never had', () => {
  const data = { current: { title: 'Set', version: 1, status: 'draft', amount: null }, history: [] };
  const memos = drawn(dealMemos, { event: {}, manage: true, members: [], records: [{ id: 'one', data }] });
  // An amount of null leaves the field empty and is described in words; it must not turn into 0.
  expect([fieldValue(memos, 'amount'), memos.textContent.includes('Awaiting estimate')]).toEqual(['', true]);
  const items = [{ id: 'one', data: { name: 'Mixer', active: false } }];
  const gear = drawn(gearRoom, { reservations: [], shows: [], canView: true, mayEdit: true, items });
  // This item has no stock status, only the older `active: false`, and that has to be read as
  // retired.
  expect(fieldValue(gear.querySelector('.ops-record') ?? gear, 'stockStatus')).toBe('Retired');
});

const held = { status: 'held', item: { data: { status: 'held' } } };

// An administrator has four choices for a free cell, others two, and a conflict brings the
// administrator down to the same two. Every row is run with `edit: true`, so the table says
// nothing about people who may only read.
test.each([
  ['a free cell', {}, true, 'requested held confirmed released'],
  ['a free cell', {}, false, 'requested released'],
  ['a conflict', { conflict: true }, true, 'requested released'],
  ['a held option', held, false, ''],
  ['a room that was confirmed elsewhere', { status: 'confirmed' }, true, ''],
])('the choices for %s (%o), administrator: %s', (_, cell, admin, choices) => {
  expect(choicesFor(cell as GridCell, { admin, edit: true }).join(' ')).toBe(choices);
});
