/** Sessions that run out while people are typing. They keep what they typed, and nobody else sees it. */
import type { Page } from '@playwright/test';
import { press, unfold } from '../hands.ts';
import { expect, test } from '../town.ts';

/**
 * Holds no character that JSON would escape, so it can be searched for as it is in request bodies
 * and in storage.
 */
const words = 'Ankle deep, and nobody left.';

/**
 * Fills the first match of a selector with the words, after opening the folds around it, since a
 * field in a closed one cannot be filled.
 */
const writeIn = async (page: Page, place: string): Promise<void> => {
  const field = page.locator(place).first();
  await field.evaluate((found) => {
    // Goes outwards from the nearest fold. The step through the parent is needed because `closest`
    // begins with the element itself and would find the same fold for ever.
    for (let fold = found.closest('details'); fold; fold = fold.parentElement?.closest('details') ?? null)
      fold.open = true;
  });
  await field.fill(words);
};

/**
 * Expects the sign-in form to be on the page already. Enter is pressed while the password has the
 * focus, which sends the form without its button.
 */
const signIn = async (page: Page, username: string): Promise<void> => {
  await page.getByLabel('Username or email').fill(username);
  await page.getByRole('textbox', { name: 'Password' }).fill('made in morvane');
  await page.keyboard.press('Enter');
};

/**
 * Joins the values of the fields into one string, because typed text does not show up in the text
 * of the document.
 */
const everyWord = (page: Page): Promise<string> =>
  page.evaluate(() =>
    [...document.querySelectorAll('textarea, input')].map((field) => (field as HTMLInputElement).value).join(),
  );

/**
 * Username, address, selector of the form, name of the field and label of the button. The first
 * selector leaves out the memory forms that also ask for a title.
 */
const saves = [
  ['juno.park', '#/journal', '[data-show-memory]:not(:has([name=title]))', 'note', 'Save memory'],
  ['sol', '#/operations/exit-sign/budget', 'form:has([name=note])', 'note', 'Save budget'],
  ['ida.g', '#/resources/edit/your-first-basement-show', '[data-sr-form]', 'reason', 'Review private save'],
] as const;

for (const [username, address, hook, name, save] of saves)
  test(`${address}: whoever is signed out by their save signs in over the page and sends the same words`, async ({
    page,
    town,
    context,
  }) => {
    // The dialog of their first sign-in must not stand in the way of the second.
    await page.goto(`${town.url}/community/${address}`);
    await page.getByRole('button', { name: 'Sign in' }).first().click();
    await signIn(page, username);
    const form = page.locator(hook).first();
    const field = form.locator(`[name=${name}]`);
    await writeIn(page, `${hook} [name=${name}]`);
    // Ends the session without telling the page, so the save is what finds out.
    await context.clearCookies();
    await form.getByRole('button', { name: save, exact: true }).click();
    await signIn(page, username);
    await expect(page.getByRole('dialog')).toHaveCount(0);
    // Checked before the next press: the words have to outlast the sign-in by themselves, as
    // nothing fills the field again.
    await expect(field).toHaveValue(words);
    // Set up only now, because the refused save may have carried the same words. The one that is
    // waited for is the repeat, and it has to be accepted.
    const sent = page.waitForResponse((answer) => answer.request().postData()?.includes(words) ?? false);
    await form.getByRole('button', { name: save, exact: true }).click();
    expect((await sent).status()).toBe(200);
  });

// A name given as text matches any part of the label without regard to case; the pattern ties the
// other one to the beginning.
for (const [address, name] of [
  ['#/production/rust-carnival/final', /^Crew and responsibilities/],
  ['#/operations/rust-carnival/schedule', 'Activity notes'],
] as const)
  test(`${address}: a lost session asks for the sign-in by itself, and what was typed is saved after it`, async ({
    page,
    town,
    context,
  }) => {
    await town.enter(page, 'ines.k', address);
    // The editor has to be connected before the cookies go, or the test would show a failed start
    // instead of a lost session.
    await expect(page.locator('[data-state=live]').first()).toBeAttached();
    const field = page.getByRole('textbox', { name }).first();
    await field.fill('');
    // The first letter is typed with a session and the rest without, so the loss falls in the
    // middle of the sentence. “A” and `words.slice(1)` together make up the whole of it, and the
    // pauses of 80 ms spread the keys out as a person would.
    await field.press('A');
    await context.clearCookies();
    await field.pressSequentially(words.slice(1), { delay: 80 });
    await signIn(page, 'ines.k');
    await expect(page.getByRole('dialog')).toHaveCount(0);
    // Reloading before the page reports the save could throw away the words that are being
    // checked.
    await expect(page.locator('[data-save-state=saved]').first()).toBeVisible();
    await expect(field).toBeEnabled();
    await page.reload();
    await expect(field).toHaveValue(words);
  });

