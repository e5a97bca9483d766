/*
 * Checks the front page and every address in `faces` in WebKit, at both widths of `windows`. Each
 * test gets a browser session of its own, signs in, and lets `lookAt` run inside the page.
 */
import { faces, faultsFor, lookAt, windows } from '../main-pages.ts';
import { expect, test } from './webkit.ts';

for (const viewport of windows)
  test.describe(() => {
    test.use({ viewport });
    test(`the front page stands ${viewport.width} px wide`, async ({ webkit }) => {
      await webkit.open('/');
      // An empty address equals the empty hash of `/`, so `lookAt` judges the page as it stands
      // and waits for no hashchange.
      expect(await webkit.run(lookAt, '')).toEqual([]);
    });
    for (const person of Object.keys(faces))
      test(`the pages of ${person || 'visitors'} stand ${viewport.width} px wide`, async ({ webkit }) => {
        await webkit.enter(person);
        expect(await faultsFor(person, (address) => webkit.run(lookAt, address))).toEqual({});
      });
  });
