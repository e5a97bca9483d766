/*
 * Drives a show's finance pages through Playwright: lines are added, paid, settled, linked to
 * commitments and exported. Forms are found by their data-finance-action value, and text goes in
 * through the helpers while selects are chosen separately. A recorded action follows preview, tick
 * and confirm, and confirm then waits for the fixed message that it was recorded. Two of the tests
 * open a second person's page on the same records, so that one sees or collides with what the
 * other saves. The amounts rest on records the town already holds, and the steps within a test
 * build on one another.
 */
import type { Page } from '@playwright/test';
import { follow, inDays, press, second } from '../hands.ts';
import { expect, test } from '../town.ts';

const yesterday = '#/work/finance/show/coat-check-blues';
const recorded = 'Recorded. No money was transferred by this app.';
const tick = 'I reviewed these exact facts, payees and effect.';

/**
 * The kind goes into the selector without quotes, so it has to be a plain identifier such as
 * lineAction.
 */
const form = (page: Page, kind: string) => page.locator(`[data-finance-action=${kind}]`);
/**
 * Scoped to one form because names repeat: a line's page has an amount and a reason under both
 * save and lineAction.
 */
const field = (page: Page, kind: string, name: string) => form(page, kind).locator(`[name=${name}]`);
const said = (page: Page) => page.locator('[data-ledger-saved]');

/**
 * Fills one field after another, replacing what stood there and leaving unlisted fields alone. It
 * suits text inputs only; a select needs selectOption.
 */
const fill = async (page: Page, kind: string, entries: Record<string, string>) => {
  for (const [name, value] of Object.entries(entries)) await field(page, kind, name).fill(value);
};

/**
 * Expects an open preview. Checking a box that is already ticked changes nothing, so this can also
 * repeat an attempt that failed. The action completes the button's name: 'payment' presses
 * 'Confirm payment'.
 */
const confirm = async (page: Page, action: string) => {
  await page.getByLabel(tick).check();
  await press(page, `Confirm ${action}`);
  await expect(said(page)).toHaveText(recorded);
};

/**
 * Lets the server handle one POST and then drops its answer, so the page sees a broken connection
 * although the work may be done. Later requests on the path go through untouched.
 */
const loseOneAnswer = (page: Page, path: string) => {
  let lost = false;
  return page.route(path, async (route) => {
    // A GET on the same path must not use up the single loss, which a plain limit on the number of
    // calls would allow.
    if (lost || route.request().method() !== 'POST') return route.fallback();
    // Set before the first await, so a second POST that arrives meanwhile is not lost as well.
    lost = true;
    // Sends the request for real. Aborting without this would test a request that never arrived.
    await route.fetch();
    await route.abort();
  });
};

/**
 * Needs a page that offers the link for a new line. Each call adds another flat line of 50 for the
 * same payee, and returns once the page says it is saved.
 */
const addHelper = async (page: Page) => {
  await follow(page, 'Add a finance line');
  await field(page, 'save', 'basis').selectOption('flat');
  await fill(page, 'save', { payee: 'Door helper', amount: '50', reason: 'Agreed at the door.' });
  await press(page, 'Save draft terms');
  await expect(said(page)).toHaveText('Saved. Records updated.');
};

