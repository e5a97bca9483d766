/**
 * Before every test file: the page has the site's tokens, without which sizes are void and a button may lie outside the
 * window. And waiting for something ends when it is there, or after fifteen seconds: the runner's own single second is
 * less than a busy machine takes to load the code behind a button.
 */
import { vi } from 'vitest';
import '../site/look/tokens.css';

const { waitFor, waitUntil } = vi;

/** @param options a number is the whole time to wait */
const patient = <Options extends object>(options?: number | Options) =>
  typeof options === 'number' ? options : { timeout: 15_000, interval: 20, ...options };

vi.waitFor = (check, options) => waitFor(check, patient(options));
vi.waitUntil = (check, options) => waitUntil(check, patient(options));
