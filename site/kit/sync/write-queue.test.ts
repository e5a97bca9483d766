/*
 * Runs an in-memory queue of three writes, a, b and c, against senders that succeed, refuse or
 * never answer, then checks what was sent and what still waits.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { apiError } from '../answers.ts';
import { type QueueRules, writeQueue } from './write-queue.ts';

afterEach(() => void vi.useRealTimers());

const filled = (refused: QueueRules<object>['refused']) => {
  const queue = writeQueue<{ id: string }>({ keyOf: ({ id }) => id, limit: 3, full: 'Full.', refused });
  for (const id of 'abc') queue.add({ id });
  return queue;
};

// The third column joins the sends of both runs; the fourth is what stays, with "!" for a stored
// error. With `dropped` and 409, b is removed and ends the first run, so the second sends c. With
// 401, b waits and is sent again: "abb".
test.each([
  ['marked', 409, 'abc', 'b!'],
  ['blocks', 409, 'ab', 'b!c'],
  ['dropped', 409, 'abc', ''],
  ['dropped', 401, 'abb', 'bc'],
  ['marked', 429, 'abb', 'bc'],
  ['blocks', undefined, 'abb', 'bc'],
] as const)('two runs of a queue whose refusals are %s, with status %s', async (refused, status, sent, left) => {
  const queue = filled(refused);
  const send = vi.fn(async ({ id }: { id: string }) => id === 'b' && Promise.reject(apiError('No.', status)));
  for (const _ of [1, 2]) await queue.flush({ send });
  expect(send.mock.calls.map(([{ id }]) => id).join('')).toBe(sent);
  expect(
    queue
      .items()
      .map(({ id, error }) => id + (error ? '!' : ''))
      .join(''),
  ).toBe(left);
});

test('a call that hangs holds the one run only for a while', async () => {
  vi.useFakeTimers();
  const queue = filled('marked');
  const waits = vi.fn();
  const run = queue.flush({ send: () => new Promise(() => {}), waits });
  // The first run sets its flag before it awaits anything, so this one is turned away at once.
  expect(await queue.flush({ send: async () => {} })).toBe(false);
  await vi.advanceTimersByTimeAsync(15_000);
  expect([await run, waits.mock.calls.length, queue.items().length]).toEqual([true, 1, 3]);
});
