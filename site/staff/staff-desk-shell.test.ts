/*
 * Checks which sections a set of permissions opens and how the frame shows them. The section tests
 * call staffSections directly. The frame tests go through one helper, which hands a resolved or
 * rejected overview to frameStaffPage and builds the markup into elements that can be queried.
 * Expectations then read links, options and data attributes from that result.
 */
import { expect, test } from 'vitest';
import { apiError } from '../kit/answers.ts';
import { built, html } from '../kit/markup.ts';
import type { Permission, Session } from '../records/session-records.ts';
import type { AdminOverview } from '../records/staff-records.ts';
import { frameStaffPage, updateSectionSelect } from './staff-desk-shell.ts';
import { staffSections } from './staff-sections.ts';

/**
 * The scope defaults to '*', so a test names a show only where the limit to one show matters.
 */
const grant = (capability: string, event_id = '*'): Permission => ({ capability, event_id });

// Content and admin rights for the single show s1 open nothing beyond the overview, while checkin
// for s1 does open the door.
test.each<[string, Permission[], string[]]>([
  ['nothing', [], ['overview']],
  ['the door of one show', [grant('checkin', 's1')], ['overview', 'door']],
  ['other rights for one show', [grant('content', 's1'), grant('admin', 's1')], ['overview']],
  ['moderation', [grant('moderation')], ['overview', 'members', 'moderation']],
])('%s opens its own sections', (_, permissions, ids) => {
  expect(staffSections(permissions).map(({ id }) => id)).toEqual(ids);
});

test('an administrator opens everything', () => {
  // The number of entries in the section list, so adding or removing a section changes it.
  expect(staffSections([grant('admin')])).toHaveLength(16);
});

/**
 * The stub shell holds just what the frame reads. Its session counts feed the side bar badges,
 * whereas the overview's counts feed the select.
 */
const frame = async (overview: AdminOverview | Error, name: string) => {
  const shell = {
    updateLiveStatus() {},
    state: {
      session: { user: { permissions: [grant('admin')] }, approvalCounts: { inbox: 150 } } as unknown as Session,
    },
  } as unknown as Parameters<typeof frameStaffPage>[0];
  const asked = overview instanceof Error ? Promise.reject(overview) : Promise.resolve(overview);
  return built(await frameStaffPage(shell, asked, name, html`<p id="page"></p>`));
};
const texts = (root: ParentNode, hook: string) =>
  [...root.querySelectorAll(hook)].map(({ textContent }) => textContent);

test('the frame leads to the sections that are granted, with what waits in them', async () => {
  const overview = { permissions: [grant('profile_approval'), grant('submissions')], approvalCounts: { inbox: 150 } };
  const page = await frame(overview, 'inbox');
  // Text content runs label and badge together: a count of 150 shows as 99, and a queue without a
  // count shows 0. The select below leaves out the zero.
  expect(texts(page, '.staff-side a')).toEqual(['Overview', 'Profile approvals0', 'Inbox99']);
  expect(texts(page, 'option')).toEqual(['Overview', 'Profile approvals', 'Inbox (99)']);
  expect(page.querySelector('select')?.value).toBe('#/admin/inbox');
  expect(page.querySelector('.staff-trail')?.textContent).toBe('Admin Desk / Reviews');
  expect(page.querySelector('[data-staff-content] #page')).toBeTruthy();
  // The new counts have no inbox entry, so that option loses its number.
  updateSectionSelect(page, { profiles: 2 });
  expect(texts(page, 'option')).toEqual(['Overview', 'Profile approvals (2)', 'Inbox']);
});

test('one section alone needs no way to others', async () => {
  // Landing on the door drops the overview from the destinations, which leaves one.
  const overview = { permissions: [grant('checkin', 's1')], staffScope: { landing: '#/admin/door' } };
  const page = await frame(overview, 'door');
  expect(page.querySelector('nav, select')).toBeNull();
  expect(page.querySelector('[data-staff-single-route="#/admin/door"] #page')).toBeTruthy();
});

test('a page stands alone for whoever may not open its section', async () => {
  const alone = await frame({ permissions: [grant('content')] }, 'inbox');
  expect(alone.firstElementChild?.id).toBe('page');
  // A 403 counts as having no access and still shows the page; a 503 must reach the caller.
  const refused = await frame(apiError('Not yours.', 403), 'inbox');
  expect(refused.firstElementChild?.id).toBe('page');
  await expect(frame(apiError('Away.', 503), 'inbox')).rejects.toThrow('Away.');
});
