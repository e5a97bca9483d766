import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import type { DeskHomeView } from '../../records/desk-records.ts';
import { todayPage } from './desk-pages.ts';

const mine = ['Late', 'Soon', 'Next', 'Later'].map((title, at) => ({
  title,
  href: `#/assignment/${title}`,
  due: `2027-03-0${at + 1}`,
}));

test.each([
  [4, ['Later']],
  [2, ['Nothing else is due in the next week.']],
  [0, ['No assignments due in the next week.']],
])('of %i assignments, those to do next are not listed again below', (count, listed) => {
  const view = { today: '2027-03-01', role: 'Promoter', mine: mine.slice(0, count) };
  const empty = { urgent: [], review: [], gaps: [], pins: [], recent: [], views: [], shows: [] };
  const page = built(html`${todayPage({ ...empty, ...view } as unknown as DeskHomeView)}`);
  const card = [...page.querySelectorAll('.desk-panel')].find(({ textContent }) =>
    textContent?.includes('Your next assignments'),
  );
  const rows = card?.querySelectorAll('.record-title, .work-empty') ?? [];
  expect([...rows].map(({ textContent }) => textContent?.trim())).toEqual(listed);
});
