/*
 * Tries the run of show editor with one person, with two, and with its code arriving late or
 * failing to load. The open helper goes there through the link in the phase form, waits for the
 * live connection, and hands back shortcuts for rows, cells and buttons. Checks of saving read the
 * note in the panel, as edits are often saved with no button pressed. Row numbers count from 0 and
 * shift when rows are added or removed.
 */
import type { Page } from '@playwright/test';
import { expect, type Town, test } from '../town.ts';

const open = async (page: Page, town: Town, username: string, show: string) => {
  await town.enter(page, username, `#/production/${show}/structure`);
  await page.locator(`[data-guide-form] a[href="#/operations/${show}/schedule"]`).first().click();
  const panel = page.locator('[data-ros-id]');
  await expect(panel.locator('[data-ros-live]')).toHaveText('Live');
  const rows = panel.locator('[data-schedule-row]');
  return {
    panel,
    rows,
    note: panel.locator('[data-save-state]'),
    cell: (row: number, name: string) => rows.nth(row).getByRole('textbox', { name, exact: true }),
    press: (name: string) => panel.getByRole('button', { name }).first().click(),
  };
};

test('a promoter writes a run of show, builds one from a template, and takes a change back', async ({ page, town }) => {
  const { panel, rows, note, cell, press } = await open(page, town, 'rafa.d', 'untitled-spring-thing');
  await expect(panel).toContainText('Awaiting a confirmed start');
  await press('Add activity');
  // An end alone does not make a row that can be saved. The short “9” comes back later as 9:00 PM.
  await cell(0, 'End').fill('9');
  await press('Save schedule');
  await expect(note).toHaveText('Finish the start time and activity to save the schedule.');
  const start = rows.nth(0).getByRole('textbox', { name: /^Start/ });
  await expect(start).toBeFocused();
  await expect(rows.nth(0)).toContainText('Name the activity or artist.');
  await panel.getByRole('link', { name: 'Show Sheet' }).click();
  await expect(page.locator('#toast')).toHaveText('Finish saving the run of show before leaving.');

  // The page is drawn again while a row is unfinished.
  const heading = await page.locator('main h1').elementHandle();
  await page.evaluate(() =>
    document.dispatchEvent(new CustomEvent('kx-offline-synced', { detail: ['untitled-spring-thing'] })),
  );
  // The old heading counts as hidden once it has left the page, which proves that the redraw has
  // happened before the unfinished row is checked.
  await heading?.waitForElementState('hidden');
  await expect(cell(0, 'End')).toHaveValue('9:00 PM');
  // The trouble has to be set before the row is complete, because the schedule is then saved
  // without a press. The saved note must still appear.
  await town.trouble('lost-answer', '/schedule');
  await start.fill('8');
  await rows.nth(0).getByPlaceholder('Activity or artist').fill('Velvet Hinge');
  await expect(note).toContainText('Schedule saved');

  await panel.getByText('Build from a K.X schedule template').click();
  await panel.getByLabel('Load in').fill('4');
  await panel.getByRole('textbox', { name: 'Curfew' }).fill('11');
  await panel.getByLabel('Number of bands').fill('4');
  await press('Find schedules that fit');
  await press('Use Standard night');
  await expect(panel).toContainText('Check “Replace current activities” before applying this template.');
  await panel.getByLabel('Replace current activities').check();
  await press('Use Standard night');
  await expect(rows).toHaveCount(11);
  await expect(note).toContainText('Schedule saved');

  // Marrow now ends at 7:30, past the 6:45 at which the changeover begins, so the two overlap.
  // Restoring the earlier end of 6:45 clears the conflict.
  await cell(3, 'End').fill('7:30');
  await expect(panel).toContainText('Marrow overlaps Changeover at 6:45 PM.');
  await panel.getByText('Run of Show field history').click();
  await press('Restore previous value');
  await expect(cell(3, 'End')).toHaveValue('6:45 PM');
  await expect(panel).toContainText('No schedule conflicts found.');

  await cell(0, 'Activity notes').fill('Ask Ruth for the gate key.');
  await panel.getByRole('link', { name: 'Show Sheet' }).click();
  await expect(page.getByRole('heading', { name: 'Show Sheet' })).toBeVisible();
  // Leaving for a blank page drops what the editor held in memory, so the note seen afterwards was
  // stored.
  await page.goto('about:blank');
  const again = await open(page, town, 'rafa.d', 'untitled-spring-thing');
  await expect(again.cell(0, 'Activity notes')).toHaveValue('Ask Ruth for the gate key.');
  // A double click must remove one row and not the next one that slides into its place: 11 rows
  // become 10.
  await again.rows.nth(1).getByRole('button', { name: 'Remove row' }).dblclick();
  await expect(again.note).toContainText('Schedule saved');
  await expect(again.rows).toHaveCount(10);
});

