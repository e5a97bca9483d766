/*
 * Runs imports, connection changes and exports through the browser, each as a preview that is
 * reviewed before it takes effect. Three things are tried against that pattern: input typed while
 * background work goes on, a preview made outdated by another account, and a choice changed after
 * previewing. An outdated preview is refused and has to be opened or made again. The helpers cover
 * the last step of an import and the receipt that reports its outcome.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { follow, inDays, press, second, unfold } from '../hands.ts';
import { expect, test } from '../town.ts';

const running = 'Preparing import in the background. Saved shows stay available.';
const reviewed = 'I reviewed the changes and unresolved records.';

const receipt = (page: Page) => page.locator('[data-integration-receipt]');

/**
 * Needs a prepared preview on the page. It does not wait for a result, because callers expect a
 * receipt in some cases and a refusal in others.
 */
const applyImport = async (page: Page) => {
  await page.getByLabel('Reason for applying this import').fill('The winter listings.');
  await page.getByLabel(reviewed).check();
  await press(page, 'Apply reviewed import');
};

test('an import is prepared, reviewed and applied while a decision is being typed', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/integrations/ticket');
  await press(page, 'Prepare import preview');
  await expect(page.getByText(running)).toBeVisible();
  await unfold(page, 'Fridge Royalties');
  // Limited to the opened record, since other conflicts may have a form of the same kind.
  const conflict = page.locator('details[open] [data-integration-form=conflict]');
  await conflict.getByLabel('Reason').fill('We do not shout.');
  // The import finishes while the reason is half entered. That text is checked again after the
  // import has been applied, so it must survive both updates.
  await expect(page.getByText('Provider status updated.')).toBeVisible({ timeout: 10_000 });
  await press(page, 'Review prepared import');
  await press(page, 'Next preview page');
  await expect(page.getByText('New show · Laundry Day No. 136')).toBeVisible();
  await applyImport(page);
  await expect(receipt(page)).toContainText('Import applied: 25 new shows, 3 updated');

  await expect(conflict.getByLabel('Reason')).toHaveValue('We do not shout.');
  await conflict.getByLabel('Decision').selectOption('manual');
  await press(conflict, 'Resolve this field');
  await expect(receipt(page)).toHaveText('“Fridge Royalties” keeps its saved title.');
  // Replaces everything from the # on, so the same running app moves to an event the import
  // touched.
  await page.goto(page.url().replace(/#.*/, '#/event/tuba-amnesty-ev-sample-4130'));
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Tuba Amnesty');
  await expect(page.locator('main')).toContainText('Pier Nine Bait Shop');
});

test('a plan that was replaced is not applied; a proposal needs its reason', async ({ page, town, browser }) => {
  await town.enter(page, 'sol', '#/integrations/notion');
  await press(page, 'Prepare import preview');
  await expect(page.getByText('New draft · Midwinter Tape Swap')).toBeVisible();
  const other = await second(browser, town, 'noor.h', '#/integrations/notion');
  // Preparing again replaces the plan the first window is still showing, and applying that one is
  // refused. The first window then does the same to this one.
  await press(other, 'Prepare import preview');
  await expect(other.getByLabel(reviewed)).toBeVisible();
  const refusalOn = (on: Page) => on.getByText('This preview changed. Open the latest preview to review it.');
  await applyImport(page);
  await expect(refusalOn(page)).toBeVisible();
  await press(page, 'Prepare import preview');
  await expect(refusalOn(page)).toHaveCount(0);
  await applyImport(other);
  await expect(refusalOn(other)).toBeVisible();
  await press(other, 'Review prepared import');
  await expect(refusalOn(other)).toHaveCount(0);
  // A new plan takes the tick away, as it was given for the old one. The helper ticks the box
  // again for the plan now shown.
  await expect(other.getByLabel(reviewed)).not.toBeChecked();
  await applyImport(other);
  await expect(receipt(other)).toContainText('Import applied: 1 new show');

  await press(other, 'Next 25');
  await expect(other.getByText('No unresolved field conflicts on this page.')).toBeVisible();
  await press(other, 'Ticket Tailor');
  await unfold(other, 'Night Bus: the late set');
  await unfold(other, 'Night Bus · same date, same venue');
  // The child steps tie the form to its own open fold, and the value inside picks the candidate
  // show, so a form nested deeper is not taken by mistake.
  const match = other.locator('details[open] > * > form:has([value=night-bus])');
  await match.getByLabel('Show title decision').selectOption('keep');
  // Two spaces count as no reason, so the link is refused until there is real text.
  await match.getByLabel('Review reason').fill('  ');
  await press(match, 'Link selected intake');
  await expect(match).toContainText('Record why you chose these changes.');
  await match.getByLabel('Review reason').fill('The same night, later.');
  await press(match, 'Link selected intake');
  await expect(receipt(other)).toHaveText('“Night Bus” is linked to ev_sample_4123.');
});

test('a connection that changed meanwhile is merged with what was typed', async ({ page, town, browser }) => {
  const label = 'Account / organization label (no secrets)';
  const note = 'Purpose / scope note';
  await town.enter(page, 'sol', '#/integrations/connections');
  await follow(page, 'Review Notion');
  await page.getByLabel(note).fill('Only the old calendar.');
  await page.getByLabel('Reason for this change').fill('We plan here now.');

  const other = await second(browser, town, 'noor.h', '#/integrations/connections/notion');
  // Changes the label, a field the first window has not touched; that window has only typed a note
  // and a reason.
  await other.getByLabel(label).fill('K.X archive');
  await other.getByLabel('Reason for this change').fill('Renamed.');
  await press(other, 'Review label changes');
  await press(other, 'Confirm this change');
  await expect(other.getByText('Reviewed change saved.')).toBeVisible();

  await press(page, 'Review local disconnect');
  await expect(page.locator('[data-interop-error]')).toContainText('Your entries are retained.');
  await press(page, 'Review current source / keep my fields');
  await expect(page.getByText('Current state: partial. Your fields are retained; preview again.')).toBeVisible();
  // The merge goes by field: the label takes the other account's value and the note keeps what was
  // typed. The merged state then needs a preview of its own before it can be confirmed.
  await expect(page.getByLabel(label)).toHaveValue('K.X archive');
  await expect(page.getByLabel(note)).toHaveValue('Only the old calendar.');
  await press(page, 'Review local disconnect');
  await press(page, 'Confirm this change');
  await expect(page.getByRole('button', { name: 'Review resuming' })).toBeVisible();
});

test('a work phone that is shared for the first time reaches the export of its show', async ({ page, town }) => {
  await town.enter(page, 'rafa.d', '#/work/exports/contact/coat-check-blues');
  await page.getByLabel('Work phone').fill('555 0142 118');
  await page.getByLabel('Share until').fill(`${inDays(9)}T18:00`);
  await page.getByLabel('Allow show coordination by phone').check();
  await page.getByLabel('I explicitly allow').check();
  await press(page, 'Review this show share');
  await press(page, 'Confirm this change');
  await expect(page.getByText('Reviewed change saved.')).toBeVisible();
  // The consent applies to the share just saved, so the box is cleared and a further share needs a
  // new tick.
  await expect(page.getByLabel('I explicitly allow')).not.toBeChecked();

  await follow(page, 'Export my shows');
  await page.getByLabel(/^Coat Check Blues \//).check();
  await page.getByLabel('Search your shows').fill('no such show');
  // The search matches nothing, yet one row stays visible: the ticked show. A selection cannot
  // drop out of sight while it still counts for the export.
  await expect(page.locator('label:has([name=showIds]):visible')).toHaveCount(1);
  await press(page, 'Preview exact export');
  await expect(page.getByRole('heading', { name: 'Review exact export scope' })).toBeVisible();
  await page.getByLabel('shared contacts').check();
  // Adding contacts changes what would leave the system, so the old preview disappears and the
  // download needs a new one.
  await expect(page.locator('[data-interop-preview]')).toBeHidden();
  await press(page, 'Preview exact export');
  const [file] = await Promise.all([page.waitForEvent('download'), press(page, 'Download this exact export')]);
  // Reads the downloaded file itself, since the number shared above must reach the export and not
  // just the page.
  expect(await readFile(await file.path(), 'utf8')).toContain('555 0142 118');
  await expect(page.getByText('Selected export downloaded.')).toBeVisible();
});
