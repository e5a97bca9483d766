/**
 * A door copy on the device: the roster of one show and the entries made here, encrypted. The station and the companion
 * page may have it open at the same time, so every change is made to the stored copy, under a lock that all tabs share.
 */
import { messageOf } from '../kit/answers.ts';
import { isFinalRefusal, writeQueue } from '../kit/sync/write-queue.ts';
import type { DoorAdmission, DoorEvent, DoorRoster, DoorVerdict } from '../records/door-records.ts';
import { doorCopyHours } from '../specialist/shared/door-rules.ts';
import { keyFrom, newSalt, seal, unseal } from './cipher.ts';
import { currentCopies, type DoorFile, deleteCopy, putCopy } from './copy-store.ts';

export interface DoorPayload {
  actorId: string;
  event: DoorEvent;
  contextToken: string;
  roster: DoorRoster;
}

export interface DoorDeviceEntry {
  state: 'pending' | 'needs_review' | 'synced';
  label: string;
  body: DoorAdmission;
  result?: DoorVerdict;
}

export interface DoorState {
  operations: DoorDeviceEntry[];
}

interface Content extends DoorState {
  payload: DoorPayload;
}

interface OpenCopy {
  id: string;
  key: CryptoKey;
  content: Content;
}

const keptFor = doorCopyHours * 3_600_000;
const gone = 'This device copy has expired or was deleted.';

export const entryFor = ({ operations }: DoorState, { operationId }: Pick<DoorAdmission, 'operationId'>) =>
  operations.find(({ body }) => body.operationId === operationId);

export const isRecorded = ({ status }: DoorVerdict): boolean => ['admitted', 'already_admitted'].includes(status);

/** Applies the server's answer to an entry. A recorded entry stays recorded. */
export const settle =
  (body: DoorAdmission, result: DoorVerdict) =>
  (state: DoorState): void => {
    const entry = entryFor(state, body);
    if (!entry || entry.state === 'synced') return;
    entry.state = isRecorded(result) ? 'synced' : 'needs_review';
    entry.result = result;
  };

export const refusalOf = (failure: unknown): DoorVerdict => ({ status: 'needs_review', message: messageOf(failure) });

