/*
 * Checks the public pages of a band and a venue as their managers use them: players, reposts,
 * photo choices and the viewer that opens over the page. Changes made in one place are looked for
 * in another, such as a photo chosen in the list and then shown on the page, or a repost made in
 * the viewer. The counts rely on the reposts that the town starts with, so each test states the
 * number it expects before it goes on.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../town.ts';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click();

test('a band’s page plays, pages through its reposts and shows what its photo menu saved', async ({ page, town }) => {
  await town.enter(page, 'marisol', '#/band/velvet-hinge/media');
  await press(page, 'Play sample by Velvet Hinge');
  await press(page, 'Load Spotify player');
  await expect(page.locator('.kx-music-state')).toContainText('Ready.');
  await press(page, 'Watch video');
  await press(page, 'Load YouTube player');
  await expect(page.getByText('Player ready. Use YouTube’s controls to play.')).toBeVisible();
  // Both players were loaded in turn, so a single iframe shows that the video replaced the sample.
  await expect(page.locator('iframe')).toHaveCount(1);

  const reposts = page.locator('.page-repost');
  await press(page, 'load older reposts');
  await expect(reposts).toHaveCount(6);
  await reposts.first().getByRole('button', { name: 'remove repost' }).click();
  await expect(reposts).toHaveCount(5);

  await page.getByRole('link', { name: 'tagged photos + reposts' }).click();
  const card = page.locator('.page-tagged[data-id="hinge-3"]');
  await card.getByLabel('feature on this page').check();
  await card.getByRole('button', { name: 'profile photo' }).click();
  // Both choices for the photo go out in one save. The profile picture and the last of the three
  // featured photos then show that each one arrived.
  await press(page, 'save photo choices');
  await expect(page.getByText('all choices saved')).toBeVisible();
  await page.getByRole('link', { name: /Band Page/ }).click();
  await expect(page.locator('.profile-identity img')).toHaveAttribute('src', /hinge-3/);
  await page.locator('.page-featured-grid [data-action=view-photo]').last().click();
  await expect(page.getByRole('dialog')).toContainText('3 of 3');
});

test('a band’s first repost appears behind the viewer', async ({ page, town }) => {
  await town.enter(page, 'marisol', '#/band/velvet-hinge/media');
  await press(page, 'load older reposts');
  // Waiting for the count before each click keeps the loop from pressing a button on a card that
  // is about to vanish. It runs from 6 down to 1, and the last click leaves none.
  for (let left = 6; left > 0; left--) {
    await expect(page.locator('.page-repost')).toHaveCount(left);
    await page.locator('.page-repost').first().getByRole('button', { name: 'remove repost' }).click();
  }
  await expect(page.getByText('No portfolio reposts yet.')).toBeVisible();
  await page.reload();
  await press(page, 'repost to a page');
  // The page behind starts with no reposts at all, so the list has to appear there and not merely
  // grow.
  await press(page, 'repost to Velvet Hinge');
  await expect(page.locator('.page-repost')).toBeVisible();
});

test('a venue reposts from the viewer, and asks for a credit to be corrected', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/venue/corner-cellar');
  await page.locator('.page-featured-grid [data-action=view-photo][data-id="hinge-7"]').click();
  await press(page, 'repost to Corner Cellar');
  await expect(page.locator('.page-repost')).toHaveCount(2);
  await page.getByText('More / report').click();
  await press(page, 'Request a credit correction');
  // The form must carry over the photo that was open in the viewer, so that the request is about
  // the right one.
  await expect(page.getByAltText('Photo for credit correction')).toHaveAttribute('src', /hinge-7/);
  const band = page.getByRole('combobox', { name: 'Band in photo' });
  await band.fill('Marrow');
  // Enter takes the matching band, as typed text alone is only a search.
  await band.press('Enter');
  await page.getByLabel('Details').fill('That is Marrow.');
  await press(page, 'send privately');
  await expect(page).toHaveURL(/#\/cases\//);
  await expect(page.getByText('That is Marrow.').first()).toBeVisible();
});
