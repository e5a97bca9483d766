/*
 * Drives the member pages of the admin desk: permissions, attendance, recognitions, customization,
 * associations, account removal and the audit. Changes are typed into a form, shown in a preview
 * and confirmed, and the helpers address a form by its kind and wait for the save to finish.
 * Several scenarios open a second browser context, so that another administrator can approve a
 * proposal or save a newer record while the first page still holds unsaved edits. The recurring
 * question is which edits survive a conflict, a change of tab or a save in another form.
 */
import type { Browser, Page } from '@playwright/test';
import { press } from '../hands.ts';
import { expect, type Town, test } from '../town.ts';

/**
 * Typed both as the current password of the administrators and as that of the test account made
 * below. At 15 characters it meets the 12 that the form asks for.
 */
const password = 'made in morvane';
const reason = 'Reason / verification — required';
/**
 * Only the first dot is replaced, which is enough for the names used here: "juno.park" becomes
 * "person-juno-park". The tab may carry a query, as in "participation?order=oldest".
 */
const member = (username: string, tab: string) => `#/admin/members/person-${username.replace('.', '-')}/${tab}`;
/**
 * Forms on one page can share labels such as the reason, so fields are looked up inside the form
 * of the right kind.
 */
const form = (page: Page, kind: string) => page.locator(`[data-mm-form="${kind}"]`);
const toast = (page: Page) => page.locator('#toast');

/**
 * The message reads the same after each save, so an earlier one could still be showing. Waiting
 * first for the preview to go ties the check to this save.
 */
const confirm = async (page: Page) => {
  await press(page, 'Confirm named changes');
  await expect(page.locator('[data-mm-preview]')).toHaveCount(0);
  await expect(toast(page)).toHaveText('Named changes saved.');
};

/**
 * The separate context keeps this sign-in apart from the main page, so both administrators can
 * work at the same time.
 */
const colleague = async (browser: Browser, town: Town, username: string, hash: string) => {
  const page = await (await browser.newContext()).newPage();
  await town.enter(page, username, hash);
  return page;
};

test('full admin is proposed by one administrator and approved by another', async ({ page, browser, town }) => {
  await town.enter(page, 'sol', '#/admin/access');
  await press(page, 'Find a member');
  await page.getByLabel('Search members').fill('faye');
  await page.getByRole('dialog').getByRole('link', { name: 'Faye Okonkwo' }).click();
  await press(page, 'Edit permissions');
  await page.getByRole('checkbox', { name: 'Full admin' }).check();
  // The reason is still empty. The review must be refused, with focus moved to the field and the
  // message scrolled into view.
  await press(page, 'Review changes');
  await expect(form(page, 'permission').getByLabel(reason)).toBeFocused();
  await expect(page.getByText('Give the reason for this change.')).toBeInViewport();
  await form(page, 'permission').getByLabel(reason).fill('She covers the summer.');
  await press(page, 'Review changes');
  // Going back from the preview must keep the ticked box, so the same change can be reviewed
  // again.
  await press(page, 'Keep editing');
  await expect(page.getByRole('checkbox', { name: 'Full admin' })).toBeChecked();
  await press(page, 'Review changes');

  const proof = page.getByLabel('Your current password / required');
  // A wrong password costs only the password: the field is emptied and the proposal stays, so it
  // can be sent again at once.
  await proof.fill('not the password');
  await press(page, 'Submit for independent admin');
  await expect(page.getByText('Your current password is incorrect. Your proposed edits stay here.')).toBeVisible();
  await expect(proof).toHaveValue('');
  await proof.fill(password);
  await press(page, 'Submit for independent admin');
  await expect(toast(page)).toHaveText('Full-admin change is waiting for an independent admin.');
  await expect(page.getByText('pending · proposed by Sol Adeyemi')).toBeVisible();
  // The proposer gets no button to approve her own proposal. It needs a different administrator,
  // who signs in next.
  await expect(page.getByRole('button', { name: 'Review approval' })).toHaveCount(0);

  const noor = await colleague(browser, town, 'noor.h', '#/admin/members');
  await noor.getByRole('listitem').filter({ hasText: 'Faye Okonkwo' }).getByText('Open exact review').click();
  await press(noor, 'Review approval');
  await expect(noor.getByRole('heading', { name: 'Explain this admin decide change' })).toBeVisible();
  await form(noor, 'direct').getByLabel(reason).fill('Agreed on the call.');
  await press(noor, 'Preview exact change');
  await noor.getByLabel('Your current password / required').fill(password);
  await confirm(noor);
  // A list must match in number and order, so these are the only two chips. Before the approval,
  // full admin was only proposed.
  await expect(noor.locator('[data-mm-permissions] .chip')).toHaveText(['Staffing manager', 'Full admin']);
  await expect(form(noor, 'direct')).toHaveCount(0);
});

