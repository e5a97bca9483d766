/*
 * Drives the Show Sheet in a browser and checks what becomes of typed values when a conflict, a
 * print, a refused link or a navigation comes between typing and saving. A test enters as a named
 * user on the sheet's hash route, fills fields by their labels and reads the outcome from the
 * toast, the focus, the field values or the URL. The first test opens a second browser context, so
 * that two users hold the same sheet at once. Step order matters, because the assertions turn on
 * which values were saved and which were only typed.
 */
import { expect, test } from '../town.ts';

const sheet = '#/work/show/exit-sign/sheet';

test('a lead edits the Show Sheet beside a colleague, and neither loses a word', async ({ page, town, browser }) => {
  await town.enter(page, 'ines.k', sheet);
  const save = page.getByRole('button', { name: 'Save Show Sheet' });
  const bands = page.getByRole('list', { name: 'Selected bands' }).locator('span');
  await page.getByLabel('Ticket price').fill('$19');
  await page.getByRole('button', { name: 'Remove Harbor Nerves' }).click();
  await page.getByRole('combobox', { name: 'Lineup' }).fill('marr');
  await page.getByRole('option', { name: 'Marrow', exact: true }).click();
  await page.getByText('Add unlisted band').click();
  // Differs from the band on the lineup only in case, so the duplicate check has to ignore case to
  // refuse it.
  await page.getByLabel('Band name').fill('velvet hinge');
  await page.keyboard.press('Enter');
  await expect(page.getByText('Velvet Hinge is already on the lineup.')).toBeVisible();
  // The name is typed but not added yet. Saving now has to stop at the field, or the band would be
  // lost without a word.
  await page.getByLabel('Band name').fill('The Cousins');
  await save.click();
  await expect(page.locator(':focus')).toHaveJSProperty('validationMessage', 'Select Add band to include this name.');
  await page.getByRole('button', { name: 'Add band', exact: true }).click();
  await page.getByLabel('End time').fill('11:45 pm');

  const asked: string[] = [];
  // Without a listener Playwright dismisses dialogs by itself and the message would go unseen.
  // With one, the handler must answer, or the page stays blocked. Dismissing means staying on the
  // sheet with the edits intact.
  page.on('dialog', (question) => {
    asked.push(question.message());
    void question.dismiss();
  });
  await page.getByRole('link', { name: 'Overview', exact: true }).click();
  expect(asked).toEqual(['Leave this show and discard changes that have not saved yet?']);

  const colleague = await (await browser.newContext()).newPage();
  await town.enter(colleague, 'sol', sheet);
  await colleague.getByLabel('Public description').fill('One lamp. Three bands.');
  await colleague.getByRole('button', { name: 'Save Show Sheet' }).click();
  await expect(colleague.locator('#toast')).toHaveText('Show Sheet saved.');
  await colleague.context().close();

  // This page still holds the state from before the colleague's save, so the first attempt is
  // refused and brings in their description. The second attempt sends both people's changes.
  await save.click();
  await expect(page.locator('.sheet-paper .form-error')).toContainText('This show changed since you opened it.');
  await expect(page.getByLabel('Public description')).toHaveValue('One lamp. Three bands.');
  await save.click();
  await expect(page.locator('#toast')).toHaveText('Show Sheet saved.');
  await page.reload();
  // The whole list in order: Harbor Nerves is gone, Velvet Hinge appears once, and the two added
  // bands follow in the order they were added.
  await expect(bands).toHaveText(['Moth Department', 'Velvet Hinge', 'Marrow', 'The Cousins']);
  await expect(page.getByLabel('End time')).toHaveValue('11:45 PM');
  await page.getByRole('button', { name: 'Fan preview' }).click();
  await expect(page.getByRole('dialog')).toContainText(/One lamp\. Three bands\..*\$19/s);
  // The listener is still attached, so a question raised by the reload after the save would have
  // made this two.
  expect(asked).toHaveLength(1);
});

