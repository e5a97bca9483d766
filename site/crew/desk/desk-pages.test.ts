import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import type { DeskHomeView } from '../../records/desk-records.ts';
import { reviewsPage, searchPage, todayPage } from './desk-pages.ts';

const mine = ['Late', 'Soon', 'Next', 'Later'].map((title, at) => ({
  title,
  href: `#/assignment/${title}`,
  due: `2027-03-0${at + 1}`,
}));

test.each([
  [4, ['Later'], undefined],
  [2, [], 'Nothing else is due in the next week. Nothing else needs attention.'],
  [0, [], 'No assignments due in the next week. No approvals or coverage gaps in your view.'],
])(
  'of %i assignments, those to do next are not listed again, and one line says what there is not',
  (count, listed, line) => {
    const view = { today: '2027-03-01', role: 'Promoter', mine: mine.slice(0, count) };
    const shows = [{ title: 'Exit Sign', href: '#/work/show/exit-sign' }];
    const others = { urgent: [], review: [], gaps: [], pins: shows, recent: shows, views: [], shows: [] };
    const page = built(html`${todayPage({ ...others, ...view } as unknown as DeskHomeView)}`);
    const rows = [...page.querySelectorAll('.desk-items .record-title')];
    expect(rows.map(({ textContent }) => textContent?.trim())).toEqual(listed);
    if (line) expect(page.lastElementChild?.textContent).toBe(line);
  },
);

test('what was found stands by its kind, each once, what bears the name first and the rest folded', () => {
  const task = (title: string) => ({ kind: 'task', title, subtitle: 'Exit Sign', href: `#/assignment/${title}` });
  const tasks = ['Banner', 'Poster', 'Zine', 'Radio', 'Shirt', 'Riders', 'Walk the exits', 'Banner'].map(task);
  const show = { kind: 'show', title: 'Exit Sign', subtitle: '', href: '#/work/show/exit-sign' };
  const page = built(html`${searchPage({ items: [...tasks, show], more: false }, { q: 'exit', kind: 'all' })}`);
  const heads = [...page.querySelectorAll('.head-count')].map((count) => count.parentElement?.textContent);
  expect(heads).toEqual(['Assignments 7', 'Shows 1']);
  const rows = [...page.querySelectorAll('.record-row')].filter((row) => !row.closest('.fold'));
  expect(rows.map((row) => row.querySelector('.record-title')?.textContent?.trim())).toEqual([
    'Walk the exits',
    'Banner',
    'Poster',
    'Zine',
    'Radio',
    'Exit Sign',
  ]);
});

test.each([
  {
    people: ['#/work/shifts/stage', '#/operations/exit-sign/partners'],
    late: ['#/assignment/zine'],
    work: ['#/assignment/poster'],
  },
  { people: [], late: [], work: ['#/operations/exit-sign/budget/cost-1', '#/work/video/recap/versions'] },
])(
  'reviews begin with late work, then the people who replied, then the work that decisions list too: $people',
  (of) => {
    const review = [
      ...[...of.work, ...of.people].map((href) => ({ title: href, href })),
      ...of.late.map((href) => ({ title: href, href, due: '2020-01-01' })),
    ];
    const page = built(html`${reviewsPage({ review } as unknown as DeskHomeView)}`);
    const links = (root: ParentNode) =>
      [...root.querySelectorAll('.record-row a')].map((link) => link.getAttribute('href'));
    const decided = page.querySelector('h3')?.closest('section') as HTMLElement;
    expect(links(page)).toEqual([...of.late, ...of.people, ...of.work]);
    expect(links(decided)).toEqual(of.work);
  },
);
