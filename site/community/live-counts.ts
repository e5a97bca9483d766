/** Writes live counts into the session and onto every badge. They come from polls and from the answers to writes. */

import type { State } from '../kit/room.ts';
import { canReview } from '../kit/session.ts';
import { badgeCount, showCount, showCounts } from '../kit/widgets/badges.ts';
import type { Session, WorkspaceSummary } from '../records/session-records.ts';
import { shellAccess } from './account-menu.ts';
import type { PresenceResult } from './live-status.ts';

interface LiveCountsOptions {
  state: State;
  /** Draws the account menu again. */
  syncShell(): void;
  /** Lets the rooms update their own marks and counts. */
  runSteps(result: PresenceResult): void;
}

/**
 * Fields of an answer arrive as `unknown`. Only integers from 0 upwards pass; 2.5, -1, "3" and
 * `null` all give `undefined`. The caller decides what that means: `showOnline` treats it as
 * unavailable, the other counts fall back to 0.
 */
const whole = (value: unknown): number | undefined =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 ? value : undefined;

const showOnline = (online: number | undefined): void => {
  const counter = document.querySelector<HTMLElement>('[data-online-count]');
  if (!counter) return;
  const text = online === undefined ? 'online unavailable' : `${online} online`;
  // Setting the same text again would still replace the text node, so an unchanged count leaves
  // the document alone.
  if (counter.textContent !== text) counter.textContent = text;
  counter.closest<HTMLElement>('.community-online')?.setAttribute('data-available', String(online !== undefined));
};

const showWorkCounts = (session: Session): void => {
  const { workspace } = session;
  // An open menu is not drawn again, so its links and counts are updated here.
  for (const link of document.querySelectorAll<HTMLElement>('[data-work-link]'))
    link.hidden = !shellAccess(session).work;
  showCounts('[data-work-unread]', workspace?.unread);
  showCounts('[data-work-task-unread]', workspace?.taskUnread);
};

export const createLiveCounts = ({ state, syncShell, runSteps }: LiveCountsOptions) => {
  const updateFeedBadge = (value: unknown): void => {
    // Without a user the count is 0, whatever the answer says.
    const count = state.session.user ? (whole(value) ?? 0) : 0;
    state.session.unreadFollowPosts = count;
    showCounts('[data-feed-unread]', count);
    document
      .querySelector('#community-nav a[href="#/feed"]')
      ?.setAttribute('aria-description', count ? `${count} new posts from accounts u follow` : 'Feed');
  };

  const updateApprovals = (result: PresenceResult): void => {
    if (result.approvalCounts) {
      // The old counts are turned into text before they are overwritten, because two separately
      // parsed answers are never the same object. The first counts differ from `undefined`, so
      // they send the event too. The session already holds the new counts when listeners hear it.
      const before = JSON.stringify(state.session.approvalCounts);
      state.session.approvalCounts = result.approvalCounts as Record<string, number>;
      if (JSON.stringify(result.approvalCounts) !== before)
        document.dispatchEvent(new CustomEvent('kx-staff-queues-changed'));
    }
    // This also runs when the answer brings no `approvalCounts`; the badges then show those that
    // the session still has.
    for (const badge of document.querySelectorAll<HTMLElement>('[data-admin-approval-source]')) {
      const count = badgeCount(state.session.approvalCounts?.[badge.dataset.adminApprovalSource ?? '']);
      showCount(badge, count);
      if (badge.ariaLabel !== `${count} pending`) badge.ariaLabel = `${count} pending`;
    }
    state.session.pendingApprovals = canReview(state.session) ? (whole(result.pendingApprovals) ?? 0) : 0;
    showCounts('[data-admin-approval-badge]', state.session.pendingApprovals);
  };

  // A field that is present but unusable resets its count to 0, while a missing one mostly leaves
  // the session as it was, hence the tests with `in`. `syncShell` and `runSteps` come last, as
  // they have to find the session already updated.
  const updateLiveStatus = (result: PresenceResult): void => {
    if (result.notificationCounts) state.session.notificationCounts = result.notificationCounts as { unread: number };
    if ('pageUpdates' in result) {
      state.session.pageUpdates = whole(result.pageUpdates) ?? 0;
      showCounts('[data-page-updates]', state.session.pageUpdates);
    }
    if ('online' in result) showOnline(whole(result.online));
    // A visitor's answer need not mention this count. The badge is cleared all the same, so no
    // number of a former member stays behind.
    if ('unreadFollowPosts' in result || !state.session.user) updateFeedBadge(result.unreadFollowPosts);
    // If a complete answer does not mention Crew HQ, the member has lost access to it.
    if ('workspace' in result || (whole(result.online) !== undefined && state.session.workspace?.available)) {
      state.session.workspace = (result.workspace as WorkspaceSummary | undefined) ?? { available: false, unread: 0 };
      showWorkCounts(state.session);
    }
    if ('pendingApprovals' in result) updateApprovals(result);
    syncShell();
    runSteps(result);
  };

  return { updateLiveStatus, updateFeedBadge };
};
