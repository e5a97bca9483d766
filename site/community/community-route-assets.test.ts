import { beforeEach, expect, test } from 'vitest';
import { communityStyleGroups, loadCommunityStyles, offerSheets } from './community-route-assets.ts';

test.each([
  ['#/work/staff/vendors?tab=1', 'geography resources staff-tools vendors'],
  ['#/admin/content', 'content geography resources staff'],
  ['#/edit', 'geography looks media'],
  ['#/settings/notifications', 'geography notifications'],
  ['#/organization/vendor/v1', 'looks vendors'],
  ['#/production/s1', 'geography rehearsals resources'],
  ['#/shows', ''],
  ['', ''],
])('%s needs the sheets of %s', (hash, groups) =>
  expect([...communityStyleGroups(hash)].sort().join(' ')).toBe(groups),
);

const sheet = (css: string) => URL.createObjectURL(new Blob([css], { type: 'text/css' }));
const links = () => [...document.head.querySelectorAll<HTMLLinkElement>('link[data-community-style]')];
beforeEach(() => {
  for (const link of links()) link.remove();
});

test('a sheet is switched on by the first page of its groups, and stays on', async () => {
  offerSheets([
    { groups: ['looks', 'book'], href: sheet('body { --book: on }') },
    { groups: ['door'], href: sheet('body { --door: on }') },
  ]);
  const value = (name: string) => getComputedStyle(document.body).getPropertyValue(name);
  await loadCommunityStyles('#/wallet');
  expect([value('--book'), value('--door')]).toEqual(['on', '']);
  await loadCommunityStyles('#/work/door');
  expect([value('--book'), value('--door')]).toEqual(['on', 'on']);
});

test('a sheet that fails holds nothing up and is tried again', async () => {
  offerSheets([{ groups: ['video'], href: 'blob:gone' }]);
  await loadCommunityStyles('#/video');
  const [link] = links() as [HTMLLinkElement];
  expect(link.hasAttribute('rel')).toBe(false);
  link.href = sheet('body { --video: on }');
  await loadCommunityStyles('#/video');
  expect(getComputedStyle(document.body).getPropertyValue('--video')).toBe('on');
});
