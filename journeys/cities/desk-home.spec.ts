/*
 * Walks staff paperwork and show preparation through the browser: memos, handoffs, terms, pilot
 * checks, equipment, inquiries and the switch of a workflow. A test moves a record from one state
 * to the next and reads the new state on the page before relying on it. Where a step belongs to
 * someone else, a second account takes it in its own window. Other checks make a change beside
 * unsaved input, or enter something that must be refused, and then carry on from the same form.
 */
import type { Page } from '@playwright/test';
import { follow, inDays, press, second, unfold } from '../hands.ts';
import { expect, test } from '../town.ts';

/**
 * Asks only for getByRole, so it serves a whole page as well as a single row with the same labels
 * as its neighbours. The username is typed bare, but the option shows it with an @.
 */
const pick = async (within: Pick<Page, 'getByRole'>, label: string, username: string) => {
  await within.getByRole('combobox', { name: label }).fill(username);
  await within.getByRole('option', { name: `@${username}` }).click();
};

test('a deal memo is drafted, approved, acknowledged and committed to the ledger', async ({ page, browser, town }) => {
  const memos = '#/staff-show/exit-sign/agreements';
  // The version is part of the text, so a later version of the same memo would not match.
  const memo = (on: Page) => on.locator('details', { hasText: 'Sound for the night · v1' });
  await town.enter(page, 'ines.k', memos);
  await pick(page, 'Recipient', 'kit.a');
  await page.getByLabel('Agreement title').fill('Sound for the night');
  await page.getByLabel('Payee').fill('Kit');
  await page.getByLabel('Agreed USD amount').fill('1500');
  await page.getByLabel('Payment deadline').fill(inDays(40));
  await press(page, 'Save draft');
  await unfold(page, 'Sound for the night');
  await expect(memo(page)).toContainText('Agreed amount $1,500.00');
  // The typed 1500 is shown as $1,500.00 in the memo, while the form gets 1500.00 back, without
  // the sign and comma.
  await expect(memo(page).getByLabel('Agreed USD amount')).toHaveValue('1500.00');
  // The account that drafted the memo gets no approve button, so the approval below comes from
  // another one.
  await expect(page.getByRole('button', { name: 'Approve memo' })).toHaveCount(0);

  const admin = await second(browser, town, 'sol', memos);
  await unfold(admin, 'Sound for the night');
  await press(admin, 'Approve memo');
  await expect(memo(admin).locator('summary').first()).toContainText('approved');

  const recipient = await second(browser, town, 'kit.a', '#/work/staff');
  const assigned = recipient.locator('li', { hasText: 'Exit Sign' });
  await follow(assigned, 'Agreements');
  await unfold(recipient, 'Sound for the night');
  await press(recipient, 'Acknowledge these terms');
  await expect(memo(recipient).locator('summary').first()).toContainText('acknowledged');

  // This window still shows the memo as it was before the recipient's answer. The commit follows
  // the acknowledgement, so the page is loaded again first.
  await admin.reload();
  await unfold(admin, 'Sound for the night');
  await press(admin, 'Commit to show ledger');
  // Once committed, the button is gone and the same memo cannot be committed a second time from
  // here.
  await expect(admin.getByRole('button', { name: 'Commit to show ledger' })).toHaveCount(0);
  await follow(admin, 'Open show budget');
  // A commitment is not a payment: the ledger shows the full amount and still says it is not
  // recorded paid.
  await expect(admin.locator('summary', { hasText: 'Kit' })).toContainText(/\$1,500\.00.*not recorded paid/);
});

