/** A member writes to the staff in private, and the staff answer. */

import type { Page } from '@playwright/test';
import { press } from '../hands.ts';
import { expect, test } from '../town.ts';

/**
 * Some labels, such as the one for the private reason, are used by more than one form, so fields
 * are looked up inside the form meant. The kind goes unquoted into the selector and must be a
 * plain word.
 */
const form = (page: Page, kind: string) => page.locator(`[data-case-form=${kind}]`);
/** Makes a page load the news at once, as when somebody returns to its tab. */
const lookAgain = (page: Page) => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));

// Member and staff work on one case from two sessions. Each has something unsent, a chosen file or
// a typed note, at the moment when news from the other side comes in, and it must still be there
// after reading that news.
test('a request is answered, and nobody’s typing is lost to the other’s news', async ({
  page: member,
  town,
  browser,
}) => {
  await town.enter(member, 'nadia.p', '#/cases');
  await press(member, 'Send a private request');
  await member.locator('dialog [name=body]').fill('Could the cellar open earlier?');
  // requestSubmit() runs the form's validation and its submit event just as a button would, which
  // submit() would skip.
  await member.locator('dialog [name=body]').evaluate((field: HTMLTextAreaElement) => field.form?.requestSubmit());
  await expect(member.getByRole('heading', { name: 'Reply privately' })).toBeVisible();

  const staff = await (await browser.newContext()).newPage();
  await town.enter(staff, 'harriet', '#/admin/inbox');
  await staff.getByLabel('Search cases').fill('@nadia.p');
  await press(staff, 'Apply filters');
  await expect(staff.getByText('1 matching case')).toBeVisible();
  await expect(staff.getByText('Filters', { exact: true })).toBeVisible();
  await staff.locator('[data-case-card]').click();
  await expect(staff.locator('.ci-case-title')).toBeFocused();
  await expect(staff.locator('.ci-unread')).toHaveCount(0);
  await staff.getByText('Assignment, priority & routing').click();
  // The priority is picked but this form is not sent. It stands for unsaved input while the reply,
  // which is another form, goes out and the page is redrawn.
  await form(staff, 'manage').getByLabel('Priority').selectOption('high');
  await staff.getByLabel('Member-visible private response').fill('How early?');
  await form(staff, 'reply').getByLabel('Private action reason').fill('Need a time.');
  await press(staff, 'Preview in-app reply');
  await press(staff, 'Confirm this action');
  await expect(staff.getByText('Case action recorded.')).toBeVisible();
  // Untouched fields show the newest record; changed ones keep what was typed.
  await expect(staff.getByLabel('Working state')).toHaveValue('waiting_member');
  // high was never saved, so it can only come from the kept input, whereas the untouched working
  // state has moved on because of the reply. The reply field is empty again since its text was
  // sent.
  await expect(form(staff, 'manage').getByLabel('Priority')).toHaveValue('high');
  await expect(staff.getByLabel('Member-visible private response')).toHaveValue('');

  await member.reload();
  await expect(member.getByText('K.X response')).toBeVisible();
  await member.getByText('Private evidence · 0 files').click();
  const file = { name: 'plan.pdf', mimeType: 'application/pdf' };
  const chooser = member.getByLabel('Evidence image or PDF (up to 4 MB)');
  // One byte more than 4 × 1024 × 1024, so the upload is refused before a fitting file is chosen.
  await chooser.setInputFiles({ ...file, buffer: Buffer.alloc(4_194_305) });
  await press(member, 'Upload private evidence');
  await expect(member.getByText('Choose an image or PDF up to4MB. Your typed information is retained.')).toBeVisible();
  await chooser.setInputFiles({ ...file, buffer: Buffer.from('%PDF-1.4') });
  // The reply is sent while a chosen file still waits in the other form. That file must survive
  // the redraw, because the upload below does not choose it again.
  await member.getByLabel('Your reply').fill('At six.');
  await press(member, 'Send private reply');
  await expect(member.getByText('Private case updated.')).toBeVisible();
  // The three messages are the request, the staff's answer and the reply just sent.
  await expect(member.locator('.conversation-message')).toHaveCount(3);
  // The answer to the next upload gets lost, so the member sees an error without knowing whether
  // the file arrived.
  await town.trouble('lost-answer', 'POST /entry/cases');
  await press(member, 'Upload private evidence');
  await expect(form(member, 'file').getByRole('alert')).not.toBeEmpty();
  await lookAgain(member);
  await press(member, 'Read latest without discarding text');
  await press(member, 'Upload private evidence');
  await expect(member.getByText('Evidence saved privately.')).toBeVisible();
  // The upload was pressed twice, yet one file is counted: trying again after a lost answer must
  // not leave a second copy.
  await expect(member.getByText('Private evidence · 1 file')).toBeVisible();
  await expect(member.getByRole('button', { name: 'plan.pdf' })).toBeVisible();

  await staff.getByRole('tab', { name: 'Internal note' }).click();
  await staff.getByLabel('Private internal note').fill('Ask Ines');
  // The member's reply is already stored, so this look brings news while the note is half written.
  // The page may announce it but must not redraw until asked.
  await lookAgain(staff);
  await expect(staff.getByText('New case information is available. Your typed text stays here.')).toBeVisible();
  await press(staff, 'Read latest without discarding text');
  await expect(staff.locator('.conversation-message').last()).toContainText('At six.');
  // Being visible matters here as well as the value: the redraw has to stay on the tab for notes,
  // not go back to the one for replies.
  await expect(staff.getByLabel('Private internal note')).toBeVisible();
  await expect(staff.getByLabel('Private internal note')).toHaveValue('Ask Ines');
  await staff.getByText('Private evidence · 1 file').click();
  // The wait for the download starts together with the click, so a quick download is not missed.
  const [download] = await Promise.all([
    staff.waitForEvent('download'),
    staff.getByRole('button', { name: 'plan.pdf' }).click(),
  ]);
  expect(download.suggestedFilename()).toBe('plan.pdf');

  // The click that follows can be held up by the open dialog, so a listener set beforehand
  // dismisses it and passes its message on. The unsaved note is what makes the page ask.
  const asked = new Promise((resolve) =>
    staff.once('dialog', (dialog) => dialog.dismiss().then(() => resolve(dialog.message()))),
  );
  await staff.locator('.ci-back-wide a').click();
  expect(await asked).toBe('Leave this page and discard unsaved edits?');
});

