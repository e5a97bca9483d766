/*
 * Loads real style sheets from blob addresses and reads a custom property of the body to see which
 * ones apply. `offerSheets` has to come first, as `loadCommunityStyles` looks for the links in the
 * document.
 */
import { beforeEach, expect, test } from 'vitest';
import { loadCommunityStyles, offerSheets } from './community-route-assets.ts';

const sheet = (css: string) => URL.createObjectURL(new Blob([css], { type: 'text/css' }));
const links = () => [...document.querySelectorAll<HTMLLinkElement>('link[data-community-style]')];
// Links stay in the document after a test, and a later load would find them again.
beforeEach(() => {
  for (const link of links()) link.remove();
});

test('a sheet is switched on by the first page it names, and stays on', async () => {
  offerSheets([
    { paths: 'book wallet', href: sheet('body { --book: on }') },
    { paths: 'work/door', href: sheet('body { --door: on }') },
  ]);
  const value = (name: string) => getComputedStyle(document.body).getPropertyValue(name);
  await loadCommunityStyles('#/wallet');
  expect([value('--book'), value('--door')]).toEqual(['on', '']);
  await loadCommunityStyles('#/work/door');
  expect([value('--book'), value('--door')]).toEqual(['on', 'on']);
});

test('a sheet that fails holds nothing up and is tried again', async () => {
  offerSheets([{ paths: 'video', href: 'blob:gone' }]);
  await loadCommunityStyles('#/video');
  const [link] = links() as [HTMLLinkElement];
  // After the failure the link has no `rel` but is still in the document, so the second load can
  // pick it up with its new address.
  expect(link.hasAttribute('rel')).toBe(false);
  link.href = sheet('body { --video: on }');
  await loadCommunityStyles('#/video');
  expect(getComputedStyle(document.body).getPropertyValue('--video')).toBe('on');
});
