/*
 * Checks how pending work reacts to a change of visibility, with waits of a minute so that no
 * timer can end during the test.
 */
import { expect, test, vi } from 'vitest';
import { afterPause } from './after-pause.ts';

test('a page that is hidden does not wait, and what was cancelled never runs', () => {
  const saved = vi.fn();
  const cancelled = vi.fn();
  afterPause(saved, 60_000);
  afterPause(cancelled, 60_000)();
  document.dispatchEvent(new Event('visibilitychange'));
  expect(saved).not.toHaveBeenCalled();
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  // The second event shows that work which has run is no longer waiting.
  document.dispatchEvent(new Event('visibilitychange'));
  hidden.mockRestore();
  expect([saved.mock.calls.length, cancelled.mock.calls.length]).toEqual([1, 0]);
});
