/*
 * Checks when a catalogue watch speaks and when it stays silent, on fake timers. The stub answers
 * the first poll with a running job, the second with an error and later ones with a failed job.
 * Each case steps in after the first poll, at 5 seconds.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ScreenHelpers } from '../../kit/room.ts';
import { watchCatalog } from './watch-catalog.ts';

beforeEach(() => {
  vi.useFakeTimers();
  history.replaceState(null, '', '#/admin');
});
afterEach(() => void vi.useRealTimers());

const running = { instagram: { job: { running: true } } };
/**
 * Has both texts, to show that the job's error goes before the message.
 */
const failed = { instagram: { job: { running: false, lastError: 'No answer.' }, message: 'Earlier news.' } };

test.each([
  ['tells how the job ended, also after a poll that failed', () => {}, ['No answer.']],
  ['ends without a word outside the Admin Desk', () => history.replaceState(null, '', '#/integrations'), []],
  ['gives way to a newer one', (shell: ScreenHelpers) => void watchCatalog(shell, 'instagram'), ['No answer.']],
])('the watch %s', async (_, meanwhile, said) => {
  const toasts: string[] = [];
  const api = vi
    .fn()
    .mockResolvedValueOnce(running)
    .mockRejectedValueOnce(new Error('Failed to fetch'))
    .mockResolvedValue(failed);
  const shell = {
    api,
    render: async () => true,
    refresh: async () => {},
    toast: (words: string) => toasts.push(words),
  };
  void watchCatalog(shell, 'instagram');
  await vi.advanceTimersByTimeAsync(5000);
  expect(toasts).toEqual([]);
  meanwhile(shell as unknown as ScreenHelpers);
  // A replaced watch ends at 8 seconds without polling; the newer one polls at 9 and 13, so the
  // words come once.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(toasts).toEqual(said);
});
