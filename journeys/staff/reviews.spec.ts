/** Staff admit people and handle their appeals. The overview keeps its data while the connection is down. */

import type { Locator, Page } from '@playwright/test';
import { press } from '../hands.ts';
import { expect, test } from '../town.ts';

/**
 * Fills in the decision but neither previews nor confirms it; the callers do that. The private
 * basis is the text that a later journey looks for again after a refused decision.
 */
const writeDecision = async (page: Page, decision: string) => {
  await page.getByRole('combobox', { name: 'Decision' }).selectOption({ label: decision });
  await page.getByLabel('Private decision basis').fill('Known from the merch table.');
  await page.getByLabel('Explanation and next step visible to the member').fill('Welcome.');
};

/** Other journeys may have added applicants too. */
const numberIn = async (shown: Locator) => Number(await shown.textContent());

/**
 * The name is matched as a part of the row's text, so the person's name is enough to find the row.
 */
const request = (page: Page, name: string) =>
  page.getByRole('row', { name }).getByRole('link', { name: 'Review request' }).click();

test('an administrator lets somebody in, and loses no word on the way', { tag: '@firefox' }, async ({
  page,
  town,
  browser,
}) => {
  await town.enter(page, 'sol', '#/admin');
  await page.getByRole('navigation', { name: 'Admin Desk sections' }).getByText('Account approvals').click();
  await expect(page.locator('[data-staff-heading]')).toBeFocused();
  const badge = page.locator('[data-staff-heading] [data-admin-approval-source]');
  // The number is read and not assumed, and later compared with itself less one: 7 waiting before
  // the approval must read 6 after it.
  const waiting = await numberIn(badge);
  await request(page, 'Priya Nandakumar');
  await writeDecision(page, 'Approve');

  await page.getByLabel('Assign reviewer').selectOption({ label: 'Sol Adeyemi' });
  // The reviewer may add a reason later.
  for (const reason of ['I know her.', 'Her neighbour vouches for her.']) {
    await page.getByLabel('Private assignment / takeover reason').fill(reason);
    await press(page, 'Save reviewer assignment');
    await expect(page.getByText('Reviewer assignment saved.')).toBeVisible();
    // In the second round the message may still be there from the first, so the emptied field is
    // the surer sign that this save is done. It also keeps the next reason from being typed into a
    // field that is about to be cleared.
    await expect(page.getByLabel('Private assignment / takeover reason')).toHaveValue('');
  }

  const review = page.getByRole('heading', { name: 'Review exact decision' });
  await press(page, 'Preview exact decision');
  await expect(review).toBeVisible();
  // A single added character makes the preview invalid. It disappears and has to be made again
  // before the decision can be confirmed.
  await page.getByLabel('Explanation and next step visible to the member').press('!');
  await expect(review).toBeHidden();
  await press(page, 'Preview exact decision');
  await press(page, 'Confirm approve');
  await expect(page.getByText('Decision recorded for the exact preview.')).toBeVisible();
  await expect(badge).toHaveText(`${waiting - 1}`);
  await expect(page.locator('.review-identity .stamp')).toHaveText('approved');
  // The reviewer can still be assigned after the decision, so the form has to stay.
  await expect(page.getByLabel('Assign reviewer')).toBeVisible();

  // A new context has its own cookies, so Priya can enter while Sol stays signed in on the first
  // page.
  const priya = await (await browser.newContext()).newPage();
  await town.enter(priya, 'priya.n');
  await expect(priya.locator('[data-show-id]').first()).toBeVisible();
});

test('a request that was decided elsewhere cannot be confirmed', async ({ page, town }) => {
  // The search stays in the address. Once Amara is decided, the list it leads back to has no match
  // left, which the last line expects.
  await town.enter(page, 'noor.h', '#/admin/account-approvals?q=amara');
  await request(page, 'Amara Quist');
  await writeDecision(page, 'Deny');
  await press(page, 'Preview exact decision');
  await expect(page.getByRole('heading', { name: 'Review exact decision' })).toBeVisible();
  // This has to happen after the preview and before the confirmation, so that the preview on the
  // screen is out of date when it is confirmed.
  await town.decide('amara.q', 'approve');
  await press(page, 'Confirm deny');
  await expect(page.getByText('Source changed. Check latest and preview again.')).toBeVisible();
  // The refusal must not cost the typed reasons.
  await expect(page.getByLabel('Private decision basis')).toHaveValue('Known from the merch table.');
  await press(page, 'Retry status check');
  await press(page, 'Review latest');
  // The stamp shows the decision made elsewhere, so the refused denial has not replaced it.
  await expect(page.locator('.review-identity .stamp')).toHaveText('approved');
  // There is nothing left to decide, so the reasons can no longer be saved.
  const unsaved = page.getByRole('dialog', { name: 'What you wrote was not saved' });
  await expect(unsaved.getByText('Known from the merch table.')).toBeVisible();
  await page.keyboard.press('Escape');
  await page.locator('[data-way-out] a').click();
  await expect(page.getByRole('heading', { name: 'No requests match' })).toBeVisible();
});