// Resolving the case takes away the place where the reply was being typed. The unsent text must
// then turn up in a dialog instead of vanishing with its field.
test('a reply that was begun is there to be copied once its writer has resolved the case', async ({ page, town }) => {
  await town.enter(page, 'harriet', '#/admin/inbox/c101');
  await page.getByLabel('Member-visible private response').fill('We open at five.');
  const resolving = form(page, 'resolve');
  // The form may sit in a folded section, whose fields cannot be used while hidden, so the section
  // is opened directly.
  await resolving.evaluate((found) => found.closest('details')?.setAttribute('open', ''));
  await resolving.getByRole('combobox').selectOption({ index: 1 });
  // all() does not wait for elements but takes those present now. The selection just before has
  // already waited for the form to be there.
  for (const field of await resolving.locator('textarea').all()) await field.fill('Settled by phone.');
  await resolving.getByRole('button').click();
  await press(page, 'Confirm this action');
  const lost = page.getByRole('dialog', { name: 'What you wrote was not saved' });
  await expect(lost.getByLabel('Member-visible private response')).toHaveValue('We open at five.');
});

test('credits are corrected from the case, and evidence closes with its page', async ({ page, town }) => {
  await town.enter(page, 'emil.s', '#/admin/inbox?category=attribution');
  const card = page.getByRole('link', { name: 'That is my hand' });
  await card.click();
  await page.getByText('Review exact photo credits').click();
  const band = form(page, 'credit').getByRole('combobox', { name: 'Band in photo' });
  // The band becomes compulsory only when the decision is to change the credits, so the attribute
  // is checked on both sides of that choice.
  await expect(band).not.toHaveAttribute('required');
  await page.getByRole('combobox', { name: 'Credit decision' }).selectOption('change');
  await expect(band).toHaveAttribute('required');
  await page.getByLabel('Member-visible credit decision').fill('Corrected. Sorry!');
  await form(page, 'credit').getByLabel('Private action reason').fill('The tattoo matches.');
  await press(page, 'Preview current vs corrected credits');
  // The s flag lets the dots cross line breaks. The order of the names matters: the current credit
  // has to stand before the proposed one. No band is picked in this test, so the proposal comes
  // from what the form already held.
  await expect(page.locator('[data-case-preview]')).toContainText(/Paper Lanterns.*Proposed credits.*Velvet Hinge/s);
  await press(page, 'Confirm this action');
  await expect(page.locator('.ci-outcome')).toContainText('Corrected. Sorry!');

  await page.goto(`${town.url}/community/#/admin/inbox?review=c102`);
  await page.getByText('Private evidence · 2 files').click();
  await page.getByRole('button', { name: 'wristband.webp' }).click();
  await expect(page.getByRole('img', { name: 'Private case evidence' })).toBeVisible();
  // The address differs from the one before just after the #, so the browser does not load the
  // page anew. The private image has to be removed by the page's own code.
  await page.goto(`${town.url}/community/#/admin/inbox`);
  await expect(page.getByRole('img', { name: 'Private case evidence' })).toHaveCount(0);
});

test('a message that came while the page loaded is announced, not passed over', async ({ page, town }) => {
  // The page gets the case as it was before the last change.
  await page.route(
    '**/admin/cases/c101',
    async (route) => {
      // The true answer is fetched and set back by one step: the version is lowered by 1 and just
      // the first message is kept. Since the route applies once, later reads get the real case.
      const held = await (await route.fetch()).json();
      await route.fulfill({ json: { ...held, version: held.version - 1, messages: held.messages.slice(0, 1) } });
    },
    { times: 1 },
  );
  // The route has to be in place before this, as opening the case makes the request that it
  // alters.
  await town.enter(page, 'harriet', '#/admin/inbox/c101');
  await expect(page.locator('.ci-case-title')).toBeVisible();
  // Nobody presses anything, so the page must notice by itself that it holds an older version, and
  // do so within five seconds.
  await expect(page.getByText('New case information is available.')).toBeVisible({ timeout: 5000 });
});