export const createDoorVault = () => {
  let open: OpenCopy | undefined;
  /** Counts how often copies were locked. A copy that was still being opened at that moment stays locked. */
  let lockings = 0;

  const lock = (): void => {
    open = undefined;
    lockings++;
  };

  const held = () => {
    if (!open) throw new Error('Unlock the device copy first.');
    return open;
  };

  const hold = (since: number, copy: OpenCopy): void => {
    if (since !== lockings) throw new Error('The device copy was locked in the meantime. Unlock it to continue.');
    open = copy;
  };

  /** Without a `change`, this only reads what another tab has stored. */
  const update = async (change?: (state: DoorState) => void, copy = held()): Promise<void> => {
    await navigator.locks.request(`kx-door:${copy.id}`, async () => {
      const stored = (await currentCopies()).find(({ id }) => id === copy.id);
      if (!stored && open === copy) lock();
      if (!stored) throw new Error(gone);
      const content = await unseal<Content>(stored, copy.key);
      change?.(content);
      const pending = content.operations.filter(({ state }) => state === 'pending').length;
      if (change) await putCopy(await seal({ ...stored, pending }, copy.key, content));
      copy.content = content;
    });
  };

  const replay = async (copy: OpenCopy, send: (body: DoorAdmission) => Promise<DoorVerdict>): Promise<void> => {
    await update(undefined, copy);
    const isPending = (body: DoorAdmission) => entryFor(copy.content, body)?.state === 'pending';
    const queue = writeQueue<DoorAdmission>({
      keyOf: ({ operationId }) => operationId,
      limit: Infinity,
      full: '',
      refused: 'marked',
    });
    for (const { body } of copy.content.operations) if (isPending(body)) queue.add(body);
    let trouble = '';
    await queue.flush({
      goesOn: () => open === copy,
      async send(body) {
        if (!isPending(body)) return;
        const result = await send(body).catch((failure) =>
          isFinalRefusal(failure) ? refusalOf(failure) : Promise.reject(failure),
        );
        await update(settle(body, result), copy);
      },
      waits(message) {
        trouble = message;
      },
    });
    if (trouble) throw new Error(`${trouble} Unsent entries stay pending on this device.`);
  };

  return {
    get opened(): boolean {
      return open !== undefined;
    },
    lock,
    update: async (change?: (state: DoorState) => void) => update(change),
    state: (): DoorState => ({ operations: held().content.operations }),

    /**
     * The newest copy first. The companion page does not know who is signed in, so it gets the copies of everybody on
     * this device.
     */
    files: async (userId?: string): Promise<DoorFile[]> =>
      (await currentCopies())
        .filter(({ actorId }) => userId === undefined || actorId === userId)
        .map(({ id, actorId, updatedAt, expiresAt, pending = 0 }) => ({ id, actorId, updatedAt, expiresAt, pending }))
        .sort((one, other) => other.updatedAt.localeCompare(one.updatedAt)),

    async create(payload: DoorPayload, passphrase: string): Promise<void> {
      if (passphrase.length < 12) throw new Error('Use a device passphrase of at least 12 characters.');
      const since = lockings;
      const id = crypto.randomUUID();
      const salt = newSalt();
      const expiresAt = new Date(Date.parse(payload.event.closeAt) + keptFor).toISOString();
      const key = await keyFrom(passphrase, salt);
      const content = { payload, operations: [] };
      await putCopy(await seal({ id, actorId: payload.actorId, expiresAt, salt }, key, content));
      hold(since, { id, key, content });
    },

    async unlock(fileId: string, passphrase: string, userId: string): Promise<DoorPayload> {
      const since = lockings;
      const stored = (await currentCopies()).find(({ id, actorId }) => id === fileId && actorId === userId);
      if (!stored) throw new Error(gone);
      const key = await keyFrom(passphrase, stored.salt);
      const content = await unseal<Content>(stored, key).catch(() => {
        throw new Error('This passphrase does not open the device copy.');
      });
      hold(since, { id: fileId, key, content });
      return content.payload;
    },

    /** There is one entry for each operation: pressing again replaces it. */
    add: (body: DoorAdmission, label: string): Promise<void> =>
      update((state) => {
        const earlier = entryFor(state, body);
        if (earlier?.state === 'synced') return;
        const at = earlier ? state.operations.indexOf(earlier) : state.operations.length;
        state.operations[at] = { state: 'pending', label, body };
      }),

    /**
     * Sends the entries in the order in which they were made, and from only one tab at a time. A refused entry is
     * marked and never sent again. When there is no answer, the others wait.
     */
    async sync(send: (body: DoorAdmission) => Promise<DoorVerdict>): Promise<void> {
      const copy = held();
      await navigator.locks.request(`kx-door-sync:${copy.id}`, () => replay(copy, send));
    },

    async remove(): Promise<void> {
      const { id } = held();
      await navigator.locks.request(`kx-door:${id}`, () => deleteCopy(id));
      lock();
    },
  };
};

export type DoorVault = ReturnType<typeof createDoorVault>;

/** Stores the companion page on the device, so that it opens without a connection. */
export const prepareDoorOffline = async (): Promise<void> => {
  if (!isSecureContext || !navigator.serviceWorker)
    throw new Error('This browser cannot keep an encrypted copy. Open the site over https, outside private browsing.');
  // The development server has no built files that could be stored.
  if (import.meta.env.DEV) return;
  // Leads people to the companion page when they reload the station without a connection. It can also be opened without
  // this.
  await navigator.serviceWorker.register('/community/door-detour.js').catch(() => {});
  const { installing } = await navigator.serviceWorker.register('/door-offline/keeper.js');
  if (!installing) return;
  await new Promise<void>((resolve, reject) =>
    installing.addEventListener('statechange', () => {
      if (installing.state === 'activated') resolve();
      if (installing.state === 'redundant')
        reject(new Error('The offline companion could not be saved. Check the connection and try again.'));
    }),
  );
};
