/*
 * Takes people from the outside in: joining, confirming an email, waiting for a decision,
 * replacing a password, and accepting an invitation or an access grant. `town` stands in for what
 * happens outside the browser: `link` gives the address sent to a mailbox, `decide` settles an
 * application, and `trouble` makes a request fail. `signUp` fills the shared dialog, which the
 * test must have opened first. Where a page has to notice something by itself, its clock is
 * installed before it loads and then moved forward, so that no test waits for real.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../town.ts';

/**
 * The sign-ups use it, and so does the test of the forgotten password, as the new one to log in
 * with.
 */
const password = 'a long enough one';

/** Fills and sends the dialog that creates an account. */
const signUp = async (page: Page, name: string, username: string, email: string) => {
  // The dialog has to be on its way already, and only one may be open, since it is looked up
  // without a name. The function does not wait for an outcome, so a refusal can be tested as well.
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Display name').fill(name);
  await dialog.getByLabel('Username').fill(username);
  await dialog.getByLabel('Email').fill(email);
  await dialog.getByRole('textbox', { name: 'Password' }).fill(password);
  await dialog.getByRole('button', { name: 'create account' }).click();
};

test('somebody joins, confirms their email, waits and is let in to the page they wanted', async ({ page, town }) => {
  // The clock must be in place before the page loads, so that the timers the page sets are the
  // ones `fastForward` moves.
  await page.clock.install();
  await page.goto('/community/#/book');
  await expect(page.getByRole('heading', { name: 'Join K.X Community' })).toBeVisible();
  await page.getByRole('button', { name: 'Create account' }).click();
  const dialog = page.getByRole('dialog');
  await signUp(page, 'Nell Marrow', 'juno.park', 'nell@example.org');
  await expect(dialog).toContainText('This username is taken.');
  // Only the username is replaced after the refusal. Name, email and password have to be still in
  // the dialog, or the second attempt could not succeed.
  await dialog.getByLabel('Username').fill('nell.m');
  await dialog.getByRole('button', { name: 'create account' }).click();
  await expect(page.getByRole('heading', { name: 'Check your inbox' })).toBeVisible();

  // The introduction is half written when the link is opened in another window.
  await page.getByText('Prepare while u wait').click();
  const introduction = page.getByLabel('Introduction for K.X review');
  await introduction.fill('I run the merch table for two bands.');
  // Despite its name this is a second window of the same context, with the same cookies. The next
  // test uses a separate context for the other device.
  const phone = await page.context().newPage();
  const link = await town.link('nell@example.org');
  // The first confirmation fails on the server. The link must not be used up by that, because the
  // button then tries the same one again and has to succeed.
  await town.trouble('503', 'POST /verify');
  await phone.goto(link);
  await expect(phone.getByRole('heading', { name: 'Could not confirm this link' })).toBeVisible();
  await phone.getByRole('button', { name: 'Try confirmation again' }).click();
  await expect(phone.getByRole('heading', { name: 'Waiting for K.X review' })).toBeVisible();
  // After the success the same link is opened once more, and now it has to be refused.
  await phone.goto(link);
  await expect(phone.getByRole('heading', { name: 'Link expired or already used' })).toBeVisible();
  await phone.close();

  // Nobody has touched the first window since the link was opened. Moving its clock 20 seconds on
  // lets it find out by itself that the email is confirmed.
  await page.clock.fastForward(20_000);
  await expect(page.getByRole('heading', { name: 'Waiting for K.X review' })).toBeVisible();
  // The window has changed from "Check your inbox" to "Waiting for K.X review" around the open
  // form. Redrawing it from what the server knows would lose the text, which was never saved.
  await expect(introduction).toHaveValue('I run the merch table for two bands.');
  await page.getByRole('button', { name: 'Save preparation' }).click();
  await expect(page.getByText('Preparation saved.')).toBeVisible();

  await town.decide('nell.m', 'approve');
  await page.clock.fastForward(20_000);
  await expect(page.locator('#toast')).toHaveText('Your account has been accepted. Welcome in.');
  // `#/book` is the page first asked for, before there was an account. It has to be remembered
  // through sign-up, confirmation and the wait.
  await expect(page).toHaveURL(/#\/book$/);
});

test('whoever joins from a show’s page reads what comes next, and is let in to that show', async ({
  page,
  town,
  browser,
}) => {
  await page.clock.install();
  await page.goto('/community/#/event/rust-carnival');
  await page.getByRole('link', { name: 'Join K.X' }).click();
  await signUp(page, 'Otto Marrow', 'otto.m', 'otto@example.org');
  await expect(page.getByRole('heading', { name: 'Check your inbox' })).toBeVisible();
  // The mail is read on another device.
  const phone = await browser.newPage();
  // The wait begins before the page is opened, because an answer that came earlier would be
  // missed. It is awaited before the window closes and before the decision, so that the email is
  // confirmed by then.
  const confirmed = phone.waitForResponse('**/verify');
  await phone.goto(await town.link('otto@example.org'));
  await confirmed;
  await phone.close();
  await town.decide('otto.m', 'approve');
  // One step of the clock has to be enough for both changes. The window still shows the inbox
  // notice, while the account behind it is already confirmed and approved.
  await page.clock.fastForward(20_000);
  await expect(page).toHaveURL(/#\/event\/rust-carnival$/);
});

test('whoever was let in while away finds their page, and their first choices on it', async ({ page, town }) => {
  await page.goto('/community/#/join');
  await signUp(page, 'Nell Marrow', 'nell.m', 'nell@example.org');
  await expect(page.getByRole('heading', { name: 'Check your inbox' })).toBeVisible();
  await page.goto(await town.link('nell@example.org'));
  await expect(page.getByRole('heading', { name: 'Waiting for K.X review' })).toBeVisible();
  // No page of the community is open while the decision is made, so none can notice it. The member
  // has to learn of it on the next visit.
  await page.goto('about:blank');
  await town.decide('nell.m', 'approve');

  await page.goto('/community/#/me');
  const main = page.getByRole('main');
  await expect(main.getByRole('link', { name: 'Follow a local band' })).toBeVisible();
  await main.getByRole('button', { name: 'Skip' }).click();
  // Skipping leads to the shows. On the second visit to `#/me` the choices must not be offered
  // again.
  await expect(page).toHaveURL(/#\/shows$/);
  await page.goto('/community/#/me');
  // The heading is awaited first, since a text also counts as hidden when the page has not been
  // drawn yet.
  await expect(main.getByRole('heading', { name: 'Your Profile' })).toBeVisible();
  await expect(main.getByText('Scene & interests')).toBeHidden();
});

test('a forgotten password is replaced through the mail', async ({ page, town }) => {
  await page.goto('/community/#/login');
  await page.getByRole('button', { name: 'forgot password?' }).click();
  await page.getByLabel('Email', { exact: true }).fill('juno.park@example.org');
  await page.getByRole('button', { name: 'Send reset link' }).click();
  await expect(page.getByRole('status').filter({ hasText: 'a reset link is on its way' })).toBeVisible();
  await page.goto(await town.link('juno.park@example.org'));
  await expect(page.getByRole('heading', { name: 'Choose a new password' })).toBeVisible();
  // `page.url()` is read once, without waiting, so the heading has to be there before it. The
  // reset token must have left the address by then, or it would stay in the history and in every
  // copy of the link.
  expect(page.url()).not.toContain('reset=');
  await page.getByRole('textbox', { name: 'New password', exact: true }).fill(password);
  const again = page.getByRole('textbox', { name: 'Confirm new password' });
  await again.fill('another long one');
  await page.getByRole('button', { name: 'Save new password' }).click();
  // The two passwords differ, and the focus goes to the one to be corrected. The first field is
  // not filled again, so it must have kept its text.
  await expect(again).toBeFocused();
  await again.fill(password);
  await page.getByRole('button', { name: 'Save new password' }).click();
  await expect(page.locator('#toast')).toContainText('Your password is changed.');
  await expect(page.getByRole('heading', { name: 'Reset your password' })).toBeVisible();

  // Opened without a link from the mail, the page has no token to work with. It says so and asks
  // for a new request.
  await page.goto('/community/#/reset-password');
  await expect(page.getByText('This reset link is unavailable. Request a new one to continue.')).toBeVisible();
  await page.goto('/community/#/login');
  // The reset was asked for by email, the login is by username; both must lead to the same
  // account.
  await page.getByLabel('Username or email').fill('juno.park');
  await page.getByRole('textbox', { name: 'Password' }).fill(password);
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(/#\/shows$/);
  await expect(page.getByText('@juno.park')).toBeVisible();
});

test('a coordinator invites somebody who signs up for it', async ({ page, town, browser }) => {
  await town.enter(page, 'faye.o', '#/work/staff/staffing?show=exit-sign');
  await page.getByRole('button', { name: 'Invite to sign up' }).click();
  await page.getByLabel('Recipient email').fill('crew@example.org');
  await page.getByRole('button', { name: 'Send signup invite' }).click();
  const row = page.locator('summary').filter({ hasText: 'crew@example.org' });
  await expect(row).toContainText('Sent to mail provider');
  await page.getByRole('button', { name: 'Close signup invite' }).click();
  await page.getByRole('link', { name: 'Signup invites' }).click();

  // A separate context, so that the coordinator stays signed in. The invitee begins as `theo.l`,
  // the wrong person for this link.
  const invitee = await (await browser.newContext()).newPage();
  await town.enter(invitee, 'theo.l');
  await invitee.goto(await town.link('crew@example.org'));
  await expect(invitee.getByText('This signup link belongs to a different email.')).toBeVisible();
  await expect(invitee).toHaveURL(/#\/signup-invite$/);
  await invitee.getByRole('button', { name: 'Sign out and switch accounts' }).click();
  // The link is not opened again after signing out. The invitation has to outlast the change of
  // account, or this sign-up would not be counted for it.
  await invitee.getByRole('button', { name: 'Create an account' }).click();
  await signUp(invitee, 'Crew Hand', 'crewhand', 'crew@example.org');
  await expect(invitee.getByText('Use the separate confirmation email for your K.X account.')).toBeVisible();
  // The coordinator's list is reloaded before each look at it. The row is found by the email
  // address, so the same locator serves for every state the invitation goes through.
  await page.reload();
  await expect(row).toContainText('Signup pending email verification');

  // The second link for this address has to be the one that confirms the email. The first, opened
  // above, was the invitation.
  await invitee.goto(await town.link('crew@example.org'));
  await expect(invitee.locator('#toast')).toContainText('Email confirmed.');
  await page.reload();
  await expect(row).toContainText('Email verified');
  await row.click();
  await page.getByRole('link', { name: 'Resume staffing' }).click();
  // The show in the address at the start of the test is selected again when staffing is resumed.
  await expect(page.getByRole('combobox', { name: 'Show', exact: true })).toHaveValue(/Exit Sign/);
});

test('access is offered, accepted and taken back with a reason', async ({ page, town, browser }) => {
  await town.enter(page, 'sol', '#/access');
  await page.getByText('Grant access or send an invitation').click();
  // Takes the first option offered for the words typed, so they must be narrow enough to bring the
  // right one to the top.
  const pick = async (name: string, words: string) => {
    await page.getByRole('combobox', { name }).fill(words);
    await page.getByRole('option').first().click();
  };
  await pick('Person', 'theo');
  await pick('Permission', 'content');
  await pick('Applies to', 'all');
  const reason = page.getByLabel('Why this access is needed');
  await reason.fill('Writes the newsletter.');
  await page.getByLabel('I reviewed the person, permission and scope.').check();
  await town.trouble('403', 'POST /access');
  await page.getByRole('button', { name: 'Apply reviewed access' }).click();
  await expect(page.locator('[data-access-form="grant"]')).toContainText('You do not have access to this.');
  // A refusal must not empty the form: the second click sends the same grant without anything
  // being filled in again.
  await expect(reason).toHaveValue('Writes the newsletter.');
  await page.getByRole('button', { name: 'Apply reviewed access' }).click();
  // Granting is only half of it. The access stays pending until Theo accepts it in his own
  // session, where it becomes active.
  await expect(page.getByRole('listitem').filter({ hasText: 'Theo Lindqvist · All shows' })).toContainText('pending');

  const theo = await (await browser.newContext()).newPage();
  await town.enter(theo, 'theo.l', '#/access');
  await theo.getByRole('button', { name: 'Accept access' }).click();
  await expect(theo.locator('summary').filter({ hasText: 'Theo Lindqvist' })).toContainText('active');

  await page.reload();
  // The record is found by the name in its summary, and the later steps stay inside it, so that no
  // other record's "Reason" is filled. It is not removed with the access: the same summary must
  // end up reading "revoked".
  const record = page.locator('details').filter({ has: page.locator('summary', { hasText: 'Theo Lindqvist' }) });
  await record.locator('summary').click();
  await record.getByLabel('Reason').fill('Season over.');
  await record.getByLabel('Remove this access now; completed work stays.').check();
  await record.getByRole('button', { name: 'Remove access' }).click();
  await expect(record.locator('summary')).toContainText('revoked');
});
