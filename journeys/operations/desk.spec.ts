/*
 * Works through the lineup, crew, budget, change and closeout forms of the control room as the
 * people who use them. Records on these pages fold up: `fold` finds one by its title, `open`
 * unfolds it if needed, and a test then fills in the form inside. Several tests bring in another
 * person with `second`, who saves something while the first still has a form open. They then check
 * what is refused, what is kept of the typed text and what a repeated try does. All but one start
 * from a show that is already in the town.
 */
import type { Locator, Page } from '@playwright/test';
import { dayLabel } from '../../site/kit/time/labels.ts';
import { inDays, press, second, unfold } from '../hands.ts';
import { expect, test } from '../town.ts';

/**
 * The name must fit exactly, so that `Venue` or `Status` does not also find a longer label that
 * contains the word.
 */
const field = (within: Page | Locator, name: string) => within.getByRole('combobox', { name, exact: true });
/**
 * `Buffer.alloc` repeats the five characters until the size is reached, so the file begins like a
 * PDF without being a readable one. `pdf(2.5)` has 2,621,440 bytes and `pdf(0.25)` has 262,144.
 */
const pdf = (megabytes: number) => ({
  name: 'yes.pdf',
  mimeType: 'application/pdf',
  buffer: Buffer.alloc(megabytes * 1_048_576, '%PDF-'),
});

/**
 * `> summary` looks only at the record's own title. A record is not found by the title of another
 * that lies inside it.
 */
const fold = (page: Page, title: string | RegExp) =>
  page.locator('.agency-record', { has: page.locator('> summary', { hasText: title }) }).first();
/**
 * Clicking the summary of an open record would close it, so the click happens only if `open` is
 * missing. The wait for the record comes first, because `count()` answers at once and gives 0 on a
 * page that is not drawn yet. The result is a new `fold`, as `closed` stops matching once the
 * record is open.
 */
const open = async (page: Page, title: string | RegExp) => {
  const closed = fold(page, title).and(page.locator(':not([open])'));
  await expect(fold(page, title)).toBeVisible();
  if (await closed.count()) await closed.locator('> summary').click();
  return fold(page, title);
};

/**
 * Sends a request as the person signed in on `page`, whose cookies `page.request` shares. The
 * session is asked for its CSRF token first, which goes back in the header.
 */
const post = async (page: Page, path: string, data = {}): Promise<{ id: string }> => {
  const { csrf } = await (await page.request.get('/api/community/session')).json();
  return (
    await page.request.post(`/api/community/workspace${path}`, { data, headers: { 'X-CSRF-Token': csrf } })
  ).json();
};

test('a booker adds two bands of the roster and a new one', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/operations/exit-sign');
  await expect(page.getByRole('heading', { name: 'Venue guide & show policies' })).toBeVisible();
  await open(page, 'Add or create lineup artists');
  await unfold(page, 'Choose roster artists');
  for (const at of [0, 1]) await page.locator('[name=artistIds]:visible').nth(at).check();
  const first = await page.locator('[data-selected-roster-name]').first().innerText();

  await press(page, 'Create a band');
  const dialog = page.getByRole('dialog', { name: 'Create a band' });
  // The roster has this band as `Marrow`, so the check for an existing name must not depend on
  // capitals. The dialog stays open with its other fields, and a new name is enough to go on.
  await dialog.locator('[name=name]').fill('marrow');
  await dialog.locator('[name=hometown]').selectOption('MV');
  await dialog.locator('[name=genres]').first().check();
  await press(dialog, 'Add to lineup draft');
  await expect(dialog.getByText('This band already exists. Choose them from the roster.')).toBeVisible();
  await dialog.locator('[name=name]').fill('Wet Cement');
  await press(dialog, 'Add to lineup draft');

  const files = page.locator('.lineup-row [name=confirmationFile]');
  // Each file fits by itself, but the limit is for all of them together: 2.5 and 2.5 make 5 MB,
  // over the 4 allowed. Taking one away leaves 2.5.
  for (const at of [0, 1]) await files.nth(at).setInputFiles(pdf(2.5));
  await press(page, 'Save selected artists');
  await expect(page.getByText('Keep confirmation files to 4 MB total when adding artists together.')).toBeVisible();
  await files.nth(1).setInputFiles([]);

  // Saving another form changes the show's revision and draws the page again. The selection and the chosen file stay.
  const hold = await open(page, 'Request a date or hold');
  await field(hold, 'Venue').selectOption('kiln-yard');
  await press(hold, 'Save date request');
  await expect(page.getByText('Saved to Exit Sign.')).toBeVisible();
  await press(page, 'Save selected artists');
  // Two from the roster and the one created in the dialog make three.
  await expect(page.getByText('3 artists added to Exit Sign.')).toBeVisible();
  await expect(page.locator('.lineup-row')).toHaveCount(0);
  // The draft rows are gone after saving, so the focus needs a new place. It goes to the first
  // band that was chosen.
  await expect(page.locator(':focus')).toContainText(first);
  // The wait starts before the click and is awaited after it. Started later, it could miss the
  // download.
  const download = page.waitForEvent('download');
  await press(await open(page, first), 'Download yes.pdf');
  expect((await download).suggestedFilename()).toBe('yes.pdf');
});

