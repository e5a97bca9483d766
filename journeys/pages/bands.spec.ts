/*
 * Plays the work around a band's page through a real browser: shared editing, uploads, booking
 * inquiries, private documents, rehearsals and the public tabs. Each test signs people in with
 * `town.enter`, acts through visible labels and buttons, and judges by what the pages then show.
 * Where two people take part, each has a page, and an expectation on one page is often the wait
 * for something done on the other, so the order of steps matters. The first three tests share the
 * editor's address and the locator of its connection status.
 */
import type { Page } from '@playwright/test';
import { press, unfold } from '../hands.ts';
import { expect, test } from '../town.ts';

const editor = '#/band-edit/velvet-hinge';
const statusOf = (page: Page) => page.locator('[data-shared-editor-status]');

test('two editors meet on one name, and one of them loses the line but not the text', async ({
  page,
  town,
  browser,
}) => {
  // `browser.newPage` opens a context of its own, so the second editor has separate cookies and is
  // not touched when the first one's context goes offline.
  const cass = await browser.newPage();
  await town.enter(page, 'marisol', editor);
  await town.enter(cass, 'cass.t', editor);
  // Both sides must see each other before the line is cut. Otherwise the two edits might not start
  // from the same shared draft, and there would be no conflict to test.
  await expect(statusOf(page)).toHaveText(/^Editing live with Cass .*\.$/);
  await expect(statusOf(cass)).toHaveText(/^Editing live with Marisol.*\.$/);

  // Offline holds for the whole context, which here is just the first editor's page.
  await page.context().setOffline(true);
  await page.getByLabel('Band name').fill('Velvet Hinges');
  // Waiting for this status makes sure that the first name was typed while the page knew it was
  // cut off, before the other editor changes the same field.
  await expect(statusOf(page)).toContainText('Connection interrupted. Your local edits are kept. ');
  // One field is changed on both sides and one on this side alone. The first has to end as a
  // conflict, the second has to merge without a question.
  await cass.getByLabel('Band name').fill('Corduroy Hinge');
  await cass.getByRole('textbox', { name: 'About the band' }).fill('Drums first.');
  await press(cass, 'Save draft');
  await expect(cass.locator('#toast')).toHaveText('Draft saved privately. Public page unchanged.');
  await page.context().setOffline(false);

  // After the reconnect the first editor keeps her own 'Velvet Hinges' in the field and is told of
  // the other name, while the text about the band, which she did not touch, simply arrives.
  await expect(page.getByText('Band name changed in another editor.')).toBeVisible();
  await expect(page.getByLabel('Band name')).toHaveValue('Velvet Hinges');
  await expect(page.getByRole('textbox', { name: 'About the band' })).toHaveText('Drums first.');
  // An open conflict holds back publication. The refusal stands at the form itself, and the page
  // stays in the editor so that the choice can still be made.
  await press(page, 'Publish page');
  await expect(page.locator('#band-page-form > .form-error')).toHaveText(
    'Resolve the highlighted shared edits before saving.',
  );
  // Choosing a version settles the conflict, and the same button that was refused a moment ago now
  // publishes.
  await press(page, 'keep my version');
  await press(page, 'Publish page');
  await expect(page.locator('#toast')).toHaveText('Band page saved.');
  await expect(page.locator('.band-page h1')).toHaveText('Velvet Hinges');
  // The choice travels back too: the other editor's field goes from 'Corduroy Hinge' to 'Velvet
  // Hinges' without a reload.
  await expect(cass.getByLabel('Band name')).toHaveValue('Velvet Hinges');
  await cass.close();
});