test('a newer record is merged under what was changed, and a lost right clears the open page', async ({
  page,
  browser,
  town,
}) => {
  // The helper is not used for this page, because the clock has to be replaced before the page
  // loads. Timers that the page starts would otherwise run on real time and could not be moved
  // forward later.
  const gus = await (await browser.newContext()).newPage();
  await gus.clock.install();
  await town.enter(gus, 'gus.m', member('juno.park', 'overview'));
  await expect(gus.getByText('Restrict community access')).toBeVisible();

  await town.enter(page, 'sol', member('gus.m', 'access'));
  // These picks in the grant form are never submitted. They stay as a draft beside the permission
  // form, and the end of the test checks that saving the other form left them alone.
  await form(page, 'grant').getByRole('button', { name: 'Remove All shows' }).click();
  await form(page, 'grant').getByRole('searchbox').fill('low tide');
  await form(page, 'grant').getByRole('button', { name: 'Low Tide Signal' }).click();
  await press(page, 'Edit permissions');
  const editor = form(page, 'permission');
  await editor.getByRole('searchbox').fill('rust carn');
  // The pattern wants the title, one word and then a digit, as in "Rust Carnival Fri 12". A longer
  // title that merely begins the same way does not fit.
  await editor.getByRole('button', { name: /^Rust Carnival \w+ \d/ }).click();
  await editor.getByRole('group', { name: 'Rust Carnival' }).getByLabel('Door').check();
  await editor.getByRole('checkbox', { name: 'Moderation' }).uncheck();
  await editor.getByLabel(reason).fill('Moves to the door.');
  // He still has shifts coming up.
  const handoff = 'I reviewed affected work';
  await editor.getByLabel(handoff).check();

  // This save lands after the first administrator opened the same record, which makes his copy out
  // of date. It changes a different right, so the two edits can be merged.
  const noor = await colleague(browser, town, 'noor.h', member('gus.m', 'access'));
  await press(noor, 'Edit permissions');
  await noor.getByRole('checkbox', { name: 'Attendance review' }).uncheck();
  await form(noor, 'permission').getByLabel(reason).fill('Handed over.');
  await form(noor, 'permission').getByLabel(handoff).check();
  await press(noor, 'Review changes');
  await confirm(noor);

  await press(page, 'Review changes');
  await expect(editor.getByText('changed since you opened them. Your proposed edits are retained.')).toBeVisible();
  // The merge must bring in the colleague's change and keep the edits made here.
  await press(page, 'Read latest and keep my changes');
  await expect(editor.getByText('Latest source loaded.')).toBeVisible();
  await expect(editor.getByRole('checkbox', { name: 'Attendance review' })).not.toBeChecked();
  // The affected work is confirmed again for the latest record. If the box is still ticked,
  // check() changes nothing.
  await editor.getByLabel(handoff).check();
  await press(page, 'Review changes');
  // Attendance review is absent, because that change is already part of the latest record and no
  // longer a proposal of this form.
  await expect(page.locator('[data-mm-preview] dt')).toHaveText(['Moderation', 'Door']);
  await confirm(page);
  await expect(page.locator('[data-mm-permissions] .chip')).toHaveText(['Door · Rust Carnival']);
  await expect(form(page, 'grant').locator('[data-chip] > span')).toHaveText(['Low Tide Signal']);

  // The clock jumps 7.5 seconds and due timers fire without a real wait. His open page must then
  // notice that the moderation right is gone.
  await gus.clock.fastForward(7500);
  await expect(gus.getByText('Member tools are no longer in your scope. Private details cleared.')).toBeVisible();
  // A count of zero means that the name is no longer in the page at all, not merely hidden.
  await expect(gus.getByText('Juno Park')).toHaveCount(0);
});