test('a band that is confirmed on a new show’s bill stays so when it is linked to the roster', async ({
  page,
  town,
}) => {
  await town.enter(page, 'rafa.d', '#/work/new-show');
  await page.getByLabel('Show name').fill('Two Amps');
  await page.getByLabel('Show date').fill('2099-05-08');
  await press(page, 'Create show draft');
  await page.getByRole('combobox', { name: 'Lineup' }).fill('marrow');
  await page.getByRole('option', { name: 'Marrow', exact: true }).click();
  await press(page, 'Save Show Sheet');
  await expect(page.getByText('Show Sheet saved.')).toBeVisible();
  const show = page.url().split('/').at(-2);
  await page.goto(`/community/#/operations/${show}/booking`);
  await open(page, 'Add or create lineup artists');
  await unfold(page, 'Choose roster artists');
  await page.getByRole('checkbox', { name: /Marrow/ }).check();
  // Nobody chooses a status here. The row takes it over from the Show Sheet, where the band was
  // already on the bill, and saving must not set it back.
  await expect(field(page.locator('.lineup-row'), 'Status')).toHaveValue('confirmed');
  await press(page, 'Save selected artists');
  await expect(page.locator('.agency-record > summary', { hasText: 'Marrow' })).toContainText('confirmed');
});

test('a lead posts a role and offers it, and keeps what she typed over a conflict', async ({ page, town, browser }) => {
  await town.enter(page, 'ines.k', '#/operations/exit-sign/crew/new-shift');
  await field(page, 'Crew role').selectOption('sound');
  // Choosing a role suggests a call time, 5:30 PM for sound. Once a time has been typed, another
  // role must leave it alone, so 6:15 PM stays for video.
  await expect(page.getByLabel('Call time')).toHaveValue('5:30 PM');
  await page.getByLabel('Call time').fill('6:15 PM');
  await field(page, 'Crew role').selectOption('video');
  await expect(page.getByLabel('Call time')).toHaveValue('6:15 PM');
  await page.getByLabel('Expected out').fill('11');
  await press(page, 'Post open role');
  await expect(page.getByText('Open role posted.')).toBeVisible();

  const shift = await open(page, /^\s*Video/);
  await press(shift, 'Find available crew');
  await shift.getByRole('option', { name: /@kit\.a/ }).click();
  await field(shift, 'Status').selectOption('offered');
  await shift.getByLabel('Pay or volunteer terms').fill('Dinner with the crew.');

  const id = await shift.getAttribute('data-id');
  // The second person opens the same shift by its id and saves a field that the first has not
  // touched. The first form is now out of date without knowing it.
  const other = await second(browser, town, 'sol', `#/operations/exit-sign/crew/shift-${id}`);
  await fold(other, /^\s*Video/)
    .getByLabel('Venue and who to report to')
    .fill('Report to Ines.');
  await press(fold(other, /^\s*Video/), 'Save shift');
  await expect(other.getByText('Saved to Exit Sign.')).toBeVisible();

  // The first try is refused and brings the two versions together: her own pay terms stay, and the
  // venue note that Sol saved appears beside them. The second try then goes through.
  await press(shift, 'Save shift');
  await expect(shift.getByRole('alert')).toContainText('This shift changed since u opened it.');
  await expect(shift.getByLabel('Pay or volunteer terms')).toHaveValue('Dinner with the crew.');
  await expect(shift.getByLabel('Venue and who to report to')).toHaveValue('Report to Ines.');
  await press(shift, 'Save shift');
  await expect(shift.locator('> summary')).toContainText(/Video · Kit.*Offered/s);

  const kit = await second(browser, town, 'kit.a', `#/work/partners/${id}`);
  await expect(kit.getByText('Dinner with the crew.')).toBeVisible();
  // The offer asks for this tick before it is accepted. Accepting still leaves the shift waiting
  // for the lead who offered it.
  await kit.getByLabel('I reviewed the travel warning').check();
  await press(kit, 'Accept offer');
  await expect(kit.getByRole('main')).toContainText('waiting for Ines Kaplan to confirm');
});

