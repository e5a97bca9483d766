/**
 * Stores the door copies on the device. Outside its encrypted part, a copy only says whose it is, when it ends, and how
 * many entries are unsent.
 */

export interface DoorFile {
  id: string;
  actorId: string;
  updatedAt: string;
  expiresAt: string;
  /** How many entries the server does not have yet. This is visible even while the copy is locked. */
  pending?: number;
}

export interface StoredCopy extends DoorFile {
  salt: Uint8Array<ArrayBuffer>;
  iv: Uint8Array<ArrayBuffer>;
  sealed: ArrayBuffer;
}

const database = 'kx-door';
const table = 'copies';

const connect = (): Promise<IDBDatabase> =>
  new Promise((resolve, reject) => {
    const opening = indexedDB.open(database);
    opening.onupgradeneeded = () => opening.result.createObjectStore(table, { keyPath: 'id' });
    opening.onsuccess = () => resolve(opening.result);
    opening.onerror = () => reject(opening.error);
  });

/** Waits until a write is really on the disk, as the phone may switch off right after it. */
const ask = async <Result>(
  mode: IDBTransactionMode,
  of: (store: IDBObjectStore) => IDBRequest<Result>,
): Promise<Result> => {
  const connection = await connect();
  return new Promise<Result>((resolve, reject) => {
    const transaction = connection.transaction(table, mode, { durability: 'strict' });
    const request = of(transaction.objectStore(table));
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(transaction.error ?? new Error('This device could not keep the copy.'));
  }).finally(() => connection.close());
};

export const putCopy = (copy: StoredCopy) => ask('readwrite', (store) => store.put(copy));

export const deleteCopy = (id: string) => ask('readwrite', (store) => store.delete(id));

/** A browser that keeps no site data refuses with words such as "The operation is insecure." */
const databases = async (): Promise<IDBDatabaseInfo[]> => {
  try {
    return await indexedDB.databases();
  } catch {
    throw new Error('The door needs to keep entries on this device. Allow this site to save data in your browser.');
  }
};

/** The only way to read copies, so that an expired one is always deleted and never returned. */
export const currentCopies = async (): Promise<StoredCopy[]> => {
  if (!(await databases()).some(({ name }) => name === database)) return [];
  const all = await ask<StoredCopy[]>('readonly', (store) => store.getAll());
  const expired = all.filter(({ expiresAt }) => Date.parse(expiresAt) <= Date.now());
  await Promise.all(expired.map(({ id }) => deleteCopy(id)));
  return all.filter((copy) => !expired.includes(copy));
};
