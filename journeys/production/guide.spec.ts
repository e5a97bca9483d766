/*
 * Plays the production guide with the people who share it: they write phases, settle conflicts,
 * decide dates, hand in and review work, and attach proof. Where two people meet, the second gets
 * a browser context of their own, so that both are signed in at once and a change can be watched
 * from one page to the other. Other tests hold back, drop or refuse network answers to show that
 * typed text survives. Saving often happens without a button, so draftState and toast are what
 * tell a test that it may go on.
 */
import type { Page } from '@playwright/test';
import { press, unfold } from '../hands.ts';
import { expect, test } from '../town.ts';

const draftState = (page: Page) => page.locator('.guide-draft-state');
const toast = (page: Page) => page.locator('#toast');

test('two people write one phase: they see each other, settle a conflict, and outlast a lost connection', async ({
  page,
  browser,
  town,
  desktop,
}) => {
  const other = await (await browser.newContext()).newPage();
  await town.enter(page, 'ines.k', '#/production/rust-carnival/final');
  await town.enter(other, 'rafa.d', '#/production/rust-carnival/final');
  const crew = (on: Page) => on.getByRole('textbox', { name: /^Crew and responsibilities/ });

  await crew(page).fill('Sound: Kit');
  await expect(draftState(page)).toHaveText('Saved to Rust Carnival');
  await expect(crew(other)).toHaveValue('Sound: Kit');
  await expect(other.getByText('Ines Kaplan updated this')).toBeVisible();

  await crew(other).fill('Sound: Kit. Door: Lena');
  await expect(draftState(other)).toHaveText('Saved to Rust Carnival');
  // The door entry is already saved by now, so this text, which lacks it, is held back as a
  // conflict instead of replacing it.
  await crew(page).fill('Sound: Kit. Photos: Mara');
  await expect(draftState(page)).toHaveText('Conflict · draft kept here');
  await page.getByRole('link', { name: 'Overview' }).click();
  await expect(toast(page)).toContainText('Somebody else changed this');
  await press(page, 'Compare with saved version');
  await expect(page.locator('[data-guide-comparison]')).toContainText('Door: Lena');
  // The second person leaves the field before the first one's version is saved, so that it can
  // show the text that arrives.
  await crew(other).blur();
  await press(page, 'Save my edits');
  await expect(crew(other)).toHaveValue('Sound: Kit. Photos: Mara');

  await other.getByText('Show tools & decisions').click();
  await other.context().setOffline(true);
  await other.getByLabel('Vendors').fill('Tea and zines');
  await expect(other.getByText('Reconnecting · drafts kept in this tab')).toBeVisible();
  // The desktop edition keeps the save in its queue.
  await expect(draftState(other)).toHaveText(desktop ? 'Saved to Rust Carnival' : 'Draft needs attention');
  // No button is pressed after the line is back. The first person's page shows the text, so the
  // kept draft was sent by itself.
  await other.context().setOffline(false);
  await expect(page.getByLabel('Vendors')).toHaveValue('Tea and zines');
  await other.context().close();

  // Following a link first saves what was typed a moment ago.
  await page.getByLabel('Vendors').fill('Tea, zines and tapes');
  await page.getByRole('link', { name: 'Overview' }).click();
  await expect(page).toHaveURL(/work\/show\/rust-carnival/);
  await page.goBack();
  await expect(page.getByLabel('Vendors')).toHaveValue('Tea, zines and tapes');
});

