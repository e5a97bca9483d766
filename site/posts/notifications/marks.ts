/** Marks notifications as read, unread or dismissed, and updates all badges. */
import type { ScreenHelpers } from '../../kit/room.ts';
import { showCounts } from '../../kit/widgets/badges.ts';
import type { NotificationAction, NotificationCounts } from '../../records/notification-records.ts';

export const actionLabels: Record<NotificationAction, string> = {
  read: 'Mark read',
  unread: 'Mark unread',
  dismiss: 'Dismiss',
  restore: 'Restore to inbox',
};

export const applyCounts = (
  { state, updateLiveStatus }: ScreenHelpers,
  counts: Pick<NotificationCounts, 'unread'> | NotificationCounts,
): void => {
  const { workspace, notificationCounts } = state.session;
  updateLiveStatus({
    notificationCounts: { ...notificationCounts, ...counts },
    ...(workspace && 'work' in counts && { workspace: { ...workspace, unread: counts.work } }),
  });
  // The header is not redrawn while its menu is open, so update its count directly.
  showCounts('[data-notification-count]', counts.unread);
};

export const mark = async (shell: ScreenHelpers, ids: unknown[], action: unknown): Promise<void> => {
  const member = shell.userId();
  const { unread, work, community } = await shell.api<NotificationCounts>('/notifications/actions', 'POST', {
    ids,
    action,
  });
  if (member === shell.userId()) applyCounts(shell, { unread, work, community });
};
