/*
 * Checks which show and area an address leads to, and what happens on the way between two
 * addresses. The page facts are in a map that starts empty, so the last two imports, made only for
 * their effect, must stay for the first table to pass.
 */
import { expect, test } from 'vitest';
import { takeApart } from '../../community/addresses.ts';
import { showRouteId, workspaceLocation } from './crew-pages.ts';
import { communityOrigin, preservePhaseScroll } from './crew-routes.ts';
import '../../community/crew-rooms.ts';
import '../../community/staff-desk-rooms.ts';

// An id in the path moves a page to the area `shows`; one from the query, as for the flyers,
// leaves the area unchanged.
test.each([
  ['#/production/s1/assets', 's1', 'shows'],
  ['#/work/show/s1/tasks', 's1', 'shows'],
  ['#/work/marketing/show/s1', 's1', 'shows'],
  ['#/work/marketing', '', 'work'],
  ['#/work/flow/terms/s1', 's1', 'shows'],
  ['#/work/flow/decisions', '', 'work'],
  ['#/work/flow/money', '', 'desk'],
  ['#/work/flyers?show=s1', 's1', 'work'],
  ['#/work/flyers', '', 'work'],
  ['#/work', '', 'calendar'],
  ['#/work/staff', '', 'desk'],
  ['#/work/staff/workload', '', 'crew'],
  ['#/work/staff/show-queue', '', 'shows'],
  ['#/work/staff/vendors', '', 'vendors'],
  ['#/work/search', '', 'search'],
  ['#/work/constructor', '', 'none'],
  ['#/assignment/t1', '', 'work'],
  ['#/event/s1', '', 'none'],
  ['#/work/technical/show/s1', 's1', 'shows'],
  ['#/work/technical/show/s1/artist/b1', '', 'work'],
])('%s is about the show "%s", in the area %s', (hash, show, area) => {
  const route = takeApart(hash);
  expect(showRouteId(route, route.query)).toBe(show);
  expect(workspaceLocation(route)).toBe(area);
});

// The bare `#/` and an empty address name no page, so the way back is `#/me`.
test.each([
  ['#/shows?view=calendar', '#/work', '#/shows?view=calendar'],
  ['#/records?kind=event', '#/work', ''],
  ['#/work', '#/production/s1', ''],
  ['#/shows', '#/feed', ''],
  ['#/', '#/work', '#/me'],
  ['', '#/work', '#/me'],
])('from %s to %s the way back is "%s"', (previous, next, origin) =>
  expect(communityOrigin(previous, next)).toBe(origin),
);

// `focus-` rules out keeping the position only in the next address; the previous one here has it
// too.
test.each([
  ['#/production/s1/assets', true],
  ['#/production/s1?review=1', true],
  ['#/production/s1/access', false],
  ['#/production/s2', false],
  ['#/production/s1/assets/focus-lineup', false],
  ['#/work/show/s1', false],
])('from a phase of s1 to %s the reader stays in place: %s', (next, stays) =>
  expect(preservePhaseScroll('#/production/s1/proposal/focus-date', next)).toBe(stays),
);