test('two write one run of show: cells merge, a conflict is chosen, and a draft waits for the line', async ({
  page,
  town,
  browser,
}) => {
  const context = await browser.newContext();
  const [ines, rafa] = await Promise.all([
    open(page, town, 'ines.k', 'rust-carnival'),
    open(await context.newPage(), town, 'rafa.d', 'rust-carnival'),
  ]);
  // The cursor rests in the notes of the row in which the other person fills a different cell.
  // That value has to arrive without taking the cursor away, as the typing further down goes
  // wherever the focus is.
  await ines.cell(3, 'Activity notes').focus();
  await rafa.cell(3, 'Responsible person').fill('Omar');
  await expect(ines.rows.nth(3)).toContainText('Rafael Duarte editing');
  await expect(ines.cell(3, 'Responsible person')).toHaveValue('Omar');
  await expect(ines.rows.nth(3)).toContainText('Rafael Duarte updated this');

  await rafa.cell(3, 'Activity notes').fill('No haze');
  await expect(rafa.note).toContainText('Schedule saved');
  await page.keyboard.type('Haze on');
  await expect(ines.note).toHaveText('Saved schedule changed while you were editing. Your rows are still here.');
  await expect(ines.panel.locator('[data-ros-error]')).toHaveText(
    /^Saved · 3:00 PM · Load-in · .* \/ 8:00 PM · Gravel Psalm · Omar \/ /,
  );
  await rafa.panel.focus();
  await ines.cell(3, 'Responsible person').press('Enter');
  await expect(ines.panel.getByRole('button', { name: 'Apply my row edits' })).toBeFocused();
  await ines.press('Apply my row edits');
  await expect(rafa.cell(3, 'Activity notes')).toHaveValue('Haze on');

  // The second person's context goes offline by itself. The first page stays connected and shows
  // the draft once it is sent.
  await context.setOffline(true);
  await rafa.cell(0, 'Activity notes').fill('Gate 2');
  await expect(rafa.panel.locator('[data-ros-live]')).toHaveText('Reconnecting · drafts kept in this tab');
  await expect(rafa.note).toHaveText('Schedule draft kept in this tab');
  await context.setOffline(false);
  await expect(ines.cell(0, 'Activity notes')).toHaveValue('Gate 2');
  await context.close();
});

test('a press that comes before the editor’s code still counts', async ({ page, town }) => {
  let letThrough = () => {};
  const held = new Promise<void>((resolve) => {
    letThrough = resolve;
  });
  // The editor's script is held until letThrough is called, so the button is pressed before there
  // is code to handle it. One row at the end means the press was neither lost nor counted twice.
  await page.route('**/assets/schedule-editor-*.js', (route) => held.then(() => route.continue()));
  await town.enter(page, 'rafa.d', '#/operations/untitled-spring-thing/schedule');
  await page.getByRole('button', { name: 'Add activity' }).click();
  letThrough();
  await expect(page.locator('[data-schedule-row]')).toHaveCount(1);
});

test('what was typed while the editor’s code could not come is saved once it does', { tag: '@firefox' }, async ({
  page,
  town,
}) => {
  const code = '**/assets/schedule-editor-*.js';
  await page.route(code, (route) => route.abort());
  await town.enter(page, 'ines.k', '#/operations/rust-carnival/schedule');
  await page.getByRole('textbox', { name: 'Activity notes' }).first().fill('Gate 2');
  await page.getByRole('button', { name: 'Save schedule' }).click();
  await expect(page.locator('#toast')).toHaveText('This could not be loaded. Try again, or reload the page.');
  // unroute needs the same pattern as route, hence the shared constant. The next press then
  // fetches the script again, with no reload, and saves the text typed earlier.
  await page.unroute(code);
  await page.getByRole('button', { name: 'Save schedule' }).click();
  await expect(page.locator('[data-save-state]')).toContainText('Schedule saved');
  await page.reload();
  await expect(page.getByRole('textbox', { name: 'Activity notes' }).first()).toHaveValue('Gate 2');
});
