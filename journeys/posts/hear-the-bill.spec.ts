/*
 * Plays samples and videos from outside services and checks that nothing of theirs is requested
 * before the fan agrees. A player takes one click to ask for it and another to load it, and a
 * sample takes one more to start. Loading a player unloads the one before, which the tests check
 * by counting iframes.
 */
import { expect, test } from '../town.ts';

test('a fan hears the bill and watches a video, and nothing loads before she agrees', async ({ page, town }) => {
  const outside: string[] = [];
  // Listening starts before the page is entered, or requests made during its first load would be
  // missed.
  page.on('request', (request) => /\/players\/|^https:/.test(request.url()) && outside.push(request.url()));
  await town.enter(page, 'juno.park', '#/event/rust-carnival');
  const row = (act: string) => page.locator(`[data-music-row][data-name="${act}"]`);
  const play = (act: string) => page.getByRole('button', { name: `Play sample by ${act}` }).click();
  const load = (service: string) => page.getByRole('button', { name: `Load ${service} player` }).click();

  await play('Gravel Psalm');
  await expect(row('Gravel Psalm').getByText('This loads Spotify’s player')).toBeVisible();
  expect(outside).toEqual([]);
  // Limited to one request, so the first attempt is blocked and the same two clicks succeed
  // afterwards.
  await page.route('**/iframe-api/v1', (route) => route.abort(), { times: 1 });
  await load('Spotify');
  await expect(row('Gravel Psalm').getByRole('status')).toHaveText(
    'Gravel Psalm · The player was blocked or did not respond. Check your browser’s third-party settings, retry, or open the service.',
  );

  await play('Gravel Psalm');
  await load('Spotify');
  await expect(row('Gravel Psalm').getByRole('status')).toHaveText(
    'Gravel Psalm · Ready. Press Play here or in the service player. Spotify mute unloads the player.',
  );
  // Ready does not mean playing. This click starts the sample, and the clock then reads something
  // like 0:04 / 0:31.
  await play('Gravel Psalm');
  await expect(row('Gravel Psalm').locator('.kx-music-time')).toHaveText(/^0:\d\d \/ 0:31$/);

  const card = page.locator('[data-video-project="gravel-psalm-in-the-yard"]');
  await card.getByRole('button', { name: 'Watch video' }).click();
  await load('YouTube');
  await expect(card.getByRole('status')).toHaveText('Player ready. Use YouTube’s controls to play.');
  // The sample's row must say that it was stopped by the video, and its iframe must be gone as
  // well.
  await expect(row('Gravel Psalm').getByRole('status')).toHaveText('Gravel Psalm · Stopped. Player unloaded.');
  await expect(page.locator('iframe')).toHaveCount(1);

  await page.getByRole('button', { name: 'More videos' }).click();
  await expect(page.getByText('2 more videos loaded.')).toBeVisible();
  await page.getByRole('link', { name: 'Open full release' }).click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Gravel Psalm in the yard');
  await expect(page.locator('iframe')).toHaveCount(0);
  await page.goto(`${town.url}/community/#/video/exit-sign-teaser`);
  await expect(page.getByText('This K.X TV release is unavailable.')).toBeVisible();
});

test('SoundCloud and YouTube samples play too, one after the other', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/event/rust-carnival');
  // The second round begins with the SoundCloud player still on the page, so its count of one
  // iframe also proves that the old player was replaced.
  for (const [act, service] of [
    ['The Long Receipts', 'SoundCloud'],
    ['Brass Knuckle Lunch', 'YouTube'],
  ]) {
    const play = page.getByRole('button', { name: `Play sample by ${act}` });
    await play.click();
    await page.getByRole('button', { name: `Load ${service} player` }).click();
    await play.click();
    await expect(page.getByText(`${act} · Playing on ${service}.`)).toBeVisible();
    await expect(page.locator('iframe')).toHaveCount(1);
  }
});
