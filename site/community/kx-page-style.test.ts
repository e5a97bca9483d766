/*
 * Checks the tone and title that an address leads to, and what `finishPage` does to a drawn page:
 * document title, colours, mark and focus. The focus depends on the page shown before, which is
 * remembered on the main element, so the order of the moves within the last test matters.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { crewPageStyle } from '../crew/crew-page-style.ts';
import { fill, html } from '../kit/markup.ts';
import { takeApart } from './addresses.ts';
import { finishPage, pageTone, styleCrewPages, workspacePageTitle } from './kx-page-style.ts';
import './crew-rooms.ts';
import './staff-desk-rooms.ts';

// Without this, the pages of Crew HQ would fall back to `reference` and `Community`.
styleCrewPages(crewPageStyle);

// `#/constructor` is a name that plain objects inherit. It has to be treated like any unknown
// page.
test.each([
  ['#/work', 'booking', 'Show Calendar'],
  ['#/work/nowhere', 'reference', 'Crew HQ'],
  ['#/work/show/s1', 'review', 'Show Workspace'],
  ['#/work/show/s1/tasks', 'crew', 'Show Workspace'],
  ['#/work/show/s1/sheet/artwork', 'artwork', 'Show Sheet'],
  ['#/work/staff/vendors', 'vendors', 'Vendor Desk'],
  ['#/operations/s1/other', 'booking', 'Community'],
  ['#/staff-show/s1/other', 'reference', 'Show Operations'],
  ['#/admin/reviews', 'review', 'Staff Reviews'],
  ['#/admin/other', 'review', 'Admin Desk'],
  ['#/book/me', 'book', 'Sticker Book'],
  ['#/constructor', 'reference', 'Community'],
])('%s has the tone %s and is called %s', (hash, tone, title) => {
  const route = takeApart(hash);
  expect([pageTone(route), workspacePageTitle(route)]).toEqual([tone, title]);
});

const main = document.createElement('main');
const search = document.createElement('input');
/**
 * The hidden heading comes first on purpose: title mark and focus have to go to the visible one,
 * which is returned.
 */
const open = (hash: string) => {
  history.replaceState(null, '', hash);
  fill(main, html`<div hidden><h1>Not this</h1></div><h1 id="title">Tasks</h1>`);
  finishPage(main, takeApart(hash));
  return main.querySelector('#title');
};
beforeEach(() => document.body.append(search, main));
afterEach(() => {
  main.remove();
  search.remove();
  history.replaceState(null, '', location.pathname);
});

test('whoever moves to another page lands on its heading, unless they type', () => {
  const first = open('#/work/assignments');
  expect(document.title).toBe('Assignments | Morvane Nightfold');
  expect(main.dataset.visualRoom).toBe('crew');
  expect(first?.querySelector('.kx-room-mark')).not.toBeNull();
  open('#/work/assignments?mine=1');
  // Only the query differs, so the path is the same as before and the focus is left alone.
  expect(document.activeElement).toBe(document.body);
  const next = open('#/shows');
  expect(document.activeElement).toBe(next);
  expect(next?.querySelector('.kx-room-mark')).toBeNull();
  search.focus();
  open('#/feed');
  // The path is new, but the reader is in a field, so the heading does not take the focus.
  expect(document.activeElement).toBe(search);
});
