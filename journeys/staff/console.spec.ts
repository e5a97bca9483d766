/** The older admin pages: decisions one by one and in batches, corrections of attendance, and the check-in form. */
import { press, second, unfold } from '../hands.ts';
import { expect, test } from '../town.ts';

// The order matters: each decision takes its item out of the list or page that shows it, and the
// later checks rely on that.
test('an administrator works through the review tabs', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/admin/account%20approvals');
  const search = page.getByLabel('Search this staff list');
  const count = page.locator('[data-staff-list-count]');
  await search.fill('nobody at all');
  await press(page, 'Reset filters');
  await search.fill('PRIYA');
  // The capitals test that the search ignores case, since the name is written "Priya". The pattern
  // leaves the total open, so "1 of 12 shown" passes and "11 of 12 shown" does not.
  await expect(count).toHaveText(/^1 of \d+ shown$/);
  await unfold(page, 'Priya Nandakumar');
  const form = page.locator('[data-account-review]:visible');
  // Asking for changes with only a private note must be refused, because the member would not
  // learn what to change. The form stays open, so the next step picks another decision without
  // writing the note again.
  await form.getByRole('combobox').selectOption('request changes');
  await form.getByLabel('Private review note').fill('Known from the merch table.');
  await press(form, 'save account decision');
  await expect(form.getByRole('alert')).toHaveText('Tell the member what to change.');
  await form.getByRole('combobox').selectOption('accept account');
  await press(form, 'save account decision');
  await expect(page.getByText('Account decision saved.')).toBeVisible();
  // The search still holds PRIYA, so zero shows that the accepted account has left the list while
  // the filter stayed.
  await expect(count).toHaveText(/^0 of/);

  await unfold(page, 'review multiple confirmed accounts');
  const batch = page.locator('#bulk-account-review-form');
  await batch.getByRole('combobox', { name: 'Decision' }).selectOption('accept accounts');
  await batch.getByLabel('Private review note').fill('All from the record fair.');
  // Nothing is ticked yet, so this press must end in the alert and not in a dialog.
  await press(batch, 'review selected accounts');
  await expect(batch.getByRole('alert')).toHaveText('Choose confirmed accounts to review.');
  await unfold(batch, 'Confirmed accounts awaiting acceptance');
  await batch.getByRole('searchbox').fill('ro');
  await press(batch, 'Check visible');
  // This check retries until a box is ticked. The count on the next line is read once without
  // waiting, and could be 0 if it came first.
  await expect(batch.locator('input:checked')).not.toHaveCount(0);
  const ticked = await batch.locator('input:checked').count();
  // The number is read from the page, so the test does not depend on how many names contain "ro".
  // The same number must return in the message after saving.
  await expect(batch.locator('.action-bar').getByRole('status')).toHaveText(`${ticked} selected`);
  await press(batch, 'review selected accounts');
  await expect(page.getByRole('dialog')).toContainText('Benji Roth');
  await press(page, 'apply these changes');
  await expect(page.getByText(`${ticked} saved`)).toBeVisible();

  // Only the part after the # changes, so the browser does not load the document again. The review
  // parameter names one request, and the page must move focus to it.
  await page.goto(page.url().replace(/#.*/, '#/admin/band%20access?review=page:claim-new-page'));
  const request = page.locator('[data-shared-review=claim-new-page]');
  await expect(request).toBeFocused();
  await request.getByLabel('Decision').selectOption('approve');
  await request.getByLabel('Review note').fill('Welcome.');
  await press(request, 'save page review');
  await expect(page.getByText('Page and access review saved.')).toBeVisible();
  // The address still names the request that was just decided, which is no longer listed, so the
  // page has to say so.
  await expect(page.getByText('This item is not in the loaded page.')).toBeVisible();
  await press(page, /^Venue access/);
  await expect(page.getByRole('heading', { name: 'venue page access' })).toBeVisible();

  await page.goto(page.url().replace(/#.*/, '#/admin/totals'));
  await unfold(page, 'Site health & community totals');
  await expect(page.getByText('verified check-ins')).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Integration Health' })).toBeVisible();
  // The wait starts before the press, or a quick response could be missed. The expected text is
  // taken from that response, so the test accepts whatever message the server gives.
  const asked = page.waitForResponse('**/admin/sync-instagram');
  await press(page, 'Refresh Instagram followers');
  await expect(page.getByText((await (await asked).json()).message).last()).toBeVisible();
});

test('a member is checked in by their code, and the entry is corrected', async ({ page, town, browser }) => {
  const theo = await second(browser, town, 'theo.l', '#/event/low-tide-signal');
  // The code is read from the response and not from the screen. As above, listening has to begin
  // before the click.
  const issued = theo.waitForResponse('**/checkin-code');
  await theo.locator('[data-action=member-code]:visible').first().click();
  const { code } = await (await issued).json();

  await town.enter(page, 'sol', '#/admin/check-in');
  await page.getByRole('combobox', { name: 'Show' }).click();
  await page.getByRole('option', { name: /Low Tide Signal/i }).click();
  await page.getByLabel('Seven-digit backup or scanned QR').fill(code);
  await press(page, 'Look up attendee');
  await expect(page.locator('[data-checkin-member]')).toContainText('Confirm this is the attendee');
  await page.getByLabel('Verified admission').selectOption('paid');
  await page.getByLabel('How it was verified').fill('Ticket seen.');
  await page.getByLabel('I verified this person').check();
  await press(page, 'Complete check-in');
  await expect(page.getByText(/^Theo .* is checked in\.$/)).toBeVisible();
  // The code is cleared but the chosen show stays, so the next person at the door can be looked up
  // at once.
  await expect(page.getByLabel('Seven-digit backup or scanned QR')).toHaveValue('');
  await expect(page.getByRole('combobox', { name: 'Show' })).toHaveValue(/Low Tide Signal/i);

  await page.goto(page.url().replace(/#.*/, '#/admin/attendance'));
  await page.getByLabel('Find a member').fill('@theo.l');
  // Waiting for exactly two options means that the search has narrowed the list. Only then is
  // index 1 sure to be the one member found.
  await expect(page.locator('[name=userId] option')).toHaveCount(2);
  await page.locator('[name=userId]').selectOption({ index: 1 });
  const tonight = page.locator('.attendance-option', { hasText: /Low Tide Signal/i });
  await tonight.getByRole('checkbox').uncheck();
  await page.getByLabel('Reason / verification').fill('It was his brother.');
  await press(page, 'review attendance changes');
  await expect(page.getByRole('dialog')).toContainText('attended: no');
  // Escape closes the dialog without applying anything. The unticked box and the reason must
  // survive, so the second review starts without filling them in again.
  await page.keyboard.press('Escape');
  await expect(tonight).toContainText('will revoke attendance');
  await press(page, 'review attendance changes');
  await press(page, 'apply these changes');
  await expect(page.getByText('1 saved')).toBeVisible();
  await expect(tonight).toContainText('not checked in');
});