test('prepared handoffs outlive another save, and only what was previewed is sent', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/work/staff');
  await follow(page, 'Input lists for all bands');
  const rows = page.locator('[data-handoff-row]');
  await press(page, 'Add another handoff');
  await press(page, 'Add another handoff');
  // Removing the first row moves the others up, so the indexes used below start at what was the
  // second row.
  await press(rows.first(), 'Remove');
  for (const [at, title] of ['Wristbands', 'Set list'].entries()) {
    // The exact match keeps labels that merely contain the word out of the result.
    await rows.nth(at).getByLabel('Handoff', { exact: true }).fill(title);
    await pick(rows.nth(at), 'Person delivering', 'rafa.d');
    await pick(rows.nth(at), 'Person receiving', 'tomas.r');
    await rows.nth(at).getByLabel('Due date').fill(inDays(3));
  }
  await press(page, 'Preview handoffs');
  const preview = page.locator('[data-handoff-preview]');
  await expect(preview).toContainText(/Set list .*@tomas\.r/);
  await unfold(page, 'Input lists for all bands');
  // Saves a different handoff while the two prepared ones are unsent. The title checked afterwards
  // shows that their input survived it.
  await press(page, 'Acknowledge receipt');
  await expect(page.locator('summary', { hasText: 'Input lists' })).toContainText('acknowledged');
  const title = rows.nth(1).getByLabel('Handoff', { exact: true });
  await expect(title).toHaveValue('Set list');

  await page.route(
    '**/handoffs',
    async (route) => {
      // Changes the title while the preview request is held, so the answer describes a title that
      // is no longer in the field. With a limit of one, the next request passes untouched.
      await title.fill('Set lists');
      await route.continue();
    },
    { times: 1 },
  );
  // Waits for that outdated answer before asking again. The second preview must carry "Set lists",
  // the title now in the field.
  await Promise.all([page.waitForResponse('**/handoffs'), press(page, 'Preview handoffs')]);
  await press(page, 'Preview handoffs');
  await expect(preview).toContainText('Set lists');
  await pick(rows.first(), 'Person receiving', 'kit.a');
  // Any preview is bound to the entries it was made from: a new receiver empties it, and sending
  // needs another one.
  await expect(preview).toBeEmpty();
  await press(page, 'Preview handoffs');
  await press(page, 'Send 2 handoffs');
  await expect(page.getByText('2 handoffs sent.')).toBeVisible();
  await expect(page.locator('summary', { hasText: 'Set lists' })).toContainText('waiting');
  // This expectation accepts a single element only, so it also shows that one blank row is left
  // after sending.
  await expect(rows.getByLabel('Handoff', { exact: true })).toHaveValue('');
});

test('terms are approved and applied, and a member answers an offer from their show work', async ({
  page,
  browser,
  town,
}) => {
  await town.enter(page, 'sol', '#/work/flow/terms/untitled-spring-thing');
  await unfold(page, 'The Night Porters');
  // A list of texts must match in number and order, so these two are the only terms in the table.
  await expect(page.getByRole('table').getByRole('rowheader')).toHaveText(['Set length', 'Guarantee']);
  await press(page, 'Approve these terms');
  await unfold(page, 'Apply confirmed terms to the show');
  await page.getByLabel('Where did the artist confirm?').fill('By mail.');
  await page.getByLabel('Set starts (optional)').fill('9:15 pm');
  await pick(page, 'Deal memo recipient', 'rafa.d');
  await page.getByLabel('Payment due').fill(inDays(90));
  await press(page, 'Apply accepted terms');
  await expect(page.locator('summary', { hasText: 'The Night Porters' })).toContainText('applied');
  // Applied terms are closed: the open record offers no further counteroffer.
  await expect(page.locator('details[open]').getByText('Record offer or counteroffer')).toHaveCount(0);

  const artist = await second(browser, town, 'bea.o', '#/work/flow/advance');
  await follow(artist.locator('.crew-flow'), 'Rust Carnival');
  await press(artist.locator('details', { hasText: 'Chalk board' }), 'Accept offer');
  await expect(artist.locator('summary', { hasText: 'Chalk board' })).toContainText(/accepted/i);
});

