/**
 * Opens the main pages of the built site as a first-time visitor does, each beside a plain page that
 * holds the same elements already written out, and prints what they load and when their list stands.
 */
import { spawn } from 'node:child_process';
import { cpSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { build, install } from './steps.mjs';

const pages = [
  { name: 'front page', path: '/', list: '#shows-list .show-row', script: 35 },
  {
    name: 'shows',
    path: '/community/#/shows',
    person: 'juno.park',
    list: '#community-main [data-show-id]',
    script: 60,
  },
  { name: 'a show', path: '/community/#/event/low-tide-signal', list: '#community-main .ev-page', script: 60 },
  {
    name: 'my page',
    path: '/community/#/me',
    person: 'mara.voss',
    list: '#community-main .profile-name-plate, #community-main h1',
    script: 60,
  },
];
const rounds = 7;
// Two folders up from its server is the house, as from the built one.
const copy = '.bench';

install();
build();
const { needChromium } = await import('./chromium.mjs');
const { chromium } = await import('playwright');
const browser = await chromium.launch({ executablePath: needChromium() });

/** @returns {Promise<number>} */
const freePort = () =>
  new Promise((resolve) => {
    const probe = createServer().listen(0, '127.0.0.1', () => {
      const address = probe.address();
      probe.close(() => resolve(typeof address === 'object' ? (address?.port ?? 0) : 0));
    });
  });

/** Serves the copy of the site. @param {NodeJS.ProcessEnv} [env] */
const open = async (env = {}) => {
  const port = await freePort();
  const server = spawn('node', [`${copy}/preview/main.js`], { env: { ...process.env, ...env, PORT: String(port) } });
  const url = `http://127.0.0.1:${port}`;
  while (!(await fetch(url).catch(() => undefined))) {
    if (server.exitCode !== null) throw new Error('The preview server did not start.');
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  return { url, close: () => server.kill() };
};

/** Notes the frame after the list has come. @param {string} list */
const watch = (list) => {
  const look = () =>
    document.querySelector(list)
      ? requestAnimationFrame(() => setTimeout(() => Object.assign(window, { drawnAt: performance.now() })))
      : requestAnimationFrame(look);
  look();
};

/** One first visit. @param {string} url @param {string} path @param {string} list @param {string} [person] */
const visit = async (url, path, list, person) => {
  const context = await browser.newContext({ viewport: { width: 1280, height: 860 } });
  if (person) await context.request.post(`${url}/preview/sign-in`, { form: { username: person }, maxRedirects: 0 });
  const page = await context.newPage();
  await page.addInitScript(watch, list);
  await page.goto(url + path);
  await page.waitForFunction('window.drawnAt');
  await page.waitForLoadState('networkidle');
  const seen = await page.evaluate(() => {
    const files = /** @type {PerformanceResourceTiming[]} */ (performance.getEntriesByType('resource'));
    const size = (/** @type {RegExp} */ kind) =>
      files.filter(({ name }) => kind.test(name)).reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0) / 1000;
    const drawn = /** @type {Window & { drawnAt?: number }} */ (window).drawnAt ?? 0;
    const [page] = /** @type {PerformanceNavigationTiming[]} */ (performance.getEntriesByType('navigation'));
    const answers = files.filter(({ initiatorType, responseEnd }) => initiatorType === 'fetch' && responseEnd < drawn);
    return {
      drawn,
      // From the last answer that the list was waiting for.
      told: drawn - Math.max(page?.responseEnd ?? 0, ...answers.map(({ responseEnd }) => responseEnd)),
      script: size(/\.js$/),
      style: size(/\.css$/),
    };
  });
  const written = `<!doctype html>${await page.evaluate(() => {
    for (const code of document.querySelectorAll('script, link[rel=modulepreload]')) code.remove();
    return document.documentElement.outerHTML;
  })}`;
  await context.close();
  return { ...seen, written };
};

/** The middle of several first visits. @param {Parameters<typeof visit>} way */
const usual = async (...way) => {
  const visits = [];
  for (let round = 0; round < rounds; round++) visits.push(await visit(...way));
  const middle = (/** @type {number[]} */ times) => times.sort((a, b) => a - b)[rounds >> 1] ?? 0;
  return { drawn: middle(visits.map(({ drawn }) => drawn)), told: middle(visits.map(({ told }) => told)) };
};

// A copy stands still while it is measured, and takes the plain pages as well: both come from the same kind of server.
rmSync(copy, { recursive: true, force: true });
cpSync('dist', copy, { recursive: true });
const site = await open();
const seen = [];
for (const { path, list, person } of pages) seen.push(await visit(site.url, path, list, person));

for (const [index, { written }] of seen.entries()) writeFileSync(`${copy}/site/plain-${index}.html`, written);
const plain = await open();

const rows = [];
for (const [index, { name, path, list, person, script }] of pages.entries()) {
  const own = await usual(site.url, path, list, person);
  const limit = await usual(plain.url, `/plain-${index}.html`, list);
  rows.push({
    page: name,
    'script kB': Number(seen[index]?.script.toFixed(1)),
    'at most': script,
    'style kB': Number(seen[index]?.style.toFixed(1)),
    'list drawn ms': Math.round(own.drawn),
    'plain page ms': Math.round(limit.drawn),
    'times the plain page': Number((own.drawn / limit.drawn).toFixed(2)),
    'after the last answer': `${Math.round(own.told)} ms, plain ${Math.round(limit.told)} ms`,
  });
}
console.table(rows);
site.close();
plain.close();

/* Looking for something among five thousand shows. */
const crowded = await open({ SHOWS: '5000' });
const context = await browser.newContext({ viewport: { width: 1280, height: 860 } });
await context.request.post(`${crowded.url}/preview/sign-in`, { form: { username: 'juno.park' }, maxRedirects: 0 });
const page = await context.newPage();
await page.goto(`${crowded.url}/community/#/shows`);
await page.locator('[data-show-id]').first().waitFor();
await page.waitForTimeout(1000);

/** Script, layout and paint from each event of a kind to the frame that answers it, in the page's own milliseconds: other work of the machine is left out. @param {string} type @param {() => Promise<void>} act */
const answered = async (type, act) => {
  await browser.startTracing(page, { categories: ['devtools.timeline', 'disabled-by-default-devtools.timeline'] });
  await act();
  await page.waitForTimeout(500);
  /** @type {{ traceEvents: { name: string, pid: number, tid: number, ts: number, dur: number, tdur: number, args: { data?: { type?: string } } }[] }} */
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString());
  const events = traceEvents.filter(({ name, args }) => name === 'EventDispatch' && args.data?.type === type);
  const times = events.map(({ pid, tid, ts }) => {
    const later = traceEvents.filter((event) => event.pid === pid && event.tid === tid && event.ts + event.dur > ts);
    const drawn = Math.min(...later.filter(({ name }) => name === 'Layerize').map((frame) => frame.ts));
    const tasks = later.filter((event) => event.name === 'RunTask' && event.ts < drawn);
    return tasks.reduce((sum, { tdur }) => sum + tdur, 0) / 1000;
  });
  times.sort((a, b) => a - b);
  const shown = (/** @type {number | undefined} */ time) => Number(time?.toFixed(1));
  return { times: times.length, 'median ms': shown(times[times.length >> 1]), 'slowest ms': shown(times.at(-1)) };
};

console.log('Among 5,000 shows; one frame is 16.7 ms');
console.table({
  'a key in the search': await answered('input', () =>
    page.getByRole('searchbox').pressSequentially('basement weather', { delay: 100 }),
  ),
  'a filter': await answered('click', async () => {
    await page.getByRole('button', { name: 'Clear all' }).click();
    for (const name of ['This weekend', 'Flyers', 'Tonight', 'List', 'Tonight', 'This weekend', 'This weekend'])
      await page.getByRole('button', { name, exact: true }).click({ delay: 100 });
  }),
});
crowded.close();
await browser.close();
