/*
 * Asks for the staff dashboard twice through one app, with the faked clock set before and then
 * after midnight, and compares the times it lists for today's shows.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { AdminOverview } from '../../site/records/staff-records.ts';
import { visit } from '../../testing/visits.ts';
import { createApp } from '../server/app.ts';
import { openTown } from '../server/town.ts';

afterEach(() => void vi.useRealTimers());

test('today’s shows follow each other by time, and after midnight last night’s name their day', async () => {
  vi.setSystemTime('2027-03-05T04:00:00Z');
  const { call } = await visit(createApp(openTown()), 'sol');
  const times = async () =>
    (await call<AdminOverview>('GET', '/admin/overview')).body.deskOverview?.today.map(({ time }) => time);
  // One show of the day before lasts 24 hours, so it is still listed.
  expect(await times()).toEqual(['Mar 3, 2027, 11:59 PM', '7:10 PM', '8:30 PM', '9:20 PM']);
  // Only the clock moves, by four and a half hours, so Mar 4 is now the day before.
  vi.setSystemTime('2027-03-05T08:30:00Z');
  expect((await times())?.slice(0, 3)).toEqual([
    'Mar 4, 2027, 7:10 PM',
    'Mar 4, 2027, 8:30 PM',
    'Mar 4, 2027, 9:20 PM',
  ]);
});