test('a promoter asks for a date, and sees it approved', async ({ page, browser, town }) => {
  await town.enter(page, 'rafa.d', '#/work/promoter');
  await page.getByLabel('Find an assigned show').fill('picnic');
  await press(page, 'Search shows');
  await expect(page.locator('.my-show')).toHaveCount(1);
  await page.getByRole('link', { name: 'Continue phases' }).click();
  await page.getByLabel('Short show concept').fill('Amplifiers on blankets.');
  await press(page, 'Submit Phase 1 date request');
  await expect(toast(page)).toHaveText('Date request sent. You can finish Phase 1 while K.X reviews it.');

  const staff = await (await browser.newContext()).newPage();
  await town.enter(staff, 'ines.k', '#/production/feedback-picnic/proposal/focus-date');
  await expect(staff.getByLabel('Date decision')).toBeFocused();
  // Approving the date without a decision about the venue keeps the promoter's venue.
  await expect(staff.getByLabel('K.X venue decision')).toHaveValue('kiln-yard');
  await staff.getByLabel('Date decision').selectOption('Approve date');
  await press(staff, 'Save K.X decision');
  await expect(toast(staff)).toHaveText('Saved.');
  await expect(page.locator('[data-phase-date-request]')).toHaveText('Date request Approved');

  // A start time and an age limit that were saved in another window are not overwritten, even though this page knows of
  // them.
  const other = await staff.context().newPage();
  const startForm = (on: Page) => on.locator('[data-guide-form="guestlist-time"]');
  // Both windows open the form before either saves, so they start from the same stored values.
  for (const one of [other, staff]) await one.goto('/community/#/production/feedback-picnic/guestlist-time');
  await expect(startForm(staff).getByLabel('Show start time')).toBeFocused();
  await startForm(staff).getByLabel('Show start time').fill('8:30 PM');
  await startForm(other).getByLabel('Show start time').fill('7:15 PM');
  await startForm(other).getByLabel('Age policy').fill('18 and over');
  // Listening starts before the save, or the live answer could pass unnoticed. 7:15 PM appears in
  // it as 19:15. Waiting for it makes sure that this window has heard of the change before it
  // tries to save.
  const heard = staff.waitForResponse(
    async (answer) => answer.url().includes('/live') && (await answer.text()).includes('19:15'),
  );
  await press(other, 'Save show start time');
  await heard;
  await other.close();
  await press(staff, 'Save show start time');
  await expect(staff.getByText('Nothing was saved. This was changed elsewhere')).toBeVisible();
  await expect(startForm(staff).getByLabel('Age policy')).toHaveValue('18 and over');
  // The refused save left the colleague's age limit in the form, and the second press is accepted.
  // The result joins both: 8:30 PM from this window, read as 20:30, and “18 and over” from the
  // other.
  await press(staff, 'Save show start time');
  await expect(startForm(staff).locator('[name="drawn"]')).toHaveValue('20:30 18 and over');

  // A listing that a colleague has saved meanwhile is not overwritten.
  for (const one of [page, staff]) await one.locator('.guide-steps [data-phase="promo"]').click();
  const stream = (on: Page) => on.getByLabel('Livestream link');
  await page.getByLabel('Ticket Tailor or Eventbrite URL').fill('https://buytickets.at/morvane/picnic');
  await stream(staff).fill('https://example.org/live');
  await press(staff, 'Save public listing');
  // Filling a field changes its value but not its attribute, so the attribute shows that the form
  // was drawn again with the saved link.
  await expect(stream(staff)).toHaveAttribute('value', 'https://example.org/live');
  // This page opened the listing before the colleague saved, so its first save is refused and the
  // missing livestream link is filled in. The second press then goes through.
  await press(page, 'Save public listing');
  await expect(page.getByText('Nothing was saved. This was changed elsewhere')).toBeVisible();
  await expect(stream(page)).toHaveValue('https://example.org/live');
  await press(page, 'Save public listing');
  await page.getByText('Show tools & decisions').click();
  await expect(page.getByRole('link', { name: 'Public show page' })).toBeVisible();
  await staff.context().close();
});

test('a phase is handed in and passed, and no other form drops the review notes', async ({ page, browser, town }) => {
  await town.enter(page, 'rafa.d', '#/production/rust-carnival/final');
  await page.getByLabel('Crew and responsibilities').fill('Sound: Kit');
  await page.getByLabel('Parking').fill('In the yard');
  await page.getByLabel('Every band has its set time').check();
  await press(page, 'Save draft');
  await press(page, 'Submit phase to K.X');
  await expect(toast(page)).toHaveText('Phase submitted for K.X review.');
  await expect(page.getByText('K.X phase review')).toHaveCount(0);

  const staff = await (await browser.newContext()).newPage();
  await town.enter(staff, 'ines.k', '#/production/rust-carnival/final/focus-review');
  await staff.getByLabel('Review notes').fill('Good work.');
  await staff.getByText('Show tools & decisions').click();
  // The status is a different form from the review. The notes typed above must survive its save,
  // as they are not typed again before the review is recorded.
  await press(staff, 'Save status');
  await expect(toast(staff)).toHaveText('Saved.');
  await staff.locator('[data-guide-form="review"] select').selectOption('Pass');
  await press(staff, 'Record review');
  await expect(toast(staff)).toHaveText('Phase approved.');
  // The promoter's page has not been reloaded, so the mark and the notes have to arrive there by
  // themselves.
  await expect(page.locator('.guide-steps [data-phase="final"] .step-mark')).toHaveText('✓');
  await expect(page.locator('.guide-feedback')).toContainText('Good work.');
  await staff.context().close();
});

