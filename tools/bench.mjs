/**
 * Opens the main pages of the built site like a first-time visitor with a phone's connection (150 ms, 1.6 Mbit/s). Each
 * page is compared with two others that show the same elements without the site's code: a plain page, and one that
 * first asks for the session and the records (the "fetching" page). The aim is to take at most 1.2 times as long as the
 * fetching page. Too many bytes make the run fail; times never do.
 *
 * `npm run bench -- shows` measures only the pages with that word in their name. `--files` lists the files that each
 * page waited for, and measures no times. The site is served over HTTP/2, as the README asks for, unless `--http1` is
 * given.
 */
import { spawn } from 'node:child_process';
import { cpSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { fetchingPage, firstVisit, newcomer, ownScripts, weightOf } from './bench/first-visit.mjs';
import { answered } from './bench/frames.mjs';
import { http2Front } from './bench/http2.mjs';
import { longSitting } from './bench/long-sitting.mjs';
import { limits, moves, pages } from './bench/pages.mjs';
import { freePort } from './free-port.mjs';
import { build, install } from './steps.mjs';

const { values: options, positionals: words } = parseArgs({
  options: { files: { type: 'boolean' }, http1: { type: 'boolean' } },
  allowPositionals: true,
});
const isWanted = (/** @type {{ name: string }} */ { name }) =>
  !words.length || words.some((word) => name.includes(word));

const rounds = 5;
// The server looks for the project two folders above its own, so the copy is beside `dist`.
const copy = '.bench';

install();
build();
// The copy does not change while it is measured. The pages for comparison are put into it too, so that all come from
// the same server.
rmSync(copy, { recursive: true, force: true });
cpSync('dist', copy, { recursive: true });
const { needChromium } = await import('./browsers.mjs');
const { chromium } = await import('playwright');
const browser = await chromium.launch({ executablePath: needChromium() });

/**
 * Serves the copy of the site for as long as some work takes.
 * @template Result @param {NodeJS.ProcessEnv | undefined} env @param {(url: string) => Promise<Result>} work
 */
const served = async (env, work) => {
  const port = await freePort();
  const server = spawn('node', [`${copy}/preview/main.js`], { env: { ...process.env, ...env, PORT: String(port) } });
  const url = `http://127.0.0.1:${port}`;
  try {
    while (!(await fetch(url).catch(() => undefined))) {
      if (server.exitCode !== null) throw new Error('The preview server did not start.');
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    if (options.http1) return await work(url);
    const front = await http2Front(port);
    return await work(front.url).finally(front.close);
  } finally {
    server.kill();
  }
};

const middle = (/** @type {number[]} */ times) => Math.round(times.sort((a, b) => a - b)[times.length >> 1] ?? 0);

/** The page and its two counterparts take turns, so that other work on the machine affects all of them. */
const timed = (/** @type {import('./bench/pages.mjs').BenchPage} */ page) =>
  served(page.env, async (url) => {
    const sides = [page.path, '/fetching.html', '/plain.html'].map((path) => ({
      path,
      times: /** @type {number[]} */ ([]),
    }));
    // The first round only warms up the server.
    for (let round = 0; round <= rounds; round++)
      for (const { path, times } of sides) times.push((await firstVisit(browser, url, { ...page, path })).drawnAt);
    const [own = 0, fetching = 0, plain = 0] = sides.map(({ times }) => middle(times.slice(1)));
    return { 'drawn ms': own, fetching, plain, 'times the fetching page': Number((own / fetching).toFixed(2)) };
  });

const shellFiles = ownScripts(readFileSync(`${copy}/site/community/index.html`, 'utf8'));

/** @type {Record<string, { 'script kB': number, 'at most': number }>} */
const rows = {};
for (const page of pages.filter(isWanted)) {
  const { files, written } = await served(page.env, (url) => firstVisit(browser, url, page));
  if (options.files) {
    console.log(page.name);
    console.table(files);
  }
  const reads = files.filter(({ isRead }) => isRead).map(({ address }) => address);
  writeFileSync(`${copy}/site/plain.html`, written);
  writeFileSync(`${copy}/site/fetching.html`, fetchingPage(written, reads));
  const scripts = files.filter(({ address }) => address.endsWith('.js'));
  if (page.path.startsWith('/community/'))
    rows.shell = {
      'script kB': weightOf(scripts.filter(({ address }) => shellFiles.includes(address))),
      'at most': limits.shell,
    };
  const row = {
    'script kB': weightOf(scripts),
    'at most': page.script,
    scripts: scripts.length,
    'style kB': weightOf(files.filter(({ address }) => address.endsWith('.css'))),
    ...(!options.files && (await timed(page))),
  };
  rows[page.name] = row;
}
console.table(rows);

/** @type {Record<string, unknown>} */
const frames = {};
for (const { name, path, person, drawn, env, event, act } of options.files ? [] : moves.filter(isWanted))
  frames[name] = await served(env, async (url) => {
    const page = await newcomer(browser, url, person);
    await page.goto(url + path);
    await page.locator(drawn).first().waitFor();
    await page.waitForTimeout(1000);
    return answered(page, event, () => act(page)).finally(() => page.context().close());
  });
if (Object.keys(frames).length) {
  console.log('From a key or a click to the frame that answers it; one frame is 16.7 ms');
  console.table(frames);
}

if (!options.files && isWanted({ name: 'a long sitting' })) {
  console.log('What the tab holds after each round through all rooms');
  // The engine would keep optimising code for hours, and the memory for that would hide what the site itself uses.
  const plainEngine = ['--js-flags=--no-opt --no-maglev --no-sparkplug --no-flush-bytecode'];
  const sitting = await chromium.launch({ executablePath: needChromium(), args: plainEngine });
  console.table(await served(undefined, async (url) => longSitting(await newcomer(sitting, url, 'sol'), url)));
  await sitting.close();
}
await browser.close();

const heavy = Object.keys(rows).filter((name) => rows[name] && rows[name]['script kB'] > rows[name]['at most']);
if (heavy.length) console.error(`Too much script: ${heavy.join(', ')}.`);
process.exit(heavy.length ? 1 : 0);
