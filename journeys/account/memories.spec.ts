/*
 * Follows a memory from the journal form to the eyes of another member. The first test makes its
 * own pictures, meets the photo limit and a failed save, and then changes the audience in the
 * settings while a second member, in a separate context, looks at the profile. The second test
 * edits an existing memory and checks where the reader is left when the form closes.
 */
import { expect, test } from '../town.ts';

test('a featured memory is seen by those it is meant for', async ({ page, town, browser }) => {
  // The pictures are drawn in the browser, so no image files are needed, and the two colors give
  // them different content. `split(',')[1]` drops the head of the data URL and leaves the base64
  // part, which becomes a buffer further down.
  const pictures = await page.evaluate(() =>
    ['tomato', 'teal'].map((color) => {
      const canvas = document.createElement('canvas');
      canvas.width = canvas.height = 40;
      const pen = canvas.getContext('2d') as CanvasRenderingContext2D;
      pen.fillStyle = color;
      pen.fillRect(0, 0, 40, 40);
      return canvas.toDataURL().split(',')[1] as string;
    }),
  );
  await town.enter(page, 'juno.park', '#/journal');
  await page.getByText('Add a historical memory').click();
  const memory = page.locator('[data-show-memory=""]');
  await memory.getByLabel('Show name').fill('The flood show');
  await memory.getByLabel('What do u remember?').fill('Ankle deep, nobody left.');
  const files = pictures.map((data, at) => ({
    name: `${at}.png`,
    mimeType: 'image/png',
    buffer: Buffer.from(data, 'base64'),
  }));
  const choice = memory.locator('[name=memoryFiles]');
  const save = memory.getByRole('button', { name: 'Save memory' });
  // Nine copies of one picture are one more than the limit of 8. The refusal comes on saving, and
  // the next `setInputFiles` replaces the nine in the input instead of adding to them.
  await choice.setInputFiles(Array.from({ length: 9 }, () => files[0] as (typeof files)[number]));
  await save.click();
  await expect(memory).toContainText('Keep up to 8 photos per memory.');
  await choice.setInputFiles(files);
  await memory.getByLabel('Feature this memory on my profile').check();
  await memory.getByLabel('Include these photos with the featured memory').check();
  await town.trouble('503', 'PUT /show-journal');
  // Counting starts before the first save. That save uploads both pictures and then fails at the
  // journal itself; the second must use what is already uploaded. The list therefore ends at 2,
  // where sending the pictures again would make it 4.
  const uploads: string[] = [];
  page.on('request', (request) => void (request.url().endsWith('/uploads') && uploads.push(request.url())));
  await save.click();
  await expect(memory).toContainText('out of service');
  await save.click();
  await expect(page.locator('#toast')).toHaveText('Memory saved.');
  expect(uploads).toHaveLength(2);

  // A context of its own keeps the guest's session apart, so that Juno can change the settings in
  // one window while `booker` looks on in the other.
  const guest = await (await browser.newContext()).newPage();
  const seen = guest.locator('.profile-module').filter({ hasText: 'The flood show' });
  const share = async (audience: string) => {
    await page.goto('/community/#/settings/visibility');
    await page.locator('[name=attendance]').selectOption(audience);
    await page.getByRole('button', { name: 'Save these settings' }).click();
    // The note has to appear before `share` returns, or the guest could load the profile while the
    // old audience still holds.
    await expect(page.locator('[data-saved-note]', { hasText: 'Settings saved.' })).toBeVisible();
  };
  await share('everyone');
  await town.enter(guest, 'booker', '#/profile/juno.park');
  await expect(seen.locator('img')).toHaveCount(2);
  await share('only_you');
  await guest.reload();
  // Wait for the profile to be drawn: the memory is also absent from a page that is still loading.
  await expect(guest.getByRole('heading', { name: 'Juno Park' })).toBeVisible();
  await expect(seen).toHaveCount(0);
});

test('a memory that was changed is still on the screen once its long form has closed', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/journal');
  const entry = page.locator('.journal-entry', { hasText: 'Laundry Day No. 111' });
  await entry.getByText('Edit memory').click();
  await entry.getByLabel('What do u remember?').fill('Nobody took their socks home.');
  await entry.getByRole('button', { name: 'Save memory' }).click();
  await expect(page.locator('#toast')).toHaveText('Memory saved.');
  await expect(entry.locator('.journal-note')).toHaveText('Nobody took their socks home.');
  // Closing the long form makes the page shorter, which can leave the reader somewhere else. It is
  // not enough that the note exists; it must be within the visible part of the window.
  await expect(entry.locator('.journal-note')).toBeInViewport();
});
