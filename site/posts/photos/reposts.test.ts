/*
 * Checks who is offered the reposting of a photo, and how a page's list of reposts changes as its
 * buttons are pressed. The second test opens the photos room against a made-up server whose
 * answers are keyed by method and address. It loads an older repost, has one removal refused and
 * then removes both cards. The order matters, because each step starts from the cards left by the
 * one before.
 */
import { expect, test } from 'vitest';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { isEmpty } from '../../kit/markup.ts';
import type { State } from '../../kit/room.ts';
import type { PhotoRepost } from '../../records/photo-records.ts';
import { photoActions, repostSection } from '../shared/page-photos.ts';
import { openRoom as openPhotosRoom } from './room.ts';

const photo = { id: 'p', src: '', alt: '', label: '' };
const admin = [{ capability: 'admin', event_id: '*' }];

// Each row gives the verified flag, the permissions, the photo's credits and the expected offer. A
// credit in words has no page id, so even an administrator gets no offer for it.
test.each([
  ['a member of the band', true, [], { bandId: 'mine' }, true],
  ['a member of another band', true, [], { bandId: 'other' }, false],
  ['an unverified member', false, admin, { bandId: 'mine' }, false],
  ['an administrator', true, admin, { venueId: 'any' }, true],
  ['an administrator, on text credits', true, admin, { band: 'Words' }, false],
])('the repost offer for %s', (_, verified, permissions, credits, isOffered) => {
  const state = { session: { user: { verified, permissions }, profile: { bands: [{ id: 'mine' }] } } } as State;
  expect(!isEmpty(photoActions(state, { ...photo, ...credits }))).toBe(isOffered);
});

test('older reposts follow those shown; a card goes only once the server has removed it', async () => {
  const repostedBy = { kind: 'artist', id: 'a b', name: 'A', href: '#/band/a%20b' } as const;
  const repost = (id: string): PhotoRepost => ({ id, photo: { ...photo, id }, repostedBy });
  const address = '/shared-pages/artist/a%20b/reposts';
  // The cursor `c+1` must arrive as `c%2B1`, since a bare plus in a query can be read as a space.
  const { shell, main, page, open, answers } = madeUpShell({
    [`${address}?cursor=c%2B1`]: { items: [repost('old')], next: '' },
    [`POST ${address}`]: refusal(503, 'Later.'),
  });
  open(openPhotosRoom);
  await page(() =>
    repostSection(shell.state, { reposts: { items: [repost('new')], next: 'c+1' }, canEdit: true }, 'artist', 'a b'),
  );
  const button = (verb: string) => main.querySelector(`[data-action="${verb}"]`) as HTMLElement;
  const cards = () =>
    [...main.querySelectorAll<HTMLElement>('[data-repost-id]')].map(({ dataset }) => dataset.repostId);
  button('more-page-reposts').click();
  await expect.poll(cards).toEqual(['new', 'old']);
  expect(button('more-page-reposts').hidden).toBe(true);

  button('remove-page-repost').click();
  await expect.poll(() => shell.toast.mock.lastCall).toEqual(['Later.']);
  answers[`POST ${address}`] = { reposted: false };
  // `button` finds the first match afresh, so the first pass removes `new` and the second `old`.
  for (const left of [['old'], []]) {
    button('remove-page-repost').click();
    await expect.poll(cards).toEqual(left);
  }
  expect(main.querySelector('.page-reposts-none')?.checkVisibility()).toBe(true);
});
