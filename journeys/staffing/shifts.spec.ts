/*
 * Plays out staffing between two parties in a real browser: a shift is offered, accepted and
 * confirmed, handed to another person, offered in a batch, or given other pay. The `town` fixture
 * restarts the sample data before each test, so no test relies on another. Where two people act at
 * once, the second gets a page from `second`, and the test switches between the pages in a fixed
 * order. Several steps depend on that order: one side must have a form open when the other changes
 * the terms, so that the first send is refused as out of date and must be repeated.
 */
import { press, second } from '../hands.ts';
import { expect, test } from '../town.ts';

/**
 * Noon on the UTC date that many days ahead: 5 days add 432,000,000 ms, the first ten characters
 * keep only the date, and `T12:00` carries no zone, so the form reads it in its own.
 */
const inDays = (days: number) => `${new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10)}T12:00`;

test('a lead offers a shift, changes it under the worker’s hands, and confirms it', { tag: '@firefox' }, async ({
  page,
  town,
  browser,
}) => {
  await town.enter(page, 'ines.k', '#/work/shifts');
  await page.getByRole('link', { name: 'Offer a shift' }).click();
  // Wait for the form: the list before it also has a field "Show".
  await expect(page.getByRole('button', { name: 'Send shift offer' })).toBeVisible();
  // Names match by substring unless `exact` is set, so a longer label containing "show" could
  // match too.
  const show = page.getByRole('combobox', { name: 'Show', exact: true });
  await show.selectOption('exit-sign');
  // The location is filled in from the chosen show. Waiting for it keeps the next steps from
  // running before the form has taken up the choice.
  await expect(page.getByLabel('Reporting location')).toHaveValue(/Anvil/);
  await page.getByRole('combobox', { name: 'Role' }).selectOption('door');
  await page.getByLabel('Find crew').fill('gus');
  await page.getByRole('combobox', { name: 'Worker' }).selectOption({ index: 1 });
  await page.getByLabel('Call time').fill('19:00');
  await page.getByLabel('Expected end').fill('23:00');
  await page.getByLabel('Response deadline in this time zone').fill(inDays(5));
  await page.getByLabel('Duties & reporting instructions').fill('Stamp left wrists.');

  // Once a page has a dialog listener, Playwright no longer closes dialogs itself, so the handler
  // must dismiss each one or the page would hang. It stays in place until the test ends.
  const asked: string[] = [];
  page.on('dialog', (dialog) => {
    asked.push(dialog.message());
    void dialog.dismiss();
  });
  await show.selectOption('rust-carnival');
  // Dismissing the question must also put the old show back in the field.
  await expect(show).toHaveValue('exit-sign');
  await page.getByRole('link', { name: 'My shifts' }).click();
  // Two attempts to leave, by another show and by a link, ask once each. Both are dismissed, so
  // the filled form is still there to send.
  expect(asked).toEqual(Array(2).fill('Leave these unsaved offer changes?'));

  await press(page, 'Send shift offer');
  // Pay has no silent default: the first send is refused, and the entries stay for the second.
  await expect(page.getByText('Choose the compensation explicitly.')).toBeVisible();
  const pay = page.getByRole('combobox', { name: 'Compensation' });
  await pay.selectOption('unpaid');
  await press(page, 'Send shift offer');
  await expect(page.getByRole('heading', { name: 'Door shift' })).toBeVisible();

  const worker = await second(browser, town, 'gus.m', '#/work/home');
  await expect(worker.locator('.my-work-priority')).toContainText(/Needs your reply.*Exit Sign/s);
  await worker.locator('.my-work-priority').getByRole('link').click();
  await press(worker, 'Accept shift');
  await expect(worker.getByText('Confirm u reviewed the terms before accepting.')).toBeVisible();
  // Locators look up their element again at each use, so `terms` and `note` still work after the
  // form is redrawn and after the reload further down.
  const terms = worker.getByLabel('I reviewed the exact terms and commitment');
  const note = worker.getByLabel('Private note for authorized staffing staff (optional)');
  await terms.check();
  // Written before the lead changes the terms, to show later that a refusal does not lose it.
  await note.fill('I bring my own stamp.');

  // The worker's form still shows version 1 here. As nobody has accepted yet, the change becomes
  // version 2 at once, without a proposal.
  await page.getByRole('link', { name: 'Propose / edit offer terms' }).click();
  await page.getByLabel('Expected end').fill('23:30');
  await press(page, 'Send proposed terms');
  await expect(page.getByRole('heading', { name: 'Terms · version 2' })).toBeVisible();

  // Accepting now would agree to an end of 23:00 that has become 23:30, so it is refused.
  await press(worker, 'Accept shift');
  await expect(worker.locator('form').getByText('This shift changed since u opened it.')).toBeVisible();
  await expect(note).toHaveValue('I bring my own stamp.');
  // The tick stood for the old terms and must be given again, while the note does not depend on
  // them and is kept.
  await expect(terms).not.toBeChecked();
  await terms.check();
  await press(worker, 'Accept shift');
  await expect(worker.getByText('Accepted — waiting on Ines Kaplan confirmation')).toBeVisible();

  // Loads the worker's acceptance, which came after this page was last drawn, before confirming.
  await page.reload();
  await press(page, 'Confirm coverage');
  // The anchors matter: a status that merely contains the word, such as one still waiting for
  // confirmation, must not pass.
  await expect(page.getByRole('status').filter({ hasText: /^confirmed$/i })).toBeVisible();

  // The old terms are valid until the worker accepts the new ones.
  await page.getByRole('link', { name: 'Propose / edit offer terms' }).click();
  await page.getByLabel('Expected end').fill('22:30');
  await press(page, 'Send proposed terms');
  await expect(page.getByRole('heading', { name: 'Proposed version 3' })).toBeVisible();
  await worker.reload();
  await terms.check();
  await press(worker, 'Accept proposed version');
  await expect(worker.getByRole('heading', { name: 'Terms · version 3' })).toBeVisible();
});

