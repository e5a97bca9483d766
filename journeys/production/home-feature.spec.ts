/*
 * Follows one show from a promoter's request to a slide on the public home page. The promoter
 * sends a video and a text, an administrator copies the request into a layout draft, and saving
 * that draft makes the slide appear. On both sides a file above the size limit is tried first.
 */
import { Buffer } from 'node:buffer';
import { writeFileSync } from 'node:fs';
import { expect, test } from '../town.ts';

test('a promoter asks for a place on the home page, and the show becomes a slide', async ({ page, town }) => {
  await page.goto('/');
  const slide = page.locator('[data-feature-id="nineteen-songs"]');
  // Another show's slide is waited for first. Without it a count of zero could simply mean that
  // the slides were not drawn yet.
  await expect(page.locator('[data-feature-id="rust-carnival"]')).toBeAttached();
  await expect(slide).toHaveCount(0);

  await town.enter(page, 'ines.k', '#/context');
  await page.getByRole('combobox', { name: 'Show', exact: true }).fill('nineteen');
  await page.getByRole('option', { name: /Nineteen Songs/ }).click();
  await page.getByRole('link', { name: 'Phases' }).click();
  await expect(page.getByRole('heading', { name: 'Nineteen Songs' })).toBeVisible();
  await page.locator('.guide-steps [data-phase="promo"]').click();
  const panel = page.locator('[data-promoter-feature]');
  await panel.getByText('Request a homepage feature').click();

  const film = panel.getByLabel('Choose main video');
  const tooLarge = test.info().outputPath('all-night.mp4');
  // 17 × 1,048,576 is 17,825,792 bytes, one megabyte above the 16 MB limit. The file is on disk,
  // so the administrator's page can try it as well.
  writeFileSync(tooLarge, Buffer.alloc(17 * 1_048_576));
  await film.setInputFiles(tooLarge);
  await panel.getByRole('button', { name: 'Save main video' }).click();
  await expect(panel.getByText('Choose a file up to 16 MB.')).toBeVisible();
  await film.setInputFiles('preview/art/clips/train.mp4');
  await panel.getByRole('button', { name: 'Save main video' }).click();
  await expect(panel.getByText('Material saved.')).toBeVisible();
  await panel.getByLabel('What should we highlight?').fill('All nineteen.');
  await panel.getByRole('button', { name: 'Send feature request' }).click();
  await expect(page.locator('#toast')).toHaveText('Feature request sent.');
  await expect(panel.getByText('Awaiting K.X review')).toBeVisible();

  await town.enter(page, 'sol', '#/admin/homepage-feature/requests');
  const request = page.locator('form').filter({ hasText: 'All nineteen.' });
  await request.getByRole('button', { name: 'Approve and copy to layout draft' }).click();
  // Approving fills the draft and leaves the public layout as it was until the draft is saved.
  await expect(page.getByText('Current homepage layout: Regular listing')).toBeVisible();
  await expect(page.getByRole('combobox', { name: 'Layout' })).toHaveValue('feature');
  await page.getByLabel('Main video (16 MB max)').setInputFiles(tooLarge);
  // Both video fields have a button of this name: the first belongs to the main video, the last to
  // the additional one.
  await page.getByRole('button', { name: 'Upload video' }).first().click();
  await expect(page.getByText('Choose a main video under 16 MB.')).toBeVisible();
  await page.getByLabel('Additional video (16 MB max)').setInputFiles('preview/art/clips/train.mp4');
  await page.getByRole('button', { name: 'Upload video' }).last().click();
  await expect(page.getByText('Additional video uploaded to draft.')).toBeVisible();
  await page.getByRole('checkbox', { name: 'Additional video' }).check();
  await page.getByRole('button', { name: 'Save homepage layout' }).click();
  await expect(page.getByText('is chosen but not uploaded yet. Upload or remove it first.')).toBeVisible();
  // The main video that was refused is still chosen in its field. It blocks saving until it is
  // removed.
  await page.getByRole('button', { name: 'Remove file' }).click();
  await page.getByRole('button', { name: 'Save homepage layout' }).click();
  await expect(page.getByText('Homepage layout saved.')).toBeVisible();
  await page.goto('/');
  await expect(slide.getByRole('heading', { name: 'Nineteen Songs' })).toBeAttached();
  await expect(slide.locator('video')).toHaveCount(1);
});