test('two editors fill one tour date and confirm a new sample', async ({ page, town, browser }) => {
  const other = await browser.newPage();
  await town.enter(other, 'cass.t', editor);
  await town.enter(page, 'marisol', editor);
  // The second editor is already in the draft, so this status shows that the two are joined before
  // the first change is made.
  await expect(statusOf(page)).toContainText('Editing live');

  await page.getByLabel('Music sample / official service link').fill('https://soundcloud.com/velvet-hinge/newer');
  // The other editor has to learn of the changed link before it is confirmed, which shows that the
  // earlier confirmation does not silently cover the new address.
  await expect(other.locator('[data-music-review-state]')).toContainText('Links changed.');
  await press(page, 'Confirm these links belong to this artist');

  // Both pages have to unfold the section themselves, as a field that is not visible cannot be
  // filled.
  for (const one of [page, other]) await one.getByText('Tour dates & artist-reported history').click();
  await press(page, 'Add an external date');
  // The keys go to whatever has the focus. This works because adding a date puts the cursor into
  // the new row, so it checks that as well.
  await page.keyboard.type('Harbour Night');
  // A locator is looked up again at each use, so `last()` means the new row as long as no further
  // row is added below it.
  const row = page.locator('[data-tour-row]').last();
  const day = row.getByLabel('Date', { exact: true });
  await day.fill('2099-01-02');
  // While a date is being typed again, the draft keeps the last whole one.
  await day.press('Backspace');
  await expect(page.locator('[name=tourDates]')).toHaveValue(/2099-01-02/);
  await day.fill('2099-01-02');
  // Filling also leaves the focus in this field, which the check a few lines on depends on.
  await row.getByLabel('Time zone').fill('Pacific');
  await expect(other.getByLabel('Time zone').last()).toHaveValue('Pacific');
  await other.getByLabel('Venue / optional').last().fill('Pier 2');
  await expect(row.getByLabel('Venue / optional')).toHaveValue('Pier 2');
  // A value that arrives from the other editor must not take the cursor away from the person who
  // is typing.
  await expect(row.getByLabel('Time zone')).toBeFocused();
  const time = row.getByLabel('Local start time');
  const otherTime = other.getByLabel('Local start time').last();
  // The keys are pressed one by one to leave a half-written time. The other editor sees '7:3' as
  // '7:00 PM': the hour counts, the unfinished minutes do not.
  await time.pressSequentially('7:3');
  await expect(otherTime).toHaveValue('7:00 PM');
  // This change is sent while '7:3' is still unfinished. If its arrival rewrote the row, the time
  // field would lose the typed characters.
  await other.getByLabel('City / state / country label').last().fill('Port Ellery');
  await expect(row.getByLabel('City / state / country label')).toHaveValue('Port Ellery');
  // One more key makes '7:30' out of '7:3', and the other side shows '7:30 PM'. That can only come
  // out if the field still held the raw text and the cursor.
  await time.press('0');
  await expect(otherTime).toHaveValue('7:30 PM');
  // The same rule works in the other direction: '8:30' without a half of the day becomes '8:30 PM'
  // for both.
  await otherTime.fill('8:30');
  await expect(time).toHaveValue('8:30 PM');
  await other.close();

  await press(page, 'Publish page');
  await expect(page.locator('.band-page [data-music-row]')).toHaveAttribute('data-service', 'soundcloud');
  await page.getByRole('link', { name: 'Full tour list' }).click();
  // The public line joins what both editors entered: the zone from one, the venue, the place and
  // the last time from the other.
  await expect(page.locator('.band-dates li', { hasText: 'Harbour Night' })).toContainText(
    '8:30 PM Pier 2 · Port Ellery · Pacific',
  );
});

