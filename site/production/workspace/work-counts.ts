/** The board's answer knows the member's counts better than the session does. */
import type { ScreenHelpers } from '../../kit/room.ts';
import type { WorkspaceView } from '../../records/work-page-records.ts';

export const takeCounts = (view: WorkspaceView, { state, updateLiveStatus }: ScreenHelpers): void => {
  const held = state.session.workspace;
  const available = Boolean(held?.available || view.global || view.tasks.length || view.projects.length);
  updateLiveStatus({ workspace: { ...held, available, unread: view.unreadTotal, taskUnread: view.taskUnread } });
};
