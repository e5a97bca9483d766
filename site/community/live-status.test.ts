/*
 * Drives one poller with fake timers and a stubbed `api`, and watches what reaches `onUpdate`. The
 * poller is shared by the tests: `stop` removes its listeners and timer after each, so that
 * `start` can begin again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { apiError } from '../kit/answers.ts';
import { createLiveStatus } from './live-status.ts';

const api = vi.fn();
const onUpdate = vi.fn();
const live = createLiveStatus({ api: api as never, getSession: () => ({ user: { id: 'a' } }) as never, onUpdate });
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

beforeEach(() => {
  vi.useFakeTimers();
  api.mockReset().mockResolvedValue({ online: 4 });
  onUpdate.mockReset();
});
afterEach(() => {
  live.stop();
  vi.useRealTimers();
});

test('polls every 30 seconds, as a visitor when the session has ended, and says when it cannot', async () => {
  live.start();
  // Lets the first request settle without reaching the next poll.
  await pass(0);
  expect(onUpdate).toHaveBeenLastCalledWith({ online: 4 });
  api.mockRejectedValueOnce(apiError('Sign in.', 401)).mockResolvedValueOnce({ online: 2 });
  await pass(30_000);
  expect(api.mock.calls.at(-1)).toEqual(['/presence']);
  expect(onUpdate).toHaveBeenLastCalledWith({ online: 2 });
  api.mockRejectedValueOnce(apiError('Gone.', 503));
  await pass(30_000);
  expect(onUpdate).toHaveBeenLastCalledWith({ online: null });
});

test('an answer that overlaps a staff write is dropped, and polling waits for its end', async () => {
  let arrive = (_: unknown) => {};
  api.mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)));
  live.start();
  await pass(0);
  const end = live.beginUpdate();
  arrive({ online: 9 });
  await pass(60_000);
  expect([api.mock.calls.length, onUpdate.mock.calls.length]).toEqual([1, 0]);
  end();
  // Ending twice must count once. Otherwise the number of writes would fall to -1, which is not 0,
  // and polling would never resume.
  end();
  await pass(30_000);
  expect(onUpdate).toHaveBeenCalledWith({ online: 4 });
});

test('whoever writes all the time is asked about as often as anybody', async () => {
  live.start();
  for (let second = 0; second < 90; second += 5) {
    const end = live.beginUpdate();
    await pass(1000);
    end();
    await pass(4000);
  }
  // A write begins every 5 seconds for 90 seconds. If each restarted the full wait, only the first
  // poll would happen; with a fixed due time they come at about 0, 30 and 60 seconds.
  expect(api.mock.calls.length).toBeGreaterThanOrEqual(3);
});
