/*
 * Follows signed-in members through what surrounds the pages, the navigation, menu and error
 * pages, and through settings forms that must not lose what was typed. Every test signs in with
 * `town.enter` first. Where `town.trouble` makes the server fail, the test then repeats the same
 * step without any reset and expects it to succeed.
 */
import { expect, test } from './town.ts';

test('a member finds the five sections, their menu and their identities', async ({ page, town }) => {
  await town.enter(page, 'marisol', '#/context');
  const sections = page.getByRole('navigation', { name: 'Community navigation' });
  // The list asks for exactly five links in this order. Patterns leave room for other text in a
  // link, such as a count.
  await expect(sections.getByRole('link')).toHaveText([/Shows/, /Scene/, /Updates/, /My page/, /Sticker Book/]);
  await expect(page.locator('[data-online-count]')).toHaveText(/^\d+ online$/);
  await expect(page.locator('[data-notification-count]')).toHaveText('1');

  const menu = page.locator('.navigation-member');
  await menu.locator('summary').click();
  await menu.getByLabel('Publishing identity').selectOption({ label: 'Velvet Hinge' });
  await expect(menu).not.toHaveAttribute('open');
  // Choosing an identity has closed the menu, so it is opened again to read the result.
  await menu.locator('summary').click();
  await expect(menu).toContainText('Acting as Velvet Hinge');
  await page.keyboard.press('Escape');
  await expect(menu.locator('summary')).toBeFocused();

  // The page that stands knows of the change: its own next save is not refused.
  await page.reload();
  await menu.locator('summary').click();
  await expect(menu).toContainText('Acting as Velvet Hinge');
  await menu.getByRole('button', { name: 'Sign out' }).click();
  await expect(page.getByRole('heading', { name: 'Join K.X Community' })).toBeVisible();
  // The browser's history must not bring the member's page back after signing out.
  await page.goBack();
  await expect(page.getByText('@marisol')).toHaveCount(0);
});

test('an address that names nothing and a server that is away are said plainly', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/nowhere');
  await expect(page.getByRole('heading', { name: 'Page not found' })).toBeVisible();
  await town.trouble('not-json');
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Community Unavailable' })).toBeVisible();
  await expect(page.locator('main')).toContainText('Community accounts are not running on this host yet.');
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Page not found' })).toBeVisible();
});

test('what is half typed survives a refused move, a failed save and a conflict', async ({ page, town, context }) => {
  await town.enter(page, 'juno.park', '#/settings');
  const name = page.locator('#settings-form [name=username]');
  await name.fill('juno.parkk');
  // The handler has to be there before the click that raises the question. Dismissing it means to
  // stay, so both the address and the typing must be unchanged.
  page.once('dialog', (question) => question.dismiss());
  await page.getByRole('link', { name: 'Scene', exact: true }).click();
  await expect(name).toHaveValue('juno.parkk');
  await expect(page).toHaveURL(/#\/settings$/);

  const save = page.locator('#settings-form button[type=submit]');
  await page.locator('#settings-form [name=currentPassword]').fill('made in morvane');
  await town.trouble('503', 'POST /settings');
  await save.click();
  await expect(page.locator('#settings-form')).toContainText('out of service');
  await expect(name).toHaveValue('juno.parkk');
  // Nothing is typed again before this press. It can only succeed with the name and password that
  // the form kept after the failure.
  await save.click();
  await expect(page.locator('#toast')).toHaveText('Account settings updated.');

  // Two windows of one member: the second to save is told, keeps the typing and can save again.
  const other = await context.newPage();
  await other.goto(`${town.url}/community/#/settings/privacy`);
  await page.goto(`${town.url}/community/#/settings/privacy`);
  const form = '[data-account-settings="visibility"]';
  // Both windows are loaded and changed before either one saves. When `other` has saved
  // `followers`, `page` still builds on the earlier state, and its `private` meets the conflict.
  for (const [tab, audience] of [
    [other, 'followers'],
    [page, 'private'],
  ] as const) {
    await tab.locator(`${form} select`).first().selectOption(audience);
  }
  await other.locator(`${form} button[type=submit]`).click();
  await expect(other.locator('#toast')).toBeVisible();
  await page.locator(`${form} button[type=submit]`).click();
  await expect(page.locator(form)).toContainText('changed elsewhere');
  await expect(page.locator(`${form} select`).first()).toHaveValue('private');
  // The same press that was just refused now goes through, without a reload or a new choice.
  await page.locator(`${form} button[type=submit]`).click();
  await expect(page.locator('#toast')).toBeVisible();
});
