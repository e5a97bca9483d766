import { faces, faultsFor, lookAt, windows } from './main-pages.ts';
import { expect, test } from './town.ts';

for (const viewport of windows)
  test.describe(`in a window ${viewport.width} px wide`, { tag: '@firefox' }, () => {
    test.use({ viewport });
    test.setTimeout(180_000);
    for (const person of Object.keys(faces))
      test(`the main pages of ${person} stand`, async ({ page, town }) => {
        await town.enter(page, person);
        expect(await faultsFor(person, (address) => page.evaluate(lookAt, address))).toEqual({});
      });
  });