test('attendance corrections outlast pages, tabs and another saved change', async ({ page, town }) => {
  await town.enter(page, 'sol', member('juno.park', 'participation?order=oldest'));
  // The locator is resolved at each use. After "More shows" it means the first row of the next
  // page, so the two clicks change two different shows.
  const first = page.locator('[data-mm-attendance]').first();
  await first.click();
  await page.getByLabel('Verification / correction reason').fill('Scanned for a friend.');
  await page.getByRole('link', { name: 'More shows' }).click();
  await expect(page.getByRole('link', { name: 'Previous shows' })).toBeVisible();
  await first.click();

  // Leaving the tab with unsaved corrections raises a browser question. Playwright dismisses such
  // dialogs when nobody listens, which would cancel the move, so the handler is set before the
  // click. It answers one dialog only and is set again for the way back.
  page.once('dialog', (question) => question.accept());
  await page.getByRole('link', { name: 'Recognitions' }).click();
  const badges = form(page, 'recognitions');
  // An unfinished entry in a neighbouring form, there to show that saving the recognitions neither
  // sends nor clears it.
  await form(page, 'contribution').getByLabel('source reference').fill('Half a thou');
  await badges.getByRole('checkbox', { name: 'manager' }).check();
  await badges.getByRole('searchbox').fill('velvet');
  await badges.getByRole('button', { name: 'Velvet Hinge' }).click();
  await badges.getByLabel('Work access').selectOption('keep');
  await badges.getByLabel(reason).fill('The band asked for it.');
  await press(page, 'Review changed recognitions');
  await confirm(page);
  await expect(badges.locator('[data-chip] > span')).toHaveText(['Velvet Hinge']);
  // The saved form drops its reason, so that it is not reused by accident for the next change.
  await expect(badges.getByLabel(reason)).toHaveValue('');
  await expect(form(page, 'contribution').getByLabel('source reference')).toHaveValue('Half a thou');

  page.once('dialog', (question) => question.accept());
  await page.getByRole('link', { name: 'Participation' }).click();
  // Both corrections, made on different pages of the list, have survived the change of tab and the
  // save in between.
  await expect(page.getByText('2 changed shows · only changed records will be saved')).toBeVisible();
  await press(page, 'Review changed attendance');
  await confirm(page);
  await expect(page.getByText('0 changed shows')).toBeVisible();
  await expect(page.getByLabel('Verification / correction reason')).toHaveValue('');
});

test('a test account is made, given a badge and a pack, and removed', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/admin/members?state=test');
  await page.getByText('Create a test account').click();
  await page.getByLabel('Username / required').fill('probe01');
  await page.getByLabel('Test password / 12+ characters').fill(password);
  await press(page, 'Create test account');
  // The first attempt left the confirmation empty, so focus has to go there.
  await expect(page.getByLabel('Confirm test password')).toBeFocused();
  await page.getByLabel('Confirm test password').fill('something else');
  await press(page, 'Create test account');
  await expect(page.getByText('The passwords must match. Other entries are retained.')).toBeVisible();
  await expect(page.getByLabel('Test password / 12+ characters')).toHaveValue('');
  // The mismatch emptied the password field, so both are filled again with the same text. The list
  // of fields is taken at once without waiting, which is why the empty field is checked first.
  for (const field of await page.locator('[type=password]').all()) await field.fill(password);
  await press(page, 'Create test account');
  await expect(toast(page)).toHaveText('Test account credentials saved.');

  await page.getByRole('checkbox', { name: 'Select probe01' }).check();
  await page.getByText('Bulk recognitions / selected 1').click();
  // The new account was ticked by hand, and this adds the other visible one. The preview below
  // must name both, each once.
  await press(page, 'Select visible 2');
  await page.getByLabel('Workflow rights').selectOption('keep');
  await page.getByLabel(reason).fill('Trying the crew tools.');
  await press(page, 'Review named changes');
  await expect(page.locator('[data-mm-preview] h3')).toHaveText(['probe01 / @probe01', 'Test Fan 01 / @testfan01']);
  await confirm(page);
  await expect(page.getByText('Bulk recognitions / selected 0')).toBeVisible();

  await page.getByRole('link', { name: '@probe01' }).click();
  await page.getByRole('link', { name: 'Customization' }).click();
  await press(page, 'Edit customization access');
  await page.getByLabel('Find options or packs').fill('pedal');
  await page.locator('[value="pack:pedal"]').check();
  // The pack counts as one grant, however many options it contains. The option inside it stays
  // unticked, because it comes with the pack and is not granted directly.
  await expect(page.getByText('1 selected · +1 / −0')).toBeVisible();
  await expect(page.getByRole('checkbox', { name: 'Pedal label Included in a selected pack' })).not.toBeChecked();
  await page.getByLabel('Reason').fill('Trying the look.');
  const changedMeanwhile = { status: 409, json: { error: 'This changed since you opened it.' } };
  // The first save is answered here with a conflict and does not reach the server. The route
  // expires after one call, so the second press is a real save, and it works only if the form kept
  // its entries.
  await page.route('**/customization', (call) => call.fulfill(changedMeanwhile), { times: 1 });
  await press(page, 'Save access');
  await expect(page.getByRole('alert').filter({ hasText: changedMeanwhile.json.error })).toBeVisible();
  await press(page, 'Save access');
  await expect(page.getByText('1 direct grant')).toBeVisible();

  await page.getByLabel('Member sections').getByRole('link', { name: 'Overview' }).click();
  await page.getByText('Permanent account removal').click();
  await form(page, 'delete').getByLabel(reason).fill('The test is over.');
  await press(page, 'Review permanent removal');
  // Removal asks for the exact username and the administrator's own password on top of the reason
  // and the review.
  await page.getByLabel('Type the current username exactly').fill('probe01');
  await page.getByLabel('Your current password / required').fill(password);
  await press(page, 'Permanently remove this account');
  await expect(page.getByRole('heading', { name: 'Member directory' })).toBeVisible();
});

