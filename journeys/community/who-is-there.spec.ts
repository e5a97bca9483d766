/** A page that is open while somebody signs in elsewhere, or loses access. */
import { expect, test } from '../town.ts';

test('when another member signs in, or somebody signs out, the other tabs keep nothing of who was there', async ({
  page,
  town,
  context,
}) => {
  // Writes a memory as whoever is signed in. It is used once for each of the two members, so each
  // change of person has something to clear away.
  const write = async () => {
    await page.getByText('Add a historical memory', { exact: true }).click();
    await page.getByLabel('What do u remember?').first().fill('Ankle deep, nobody left.');
  };
  // Notes the dialogs and accepts them, so that none can block the page. The empty list at the end
  // proves that no question was asked: with the session gone, there is nobody to ask about unsaved
  // words.
  const asked: string[] = [];
  page.on('dialog', (dialog) => {
    asked.push(dialog.type());
    void dialog.accept();
  });
  await town.enter(page, 'juno.park', '#/journal');
  await write();
  // Shares its cookies with the first tab, so signing in here replaces the member there as well.
  const other = await context.newPage();
  await town.enter(other, 'marisol');
  await expect(page.getByText('@marisol')).toBeVisible();
  const everyWord = () =>
    page.evaluate(() =>
      [...document.querySelectorAll('textarea, input')].map((field) => (field as HTMLInputElement).value).join(),
    );
  expect(await everyWord()).not.toContain('Ankle deep');

  // The second member writes too, and this time a sign-out has to remove the words.
  await write();
  await other.getByText('@marisol').click();
  await other.getByRole('button', { name: 'Sign out' }).click();
  for (const tab of [page, other]) await expect(tab.getByRole('button', { name: 'Create account' })).toBeVisible();
  expect(await page.evaluate(() => document.body.textContent)).not.toContain('marisol');
  expect(asked).toEqual([]);
  const kept = await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }));
  // Usernames count as traces too, not just what was typed.
  expect(kept).not.toMatch(/Ankle deep|marisol|juno/);
});

test('a half-written account is not there for whoever signs in in another tab', async ({ page, town, context }) => {
  await page.goto(`${town.url}/community/#/shows`);
  await page.getByRole('button', { name: 'Create account' }).click();
  const form = page.getByRole('dialog', { name: 'Create Your Account' });
  await form.getByLabel('Display name').fill('Somebody new');
  await town.enter(await context.newPage(), 'marisol');
  await expect(page.getByText('@marisol')).toBeVisible();
  // Holds for a dialog that is hidden as well as for one that has been removed.
  await expect(form).toBeHidden();
  await expect(page.getByRole('heading', { name: 'Upcoming Shows' })).toBeVisible();
});

test('a show’s day is kept for nobody but the member who opened it', async ({ page, town }) => {
  await town.enter(page, 'jo.m', '#/show-day/low-tide-signal');
  // The storage belongs to the tab and outlasts a change of member, so the entry goes away only if
  // something removes it. Polling allows for the time until it is written or removed.
  const kept = () => page.evaluate(() => Object.keys(sessionStorage).filter((key) => key.includes('showday')).length);
  await expect.poll(kept).toBe(1);
  await town.enter(page, 'marisol');
  await expect.poll(kept).toBe(0);
});

test('a member who is restricted meanwhile reads why, and can appeal', async ({ page, town, browser }) => {
  await town.enter(page, 'theo.l');
  // A context of its own has its own cookies, so staff and member can be signed in side by side.
  const desk = await (await browser.newContext({ baseURL: town.url })).newPage();
  await town.enter(desk, 'sol', '#/admin/members/person-theo-l');
  await desk.getByText('Restrict community access').click();
  const preview = desk.getByRole('button', { name: 'Preview restriction effects' });
  // Fills whatever text fields the form asks for, before the preview is requested.
  for (const field of await desk.locator('form', { has: preview }).getByRole('textbox').all())
    await field.fill('Be kind.');
  await preview.click();
  await desk.getByRole('button', { name: 'Confirm named changes' }).click();
  // Waits until the restriction is recorded before the member moves on. The text may lie in a
  // closed fold, so being attached is enough.
  await expect(desk.getByText('Recorded prior state: active')).toBeAttached();

  // The member's page has been open since before the restriction and is not reloaded; following a
  // link has to be enough to learn of it.
  await page.getByRole('link', { name: 'My page' }).click();
  await expect(page.getByRole('link', { name: 'Read decision & appeal' })).toBeVisible();
});
