import { faces, faultsFor, lookAt, windows } from '../main-pages.ts';
import { expect, test } from './webkit.ts';

for (const viewport of windows)
  test.describe(`in a window ${viewport.width} px wide`, () => {
    test.use({ viewport });
    test.setTimeout(180_000);
    for (const person of Object.keys(faces))
      test(`the main pages of ${person} stand`, async ({ webkit }) => {
        await webkit.enter(person);
        expect(await faultsFor(person, (address) => webkit.run(lookAt, address))).toEqual({});
      });
  });
