/*
 * Renders one venue's history from made-up shows and checks the markup: which shows are left out,
 * how years are grouped, and what a row says. The dates derive from today, so the expected years
 * move along with the calendar.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import { dayAfter } from '../../kit/time/show-days.ts';
import type { CommunityEvent } from '../../records/show-records.ts';
import { pageShowHistory } from './community-show-history.ts';

test('a venue’s past shows stand year by year, newest first', () => {
  const year = Number(localToday().slice(0, 4));
  const show = (date: string, more: Partial<CommunityEvent> = {}): CommunityEvent => ({
    id: date,
    title: date,
    date,
    venue: 'The Tin',
    venueId: 'tin',
    ...more,
  });
  // Seven shows, on the 5th of January to July; with the late one they make eight, so five stand
  // open and three are folded.
  const seven = Array.from({ length: 7 }, (_, at) => show(`${year - 1}-0${at + 1}-05`));
  const page = built(
    pageShowHistory(
      [
        show(localToday()),
        show(`${year - 2}-06-01`, { status: 'cancelled' }),
        ...seven,
        show(`${year - 1}-07-05`, { id: 'late', title: 'late', time: '21:00' }),
        show(dayAfter(localToday(), -400), { venueId: 'elsewhere' }),
        show(`${year - 1}-08-05`, { published: false }),
      ],
      'tin',
    ),
  );
  // The query follows document order, so the fold nested in the newest year comes before the older
  // year.
  const [newest, rest, oldest] = page.querySelectorAll('details');
  expect(newest?.open).toBe(true);
  expect(newest?.querySelector('summary')?.textContent).toBe(`${year - 1} · 8 shows`);
  // Both July 5 shows have the same date; the one with a time sorts as the later text.
  expect(newest?.querySelector('strong')?.textContent).toBe('late');
  expect(rest?.querySelector('summary')?.textContent).toBe('View 3 more');
  expect(rest?.querySelectorAll('a')).toHaveLength(3);
  expect(newest?.querySelector('small')?.textContent).toBe(`Jul 5, ${year - 1} • The Tin`);
  expect([oldest?.open, oldest?.querySelector('summary')?.textContent]).toEqual([false, `${year - 2} · 1 show`]);
  expect(built(pageShowHistory([], 'tin')).textContent).toContain('No past shows linked yet.');
});
