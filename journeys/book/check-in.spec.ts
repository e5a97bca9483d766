/** A member shows their code, and the door lets them in. */
import { checkIn } from '../operations/at-the-door.ts';
import { expect, test } from '../town.ts';

// Two sessions run side by side here. browser.newPage() opens the door in a browser context of its
// own, so entering as tomas.r leaves nadia.p's open dialog as it was. Between reading the code and
// the status 'Check-in verified', nothing touches the member's page.
test('the dialog hears of the admission by itself, and the show and the book follow', async ({
  page,
  town,
  browser,
}) => {
  await town.enter(page, 'nadia.p', '#/book');
  await page.getByRole('button', { name: 'Check-in code' }).click();
  const dialog = page.getByRole('dialog', { name: 'Your Check-In Code' });
  await expect(dialog.getByRole('status')).toHaveText('Ready to scan');
  // An image that failed to load still has the img role but a naturalWidth of 0, so this waits for
  // a picture that was really decoded.
  await expect(dialog.getByRole('img')).not.toHaveJSProperty('naturalWidth', 0);
  const code = await dialog.locator('.backup-code').innerText();
  const door = await browser.newPage();
  await town.enter(door, 'tomas.r', '#/show-day/low-tide-signal');
  await door.getByText('Member check-in by code').click();
  await checkIn(door, code);
  await expect(door.getByText('Door activity synced.')).toBeVisible();
  await door.close();
  await expect(dialog.getByRole('status')).toHaveText('Check-in verified');
  await dialog.getByRole('link', { name: 'View show' }).click();
  await expect(page.getByText('Check-in verified')).toBeVisible();
  await page.goto('/community/#/book/~/contents');
  await expect(page.locator('[data-action="sticker-open"]').first()).toBeVisible();
  await page.getByRole('link', { name: 'My page', exact: true }).click();
  await expect(page.locator('.verified-history')).toContainText('Low Tide Signal');
});

test('a code runs out by the server’s clock, whatever the device says', async ({ page, town }) => {
  // The device runs 20 minutes ahead. Measured against that clock a fresh code would look long
  // expired, yet the dialog must still show four or five minutes left.
  await page.clock.install({ time: Date.now() + 20 * 60_000 });
  await town.enter(page, 'nadia.p', '#/event/low-tide-signal');
  await page.getByRole('button', { name: 'Show my check-in code' }).click();
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText(/Expires in [45]:/);
  // With the community requests cut off, the expiry has to come from the page's own countdown.
  // Going 5 minutes 10 seconds forward passes the end of a code that showed 5:00 or 4:59.
  await page.route('**/api/community/**', (route) => route.abort());
  await page.clock.fastForward('05:10');
  await expect(dialog.getByRole('status')).toHaveText('Code expired');
});
