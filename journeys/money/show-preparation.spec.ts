/*
 * Follows the preparation of a show by its lead and crew, then the promotion, ticket and photo
 * work around another. The first test passes between two pages: what the lead publishes, the crew
 * member acknowledges. Moves between tools go mostly through open, which changes the hash under
 * the same signed-in page. Records sit in folded sections, so a section is unfolded before its
 * controls are used.
 */
import type { Page } from '@playwright/test';
import { follow, press, second, unfold } from '../hands.ts';
import { expect, test } from '../town.ts';

/**
 * Replaces everything from the '#' on, so the tool has to be given as show and page, such as
 * 'rust-carnival/briefs'.
 */
const open = (page: Page, tool: string) => page.goto(page.url().replace(/#.*/, `#/staff-show/${tool}`));

test('the crew is briefed and reconfirmed, and a place goes to its backup', async ({ page, browser, town }) => {
  await town.enter(page, 'ines.k', '#/staff-show/rust-carnival/readiness/briefs');
  // The link must hold the focus on arrival, because the Enter key below goes to whatever is
  // focused.
  await expect(page.getByRole('link', { name: 'Have the crew briefs acknowledged' })).toBeFocused();
  await page.keyboard.press('Enter');
  await unfold(page, 'Sound + stage · version 1');
  // Version 1 can no longer be acknowledged, so version 2 has to be published before the crew
  // member's page is opened.
  await expect(page.getByText('Show details have changed. Issue a new version before acknowledging.')).toBeVisible();
  await page.getByLabel('Notes for Sound + stage').fill('One desk, two stages.');
  await press(page, 'Publish next version');
  await expect(page.getByText('Sound + stage · version 2')).toBeVisible();

  const kit = await second(browser, town, 'kit.a', '#/staff-show/rust-carnival/briefs');
  await unfold(kit, 'Sound + stage');
  await press(kit, 'Acknowledge version 2');
  await expect(kit.getByText('acknowledged', { exact: true })).toBeVisible();
  await open(kit, 'rust-carnival/reconfirm');
  await unfold(kit, 'reconfirm now');
  await press(kit, 'Reconfirm my shift');
  // The list must match in full: once reconfirmed, the only button left in the main part is the
  // one to withdraw.
  await expect(kit.locator('main').getByRole('button')).toHaveText(['I can’t make it']);

  await open(page, 'rust-carnival/reconfirm');
  await unfold(page, 'cannot attend');
  await press(page, 'Offer this shift to a backup');
  // The shift no longer counts as unattended once it is offered.
  await expect(page.getByText('cannot attend')).toHaveCount(0);

  await open(page, 'rust-carnival/rehearsal');
  await press(page, 'Start rehearsal');
  await page.getByLabel('Practice ticket code').fill('PRACTICE-PAID');
  await press(page, 'Record practice scan');
  await expect(page.getByText('First entry recorded.')).toBeVisible();

  await page.goto(page.url().replace(/#.*/, '#/work/show-tools/exceptions?page=2'));
  await follow(page.getByRole('navigation', { name: 'Exception type' }), 'Reconfirmation');
  // The pattern ends right after the kind, so choosing a filter must also drop the page=2 from the
  // address.
  await expect(page).toHaveURL(/exceptions\?kind=reconfirm$/);
  await page.getByRole('link', { name: 'Open Reconfirmation work' }).first().click();
  await expect(page.getByRole('heading', { name: 'Crew reconfirmation' })).toBeVisible();
});

test('links are tracked, a ticket difference is explained and a photo is published', async ({ page, town }) => {
  await town.enter(page, 'rafa.d', '#/staff-show/coat-check-blues/promo-links');
  await page.getByLabel('Link name').fill('Shop window');
  await press(page, 'Create tracking link');
  await unfold(page, 'Shop window');
  await press(page, 'Get QR code');
  await expect(page.getByAltText('QR code for this ticket link')).toBeVisible();
  // The import matches rows by this label, so it is read from the open record instead of being
  // assumed.
  const label = await page.locator('.agency-record[open] code').textContent();
  const csv = page.getByLabel('Paste GA4 CSV');
  // As copied from a spreadsheet.
  const report = `Session manual ad content\tEcommerce purchases\n${label}\t1,207\n`;
  // The padding alone is 90,000 characters, so with the report in front the text is over the limit
  // whatever the label's length.
  await csv.fill(report + 'x'.repeat(90_000));
  await press(page, 'Import purchase totals');
  await expect(page.getByText('This export is longer than 90,000 characters')).toBeVisible();
  await csv.fill(report);
  await press(page, 'Import purchase totals');
  // The thousands separator is read as part of the number: 1,207 becomes 1207.
  await expect(page.locator('.agency-record[open]')).toContainText('GA4 purchases 1207');

  await open(page, 'coat-check-blues/reconciliation');
  await unfold(page, 'Refunds needs review');
  await page.getByRole('textbox', { name: 'What accounts for this difference?' }).fill('One came after the payout.');
  await press(page, 'Save discrepancy review');
  await expect(page.locator('summary', { hasText: 'Refunds reviewed' })).toBeVisible();

  await open(page, 'coat-check-blues/photo-delivery');
  await unfold(page, 'Earlier deliveries · 3');
  await unfold(page, 'pending');
  await press(page, 'View sanitized delivery');
  await expect(page.getByAltText('Submitted show photo')).toBeVisible();
  await page.getByLabel('Decision').selectOption('Approve');
  await press(page, 'Save review');
  // Waits for both permitted photos before ticking the first. Just one is selected, so one
  // delivery is marked published at the end.
  await expect(page.getByRole('checkbox')).toHaveCount(2);
  await page.getByRole('checkbox').first().check();
  await press(page, 'Publish permitted selections');
  await expect(page.locator('summary', { hasText: 'published' })).toHaveCount(1);
});
