/** A page that stands open while somebody signs in elsewhere, or is no longer let in. */
import { expect, test } from '../town.ts';

test('a page goes over to whoever signs in in another window, and keeps what was being written', async ({
  page,
  town,
  context,
}) => {
  await town.enter(page, 'tomas.r', '#/journal');
  await page.getByText('Add a historical memory', { exact: true }).click();
  await page.getByLabel('What do u remember?').first().fill('Ankle deep, nobody left.');
  const other = await context.newPage();
  await town.enter(other, 'juno.park');
  const dialog = page.getByRole('dialog', { name: 'What you wrote was not saved' });
  await expect(dialog).toContainText('@juno.park has signed in.');
  await expect(dialog.getByRole('textbox')).toHaveValue('Ankle deep, nobody left.');
  await expect(page.getByText('@tomas.r')).toHaveCount(0);
});

test('a member who is restricted meanwhile reads why, and can appeal', async ({ page, town, browser }) => {
  await town.enter(page, 'theo.l');
  const desk = await (await browser.newContext({ baseURL: town.url })).newPage();
  await town.enter(desk, 'sol', '#/admin/members/person-theo-l');
  await desk.getByText('Restrict community access').click();
  const preview = desk.getByRole('button', { name: 'Preview restriction effects' });
  for (const field of await desk.locator('form', { has: preview }).getByRole('textbox').all())
    await field.fill('Be kind.');
  await preview.click();
  await desk.getByRole('button', { name: 'Confirm named changes' }).click();
  await expect(desk.getByText('Recorded prior state: active')).toBeAttached();

  await page.getByRole('link', { name: 'My page' }).click();
  await expect(page.getByRole('link', { name: 'Read decision & appeal' })).toBeVisible();
});
