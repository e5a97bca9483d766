/*
 * Works the door of a show on a phone-sized touch screen, online and offline. Each online
 * admission follows one path: open the door, look a person up, verify them by hand, record the
 * entry and read the verdict. With an encrypted backup prepared, an entry that gets no answer is
 * kept on the device as pending and synced later. The tests break the line at chosen moments and
 * then check that the right person is admitted, that nobody counts twice and that unfinished input
 * is not lost. The order matters: a backup has to be prepared while connected, and it must be
 * unlocked again after a reload.
 */
import type { Page, Route } from '@playwright/test';
import sharp from 'sharp';
import { expect, type Town, test } from '../town.ts';

// Taps need a context with touch enabled; without hasTouch the tap calls below would throw.
test.use({ viewport: { width: 360, height: 740 }, hasTouch: true });

const passphrase = 'moths around the lamp';
/**
 * The exact option applies to string names only. A regular expression is matched as written, which
 * is how buttons whose names carry further details are reached.
 */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).tap();
const verdict = (page: Page) => page.locator('.door-result h2');

const openDoor = async (page: Page, town: Town) => {
  await town.enter(page, 'tomas.r', '#/work/door?show=low-tide-signal');
  await press(page, /^Open door for Low Tide Signal/);
  await expect(page.getByText('Door open', { exact: true })).toBeVisible();
};

const lookUp = async (page: Page, method: string, value: string) => {
  await page.getByLabel('Lookup method').selectOption(method);
  await page.getByLabel('Code or exact identifier').fill(value);
  await press(page, 'Look up');
};

/**
 * The admission type is chosen by its value or its visible label. Both boxes are ticked afresh for
 * each person, since a new lookup clears the verification.
 */
const verify = async (page: Page, type = 'Cash') => {
  await page.getByLabel('Admission type').selectOption(type);
  await page.getByLabel('How did u verify entry?').fill('At the table');
  await page.getByLabel('I verified this attendee').check();
  await page.getByLabel('This person is actually entering').check();
};

/**
 * A different second passphrase can be passed to bring about the mismatch message; by default both
 * fields agree.
 */
const prepare = async (page: Page, again = passphrase) => {
  await press(page, 'Offline backup');
  await page.getByLabel('Separate device passphrase').fill(passphrase);
  await page.getByLabel('Confirm device passphrase').fill(again);
  await page.getByLabel('Prepare only this show’s').check();
  await press(page, 'Prepare encrypted backup');
};

const unlock = async (page: Page, words = passphrase) => {
  await page.getByLabel('Device passphrase').fill(words);
  await press(page, 'Unlock');
};

/**
 * Uses the page's own session, so the worker must be signed in and allowed to read this tally. It
 * asks the server directly and so works whatever the page is showing.
 */
const guestsInside = async (page: Page): Promise<number> => {
  const tally = await page.request.get('/api/community/workspace/staff/show/low-tide-signal/door-tally');
  return (await tally.json()).counts.guest;
};

