/*
 * Saves shows, marks attendance and shares a show, and checks that each choice can be undone,
 * retried or revoked. Failures are brought about on purpose, by cutting the connection, by
 * switching the session behind the page or by a staged conflict. After each one the test looks at
 * what the page claims, then repeats the action and expects it to work. Reloads and direct
 * requests confirm that the server agrees with the page.
 */
import { expect, test } from '../town.ts';

test('a fan saves a show on its page and takes it back; without a connection nothing changes', async ({
  page,
  town,
}) => {
  await town.enter(page, 'juno.park', '#/event/family-reunion');
  const save = page.getByRole('button', { name: 'Save show' });
  const toast = page.locator('#toast');
  await expect(save).toBeVisible();
  // Cut only after the page has loaded, so that it is the save request that fails.
  await page.context().setOffline(true);
  await save.click();
  await expect(toast).toHaveText(/try again/i);
  // A button that switches at once has to switch back when the request fails.
  await expect(save).toHaveAttribute('aria-pressed', 'false');
  await page.context().setOffline(false);
  await save.click();
  await expect(page.getByText('Show saved privately.')).toBeVisible();
  // The name changes from 'Save show' to 'Saved', so the first locator finds nothing until the
  // undo gives the old name back.
  await expect(page.getByRole('button', { name: 'Saved' })).toHaveAttribute('aria-pressed', 'true');
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect(toast).toHaveText('Save choice restored.');
  await expect(save).toBeVisible();
});

test('saves of this device move into the account, and a save can be taken back', async ({ page, town }) => {
  await page.goto('/');
  await page.getByText('All shows').click();
  await page.getByRole('button', { name: 'Save on this device: Night Bus' }).first().click();
  await expect(page.getByRole('button', { name: 'Saved on this device (1)' })).toBeVisible();

  await town.enter(page, 'juno.park', '#/saved');
  const review = page.getByRole('button', { name: 'Review device saves' });
  await expect(review).toBeVisible();
  const row = page.getByRole('article').filter({ hasText: 'Night Bus' });
  await expect(row).toHaveCount(0);
  // Replaces the session cookie that the page shares, without the page noticing. It still shows
  // one member while the server already answers as another.
  const signIn = (username: string) => page.request.post('/preview/sign-in', { form: { username } });
  await signIn('theo.l');
  await review.click();
  // The review has to name the account now signed in rather than move the saves into it. The
  // device save is still there to be added after the switch back.
  await expect(page.getByRole('main').getByText('@theo.l')).toBeVisible();
  await signIn('juno.park');
  await page.reload();
  await review.click();
  const toast = page.locator('#toast');
  await expect(toast).toHaveText('1 device save added privately. Unavailable listings remain on this device.');
  await expect(page.getByText('saved on this device')).toHaveCount(0);

  await row.getByRole('button', { name: 'Saved' }).click();
  await expect(page.getByText('Removed from private saves. Your ticket is unchanged.')).toBeVisible();
  await expect(row).toHaveCount(0);
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect(toast).toHaveText('Save choice restored.');
  // Shows that the undo reached the server and not just the open page.
  await page.reload();
  await expect(row).toBeVisible();
});

test('a member says they go, passes the show on and subscribes to their saves', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/event/rust-carnival');
  await page.getByRole('button', { name: 'Mark Going' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('I’m going').check();
  // Makes the next save of the plan fail as a conflict. The second press goes through, so the
  // choice has to be still in the dialog.
  await town.trouble('409', 'PUT /plans/');
  await dialog.getByRole('button', { name: 'Save Going choice' }).click();
  await expect(dialog.locator('.form-error')).toContainText('This changed since you opened it.');
  await dialog.getByRole('button', { name: 'Save Going choice' }).click();
  await expect(page.getByRole('button', { name: 'Going · Only me' })).toBeFocused();

  await page.getByRole('button', { name: 'Share show' }).click();
  // The wait for the download starts before the click, or a quick download could be over before
  // anyone listens.
  const [card] = await Promise.all([
    page.waitForEvent('download'),
    dialog.getByRole('button', { name: 'Download story card' }).click(),
  ]);
  expect(card.suggestedFilename()).toBe('kx-show-rust-carnival.png');
  await expect(dialog.getByText('Story card downloaded')).toBeVisible();
  await page.keyboard.press('Escape');

  await page.getByRole('button', { name: 'Add to calendar' }).click();
  await dialog.getByRole('button', { name: 'Subscribe to my saved shows' }).click();
  await dialog.getByLabel('I understand').check();
  await dialog.getByRole('button', { name: 'Create private subscription' }).click();
  const link = await dialog.getByLabel('Private subscription URL').inputValue();
  // Fetches the feed anew on each call, so the same link can be tried before and after it is
  // revoked.
  const calendar = () => page.request.get(link);
  expect(await (await calendar()).text()).toContain('SUMMARY:Rust Carnival');
  await dialog.getByRole('button', { name: 'Manage / revoke links' }).click();
  await dialog.getByRole('button', { name: 'Revoke link' }).click();
  await expect(dialog.getByText('Link revoked.')).toBeVisible();
  expect((await calendar()).status()).toBe(404);
});