// The tag lets a run select this test by name with Playwright's grep.
test('a band uploads its pictures, looks at the draft and publishes it', { tag: '@firefox' }, async ({
  page,
  town,
}) => {
  await town.enter(page, 'marisol', editor);
  // With nobody else in the draft the status speaks of a connection and not of live editing.
  await expect(statusOf(page)).toHaveText('Shared draft connected.');
  const error = page.locator('#band-page-form > .form-error');
  // The bytes are taken from a picture that the town already serves, so the upload is a real image
  // and no file has to be kept beside the tests.
  const buffer = await (await page.request.get('/community/media/hinge-press-0/thumbnail')).body();
  const picture = { name: 'us.webp', mimeType: 'image/webp', buffer };

  await page.getByText('Press photos / credits & usage').click();
  await page.getByLabel('Upload a press photo').setInputFiles(picture);
  // A file that is chosen but not yet uploaded would be lost on publishing, so the page refuses
  // and says what is left to do.
  await press(page, 'Publish page');
  await expect(error).toContainText('Upload the selected press photo to the draft before publishing');
  await page.getByLabel('Photographer credit for the upload').fill('A tripod');
  await press(page, 'Upload to this draft');
  // Waiting for the row means that the upload has finished before the next picture is chosen.
  await expect(page.locator('[data-press-row]')).toHaveCount(4);
  // An image that was added and removed again does not hold back the page.
  await page.getByRole('combobox', { name: 'Choose an available image' }).fill('Cass');
  await page.getByRole('option', { name: /^Cass/ }).click();
  // A library image that is chosen but not added holds the page back in the same way as the file
  // above.
  await press(page, 'Publish page');
  await expect(error).toContainText('Add the chosen press photo to the draft before publishing');
  await press(page, 'Add selected image');
  await page.getByRole('button', { name: 'Remove from press kit' }).last().click();
  await page.getByLabel('Band banner', { exact: true }).setInputFiles(picture);
  // The bytes and the name are the same as for the banner and just the declared type differs, so
  // the refusal must come from the type.
  await page.getByLabel('Band photo', { exact: true }).setInputFiles({ ...picture, mimeType: 'image/heic' });
  await expect(error).toHaveText('Choose a JPEG, PNG or WebP image smaller than 12 MB.');
  // The refused file leaves the band photo as it was. Ticking this asks for its removal, which the
  // last line of the test looks for on the public page.
  await page.getByLabel('Remove current band photo').check();
  const links = page.getByLabel(/^Music \/ website/);
  // The words after the address make the line more than one address. Publishing names this as the
  // error, and the line is then written again without them.
  await links.fill('https://hinge.example/shop our shop');
  await press(page, 'Save draft');
  await press(page, 'Publish page');
  await expect(error).toContainText('Enter one address on each line');
  await links.fill('https://hinge.example/shop');

  await press(page, 'Preview draft');
  await expect(page.getByRole('dialog')).toContainText('Private draft preview / this is not published.');
  // The alternative text is put together from the band's name and the credit typed above.
  // `toBeAttached` asks just that the picture is in the document, not that it is in view.
  await expect(page.getByRole('dialog').getByAltText('Press photo of Velvet Hinge / A tripod')).toBeAttached();
  // The dialog has to be gone before the button behind it can be pressed.
  await page.keyboard.press('Escape');
  // The address is read while the editor is still open, because publishing leads to the public
  // page, which must show this same picture.
  const banner = await page.locator('[data-shared-banner-preview]').getAttribute('src');
  await press(page, 'Publish page');
  await expect(page.locator('.band-page .profile-cover img')).toHaveAttribute('src', banner ?? '');
  await expect(page.locator('.band-page .profile-identity img')).toHaveCount(0);
});

test('a fan writes to the band and reads its reply', async ({ page, town, browser }) => {
  await town.enter(page, 'juno.park', '#/band/velvet-hinge');
  await page.getByRole('link', { name: 'Contact booking' }).click();
  await page.getByLabel(/^City/).fill('Morvane');
  await page.getByLabel(/^Venue/).fill('My roof');
  await page.getByLabel('What are u proposing?').fill('A show in June.');
  await press(page, 'Send private inquiry');
  await expect(page.locator('#toast')).toHaveText('Inquiry sent privately to the band’s authorized contacts.');
  await expect(page.getByLabel('What are u proposing?')).toHaveValue('');

  // Two pages in one context share the cookies, like two tabs of one browser. That is why one of
  // them signs in and the other just opens the address.
  const context = await browser.newContext();
  const manager = await context.newPage();
  const second = await context.newPage();
  await town.enter(manager, 'marisol', '#/band-workspace/velvet-hinge/booking');
  await second.goto(manager.url());
  // `at` counts the cards from zero. `save` leaves it out, so it presses the button of the first
  // card on whichever page it is given.
  const card = (one: Page, at = 0) => one.locator('.band-exchange').nth(at);
  const save = (one: Page) => card(one).getByRole('button', { name: 'Save inquiry response' }).click();
  await card(manager).getByLabel('Private reply').fill('Does it have a railing?');
  // This second reply is not sent. It is there to show that saving the first card leaves the text
  // in its neighbour alone.
  await card(manager, 1).getByLabel('Private reply').fill('Half a thought');
  // Saving in the second tab changes the inquiry while the first tab still holds the state from
  // before.
  await save(second);
  await expect(second.locator('#toast')).toHaveText('Saved.');
  // The first save is refused because the inquiry has changed, and the typed reply stays in the
  // field. The second save, after the warning, goes through with it.
  await save(manager);
  await expect(card(manager).getByRole('alert')).toContainText('This inquiry changed since you opened it.');
  await save(manager);
  await expect(manager.locator('#toast')).toHaveText('Saved.');
  await expect(card(manager, 1).getByLabel('Private reply')).toHaveValue('Half a thought');
  await context.close();

  // The fan's page was drawn before there was a reply, so it is loaded again.
  await page.reload();
  await expect(page.locator('.band-reply')).toHaveText('Does it have a railing?');
});

