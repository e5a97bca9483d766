import { path } from '../../kit/answers.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { WorkspaceAnswer } from '../../records/session-records.ts';

/**
 * A task is new to its assignee until they have seen it, so every page that shows it to them calls this. The badges
 * follow; a failure leaves them as they are.
 */
export const taskSeen = async (
  shell: Pick<ScreenHelpers, 'api' | 'userId' | 'updateLiveStatus'>,
  id: string,
): Promise<void> => {
  const actor = shell.userId();
  const answer = await shell.api<WorkspaceAnswer>(path`/workspace/tasks/${id}/seen`, 'POST', {}).catch(() => {});
  if (answer && shell.userId() === actor) shell.updateLiveStatus({ workspace: answer.workspace });
};