test('the pilot’s open points lead to their fix, and an option keeps its typing while another is saved', async ({
  page,
  browser,
  town,
}) => {
  const door = await second(browser, town, 'tomas.r', '#/staff-show/rust-carnival');
  await press(door, /Door access granted/);
  // The message arrives with its subject filled in and two line breaks after it, leaving the
  // sender a place to write.
  await expect(door.locator('dialog [name=body]')).toHaveValue('Pilot readiness request: Door access granted\n\n');
  await town.enter(page, 'sol', '#/staff-show/rust-carnival/pilot');
  await page.getByRole('link', { name: 'Pilot accounts assigned' }).click();
  // The link must land on the field that settles the open point, with focus already in it, and not
  // merely on the right page.
  await expect(page.getByRole('combobox', { name: 'Show lead' })).toBeFocused();

  await page.goto(`${town.url}/community/#/staff-show/untitled-spring-thing/booking-grid`);
  await expect(page.getByText('Conflict on this date')).toBeVisible();
  // Takes the cells of the last row, one for each option; a row heading has a role of its own and
  // is not counted.
  const options = page.getByRole('table', { name: 'Dates and venues' }).getByRole('row').last().getByRole('cell');
  // Both notes are typed before either is saved, so that saving the first can show whether the
  // second is kept.
  for (const [at, note] of ['Rang them', 'Wrote to them'].entries()) {
    await unfold(options.nth(at), 'Record outreach');
    await options.nth(at).getByLabel('Who was contacted').fill(note);
  }
  await press(options.first(), 'Save option');
  await expect(options.first()).toContainText('Contact log Rang them');
  await expect(options.nth(1).getByLabel('Who was contacted')).toHaveValue('Wrote to them');
});

/**
 * Matches on the summary, so a title mentioned only in a record's body does not count. The first
 * match is taken where several summaries contain it.
 */
const foldOf = (page: Page, title: string) =>
  page.locator('details.ops-record', { has: page.locator('summary', { hasText: title }) }).first();

/** Opens the fold of a record. */
const opened = async (page: Page, title: string) => {
  // The fold is a live locator and finds the record again after the page redraws. The click
  // toggles, so calling this on an open record would close it.
  const fold = foldOf(page, title);
  await fold.locator('summary').first().click();
  return fold;
};

/**
 * Fills the fields in the order they are written. Labels match on a part of their text, so a key
 * must be distinct within the form or page given.
 */
const enter = async (within: Pick<Page, 'getByLabel'>, values: Record<string, string>) => {
  for (const [label, value] of Object.entries(values)) await within.getByLabel(label).fill(value);
};

test('an item is added, reserved, picked up and brought back', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/work/staff/gear');
  const form = await opened(page, 'Add equipment');
  await enter(form, { 'Item name': 'Snake', 'Asset tag': 'kx-pa-01', Quantity: '1' });
  await press(form, 'Add item');
  // The refusal is tied to the field as its description, so assistive technology reads it out with
  // the tag.
  await expect(form.getByLabel('Asset tag')).toHaveAccessibleDescription(
    'Powered speaker pair has this asset tag already.',
  );
  // Only the tag is corrected; the name and quantity from the refused attempt are still in the
  // form.
  await enter(form, { 'Asset tag': 'KX-9' });
  await press(form, 'Add item');
  await expect(foldOf(page, 'Snake')).toContainText('Available');
  await expect(form.getByLabel('Item name')).toHaveValue('');

  await page.getByRole('link', { name: 'Exit Sign' }).click();
  await page.getByLabel('Equipment').selectOption({ label: 'Snake · KX-9' });
  await pick(page, 'Pickup runner', 'kit.a');
  await enter(page, { 'Pickup time': '2 pm', 'Return time': '11:30 pm' });
  await press(page, 'Reserve item');
  const loan = await opened(page, 'Snake · KX-9');
  await expect(loan).toContainText('2:00 PM');
  await press(page, 'Record pickup');
  await enter(page, { 'Condition on return': 'Channel 4 hums.' });
  await press(page, 'Record return');
  await expect(page.locator('details', { hasText: 'returned' })).toContainText('Return notes Channel 4 hums.');
});

