/*
 * Builds the navigation of the crew area into elements and compares the texts and addresses of its
 * links. The first two tests vary what is granted, by work areas and by rights on a show, and
 * expect exactly the links or groups that follow. The last two check that the tab or tool of the
 * present address is marked. The helpers at the top turn markup into plain texts for these
 * comparisons.
 */
import { expect, test } from 'vitest';
import { takeApart } from '../../community/addresses.ts';
import { built, type Markup } from '../../kit/markup.ts';
import {
  type CrewPlace,
  type DeskShow,
  localNavigation,
  relatedShowTools,
  showToolGroups,
  workspaceToolGroups,
} from './crew-links.ts';
import '../../community/crew-rooms.ts';
import '../../community/staff-desk-rooms.ts';

const linksOf = (markup: Markup, within = 'a'): string[] =>
  [...built(markup).querySelectorAll(within)].map((link) => link.textContent?.trim() ?? '');
/**
 * Joins all marked links, so a second mark would fail the comparison too.
 */
const current = (markup: Markup) => linksOf(markup, '[aria-current]').join();

test('the work tools follow the areas that the server opens', () => {
  const offered = (desk: CrewPlace['desk']) =>
    linksOf(workspaceToolGroups({ ...takeApart('#/work/booking'), ...(desk && { desk }) })).join();
  const always = ['Shifts', 'Updates 99', 'Availability', 'Qualifications', 'My participation'].join();
  // The 150 unread appear as 'Updates 99' in the expected list, so the count is capped.
  const counts = { available: true, unread: 150 };
  expect(offered(counts)).toBe(
    `${always},My shows,Booking,Today,Promotion,Closeout,Pay & finance,Decisions,Saved views,Show work,Rehearsal,Photography,K.X TV,Vending`,
  );
  // An empty `workAreas` is not the same as none: without it the full list is offered, and with
  // `{}` only three tools beyond the constant ones.
  expect(offered({ ...counts, workAreas: {} })).toBe(`${always},Closeout,Pay & finance,Vending`);
  expect(offered({ ...counts, workAreas: { marketing: true, leadDesk: true } })).toBe(
    `${always},Lead Desk,Promotion,Closeout,Pay & finance,Vending`,
  );
});

/**
 * The slash in the id shows whether addresses encode it: `s/1` has to become `s%2F1`.
 */
const show: DeskShow = { id: 's/1', listing: 'e1' };
const managed: DeskShow = { ...show, rights: { manage: true } };
const accounted: DeskShow = { ...show, rights: { manage: true, financial: true } };

test('a show has only the tabs and tools that its rights open', () => {
  const place = takeApart('#/work/show/s%2F1');
  expect(linksOf(localNavigation(place, show), '.production-subnav > a, [data-work-more-links] a')).toEqual([
    'Overview',
    'Tasks',
    'Show tools',
    'Show team',
  ]);
  expect(showToolGroups(show).flatMap(({ tools }) => tools.map(({ route }) => route))).toEqual([
    '#/work/show/s%2F1/assets',
    '#/event/e1',
  ]);
  const managing = showToolGroups(managed).map(({ title }) => title);
  expect(managing).toEqual([
    'Booking',
    'Artwork & promotion',
    'Crew & logistics',
    'Show readiness',
    'Show Day tools',
    'Files & settings',
  ]);
  const accounting = showToolGroups(accounted).map(({ title }) => title);
  // `toSpliced(-1, 0, …)` inserts before the last title, so the finances are expected between
  // 'Show Day tools' and 'Files & settings'.
  expect(accounting).toEqual(managing.toSpliced(-1, 0, 'Finances & closeout'));
});

test('the present tab is marked where it stands, also inside the menu', () => {
  const place = takeApart('#/work/marketing/show/s%2F1');
  const tabs = localNavigation(place, managed);
  expect(current(tabs)).toBe('Promotion');
  expect(built(tabs).querySelector('[data-current-section] [aria-current]')).not.toBeNull();
  const tools = relatedShowTools(managed, takeApart('#/operations/s%2F1'));
  expect(linksOf(tools, '[open] [aria-current]')).toEqual(['Lineup & venue offers']);
});

test.each([
  ['#/work/staff', 'Tools overview'],
  ['#/work/rules', ''],
  ['#/work/staff/workload', 'Workload'],
  ['#/work/staff/show-queue', 'Show queue'],
])('%s marks the tab "%s"', (hash, tab) => {
  const tabs = localNavigation({ ...takeApart(hash), permissions: [{ capability: 'operations_lead', event_id: '*' }] });
  // Supports the case that expects no marked tab, which would also pass if no links were drawn at
  // all.
  expect(linksOf(tabs).length).toBeGreaterThan(3);
  expect(current(tabs)).toBe(tab);
});
