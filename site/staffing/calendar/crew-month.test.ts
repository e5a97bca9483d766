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

const monthOf = (entries: CrewMonthEntry[], mode: string, all = false) => {
  const view = { today: '2027-03-10', entries, roles: [], role: '', canSeeAll: true, all, scope: '' };
  const page = built(crewMonth(view, '2027-03', mode));
  for (const sign of page.querySelectorAll('[aria-hidden]')) sign.remove();
  const textOf = (element: Element) => element.textContent?.replace(/\s+/g, ' ').trim();
  return {
    links: [...page.querySelectorAll('li > a')].map((link) => [link.getAttribute('href'), textOf(link)]),
    folds: [...page.querySelectorAll<HTMLDetailsElement>('.crew-cal-show > details')].map((fold) => [
      textOf(fold),
      fold.open,
    ]),
    hours: [...page.querySelectorAll('.crew-cal-hours')].map(textOf),
  };
};

test('shifts of the same hours and tasks stand under their show, each a link that says what it is', () => {
  const { links, hours } = monthOf(
    [
      entry('2027-03-10', 'a'),
      entry('2027-03-10', 'b', { label: 'stage', detail: '16:00 – 18:30' }),
      entry('2027-03-10', 'c', { label: 'sound', owner: '' }),
      entry('2027-03-10', 'd', { kind: 'task', label: 'Main flyer', detail: '', path: '#/assignment/d' }),
    ],
    'workload',
    true,
  );
  expect(hours).toEqual(['5:00 PM – 10:00 PM', '4:00 PM – 6:30 PM']);
  expect(links).toEqual([
    ['#/work/shifts/a', 'Shift Door Bea Ortiz'],
    ['#/work/shifts/c', 'Shift Sound Engineer'],
    ['#/work/shifts/b', 'Shift Stage Bea Ortiz'],
    ['#/assignment/d', 'Due Main flyer Bea Ortiz'],
  ]);
});

test('shows with several entries fold, open from today over the next three days; nobody’s own work folds', () => {
  const days = ['2027-03-09', '2027-03-10', '2027-03-13', '2027-03-14'];
  const entries = days.flatMap((day) => [entry(day, `${day}-a`), entry(day, `${day}-b`)]);
  const alone = entry('2027-03-20', 'alone');
  const states = [false, true, true, false];
  expect(monthOf([...entries, alone], 'workload', true).folds).toEqual(
    states.map((isOpen) => ['Exit Sign 2 shifts', isOpen]),
  );
  expect(monthOf([...entries, alone], 'coverage').folds).toEqual(states.map((isOpen) => ['Exit Sign 2 open', isOpen]));
  expect(monthOf(entries, 'workload').folds).toEqual([]);
});

test('very many tasks of a show stay folded even today, and one that nobody has says so', () => {
  const task = (id: string, owner = 'Bea Ortiz') =>
    entry('2027-03-10', id, { kind: 'task', label: `Sign ${id}`, owner });
  const few = ['a', 'b', 'c'].map((id) => task(id));
  const some = [...few, task('d', '')];
  expect(monthOf(some, 'workload', true).folds).toEqual([['Exit Sign 4 tasks', true]]);
  expect(monthOf([...some, task('e')], 'workload', true).folds).toEqual([['Exit Sign 5 tasks', false]]);
  expect(monthOf(some, 'workload', true).links.at(-1)?.[1]).toBe('Due Sign d Unassigned');
});
