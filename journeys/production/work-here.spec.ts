/*
 * Works on assignments in the dialog that opens from the list, and checks when that dialog may
 * close and what the pages outside it show afterwards. Both tests open it with the button that
 * carries the assignment's title. The first follows the focus into the dialog and back to that
 * button, the second makes the linked run of show unsaveable for a while.
 */
import { expect, test } from '../town.ts';

test('an assignment is accepted in a dialog, and the list follows when it closes', async ({ page, town }) => {
  await town.enter(page, 'bea.o', '#/work/assignments?offers=1');
  const trigger = page.getByRole('button', { name: 'Work here on Story frames for the final week' });
  const dialog = page.getByRole('dialog', { name: 'Work on assignment' });
  await trigger.click();
  await expect(dialog.getByRole('heading', { name: 'Story frames for the final week' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(trigger).toBeFocused();

  // Drops the query, so the accepted assignment is looked for in the plain list. Only the hash
  // changes, which does not reload the document.
  await page.goto(page.url().replace('?offers=1', ''));
  await trigger.click();
  await dialog.getByRole('button', { name: 'Accept assignment' }).click();
  await expect(dialog.locator('[data-next-task] h2')).toBeFocused();
  await dialog.getByRole('button', { name: 'Close', exact: true }).click();
  await expect(trigger).toBeFocused();
  await expect(page.locator('[data-id="exit-sign-story-art"]')).toContainText(/accepted/i);
});

test('a run of show that cannot be saved keeps the dialog open', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/work/assignments');
  await page.getByRole('button', { name: 'Work here on Draft the run of show' }).click();
  const dialog = page.getByRole('dialog', { name: 'Work on assignment' });
  await dialog.getByText('Edit assignment / reassign').click();
  await dialog.getByRole('combobox', { name: 'Show tool' }).selectOption('Run of Show');
  await dialog.getByRole('button', { name: 'Save assignment' }).click();
  const activity = dialog.getByRole('textbox', { name: 'Activity or artist' }).first();
  await expect(dialog.locator('[data-ros-id]').getByText('Only you here')).toBeVisible();
  // An empty activity cannot be saved, so neither Escape may close the dialog until the field is
  // filled again.
  await activity.fill('');
  await page.keyboard.press('Escape');
  await expect(page.getByText('Finish saving the run of show before leaving.')).toBeVisible();
  await page.keyboard.press('Escape');
  await activity.fill('Vans at the side door');
  await dialog.getByRole('button', { name: 'Close', exact: true }).click();
  await expect(dialog).toBeHidden();
  // Reads the text on another page, which shows that closing the dialog did not drop the edit.
  await page.goto(page.url().replace('assignments', 'lead/exit-sign?panel=schedule'));
  await expect(page.getByText('Vans at the side door').last()).toBeVisible();
});
