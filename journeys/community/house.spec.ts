/*
 * Plays through the frame of the community page in a browser: its navigation, the menus that close
 * on Escape, the account menu, the error pages and the settings forms. Each test signs somebody in
 * through `town.enter` and then works with what the page shows. Where two windows are needed, the
 * second one comes from the same browser context, so both share the cookies and with them the
 * session. The steps of a test build on one another: a choice saved in one window is what makes
 * the other window's choice out of date.
 */
import type { Locator } from '@playwright/test';
import { expect, test } from '../town.ts';

test('a member finds the five sections, their menu and their identities', async ({ page, town }) => {
  await town.enter(page, 'marisol', '#/context');
  const sections = page.getByRole('navigation', { name: 'Community navigation' });
  // An array checks the number of links and their order too, so a sixth section or two swapped
  // ones would fail. The patterns leave room for other text in a link.
  await expect(sections.getByRole('link')).toHaveText([/Shows/, /Scene/, /Updates/, /My page/, /Sticker Book/]);
  await expect(page.locator('[data-online-count]')).toHaveText(/^\d+ online$/);
  // The pattern takes 1 to 99. A count of 0 fails, so this member needs something unread from the
  // start.
  await expect(page.locator('[data-notification-count]')).toHaveText(/^[1-9]\d?$/);

  const menu = page.locator('.navigation-member');
  await menu.locator('summary').click();
  await menu.getByLabel('Publishing identity').selectOption({ label: 'Velvet Hinge' });
  // The menu closes by itself once the choice is made. Waiting for that matters, because the next
  // click on the summary toggles: on a menu that is still open it would close it.
  await expect(menu).not.toHaveAttribute('open');
  await menu.locator('summary').click();
  await expect(menu).toContainText('Acting as Velvet Hinge');
  await page.keyboard.press('Escape');
  await expect(menu.locator('summary')).toBeFocused();

  // The open page knows of the change, so its own next save is not refused.
  await page.reload();
  // The reload has closed the menu and dropped what the page held in memory, so the name found now
  // must have been kept outside it.
  await menu.locator('summary').click();
  await expect(menu).toContainText('Acting as Velvet Hinge');
  await menu.getByRole('button', { name: 'Sign out' }).click();
  await expect(page.getByRole('heading', { name: 'Join K.X Community' })).toBeVisible();
  // The next person to sign in is not taken to this member's page.
  await expect(page).toHaveURL(/#\/me$/);
  await page.goBack();
  await expect(page.getByText('@marisol')).toHaveCount(0);
});

test('the menus of a page close on Escape and give the focus back', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/me');
  // The check for the open attribute before the key press proves that Escape had something to
  // close. Without it, a menu that never opened would pass.
  const closes = async (menu: Locator) => {
    await menu.locator('summary').click();
    await expect(menu).toHaveAttribute('open');
    await page.keyboard.press('Escape');
    await expect(menu).not.toHaveAttribute('open');
    await expect(menu.locator('summary')).toBeFocused();
  };
  await closes(page.locator('.my-tools details'));
});

test('two windows of one member know of each other', async ({ page, town, context }) => {
  await town.enter(page, 'marisol');
  const other = await context.newPage();
  await other.goto(`${town.url}/community/#/shows`);
  // Chooses an identity and returns the menu, so that the caller can tell a choice that went
  // through (the menu closes) from one that was held back (an alert appears in it). An open
  // details element has the attribute with an empty value, which is falsy, hence the comparison
  // with null. An open menu is not clicked, since that would close it.
  const publishAs = async (window: typeof page, label: string) => {
    const menu = window.locator('.navigation-member');
    if ((await menu.getAttribute('open')) === null) await menu.locator('summary').click();
    await menu.getByLabel('Publishing identity').selectOption({ label });
    return menu;
  };
  await expect(await publishAs(page, 'Velvet Hinge')).not.toHaveAttribute('open');
  // This choice would undo one that the member has not seen, so the current one is shown first.
  const menu = await publishAs(other, 'Velvet Hinge');
  await expect(menu).toContainText('Acting as Velvet Hinge');
  await expect(menu.getByRole('alert')).toContainText('changed this elsewhere');
  // The same window has now shown the current identity, so its next choice goes through and closes
  // the menu.
  await expect(await publishAs(other, 'Marisol Vega')).not.toHaveAttribute('open');

  await page.locator('.navigation-member summary').click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await expect(page.getByRole('heading', { name: 'Join K.X Community' })).toBeVisible();
  // Nothing is pressed or reloaded in the other window here. It has to learn of the sign-out by
  // itself.
  await expect(other.getByRole('heading', { name: 'Join K.X Community' })).toBeVisible();
  await expect(other.getByText('@marisol')).toHaveCount(0);
});

