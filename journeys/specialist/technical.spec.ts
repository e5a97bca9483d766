/*
 * Shows that an acknowledgement holds for one version of a technical packet. The engineer
 * acknowledges it, the lead then confirms a changed fact on a second page, and the engineer's open
 * page must announce the change and download the new text.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from '../town.ts';

test('an engineer acknowledges a packet, and is asked again when the lead changes a fact', async ({
  page,
  browser,
  town,
}) => {
  await town.enter(page, 'kit.a', '#/work/technical?q=rust');
  await page.getByRole('link', { name: 'Open technical packet' }).click();
  await page.getByLabel(/^I reviewed packet version/).check();
  await page.getByRole('button', { name: 'Acknowledge this version' }).click();
  await expect(page.getByText(/^U reviewed version/)).toBeVisible();

  const lead = await (await browser.newContext()).newPage();
  await town.enter(lead, 'ines.k', '#/work/technical/show/rust-carnival');
  const power = lead.locator('[data-id=power]');
  await power.getByText('Edit power and sound limits').click();
  await power.getByLabel('Details').fill('63 A at stage left. 98 dB at the desk.');
  await power.getByLabel('Fact status').selectOption('confirmed');
  await power.getByRole('button', { name: 'Save production detail' }).click();
  // A confirmed fact without its source is refused, and the details and status stay as entered, so
  // adding the source is enough for the second save.
  await expect(power.getByRole('alert')).toHaveText('A confirmed fact needs its details and who confirmed it.');
  await power.getByLabel('Source / who confirmed this').fill('The caretaker');
  await power.getByRole('button', { name: 'Save production detail' }).click();

  await expect(page.getByText(/^Material facts changed\./)).toBeVisible();
  const saving = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Download packet' }).click();
  // path() waits until the download has finished, so the file is complete when it is read.
  const text = readFileSync(await (await saving).path(), 'utf8');
  expect(text).toContain('Power and sound limits · confirmed\n63 A at stage left.');
  expect(text).not.toContain('second changeover');
});
