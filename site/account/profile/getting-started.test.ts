/*
 * Builds the first steps for several kinds of progress and compares the links that remain, in
 * their order.
 */
import { expect, test } from 'vitest';
import { built } from '../../kit/markup.ts';
import type { Profile } from '../../records/profile-records.ts';
import { onboardingMarkup } from './getting-started.ts';

const profile = { id: 'a', username: 'a', display_name: 'A' };

// The columns are a title, the member's own profile fields, followed pages as `type:id`, the
// number of saved shows, and the links expected to be left.
test.each<[string, Partial<Profile>, string[], number, string[]]>([
  ['nothing yet', {}, [], 0, ['Follow a local band →', 'Save your first show →', 'Make your page yours →']],
  ['people alone are no band', { bio: 'Hi' }, ['profile:b', 'venue:c'], 1, ['Follow a local band →']],
  ['a look is a page too', { frame: 'chain' }, ['artist:b'], 0, ['Save your first show →']],
  ['all done', { photo: 'm1' }, ['artist:b'], 1, []],
])('first steps: %s', (_, own, follows, saves, left) => {
  const steps = built(
    onboardingMarkup({
      profile: { ...profile, ...own },
      saves: Array(saves),
      following: new Set(follows),
      hidden: false,
    }),
  );
  expect([...steps.querySelectorAll('a')].map(({ textContent }) => textContent)).toEqual(left);
});