test('an address that names nothing and a server that is away are said plainly', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/nowhere');
  await expect(page.getByRole('heading', { name: 'Page not found' })).toBeVisible();
  // Set after the sign-in and before the reload, so that it is the reload whose session request
  // gets an unreadable answer.
  await town.trouble('not-json', 'GET /session');
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Community Unavailable' })).toBeVisible();
  await expect(page.locator('main')).toContainText('Community accounts are not running on this host yet.');
  // Whichever page the member opens next, the server is asked again.
  await page.getByRole('link', { name: 'Shows', exact: true }).click();
  await expect(page.getByRole('heading', { name: 'Upcoming Shows' })).toBeVisible();
});

test('what is half typed survives a refused move, a failed save and a conflict', async ({ page, town, context }) => {
  await town.enter(page, 'juno.park', '#/settings/account');
  const email = page.getByLabel('Email', { exact: true });
  await email.fill('juno@example.com');
  // The listener has to stand before the click that raises the question. It serves one dialog;
  // dismissing means staying, so the address below is still that of the account settings.
  page.once('dialog', (question) => question.dismiss());
  await page.getByRole('link', { name: 'Scene', exact: true }).click();
  await expect(page).toHaveURL(/#\/settings\/account$/);
  await page.getByRole('textbox', { name: 'Current password' }).fill('made in morvane');
  await town.trouble('503', 'POST /settings');
  await page.getByRole('button', { name: 'Save these settings' }).click();
  await expect(page.locator('#settings-form')).toContainText('out of service');
  await expect(email).toHaveValue('juno@example.com');
  // This time the question is accepted, which gives up the unsaved address and lets the move to
  // the next settings page happen.
  page.once('dialog', (question) => question.accept());
  await page.getByRole('link', { name: 'My visibility' }).click();

  // The same member in two windows: the second one to save is told of the first, keeps the choice and can save it
  // again.
  const other = await context.newPage();
  await other.goto(`${town.url}/community/#/settings/visibility`);
  // Locators search the page anew at each use, so these stay valid when a form is redrawn, and
  // also after the reload at the end.
  const choices = (window: typeof page) => ({
    attendance: window.locator('[name=attendance]'),
    save: window.getByRole('button', { name: 'Save these settings' }),
    form: window.locator('[data-account-settings="visibility"]'),
  });
  const here = choices(page);
  const there = choices(other);
  // Both windows have to hold the same starting state before either saves. The other one then
  // saves first, which makes this one the late one.
  await here.attendance.selectOption('only_you');
  await there.attendance.selectOption('everyone');
  await there.save.click();
  await expect(other.locator('[data-saved-note]', { hasText: 'Settings saved.' })).toBeVisible();
  await here.save.click();
  await expect(here.form).toContainText('changed elsewhere');
  await expect(here.attendance).toHaveValue('only_you');
  // The second press, after the notice, is taken. The reload of the other window then shows that
  // “only_you” has replaced the “everyone” it had saved itself.
  await here.save.click();
  await expect(page.locator('[data-saved-note]', { hasText: 'Settings saved.' })).toBeVisible();
  await other.reload();
  await expect(there.attendance).toHaveValue('only_you');
});
