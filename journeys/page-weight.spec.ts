/** How much script each main page loads until it is drawn. `npm run bench` shows the same, and the times. */
import { readFileSync } from 'node:fs';
import { firstVisit, ownScripts, weightOf } from '../tools/bench/first-visit.mjs';
import { limits, pages } from '../tools/bench/pages.mjs';
import { expect, test } from './town.ts';

for (const page of pages)
  test(`${page.name} loads no more than it may`, async ({ browser, town }) => {
    // Everything is measured on a first visit in the browser handed over here, and the files it
    // reports are the only input of the sum below.
    const { files } = await firstVisit(browser, town.url, page);
    // Styles, pictures and data are left out: an address counts when it ends in '.js'.
    const scripts = files.filter(({ address }) => address.endsWith('.js'));
    expect(weightOf(scripts), 'kB of script').toBeLessThanOrEqual(page.script);
  });

test('what every member page begins with is no more than it may be', async ({ browser, town }) => {
  // The list comes from the built HTML, so the site must be built first; without that file the
  // read throws and the test fails before any visit.
  const shell = ownScripts(readFileSync('dist/site/community/index.html', 'utf8'));
  const { files } = await firstVisit(browser, town.url, {
    path: '/community/#/shows',
    person: 'juno.park',
    drawn: '[data-show-id]',
  });
  // A script that the shows page fetches on top of the HTML's own list is not weighed here.
  const scripts = files.filter(({ address }) => shell.includes(address));
  expect(weightOf(scripts), 'kB of script').toBeLessThanOrEqual(limits.shell);
});