test('a helper is paid once, although an answer is lost and another administrator saves first', async ({
  page,
  browser,
  town,
}) => {
  await town.enter(page, 'sol', yesterday);
  await addHelper(page);
  await follow(page, 'Show finances');
  await expect(page.locator('[data-finance-workspace]')).toContainText('Door helper');
  await expect(said(page)).toHaveText('Saved. Records updated.');
  await addHelper(page);

  // The hash is read after the save, so the colleague opens the very line that was just added.
  const noor = await second(browser, town, 'noor.h', new URL(page.url()).hash);
  // Two forms now hold unsaved typing on one page. The action's preview must be refused until the
  // terms are saved.
  await fill(page, 'save', { evidence: 'By message.', reason: 'Added the evidence.' });
  await field(page, 'lineAction', 'intent').selectOption({ label: 'Record actual payout / refund' });
  await fill(page, 'lineAction', { amount: '50', paidOn: inDays(-2), reference: 'Cash', reason: 'Counted.' });
  await press(page, 'Preview exact action');
  await expect(page.getByText('Save draft terms before recording another action.')).toBeVisible();
  // The colleague changes the payee, a field the first page has not touched, and saves first. The
  // first page's own save then has to go through a review of the latest record.
  await fill(noor, 'save', { payee: 'Second door helper', reason: 'Told the two apart.' });
  await press(noor, 'Save draft terms');
  await expect(said(noor)).toBeVisible();
  await press(page, 'Save draft terms');
  await press(page, 'Review latest / keep typed fields');
  // The review merges by field: the untouched payee takes the colleague's value, while the typed
  // evidence stays.
  await expect(field(page, 'save', 'payee')).toHaveValue('Second door helper');
  await expect(field(page, 'save', 'evidence')).toHaveValue('By message.');
  await press(page, 'Save draft terms');
  await expect(said(page)).toHaveText('Saved. Records updated.');

  // Nothing in the action form is filled again, so its intent, amount and date must have outlived
  // both the review and the save.
  await press(page, 'Preview exact action');
  await press(page, 'Confirm payment');
  await expect(page.getByText('Confirm the exact facts first.')).toBeVisible();
  // Installed only now because the first matching POST uses up the loss, and that has to be the
  // payment.
  await loseOneAnswer(page, '**/finance/show/*/line/*');
  await page.getByLabel(tick).check();
  await press(page, 'Confirm payment');
  // The failure must show before the retry; otherwise the second press could run into the first.
  await expect(page.locator('[data-finance-preview] .form-error')).not.toBeEmpty();
  await confirm(page, 'payment');
  // The line owes 50, so one payment leaves 0.00 outstanding. If the retry had been booked as a
  // new payment, there would be two payout entries instead of one. Hidden copies of the text are
  // left out of the count.
  await expect(page.getByText('Recorded paid $50.00 / outstanding $0.00')).toBeVisible();
  await expect(page.getByText('payout / $50.00', { exact: true }).locator('visible=true')).toHaveCount(1);
  await follow(page, 'Show finances');
  // The pattern ignores case, so it finds both 'Door helper' and 'Second door helper'.
  await expect(page.locator('.record-row', { hasText: /door helper/i })).toHaveCount(2);

  await field(page, 'export', 'reason').fill('For the accountant.');
  await press(page, 'Preview private export');
  // Listening starts before the confirmation, since the download may begin before confirm returns.
  const download = page.waitForEvent('download');
  await confirm(page, 'export');
  expect((await download).suggestedFilename()).toMatch(/^finance-coat-check-blues-.*\.csv$/);
});

test('two people settle a show, and a changed line asks for both again', async ({ page, browser, town }) => {
  await town.enter(page, 'rafa.d', yesterday);
  await follow(page, 'Review calculations & approve a version');
  await field(page, 'settlement', 'intent').selectOption({ label: 'Prepare current settlement / amendment' });
  await field(page, 'settlement', 'reason').fill('All lines checked.');
  await press(page, 'Preview settlement');
  await expect(page.locator('[data-finance-preview]')).toContainText(/Agreed payable total\s*\$924\.95/);
  await confirm(page, 'prepare settlement');
  // Once prepared, the form leaves this person a single choice; the approval is picked on the
  // colleague's page.
  await expect(field(page, 'settlement', 'intent').locator('option')).toHaveCount(1);

  const noor = await second(browser, town, 'noor.h', `${yesterday}/settlement`);
  await field(noor, 'settlement', 'intent').selectOption({ label: 'Approve this exact prepared version' });
  await field(noor, 'settlement', 'reason').fill('Compared with the bank.');
  await press(noor, 'Preview settlement');
  await confirm(noor, 'approve settlement');
  await expect(noor.getByText(/^Version 1 \/ /)).toBeVisible();

  await follow(page, 'Show finances');
  await addHelper(page);
  // The colleague's page is neither reloaded nor clicked, so it has to notice the new line by
  // itself, within ten seconds.
  await expect(noor.locator('[data-finance-live]')).toContainText('This record changed. Your typing is retained.', {
    timeout: 10_000,
  });
  await press(noor, 'Review latest');
  // The approval is still on record but marked as resting on older inputs.
  await expect(noor.getByText('approved / inputs changed')).toBeVisible();
});