test('a shift is handed on: asked, accepted, approved', async ({ page, town, browser }) => {
  await town.enter(page, 'dev.p', '#/work/shifts/rust-carnival-stage');
  await page.getByText('Request a replacement').click();
  await press(page, 'Find qualified replacements');
  // Options of a `datalist` are not visible elements, so this checks that the option is attached.
  // It also waits for the search to finish before the name is filled in.
  await expect(page.locator('datalist option[value="ida.g"]')).toBeAttached();
  await page.getByLabel('Replacement username').fill('ida.g');
  await press(page, 'Request replacement');
  const request = page.locator('.shift-swap').filter({ hasText: 'Dev Prasad → Ida Grant' });
  await expect(request).toContainText('requested');

  const other = await second(browser, town, 'ida.g', '#/work/shifts/swaps');
  await press(other, 'Accept replacement request');
  await expect(other.getByText('Confirm u reviewed the replacement terms.')).toBeVisible();
  await other.getByLabel('I reviewed and accept this replacement’s terms').check();
  await press(other, 'Accept replacement request');
  await expect(other.locator('[data-state=accepted]')).toBeVisible();

  // Reuses the same page for the lead. `enter` goes through a blank page and signs in anew, which
  // replaces the session of the person who accepted. Approval comes last, after that acceptance.
  await town.enter(other, 'ines.k', '#/work/shifts/swaps?');
  const decided = other.locator('.shift-swap').filter({ hasText: 'Dev Prasad → Ida Grant' });
  await decided.getByRole('button', { name: 'Approve responsibility transfer' }).click();
  await expect(decided).toContainText('approved');
});

