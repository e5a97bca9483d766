/*
 * Opens every address in `faces` as the person it belongs to, at both widths of `windows`. One
 * page visits a person's addresses in turn, and `faultsFor` gathers faults by address, so that one
 * faulty page does not hide those after it.
 */
import { faces, faultsFor, lookAt, windows } from './main-pages.ts';
import { expect, test } from './town.ts';

for (const viewport of windows)
  test.describe(() => {
    test.use({ viewport });
    // A single test visits up to 23 addresses, and `lookAt` may wait 15 seconds for one of them to
    // stand.
    test.setTimeout(180_000);
    test(`the front page stands ${viewport.width} px wide`, { tag: '@firefox' }, async ({ page }) => {
      await page.goto('/');
      expect(await page.evaluate(lookAt, '')).toEqual([]);
      // The photos load when they are close to the visible part.
      await page.locator('#photos').scrollIntoViewIfNeeded();
      await expect(page.locator('.photo-set .reaction-bar').first()).toBeVisible();
      expect(await page.evaluate(lookAt, '')).toEqual([]);
    });
    for (const person of Object.keys(faces))
      test(`the pages of ${person || 'visitors'} stand ${viewport.width} px wide`, { tag: '@firefox' }, async ({
        page,
        town,
      }) => {
        await town.enter(page, person);
        expect(await faultsFor(person, (address) => page.evaluate(lookAt, address))).toEqual({});
      });
  });
