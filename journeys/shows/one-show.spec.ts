/*
 * Follows single shows through editing, correction, merging and remembering, and checks what each
 * of the people concerned gets to see. Editors, staff and fans have browser contexts of their own,
 * so one can act while another's page stays open with its older state. Waiting for one side's
 * confirmation before the other side goes on keeps the order of events certain. The last test
 * instead moves one member between the journal and the show's page.
 */
import { expect, test } from '../town.ts';

test('an editor moves a show, and who saved it is told once', async ({ page, town, browser }) => {
  await town.enter(page, 'ida.g', '#/event/doom-dumplings');
  await page.getByRole('link', { name: 'Edit show' }).click();
  const title = page.getByLabel('Show title');
  await expect(title).toHaveValue('Doom & Dumplings');
  const day = page.getByLabel('Date', { exact: true });
  // Noon in UTC keeps clear of both ends of the day. The step of seven days carries over into the
  // next month by itself: from January 28 it leads to February 4.
  const next = new Date(`${await day.inputValue()}T12:00:00Z`);
  next.setUTCDate(next.getUTCDate() + 7);
  await day.fill(next.toISOString().slice(0, 10));

  // Somebody else saves first, so the first attempt meets a conflict.
  const other = await (await browser.newContext()).newPage();
  await town.enter(other, 'sol', '#/event-edit/doom-dumplings');
  await other.getByLabel('Age policy').fill('18+');
  await other.getByRole('button', { name: 'Save show' }).click();
  await expect(other.locator('#toast')).toHaveText('Show saved.');
  await page.getByRole('button', { name: 'Save show' }).click();
  await expect(page.locator('#event-edit-form > .form-error')).toContainText(
    'We couldn’t save that. Your changes are still here.',
  );
  // The refused save has taken in the colleague's value. The next attempt sends it along with the
  // new date, and the status 'Rescheduled' shows that the date survived too.
  await expect(page.getByLabel('Age policy')).toHaveValue('18+');
  await page.getByRole('button', { name: 'Save show' }).click();
  await expect(page.locator('#toast')).toHaveText('Show saved.');
  await expect(page.locator('[data-show-status]')).toHaveText('Rescheduled');

  const fan = await (await browser.newContext()).newPage();
  await town.enter(fan, 'juno.park', '#/event/doom-dumplings');
  const news = fan.getByText('Updated since your last view');
  await expect(news).toBeVisible();
  await fan.reload();
  // Waits for the show to be drawn again. A count of zero would otherwise pass at once on a page
  // that is still empty.
  await expect(fan.getByRole('heading', { name: 'Doom & Dumplings' })).toBeVisible();
  await expect(news).toHaveCount(0);

  await fan.goto(`${town.url}/community/#/event-edit/doom-dumplings`);
  await expect(fan.getByRole('heading', { name: 'Page unavailable' })).toBeVisible();
  await expect(fan.locator('main')).toContainText('You need permission to edit this show.');
});

test('a visitor flags a mistake, the staff resolve it, and the receipt says so', async ({ page, town, browser }) => {
  await page.goto('/community/show/exit-sign');
  await page.getByText('Flag a mistake on this show').click();
  const form = page.locator('[data-show-correction]');
  await form.getByLabel('Field').selectOption('Doors');
  await form.getByLabel('What should change?').fill('Doors are at half past seven.');
  await form.getByRole('button', { name: 'Send correction' }).click();
  await expect(form.getByText('Thank you. K.X’s review team has your correction.')).toBeVisible();
  const check = page.getByRole('button', { name: 'Check private receipt' });
  await check.click();
  const receipt = page.locator('[data-correction-receipt] [role=status]');
  // Reading the text does not wait for it to arrive, so this has to come first.
  await expect(receipt).not.toBeEmpty();
  const waiting = await receipt.textContent();

  const staff = await (await browser.newContext()).newPage();
  await town.enter(staff, 'ida.g', '#/event-edit/exit-sign');
  const review = staff.getByRole('article').filter({ hasText: 'half past seven' });
  await review.getByLabel('Review status').selectOption('Resolved');
  await review.getByRole('button', { name: 'Update receipt' }).click();
  // The disabled button is the sign to wait for before the visitor asks again.
  await expect(review.getByRole('button', { name: 'Update receipt' })).toBeDisabled();

  await check.click();
  await expect(receipt).not.toHaveText(waiting ?? '');
  await expect(receipt).toContainText(/resolved/i);
});

test('a show that was merged is followed, one that is gone says so', async ({ page, town }) => {
  // The old address is one letter short. It leads to the show it was merged into, and the URL
  // changes along with it.
  await town.enter(page, 'juno.park', '#/event/basement-wether');
  await expect(page.getByRole('heading', { name: 'Basement Weather' })).toBeVisible();
  await expect(page).toHaveURL(/#\/event\/basement-weather$/);
  // Without its cookies the browser is an ordinary visitor again, who gets no access to this show.
  await page.context().clearCookies();
  await page.goto('/community/show/untitled-spring-thing');
  await expect(page.getByRole('heading', { name: 'Show unavailable' })).toBeVisible();
});

test('a memory that is written on the show’s page keeps what the journal holds of it', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/journal');
  // Takes an entry that already has photos, since those are what a save from the other page could
  // drop.
  const entry = page
    .locator('.journal [data-show-memory]')
    .filter({ has: page.locator('[name=memoryPhotos]') })
    .first();
  const about = await entry.getAttribute('data-show-memory');
  // Runs inside the page, so the request carries the member's session. It turns the id of the
  // memory into the id of its show, and fails if the journal has no such entry.
  const show = await page.evaluate(async (id) => {
    const journal = await (await fetch('/api/community/show-journal')).json();
    return journal.entries.find((entry: { id?: string }) => entry.id === id).eventId as string;
  }, about);
  await page.goto(`${town.url}/community/#/event/${show}`);
  const note = page.locator('[data-page=event]').getByLabel('What do u remember?');
  await note.fill('I still have the wristband.');
  await page.getByRole('button', { name: 'Save memory' }).click();
  await expect(page.locator('#toast')).toHaveText('Memory saved.');
  // Saving twice in a row checks that the second save builds on the first instead of conflicting
  // with it.
  await note.fill('And the other one.');
  await page.getByRole('button', { name: 'Save memory' }).click();
  // The toast of the first save may still be showing, so the button is the better sign that the
  // second one is done.
  await expect(page.getByRole('button', { name: 'Save memory' })).toBeEnabled();
  await page.goto(`${town.url}/community/#/journal`);
  await expect(page.locator(`[data-show-memory="${about}"] [name=note]`)).toHaveValue('And the other one.');
  // The page saved only a note, and both photo fields of the entry have to be there still.
  await expect(page.locator(`[data-show-memory="${about}"] [name=memoryPhotos]`)).toHaveCount(2);
});
