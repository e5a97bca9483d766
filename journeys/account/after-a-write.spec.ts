/**
 * When the server has accepted a write but the page cannot be loaded again, people read that it is saved, and the page
 * stays.
 */
import { expect, test } from '../town.ts';

/**
 * All three tests look for this sentence inside the toast with `toContainText`, so the toast may
 * say more around it.
 */
const unrefreshed = 'Saved, but the page could not refresh.';

test('a form’s page stays when its own read fails', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/settings/visibility');
  const save = page.getByRole('button', { name: 'Save these settings' }).first();
  await expect(save).toBeVisible();
  // Set only once the button is visible: the page needs its opening read to get this far, and the
  // failure is meant for the read that follows the save.
  await town.trouble('503', 'GET /account/preferences');
  await save.click();
  await expect(page.locator('#toast')).toContainText(unrefreshed);
  await expect(save).toBeEnabled();
});

test('a removed photo is not reported as a failure', async ({ page, town }) => {
  await town.enter(page, 'mara.voss', '#/edit');
  // `dispatchEvent` hands the click straight to the element, without Playwright's wait for it to
  // be visible and uncovered. The confirming click further down is a real one.
  await page.locator('[data-action=remove-portfolio]').first().dispatchEvent('click');
  await town.trouble('503', 'GET /session');
  await page.locator('[data-action=confirm-remove-portfolio]').click();
  await expect(page.locator('#toast')).toContainText(unrefreshed);
});

test('taking back a save leaves the page, although it cannot be read again', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/saved');
  const saved = page.locator('main [data-action=save]');
  await expect(saved.first()).toBeVisible();
  await town.trouble('503', 'GET /saves');
  await saved.first().click();
  await expect(page.locator('#toast')).toContainText(unrefreshed);
  await expect(page.getByRole('link', { name: 'Find a show' })).toBeVisible();
});
