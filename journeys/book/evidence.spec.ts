/** A memory becomes credit through review, and a ticket report through its preview. */

import type { Page } from '@playwright/test';
import { press } from '../hands.ts';
import { expect, test } from '../town.ts';

/**
 * Typing filters the combobox and the option is then clicked. A role name matches as a substring,
 * so several options may fit, and first() keeps the click from failing on more than one match.
 */
const pick = async (page: Page, name: string, words: string) => {
  await page.getByRole('combobox', { name }).fill(words);
  await page.getByRole('option', { name: words }).first().click();
};

// One page plays three turns: the member saves a private memory and asks for a correction, the
// reviewer decides, and the member reads the outcome. Saving alone must give no credit, which the
// message after the first press states.
test('“I was there” counts only once a reviewer approves', async ({ page, town }) => {
  await town.enter(page, 'nadia.p', '#/participation');
  await page.getByRole('link', { name: 'Add a memory or contribution' }).click();
  await pick(page, 'Related past show', 'Low Tide Signal');
  await expect(page.getByText('Historical show not in the catalog')).toBeHidden();
  await page.getByLabel('What u remember').fill('By the coat rack.');
  await press(page, 'Save private participation');
  await expect(page.getByText('Private participation saved. No verified credit was inferred.')).toBeVisible();
  await page.getByText('Request verified credit or a correction').click();
  await page.getByLabel('Proposed contribution / attendance type').selectOption('Verified entry');
  await page.getByLabel('Why should this change?').fill('I paid cash.');
  await page.getByLabel('Supporting admission').fill('Tomas stamped my hand.');
  await press(page, 'Review proposed correction');
  await expect(page.getByText('Correction submitted for review.')).toBeVisible();
  await expect(page.getByText('This request requires an authorized staff reviewer.')).toBeVisible();

  await town.enter(page, 'gus.m', '#/work/participation');
  await page.getByRole('link', { name: 'Low Tide Signal · Nadia Petrov' }).click();
  await page.getByLabel('Review decision').selectOption('approve');
  await page.getByLabel('Explanation visible to the member').fill('Tomas remembers.');
  // The handler is registered before the press because a native dialog holds up the page until it
  // is answered. The first answer is no, and the decision and explanation must survive it, since
  // the second press confirms them without filling anything in again.
  page.once('dialog', (question) => question.dismiss());
  await press(page, 'Confirm reviewed decision');
  page.once('dialog', (question) => question.accept());
  await press(page, 'Confirm reviewed decision');
  await expect(page.getByText('Participation updated.')).toBeVisible();

  // The address carries the filter, with the plus sign standing for a space. Following a link to
  // the evidence and then the Participation link back must bring the same search with it, so the
  // field reads 'low tide'.
  await town.enter(page, 'nadia.p', '#/participation?type=verified_entry&q=low+tide');
  await page.getByRole('link', { name: 'View evidence' }).first().click();
  await expect(page.getByText('self reported / active → verified entry / accepted')).toBeVisible();
  await page.locator('main').getByRole('link', { name: 'Participation', exact: true }).click();
  await expect(page.getByLabel('Search shows or evidence')).toHaveValue('low tide');
  await expect(page.locator('main').getByText('Updated', { exact: true })).toBeHidden();
});

test('a ticket report is mapped, previewed and imported, and its buyers stay on the device', async ({ page, town }) => {
  await town.enter(page, 'gus.m', '#/work/participation/import');
  await pick(page, 'K.X show', 'Coat Check Blues');
  await page.getByLabel('Ticket Tailor event ID').fill('ev_77');
  await page.getByLabel('Report reference').fill('Box office');
  await page.getByLabel('Actual export time').fill('2026-01-01T10:00');
  // Both rows carry the same buyer address, and their states differ only in case. Only t1 has Yes
  // under In, which is why the preview later counts 1 admission from 2 rows.
  const buffer = Buffer.from('Ticket,State,In,Mail\nt1,Valid,Yes,buyer@example.org\nt2,valid,No,buyer@example.org');
  const report = page.getByLabel('CSV report');
  await report.setInputFiles({ name: 'report.csv', mimeType: 'text/csv', buffer });
  await expect(page.getByText('2 rows loaded locally.')).toBeVisible();
  // A refused file must also drop the rows of the report loaded before it. Otherwise the old '2
  // rows loaded locally.' would stand beside the error and could still be imported.
  const pdf = Buffer.from('%PDF-1.4\n1 0 obj\nendobj');
  await report.setInputFiles({ name: 'report.pdf', mimeType: 'application/pdf', buffer: pdf });
  await expect(page.getByText('Use a CSV with unique column headings and at least one row.')).toBeVisible();
  await expect(page.getByText(/loaded locally/)).toHaveCount(0);
  await press(page, 'Remove file');
  await expect(page.locator('form > .form-error')).toBeEmpty();
  await report.setInputFiles({ name: 'report.csv', mimeType: 'text/csv', buffer });
  // Each key names a select, so ticketId is set through map_ticketId to the column Ticket. The
  // Mail column is left unmapped.
  for (const [key, column] of Object.entries({ ticketId: 'Ticket', orderState: 'State', admitted: 'In' }))
    await page.locator(`[name=map_${key}]`).selectOption({ label: column });
  await press(page, 'Review individual seats & member matches');
  await page.getByText('Row 1 · t1 / seat 1').click();
  await pick(page, 'Attendee / optional explicit member match', 'Theo Lindqvist');
  await page.locator('[name=identity_0]').fill('Showed his order.');
  for (const box of ['I confirmed the report’s', 'Each row represents', 'The selected admission column'])
    await page.getByLabel(box).check();
  // Listening starts before the press, or a quick request could leave before anyone waits for it.
  // The promise is awaited afterwards to read what was sent.
  const sent = page.waitForRequest('**/provider/preview');
  await press(page, 'Preview import decisions');
  // The prefix is found in both rows of the file, so its absence shows that neither buyer's
  // address left with the preview.
  expect((await sent).postData()).not.toContain('buyer@');
  await expect(page.getByText('0 purchase records · 1 admissions · 0 require review')).toBeVisible();
  await page.getByLabel('I reviewed the show').check();
  page.once('dialog', (question) => question.accept());
  await press(page, 'Import these reviewed records');
  await expect(page.getByText('Reviewed evidence imported.')).toBeVisible();
  // The button has to go once the import succeeds, so the same preview cannot be sent a second
  // time.
  await expect(page.getByRole('button', { name: 'Import these reviewed records' })).toBeHidden();
});