test('documents are saved one by one without losing the other, and open again', async ({ page, town }) => {
  await town.enter(page, 'cass.t', '#/band-workspace/velvet-hinge/advance');
  const form = (kind: string) => page.locator(`[data-artist-form=document][data-kind=${kind}]`);
  const kinds = ['stage-plot', 'input-list'];
  // Both files are chosen before either is saved. If saving the first form emptied the second, the
  // next round of the loop would have no file to send.
  for (const kind of kinds)
    await form(kind)
      .locator('input')
      .setInputFiles({ name: `${kind}-2.pdf`, mimeType: 'application/pdf', buffer: Buffer.from('%PDF-'.padEnd(1500)) });
  for (const kind of kinds) {
    await form(kind).getByRole('button', { name: 'Save private file' }).click();
    // The waiting line is built from the kind, such as 'stage-plot-2.pdf · 2 KB' for a file of
    // 1500 bytes, and it keeps the second save from starting too early.
    await expect(page.getByText(`${kind}-2.pdf · 2 KB`)).toBeVisible();
  }
  await expect(page.getByRole('checkbox', { checked: true })).toHaveCount(0);
  // The wait begins before the click and is awaited after it, as a download that starts at once
  // could otherwise be missed.
  const download = page.waitForEvent('download');
  // The last button belongs to the document saved last, the input list.
  await page.getByRole('button', { name: 'Open document' }).last().click();
  expect((await download).suggestedFilename()).toBe('input-list-2.pdf');
});

test('a band finds a night to rehearse, and a lost answer confirms it only once', async ({ page, town, browser }) => {
  const toast = page.locator('#toast');
  await town.enter(page, 'marisol', '#/band-workspace/velvet-hinge');
  await page.getByRole('link', { name: 'Rehearsals' }).click();
  await page.getByRole('link', { name: 'Plan a rehearsal' }).click();
  await page.getByLabel('Rehearsal title').fill('The fast one');
  await page.getByLabel(/^Jude/).selectOption('Required');
  await page.getByLabel(/^Marisol/).selectOption('Optional');
  // Twenty days from now in UTC, cut to its first ten characters, as in '2030-05-21'. Counting
  // from today keeps the date ahead of whatever day the test runs on.
  const day = new Date(Date.now() + 20 * 86_400_000).toISOString().slice(0, 10);
  await page.getByLabel('Start date').first().fill(day);
  await page.getByLabel('Start time').first().fill('19:00');
  await page.getByLabel('End time').first().fill('21:00');
  await press(page, 'Save draft');
  await expect(toast).toHaveText('Rehearsal plan saved.');
  // After saving, the plan has to be scrolled into view; being somewhere in the document is not
  // enough.
  await expect(page.getByRole('heading', { name: 'The fast one' })).toBeInViewport();
  await press(page, 'Send availability request');
  await expect(toast).toHaveText('Availability request sent.');

  const jude = await browser.newPage();
  // The hash of the planner's address leads the other member to the same plan, so the test needs
  // no identifier of its own.
  await town.enter(jude, 'jude.w', new URL(page.url()).hash);
  await unfold(jude, 'Use availability windows');
  await press(jude, 'Add a window');
  await jude.getByLabel('Start date').fill(day);
  await jude.getByLabel('Start time').fill('7');
  await jude.getByLabel('End time').fill('9');
  await press(jude, 'Preview and fill suggestions');
  const suggestion = jude.getByText('Window suggests Unavailable');
  await expect(suggestion).toBeVisible();
  // The suggestion was worked out for 7 to 9. When the window is changed to end at 10 it no longer
  // fits, so it has to disappear until it is asked for again.
  await jude.getByLabel('End time').fill('10');
  await expect(suggestion).toBeHidden();
  await press(jude, 'All available');
  await press(jude, 'Save availability');
  await expect(jude.locator('#toast')).toHaveText('Availability saved.');
  await jude.close();

  // The planner's page was drawn before the answer was saved, so it is loaded again before a time
  // is picked.
  await page.reload();
  // The note is typed and left unsent on purpose, because confirming will close the place it was
  // written in.
  await page.getByLabel('Note for the band').fill('Bring the small amp.');
  await press(page, 'Review this time');
  // The trouble is set just before the press it is meant for. The first press ends in an error,
  // the second reports success, and the count further down shows that the two made one
  // confirmation.
  await town.trouble('lost-answer', 'POST /bands/velvet-hinge/rehearsals');
  await press(page, 'Confirm rehearsal');
  await expect(page.locator('[data-rehearsal-form=confirm] > .form-error')).not.toBeEmpty();
  await press(page, 'Confirm rehearsal');
  await expect(toast).toHaveText('Rehearsal confirmed.');
  // The thread is closed, and its replies with it.
  const lost = page.getByRole('dialog', { name: 'What you wrote was not saved' });
  await expect(lost.getByLabel('Note for the band')).toHaveValue('Bring the small amp.');
  await press(lost, 'Close');
  // Exactly one entry may stand there; a second would mean that the repeated press had confirmed
  // the rehearsal again.
  await expect(page.locator('li', { hasText: 'Rehearsal confirmed' })).toHaveCount(1);
  const download = page.waitForEvent('download');
  await press(page, 'Add to calendar');
  expect((await download).suggestedFilename()).toBe('kx-band-rehearsal.ics');
});

