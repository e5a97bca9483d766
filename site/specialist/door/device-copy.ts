/** The station's two forms for the encrypted copy: one creates it, the other unlocks it. */
import { passphrasesIn } from '../../door-offline/copy-controls.ts';
import { type DoorPayload, type DoorVault, prepareDoorOffline } from '../../door-offline/queue.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import type { DoorContext, DoorRoster } from '../../records/door-records.ts';

interface Preparing {
  vault: DoorVault;
  door: DoorContext;
  post<Answer>(action: string, body: object): Promise<Answer>;
  /** Whether this show is still open: another one may have been opened while the guest list loaded. */
  isOpen(door: DoorContext): boolean;
}

export const prepareCopy = async (form: HTMLFormElement, { vault, door, post, isOpen }: Preparing): Promise<void> => {
  const [passphrase = '', again] = passphrasesIn(form);
  if (passphrase !== again) throw new Error('Device passphrases do not match.');
  const { actorId, event, contextToken } = door;
  const roster = await post<DoorRoster>('roster', { contextToken, confirmed: true });
  await prepareDoorOffline();
  if (isOpen(door)) await vault.create({ actorId, event, contextToken, roster }, passphrase);
};

export const unlockCopy = (
  form: HTMLFormElement,
  data: FormData,
  vault: DoorVault,
  userId: string,
): Promise<DoorPayload> => vault.unlock(textsOf(data, 'fileId').fileId, passphrasesIn(form)[0] ?? '', userId);
