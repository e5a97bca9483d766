import { execFileSync } from 'node:child_process';

/** The browser that tests and benchmarks run in: a setting, or the first one on the PATH. */
export const chromium = (): string =>
  process.env.CHROMIUM ||
  execFileSync('sh', ['-c', 'command -v chromium chromium-browser google-chrome | head -n 1'], {
    encoding: 'utf8',
  }).trim();