test('a member is admitted once, and never in the place of the one whose lookup failed', async ({
  page,
  town,
  request,
}) => {
  await openDoor(page, town);
  await expect(page.locator('[data-door-connection]')).toHaveText('Connected');
  await lookUp(page, 'Member handle', 'cass.t');
  await verify(page);
  await page.getByRole('link', { name: 'My Work', exact: true }).tap();
  await expect(page.getByRole('heading', { name: 'My Work', level: 1 })).toBeVisible();
  // Coming back restores what was typed but not the confirmation, so the worker has to vouch for
  // the attendee again.
  await page.goBack();
  await expect(page.getByLabel('How did u verify entry?')).toHaveValue('At the table');
  await expect(page.getByLabel('I verified this attendee')).not.toBeChecked();
  await lookUp(page, 'Member handle', 'juno.park');
  await expect(page.locator('.door-who')).toContainText('@juno.park');
  await expect(verdict(page)).toHaveText('Valid');
  await expect(page.getByLabel('I verified this attendee')).not.toBeChecked();
  await verify(page);
  // The two failures are used up in order: the lookup of cass.t takes the first and the first
  // Record entry takes the second. The next Record entry goes through.
  await town.trouble('503', '/workspace/door/', 2);
  await lookUp(page, 'Member handle', 'cass.t');
  await expect(page.locator('[data-door-lookup] .form-error')).toContainText('out of service');
  // After the failed lookup the form still names cass.t while the result belongs to Juno Park. The
  // result is marked as the previous one, and the entry recorded below must go to Juno, whose
  // verification is still in place.
  await expect(page.locator('.door-result')).toContainText(/^\s*Previous lookup\s*Valid\s*Juno Park/);
  await press(page, 'Record entry');
  await expect(page.locator('[data-door-admit] .form-error')).toContainText('out of service');
  await press(page, 'Record entry');
  await expect(verdict(page)).toHaveText('Entry recorded');
  await expect(page.locator('.door-who')).toContainText('@juno.park');
  await press(page, 'Next attendee');
  await expect(page.getByLabel('Code or exact identifier')).toBeFocused();
  await lookUp(page, 'Member handle', 'juno.park');
  await expect(verdict(page)).toHaveText('Already admitted');

  // A surname on the guest list yields a button to choose from. Choosing the person also sets the
  // admission type to guest, without the worker selecting it.
  await lookUp(page, 'Guest list name', 'Nakamura');
  await press(page, /^Ruth Nakamura/);
  await expect(page.getByLabel('Admission type')).toHaveValue('guest');
  // A ticket for another show is refused, but the method and the code stay in the form so that the
  // worker can compare or correct them.
  await lookUp(page, 'Individual ticket / seat', 'it_8101');
  await expect(verdict(page)).toHaveText('Wrong event');
  await expect(page.getByLabel('Lookup method')).toHaveValue('ticket');
  await expect(page.getByLabel('Code or exact identifier')).toHaveValue('it_8101');
  await lookUp(page, 'No account · cash / comp / free', 'Sam, green hat');
  await expect(page.locator('.door-who')).toHaveText('Sam, green hat');

  // The request fixture keeps its own cookies, apart from the page, so signing in as the attendee
  // does not sign the door worker out. The redirect is not followed because only the session
  // cookie is needed.
  await request.post('/preview/sign-in', { form: { username: 'cass.t' }, maxRedirects: 0 });
  const { csrf } = await (await request.get('/api/community/session')).json();
  const issued = await request.post('/api/community/checkin-code', { headers: { 'X-CSRF-Token': csrf }, data: {} });
  const { qrImage } = await issued.json();
  await press(page, 'Scan QR');
  // The code is enlarged to 600 pixels wide and turned into PNG, then handed over as an image file
  // in place of a camera picture.
  const buffer = await sharp(Buffer.from(await (await fetch(qrImage)).arrayBuffer()))
    .resize(600)
    .png()
    .toBuffer();
  await page.getByLabel('Or scan a QR image').setInputFiles({ name: 'code.png', mimeType: 'image/png', buffer });
  await expect(page.locator('.door-who')).toContainText('@cass.t');

  await press(page, 'Switch show');
  // Focus starts on the button that changes nothing, and after the switch it lands on the show
  // that was just left, so keyboard and screen reader users keep their place.
  await expect(page.getByRole('button', { name: 'Stay on this show' })).toBeFocused();
  await press(page, 'Choose another show');
  await expect(page.getByRole('button', { name: /^Open door for Low Tide Signal/ })).toBeFocused();
});

test('whoever may work many doors finds one among them', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/work/door?show=low-tide-signal');
  const search = page.getByLabel('Find a show');
  // The show named in the address fills the search field, which narrows the list to one visible
  // show. Hidden entries are left out of the count.
  await expect(search).toHaveValue('Low Tide Signal');
  await expect(page.getByRole('heading', { name: 'Low Tide Signal', exact: true })).toBeVisible();
  await expect(page.locator('.door-show:visible')).toHaveCount(1);
  await search.fill('nothing like it');
  await expect(page.getByText('No matching shows with Door access.')).toBeVisible();
});