test('a note on a date request can be copied if an administrator reserved the date meanwhile', async ({
  page,
  town,
  browser,
}) => {
  const booking = '#/operations/untitled-spring-thing/booking';
  await town.enter(page, 'rafa.d', booking);
  // The note is typed but not saved. Sol then changes the same hold to held, so Rafa's save can no
  // longer go through, and the dialog hands his words back so that they are not lost.
  await (await open(page, 'Kiln Yard')).getByLabel('Notes').fill('They want $100 by Tuesday.');
  const other = await second(browser, town, 'sol', booking);
  const hold = await open(other, 'Kiln Yard');
  await field(hold, 'Status').selectOption('held');
  await press(hold, 'Save venue hold');
  await expect(other.getByText('Saved to Untitled Spring Thing.')).toBeVisible();
  await press(fold(page, 'Kiln Yard'), 'Save venue hold');
  await expect(page.getByRole('dialog').getByLabel('Notes')).toHaveValue('They want $100 by Tuesday.');
});

test('a new shift names each backup once', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/operations/exit-sign/crew');
  const added = await open(page, 'Add a shift');
  await added.getByLabel('Expected out').fill('11 pm');
  // The same person is chosen for both places, which the form must refuse before a request is
  // sent.
  for (const name of ['First backup', 'Second backup']) {
    await field(added, name).click();
    await added.getByRole('option', { name: /@dev\.p/ }).click();
  }
  await press(added, 'Add shift');
  await expect(added.getByText('Name each backup once.')).toBeVisible();
  await added.getByRole('button', { name: 'Clear' }).last().click();
  // The wait has to be set up before the click, or the request could be gone already. What it
  // carries shows that the first backup is still there and the cleared one is sent empty.
  const sent = page.waitForRequest((request) => request.url().endsWith('/exit-sign/shift'));
  await press(added, 'Add shift');
  expect((await sent).postDataJSON()).toMatchObject({ backup: expect.stringMatching(/./), backup2: '' });
  await expect(page.getByText('Saved to Exit Sign.')).toBeVisible();
});

test('a staffing manager follows the calendar to an open shift, and no further', async ({ page, town }) => {
  await town.enter(page, 'faye.o', '#/operations/exit-sign/crew/shift-exit-sign-open');
  const shift = page.locator('.agency-record[data-id="exit-sign-open"]');
  await shift.getByLabel('Venue and who to report to').fill('Report to Faye.');
  await press(shift, 'Save shift');
  await expect(page.getByText('Saved to Exit Sign.')).toBeVisible();
  await page.goto('/community/#/operations/exit-sign/booking');
  // This text shows that the page is drawn. Only then does the missing request form mean that she
  // may not ask for a date; on an empty page the count would be 0 anyway.
  await expect(page.getByText('No date holds yet.')).toBeVisible();
  await expect(page.getByText('Request a date or hold')).toHaveCount(0);
});

