/** Updates the session's counts from the board's answer, which is newer. */
import type { ScreenHelpers } from '../../kit/room.ts';
import type { WorkspaceView } from '../../records/work-page-records.ts';

export const takeCounts = (view: WorkspaceView, { state, updateLiveStatus }: ScreenHelpers): void => {
  const held = state.session.workspace;
  const available = Boolean(held?.available || view.global || view.tasks.length || view.projects.length);
  updateLiveStatus({ workspace: { ...held, available, unread: view.unreadTotal, taskUnread: view.taskUnread } });
};
