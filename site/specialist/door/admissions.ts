/**
 * Sends one admission. If a device copy is open, the admission is stored there first, so that a lost connection loses
 * nothing.
 */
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
  // If the copy was locked in the meantime, the entry stays pending. Sending it again gets the same answer.
  const mark = (result: DoorVerdict) => vault.update(settle(body, result)).catch(() => {});
  try {
    const answer = await send(body);
    await mark(answer);
    return answer;
  } catch (failure) {
    if (isUnanswered(failure)) return { ...provisional, label };
    // Store the refusal, so that a later sync does not admit this person.
    if (isFinalRefusal(failure)) await mark(refusalOf(failure));
    throw failure;
  }
};
