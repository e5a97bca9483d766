/*
 * Checks the desk's pages by building their markup from small made-up records and reading the
 * resulting elements. The first tests cover order: which panel a piece of work lands in, and that
 * reviews are not sorted again. The later ones set the time through observeServerTime, since both
 * the list of shows and the redraw of a page left open depend on the day. The last runs the desk
 * through drawing, arriving and leaving with a made-up shell whose render calls are counted.
 */
import { expect, test } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { built, fill, html } from '../../kit/markup.ts';
import type { Visit } from '../../kit/room.ts';
import { observeServerTime } from '../../kit/time/scene-clock.ts';
import type { DeskHomeView } from '../../records/desk-records.ts';
import { createDeskUI } from './desk.ts';
import { reviewsPage, todayPage } from './desk-pages.ts';
import { showsPage } from './show-list.ts';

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
  // Four pieces of work go in, yet the first panel shows three.
  const [next, mine, attention] = [...page.querySelectorAll('.desk-panel')].map(titlesIn);
  expect(next).toHaveLength(3);
  expect([mine, attention]).toEqual([
    ['Late', 'Soon'],
    ['Flyer', 'Door'],
  ]);
});

test('reviews stand in the server’s order', () => {
  // Sorting by title or by due date would both put A first, so either would be noticed.
  const review = [item('B', '2027-03-09'), item('A', '2020-01-01')];
  const page = built(html`${reviewsPage({ review } as unknown as DeskHomeView)}`);
  expect(titlesIn(page as unknown as Element)).toEqual(['B', 'A']);
});

/**
 * A desk without any work, spread into the records below so that each test adds only what it is
 * about.
 */
const nothing = { role: '', mine: [], review: [], gaps: [], urgent: [], pins: [], recent: [], views: [], shows: [] };

// Half past midnight still belongs to the evening of the show, while by four in the morning it is
// over.
test.each([
  ['2027-03-06T00:30-08:00', 'upcoming'],
  ['2027-03-06T04:00-08:00', 'archive'],
])('at %s the show of March 5 is listed under: %s', (at, kind) => {
  observeServerTime(at);
  const shows = [{ id: 's', title: 'Exit Sign', date: '2027-03-05', rights: { manage: true } }];
  const page = built(html`${showsPage({ ...nothing, shows } as unknown as DeskHomeView)}`);
  expect(page.querySelector<HTMLElement>('[data-show-list-item]')?.dataset.showKind).toBe(kind);
});

test.each([
  ['today', 1],
  // Somebody may be naming a new band there.
  ['create', 0],
] as const)('left open overnight, the page “%s” is drawn again %i times', async (key, times) => {
  observeServerTime('2027-03-05T23:50-08:00');
  const { shell, main } = madeUpShell({ '/workspace/desk': { ...nothing, assignable: [], today: '2027-03-05' } });
  const desk = createDeskUI(shell);
  const visit = { actor: 'ines' } as Visit;
  fill(main, await desk.page(visit, key));
  desk.arrive({ root: main, visit });
  const look = () => document.dispatchEvent(new Event('visibilitychange'));
  // The first look falls on the same day and must not redraw; the second comes twenty minutes
  // later, past midnight.
  look();
  expect(shell.render).not.toHaveBeenCalled();
  observeServerTime('2027-03-06T00:10-08:00');
  look();
  expect(shell.render).toHaveBeenCalledTimes(times);
  desk.leave();
});
