/*
 * Drives the door report form in a real browser, from the first time window to the submitted
 * report. The first test has one worker count a night and then meet a save made from a second tab.
 * The second has two signed-in colleagues save over each other while requests fail. Both rely on
 * the same cycle: a save based on an older state is refused, the review step brings in what the
 * other side changed while the worker's own entries stay, and a further save goes through. Figures
 * are checked again after a reload, so they must have been stored.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, test } from '../town.ts';

/**
 * Exact matching keeps a short label such as Card from catching a longer one that contains it. A
 * label must still match a single field inside the scope, so a form with repeated rows is filled
 * by passing one row as the scope.
 */
const fill = async (scope: Page | Locator, values: Record<string, string>) => {
  for (const [label, value] of Object.entries(values)) await scope.getByLabel(label, { exact: true }).fill(value);
};

test('a night is counted, settled to the cent and submitted, over somebody else’s save', async ({ page, town }) => {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const figure = (label: string) =>
    page.locator('[data-door-report-summary] .agency-line', { hasText: label }).locator('dd');
  const feedback = page.locator('[data-door-report-feedback]');
  const shifts = page.getByRole('group', { name: 'Staff shift' });
  await town.enter(page, 'ines.k', '#/staff-show/exit-sign/door-report');

  await press('Add time window');
  // The listener has to exist before the click, because the question comes up while the link is
  // being followed. Dismissing it keeps the worker on the report with the unsaved window, which
  // the next steps go on editing.
  const asked = page.waitForEvent('dialog').then((question) => question.dismiss());
  await page.getByRole('link', { name: 'Live door tally' }).click();
  await asked;
  // End matches one field only while there is a single window, so it is filled before the second
  // is added. The new window then ends an hour after the first, past midnight: 11:30 PM gives
  // 12:30 AM.
  await fill(page, { End: '11:30 PM' });
  await press('Add time window');
  await expect(page.getByLabel('End', { exact: true }).last()).toHaveValue('12:30 AM');

  await fill(page, {
    'Venue capacity': '100',
    'Venue share (%)': '20',
    'Door / day-of price': '15',
    'Presale price': '12',
    'Total door cash counted': '600',
    'Opening till': '100',
    'Cash tips': '20',
    Card: '10',
    'Online GA': '40',
    'Online day-of': '5',
    Venmo: '2',
    'Cash App': '1',
    Hospitality: '50',
    'Guarantee(s)': '300',
  });
  // Typing an amount into Guarantee(s) is enough to switch the mode; no separate control is
  // pressed.
  await expect(page.locator('[data-guarantee-mode]')).toHaveText('Manual override');
  await page.getByRole('heading', { name: 'Paid staff' }).click();
  await fill(page, { 'Door hourly rate': '20', 'Sound Engineer hourly rate': '30' });
  for (const [position, name, from, until] of [
    ['door', 'tomas', '6 PM', '11:30 PM'],
    ['sound', 'kit', '5 PM', '1 AM'],
  ] as const) {
    await press('Add staff shift');
    const row = shifts.last();
    await row.getByLabel('Position').selectOption(position);
    await row.getByRole('combobox', { name: 'Staff name' }).fill(name);
    await row.getByRole('option', { name }).click();
    await fill(row, { 'Time in': from, 'Time out': until });
  }
  // Call is not filled by the test, and it stays apart from the 5 PM typed as Time in.
  await expect(shifts.last().getByLabel('Call')).toHaveValue('5:30 PM');
  // Hours times rate, also across midnight: 6 PM to 11:30 PM is 5.5 hours at $20, or $110, and 5
  // PM to 1 AM is 8 hours at $30, or $240.
  await expect(shifts.locator('[data-door-row-total]')).toHaveText(['5.5 hr · $110.00', '8 hr · $240.00']);
  await expect(figure('Net after promoter share')).toHaveText('$188.97');
  await press('Save draft');
  await expect(feedback).toHaveText('Draft saved.');

  // A page in the same browser context shares the session, so this is the same worker in a second
  // tab. It saves after the first tab did, which leaves the first tab holding an older state.
  const other = await page.context().newPage();
  await other.goto(page.url());
  await other.getByLabel('Report notes').fill('From the other phone.');
  await fill(other.getByRole('group', { name: 'Time window' }).first(), { 'Cash count': '7' });
  await other.getByRole('button', { name: 'Save draft' }).click();
  await expect(other.locator('[data-door-report-feedback]')).toHaveText('Draft saved.');
  await other.close();

  // The second window goes away here while the other tab's save still has both, so the two sides
  // now disagree about the rows as well as the notes.
  await page.getByRole('button', { name: 'Remove window' }).last().click();
  await fill(page, { 'Drum rental': '10' });
  await press('Submit final report');
  await expect(feedback).toHaveText('This door report changed since you opened it.');
  // The refused submit must leave the worker's own figures on the page. The $10 rental is a shared
  // cost in effect: the net falls by $8.10, from $188.97 to $180.87, not by the full $10.
  await expect(figure('Net after promoter share')).toHaveText('$180.87');
  await press('Review latest / keep my figures');
  // Notes were changed only in the other tab, so they are taken over. The window rows were changed
  // on both sides, so this page keeps its single window and just tells what the other side had, 7
  // cash.
  await expect(page.getByLabel('Report notes')).toHaveValue('From the other phone.');
  await expect(page.getByText(/These rows were changed elsewhere.*7 cash/)).toBeVisible();
  await expect(page.getByRole('group', { name: 'Time window' })).toHaveCount(1);
  await press('Submit final report');
  await expect(feedback).toHaveText('Final report submitted.');

  await page.reload();
  await expect(page.locator('[data-door-report-status]')).toHaveText('Submitted');
  await expect(figure('Net after promoter share')).toHaveText('$180.87');
  const merch = page.getByRole('heading', { name: 'Merch' });
  await merch.click();
  await press('Add item');
  // The second click folds Merch again over an item that has no name yet. A hidden field cannot
  // take focus, so the focus check below passes only if submitting opens the fold itself.
  await merch.click();
  await press('Submit final report');
  const item = page.getByRole('textbox', { name: /^Item/ });
  await expect(item, 'a fold opens where a field is missing').toBeFocused();
  await press('Remove item');
  await press('Use artist guarantees');
  await expect(page.locator('[data-guarantee-mode]')).toHaveText('Using artist guarantees');
  // Enter in a field saves a draft, which takes a report that was already submitted back to Draft.
  await page.getByLabel('Cash tips').press('Enter');
  await expect(page.locator('[data-door-report-status]')).toHaveText('Draft');
});

