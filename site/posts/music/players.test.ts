/*
 * Drives the music rows and the community video section in a made-up page, with fake YouTube and
 * Spotify players in place of the outside services. Before each test the rooms are opened and
 * three music rows and one video are drawn. A test then presses buttons, fires the callbacks that
 * the code handed to a fake player, and moves the fake clock forward. What counts is what a
 * visitor would notice: the status text, the number of frames, the focus, and whether timers or
 * players are left behind.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { madeUpShell } from '../../../testing/made-up-shell.ts';
import { fill, html } from '../../kit/markup.ts';
import type { VideoRelease } from '../../records/music-records.ts';
import { musicRow } from '../shared/community-music.ts';
import { videoSection } from '../shared/community-video.ts';
import { listeningContext, musicConfirmationKey } from '../shared/music-context.ts';
import { openRoom as openVideoRoom } from '../video/room.ts';
import type { SpotifyController, YouTubeApi, YouTubeOptions } from './player-scripts.ts';
import { openRoom as openMusicRoom } from './room.ts';

const tube = 'https://youtu.be/abcdefghijk';
/**
 * The confirmation key is worked out from the same `kit` that is spread beside it, so the key
 * matches the link and the approval. A change to one of them alone would leave a key made for
 * something else.
 */
const act = (name: string, musicUrl: string) => {
  const kit = { musicUrl, musicEmbedApproved: true };
  return { id: name, name, listening: listeningContext({ ...kit, musicConfirmation: musicConfirmationKey(kit) }) };
};
/**
 * `more` is spread last and so wins: `{ state: 'scheduled' }` replaces 'published'. The link
 * carries both `t=1s` and `list=x`, so that the chapter test can tell a replaced time from a lost
 * list.
 */
const release = (id: string, more = {}) =>
  ({ id, title: id, url: `${tube}?t=1s&list=x`, state: 'published', artists: [], ...more }) as unknown as VideoRelease;

/**
 * The handlers each fake YouTube player was given, in order of creation: `players[0]` belongs to
 * the first sample loaded in a test.
 */
let players: (YouTubeOptions['events'] & { destroy: () => void })[];
let scripts: HTMLScriptElement[];
let made: ReturnType<typeof madeUpShell>;

beforeEach(() => {
  vi.useFakeTimers();
  players = [];
  scripts = [];
  // Script tags are collected instead of inserted, so nothing is fetched, and a script arrives
  // only when a test calls its callback.
  vi.spyOn(document.head, 'append').mockImplementation((script) => void scripts.push(script as HTMLScriptElement));
  function Player(slot: HTMLElement, { events }: YouTubeOptions) {
    // The YouTube API puts an iframe in place of the slot, and the tests count iframes to see how
    // many players are in the page.
    slot.replaceWith(document.createElement('iframe'));
    // 65.4 of 200 seconds should be shown as '1:05 / 3:20'.
    const player = { ...events, destroy: vi.fn(), getCurrentTime: () => 65.4, getDuration: () => 200 };
    players.push(player);
    return player;
  }
  window.YT = { Player } as unknown as YouTubeApi;
  made = madeUpShell({});
  made.open(openMusicRoom);
  made.open(openVideoRoom);
  const acts = [act('One', tube), act('Two', tube), act('Spot', `https://open.spotify.com/track/${'a'.repeat(22)}`)];
  // `next: 1` and `eventId: 's'` come back in the last test as `offset=1&eventId=s` in the address
  // that is fetched.
  fill(made.main, html`${acts.map(musicRow)}${videoSection([release('v1')], { next: 1, eventId: 's' })}`);
});