test('a show is moved after a preview, and its crew acknowledge that', async ({ page, town, browser }) => {
  await town.enter(page, 'ines.k', '#/operations/exit-sign/changes');
  const unseen = page.getByText('Preview the exact show change before sending it for review.');
  const preview = page.getByRole('heading', { name: 'What changes' });
  // A change can be submitted only after its effects were shown for the same date. The first try
  // has no preview, and moving from day 50 to day 51 takes the preview away again, so it must be
  // asked for once more.
  await page.getByLabel('New date').fill(inDays(50));
  await press(page, 'Submit change for review');
  await expect(unseen).toBeVisible();
  await press(page, 'Preview what needs updating');
  await expect(preview).toBeVisible();
  await page.getByLabel('New date').fill(inDays(51));
  await expect(preview).toBeHidden();
  await press(page, 'Preview what needs updating');
  await expect(preview).toBeVisible();
  await page.getByLabel('Reason for the change').fill('The room is being rewired.');
  await press(page, 'Submit change for review');
  await expect(fold(page, dayLabel(inDays(51)))).toContainText('proposed');

  const admin = await second(browser, town, 'sol', '#/operations/exit-sign/changes');
  await field(admin, 'Decision').selectOption('Apply reviewed change');
  await admin.getByLabel(/Stage.*ask crew to reconfirm/).check();
  await press(admin, 'Record decision');
  // Counts who has acknowledged the change out of all who were asked. The total is left open, as
  // it depends on the crew; the first number goes from 0 to 1 once Lena has answered.
  await expect(admin.getByText(/^0 \/ \d+$/)).toBeVisible();

  const crew = await second(browser, town, 'lena.w', '#/work/partners/changes');
  await press(fold(crew, 'Exit Sign'), 'Acknowledge change');
  await expect(crew.getByText('Acknowledged', { exact: true })).toBeVisible();
  // Ines still has the page from before the decision, so she loads it again to see the new count.
  await page.reload();
  await expect((await open(page, dayLabel(inDays(51)))).getByText(/^1 \/ \d+$/)).toBeVisible();
});

test('a sum that changed is not approved unseen, and an expense is not added twice', async ({
  page,
  town,
  browser,
}) => {
  await town.enter(page, 'sol', '#/operations/rust-carnival/budget');
  const line = await open(page, 'Fire barrels');
  // The status is chosen but not saved. Meanwhile Ines sets the amount to 480, so a save would now
  // approve a sum that Sol has not seen.
  await field(line, 'Status').selectOption('committed');
  const ines = await second(browser, town, 'ines.k', '#/operations/rust-carnival/budget');
  await (await open(ines, 'Fire barrels')).getByLabel('Fixed amount (USD)').fill('480');
  await press(fold(ines, 'Fire barrels'), 'Save');
  await expect(ines.getByText('Saved to Rust Carnival.')).toBeVisible();

  const add = await open(page, 'Add expense or deal');
  await add.getByLabel('Payee').fill('Ice');
  // The pattern ends with the show's name, so only the reading of the show is cut off. The expense
  // itself is saved, and just the refresh after it fails.
  await page.route(/agency\/show\/rust-carnival$/, (route) => route.abort());
  await press(add, 'Add expense');
  await expect(page.getByText('Saved, but the page could not refresh.')).toBeVisible();
  // The form still holds the payee, and the list does not show the new expense. With the button
  // off it can't be sent a second time; it comes back when a later refresh succeeds.
  await expect(add.getByRole('button', { name: 'Add expense' })).toBeDisabled();
  await page.unrouteAll();

  // Saving another form draws the page again with fresh data. That is when the changed amount of
  // the barrels is noticed: the chosen status is emptied, and Sol must pick it again with $480.00
  // in view.
  await press(await open(page, 'Edit show budget'), 'Save budget');
  await expect(line.getByRole('alert')).toContainText('The amount or payee changed in the meantime.');
  await expect(field(line, 'Status')).toHaveValue('');
  await expect(add.getByRole('button', { name: 'Add expense' })).toBeEnabled();
  await field(line, 'Status').selectOption('committed');
  await press(line, 'Save');
  await expect(line.locator('> summary')).toContainText(/\$480\.00.*Agreed/s);
});