test('the sheet prints alone on one page, with the saved facts and the run of show', async ({ page, town }) => {
  await town.enter(page, 'rafa.d', '#/work/show/rust-carnival/sheet');
  // Typed but not saved, so the printed sheet must still say $18.
  await page.getByLabel('Ticket price').fill('Not saved');
  await page.emulateMedia({ media: 'print' });
  // The anchors leave no room for text before or after the sheet. Inner text skips what the print
  // styles hide, whereas the plain text content would include it.
  await expect(page.locator('body')).toHaveText(/^\s*MORVANE NIGHTFOLD.*Ticket price\s+\$18.*Next day · 1:30 AM\s*$/s, {
    useInnerText: true,
  });
  // Latin-1 turns each byte into one character, so a pattern can search the binary file.
  const pdf = (await page.pdf({ preferCSSPageSize: true })).toString('latin1');
  // One match means one page box. At 72 points to the inch, 612 by 792 is 8.5 by 11 inches.
  expect(pdf.match(/\/MediaBox \[[^\]]*\]/g)).toEqual(['/MediaBox [0 0 612 792]']);
});

test('a first ticket link makes the show public', async ({ page, town }) => {
  await town.enter(page, 'rafa.d', '#/work/show/the-extra-hour/sheet');
  await page.getByLabel('Ticket link').fill('https://buytickets.at/morvane/extra-hour');
  await page.getByRole('button', { name: 'Save Show Sheet' }).click();
  await expect(page.getByText('Public', { exact: true })).toBeVisible();
});

test('a refused ticket link says so at its field', async ({ page, town }) => {
  await town.enter(page, 'rafa.d', '#/work/show/rust-carnival/sheet');
  const link = page.getByLabel('Ticket link');
  await link.fill('http://example.com/x');
  await page.getByRole('button', { name: 'Save Show Sheet' }).click();
  await expect(link).toBeFocused();
  await expect(link).toHaveAccessibleDescription(/must be on Ticket Tailor or Eventbrite\.$/);
  await expect(link).toHaveAttribute('aria-invalid', 'true');
});

test('a link of the sheet asks before it drops what was typed, and publishes nothing', async ({ page, town }) => {
  await town.enter(page, 'rafa.d', '#/work/show/the-extra-hour/sheet');
  const link = page.getByLabel('Ticket link');
  await link.fill('https://buytickets.at/morvane/extra-hour');
  const asked: string[] = [];
  page.once('dialog', (question) => {
    asked.push(question.message());
    void question.accept();
  });
  await page.getByRole('link', { name: /(Add|Manage) flyer/ }).click();
  await expect(page).toHaveURL(/flyers/);
  expect(asked).toEqual(['Leave this show and discard changes that have not saved yet?']);
  await page.goBack();
  // Empty again after Back, so the typed link was neither kept nor saved.
  await expect(link).toHaveValue('');
});

test('a typed venue outside the list is not replaced unseen, and Enter publishes nothing', async ({ page, town }) => {
  await town.enter(page, 'rafa.d', '#/work/show/untitled-spring-thing/sheet');
  const save = page.getByRole('button', { name: 'Save Show Sheet' });
  await page.getByRole('combobox', { name: 'Venue' }).fill('The Old Barn');
  await page.getByLabel('Ticket price').fill('$12');
  // Enter in a text field can submit its form. Here it may only move the focus to the save button.
  await page.getByLabel('Ticket price').press('Enter');
  await expect(save).toBeFocused();
  await save.click();
  // The first save stops because the typed venue matches nothing; only the second one accepts that
  // the show keeps no venue.
  await expect(page.getByText('No venues match “The Old Barn”. Save again to keep “No venue”.')).toBeVisible();
  await save.click();
  await expect(page.getByText('Show Sheet saved.')).toBeVisible();
  await expect(page.getByLabel('Ticket price')).toHaveValue('$12');
});
