/** Opens the pages of all rooms again and again in one tab. After the first rounds, nothing should grow any more. */

const addresses =
  `shows event/exit-sign feed me book band/velvet-hinge venue/corner-cellar search media notifications saved
  archive resources opportunities series settings work/home work/today work work/show/exit-sign work/show/exit-sign/sheet
  work/show/exit-sign/tasks production/exit-sign/content work/board operations/rust-carnival/schedule
  operations/rust-carnival/crew show-day/low-tide-signal work/lead/low-tide-signal work/booking/exit-sign
  work/marketing/show/exit-sign work/shifts work/opportunities work/door work/flow work/safety work/technical
  work/flyers work/photography work/vending/desk work/finance/show/coat-check-blues work/closeout/show/coat-check-blues
  work/staff staff-show/low-tide-signal/cues staff-show/low-tide-signal/door-tally work/cities admin admin/members
  admin/inbox admin/content integrations`.split(/\s+/);

/** @param {import('playwright').Page} page @param {string} url */
export const longSitting = async (page, url) => {
  const devices = await page.context().newCDPSession(page);
  await devices.send('Performance.enable');
  await page.goto(`${url}/community/#/access`);
  const rounds = [];
  for (let round = 1; round <= 6; round++) {
    // Each round ends on `access`, the page the sitting starts from, so all six measurements are
    // taken on the same view.
    for (const address of [...addresses, 'access']) {
      // Only the hash changes, so the document stays loaded and whatever earlier pages left behind
      // stays countable.
      await page.evaluate((hash) => location.assign(hash), `#/${address}`);
      // Gives the page time to mark itself busy; without this, the next wait could pass at once on
      // the previous page.
      await page.waitForTimeout(50);
      await page.waitForFunction(() => !document.querySelector('main[aria-busy=true], main [aria-busy=true]'));
      // What a page loads after it was drawn belongs to it too.
      await page.waitForTimeout(150);
    }
    // Garbage goes before measuring, or the heap figure would include objects that nothing holds
    // any more.
    for (const _ of [1, 2]) await devices.send('HeapProfiler.collectGarbage');
    const { metrics } = await devices.send('Performance.getMetrics');
    const {
      JSHeapUsedSize = 0,
      JSEventListeners,
      Nodes,
    } = Object.fromEntries(metrics.map(({ name, value }) => [name, value]));
    // With the 50 addresses above and `access`, a round is 51 pages: 51 after the first, 306 after
    // the sixth.
    const pages = round * (addresses.length + 1);
    rounds.push({
      pages,
      'heap MB': Number((JSHeapUsedSize / 1e6).toFixed(1)),
      listeners: JSEventListeners,
      nodes: Nodes,
    });
  }
  // Closes the whole context, so a caller cannot use the page it passed in afterwards.
  await page.context().close();
  return rounds;
};
