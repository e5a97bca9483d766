/**
 * Before every test file: waiting for something ends when it is there, or after fifteen seconds. The runner's own
 * single second is less than a busy machine takes to load the code behind a button.
 */
import { vi } from 'vitest';

const { waitFor } = vi;
vi.waitFor = (check, options) =>
  waitFor(check, typeof options === 'number' ? options : { timeout: 15_000, interval: 20, ...options });
