/**
 * Runs before every test file. It loads the site's design tokens, without which sizes are invalid and a button may lie
 * outside the window. It also lets tests wait up to fifteen seconds for something to appear, as the runner's usual
 * second is too short for a busy machine to load the code behind a button.
 */
import { vi } from 'vitest';
import '../site/look/tokens.css';

const { waitFor, waitUntil } = vi;

/** @param options A number is the longest time to wait. */
const patient = <Options extends object>(options?: number | Options) =>
  typeof options === 'number' ? options : { timeout: 15_000, interval: 20, ...options };

vi.waitFor = (check, options) => waitFor(check, patient(options));
vi.waitUntil = (check, options) => waitUntil(check, patient(options));
