import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import type { DeskHomeView } from '../../records/desk-records.ts';
import { reviewsPage, todayPage } from './desk-pages.ts';

const item = (title: string, due: string) => ({ title, href: `#/assignment/${title}`, due });
const titlesIn = (panel: Element) => [...panel.querySelectorAll('.record-title')].map((one) => one.textContent?.trim());

test('Today lists all of the member’s work, and reviews before gaps', () => {
  const view = {
    today: '2027-03-01',
    role: 'Promoter',
    mine: [item('Late', '2027-02-01'), item('Soon', '2027-03-02')],
    review: [item('Flyer', '2027-03-09')],
    gaps: [{ ...item('Door', '2027-03-03'), reason: 'Nobody has confirmed' }],
    urgent: [],
    pins: [],
    recent: [],
    views: [],
    shows: [],
  } as unknown as DeskHomeView;
  const page = built(html`${todayPage(view)}`);
  const [next, mine, attention] = [...page.querySelectorAll('.desk-panel')].map(titlesIn);
  expect(next).toHaveLength(3);
  expect([mine, attention]).toEqual([
    ['Late', 'Soon'],
    ['Flyer', 'Door'],
  ]);
});

test('reviews stand in the server’s order', () => {
  const review = [item('B', '2027-03-09'), item('A', '2020-01-01')];
  const page = built(html`${reviewsPage({ review } as unknown as DeskHomeView)}`);
  expect(titlesIn(page as unknown as Element)).toEqual(['B', 'A']);
});