afterEach(() => {
  // Sent while the mocks and the fake clock are still in place, so whatever it sets off is over
  // before they are put back.
  dispatchEvent(new Event('pagehide'));
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const find = (selector: string) => document.querySelector(selector) as HTMLElement;
/**
 * Moving the clock by zero lets waiting promises run. Loading awaits the service's script before
 * it creates a player, so without this step `players` would still be empty after a press.
 */
const click = async (selector: string) => {
  find(selector).click();
  await vi.advanceTimersByTimeAsync(0);
};
const press = (name: string, action: string) => click(`[data-name=${name}] [data-music-action=${action}]`);
const status = (name: string) => find(`[data-name=${name}] .kx-music-state`).textContent;
const frames = () => document.querySelectorAll('iframe').length;

test('a preview whose link is of another service is not offered', () => {
  const { listening, ...band } = act('Odd', tube);
  const preview = listening.preview && { ...listening.preview, service: 'spotify' as const };
  fill(made.main, musicRow({ ...band, image: 'https://else.example/a', listening: { ...listening, preview } }));
  expect([find('button'), find('img'), find('.kx-service-link').textContent]).toEqual([null, null, 'Open in YouTube']);
});

test('one player lives at a time, and what an older one still reports changes nothing', async () => {
  await press('One', 'play');
  await press('One', 'cancel');
  expect([status('One'), players.length]).toEqual(['Player kept unloaded. U can still open the music service.', 0]);
  await press('One', 'load');
  await press('Two', 'load');
  // One has lost its turn by now. These late reports must change neither its own text nor that of
  // Two.
  players[0]?.onReady();
  players[0]?.onError({ data: 2 });
  expect([status('One'), status('Two'), frames()]).toEqual([
    'One · Stopped. Player unloaded.',
    'Two · Loading YouTube player…',
    1,
  ]);
  expect(players[0]?.destroy).toHaveBeenCalled();

  players[1]?.onReady();
  players[1]?.onStateChange?.({ data: 1 });
  // Longer than the 15 seconds allowed for loading, which shows that getting ready has cancelled
  // that limit. Meanwhile the half-second ticker has filled the time line.
  await vi.advanceTimersByTimeAsync(16_000);
  expect([status('Two'), find('[data-name=Two] .kx-music-time').textContent]).toEqual([
    'Two · Playing on YouTube.',
    '1:05 / 3:20',
  ]);

  // Videos and samples share one turn, so agreeing to a video stops Two. The one frame and the one
  // timer left belong to the video, which gives up after 12 seconds.
  await click('[data-video-consent]');
  expect([status('Two'), frames(), vi.getTimerCount()]).toEqual(['Two · Stopped. Player unloaded.', 1, 1]);
  await vi.advanceTimersByTimeAsync(12_000);
  expect([find('[data-video-state]').textContent, frames()]).toEqual([
    expect.stringMatching(/^The embedded player is unavailable/),
    0,
  ]);
});

/**
 * Declared outside the test because the last case of the table has to reach the row.
 */
let row: HTMLElement;

// Each case gives its name, what happens after loading, and how the status text then begins. A
// removed row keeps its 'Loading' text, yet its player must still be destroyed.
test.each<[string, () => unknown, string]>([
  ['the item is refused', () => players[0]?.onError({ data: 150 }), 'This sample is unavailable'],
  ['it fails', () => players[0]?.onError({ data: 2 }), 'Playback failed.'],
  ['it never gets ready', () => vi.advanceTimersByTimeAsync(15_000), 'The player was blocked'],
  ['the address changes', () => dispatchEvent(new HashChangeEvent('hashchange')), 'Stopped when u left this page.'],
  ['its dialog closes', () => made.shell.dialog.dispatchEvent(new Event('close')), 'Stopped when the preview closed.'],
  ['its row is taken away', () => row.remove(), 'Loading'],
])('a player is unloaded when %s', async (_, happen, words) => {
  // The row is moved into the dialog, since closing the dialog should stop only a player that is
  // inside it.
  row = made.shell.dialog.appendChild(find('[data-name=One]'));
  await press('One', 'load');
  await happen();
  await vi.advanceTimersByTimeAsync(0);
  expect(row.querySelector('.kx-music-state')?.textContent).toContain(`One · ${words}`);
  // No timers may be left: neither the loading limit nor a ticker may outlive the player.
  expect([row.querySelector('iframe'), vi.getTimerCount()]).toEqual([null, 0]);
  expect(players[0]?.destroy).toHaveBeenCalledOnce();
});

test('a script that does not come is asked for afresh; Spotify is muted by unloading, and may play no other item', async () => {
  await press('Spot', 'load');
  // The wait for the script ends at 12 seconds, before the player's own limit of 15, so 'blocked'
  // comes here from the rejected script.
  await vi.advanceTimersByTimeAsync(12_000);
  expect(find('[data-name=Spot]').dataset.playback).toBe('blocked');

  // Keeps one listener for each event name. A later load overwrites the earlier entry, so `heard`
  // speaks for the newest sample.
  const heard = new Map<string, (event: never) => void>();
  const controller = { addListener: heard.set.bind(heard), destroy() {} } as unknown as SpotifyController;
  await press('Spot', 'load');
  window.onSpotifyIframeApiReady?.({ createController: (_slot, _options, hand) => hand(controller) });
  await vi.advanceTimersByTimeAsync(0);
  heard.get('ready')?.({} as never);
  expect(find('[data-name=Spot] [data-music-action=mute]').textContent).toBe('Mute (unload)');
  await press('Spot', 'mute');
  expect(status('Spot')).toMatch(/^Spot · Silenced by unloading Spotify/);

  await press('Spot', 'load');
  heard.get('playback_update')?.({ data: { playingURI: 'spotify:track:other' } } as never);
  // Two scripts for three loads: the first did not come, the second did, and the third load uses
  // the API that is already there.
  expect([find('[data-name=Spot]').dataset.playback, scripts.length]).toEqual(['unavailable', 2]);
});

test('more videos join the grid once each, with their clips and chapters; a failure leaves it as it was', async () => {
  vi.useRealTimers();
  const companion = { title: 'clip', url: tube };
  const items = [
    release('v1'),
    release('soon', { state: 'scheduled', releaseAt: '2020-01-01T00:00:00Z', chapters: [{ seconds: 1 }] }),
    release('v2', { chapters: [{ seconds: 92, label: 'Hymn' }], companion }),
  ];
  // The failing answer holds the same items as the good one, so it has to be refused for its
  // status 503, not for an empty body.
  const asked = vi.spyOn(window, 'fetch').mockResolvedValueOnce(Response.json({ items }, { status: 503 }));
  asked.mockResolvedValueOnce(Response.json({ items, next: null }));
  const more = async (words: RegExp) => {
    find('[data-video-more]').click();
    await expect.poll(() => find('[data-video-more-state]').textContent).toMatch(words);
  };
  await more(/^More videos could not load/);
  // Three items arrive, but 'v1' is already in the grid, which leaves two.
  await more(/^2 more videos loaded\.$/);
  // The offset is still 1, so the failed attempt did not move it on.
  expect(asked.mock.lastCall?.[0]).toBe('/api/community/videos?offset=1&eventId=s');
  expect([find('[data-video-more]').hidden, document.activeElement?.textContent]).toEqual([true, 'clip']);
  expect(find('[data-video-project=soon]').textContent).toContain('Scheduled time passed.');
  // Its release time has passed, but its state is still 'scheduled', so neither a button nor its
  // chapter may be offered.
  expect(find('[data-video-project=soon] :is(button, details)')).toBeNull();
  // The chapter's 92 seconds replace `t=1s`, and `list=x` stays.
  expect(find('.kx-video-chapters a').getAttribute('href')).toBe(`${tube}?t=92s&list=x`);
  expect(find('[data-video-project=v2-clip] .kx-video-links a').getAttribute('href')).toBe('#/video/v2');
});
