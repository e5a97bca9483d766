/** A first visit with a phone's connection, and the two pages without code that it is compared with. */

const line = { offline: false, latency: 150, downloadThroughput: 1_600_000 / 8, uploadThroughput: 750_000 / 8 };

/** Notes when the page was put in place, and the frame after. @param {string} drawn */
const watch = (drawn) => {
  /** @type {PerformanceEntry[]} */
  const longTasks = [];
  new PerformanceObserver((list) => longTasks.push(...list.getEntries())).observe({ type: 'longtask' });
  const watcher = new MutationObserver(() => {
    if (!document.querySelector(drawn)) return;
    watcher.disconnect();
    const placedAt = performance.now();
    requestAnimationFrame(() =>
      setTimeout(() => Object.assign(window, { longTasks, placedAt, drawnAt: performance.now() })),
    );
  });
  watcher.observe(document, { childList: true, subtree: true });
};

/**
 * A browser that has never been here, signed in as somebody or not at all.
 * @param {import('playwright').Browser} browser @param {string} url @param {string} [person]
 */
export const newcomer = async (browser, url, person) => {
  const context = await browser.newContext({ viewport: { width: 1280, height: 860 }, ignoreHTTPSErrors: true });
  if (person) await context.request.post(`${url}/preview/sign-in`, { form: { username: person }, maxRedirects: 0 });
  return context.newPage();
};

/**
 * When the page was drawn, what had been loaded by then, and its elements written out.
 * @param {import('playwright').Browser} browser @param {string} url
 * @param {Pick<import('./pages.mjs').BenchPage, 'path' | 'drawn' | 'person'>} page
 */
const visit = async (browser, url, { path, drawn, person }) => {
  const page = await newcomer(browser, url, person);
  const devices = await page.context().newCDPSession(page);
  await devices.send('Network.enable');
  await devices.send('Network.emulateNetworkConditions', line);
  await page.addInitScript(watch, drawn);
  await page.goto(url + path, { waitUntil: 'commit' });
  await page.waitForFunction('window.drawnAt');
  const seen = await page.evaluate(() => {
    const { longTasks, placedAt, drawnAt } =
      /** @type {{ longTasks: PerformanceEntry[], placedAt: number, drawnAt: number }} */ (
        /** @type {unknown} */ (window)
      );
    // Requests made while the page is being drawn do not count, even if a busy machine has their answers before it is
    // done.
    const placing = longTasks.find(({ startTime, duration }) => startTime + duration >= placedAt);
    const completeAt = Math.min(placedAt, placing?.startTime ?? placedAt);
    const files = /** @type {PerformanceResourceTiming[]} */ (performance.getEntriesByType('resource'))
      .filter(({ responseEnd }) => responseEnd <= completeAt)
      .map(({ name, startTime, responseEnd, encodedBodySize }) => ({
        address: name.replace(location.origin, ''),
        isRead: /\/(?:api|data)\//.test(name) && !name.endsWith('/presence'),
        from: Math.round(startTime),
        to: Math.round(responseEnd),
        kB: encodedBodySize / 1000,
      }));
    for (const code of document.querySelectorAll('script, link[rel=modulepreload], link[rel=preload]')) code.remove();
    // In the head, so that the pages without code wait for their style sheets too.
    document.head.append(...document.querySelectorAll('body > link'));
    return { drawnAt, files, written: `<!doctype html>${document.documentElement.outerHTML}` };
  });
  await page.context().close();
  return seen;
};

/**
 * On a busy machine, the throttled connection sometimes never delivers a file. Then this tries once again.
 * @param {Parameters<typeof visit>} of
 */
export const firstVisit = (...of) => visit(...of).catch(() => visit(...of));

/** How much some files are together. @param {{ kB: number }[]} files */
export const weightOf = (files) => Number(files.reduce((all, { kB }) => all + kB, 0).toFixed(1));

/** The scripts that a page names itself, and so comes with in any case. @param {string} page */
export const ownScripts = (page) => [...page.matchAll(/(?:src|href)="([^"]+\.js)"/g)].map(([, address]) => address);

/**
 * The limit of a page that is drawn in the browser: it asks for the session, then for its records, and shows
 * the same elements already written out. Like the real page, it leaves the fonts until then.
 * @param {string} written @param {string[]} reads
 */
export const fetchingPage = (written, reads) => {
  const session = reads.filter((read) => read.endsWith('/session'));
  const records = [...new Set(reads)].filter((read) => !session.includes(read));
  const script = `<script>
    const read = (addresses) => Promise.all(addresses.map((address) => fetch(address).then((answer) => answer.json())));
    const parsed = new Promise((resolve) => addEventListener('DOMContentLoaded', resolve));
    read(${JSON.stringify(session)})
      .then(() => Promise.all([read(${JSON.stringify(records)}), parsed]))
      .then(() => document.body.replaceChildren(document.querySelector('body > template').content));
  </script>`;
  return written
    .replace(/<meta charset[^>]*>/, (charset) => charset + script)
    .replace(/(<body[^>]*>)(.*)<\/body>/s, (_, start, content) => `${start}<template>${content}</template></body>`);
};
