/** Finds the browsers that tests and benchmarks run in: a setting, the PATH, or one that is installed now. */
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

/** The headless shell comes first: it opens a page in less than half the time. */
const installedChromium = () =>
  onPath('chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable');

/** The path of a Chromium that is there, or nothing. */
export const chromium = () => process.env.CHROMIUM || installedChromium() || own(playwright.chromium);

const installedFirefox = () => process.env.FIREFOX || onPath('firefox-esr', 'firefox');

/** How Playwright starts the Firefox that is there, or nothing. An installed one speaks another protocol than its own. */
export const firefox = () => {
  const installed = installedFirefox();
  if (installed) return { channel: 'moz-firefox', launchOptions: { executablePath: installed } };
  const path = own(playwright.firefox);
  return path ? { launchOptions: { executablePath: path } } : undefined;
};

/** Whether the programs are there that open a window of WebKit and drive it. */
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

/** Installs those engines that are missing, and names those that cannot be had here. */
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

/** The path of Chromium, which is installed where there is none. */
export const needChromium = () => {
  missingEngines(['Chromium']);
  return chromium();
};
