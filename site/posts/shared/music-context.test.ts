/*
 * Checks which links are recognized as music, which of them can be played, and when a confirmation
 * of an artist's links still counts. The first table runs single addresses through `musicTarget`.
 * The later tests pass whole kits to `listeningContext`, using `musicConfirmationKey` to make
 * confirmations that match or no longer match.
 */
import { expect, test } from 'vitest';
import type { MusicKit } from '../../records/music-records.ts';
import { listeningContext, musicConfirmationKey, musicTarget } from './music-context.ts';

/**
 * Spotify ids are matched at exactly 22 characters, so adding a single letter to `track` makes a
 * link that must be refused.
 */
const id = 'a'.repeat(22);
const track = `https://open.spotify.com/track/${id}`;

// Expected values read "service, plays or links, id". A service without an id gives the word
// `undefined`, and a YouTube link without a usable video id ends in a space, because its id is
// empty.
test.each([
  [`${track}/?si=1`, `spotify plays ${id}`],
  [`https://OPEN.spotify.com:443/album/${id}`, `spotify links ${id}`],
  [`${track}a`, null],
  [`https://open.spotify.com/album/${id}/more`, null],
  [track.replace('https', 'http'), null],
  [track.replace('//', '//me@'), null],
  [track.replace('.com', '.com:8443'), null],
  ['https://www.youtube.com/watch?v=abc_DEF-123', 'youtube plays abc_DEF-123'],
  ['https://youtu.be/abc_DEF-123/', 'youtube plays abc_DEF-123'],
  ['https://youtube.com/shorts/abc_DEF-123', 'youtube links '],
  ['https://soundcloud.com/owl/hoot/', 'soundcloud plays /owl/hoot'],
  ['https://soundcloud.com/owl/sets', 'soundcloud links /owl/sets'],
  ['https://soundcloud.com/', null],
  ['https://owl.bandcamp.com/album/tax', 'bandcamp links undefined'],
  ['https://owl.bandcamp.com/', null],
  ['https://notbandcamp.com/album', null],
  ['https://music.apple.com/us/artist/1', 'appleMusic links undefined'],
  ['owl tax', null],
])('%s', (link, expected) => {
  const target = musicTarget(link);
  expect(target && `${target.service} ${target.playable ? 'plays' : 'links'} ${target.id}`).toBe(expected);
});

// The first key is made before the approval is added, so it ends in `false` and no longer fits.
// The second is made with the approval in place. Two fields hold the same track, which must give
// one link, under the later key `spotify`.
test('a confirmation holds for exactly the links and the approval it was given for', () => {
  expect(musicConfirmationKey()).toBe('["","","","","","",false]');
  const kit: MusicKit = { musicUrl: track, spotifyUrl: track, bandcampUrl: 'https://owl.bandcamp.com/music' };
  const early = { ...kit, musicConfirmation: musicConfirmationKey(kit), musicEmbedApproved: true };
  expect(listeningContext(early)).toMatchObject({ preview: null, links: [{ confirmed: false }, { confirmed: false }] });
  expect(listeningContext({ ...early, musicConfirmation: musicConfirmationKey(early) })).toMatchObject({
    preview: { url: track, id, title: '' },
    links: [{ key: 'spotify', confirmed: true }, { label: 'Bandcamp' }],
  });
});

test('only editorial context keeps its credit', () => {
  const kit = { musicContext: 'Slow.', musicContextCredit: 'Ida' };
  expect(listeningContext(kit).context).toMatchObject({ source: 'artist', credit: '' });
  expect(listeningContext({ ...kit, musicContextSource: 'editorial' }).context?.credit).toBe('Ida');
});
