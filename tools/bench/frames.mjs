/** Measures how long a page takes to respond to a key or a click, counting only the page's own work. */

/**
 * Script, layout and paint from each event of a kind to the frame that answers it.
 * @param {import('playwright').Page} page @param {string} type @param {() => Promise<void>} act
 */
export const answered = async (page, type, act) => {
  const browser = /** @type {import('playwright').Browser} */ (page.context().browser());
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
  // An action may cause work in many frames, as an animation does.
  const [thread] = events;
  const work = traceEvents.filter(
    ({ name, pid, tid }) => name === 'RunTask' && pid === thread?.pid && tid === thread.tid,
  );
  const longest = work.reduce((most, { tdur = 0 }) => Math.max(most, tdur), 0) / 1000;
  const [first] = times;
  times.sort((a, b) => a - b);
  const shown = (/** @type {number | undefined} */ time) => Number(time?.toFixed(1));
  return {
    times: times.length,
    'first ms': shown(first),
    'median ms': shown(times[times.length >> 1]),
    'slowest ms': shown(times.at(-1)),
    'longest frame ms': shown(longest),
  };
};
