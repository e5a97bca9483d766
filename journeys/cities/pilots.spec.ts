/*
 * Follows private city pilots from creation through activation to a first show, with several
 * people signing in. Changes go through a review panel that must be confirmed, and the shared
 * confirm helper waits for that panel to close before the next step. The first test sets two
 * administrators against each other in separate browser contexts. The second passes one page from
 * person to person, and each stage needs the one before: activation, request, approval, draft. The
 * last checks what the subject of a review may read.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { expect, test } from '../town.ts';

/**
 * The exact name matters because Playwright otherwise accepts any button whose name contains the
 * text.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Looks inside the main region, so a link of the same name in the navigation can't make the match
 * ambiguous.
 */
const follow = (page: Page, name: string | RegExp) => page.getByRole('main').getByRole('link', { name }).click();
const reasonOf = (page: Page) => page.getByLabel('Reason / no credentials');

/**
 * Opens the review with one button and confirms it with another, so the intent "activate" presses
 * "Confirm activate". The closing wait keeps the next step from running while the review is still
 * open.
 */
const confirm = async (page: Page, look: string, intent: string) => {
  await press(page, look);
  await press(page, `Confirm ${intent}`);
  await expect(page.locator('[data-review]')).toHaveCount(0);
};

test('an administrator opens a pilot, and keeps their rows when another saved first', async ({
  page,
  town,
  browser,
}) => {
  await town.enter(page, 'sol', '#/work/cities');
  await page.getByText('Create a private city pilot').click();
  await page.getByLabel('City working name').fill('Lanternside');
  await press(page, 'Review private pilot');
  await expect(page.getByRole('heading', { name: 'Review create' })).toBeVisible();
  await press(page, 'Confirm create');
  await expect(page.getByRole('navigation', { name: 'Setup checklist' }).getByRole('link')).toHaveCount(7);

  await follow(page, /Source registry/);
  for (const name of ['Library door', 'Mistake', 'Radio']) {
    await press(page, 'Add source reference');
    // The keys go to whatever has the focus, so this passes only if adding a row puts the cursor
    // in its new field.
    await page.keyboard.type(name);
  }
  await reasonOf(page).fill('What we know so far.');
  await press(page, 'Review source registry');
  await expect(page.locator('[data-review]')).toContainText('Mistake');
  // Counting starts at zero, so this removes the second row, "Mistake". The open review must close
  // with it, since it lists a row that is gone.
  await page.getByRole('button', { name: 'Remove this reference' }).nth(1).click();
  await expect(page.locator('[data-review]')).toHaveCount(0);

  // A page made from the browser gets its own context and cookies, so the second sign-in leaves
  // the first one alone.
  const other = await browser.newPage();
  // Takes the address of the same city from the first page and swaps the step, which saves knowing
  // the new city's id.
  await town.enter(other, 'noor.h', new URL(page.url()).hash.replace('sources', 'identity'));
  await other.getByLabel('Branded title').fill('Lanternside Loud');
  await expect(other.locator('[data-city-brand]')).toContainText('Lanternside Loud');
  await reasonOf(other).fill('A title.');
  await press(other, 'Review identity & art');
  // A list with one entry demands exactly one difference, so the review may not name fields that
  // were left alone.
  await expect(other.locator('[data-review] dd')).toHaveText(['Current: Not set Proposed: Lanternside Loud']);
  await press(other, 'Confirm save step');
  await expect(other.getByRole('heading', { level: 1 })).toHaveText('Lanternside Loud');
  await other.close();

  // The other save came after this page was opened, so the review is refused until the current
  // setup has been loaded.
  await press(page, 'Review source registry');
  await expect(page.getByText('This city changed since you opened it. Your entries are retained.')).toBeVisible();
  await press(page, 'Load current setup');
  await expect(
    page.getByText(
      'Current setup loaded. Your text is retained. The next preview lists current versus proposed changes; review every difference before confirming.',
    ),
  ).toBeVisible();
  await confirm(page, 'Review source registry', 'save step');
  // Both kept rows survive the conflict, and the removed one must not come back with the loaded
  // setup.
  await expect(page.locator('.note li')).toHaveText([/^Library door: /, /^Radio: /]);
});

