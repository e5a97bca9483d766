/** Sends one admission. With a device copy open it is written there first, so that a lost connection loses nobody. */
import { type DoorVault, refusalOf, settle } from '../../door-offline/queue.ts';
import { isUnanswered } from '../../kit/answers.ts';
import { isFinalRefusal } from '../../kit/sync/write-queue.ts';
import type { DoorAdmission, DoorVerdict } from '../../records/door-records.ts';

const provisional: DoorVerdict = {
  status: 'needs_review',
  message:
    'Connection lost. Entry is saved encrypted and provisional. Sync once connected; do not admit again from this message.',
};

export const sendAdmission = async (
  vault: DoorVault,
  body: DoorAdmission,
  label: string,
  send: (body: DoorAdmission) => Promise<DoorVerdict>,
): Promise<DoorVerdict> => {
  if (!vault.opened) return send(body);
  await vault.add(body, label);
  // Where the copy was locked meanwhile the entry stays pending, and its replay is answered the same.
  const mark = (result: DoorVerdict) => vault.update(settle(body, result)).catch(() => {});
  try {
    const answer = await send(body);
    await mark(answer);
    return answer;
  } catch (failure) {
    if (isUnanswered(failure)) return { ...provisional, label };
    // Whoever was turned away is not let in by a later sync.
    if (isFinalRefusal(failure)) await mark(refusalOf(failure));
    throw failure;
  }
};