test('deadlines are looked at before they move, and typing that overtakes a redraw is kept', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/production/exit-sign/content');
  await page.getByText('Show tools & decisions').click();
  await page.getByText('K.X decisions + deadlines').click();
  await press(page, 'Suggest short-notice deadlines');
  await page.getByLabel('Reason for these deadline decisions').fill('A late start');
  await press(page, 'Preview deadline changes');
  // The first try leaves the approval box empty and must be turned down; the second comes after it
  // is ticked.
  await press(page, 'Apply reviewed deadlines');
  await expect(page.getByText('Confirm the exact deadline plan.')).toBeVisible();
  await page.getByLabel('I approve this deadline plan').check();

  const needs = page.getByLabel('Sound, light and stage needs');
  // The answer is taken from the server first, then the text is typed, and after that the page
  // gets the answer. It therefore draws itself again from data that is older than the typing. One
  // request is treated this way, so later ones are not held up.
  await page.route(
    '**/workspace/shows/exit-sign',
    async (route) => {
      const response = await route.fetch();
      await needs.fill('No strobes');
      await route.fulfill({ response });
    },
    { times: 1 },
  );
  await press(page, 'Apply reviewed deadlines');
  await expect(toast(page)).toHaveText('Saved.');
  await expect(draftState(page)).toHaveText('Saved to Exit Sign');
  await page.reload();
  await expect(needs).toHaveValue('No strobes');
  await page.getByText('People & approval').click();
  await expect(page.getByText('Deadline decision: A late start')).toBeVisible();
});

test('what is typed and pressed before the guide’s code has come is saved, and never over a colleague’s text', async ({
  page,
  town,
}) => {
  // A promise runs its callback at once, so arrive is already the real resolve before anything
  // calls it. The empty function gives it a value that TypeScript accepts until then.
  let arrive = () => {};
  const coming = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  // The script stays held until arrive is called, so the fields and the button below are used
  // while the guide's own code is absent.
  await page.route('**/assets/guide-binding-*.js', (route) => coming.then(() => route.continue()));
  await town.enter(page, 'ines.k', '#/production/exit-sign/structure');
  await page.getByLabel('Backline and').fill('Two amps');
  await page.getByLabel('Post / channel').first().fill('Posters first');
  await press(page, '+ Add row');
  await page.getByLabel('Show your work').fill('All planned');
  // A colleague's text for the same field is stored while the code is still held. Once it runs,
  // “Two amps” meets “No amps”, and a conflict has to be shown.
  await page.request.post('/preview/co-write', { form: { show: 'exit-sign', place: 'structure', words: 'No amps' } });
  arrive();

  await expect(page.locator('[data-guide-row]')).toHaveCount(4);
  await expect(draftState(page)).toHaveText('Conflict · draft kept here');
  await expect(page.getByText('Noor Haddad editing')).toBeVisible();
  await press(page, 'Compare with saved version');
  await press(page, 'Save my edits');
  await expect(draftState(page)).toHaveText('Saved to Exit Sign');
  await page.reload();
  await expect(page.getByLabel('Backline and')).toHaveValue('Two amps');
  await expect(page.getByLabel('Post / channel').first()).toHaveValue('Posters first');
  await expect(page.getByLabel('Show your work')).toHaveValue('All planned');
});