test('two colleagues and a bad line lose no figure of a report', async ({ page, browser, town }) => {
  const address = '#/staff-show/rust-carnival/door-report';
  // A context of its own gives the partner separate cookies, so both people can be signed in at
  // once.
  const partner = await (await browser.newContext()).newPage();
  await town.enter(partner, 'rafa.d', address);
  await town.enter(page, 'ines.k', address);
  const press = (who: Page, name: string) => who.getByRole('button', { name, exact: true }).click();
  const feedback = (who: Page) => who.locator('[data-door-report-feedback]');
  // Reviewing does not save anything. The caller has to save or submit again afterwards, and the
  // pattern tells which message and which of the other side's cash counts must be shown.
  const review = async (who: Page, told: RegExp) => {
    await expect(feedback(who)).toHaveText('This door report changed since you opened it.');
    await press(who, 'Review latest / keep my figures');
    await expect(who.getByText(told)).toBeVisible();
  };
  await press(page, 'Add time window');
  await fill(page, { 'Cash count': '9', 'Total door cash counted': '600' });
  await press(partner, 'Add time window');
  // Both sides add a window to the same starting report, so Cash count collides. Card is filled
  // only by the partner and has to reach the final report untouched.
  await fill(partner, { 'Cash count': '7', Card: '4' });
  await press(partner, 'Save draft');
  await expect(feedback(partner)).toHaveText('Draft saved.');
  await press(page, 'Submit final report');
  await review(page, /^These rows were changed elsewhere.*7 cash/);
  // The saved rows cannot be loaded again, so nobody knows whether they have changed since.
  await town.trouble('503', 'GET /workspace/staff/show');
  await press(page, 'Submit final report');
  await expect(feedback(page)).toHaveText('Final report submitted.');
  await expect(page.locator('[data-door-report-status]')).toHaveText('Submitted');

  // The partner still holds the state from before the submit, so this save is refused once and
  // shows the 9 that was submitted. The second save then stores 8.
  await fill(partner, { 'Cash count': '8' });
  await press(partner, 'Save draft');
  await review(partner, /^These rows were changed elsewhere.*9 cash/);
  await press(partner, 'Save draft');
  await expect(feedback(partner)).toHaveText('Draft saved.');
  await fill(page, { 'Online check-ins': '5', Venmo: '3' });
  await press(page, 'Submit final report');
  await review(page, /^Yours are kept here.*8 cash/);

  // From here the page cannot tell whether its submit was stored, so the next try has to warn
  // about that before a further one is accepted.
  await town.trouble('lost-answer', 'POST /workspace/staff/show');
  await press(page, 'Submit final report');
  await expect(feedback(page)).toHaveText(/^The community could not be reached/);
  // This figure is entered after the unanswered try, so finding 40 at the end proves that the
  // later submit was stored too.
  await fill(page, { 'Online GA': '40' });
  await press(page, 'Submit final report');
  await expect(page.getByText(/^Your last try got no answer, but may have been saved/)).toBeVisible();
  await press(page, 'Submit final report');
  await expect(feedback(page)).toHaveText('Final report submitted.');
  await page.reload();
  // Card comes from the partner and the rest from this page, including the 9 that was kept against
  // the partner's 8. The total was typed as 600 and comes back formatted as money.
  for (const [label, figure] of Object.entries({
    'Cash count': '9',
    'Online check-ins': '5',
    'Total door cash counted': '$600.00',
    Card: '4',
    Venmo: '3',
    'Online GA': '40',
  }))
    await expect(page.getByLabel(label, { exact: true })).toHaveValue(figure);
});