test('a manager gives one person two roles in a batch, which a lost answer does not double', async ({ page, town }) => {
  await town.enter(page, 'faye.o', '#/work/staff/staffing');
  // Types to narrow the list, then takes the first option on view. Hidden options are filtered
  // out, as they could come first in the page.
  const pick = async (name: string, words: string) => {
    await page.getByRole('combobox', { name, exact: true }).fill(words);
    await page.getByRole('option').filter({ visible: true }).first().click();
  };
  await pick('Show', 'exit sign');
  await page.getByText('Add multiple roles for one person').click();
  await pick('Crew member for multiple roles', 'gus');
  // Also waits until the choice of person has reached the role list, before roles are ticked.
  await expect(page.getByRole('checkbox', { name: 'Sound Engineer' })).toBeDisabled();
  for (const name of ['Door', 'Stage']) await page.getByRole('checkbox', { name }).check();
  await press(page, 'Add selected roles to batch');
  const message = page.locator('[data-staffing-message]');
  await expect(message).toHaveText('2 role offers added. Review each call, pay and overlap before sending.');

  const rows = page.locator('[data-staffing-row]');
  await expect(rows.first().getByLabel('Call time')).toHaveValue('7:30 PM');
  // `all()` does not wait for rows to appear. The message checked above ensures that both have
  // been added.
  for (const row of await rows.all()) {
    await row.getByLabel('Expected out').fill('11');
    await row.getByLabel('Pay type').selectOption('hourly');
    await row.getByLabel('Hourly rate (USD)').fill('20');
    await row.getByLabel('Where to report / instructions').fill('Front table.');
  }
  // "11" is read as 11 PM: from 7:30 PM that is 3.5 hours, and 3.5 × $20 = $70.
  await expect(rows.first()).toContainText('$70.00 estimated');

  // The batch is still unsent. Dismissing the question keeps the rows, which the steps below need.
  page.once('dialog', (dialog) => dialog.dismiss());
  await page.getByRole('link', { name: '72-hour coverage' }).click();
  const end = rows.last().getByLabel('Expected out');
  // Makes the second offer end when it starts. The refusal must name that offer and move the focus
  // to its field.
  await end.fill(await rows.last().getByLabel('Call time').inputValue());
  await press(page, 'Send shift offers');
  await expect(message).toContainText('Offer 2: The expected end must differ');
  await expect(end).toBeFocused();
  await end.fill('11 pm');
  // The request reaches the server, and only its answer is thrown away, so the offers may be saved
  // while the page sees a failure. With `times: 1` the next send goes through normally.
  await page.route('**/staff/staffing', (route) => route.fetch().then(() => route.abort()), { times: 1 });
  await press(page, 'Send shift offers');
  await expect(message).toHaveAttribute('data-tone', 'stopped');
  // After a lost answer both rows stay, so that the same batch can be sent again.
  await expect(rows).toHaveCount(2);
  await press(page, 'Send shift offers');
  await expect(message).toHaveText('2 shift offers sent.');
  await expect(rows).toHaveCount(1);

  await page.getByText('Staff reliability').click();
  await page.getByLabel('Find staff').fill('@tomas');
  // An array must match the whole list, so exactly one visible person may remain.
  await expect(page.locator('[data-staff]:visible')).toHaveText([/Tomas Reyes/]);
  await page.goto('/community/#/work/shifts?view=coverage&show=exit-sign&q=gus');
  // Counts what was stored: had the repeated send created new offers, there would be more than 2.
  await expect(page.getByText('2 matching shifts')).toBeVisible();
});

test('crew ask for other pay, and its approval confirms the shift', async ({ page, town, browser }) => {
  await town.enter(page, 'mara.voss', '#/work/shifts/rust-carnival-photo');
  await page.getByRole('link', { name: 'Request a pay change' }).click();
  const agreed = page.getByLabel('If K.X approves this pay request');
  await page.getByLabel('Amount (USD)').fill('180');
  await agreed.check();

  // Must come after the pay form is open, so that the request is made against version 1 while the
  // offer is already at version 2.
  const lead = await second(browser, town, 'sol', '#/work/shifts/rust-carnival-photo/edit');
  await lead.getByLabel('Expected end').fill('00:30');
  await press(lead, 'Send proposed terms');
  await expect(lead.getByRole('heading', { name: 'Terms · version 2' })).toBeVisible();

  await press(page, 'Send pay change request');
  await expect(page.locator('form').getByText('This offer changed.')).toBeVisible();
  await expect(page.getByLabel('Amount (USD)')).toHaveValue('180');
  // `check()` does nothing to a ticked box, so this works whether or not the refusal cleared it.
  await agreed.check();
  await press(page, 'Send pay change request');
  await expect(page.locator('#toast')).toContainText('Pay change sent for review.');

  await lead.goto('/community/#/work/pay-changes');
  await lead.getByRole('link', { name: 'Photographer · Mara Voss · Rust Carnival' }).click();
  await lead.getByLabel('I confirm my decision on these exact terms.').check();
  await press(lead, 'Approve and confirm revised offer');
  await expect(lead.locator('#toast')).toContainText('Revised offer confirmed.');
  await lead.getByRole('link', { name: 'Open confirmed assignment' }).click();
  // The approval alone confirms the shift: the crew member does not accept again.
  await expect(lead.getByRole('status').filter({ hasText: /^confirmed$/i })).toBeVisible();
  // The amount may appear more than once on the page, and an expectation on several matches would
  // fail.
  await expect(lead.getByText('$180.00 flat').first()).toBeVisible();
});
