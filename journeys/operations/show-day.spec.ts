/** A night in the control room with a failing connection. */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { expect, test } from '../town.ts';
import { checkIn } from './at-the-door.ts';

const room = '#/show-day/low-tide-signal';
/**
 * The server path of the same show, used to aim failures at single requests; `room` is the page's
 * own route.
 */
const address = '/workspace/agency/show/low-tide-signal';
/**
 * Returns the button without clicking it, so the same helper serves clicks, focus checks and
 * counts.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const row = (page: Page, hasText: string) => page.locator('.record-row', { hasText });
const copy = (page: Page) => page.getByText(/^Offline copy saved at/);

test('the lead runs the night, a second device follows, and a dropped line costs no typing', async ({
  page,
  town,
  browser,
  context,
}) => {
  // This page has its own context, so taking `context` offline below cuts off `page` alone and
  // leaves the second device connected.
  const second = await browser.newPage();
  await town.enter(second, 'kit.a', room);
  await town.enter(page, 'ines.k', room);
  const cue = (on: Page) => on.getByRole('region', { name: 'Show Day overview' });
  await expect(cue(second)).toContainText('Keep the alley door clear');
  await page.getByText('Post a show-day update').click();
  // Found through its submit button, so the locator matches nothing while the offline copy is
  // shown and finds the form again afterwards.
  const update = page.locator('form', { has: press(page, 'Post in control room') });
  await update.getByLabel('Update title').fill('Ten minutes late');
  await update.getByLabel('Urgent').check();

  // The second half of a double click must not finish what the first one started.
  await press(page, 'Start activity').first().click();
  // `detail: 2` is how a browser marks the second click of a double click. Sending it straight to
  // "Mark done" imitates that click landing on the button that has just replaced "Start activity".
  await press(page, 'Mark done').dispatchEvent('click', { detail: 2 });
  await expect(cue(page)).toContainText('Running now');
  await expect(press(page, 'Start activity')).toHaveCount(0);
  await expect(press(page, 'Mark done')).toBeFocused();
  await expect(cue(second)).toContainText('Running now');
  // Switched on before the line drops, to check further down that the setting outlasts the change
  // to the copy and back.
  await press(page, 'Low light').click();

  await context.setOffline(true);
  await expect(copy(page)).toBeVisible();
  await expect(cue(page)).toContainText('Running now');
  await expect(update).toHaveCount(0);
  await context.setOffline(false);
  await expect(update.getByLabel('Update title')).toHaveValue('Ten minutes late');
  await expect(press(page, 'Low light')).toHaveAttribute('aria-pressed', 'true');

  await town.trouble('lost-answer', `POST ${address}/day_note`);
  await press(page, 'Post in control room').click();
  await expect(update.getByRole('alert')).not.toBeEmpty();
  // The first attempt ends in an alert with the form still filled. Sending it again must leave a
  // single update, whatever became of the first.
  await press(page, 'Post in control room').click();
  await expect(update.getByLabel('Update title')).toHaveValue('');
  await expect(cue(second)).toContainText('Ten minutes late');
  await expect(page.locator('summary', { hasText: 'Ten minutes late' })).toHaveCount(1);

  // Counted beforehand because the schedule may already hold finished activities; the check is for
  // exactly one more.
  const finished = await page.getByText(/Finished \d/).count();
  await press(page, 'Mark done').click();
  await expect(page.getByText(/Finished \d/)).toHaveCount(finished + 1);
  await second.close();
});

test('whoever comes to work the door says so, and finds the door by its jump', async ({ page, town }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await town.enter(page, 'lena.w', room);
  await press(page, 'I’m here').click();
  await expect(row(page, 'Lena Whitlock')).toContainText(/Arrived \d/);
  await press(page, 'Door').click();
  // A heading can count as visible while scrolled out of sight, so this checks that the jump
  // really brought it into view.
  await expect(page.getByRole('heading', { name: 'Door check-in' })).toBeInViewport();

  const byCode = page.getByText('Member check-in by code');
  // Centred, so there is room to move either way, and instant, so that no scrolling is under way
  // while the position is measured.
  await byCode.evaluate((fold) => fold.scrollIntoView({ block: 'center', behavior: 'instant' }));
  const { y = 0 } = (await byCode.boundingBox()) ?? {};
  await byCode.click();
  await expect(page.getByLabel('Seven-digit code or QR value')).toBeVisible();
  // Opening the fold may reveal content below it but must not move its own line by two pixels or
  // more.
  expect(Math.abs(((await byCode.boundingBox())?.y ?? 0) - y)).toBeLessThan(2);
});

test('the copy opens while the server is away, and gives way to the live page by itself', async ({ page, town }) => {
  await town.enter(page, 'lena.w', room);
  // Seen on the live page first, so that its absence from the copy below means that guest names
  // are left out.
  await expect(page.getByText('Takeda')).toBeVisible();
  await town.trouble('503', `GET ${address}/day`, 999);
  await page.reload();
  await expect(copy(page)).toBeVisible();
  await expect(page.getByText('Takeda')).toHaveCount(0);
  await expect(page.locator('[data-live-cue]')).toContainText(/Scheduled now|Next up/);
  // No reload follows: the live page has to replace the copy through its own retries, hence the
  // longer wait.
  await town.trouble('');
  await expect(press(page, 'I’m here')).toBeVisible({ timeout: 10_000 });
  await town.trouble('403', `GET ${address}/day`, 999);
  await expect(page.getByText('Access required')).toBeVisible({ timeout: 10_000 });
  // Losing access also removes what was stored for the show. The keys are read once, without
  // retrying, after the refusal is on screen.
  expect(await page.evaluate(() => Object.keys(sessionStorage).filter((key) => key.includes('showday')))).toEqual([]);
});

test('the door admits each guest once, and keeps in sight what was refused', { tag: '@firefox' }, async ({
  page,
  town,
  context,
}) => {
  await town.enter(page, 'tomas.r', room);
  const status = page.locator('[data-production-door]').getByRole('status');
  // Keeps the admission from getting through until the trouble is lifted, so it has to wait in the
  // queue.
  await town.trouble('hang-up', `POST ${address}/door`, 999);
  await row(page, 'Wen Takeda').getByRole('button', { name: 'Admit guest' }).click();
  await expect(status).toHaveText(/^Waiting to retry\. .+ 1 pending\.$/);
  await context.setOffline(true);
  // The copy drops the guest rows but still reports the waiting admission.
  await expect(page.getByText('1 pending at the door.')).toBeVisible();
  await expect(row(page, 'Wen Takeda')).toHaveCount(0);
  // Lifted while still offline, so that the first attempt after reconnecting can succeed.
  await town.trouble('');
  await context.setOffline(false);
  await expect(status).toHaveText('Door activity synced.');
  await expect(row(page, 'Wen Takeda').getByRole('button')).toHaveText('Admitted');

  await page.getByText('Member check-in by code').click();
  // Three digits are turned down for their form. Seven digits with a space pass that check and are
  // refused as unknown, which leaves an entry to review.
  await checkIn(page, '123');
  await expect(status).toHaveText('Enter the seven-digit code or the full K.X QR value.');
  await checkIn(page, '000 0000');
  await expect(status).toHaveText('One action needs review. This check-in code is not known. Ask for a fresh code.');
  // Waits for the form to be back at its start; a late reset would wipe the choice made next.
  await expect(page.getByLabel('Admission type')).toHaveValue('');
  await page.getByLabel('Admission type').selectOption('Voucher');
  await page.getByLabel('Voucher reservation ID').fill('half typed');

  await town.trouble('lost-answer', `POST ${address}/door`, 999);
  await row(page, 'Ruth Nakamura').getByRole('button', { name: 'Admit guest' }).click();
  await expect(status).toHaveText(/^Waiting to retry\. .+ 1 pending\.$/);
  await town.trouble('');
  await expect(status).toHaveText('Door activity synced.', { timeout: 10_000 });
  // A later success must not clear the earlier refusal from view. The half-typed voucher also has
  // to survive the redraw, in a fold that is still open.
  await expect(row(page, 'Member check-in needs review')).toBeVisible();
  await expect(page.getByLabel('Voucher reservation ID')).toHaveValue('half typed');
  await expect(page.getByLabel('Voucher reservation ID')).toBeVisible();
});

test('on a phone the names stay under the thumb, and a QR is read while the server is away', async ({
  page,
  town,
  browser,
}) => {
  const member = await browser.newPage();
  await town.enter(member, 'nadia.p', '#/book');
  await member.getByRole('button', { name: 'Check-in code' }).click();
  await expect(member.getByText('Ready to scan')).toBeVisible();
  // The picture of the code on the member's screen becomes the file uploaded below. The dialog
  // stays open, because it has to report the check-in at the end.
  const buffer = await member.getByRole('dialog').getByRole('img').screenshot();

  await page.setViewportSize({ width: 360, height: 740 });
  await town.enter(page, 'tomas.r', room);
  await press(page, 'Door').click();
  await town.trouble('hang-up', `POST ${address}/door`, 999);
  // Narrowed by a second text, so that another row with the same name cannot match.
  const guest = row(page, 'Ruth Nakamura').filter({ hasText: 'Promoter' });
  await guest.scrollIntoViewIfNeeded();
  const { y = 0 } = (await guest.boundingBox()) ?? {};
  await guest.getByRole('button').click();
  await expect(page.getByText(/^Waiting to retry/)).toBeVisible();
  // The row must stay put after the tap, or the next tap could land on a different guest.
  expect(Math.abs(((await guest.boundingBox())?.y ?? 0) - y)).toBeLessThan(2);

  await page.getByText('Member check-in by code').click();
  await press(page, 'Scan member QR').click();
  await page.getByLabel('Or scan a QR image').setInputFiles({ name: 'qr.png', mimeType: 'image/png', buffer });
  // Focus moves on once the image has been read. Waiting for it matters because `inputValue` on
  // the next line returns whatever the field holds at that moment.
  await expect(page.getByLabel('Admission type')).toBeFocused();
  await checkIn(page, await page.getByLabel('Seven-digit code or QR value').inputValue());
  // The check-in was queued while the door was unreachable; the member's dialog can turn to
  // verified only after it has been sent.
  await town.trouble('');
  await expect(member.getByRole('dialog').getByRole('status')).toHaveText('Check-in verified', { timeout: 15_000 });
  await member.close();
});

test('the day leaves as a file or on paper, and nothing of it stays after signing out', async ({ page, town }) => {
  await town.enter(page, 'ines.k', room);
  const download = page.waitForEvent('download');
  await press(page, 'Download day sheet').click();
  expect((await download).suggestedFilename()).toBe('kx-show-day.txt');
  const sheet = readFileSync(await (await download).path(), 'utf8');
  // Without the `m` flag `^` means the start of the file, and `s` lets `.+` span lines. The sheet
  // must open with its title and show, then give vendors before updates.
  expect(sheet).toMatch(/^K\.X PRIVATE SHOW-DAY SHEET\nLow Tide Signal\n.+\nVendors\nVoss Prints · .+\nUpdates\nKeep/s);
  expect(sheet).not.toContain('Card reader is back');

  await page.emulateMedia({ media: 'print' });
  await expect(page.getByText('One chair, step-free.')).toBeVisible();
  // Paper has no use for controls, so no button or navigation may remain visible in print.
  await expect(page.locator('button:visible, nav:visible')).toHaveCount(0);
  await page.emulateMedia({ media: 'screen' });

  // An arrival that cannot be sent leaves something stored on the device for signing out to
  // remove.
  await town.trouble('hang-up', `POST ${address}/day-progress`, 999);
  await press(page, 'Log arrival').first().click();
  // Merges both storages into one object before filtering, so a key present in both would count
  // once.
  const kept = () =>
    page.evaluate(() =>
      Object.keys({ ...localStorage, ...sessionStorage }).filter((key) => /showday|arrivals/.test(key)),
    );
  expect(await kept()).toHaveLength(2);
  // Registered before signing out, because Playwright dismisses a dialog that has no handler, and
  // dismissing this question would cancel the sign-out.
  page.once('dialog', (question) => question.accept());
  await page.getByText('Account @ines.k').click();
  await press(page, 'Sign out').click();
  // Signing out reloads the page, so reading its storage may fail at first.
  await expect(async () => expect(await kept()).toEqual([])).toPass();
});

test('an admission waits through an expired sign-in', async ({ page, town, context }) => {
  await town.enter(page, 'tomas.r', room);
  const admit = page.getByRole('button', { name: 'Admit guest' });
  // Waits for both guests to be listed, so that `first()` below is Wen Takeda, whose row is
  // checked at the end.
  await expect(admit).toHaveCount(2);
  await town.trouble('hang-up', `POST ${address}/door`, 999);
  await admit.first().click();
  await context.clearCookies();
  await expect(page.locator('[data-show-day]')).toHaveCount(0);
  // Lifted only after the control room has gone, so the admission cannot slip through before the
  // sign-in is lost.
  await town.trouble('');
  await page.goto('/community/#/login');
  await page.getByLabel('Username or email').fill('tomas.r');
  await page.getByRole('textbox', { name: 'Password' }).fill('made in morvane');
  await page.keyboard.press('Enter');
  await expect(page.getByText('@tomas.r')).toBeVisible();
  await page.goto(`/community/${room}`);
  // Nobody presses "Admit guest" again after the new sign-in: the waiting admission has to be sent
  // by itself.
  await expect(row(page, 'Wen Takeda').getByRole('button', { name: 'Admitted' })).toBeVisible();
});

test('arrivals outlast a cut line, a reload and a second tab, and are recorded once', async ({
  page,
  town,
  context,
}) => {
  await town.enter(page, 'ines.k', room);
  await town.trouble('hang-up', `POST ${address}/day-progress`, 999);
  const late = ['Lena Whitlock · Door', 'Dev Prasad · Stage'];
  for (const name of late) await row(page, name).getByRole('button', { name: 'Log arrival' }).click();
  // Both arrivals must be queued before the second tab looks at them.
  await expect(press(page, 'Arrival queued')).toHaveCount(2);

  // Outside Crew HQ, on a page where the control room was never opened.
  const tab = await context.newPage();
  await tab.goto('/community/#/shows');
  // Listens before the click and dismisses at once, since an open dialog blocks the page and the
  // click with it. Dismissing also cancels the sign-out, which the rest of the test depends on.
  const asked = tab.waitForEvent('dialog').then((dialog) => dialog.dismiss().then(() => dialog.message()));
  await tab.getByText('Account @ines.k').click();
  await tab.getByRole('button', { name: 'Sign out' }).click();
  expect(await asked).toBe('2 changes made on this device were never sent. Sign out and lose them?');

  // This tab comes from `context`, so it shares cookies and local storage with `page`, though not
  // session storage. Both now show the same two waiting arrivals.
  await tab.goto(`/community/${room}`);
  await page.reload();
  for (const one of [page, tab]) await expect(one.getByText('2 arrivals waiting to sync')).toBeVisible();
  await town.trouble('');
  // Both tabs hold the same queue and answers go missing, so the same arrival may well be sent
  // more than once.
  await town.trouble('lost-answer', `POST ${address}/day-progress`, 2);
  for (const one of [page, tab]) {
    for (const name of late) await expect(row(one, name)).toContainText(/Arrived \d/, { timeout: 15_000 });
    await expect(one.locator('[data-day-offline]')).toBeEmpty();
  }
  const shift = await (await page.request.get('/api/community/workspace/shifts/low-tide-signal-stage')).json();
  // The rows would look right even after a double entry, so the shift's own history is read:
  // exactly one change to attended.
  expect(shift.history.filter(({ to }: { to: string }) => to === 'attended')).toHaveLength(1);
});
