/** Crew answer the offers that a show's desk has sent them. */
import { expect, test } from '../town.ts';

test('crew signal interest, and accept an offer after its travel warning and a newer revision', async ({
  page,
  town,
  browser,
}) => {
  // A page made from `browser` gets its own context, and so its own cookies. Ines and Tomas can be
  // signed in at the same time.
  const lead = await browser.newPage();
  await town.enter(lead, 'ines.k');
  // `lead.request` shares the cookies of Ines's page, but the later POST also carries this token
  // in a header.
  const { csrf } = await (await lead.request.get(`${town.url}/api/community/session`)).json();
  await town.enter(page, 'tomas.r', '#/work/partners/roles');
  await page.getByRole('button', { name: 'I’m interested' }).first().click();
  await expect(page.locator('#toast')).toHaveText('Saved.');
  await expect(page.getByRole('button', { name: 'Withdraw interest' })).toBeVisible();

  await page.getByRole('link', { name: 'Incoming offers' }).click();
  const card = page.locator('[data-id="exit-sign-door"]');
  await card.locator('summary').first().click();
  await card.getByLabel('Optional reason').fill('Not sure yet');
  // The decline has to fail so that the offer stays open: the same card is accepted further down.
  await town.trouble('409', 'POST /workspace/agency/response');
  await card.getByRole('button', { name: 'Decline' }).click();
  await expect(card.getByText('This changed since you opened it.')).toBeVisible();
  await expect(card.getByLabel('Optional reason')).toHaveValue('Not sure yet');

  // Taking over the stage that night causes the warning.
  const swaps = `${town.url}/api/community/workspace/shifts/swaps`;
  const { items } = await (await lead.request.get(swaps)).json();
  // Takes the first swap that Ines may review and sends its revision back with the approval. If
  // there is none, the destructuring throws and the test stops here.
  const { id, revision } = items.find(({ canReview }: { canReview: boolean }) => canReview);
  await lead.request.post(`${town.url}/api/community/workspace/agency/shift-swap/${id}`, {
    data: { action: 'approve', revision },
    headers: { 'X-CSRF-Token': csrf },
  });
  await lead.close();
  // The card was opened before the swap was approved. This first press brings up the warning
  // instead of accepting; the second one, after the tick, goes through.
  await card.getByRole('button', { name: 'Accept offer' }).click();
  await card.getByLabel('I reviewed the travel warning').check();
  await card.getByRole('button', { name: 'Accept offer' }).click();
  // The `s` flag lets `.*` cross line breaks, and the order matters: the wait for Ines comes
  // before "Accepted" in the summary.
  await expect(card.locator('summary').first()).toContainText(/waiting for Ines.* to confirm.*Accepted/s);
});

test('a swap is asked of qualified crew, who are loaded again after a failure', async ({ page, town }) => {
  await town.enter(page, 'kit.a', '#/work/partners/rust-carnival-sound');
  await page.getByRole('button', { name: 'Confirm call time' }).click();
  await expect(page.getByRole('button', { name: 'Confirm call time' })).toHaveCount(0);

  await town.enter(page, 'lena.w', '#/work/partners/low-tide-signal-door-second');
  const fold = page.getByText('Request a shift swap');
  // Opening the fold is what loads the crew, so the failure is set up before the click.
  await town.trouble('503', 'GET /workspace/agency/shift-swap');
  await fold.click();
  await expect(page.locator('[data-swap-status]')).toContainText('out of service');
  // This click closes the fold and the next opens it again, which has to trigger a fresh load
  // rather than leave the old failure standing.
  await fold.click();
  await fold.click();
  // Either outcome of a working load passes: an empty status, or a notice that nobody qualifies.
  // The failure text matches neither.
  await expect(page.locator('[data-swap-status]')).toHaveText(/^$|No qualified replacements/);
});
