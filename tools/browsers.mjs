/** Finds the browsers for tests and benchmarks: by a setting, in the PATH, or by installing them. */
import { spawnSync } from 'node:child_process';
import * as playwright from 'playwright';

/** @param {string} command @param {string[]} words */
const quietly = (command, ...words) => spawnSync(command, words, { encoding: 'utf8' });

/** The path of the first of some programs that is there. @param {string[]} names */
const onPath = (...names) => {
  for (const name of names) {
    const { status, stdout } = quietly('sh', '-c', `command -v ${name}`);
    if (status === 0) return stdout.trim();
  }
  return '';
};

/** A browser of the tests' own, when it was downloaded before. @param {import('playwright').BrowserType} browser */
const own = (browser) => {
  const path = browser.executablePath();
  return quietly('test', '-x', path).status === 0 ? path : '';
};

/** The headless shell is preferred, as it opens a page in less than half the time. */
const installedChromium = () =>
  onPath('chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable');

/** The path of an installed Chromium, or nothing. */
export const chromium = () => process.env.CHROMIUM || installedChromium() || own(playwright.chromium);

const installedFirefox = () => process.env.FIREFOX || onPath('firefox-esr', 'firefox');

/**
 * How Playwright can start the installed Firefox, or nothing. A Firefox that Playwright did not download speaks another
 * protocol.
 */
export const firefox = () => {
  const installed = installedFirefox();
  if (installed) return { channel: 'moz-firefox', launchOptions: { executablePath: installed } };
  const path = own(playwright.firefox);
  return path ? { launchOptions: { executablePath: path } } : undefined;
};

/** Whether the programs for testing in WebKit are installed. */
export const webkit = () => ['WebKitWebDriver', 'Xvfb', 'openbox'].every((name) => onPath(name));

/**
 * What brings each engine: one of some sets of packages, or else a download.
 * @type {Record<string, { isThere(): boolean, packages: string[][], download?: string }>}
 */
const engines = {
  Chromium: {
    isThere: () => Boolean(chromium()),
    packages: [['chromium-headless-shell'], ['chromium']],
    download: 'chromium',
  },
  Firefox: {
    isThere: () => Boolean(firefox()),
    packages: [['firefox-esr']],
    download: 'firefox',
  },
  WebKit: {
    isThere: webkit,
    packages: [['webkit2gtk-driver', 'xvfb', 'openbox']],
  },
};

/** @param {string} command @param {string[]} words */
const run = (command, ...words) => {
  console.log(`\n$ ${[command, ...words].join(' ')}`);
  return spawnSync(command, words, { stdio: 'inherit' }).status === 0;
};

/** Installs the engines that are missing, and returns the names of those that cannot be installed. */
export const missingEngines = (names = Object.keys(engines)) => {
  const wanted = Object.entries(engines).filter(([name, { isThere }]) => names.includes(name) && !isThere());
  const hasPackages = wanted.length && process.getuid?.() === 0 && onPath('apt-get') && run('apt-get', 'update');
  for (const [, { isThere, packages, download }] of wanted) {
    for (const set of hasPackages ? packages : [])
      if (!isThere()) run('apt-get', 'install', '-y', '--no-install-recommends', ...set);
    if (download && !isThere()) run('npx', 'playwright', 'install', download);
  }
  return wanted.filter(([, { isThere }]) => !isThere()).map(([name]) => name);
};

/** The path of Chromium, which is installed first if it is missing. */
export const needChromium = () => {
  missingEngines(['Chromium']);
  return chromium();
};