test('an explanation and a picked venue outlast a newer record, and Escape discards the ticks', async ({
  page,
  browser,
  town,
}) => {
  // Two drafts are left open on this page, a picked venue and the explanation of a removal.
  // Neither may be lost when the record changes underneath.
  await town.enter(page, 'sol', member('odile.f', 'associations'));
  await page.getByLabel('Link type').selectOption('venue');
  await page.getByRole('searchbox').fill('corner');
  await press(page, 'Corner Cellar');
  await press(page, 'Review removal');
  await form(page, 'direct').getByLabel(reason).fill('She left the bill to Rafa.');

  // The restriction concerns other fields of the same member, yet it is enough to make the open
  // removal out of date.
  const noor = await colleague(browser, town, 'noor.h', member('odile.f', 'overview'));
  await noor.getByText('Restrict community access').click();
  for (const label of ['Policy basis', 'Notice for this member', reason])
    await form(noor, 'restrict').getByLabel(label).fill('Be kind.');
  await press(noor, 'Preview restriction effects');
  await confirm(noor);
  // The text only has to be in the page, as it may sit in a closed section where a visibility
  // check would fail.
  await expect(noor.getByText('Recorded prior state: active · Be kind.')).toBeAttached();

  await press(page, 'Preview exact change');
  await press(page, 'Read latest / keep my changed fields');
  await expect(page.getByRole('heading', { name: 'Review the latest source change' })).toBeVisible();
  // Reading the latest record does not save anything. The change needs a new preview, and the
  // explanation is not typed again.
  await press(page, 'Preview exact change');
  await confirm(page);
  await expect(page.getByText('No current page or show associations.')).toBeVisible();
  // The picked venue was never saved, so it must still stand in its form after the removal.
  await expect(page.locator('[data-chip] > span')).toHaveText(['Corner Cellar']);

  // That unsaved venue makes the page ask before it is left.
  page.once('dialog', (question) => question.accept());
  await page.getByLabel('Member sections').getByRole('link', { name: 'Access' }).click();
  await press(page, 'Edit permissions');
  await page.getByRole('checkbox', { name: 'Moderation' }).check();
  // Escape closes the editor without a question. Opening it again must show the saved rights and
  // not the discarded tick.
  await page.keyboard.press('Escape');
  await press(page, 'Edit permissions');
  await expect(page.getByRole('checkbox', { name: 'Moderation' })).not.toBeChecked();
});

test('the audit leads to the member that it means, and an unknown one back to all others', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/admin/audit');
  const entry = page.getByRole('listitem').filter({ hasText: 'Noor Haddad proposed full admin for Odile Ferrand.' });
  await entry.getByRole('link', { name: 'Open affected record' }).click();
  await page
    .getByText(/^Permission · /)
    .first()
    .click();
  await expect(page.locator('.fold[open]')).toContainText('By ');

  // No member has this id. The page must say so and still offer a way back to the list.
  await page.goto('/community/#/admin/members/nobody');
  await expect(page.getByText('This member is not available.')).toBeVisible();
  await page.locator('.kx-back').click();
  await expect(page.getByRole('list', { name: 'Members' })).toBeVisible();
});
