/*
 * Draws the public page of a series from four made-up shows and reads back each row's title and
 * stamp. The far years keep past and coming dates so on whatever day the test runs.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import type { SeriesShow } from '../../records/roadmap-records.ts';
import { seriesPage } from './series-pages.ts';

const show = (title: string, date: string, more: Partial<SeriesShow> = {}) => ({ id: title, title, date, ...more });

test('the dates stand as they come, and one that no longer holds says so', () => {
  const record = { id: 'a', title: 'A', description: '', state: 'published', eventIds: [], revision: 1 } as const;
  // "Off" has a previous date as well, so it shows that a cancellation wins over a move. "Some
  // day" has no date and must still keep its third place.
  const events = [
    show('Long ago', '2001-01-01'),
    show('Off', '2999-01-01', { status: 'cancelled', previousDate: '2998-01-01' }),
    show('Some day', '', { previousDate: '2999-01-02' }),
    show('Later', '2999-03-03', { previousDate: '2999-02-02' }),
  ];
  const page = built(seriesPage({ record: { ...record, eventIds: [] }, events, canManage: false }, 'a'));
  const rows = [...page.querySelectorAll('.series-dates > li')].map((row) => [
    row.querySelector('strong')?.textContent,
    row.querySelector('.stamp')?.textContent ?? '',
  ]);
  expect(rows).toEqual([
    ['Long ago', ''],
    ['Off', 'Cancelled'],
    ['Some day', 'Postponed'],
    ['Later', 'Rescheduled'],
  ]);
});