test('what the operations desk asks of a band’s representative stands on that show in the workspace', async ({
  page,
  town,
}) => {
  await town.enter(page, 'marisol', '#/band-workspace/velvet-hinge/page');
  // The way leads through the links a member would follow, so a wrong link in the workspace fails
  // here as well as a missing question.
  await page.getByText('Your representative assignment / confirmed').click();
  await page.getByRole('link', { name: 'Open your assignment' }).click();
  await expect(page.getByText('Can we leave the organ overnight?')).toBeVisible();
});

test('a pressed tab of a band’s page stays under the pointer, also while the line is slow', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/band/velvet-hinge');
  const tab = (name: string) => page.getByRole('navigation', { name: 'Band page' }).getByRole('link', { name });
  // The distance is measured from the top edge of the window and rounded, so parts of a pixel do
  // not matter. A tab that is not drawn has no box and counts as 0.
  const top = async () => Math.round((await tab('Shows').boundingBox())?.y ?? 0);
  // Buttons that came in after the measurement could push the tabs down, and the difference would
  // wrongly be put down to the press.
  await expect(page.locator('.band-actions [data-react]').first()).toBeVisible();
  // The page is scrolled first, since at the very top a jump back to the start could not be told
  // from staying in place.
  await page.evaluate(() => scrollTo(0, 200));
  const before = await top();
  await tab('Shows').click();
  await expect(tab('Shows')).toHaveAttribute('aria-current', 'page');
  await expect(tab('Shows')).toBeFocused();
  // The position is asked for repeatedly, because the new content may still be settling when the
  // tab is already marked.
  await expect.poll(top).toBe(before);

  // The promise runs its function at once, so `answer` holds the real `resolve` before anything
  // can call it. The empty function gives it a value until then.
  let answer = () => {};
  const slow = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // The first request whose address ends in '/kit' waits until `answer` is called. Later ones are
  // not held up.
  await page.route('**/kit', (route) => slow.then(() => route.continue()), { times: 1 });
  // The focus is still on the pressed tab, so one Tab moves on to the next link, 'Media', and
  // Enter follows it.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  // While the answer is held back there is no event to wait for. The pause gives a wrong jump time
  // to happen, and the position is then checked once.
  await page.waitForTimeout(300);
  expect(await top()).toBe(before);
  // Letting the request go completes the change of tab, and the position must hold after that too.
  answer();
  await expect(tab('Media')).toHaveAttribute('aria-current', 'page');
  await expect.poll(top).toBe(before);
});