test('an accepted commitment fills its line, and what is typed stays with that commitment', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/work/finance/show/rust-carnival');
  // Several commitments carry the same link text, so the search is narrowed to the list item with
  // the given label.
  const link = async (label: string) => {
    await follow(page.locator('li', { hasText: label }), 'Link this accepted version');
  };
  const poster = 'Carnival street poster, accepted commission';
  await link('Hand-painted gate sign');
  await expect(field(page, 'save', 'amount')).toHaveValue('80.00');
  await expect(field(page, 'save', 'rate')).toBeHidden();
  // Left unsaved on purpose: the typing must come back when this commitment is opened again, and
  // must not appear under the poster.
  await fill(page, 'save', { evidence: 'Typed for the sign.', reason: 'Accepted in her inbox.' });
  await follow(page, 'Show finances');
  await link(poster);
  await expect(field(page, 'save', 'evidence')).toHaveValue(/^Carnival street poster/);
  await follow(page, 'Show finances');

  await follow(page, 'Add a finance line');
  const source = field(page, 'save', 'sourceKey');
  // The option is found by part of its text and then chosen by its value. The fallback is there
  // because getAttribute may return null.
  await source.selectOption((await source.locator('option', { hasText: poster }).getAttribute('value')) ?? '');
  await expect(field(page, 'save', 'amount')).toHaveValue('220.00');
  await expect(field(page, 'save', 'amount')).toBeVisible();
  await follow(page, 'Show finances');

  await link('Hand-painted gate sign');
  await expect(field(page, 'save', 'evidence')).toHaveValue('Typed for the sign.');
  await press(page, 'Save draft terms');
  await field(page, 'lineAction', 'reason').fill('Within the budget.');
  await press(page, 'Preview exact action');
  await confirm(page, 'commit');

  // The same page now enters as the payee, who should see the committed 80.00 as due with nothing
  // paid.
  await town.enter(page, 'bea.o', '#/work/finance?q=carnival');
  await follow(page, 'Your agreement & payment records');
  await expect(page.getByRole('heading', { name: 'Your pay record' })).toBeVisible();
  await expect(page.getByText('Amount due: $80.00 / recorded paid $0.00 / remaining $80.00')).toBeVisible();
});

test('a receipt that fails to come says so beside its button, and a refused page drops only its own typing', async ({
  page,
  town,
}) => {
  await town.enter(page, 'sol', yesterday);
  // Typed but not saved. It has to survive the visit to a line and the refusal there, until the
  // save near the end of the test.
  await fill(page, 'revenue', { door: '394', reason: 'Ten dollars were under the tray.' });
  await follow(page.locator('li', { hasText: 'approval requested' }), 'Open agreement, hours & payments');
  // Only the first receipt request fails, so the second press reaches the server.
  await page.route('**/receipt/**', (route) => route.fulfill({ status: 503, json: { error: 'Files are away.' } }), {
    times: 1,
  });
  await press(page, 'Download current receipt');
  await expect(page.getByRole('alert').filter({ hasText: 'Files are away.' })).toBeVisible();
  const download = page.waitForEvent('download');
  await press(page, 'Download current receipt');
  expect((await download).suggestedFilename()).toBe('hardware-receipt.pdf');

  await field(page, 'save', 'payee').fill('Typed in vain');
  // No step triggers a request here, so the page's own refresh must meet the 404, hence the longer
  // wait for Retry.
  await page.route('**/finance/show/*/line/*', (route) =>
    route.fulfill({ status: 404, json: { error: 'It is gone.' } }),
  );
  await expect(page.getByRole('button', { name: 'Retry' })).toBeVisible({ timeout: 10_000 });
  // Without this, Retry would get the same 404 again.
  await page.unrouteAll();
  await press(page, 'Retry');
  await expect(field(page, 'save', 'payee')).toHaveValue('Lena Whitlock');
  await follow(page, 'Show finances');
  // Saves the 394 typed at the start, which shows that the refusal discarded the line's typing and
  // not the revenue form's.
  await press(page, 'Save reconciled revenue');
  await expect(page.locator('.figure', { hasText: 'Reconciled net revenue' })).toContainText('$1,223.60');

  // Only reads are answered with 503. The POST falls through to the server, so addHelper can still
  // see its saved message.
  await page.route('**/finance/show/*/line/*', (route) =>
    route.request().method() === 'GET'
      ? route.fulfill({ status: 503, json: { error: 'Lines are away.' } })
      : route.fallback(),
  );
  // The person reads that the line is saved, although the page cannot be loaded again.
  await addHelper(page);
  await expect(page.getByText('Lines are away.')).toBeVisible();
});
