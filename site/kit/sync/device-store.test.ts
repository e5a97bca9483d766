/*
 * Runs the store against the browser's own localStorage, with a mocked clock for expiry and a
 * throwing `setItem` for a full device.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { deviceStore } from './device-store.ts';

afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

test('a value is its member’s own, and lasts as long as it is kept', () => {
  const drafts = deviceStore<string[]>('kx-drafts', { keptFor: 1000 });
  drafts.set('juno', ['hello']);
  // This text is not JSON, so parsing throws and `get` answers undefined.
  localStorage.setItem('kx-drafts:theo', '{broken');
  expect(['juno', 'theo', ''].map((member) => drafts.get(member))).toEqual([['hello'], undefined, undefined]);
  // One millisecond past the 1000 allowed; `get` itself then deletes the key.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 1001);
  expect([drafts.get('juno'), localStorage.getItem('kx-drafts:juno')]).toEqual([undefined, null]);
});

test('on a full device the newest value lasts for the visit, and clearing takes only the store’s own', () => {
  const notes = deviceStore('kx-note');
  notes.set('juno', 'old');
  // Shares the prefix `kx-note` but lacks the colon after it, so `clear` must pass it by.
  localStorage.setItem('kx-notes-of-others', 'stays');
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('Full', 'QuotaExceededError');
  });
  expect([notes.set('juno', 'new'), notes.get('juno')]).toEqual([false, 'new']);
  notes.clear();
  expect([notes.get('juno'), Object.keys(localStorage)]).toEqual([undefined, ['kx-notes-of-others']]);
});
