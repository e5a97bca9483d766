/**
 * Sends one admission. With a device copy open it is written there first, and without one it waits in the tab, so that
 * a lost connection loses nobody.
 */
import { type DoorVault, refusalOf, settle } from '../../door-offline/queue.ts';
import { isUnanswered } from '../../kit/answers.ts';
import { isFinalRefusal } from '../../kit/sync/write-queue.ts';
import type { DoorAdmission, DoorVerdict } from '../../records/door-records.ts';

/** An entry that is kept on this page has no word of the server yet. */
export type EntryAnswer = Omit<DoorVerdict, 'status'> & {
  status: DoorVerdict['status'] | 'pending';
  /** It waits in the device copy, and whoever made it may go on. */
  isCopied?: true;
};

const provisional: EntryAnswer = {
  status: 'needs_review',
  isCopied: true,
  message:
    'Connection lost. Entry is saved encrypted and provisional. Sync once connected; do not admit again from this message.',
};

const kept: EntryAnswer = {
  status: 'pending',
  message: 'They can come in. There is no connection: this entry is sent by itself later. Do not record it again.',
};

interface Keepers {
  vault: DoorVault;
  /** Where there is no open copy. */
  waiting: { add(body: DoorAdmission, label: string): void };
}

export const sendAdmission = async (
  { vault, waiting }: Keepers,
  body: DoorAdmission,
  label: string,
  send: (body: DoorAdmission) => Promise<DoorVerdict>,
): Promise<EntryAnswer> => {
  if (!vault.opened)
    return send(body).catch((failure) => {
      if (!isUnanswered(failure)) throw failure;
      waiting.add(body, label);
      return { ...kept, label };
    });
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
