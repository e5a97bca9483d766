/*
 * Follows single live answers through `updateLiveStatus` into the session and onto badges in a
 * real document. The state is created once for all tests, and `signIn` puts a fresh session into
 * it, so counts from an earlier test do not carry over. The markup and the record of heard events
 * start anew before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { fill, html } from '../kit/markup.ts';
import type { Session } from '../records/session-records.ts';
import { createLiveCounts } from './live-counts.ts';
import { createState } from './session-keeper.ts';

const state = createState();
const { updateLiveStatus } = createLiveCounts({ state, syncShell: () => {}, runSteps: () => {} });
const queuesChanged = vi.fn();
document.addEventListener('kx-staff-queues-changed', queuesChanged);

const signIn = (capability: string) => {
  const user = { id: 'ines', permissions: [{ capability, event_id: '*' }] };
  // Crew HQ starts out available, so that a test can see it being taken away.
  state.session = { user, workspace: { available: true, unread: 3 } } as unknown as Session;
};
/** The text of each badge; `undefined` for a hidden one. */
const shown = () =>
  Object.fromEntries(
    [...document.querySelectorAll<HTMLElement>('b')].map((badge) => [badge.id, badge.hidden ? '' : badge.textContent]),
  );

beforeEach(() => {
  fill(
    document.body,
    html`<p class="community-online"><span data-online-count>… online</span></p><a data-work-link href="#/work">Work</a>
      <b id="feed" data-feed-unread></b><b id="work" data-work-unread></b><b id="tasks" data-work-task-unread></b>
      <b id="approvals" data-admin-approval-badge></b><b id="inbox" data-admin-approval-source="inbox"></b>
      <b id="pages" data-page-updates></b>`,
  );
  queuesChanged.mockClear();
});

test('counts reach every badge, whole and never above 99', () => {
  signIn('submissions');
  const answer = {
    online: 4,
    unreadFollowPosts: 2.5,
    pageUpdates: 3,
    workspace: { available: true, unread: 150, taskUnread: 7 },
    pendingApprovals: 12,
    approvalCounts: { inbox: 12 },
  };
  updateLiveStatus(answer);
  // The 2.5 is not a whole number and becomes 0, which hides the feed badge, while 150 unread
  // messages are shown as 99.
  expect(shown()).toEqual({ feed: '', work: '99', tasks: '7', approvals: '12', inbox: '12', pages: '3' });
  expect(document.querySelector('#inbox')?.ariaLabel).toBe('12 pending');
  updateLiveStatus(answer);
  // The second answer holds the same approval counts, so it sends no further event.
  expect(queuesChanged).toHaveBeenCalledTimes(1);
});

test('a poll that fails changes nothing but the online count; one without Crew HQ takes it away', () => {
  signIn('door');
  const online = () => [
    document.querySelector('[data-online-count]')?.textContent,
    document.querySelector<HTMLElement>('.community-online')?.dataset.available,
  ];
  updateLiveStatus({ online: null });
  // `null` is no whole number, so this answer counts as a failed poll and the workspace stays. The
  // next one has a valid count but no `workspace` field, and that ends the access.
  expect([online(), state.session.workspace?.available]).toEqual([['online unavailable', 'false'], true]);
  // Members who do not review anything never see that count.
  updateLiveStatus({ online: 1, pendingApprovals: 5 });
  expect([online(), state.session.workspace?.available]).toEqual([['1 online', 'true'], false]);
  expect(document.querySelector<HTMLElement>('[data-work-link]')?.hidden).toBe(true);
  expect(shown()).toMatchObject({ work: '', approvals: '' });
});