test('a cash guest is recorded as the worker typed it, and without an answer stays in the form', async ({
  page,
  town,
}) => {
  const cash = page.locator('[data-door-tally-stats] .figure', { hasText: 'Cash' });
  await town.enter(page, 'tomas.r', '#/staff-show/low-tide-signal/door-tally');
  // The figure's text holds its label as well as the number, so everything but digits is removed
  // before it is read.
  const before = Number((await cash.innerText()).replace(/\D/g, ''));
  await openDoor(page, town);
  await lookUp(page, 'No account · cash / comp / free', '');
  await expect(page.getByLabel('How did u verify entry?')).toHaveValue('');
  await expect(page.getByLabel('Record cash collected separately')).not.toBeChecked();
  await verify(page);
  await page.getByLabel('Record cash collected separately').check();
  await page.getByLabel('Cash actually collected').fill('15');
  // No backup has been prepared on this device, so the unanswered entry cannot be queued. It has
  // to stay in the form for the worker to send again.
  await town.trouble('lost-answer', '/workspace/door/admit');
  await press(page, 'Record entry');
  await expect(page.locator('[data-door-admit] .form-error')).toContainText('could not be reached');
  // What the worker wrote about the attendee must not end up readable in the browser's local
  // storage.
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('At the table');
  await press(page, 'Record entry');
  await expect(verdict(page)).toHaveText('Entry recorded');
  await town.enter(page, 'tomas.r', '#/staff-show/low-tide-signal/door-tally');
  // Two tries were sent for one guest, so a count of 5 before must read 6 now, not 7.
  await expect(cash).toContainText(String(before + 1));
});

test('an entry whose answer was lost waits encrypted through a reload, and counts once', async ({ page, town }) => {
  await openDoor(page, town);
  await prepare(page, 'moths around the lump');
  await expect(page.getByText('Device passphrases do not match.')).toBeVisible();
  await prepare(page);
  await expect(page.getByText('0 pending · 0 need review')).toBeVisible();
  await lookUp(page, 'Member handle', 'juno.park');
  await verify(page);
  const cash = page.getByLabel('Cash actually collected');
  await cash.fill('20 bucks');
  // The lost answer is set up before the wrong amount is sent. It is still there for the corrected
  // entry, which shows that '20 bucks' is turned down before any admission request goes out.
  await town.trouble('lost-answer', '/workspace/door/admit');
  await press(page, 'Record entry');
  await expect(page.getByText('Enter the cash collected in dollars')).toBeVisible();
  await cash.fill('20');
  await press(page, 'Record entry');
  await expect(verdict(page)).toHaveText('Needs review');
  await expect(page.locator('.door-result')).toContainText(
    'Connection lost. Entry is saved encrypted and provisional. Sync once connected; do not admit again from this message.',
  );
  // The verdict says Needs review, yet the entry counts as pending. The second number is for
  // entries that a sync could not settle.
  await expect(page.getByText('1 pending · 0 need review')).toBeVisible();

  await page.reload();
  // The number of waiting entries can be read while the copy is still locked, so a reload cannot
  // hide that something has not been counted.
  await expect(page.getByText('1 entry on this device does not count yet.')).toBeVisible();
  await unlock(page, 'not the passphrase');
  await expect(page.getByText('This passphrase does not open the device copy.')).toBeVisible();
  // A trailing space, as phone keyboards tend to add, is accepted. Unlocking also starts the sync
  // by itself, since nobody presses Sync now before the count falls to 0.
  await unlock(page, `${passphrase} `);
  await expect(page.getByText('0 pending · 0 need review')).toBeVisible();
  await page.getByText('Review device entries').tap();
  // An array of one pattern demands exactly one entry, so a duplicate of Juno's entry would fail
  // here.
  await expect(page.locator('.door-entry')).toHaveText([/Juno Park · synced\s*They can come in\./]);
});