test('an inquiry is sent, held and made a show, whose hold is followed up', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/work/staff/booking');
  // The last date is one day before the first, 149 against 150, so the inquiry is refused and
  // focus goes to the date to correct.
  await enter(page, { 'Artist or tour name': 'Night Ferry', 'First date': inDays(150), 'Last date': inDays(149) });
  await enter(page, { 'Website or press kit': 'http://nightferry.example.org' });
  await press(page, 'Submit inquiry');
  await expect(page.getByLabel('Last date')).toBeFocused();
  await page.getByLabel('Last date').fill(inDays(152));
  await press(page, 'Submit inquiry');
  const inquiry = await opened(page, 'Night Ferry');
  // The address comes from whoever sends the inquiry, so the linked page gets neither a handle on
  // this window nor a referrer.
  await expect(inquiry.getByRole('link', { name: 'Website' })).toHaveAttribute('rel', 'noopener noreferrer');
  await inquiry.getByLabel('Venue for hold').selectOption('corner-cellar');
  await enter(inquiry, { 'Date to hold': inDays(151), 'Hold expires': inDays(9) });
  await press(inquiry, 'Save booking decision');
  // Venue and dates alone do not make a hold: the decision has to say so too. The entries stay,
  // and only the decision is changed before saving again.
  await expect(inquiry.getByText('Choose “Hold date” as the decision, or clear the venue.')).toBeVisible();
  await inquiry.getByLabel('Decision').selectOption('Hold date');
  await press(inquiry, 'Save booking decision');
  await expect(inquiry.locator('summary')).toContainText('held');
  await inquiry.getByLabel('Decision').selectOption('create');
  await press(inquiry, 'Save booking decision');
  await expect(inquiry.getByRole('link', { name: 'Open show request' })).toBeVisible();

  await follow(page, 'Waiting on');
  await follow(page.locator('li', { hasText: 'Night Ferry' }), 'Review follow-up');
  const hold = await opened(page, 'Corner Cellar');
  await enter(hold, { 'Log contact': 'Rang twice.' });
  await press(hold, 'Save follow-up');
  await expect(hold.locator('dd', { hasText: 'Rang twice.' })).toBeVisible();
  // An emptied field keeps a second save from logging the same contact twice.
  await expect(hold.getByLabel('Log contact')).toHaveValue('');
});

test('a pilot’s fix is verified, and a workflow switches after its review and a restore', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/staff-show/rust-carnival/pilot');
  await pick(page, 'Band rep', 'sol');
  await press(page, 'Save pilot assignments');
  // Zero is a real value here: it must be logged as 0 min and not be taken for a missing entry.
  await enter(page, { 'Minutes spent': '0' });
  await press(page, 'Log walkthrough');
  await expect(page.locator('section.panel', { hasText: 'Band rep' }).first()).toContainText('Time spent 0 min');
  const report = await opened(page, 'retyped information');
  // The fix is verified only after the report is saved as resolved, and the verification records
  // what worked the second time.
  await report.getByLabel('Status').selectOption('resolved');
  await press(report, 'Save follow-up');
  await enter(report, { 'What worked on the second': 'It was on paper.' });
  await press(report, 'Verify fix');
  await expect(report).toContainText('Verified on a second walkthrough It was on paper.');

  await page.goto(`${town.url}/preview/`);
  await press(page, /restore/i);
  // Cuts the receipt out of the surrounding text. The match ends at the first closing brace, so it
  // holds only while the receipt contains no nested object.
  const receipt = /\{"restoredAt.*?\}/.exec(await page.getByText('"restoredAt"').first().innerText())?.[0] ?? '';
  await page.goto(`${town.url}/community/#/work/staff/rollout`);
  const booking = await opened(page, 'Booking');
  await press(booking, 'Save trial review');
  await enter(booking, { 'Cutover handoff note': 'From Monday.' });
  await press(booking, 'Make K.X primary');
  // A saved review is not enough: the switch also waits for a verified restore. The handoff note
  // typed before this refusal appears in the final state without being entered again.
  await expect(booking).toContainText('Verify a staging restore before K.X becomes primary.');
  await enter(page, { 'Signed receipt': receipt });
  await press(page, 'Verify restore receipt');
  await expect(page.getByText('Production workspaces restored')).toBeVisible();
  await press(booking, 'Make K.X primary');
  await expect(booking).toContainText('primary From Monday.');
});