test('screenshots go to a proof assignment once, and an assignment edits its phase in place', async ({
  page,
  town,
}) => {
  await town.enter(page, 'ines.k', '#/production/exit-sign/structure');
  const buffer = await page.screenshot({ clip: { x: 0, y: 0, width: 40, height: 40 } });
  await page
    .getByLabel('Attach proof')
    .setInputFiles(['wall.png', 'door.png'].map((name) => ({ name, mimeType: 'image/png', buffer })));
  // Each upload reaches the server through route.fetch, yet the answer for door.png is thrown
  // away. The route steps aside after two requests, so a second save can finish. Two files in the
  // assignment, not three, show that the repeated upload was not added again.
  await page.route(
    '**/tasks/*/files',
    async (route) => {
      const response = await route.fetch();
      return route.request().postData()?.includes('door.png') ? route.abort() : route.fulfill({ response });
    },
    { times: 2 },
  );
  await press(page, 'Save draft');
  await expect(draftState(page)).toHaveText('Draft needs attention');
  await press(page, 'Save draft');
  // Attaching screenshots draws the page again, including this message.
  await expect(draftState(page)).toHaveText(/^Saved (?:to Exit Sign|draft)$/);
  await page.getByRole('link', { name: 'Proof for Schedule and plan' }).first().click();
  await expect(page.locator('[data-work-action="file"]')).toHaveCount(2);

  await page.getByText('Schedule & promotion plan').click();
  const backline = page.getByLabel('Backline and');
  const before = await backline.inputValue();
  await backline.fill('A borrowed amp');
  await expect(draftState(page)).toHaveText('Saved to Exit Sign');
  await page.getByText('Field history', { exact: true }).click();
  // The arrow and the new value pick out the change just made; its button puts back the text that
  // before holds.
  await page
    .getByRole('listitem')
    .filter({ hasText: / → A borrowed amp/ })
    .getByRole('button')
    .click();
  await expect(backline).toHaveValue(before);
  // The link is followed without waiting for a saved message, so leaving has to store the text
  // first.
  await backline.fill('A borrowed organ');
  await page.getByRole('link', { name: 'Open phase report' }).click();
  await expect(page.getByRole('checkbox', { name: 'Proof for Schedule and plan' })).toBeChecked();
  await expect(page.getByLabel('Backline and')).toHaveValue('A borrowed organ');
});

test('work that is assigned from a phase is made once, though the first answer was lost', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/production/exit-sign/structure');
  await unfold(page, 'Assign work to someone');
  const form = page.locator('[data-guide-form="assignment"]');
  await form.getByLabel('Work type').selectOption('decision');
  await form.getByLabel('Assignment title').fill('Borrow a second organ');
  // The trouble is set before the press and names the request that creates the task. The form
  // shows an error and keeps its contents, so the same assignment is sent a second time, and the
  // list must still hold one.
  await town.trouble('lost-answer', 'POST /workspace/shows/exit-sign/tasks');
  await press(form, 'Create assignment');
  await expect(form.locator('.form-error')).not.toBeEmpty();
  await press(form, 'Create assignment');
  await expect(page.getByRole('heading', { name: 'Borrow a second organ' })).toBeVisible();
  await page.goto('/community/#/work/show/exit-sign/tasks');
  await expect(page.getByRole('link', { name: 'Borrow a second organ' })).toHaveCount(1);
});

test('a dialog saves its phase and run of show as it closes; once access is gone, a link only asks', async ({
  page,
  town,
}) => {
  await town.enter(page, 'ines.k', '#/work/assignments');
  await page.getByRole('button', { name: 'Work here on Draft the run of show' }).click();
  const dialog = page.getByRole('dialog', { name: 'Work on assignment' });
  await dialog.getByText('Schedule & promotion plan').click();
  await dialog.getByRole('link', { name: 'Open run of show' }).click();
  await dialog.getByRole('textbox', { name: 'Activity or artist' }).first().fill('Vans at the side door');
  await dialog.getByLabel('Backline and').fill('Two amps');
  // Neither form has been saved with a button, so closing the dialog has to store both the phase
  // and the run of show.
  await page.keyboard.press('Escape');
  await expect(dialog).toBeHidden();

  await page.goto('/community/#/production/exit-sign/structure');
  const backline = page.getByLabel('Backline and');
  await expect(backline).toHaveValue('Two amps');
  await page.getByRole('link', { name: 'Open run of show' }).click();
  await expect(page.getByRole('textbox', { name: 'Activity or artist' }).first()).toHaveValue('Vans at the side door');

  // The same refusal is used in two places. Saving is refused before the text is typed, but the
  // live request only afterwards, because the field is disabled once the page learns that access
  // is gone.
  const refused = { status: 403, json: { error: 'You cannot edit this production.' } };
  await page.route('**/guide/structure', (route) => route.fulfill(refused));
  await backline.fill('Three amps');
  await page.route('**/exit-sign/live?*', (route) => route.fulfill(refused));
  await expect(backline).toBeDisabled();
  await expect(backline).toHaveValue('Three amps');
  // The listener is set up before the click, because the click cannot finish while an unanswered
  // question blocks the page.
  const answered = page.waitForEvent('dialog').then((question) => question.accept());
  await page.getByRole('link', { name: 'Overview' }).click();
  await answered;
  await expect(page).toHaveURL(/work\/show\/exit-sign/);
});
