import { path } from '../../kit/answers.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { WorkspaceAnswer } from '../../records/session-records.ts';

/**
 * Marks a task as seen by its assignee; call it from every page that shows them the task. Updates the badges, unless
 * the call fails.
 */
export const taskSeen = async (
  shell: Pick<ScreenHelpers, 'api' | 'userId' | 'updateLiveStatus'>,
  id: string,
): Promise<void> => {
  const actor = shell.userId();
  const answer = await shell.api<WorkspaceAnswer>(path`/workspace/tasks/${id}/seen`, 'POST', {}).catch(() => {});
  if (answer && shell.userId() === actor) shell.updateLiveStatus({ workspace: answer.workspace });
};