test('a batch names who stays unchanged', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/admin/account-approvals');
  // Taken before the batch, for the comparison at the end: with 12 requests and 3 approved, 9
  // remain.
  const total = await numberIn(page.locator('.review-summary strong'));
  await page.getByText('Make a batch decision').click();
  await page.getByRole('combobox', { name: 'Decision' }).selectOption('approve');
  await page.getByLabel('Message and next step sent privately').fill('Welcome in.');
  await page.getByLabel('Private batch basis').fill('All read.');
  await press(page, 'Preview selected decisions');
  // With nothing ticked the preview is refused with a message.
  await expect(page.getByText('Select at least one request first.')).toBeVisible();
  // all() does not wait; it takes the checkboxes that are there now. The first five are ticked,
  // and the counts below depend on who they are.
  for (const box of (await page.getByRole('checkbox').all()).slice(0, 5)) await box.check();
  await press(page, 'Preview selected decisions');
  // The five split into 3 that can be approved and 2 that cannot. Those left out are named with a
  // reason, and the button to confirm counts only the 3.
  await expect(page.getByText('5 selected · 3 ready · 2 excluded')).toBeVisible();
  await expect(page.getByText('Wren Castellano: Email is not confirmed yet.')).toBeVisible();
  await press(page, 'Confirm approve for 3 requests');
  await expect(page.getByText(`${total - 3} matching requests · page 1`)).toBeVisible();
  // The ticks of the two excluded requests must be gone too, or they would slip into the next
  // batch.
  await expect(page.getByRole('checkbox', { checked: true })).toHaveCount(0);
});

test('somebody who was declined appeals, and only another administrator hears it', async ({ page, town }) => {
  await town.enter(page, 'rexh');
  await page.getByRole('link', { name: 'Read the decision and appeal options' }).click();
  // This phrase must not appear on the page that the declined member reads.
  await expect(page.getByText('ticket reseller')).toHaveCount(0);
  await page.getByLabel('What should be reconsidered and why?').fill('I only want to hear bands.');
  await press(page, 'Submit private appeal');
  await expect(page.getByText('Appeal recorded. Access stays unchanged.')).toBeVisible();

  // The same page is used for one administrator after the other. Each opens the list of appeals
  // and goes to the same request.
  const asAdministrator = async (username: string) => {
    await town.enter(page, username, '#/admin/account-approvals?status=appeals');
    await request(page, 'Rex Holloway');
  };
  // Sol only gets the notice that the appeal waits for an independent administrator. The form for
  // the outcome is then used by noor.h.
  await asAdministrator('sol');
  await expect(
    page.getByText('Waiting for an eligible independent admin. No one’s access changes while this waits.'),
  ).toBeVisible();
  await asAdministrator('noor.h');
  await page.getByLabel('Appeal outcome').selectOption({ label: 'Return to review — no approval or grant' });
  await page.getByLabel('Private independent review basis').fill('The address proves nothing.');
  await page.getByLabel('Explanation visible to the appellant').fill('We will look again.');
  await press(page, 'Preview appeal outcome');
  await press(page, 'Confirm return to review');
  await expect(page.getByRole('heading', { name: 'Independent appeal · returned to review' })).toBeVisible();
  // Returning the appeal approves nobody, so the ordinary decision form is open again.
  await expect(page.getByRole('heading', { name: 'Make a decision' })).toBeVisible();
});

test('the overview keeps its snapshot while the connection is down', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/admin');
  const accounts = page.locator('[data-review-lane=accounts]');
  const waiting = await numberIn(accounts.locator('b'));
  // Opened before the connection fails: the link "Release checks" is looked for at the end, to
  // show that the fold stays open through the refresh.
  await page.getByText('Administration & release tools').click();
  // Aborting fails the request as a lost connection would, without any HTTP status.
  await page.route('**/admin/overview', (route) => route.abort());
  // The page polls when its visibility changes, so the failure comes now and not at the next
  // interval.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(page.getByText('Could not refresh. Last successful snapshot stays visible.')).toBeVisible();
  // Decided while the overview cannot load, so the page can learn the lower number only from the
  // retry.
  await town.decide('priya.n', 'approve');
  await page.unroute('**/admin/overview');
  await press(page, 'Retry now');
  await expect(accounts).toContainText(`${waiting - 1} open`);
  await expect(page.getByText('Could not refresh.')).toBeHidden();
  await expect(page.getByRole('link', { name: 'Release checks' })).toBeVisible();
  // The lane and the link must agree after one refresh: 7 waiting before gives "6 open" and
  // "Account approvals (6)".
  await expect(page.locator('[data-staff-route-queue=accounts]')).toHaveText(`Account approvals (${waiting - 1})`);
});
