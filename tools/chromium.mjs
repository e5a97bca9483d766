/** Finds the browser that tests and benchmarks run in: a setting, the PATH, or one that is installed now. */
import { execFileSync, spawnSync } from 'node:child_process';
import { chromium as downloaded } from 'playwright';

/** The headless shell comes first: it opens a page in less than half the time. */
const onPath = () =>
  spawnSync(
    'sh',
    [
      '-c',
      'for name in chromium-headless-shell chromium chromium-browser google-chrome google-chrome-stable; do command -v $name && break; done',
    ],
    {
      encoding: 'utf8',
    },
  ).stdout.trim();

/** A browser of the tests' own, when it was downloaded before. */
const own = () => {
  const path = downloaded.executablePath();
  return spawnSync('test', ['-x', path]).status === 0 ? path : '';
};

/** The path of a Chromium that is there, or nothing. */
export const chromium = () => process.env.CHROMIUM || onPath() || own();

/** Finds Chromium, and installs it where there is none. */
export const needChromium = () => {
  if (chromium()) return chromium();
  const run = (/** @type {string} */ command, /** @type {string[]} */ ...words) => {
    console.log(`\n$ ${[command, ...words].join(' ')}`);
    return spawnSync(command, words, { stdio: 'inherit' }).status === 0;
  };
  const packages = process.getuid?.() === 0 && spawnSync('sh', ['-c', 'command -v apt-get']).status === 0;
  if (packages && run('apt-get', 'update'))
    for (const name of ['chromium-headless-shell', 'chromium'])
      if (run('apt-get', 'install', '-y', '--no-install-recommends', name) && chromium()) return chromium();
  execFileSync('npx', ['playwright', 'install', 'chromium'], { stdio: 'inherit' });
  return chromium();
};
