/*
 * Tests which parts of the frame are drawn for which session and address. `state` is shared by all
 * tests, while the two containers and the frame are made anew before each one, so every test sets
 * its own session first. `signedIn` and `syncCommunityShell` draw only the account area; the
 * section tabs appear only after `header`. The address is set through `history`, which fires no
 * event here, so a test has to call the frame itself to see a change.
 */
import { beforeEach, expect, test } from 'vitest';
import { fill, html } from '../kit/markup.ts';
import type { Permission, Session, WorkspaceSummary } from '../records/session-records.ts';
import { createPageFrame } from './page-frame.ts';
import { createState } from './session-keeper.ts';

const state = createState();
let frame: ReturnType<typeof createPageFrame>;

const find = (selector: string) => document.querySelector(selector) as HTMLElement;
/**
 * Replaces the whole session, so nothing of an earlier sign-in is left over. `more` is spread last
 * and can therefore override the defaults.
 */
const signedIn = (unread = 0, more: Partial<Session> = {}, capability?: string) => {
  const permissions: Permission[] = capability ? [{ capability, event_id: 'one-show' }] : [];
  state.session = {
    user: { id: 'ines', permissions },
    profile: { username: 'ines.k' },
    notificationCounts: { unread },
    ...more,
  } as unknown as Session;
  frame.syncCommunityShell();
};

beforeEach(() => {
  history.replaceState(null, '', '#/shows');
  fill(document.body, html`<div id="account-nav"></div><nav id="community-nav"></nav>`);
  frame = createPageFrame({ state, currentTab: () => undefined, communityReturn: () => '#/me', feedBadge: () => {} });
});

test('a menu in use is left alone, and a new count takes nobody’s focus', () => {
  signedIn(1);
  const menu = find('.navigation-member') as HTMLDetailsElement;
  menu.open = true;
  // The menu is open and the member is the same, so the changed markup is not drawn and the very
  // same element stays. Closing the menu draws nothing either; the new count waits for the next
  // sync.
  signedIn(150);
  expect(find('.navigation-member')).toBe(menu);
  menu.open = false;
  menu.querySelector('summary')?.focus();
  frame.syncCommunityShell();
  expect(find('[data-notification-count]').textContent).toBe('99');
  expect(document.activeElement).toBe(find('.navigation-member summary'));
});

test.each<[capability: string | undefined, workspace: Partial<WorkspaceSummary>, places: string[]]>([
  [undefined, {}, []],
  [undefined, { canStart: true }, ['#/me', '#/work/home']],
  ['checkin', {}, ['#/me', '#/admin']],
  ['admin', { available: true, home: '#/work/today' }, ['#/me', '#/admin', '#/work/today']],
])('%s with %o may switch to %j', (capability, workspace, places) => {
  // A workspace that can only be started leads to `#/work/home`, an available one to its own
  // `home`. With neither a workspace nor a capability, there are no links at all.
  signedIn(0, { workspace: workspace as WorkspaceSummary }, capability);
  const links = [...document.querySelectorAll('.navigation-workspace a')];
  expect(links.map((link) => link.getAttribute('href'))).toEqual(places);
});

test('visitors find the way in where the page does not offer it', () => {
  state.session = {};
  frame.syncCommunityShell();
  expect(find('#account-nav').textContent).toBe('');
  history.replaceState(null, '', '#/event/tide');
  frame.syncCommunityShell();
  expect(find('#account-nav').textContent).toBe('Sign inJoin K.X');
});

test.each([
  ['#/nowhere', 'Scene'],
  ['#/cases', 'Scene'],
  ['#/work/home', 'My page'],
  ['#/profile/ines.k', 'My page'],
  ['#/post/p1', 'Scene'],
])('%s belongs to %s', (hash, tab) => {
  // `currentTab` gives nothing in these tests, so the address alone decides. The post shows that a
  // `fallbackTab` of Updates does not highlight that tab: its row has no `tab`, so it falls to
  // Scene.
  history.replaceState(null, '', hash);
  signedIn();
  frame.header();
  expect(find('#community-nav [aria-current]').textContent).toBe(tab);
});