test('a pilot is activated, and an organizer joins it and starts a show', async ({ page, town }) => {
  const city = '#/work/cities/scene-alder-crossing';
  await town.enter(page, 'sol', `${city}/readiness`);
  await expect(page.getByRole('button', { name: 'Review private activation' })).toBeDisabled();
  // Activation stays disabled until this perspective has been marked as reviewed, so the detour
  // comes first and goBack returns to the checklist.
  await follow(page, 'city reviewer preview');
  await confirm(page, 'Mark this perspective reviewed', 'review preview');
  await page.goBack();
  await confirm(page, 'Review private activation', 'activate');
  await expect(page.getByText('Active private pilot.')).toBeVisible();

  await town.enter(page, 'tova.m', '#/work/cities');
  await page
    .getByRole('listitem')
    .filter({ hasText: 'Alder Crossing' })
    .getByRole('link', { name: 'View your invitation' })
    .click();
  // Pressed on purpose without the tick, to see the request refused with its entries kept.
  await press(page, 'Accept & request review');
  await expect(
    page.getByText('Confirm that u want this city-scoped request. Your entries are retained.'),
  ).toBeVisible();
  await page.getByLabel('I want to request').check();
  await press(page, 'Accept & request review');
  await expect(page.getByText('Status: requested')).toBeVisible();

  await town.enter(page, 'june.w', `${city}/onboarding`);
  await page.getByText('Invite an organizer').click();
  // Half-written text in one form must outlive the save of the other form on the page; it is
  // checked again after the approval.
  await page.getByLabel('Neutral eligibility basis').fill('Half a thought');
  await page.getByLabel('Why this organizer meets').fill('Known from Wexcombe.');
  await confirm(page, 'Review city creator access', 'approve organizer');
  await expect(page.locator('.stamp')).toHaveText('approved');
  await expect(page.getByLabel('Neutral eligibility basis')).toHaveValue('Half a thought');
  // That unsent text makes leaving the page ask a question. Playwright dismisses dialogs nobody
  // handles, so the answer has to be ready before the link is pressed.
  page.once('dialog', (question) => question.accept());
  await follow(page, 'Handoff & export');
  // Not awaited here: the wait must be running before the export is confirmed, and its result is
  // read below.
  const download = page.waitForEvent('download');
  await confirm(page, 'Review continuity export', 'export');
  expect(JSON.parse(await readFile(await (await download).path(), 'utf8')).configuration.identity.name).toBe(
    'Alder Crossing',
  );

  await town.enter(page, 'tova.m', `${city}/report`);
  await page.getByLabel('Working show name').fill('Basement Opening');
  // Two years ahead keeps the date in the future whenever the test runs; in 2030 it would be
  // 2032-03-07.
  await page.getByLabel('Preferred date').fill(`${new Date().getFullYear() + 2}-03-07`);
  await press(page, 'Create draft & open Phase 1');
  await expect(page.getByText('Working in Alder Crossing')).toBeVisible();
});

test('an organizer is led to the review about them, which keeps its private basis back', async ({ page, town }) => {
  await town.enter(page, 'bo.haas', '#/notifications');
  await follow(page, /an eligibility review about you/);
  await follow(page, 'Open current item');
  await press(page, 'Skip for now');
  await expect(page.getByText('Wexcombe / pending')).toBeVisible();
  await expect(page.getByText('two bands are still waiting for their pay')).toBeVisible();
  // The two checks above prove that the review has arrived. Without them this one would also pass
  // on a page that is still empty.
  await expect(page.getByRole('main')).not.toContainText('showed me the messages');
});
