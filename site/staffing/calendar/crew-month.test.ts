/*
 * Builds a month from made-up entries and compares the address and the visible words of each item,
 * in order, for both calendars. `entry` gives a complete shift that a case overrides in part, and
 * `drawn` renders the entries and reduces them to pairs of address and text.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import type { CrewMonthEntry } from '../../records/open-work-records.ts';
import { crewMonth } from './crew-month.ts';

const entry = (day: string, id: string, more: Partial<CrewMonthEntry> = {}): CrewMonthEntry => ({
  day,
  id,
  kind: 'shift',
  label: 'door',
  show: 'Exit Sign',
  owner: 'Bea Ortiz',
  detail: '17:00 – 22:00',
  path: `#/work/shifts/${id}`,
  canOffer: false,
  interested: false,
  ...more,
});

test('each entry says what it is, for which show, who does it and when, and leads there', () => {
  const drawn = (mode: string, ...entries: CrewMonthEntry[]) => {
    const view = { today: '2027-03-10', entries, roles: [], role: '', canSeeAll: true, all: true, scope: '' };
    const page = built(crewMonth(view, '2027-03', mode));
    // Signs that are hidden from assistive technology go first, so the comparison covers just the
    // words that it reads out.
    for (const sign of page.querySelectorAll('[aria-hidden]')) sign.remove();
    return [...page.querySelectorAll('.crew-cal-item')].map((item) => [
      item.querySelector('a')?.getAttribute('href'),
      item.textContent?.replace(/\s+/g, ' ').trim(),
    ]);
  };
  const task = { kind: 'task', label: 'Main flyer', owner: '', detail: '', path: '#/assignment/d' } as const;
  expect(drawn('workload', entry('2027-03-10', 'a'), entry('2027-03-10', 'd', task))).toEqual([
    ['#/work/shifts/a', 'Shift Door Exit Sign Bea Ortiz · 5:00 PM – 10:00 PM Open'],
    ['#/assignment/d', 'Due Main flyer Exit Sign Open'],
  ]);
  // In coverage this path gives a button and no link, hence the undefined address below. The next
  // entry has `canOffer`, so `/shift-s` is added to its path.
  const role = entry('2027-03-10', 'r', { owner: '', path: '#/work/partners/roles', interested: true });
  const offered = entry('2027-03-10', 's', { owner: '', path: '#/desk', canOffer: true });
  expect(drawn('coverage', role, offered)).toEqual([
    [undefined, 'Open shift Door Exit Sign 5:00 PM – 10:00 PM Withdraw interest'],
    ['#/desk/shift-s', 'Open shift Door Exit Sign 5:00 PM – 10:00 PM View shift'],
  ]);
});
