/**
 * Encrypts a door copy with AES-GCM. The key is derived from the device passphrase with PBKDF2, and cannot be read out
 * of the browser.
 */
import type { DoorFile, StoredCopy } from './copy-store.ts';

const bytesOf = (text: string) => new TextEncoder().encode(text);

export const newSalt = () => crypto.getRandomValues(new Uint8Array(16));

export const keyFrom = async (passphrase: string, salt: StoredCopy['salt']): Promise<CryptoKey> =>
  crypto.subtle.deriveKey(
    { name: 'PBKDF2', hash: 'SHA-256', iterations: 600_000, salt },
    await crypto.subtle.importKey('raw', bytesOf(passphrase.normalize()), 'PBKDF2', false, ['deriveKey']),
    { name: 'AES-GCM', length: 256 },
    false,
    ['encrypt', 'decrypt'],
  );

/** A copy cannot be decrypted after its owner or its end was changed. */
const cipherFor = ({ id, actorId, expiresAt }: DoorFile, iv: StoredCopy['iv']) => ({
  name: 'AES-GCM',
  iv,
  additionalData: bytesOf(JSON.stringify([id, actorId, expiresAt])),
});

export const seal = async (
  file: Omit<StoredCopy, 'updatedAt' | 'iv' | 'sealed'>,
  key: CryptoKey,
  content: unknown,
): Promise<StoredCopy> => {
  const copy = { ...file, updatedAt: new Date().toISOString(), iv: crypto.getRandomValues(new Uint8Array(12)) };
  return {
    ...copy,
    sealed: await crypto.subtle.encrypt(cipherFor(copy, copy.iv), key, bytesOf(JSON.stringify(content))),
  };
};

export const unseal = async <Content>(copy: StoredCopy, key: CryptoKey): Promise<Content> =>
  JSON.parse(new TextDecoder().decode(await crypto.subtle.decrypt(cipherFor(copy, copy.iv), key, copy.sealed)));
