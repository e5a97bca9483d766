/*
 * Checks the return-link helpers against literal addresses, so the expected strings also show how
 * a way back is encoded inside another address. Most cases build an address with `withReturn` and
 * pass it to a reader, which covers the round trip as well as the choice of label. The rest cover
 * moved addresses and the markup of a back link. No state is shared, so the tests can run in any
 * order.
 */
import { expect, test } from 'vitest';
import {
  calendarReturn,
  calendarShowRoute,
  pageBackLink,
  returnFrom,
  sceneShowSearchRedirect,
  scopedReturn,
  showWorkspaceReturn,
  withReturn,
} from './return-links.ts';

test('a page carries its way back, and only expected pages are accepted', () => {
  const calendar = '#/shows?view=calendar&scene=Morvane';
  // `set` replaces the `#/me` that was already in `return`, and `tab` stays.
  const show = withReturn('#/event/s1?tab=bands&return=%23%2Fme', calendar);
  expect(show).toBe('#/event/s1?tab=bands&return=%23%2Fshows%3Fview%3Dcalendar%26scene%3DMorvane');
  expect(returnFrom(show)).toBe(calendar);
  expect(calendarReturn(show)).toBe(calendar);
  // Only the first "?" starts the query, so an unencoded address is still read whole.
  expect(returnFrom('#/event/s1?return=#/search?q=who?')).toBe('#/search?q=who?');
  expect(calendarReturn(withReturn('#/event/s1', '#/shows?view=list'))).toBe('');
  expect(withReturn('#/event/s1', '')).toBe('#/event/s1');
  expect(scopedReturn('#/work/roles?x=1', '#/work', '#/work/roles')).toBe('#/work/roles?x=1');
  // Paths are compared whole: a page below an expected one is refused.
  expect(scopedReturn('#/work/roles/x', '#/work/roles')).toBe('');
});

test.each([
  ['#/work', 'Back to Calendar'],
  ['#/admin/content/shows/s1', 'Back to Content draft'],
  ['#/admin/content/shows/s1/more', undefined],
  ['#/work/roles?review=1', 'Back to assigned reviews'],
  ['#/work/roles', undefined],
])('a show workspace opened from %s', (from, label) => {
  expect(showWorkspaceReturn(withReturn('#/production/p1', from))?.label).toBe(label);
});

test('old addresses lead to the pages that took their place', () => {
  expect(calendarShowRoute('#/work/calendar-sheet/s%201?x=1')).toBe('#/work/show/s%201/sheet?return=%23%2Fwork');
  expect(calendarShowRoute('#/work/calendar-sheet')).toBe('#/work/calendar-sheet');
  // The result follows the order of the filter list, keeps both genres, and drops `kind` and `x`.
  expect(sceneShowSearchRedirect('#/search?kind=event&genre=punk&q=low+tide&x=1&genre=emo')).toBe(
    '#/shows?q=low+tide&genre=punk&genre=emo',
  );
  expect(sceneShowSearchRedirect('#/search/content?kind=event')).toBe('#/shows');
  expect(sceneShowSearchRedirect('#/search?kind=post')).toBe('');
});

test('a way back never runs a script', () => {
  expect(String(pageBackLink('javascript:alert(1)', 'Back to <b>'))).toBe(
    '<a class="kx-back" href="#"><span>&lt;b&gt;</span></a>',
  );
});
