/*
 * Sends two private corrections, one from a show and one from a photo, and checks that each ends
 * on a page that shows the text just sent.
 */
import { expect, test } from '../town.ts';

test('a fan corrects her attendance and a photo’s credit, and lands on her cases', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/event/last-warm-night');
  await page.getByText('More show options').click();
  await page.getByRole('button', { name: 'Request attendance correction' }).click();
  // The form has to know the show it was opened from, so that the fan does not pick it again.
  await expect(page.getByLabel('Show for attendance correction')).toHaveValue('last-warm-night');
  await page.getByLabel('Requested attendance record').selectOption('yes');
  // An exact match is needed, since a label is otherwise found by any part of its text.
  await page.getByLabel('Details', { exact: true }).fill('I came in through the kitchen.');
  await page.getByRole('button', { name: 'send privately' }).click();
  await expect(page.getByText('Sent privately to K.X staff.')).toBeVisible();
  // Looking inside `main` makes sure that the text stands on the page itself and not in a form
  // left open above it.
  await expect(page.locator('main').getByText('I came in through the kitchen.')).toBeVisible();

  await page.goto(`${town.url}/community/#/event/last-warm-night`);
  await page.locator('[data-action=view-photo]').first().click();
  await page.getByText('More / report').click();
  await page.getByRole('button', { name: 'Request a credit correction' }).click();
  await page.getByLabel('No band pictured', { exact: true }).check();
  await page.getByLabel('Details', { exact: true }).fill('That is the caretaker.');
  await page.getByRole('button', { name: 'send privately' }).click();
  await expect(page.locator('main').getByText('That is the caretaker.', { exact: true })).toBeVisible();
});
