/*
 * Covers the work around a show night that takes two people: counting and signing off cash, the
 * door tally, incidents, and the statement shared between organizers. The second person gets a
 * separate browser context, and so a separate session. One side saves while the other holds a page
 * that is out of date or half filled, and the checks then look at what is offered, refused or
 * kept. The last test stays with one person and two pages of the same show.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../town.ts';

/**
 * The exact name keeps a longer button label from matching too.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Compares the whole toast, and returns the promise, so callers have to await it.
 */
const said = (page: Page, words: string) => expect(page.locator('#toast')).toHaveText(words);

test('the cash is counted by one and signed off by another', async ({ page, browser, town }) => {
  const tonight = '#/staff-show/low-tide-signal/settlement';
  await town.enter(page, 'ines.k', tonight);
  await expect(page.getByText('Enter reconciled sales totals in Closeout first.')).toBeVisible();

  const reviewer = await (await browser.newContext()).newPage();
  await town.enter(reviewer, 'sol', '#/operations/low-tide-signal/closeout');
  // Enters sales totals as the reviewer and ends on the settlement page, freshly loaded. Only the
  // door takings differ between calls, so a second call changes one input of the worksheet.
  const recordSales = async (door: string) => {
    await reviewer.goto(reviewer.url().replace(/#.*/, '#/operations/low-tide-signal/closeout'));
    const form = reviewer.locator('[data-agency-form$="/sales"]');
    // Sets the attribute instead of clicking the summary, since a click would close a section that
    // is already open.
    await form.evaluate((element) => element.closest('details')?.setAttribute('open', ''));
    const totals = {
      presale: '252',
      door,
      other: '0',
      refunds: '0',
      fees: '0',
      paidAttendance: '39',
      source: 'Counted',
    };
    for (const [name, value] of Object.entries(totals)) await form.locator(`[name=${name}]`).fill(value);
    // Waiting starts together with the click, so a quick answer is not missed, and leaving the
    // page cannot cut the save short.
    await Promise.all([reviewer.waitForResponse('**/sales'), form.getByRole('button').click()]);
    // Both addresses differ only after the '#', and going from one to the other would not load the
    // document again. The blank page in between forces a full load.
    await reviewer.goto('about:blank');
    await reviewer.goto(page.url());
  };
  await recordSales('270');
  await page.reload();
  await page.getByText('Prepare worksheet').click();
  await page.getByLabel('Opening float').fill('200');
  // A float of 200 and receipts of 270 make 470 expected, so a drawer of 469.95 is five cents
  // short.
  await page.getByLabel('Counted drawer').fill('469.95');
  await page.getByLabel('Expected cash receipts').fill('270');
  await press(page, 'Submit for second sign-off');
  await said(page, 'Saved.');
  await expect(page.getByText('-$0.05')).toBeVisible();
  // Whoever submitted the count is not offered the sign-off.
  await expect(page.getByRole('button', { name: 'Sign off on settlement' })).toHaveCount(0);

  // The door total moves from 270 to 285 after the worksheet was submitted, so the reviewer has to
  // lose the sign-off until it is submitted again.
  await recordSales('285');
  await expect(reviewer.getByText('Inputs changed · review again')).toBeVisible();
  await expect(reviewer.getByRole('button', { name: 'Sign off on settlement' })).toHaveCount(0);
  await page.reload();
  await page.getByText('Update worksheet').click();
  // Submitted again without retyping, so the form has to bring back the earlier figures.
  await press(page, 'Submit for second sign-off');
  await said(page, 'Saved.');
  // The reviewer's page was loaded before the new submission and would still lack the sign-off.
  await reviewer.reload();
  await reviewer.getByLabel('Why the cash difference is accepted').fill('A nickel rolled away.');
  await press(reviewer, 'Sign off on settlement');
  await expect(reviewer.locator('.agency-line', { hasText: 'Signed by' })).toContainText('Sol');
});

test('the tally follows a colleague and leaves the form alone; an incident is followed up', async ({
  page,
  browser,
  town,
}) => {
  const tally = '#/staff-show/low-tide-signal/door-tally';
  // Must come before the page is opened, so that its timers run on the controlled clock and can be
  // moved ahead below.
  await page.clock.install();
  await town.enter(page, 'tomas.r', tally);
  await page.getByLabel('How staff verified the count').fill('Half typed');

  const lead = await (await browser.newContext()).newPage();
  await town.enter(lead, 'ines.k', tally);
  await lead.getByLabel('People').fill('200');
  await lead.getByLabel('How staff verified the count').fill('A bus arrived.');
  await press(lead, 'Record count');
  await expect(lead.getByText('Over capacity')).toBeVisible();
  // Jumps ten seconds instead of waiting them out, which sets off the page's periodic refresh. The
  // refresh must bring in the new count and leave the half-typed text alone.
  await page.clock.fastForward(10_000);
  await expect(page.getByText('Over capacity')).toBeVisible();
  await expect(page.locator('[data-door-tally-recent]')).toContainText('Cash × 200');
  await expect(page.getByLabel('How staff verified the count')).toHaveValue('Half typed');

  await lead.getByLabel('Activity').selectOption('Exit');
  await lead.getByLabel('How staff verified the count').fill('Seen leaving.');
  await press(lead, 'Record count');
  // People is not filled this time, so the number must have gone back from 200 to 1 after the
  // first count.
  await expect(lead.locator('[data-door-tally-recent]')).toContainText(/Exit × 1\s*Seen leaving\./);
  await lead.goto(lead.url().replace('door-tally', 'incidents'));
  await lead.getByText('Reliability (optional)').click();
  await lead.getByRole('combobox', { name: 'Impact', exact: true }).selectOption('Medium');
  await lead.getByLabel('Summary').fill('They brought a bus');
  const today = await lead.getByLabel('Incident date').inputValue();
  // Keeps the month and day and puts a far year in front, which gives a date that is still to
  // come.
  await lead.getByLabel('Incident date').fill(`2098${today.slice(4)}`);
  await press(lead, 'Submit private report');
  await expect(lead.getByText('is still to come. Check the date.')).toBeVisible();
  // The checks come one at a time: with the date corrected, the report is refused again because an
  // impact was chosen without a band.
  await lead.getByLabel('Incident date').fill(today);
  await press(lead, 'Submit private report');
  await expect(lead.getByText('The impact needs a name')).toBeVisible();
  await lead.getByLabel('Band on this bill').selectOption({ index: 1 });
  await press(lead, 'Submit private report');
  await said(lead, 'Incident reported. Band reliability updated.');
  // The summary was typed once and lasted through both refusals. It is cleared only after the
  // report is accepted.
  await expect(lead.getByLabel('Summary')).toHaveValue('');
  await lead.getByText('They brought a bus').click();
  await lead.getByLabel('Exclude this report from band reliability').check();
  await press(lead, 'Save follow-up');
  await expect(lead.getByText('Excluded', { exact: true })).toBeVisible();
});

test('a shared statement is approved, released and amended without losing what was typed', async ({
  page,
  browser,
  town,
}) => {
  const statement = '#/work/finance/show/coat-check-blues/partner-settlement';
  await town.enter(page, 'sol', statement);
  // Typed before the partner acts and not sent yet, so that the statement changes underneath these
  // fields.
  await page.getByLabel('Why this version is being submitted').fill('Half each after all.');
  await page.getByLabel('K.X. agreed profit share (%)').fill('50');
  // Ticks and presses without waiting for a result, because the first call is expected to end in a
  // review and the second in a new version.
  const send = async () => {
    await page.getByLabel('I checked the figures').check();
    await press(page, 'Send statement to both organizers');
  };

  const partner = await (await browser.newContext()).newPage();
  await town.enter(partner, 'ruth.n', statement);
  await partner.getByLabel('I approve these exact shared figures and terms.').check();
  await press(partner, 'Approve this statement version');
  await expect(partner.getByText('Release version 2.')).toBeVisible();

  // The partner's approval has made this page outdated, so sending leads to the review, which
  // keeps the typed fields.
  await send();
  await press(page, 'Review latest / keep typed fields');
  // Version 2 is released as approved, while the new share and reason stay in the form for the
  // next version.
  await page.getByLabel('I verified both organizer approvals').check();
  await press(page, 'Release approved statement');
  await expect(page.getByRole('heading', { name: 'Released statement version 2' })).toBeVisible();
  await page.locator('[data-partner-cost] summary').first().click();
  await page.getByLabel('Include this shared expense').first().uncheck();
  await send();
  const pending = page.locator('.panel', { has: page.getByRole('heading', { name: 'Statement version 3' }) });
  // The s flag lets the pattern run across line breaks. Reason and 50% share were typed at the
  // very start and not entered again.
  await expect(pending).toContainText(/Half each after all\..*50% K\.X\. \/ 50% Loud Library/s);
  // Comparing with a list also fixes the number of headings, so the expense that was unticked must
  // be gone.
  await expect(pending.getByRole('heading', { level: 4 })).toHaveText(['Artist share']);

  // Version 3 is only pending, so the partner's download must still be version 2.
  await partner.reload();
  const [file] = await Promise.all([partner.waitForEvent('download'), press(partner, 'Download approved statement')]);
  expect(file.suggestedFilename()).toMatch(/-v2\.txt$/);
});

test('what is typed for a shared cost stays with it when another is approved above it', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/work/finance/show/coat-check-blues/partner-settlement');
  // A locator is looked up anew each time it is used, so this one still finds the cost by its text
  // after the pages change.
  const sound = page.locator('[data-partner-cost]', { hasText: 'Kit Amadi' });
  await sound.locator('summary').click();
  await sound.getByLabel('Include this shared expense').check();
  await sound.getByLabel('Co-promoter amount already paid').fill('160');

  // The typing above is not sent. The rest of the test leaves the page, commits another line and
  // comes back to look for it.
  await page.goto(page.url().replace('/partner-settlement', ''));
  await page.locator('li', { hasText: 'approval requested' }).getByRole('link').click();
  await page.locator('[data-finance-action=lineAction] [name=reason]').fill('It has its receipt.');
  await press(page, 'Preview exact action');
  await page.getByLabel('I reviewed these exact facts').check();
  await press(page, 'Confirm commit');
  await expect(page.locator('[data-ledger-saved]')).toBeVisible();

  await page.goto(page.url().replace(/line\/.*/, 'partner-settlement'));
  // The field names carry a number, and the newly approved cost now stands above this one. The 160
  // has to be found at 4, within the block it was typed in, and 3 must be unticked; values kept by
  // number alone could land on the wrong cost.
  await expect(sound.locator('[name=include4]')).toBeChecked();
  await expect(sound.locator('[name=cost4B]')).toHaveValue('160');
  await expect(page.locator('[name=include3]')).not.toBeChecked();
});
