/*
 * Edits a profile, then looks at profiles as others see them. The long first test takes one draft
 * through field errors, a bio that is too long, a change of style and a broken connection; the
 * draft has to survive all of it until a later save succeeds and a reload shows the result. The
 * two short tests open finished pages, one as another member and one through the member's own
 * visitor view.
 */
import { expect, test } from '../town.ts';

test('a member makes a page that looks like them, through every mishap', async ({ page, town }) => {
  await town.enter(page, 'mara.voss', '#/edit');
  const card = page.getByRole('region', { name: 'Live profile editor' });
  const status = page.locator('[data-draft-status]');
  const save = page.getByRole('button', { name: 'Save changes' });
  const write = async (bio: string) => {
    await page.getByText('Edit bio', { exact: true }).click();
    await page.getByRole('textbox', { name: 'Bio' }).fill(bio);
  };

  const name = page.getByLabel('Display name');
  const username = page.getByLabel('Unique username');
  await page.getByText('Name + username', { exact: true }).click();
  await name.fill('');
  await username.fill('');
  await save.click();
  // Two emptied fields make "Check 2 fields", and each name in the summary is a way to its field:
  // pressing it must put the focus there.
  const summary = page.getByRole('alert').filter({ hasText: 'Check 2 fields' });
  await summary.getByRole('button', { name: 'Display name' }).click();
  await expect(name).toBeFocused();
  await name.fill('Mara Voss');
  await username.fill('mara.voss');

  // One character over the limit of 1,200. The letters carry no formatting, so the length is
  // exactly what is typed.
  await write('x'.repeat(1201));
  await save.click();
  await expect(page.locator('#profile-form')).toContainText(
    'Keep your bio to 1,200 characters including formatting. Your changes have not been saved.',
  );
  await write('I photograph the last bus home.');
  // The card shows the new bio before anything is saved, while the status line still says that the
  // changes are unsaved.
  await expect(card).toContainText('I photograph the last bus home.');
  await expect(status).toHaveText('Unsaved changes');

  await page.getByRole('tab', { name: 'Style' }).click();
  await card.getByText('Card frame').click();
  await card.getByRole('button', { name: 'Clean edge' }).click();
  // The button is called "Clean edge", but the value it sets is `plain`. The same value is looked
  // for on the finished page after the reload.
  await expect(card).toHaveAttribute('data-frame', 'plain');

  await town.trouble('hang-up', 'PUT /profile');
  await save.click();
  // The failed save must leave both the bio and the frame in the draft: the next click sends them
  // without anything being entered again, and only then does the address change to `#/me`.
  await expect(status).toHaveText('Failed · unsaved changes kept');
  await save.click();
  await expect(page).toHaveURL(/#\/me$/);
  await expect(page.getByText('Profile saved.', { exact: true })).toBeVisible();

  // After a reload nothing is left of the editor's state, so what the page shows now has been read
  // from the server.
  await page.reload();
  const own = page.locator('.profile-canvas');
  await expect(own).toContainText('I photograph the last bus home.');
  await expect(own).toHaveAttribute('data-frame', 'plain');
});

test('a visitor looks through a photographer’s page', async ({ page, town }) => {
  await town.enter(page, 'theo.l', '#/profile/mara.voss');
  await expect(page.getByRole('heading', { name: 'Mara Voss' })).toBeVisible();
  await page.getByText('View portfolio photos + credits').click();
  const on = page.getByRole('button', { name: 'Next portfolio photos' });
  const back = page.getByRole('button', { name: 'Previous portfolio photos' });
  await expect(back).toBeDisabled();
  await on.click();
  // At the first photos there is nothing to go back to, so the way back is closed. One step on has
  // to open it.
  await expect(back).toBeEnabled();
  await page.getByText(/^view \d+ more shows$/).click();
  // The number in the link is left open by the pattern. What counts is that the list no longer has
  // five entries once the link is pressed.
  await expect(page.locator('.verified-history li')).not.toHaveCount(5);
});

test('the view as a visitor names the member’s favorite bands', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/settings/visitor');
  await expect(page.locator('.profile-rotation')).toContainText('Kite Hospital');
});
