/*
 * Brings a stall from application to an acknowledged booth, going back and forth between the
 * vendor's page and the desk. The steps build on each other, and waiting for a toast after each
 * press keeps the next one from starting too early. The vendor's page is reloaded to pick up what
 * the desk has done.
 */
import type { Page } from '@playwright/test';
import sharp from 'sharp';
import { expect, test } from '../town.ts';

/**
 * The whole text of the toast is compared. Successive calls expect different words, so a toast
 * left over from the step before cannot pass for the new one.
 */
const press = async (page: Page, name: string, toast: string) => {
  await page.getByRole('button', { name, exact: true }).click();
  await expect(page.locator('#toast')).toHaveText(toast);
};

test('a vendor applies, accepts the agreement, and acknowledges the booth they were given', async ({
  page,
  browser,
  town,
}) => {
  await town.enter(page, 'mara.voss', '#/work/vending');
  await page.getByRole('link', { name: 'Apply for a vendor spot' }).click();
  await page.getByLabel('Name of your stall').fill('Voss Postcards');
  await page.getByLabel('What would you sell').fill('Postcards, $2.');
  // A tag for the GPS position is written into the JPEG. Without it, the later check for absent
  // photo data would prove nothing.
  const taken = sharp({ create: { width: 8, height: 8, channels: 3, background: 'red' } }).jpeg();
  const buffer = await taken.withExif({ IFD3: { GPSLatitudeRef: 'N' } }).toBuffer();
  await page.getByLabel('Photo of your stall').setInputFiles({ name: 'stall.jpg', mimeType: 'image/jpeg', buffer });
  await press(page, 'Send application', 'Application sent.');

  const desk = await (await browser.newContext()).newPage();
  await town.enter(desk, 'omar.b', '#/work/staff/vendors/exit-sign');
  await desk.getByText('Voss Postcards').click();
  const saving = desk.waitForEvent('download');
  await desk.getByRole('button', { name: 'Download stall.webp' }).click();
  const photo = await sharp(await (await saving).path()).metadata();
  // The location in the photo's data must not be uploaded.
  expect([photo.format, photo.exif]).toEqual(['webp', undefined]);
  await desk.getByLabel('Terms: fee').fill('One table, $15.');
  await press(desk, 'Offer agreement', 'Vendor offer sent.');

  await page.reload();
  await page.getByLabel('I accept version 1').check();
  await press(page, 'Accept agreement', 'Agreement accepted.');

  await desk.getByRole('link', { name: 'Vendor logistics' }).click();
  await press(desk, 'Confirm vendor', 'Vendor confirmed.');
  await expect(desk.locator('[data-vendor-step="setup"] > summary')).toBeFocused();
  // The bare 6 is an evening hour, which the vendor later reads as 6:00 PM.
  await desk.getByLabel('Arrive at').fill('6');
  await desk.getByRole('textbox', { name: 'Booth', exact: true }).fill('Under the lamp');
  await press(desk, 'Assign booth', 'Booth assigned.');
  await press(desk, 'Save setup', 'Setup saved.');
  await press(desk, 'Share setup card', 'Setup card marked shared.');
  await desk.context().close();

  await page.reload();
  await expect(page.getByText('Under the lamp')).toBeVisible();
  await expect(page.getByText('6:00 PM', { exact: true })).toBeVisible();
  await press(page, 'Acknowledge setup', 'Setup acknowledged.');
});
