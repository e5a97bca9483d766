/** What an audit and a debrief bring to the next show, and shows that are imported from an old calendar. */
import type { Page } from '@playwright/test';
import { expect, test } from '../town.ts';

/**
 * Matches the whole name, so "Save audit" can't hit a longer button that contains it.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * A click on a summary toggles it, so call this on a closed section; a second call would fold it
 * again. With several matches the first is taken.
 */
const unfold = (page: Page, hasText: string | RegExp) => page.locator('summary', { hasText }).first().click();

test('a show is audited and debriefed, and its plan starts the next', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/staff-show/coat-check-blues/audit');
  await unfold(page, 'Start a new audit');
  // The search starts at the Sound group because a rating label alone doesn't say which area is
  // meant.
  await page.getByRole('group', { name: 'Sound' }).getByLabel('Rating').selectOption('4');
  await page.getByLabel('Needs an immediate operations fix').check();
  await page.getByLabel('When saving').selectOption('submitted');
  await press(page, 'Save audit');
  await unfold(page, /submitted/);
  // Looks for the area, its 4 out of 5 and the required fix in that order, across line breaks,
  // inside the section just opened.
  await expect(page.locator('details[open]', { hasText: 'Auditor' })).toContainText(/Sound\s*4 \/ 5.*Required/s);

  // Changing only the hash moves to the next view without loading the page again.
  await page.evaluate(() => location.assign('#/staff-show/coat-check-blues/save-plan'));
  await page.getByRole('link', { name: 'Open show debrief' }).click();
  await page.getByLabel('What should we change?').fill('A line for coats');
  await press(page, 'Save debrief');
  // The change comes from the debrief, so that is saved first; adding it here is what brings the
  // coat line into the plan below.
  await press(page, 'Add this change to the preset');
  await expect(page.getByText('in future presets')).toBeVisible();
  await page.getByRole('link', { name: 'Save reusable plan' }).click();
  await page.getByLabel('Name of plan').fill('Coat weather');
  await page.getByLabel('Gallery of the night · 3 days after').check();
  await press(page, 'Save reusable show plan');
  await unfold(page, 'Coat weather');
  const plan = page.locator('details', { hasText: 'Coat weather' });
  // The 1 is the single assignment ticked above, listed right after the change taken from the
  // debrief.
  await expect(plan).toContainText(/A line for coats\s*Assignments\s*1/);
  await plan.getByLabel('New show name').fill('Second Coat');
  await plan.getByRole('button', { name: 'Start private show request' }).click();
  // The new show's address is made from its name plus an ending that differs from run to run, so
  // only its shape is compared.
  await expect(page).toHaveURL(/#\/production\/second-coat-\w+\/proposal$/);
});

test('pasted rows are decided one by one, saved and undone', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/work/staff/cutover');
  // Takes the date from the page's own filter, so the pasted row falls on a day the page is
  // showing.
  const today = await page.getByLabel('From').first().inputValue();
  await unfold(page, 'Paste a Notion export');
  const pasted = page.getByLabel('JSON rows');
  await pasted.fill('title, date');
  await press(page, 'Preview pasted rows');
  await expect(page.getByText('Paste valid JSON for the exported rows.')).toBeVisible();
  // The colon and quotation mark in the id are deliberate: it becomes a form key and must come
  // back unharmed in the request.
  await pasted.fill(JSON.stringify([{ id: 'a:"b', title: 'Record swap', date: today, status: 'Idea' }]));
  await press(page, 'Preview pasted rows');

  const row = page.getByRole('group', { name: 'Record swap' });
  const notes = row.getByRole('checkbox', { name: 'Production notes' });
  // Index 2 is the third choice. It clears the notes tick, and changing to a separate draft must
  // set it again.
  await row.getByLabel('Decision').selectOption({ index: 2 });
  await expect(notes).not.toBeChecked();
  await row.getByLabel('Decision').selectOption({ label: 'Create separate draft after checking' });
  await expect(notes).toBeChecked();
  const sent = page.waitForRequest(/cutover\/apply/);
  await press(page, 'Save selected shows');
  // Other properties may be present, but the field list has to be exactly the notes, with nothing
  // else ticked.
  expect((await sent).postDataJSON()).toMatchObject({ decisions: { 'a:"b': 'create' }, fields: { 'a:"b': ['notes'] } });
  await unfold(page, '· 1 show');
  await press(page, 'Undo this import');
  await expect(page.getByText(/record-swap-\w+ · draft removed/)).toBeVisible();
});

test('the roster is searched and sorted, a gap is decided, and the queue follows', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/work/staff/show-queue');
  await page.getByLabel('Filter issues').selectOption('booking gap');
  await expect(page.getByRole('link', { name: 'Review date' })).toHaveCount(0);
  await page.getByRole('link', { name: 'Review booking gap' }).first().click();
  const artists = page.locator('.show-roster a:visible');
  // Case, outer spaces and the doubled space must not matter. The sort is set while the search is
  // active, so both apply to the same list.
  await page.getByLabel('Search roster').fill(' NOISE  mv ');
  await page.getByLabel('Sort artists').selectOption('name');
  await expect(artists.first()).toHaveText('Aunt Static');
  await expect(artists.filter({ hasText: 'Bad Atlas' })).toHaveCount(0);

  const gaps = page.locator('.panel', { hasText: 'Short gaps to review' }).locator('summary');
  // Counting doesn't wait, so it relies on the roster checks above having seen the page drawn.
  const waiting = await gaps.count();
  await gaps.first().click();
  await page.getByLabel('K.X decision').first().selectOption('approved');
  await page.getByLabel('Decision reason').first().fill('Another crowd.');
  await page.getByRole('button', { name: 'Save decision' }).first().click();
  // A decided gap leaves the list, so one fewer remains than was counted before; the check retries
  // until the save has come through.
  await expect(gaps).toHaveCount(waiting - 1);
  await page.getByLabel('Search roster').fill('no such band');
  await expect(page.getByText('No matching artists.')).toBeVisible();
});