test('the companion opens without a connection, and its entries reach the door’s records', async ({
  page,
  context,
  town,
}) => {
  await openDoor(page, town);
  await prepare(page);
  await expect(page.getByText('0 pending · 0 need review')).toBeVisible();
  await context.setOffline(true);
  await expect(page.locator('[data-door-connection]')).toHaveText('Offline · provisional only');
  await expect(page.getByText('Do not close or reload this page.')).toBeVisible();
  // The wait for the new page starts together with the tap; begun afterwards, it could miss the
  // page opening. Being in the same context, the companion is offline as well.
  const [companion] = await Promise.all([
    context.waitForEvent('page'),
    page.getByRole('link', { name: 'Open offline companion' }).tap(),
  ]);
  await unlock(companion);
  await companion.getByLabel('Find a name or ticket').fill('wen');
  await press(companion, /^Enter Wen Takeda/);
  await verify(companion, 'Guest list');
  await press(companion, 'Save provisional entry');
  // Ruth does not match 'wen', so seeing her again shows that saving cleared the search, while Wen
  // has left the list of people still to enter.
  await expect(companion.getByRole('button', { name: /^Enter Ruth/ })).toBeVisible();
  await expect(companion.getByRole('button', { name: /^Enter Wen Takeda/ })).toHaveCount(0);
  await companion.getByText('Walk-up, member or not on the roster').tap();
  await companion.getByLabel('Lookup method').selectOption('Member handle');
  // Offline there is nothing to check this handle against, so it is accepted as provisional. It
  // becomes the one entry that needs review once the line is back.
  await companion.getByLabel('Exact identifier').fill('nobody.at.all');
  await press(companion, 'Continue');
  await verify(companion);
  await press(companion, 'Save provisional entry');
  await expect(companion.getByText('2 pending · 0 need review')).toBeVisible();

  await companion.reload();
  await unlock(companion);
  await expect(companion.getByText('2 pending · 0 need review')).toBeVisible();
  // Reconnecting is enough to sync both entries: Wen's is accepted and the unknown handle is left
  // for review. The door page, open beside the companion, has to arrive at the same numbers.
  await context.setOffline(false);
  await expect(companion.getByText('0 pending · 1 need review')).toBeVisible();
  await expect(page.getByText('0 pending · 1 need review')).toBeVisible();
  await companion.close();
  await lookUp(page, 'Guest list name', 'Wen Takeda');
  await expect(verdict(page)).toHaveText('Already admitted');
});

test('a reload without a line leads to the prepared copy, and a guest who enters there counts once', async ({
  page,
  context,
  town,
}) => {
  await openDoor(page, town);
  const before = await guestsInside(page);
  await prepare(page);
  await expect(page.getByText('0 pending · 0 need review')).toBeVisible();
  // The browser still believes it is online while requests are cut off, which is a different case
  // from the offline mode switched on below. The large count keeps the failure going over the
  // lookup and the reload.
  await town.trouble('hang-up', '', 999);
  await lookUp(page, 'Guest list name', 'Wen Takeda');
  await expect(page.locator('[data-door-lookup] .form-error')).toContainText('could not be reached');
  await page.reload();
  await expect(page.getByRole('link', { name: 'Work the door offline' })).toBeVisible();
  await context.setOffline(true);
  // With the browser offline, the reload can only be served from what the device already holds.
  await page.reload();
  await unlock(page);
  await press(page, /^Enter Wen Takeda/);
  await verify(page, 'Guest list');
  await press(page, 'Save provisional entry');
  await expect(page.getByText('1 pending · 0 need review')).toBeVisible();
  await town.trouble('');
  // The earlier failure is lifted first, then two admission answers are lost. The entry has to
  // stay pending through that and be sent again, and the tally must still rise by just one.
  await town.trouble('lost-answer', '/workspace/door/admit', 2);
  await context.setOffline(false);
  // The wait is set up before the tap that leads to the alert. Awaiting the same promise again
  // returns the same dialog, so it can be read first and dismissed after.
  const alerted = page.waitForEvent('dialog');
  await press(page, 'Sync now');
  expect((await alerted).message()).toContain('stay pending on this device');
  await (await alerted).dismiss();
  await press(page, 'Sync now');
  await expect(page.getByText('0 pending · 0 need review')).toBeVisible();
  expect(await guestsInside(page)).toBe(before + 1);
});

test('an entry that is refused after the next person was looked up is said by name', async ({ page, town }) => {
  await openDoor(page, town);
  await lookUp(page, 'Member handle', 'juno.park');
  await verify(page);
  // Resolving the promise with the route leaves the admission request hanging until the test
  // answers it. That gives time to look up the next person while the first entry is still
  // undecided.
  const admission = new Promise<Route>((hold) => void page.route('**/workspace/door/admit', hold));
  await press(page, 'Record entry');
  await lookUp(page, 'Member handle', 'cass.t');
  await expect(page.locator('.door-who')).toContainText('@cass.t');
  const alerted = page.waitForEvent('dialog');
  await (await admission).fulfill({ status: 409, json: { error: 'Their ticket was taken back.' } });
  // The refusal arrives when cass.t is on screen, so it has to name Juno Park, and the result for
  // cass.t must stay Valid.
  expect((await alerted).message()).toBe('Juno Park · Needs review. Their ticket was taken back.');
  await (await alerted).dismiss();
  await expect(verdict(page)).toHaveText('Valid');
});