test('a picture that was chosen for a band page while signed out goes up with the next save', async ({
  page,
  town,
  context,
}) => {
  await town.enter(page, 'marisol', '#/band-edit/velvet-hinge');
  await expect(page.locator('[data-shared-editor-status]')).toHaveText('Shared draft connected.');
  // Fetched before the cookies are cleared, because `page.request` uses the cookies of the page.
  const buffer = await (await page.request.get('/community/media/hinge-press-0/thumbnail')).body();
  await context.clearCookies();
  await page
    .getByLabel('Band photo', { exact: true })
    .setInputFiles({ name: 'us.webp', mimeType: 'image/webp', buffer });
  await signIn(page, 'marisol');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // The picture is not chosen again after the sign-in, so an upload at this point can only come
  // from the file picked while signed out.
  const stored = page.waitForResponse('**/uploads');
  await press(page, 'Save draft');
  expect((await stored).status()).toBe(200);
  await expect(page.locator('#toast')).toHaveText('Draft saved privately. Public page unchanged.');
});

test('a bulk change keeps its selection, its reason and its review when the session runs out', async ({
  page,
  town,
  context,
}) => {
  await town.enter(page, 'ida.g', '#/admin/content');
  await page.locator('[name=item]').first().check();
  await unfold(page, 'Selected items · 1');
  await page.getByLabel('Bulk action').selectOption('review');
  await page.getByLabel('Change reason / required').fill('Look at this.');
  // Both steps go the same way: the first press meets the lost session, the second, after the
  // sign-in, does the work. Selection, action and reason are entered once, before the loop, and
  // have to last through both rounds.
  for (const step of ['Preview selected records and field changes', 'Confirm these selected changes']) {
    await context.clearCookies();
    await press(page, step);
    await signIn(page, 'ida.g');
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await press(page, step);
  }
  await expect(page.getByText('1 exact selected change saved.')).toBeVisible();
});

test('a file that was chosen as evidence is still there', async ({ page, town, context }) => {
  await town.enter(page, 'juno.park', '#/cases/c101');
  await unfold(page, 'Private evidence · 0 files');
  const file = { name: 'plan.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4') };
  await page.getByLabel('Evidence image or PDF (up to 4 MB)').setInputFiles(file);
  await context.clearCookies();
  await press(page, 'Upload private evidence');
  await signIn(page, 'juno.park');
  // Pressed without choosing the file again. The count going from 0 to 1 shows that the form still
  // had it.
  await press(page, 'Upload private evidence');
  await expect(page.getByText('Private evidence · 1 file')).toBeVisible();
});

test('another member who signs in over the page finds none of the words', async ({ page, town, context }) => {
  await town.enter(page, 'sol', '#/operations/exit-sign/budget');
  await writeIn(page, '[name=note]');
  await context.clearCookies();
  await page.getByRole('button', { name: 'Save budget', exact: true }).click();
  // Somebody else signs in this time, and is expected at the shows instead of on the budget page
  // where the words were typed.
  await signIn(page, 'ines.k');
  await expect(page.getByText('@ines.k')).toBeVisible();
  await expect(page).toHaveURL(/#\/shows$/);
  expect(await everyWord(page)).not.toContain(words);
  // Empty fields are not enough: words left in the browser's storage could come back later, so
  // both stores are searched as one string.
  expect(await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }))).not.toContain(words);
});

/**
 * On these pages the content itself has to go when the session ends, unlike the forms above that
 * stay under the sign-in.
 */
const privatePages = [
  ['juno.park', '#/cases/c101', '[data-case-form=member-reply] [name=body]'],
  ['sol', '#/admin/reviews/item/account:person-priya-n', '[data-staff-review-form] textarea'],
  ['sol', '#/admin/members/person-theo-l', '[data-mm-form] textarea'],
  ['sol', '#/admin/content/venues/corner-cellar', '[data-cc-form=editor] textarea'],
] as const;

for (const [username, address, place] of privatePages)
  test(`${address}: the page closes when the session runs out, and gives the words back to their writer`, async ({
    page,
    town,
    context,
  }) => {
    await town.enter(page, username, address);
    await writeIn(page, place);
    await context.clearCookies();
    // The event is sent again until the field has gone. The short limit of one second inside keeps
    // a single try from using up the time for the others.
    await expect(async () => {
      // Tells the page what it would hear when somebody comes back to the tab, without really
      // hiding it.
      await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
      await expect(page.locator(place)).toHaveCount(0, { timeout: 1000 });
    }).toPass();
    await page.evaluate(() => location.assign('#/me'));
    await page.getByRole('button', { name: 'Sign in' }).first().click();
    await signIn(page, username);
    await expect(page.getByText(`@${username}`)).toBeVisible();
    // The function runs in the browser and cannot see the variables of the test, so the address is
    // handed over as an argument.
    await page.evaluate((hash) => location.assign(hash), address);
    await expect(page.locator(place).first()).toHaveValue(words);
  });