test('a role whose answer was lost is posted once, however often it is sent', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/operations/rust-carnival/crew/new-shift');
  await field(page, 'Crew role').selectOption('stage');
  await page.getByLabel('Call time').fill('6 pm');
  await page.getByLabel('Expected out').fill('11 pm');
  await page.getByLabel('Venue and who to report to').fill('Ask for Jo.');
  // The answer to the first post is made to fail, so the page can't tell whether the role was
  // saved and asks to try again.
  await town.trouble('lost-answer', 'POST /workspace/agency');
  await press(page, 'Post open role');
  await expect(page.getByRole('alert')).toContainText('try again');
  await press(page, 'Post open role');
  await expect(page.getByText('Open role posted.')).toBeVisible();
  // Two presses must give one role. If the second were taken as a new one, the note would be on
  // the page twice.
  await expect(page.locator('textarea', { hasText: 'Ask for Jo.' })).toHaveCount(1);
});

test('an expense gets its receipt, and an assignment holds its show tool', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/operations/rust-carnival/budget');
  const add = await open(page, 'Add expense or deal');
  await add.getByLabel('Payee').fill('Ice for the bar');
  // Enter in this field must leave the form open with what was typed, because the rest of it is
  // filled in afterwards.
  await add.getByLabel('Payee').press('Enter');
  await field(add, 'Payment purpose').selectOption('reimbursement');
  // An expense is either a share or a fixed sum. With 10 percent and 12.5 both given it is
  // refused; with the share emptied it is saved, and the amount reads $12.50.
  await add.getByLabel('Share percentage').fill('10');
  await add.getByLabel('Fixed amount (USD)').fill('12.5');
  await press(add, 'Add expense');
  await expect(add.getByText('Enter a fixed amount or a share percentage, not both.')).toBeVisible();
  await add.getByLabel('Share percentage').fill('');
  await press(add, 'Add expense');
  const line = fold(page, 'Ice for the bar');
  await expect(line).toContainText('Reimbursement $12.50');
  await expect(add.getByLabel('Payee')).toHaveValue('');
  await line.getByLabel(/Private receipt/).setInputFiles(pdf(0.25));
  await press(line, 'Attach receipt');
  await expect(page.getByText('File attached.')).toBeVisible();
  await expect(line.getByRole('button', { name: 'Download receipt' })).toBeVisible();

  const task = { title: 'Order the artwork', kind: 'decision', workTool: 'flyers', assignee: '' };
  // The task is made by a request, as only its page matters here. Its `workTool` is `flyers`, and
  // the commission form is then found on the assignment itself.
  await page.goto(`/community/#/assignment/${(await post(page, '/shows/exit-sign/tasks', task)).id}`);
  const commission = await open(page, 'Commission artwork');
  await field(commission, 'Flyer artist').fill('bea');
  await commission.getByRole('option', { name: /Bea/ }).click();
  await commission.getByLabel('First draft deadline').fill(inDays(6));
  await commission.getByLabel('Main flyer').uncheck();
  await commission.getByLabel('Print flyer').check();
  await press(commission, 'Send commission');
  await expect(fold(page, 'Print flyer')).toContainText('Awaiting acceptance');
});

test('a lesson goes into a preset as it was saved last', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/operations/coat-check-blues/closeout');
  await page.getByRole('heading', { name: 'Production pilot' }).click();
  const lesson = page.getByLabel('One improvement for the next show');
  for (const count of ['Minutes to set up', 'Staff follow-ups', 'Repeated entries', 'Late handoffs'])
    await page.getByLabel(count).fill('1');
  await lesson.fill('Bring ones');
  await press(page, 'Save pilot results');
  await expect(page.getByText('Saved to Coat Check Blues.')).toBeVisible();
  // The text is changed after saving, so the saved lesson and the one on the screen differ. Adding
  // it to the preset is refused until the new words are saved, and then `Bring fives` goes in, not
  // `Bring ones`.
  await lesson.fill('Bring fives');
  await press(page, 'Add lesson to preset');
  await expect(page.getByText('Save the results first: your latest edits are not in them yet.')).toBeVisible();
  await press(page, 'Save pilot results');
  await press(page, 'Add lesson to preset');
  await expect(page.getByText('Bring fives')).toBeVisible();
});
