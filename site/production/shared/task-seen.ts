import { path } from '../../kit/answers.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { WorkspaceAnswer } from '../../records/session-records.ts';

/** The member has opened a task of theirs: it is new no more, and the badges follow. A failure leaves them as they are. */
export const taskSeen = async (
  shell: Pick<ScreenHelpers, 'api' | 'userId' | 'updateLiveStatus'>,
  id: string,
): Promise<void> => {
  const actor = shell.userId();
  const answer = await shell.api<WorkspaceAnswer>(path`/workspace/tasks/${id}/seen`, 'POST', {}).catch(() => {});
  if (answer && shell.userId() === actor) shell.updateLiveStatus({ workspace: answer.workspace });
};
