/*
 * Takes an incident report from a private draft to a follow-up by the lead. The draft meets an
 * unreadable time, a refused update and a time still to come, and has to survive all three before
 * it is sent. The reporter's page then stays open, so the follow-up must arrive there without a
 * reload.
 */
import { expect, test } from '../town.ts';

test('an incident is reported over a bad line, acknowledged and followed up', async ({ page, browser, town }) => {
  await town.enter(page, 'gus.m', '#/work/safety');
  await page.getByRole('link', { name: 'Open brief & handoff' }).click();
  const form = page.locator('#safety-report');
  await form.getByText('Start a private draft').click();
  await form.getByLabel(/^Time/).fill('around ten');
  await form.getByRole('button', { name: 'Save private draft' }).click();
  await expect(form.getByText('Enter a time like 7:00 PM.')).toBeVisible();
  await form.getByLabel(/^Time/).fill('10:15pm');
  await form.getByLabel(/^Location/).fill('Stage left');
  await form.getByLabel(/^What happened/).fill('The fire door was blocked by cases.');
  await form.getByLabel(/^Action already taken/).fill('Moved them.');
  const down = page.getByText(/^Live updates unavailable\. Your draft remains here\./);
  // One background read is refused. The notice has to appear and then go away by itself once a
  // later read succeeds.
  await town.trouble('403', 'GET /workspace/safety/show');
  await expect(down).toBeVisible();
  await expect(down).toBeHidden();
  await form.getByRole('button', { name: 'Submit private report' }).click();
  // The time is valid, but on the date already in the form it lies ahead. An earlier date solves
  // that without retyping the time.
  await expect(form.getByText(/10:15 PM is still to come\. Check the date\.$/)).toBeVisible();
  await form.getByLabel(/^Date/).fill('2026-01-08');
  await form.getByRole('button', { name: 'Submit private report' }).click();
  await expect(page.locator('[data-safety-success]')).toHaveText(
    'Saved privately · sent to the named reviewer; acknowledgement pending.',
  );
  await expect(form.getByLabel(/^What happened/)).toHaveValue('');
  await page.getByText(/^Incident report · Stage left/).click();

  const lead = await (await browser.newContext()).newPage();
  await town.enter(lead, 'ines.k', '#/work/safety/show/rust-carnival?q=cases');
  await lead.getByText(/^Incident report/).click();
  await lead.getByRole('button', { name: 'Acknowledge this handoff' }).click();
  await lead.getByLabel(/^Factual follow-up/).fill('Cases go under the stage from now on.');
  await lead.getByRole('button', { name: 'Record follow-up' }).click();
  await expect(page.getByText('Follow-up: Cases go under the stage from now on.')).toBeVisible();
});
