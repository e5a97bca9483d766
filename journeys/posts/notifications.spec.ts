/*
 * Follows notifications from sending to reading, muting and unmuting, with the unread badge as the
 * main measure. The badge is compared with a number read during the test, so the tests do not
 * depend on how many notices the fan starts with. The broadcast test signs the main page in as
 * different people in turn, while a second page stays with the fan.
 */
import { expect, test } from '../town.ts';

test('an administrator’s broadcast reaches a fan, who cannot open the staff pages', async ({ page, browser, town }) => {
  const badge = page.locator('[data-notification-count]');
  await town.enter(page, 'juno.park', '#/notifications/delivery');
  await expect(page.getByRole('alert')).toHaveText('This is for full administrators.');
  await expect(page.getByRole('button', { name: 'Try again' })).toBeVisible();
  // Read once the refusal is on the page, because textContent returns the value of the moment and
  // does not wait for a later one.
  const before = Number(await badge.textContent());
  // A page made by the browser gets its own context, so it stays signed in as the fan when the
  // main page changes to the administrator.
  const open = await browser.newPage();
  await town.enter(open, 'juno.park', '#/notifications');
  await expect(open.getByText(`${before} unread`, { exact: true })).toBeVisible();

  await town.enter(page, 'sol', '#/notifications');
  await page.getByRole('link', { name: 'Admin broadcast' }).click();
  await page.getByLabel('Message').fill('Bring a coat: the Tin has no heating.');
  await page.getByLabel('Why this audience needs it').fill('It is cold.');
  await page.getByRole('button', { name: 'Preview audience' }).click();
  await expect(page.getByRole('heading', { name: 'Review before sending' })).toBeFocused();
  await expect(page.getByText(/^\d+ included · \d+ excluded$/)).toBeVisible();
  // The first answer is lost, so the administrator sends again. The fan's badge later settles
  // whether that made two broadcasts: from 4 it must go to 5, not 6.
  await town.trouble('lost-answer', 'POST /notifications/broadcast/send');
  await page.getByRole('button', { name: 'Send this broadcast' }).click();
  await expect(page.getByText('Your choices are still here.')).toBeVisible();
  await page.getByRole('button', { name: 'Send this broadcast' }).click();
  await expect(page.getByText(/^Broadcast sent to \d+ members\.$/)).toBeVisible();

  // This page already shows the notifications, so the click has to fetch the new row without a
  // change of address.
  await open.getByTitle('Notifications').click();
  await expect(open.locator('.notification-row').first()).toContainText('Bring a coat');

  await town.enter(page, 'juno.park');
  await expect(badge).toHaveText(String(before + 1));
  await page.getByTitle('Notifications').click();
  await page.getByRole('link', { name: 'Bring a coat: the Tin has no heating.' }).click();
  await expect(page.getByText('Why u got this: It is cold.')).toBeVisible();
  // Opening the notice counts as reading it, which brings the badge back to where it began.
  await expect(badge).toHaveText(String(before));
});

test('a fan finds the news of a saved show, mutes the show and changes her mind', async ({ page, town }) => {
  const badge = page.locator('[data-notification-count]');
  await town.enter(page, 'juno.park', '#/notifications');
  await page.getByText('Search & filter updates').click();
  await page.getByRole('searchbox', { name: 'Search' }).fill('no such thing');
  await page.getByRole('button', { name: 'Apply filters' }).click();
  await expect(page.getByRole('heading', { name: 'No updates match these filters' })).toBeVisible();
  await page.getByRole('link', { name: 'Clear filters' }).click();
  await page.getByRole('link', { name: /^Doom & Dumplings changed/ }).click();
  await expect(page.locator('.notification-change').first()).toContainText('Now 7:30 PM');

  // Taken after the notice was opened. If it is 3, marking unread gives 4, muting the show gives 3
  // again, and unmuting gives 4: a muted notice leaves the count but keeps its unread state.
  const read = Number(await badge.textContent());
  await page.getByRole('button', { name: 'Mark unread' }).click();
  // The button gives way to its opposite, and keyboard focus must not be lost in the exchange.
  await expect(page.getByRole('button', { name: 'Mark read' })).toBeFocused();
  await expect(badge).toHaveText(String(read + 1));
  await page.getByText('Mute this show or source').click();
  await page.getByRole('button', { name: 'Mute Doom & Dumplings' }).click();
  await expect(badge).toHaveText(String(read));

  await page.goto(`${town.url}/community/#/settings`);
  await page
    .getByRole('navigation', { name: 'Settings sections' })
    .getByRole('link', { name: 'Notifications' })
    .click();
  // Filled in before the unmute and saved after it, so the unmute must not wipe an unsaved entry.
  await page.getByLabel('Time zone').fill('America/Phoenix');
  await page.locator('[data-notice-unmute="event:doom-dumplings"]').click();
  await expect(badge).toHaveText(String(read + 1));
  await page.getByRole('button', { name: 'Save notification preferences' }).click();
  await expect(page.getByText('Notification preferences saved.')).toBeVisible();
  // After a reload the value can no longer come from what was typed, so it must have been saved.
  await page.reload();
  await expect(page.getByLabel('Time zone')).toHaveValue('America/Phoenix');
});
