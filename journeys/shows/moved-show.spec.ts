/*
 * Checks that a new date withdraws the consent to publish set times, and that giving it again
 * before saving makes them public.
 */
import { expect, test } from '../town.ts';

test('moving a show unticks its set times, and ticking them again publishes them', async ({ page, town }) => {
  await town.enter(page, 'ida.g', '#/event-edit/rust-carnival');
  const publish = page.getByLabel('Publish these times as the public schedule for this date and lineup');
  await expect(publish).toBeChecked();
  // Counted from the current year, so the new date lies ahead whenever the test runs.
  await page.getByLabel('Date', { exact: true }).fill(`${new Date().getFullYear() + 2}-03-05`);
  await expect(publish).not.toBeChecked();
  await publish.check();
  await page.getByLabel('Change note').fill('The shed is taken.');
  await page.getByRole('button', { name: 'Save show' }).click();
  await expect(page.getByText('Previous dates:')).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Public set times' })).toBeVisible();
});
