/*
 * Walks the community page through a promoter's and show lead's work: finding and pinning shows,
 * naming co-promoters, crediting an organizer, filling positions and granting edit access. Each
 * test enters as one member at a hash route through town.enter, acts by label and role, and reads
 * the outcome from the toast, an alert or the changed page. Several tests meet a refusal first,
 * from a one-time routed answer, an invalid form or a second member's browser page, and then
 * repeat the action to show that what was entered has survived. The tests share no variables, so
 * each can run by itself.
 */
import type { Locator } from '@playwright/test';
import { expect, test } from '../town.ts';

test('a promoter finds a show, pins it and returns to it from Today', async ({ page, town }) => {
  await town.enter(page, 'rafa.d', '#/work/shows');
  // The show is a draft, so the same search finds nothing until Drafts is pressed. The empty
  // message has to be seen first, or the later link would not prove that the filter made the
  // difference.
  await page.getByLabel('Find a show').fill('picnic');
  await expect(page.getByText('No shows match your search or filters.')).toBeVisible();
  await page.getByRole('button', { name: /^Drafts/ }).click();
  await page.getByRole('link', { name: /Feedback Picnic/ }).click();

  // A locator is looked up again at each use, so this one constant still finds the button after
  // the test has left the show and come back through search.
  const pin = page.locator('[data-desk-pin]');
  await expect(page.getByText('Organizers & co-promoters')).toBeVisible();
  // Answers one matching request with 503 and then steps aside, so the first click fails and the
  // second reaches the server. It must be in place before the click. The label has to read 'Pin
  // show' after the failure; otherwise the second click would be an unpin.
  await page.route('**/desk/preferences', (route) => route.fulfill({ status: 503, json: { error: 'Try later.' } }), {
    times: 1,
  });
  await pin.click();
  await expect(page.locator('#toast')).toHaveText('Try later.');
  await expect(pin).toHaveText('Pin show');
  await pin.click();
  await expect(pin).toHaveText('Unpin show');

  await page.goto('/community/#/work/today');
  // The show was both pinned and opened above, so it has to appear in both panels.
  for (const card of ['Pinned work', 'Recent shows'])
    await expect(page.locator('.desk-panel', { hasText: card })).toContainText('Feedback Picnic');
  // This address differs from the one before in its hash alone, so the browser keeps the document
  // and the page has to change screens by itself.
  await page.goto('/community/#/work/search');
  await page.getByRole('searchbox', { name: 'Search', exact: true }).fill('picnic');
  await page.keyboard.press('Enter');
  await page.getByRole('link', { name: 'Feedback Picnic' }).click();
  await expect(pin).toHaveText('Unpin show');
});

test('what is pressed or written in stays where it is while the page around it changes', async ({ page, town }) => {
  await town.enter(page, 'rafa.d', '#/work/home?filter=history');
  const state = page.getByRole('navigation', { name: 'Work state' });
  // Gives the top edge in pixels. An element that is not visible has no box and counts as 0, so a
  // tab that vanished would show up as a large move.
  const placeOf = async (part: Locator) => (await part.boundingBox())?.y ?? 0;
  for (const name of ['Current', 'Waiting on me', 'History']) {
    const tab = state.getByRole('link', { name, exact: true });
    // Measured before the click, as the comparison needs the place where the pointer went down.
    const place = await placeOf(tab);
    await tab.click();
    // With no value given, this checks that the attribute is present, whatever it holds.
    await expect(tab).toHaveAttribute('aria-current');
    // Polled because the list may still be settling after the tab is marked. A tab that moves from
    // 310 to 311.5 passes; one that moves to 312 fails, since the difference must stay below 2.
    await expect.poll(async () => Math.abs((await placeOf(tab)) - place)).toBeLessThan(2);
  }

  await page.goto('/community/#/work/finance');
  const field = page.getByLabel('Find a show or your agreement');
  const place = await placeOf(field);
  await field.fill('no such show');
  await field.press('Enter');
  await expect(page.getByText('No show-finance access matches this search.')).toBeVisible();
  // Read once and compared exactly, without the leeway given to the tabs. The message above must
  // be visible first, or the field would be measured before the results changed.
  expect(await placeOf(field)).toBe(place);
});

test('a lead adds a co-promoter and verifies that the show took place', async ({ page, town }) => {
  await town.enter(page, 'rafa.d', '#/work/show/coat-check-blues/overview/occurrence');
  // The route ends in the section's name, and the focus must land on that section without a click.
  await expect(page.locator('summary', { hasText: 'Verify show completion' })).toBeFocused();
  // Pressed with nobody chosen, to see the form refuse before a valid choice is sent.
  await page.getByRole('button', { name: 'Add co-promoter' }).click();
  await expect(page.getByText('Choose a promoter.')).toBeVisible();
  await page.getByLabel('Add a working co-promoter').selectOption({ label: 'Ruth Nakamura' });
  await page.getByRole('button', { name: 'Add co-promoter' }).click();
  await expect(page.locator('#toast')).toHaveText('Co-promoter added.');
  // The toast reports the save; this button shows that the list on the page has taken in the new
  // person without a reload.
  await expect(page.getByRole('button', { name: 'Remove Ruth Nakamura' })).toBeVisible();

  await page.goto('/community/#/work/show/coat-check-blues/closeout');
  await page.getByRole('link', { name: 'Show verified complete' }).click();
  await page.getByLabel('I confirm this show happened and has finished.').check();
  await page.getByRole('button', { name: 'Verify show completed' }).click();
  await expect(page.locator('#toast')).toHaveText('Show verified complete.');
  await expect(page.locator('.kx-status-groups')).toContainText('Completed');

  // Checks that the dialog opens with an email field. No invitation is sent.
  await page.getByRole('button', { name: 'Invite to sign up' }).click();
  await expect(page.getByRole('dialog').getByLabel(/email/i)).toBeVisible();
});

test('a band is created from the Create page', async ({ page, town }) => {
  await town.enter(page, 'rafa.d', '#/work/create');
  await page.getByRole('button', { name: /Create a band/ }).click();
  const dialog = page.getByRole('dialog');
  const name = dialog.getByLabel('Band name');
  await name.fill('Velvet Hinge');
  // Options count from zero, so this takes the second one, whatever its label is.
  await dialog.getByLabel('Home location').selectOption({ index: 1 });
  await dialog.getByRole('checkbox').first().check();
  // People are asked, and can decide to keep the band.
  await name.press('Escape');
  // No dialog listener is registered, so Playwright dismisses the question raised by Escape, and
  // the form is still open with its choices for this press.
  await dialog.getByRole('button', { name: 'Create band' }).click();
  // 'Velvet Hinge' is refused as a name in use. The dialog must keep the typed name and the other
  // choices, because only the name is filled again before the second attempt.
  await expect(dialog.getByRole('alert')).toContainText(/already/);
  await expect(name).toHaveValue('Velvet Hinge');
  await name.fill('Soft Drawer');
  await dialog.getByRole('button', { name: 'Create band' }).click();
  await expect(page.locator('[data-desk-created-band]')).toHaveText('Soft Drawer added to the roster. Open band page');
  await expect(page.getByRole('link', { name: 'Open band page' })).toBeFocused();
});

test('an organizer credit is proposed on the overview, accepted, and hidden when the date moves', async ({
  page,
  town,
  browser,
}) => {
  await town.enter(page, 'ines.k', '#/work/show/fridge-royalties');
  await page.getByText('Organizers & co-promoters').click();
  await page.getByText('Propose an organizer credit').click();
  await page.getByLabel('Promoter organization').selectOption({ label: 'Loud Library' });
  await page.getByLabel('Why this organization is credited').fill('They bring the posters.');
  await page.getByRole('button', { name: 'Send credit for acceptance' }).click();
  await expect(page.locator('#toast')).toHaveText('Saved.');

  // A page made from the browser gets a context of its own, with separate cookies, so both members
  // stay signed in side by side. The test has to close it itself.
  const ruth = await browser.newPage();
  await town.enter(ruth, 'ruth.n', '#/organization/promoter/loud-library/manage/credits');
  const credit = ruth.getByRole('listitem').filter({ hasText: 'Fridge Royalties' });
  await credit.getByLabel('Decision / removal note').fill('Gladly');
  await credit.getByRole('button', { name: 'Accept public credit' }).click();
  await expect(credit).toContainText('accepted');
  await page.getByRole('link', { name: 'Public show page' }).click();
  await expect(page.getByRole('link', { name: 'Loud Library · co promoter' })).toBeVisible();

  await page.goto('/community/#/event-edit/fridge-royalties');
  const date = page.locator('input[name=date]');
  // Moves the date on by one day, 86,400,000 ms. A date without a time is parsed as UTC and
  // toISOString writes UTC, so the time zone cannot shift it: 2031-03-31 becomes 2031-04-01. An
  // empty field would make toISOString throw.
  await date.fill(new Date(Date.parse(await date.inputValue()) + 86_400_000).toISOString().slice(0, 10));
  await page.getByLabel('Change note').fill('The venue asked.');
  await page.getByRole('button', { name: 'Save show' }).click();
  await expect(page.locator('#toast')).toHaveText('Show saved.');
  // Ruth's page was loaded before the date moved, so it is read afresh. The credit locator then
  // finds the same list item again.
  await ruth.reload();
  await expect(credit).toContainText('Date changed. This credit is hidden until reviewed again.');
  await ruth.close();
});

test('two people fill the same position, and neither choice is lost', async ({ page, town, browser }) => {
  const other = await browser.newPage();
  // Both forms are opened and filled before either is saved, so both start from the same state of
  // the show. The constant tuples let TypeScript see a Page and two strings in each entry.
  for (const [one, username, holder] of [
    [page, 'rafa.d', 'Lena'],
    [other, 'sol', 'Tomas'],
  ] as const) {
    await town.enter(one, username, '#/work/positions/feedback-picnic');
    await one.getByRole('button', { name: 'Assign Door' }).click();
    await expect(one.getByRole('button', { name: 'Save assignment' })).toBeDisabled();
    await one.getByLabel('Add a member').fill(holder);
    // Matches from the start of the button's name, so 'Lena' finds the button of Lena Whitlock but
    // not one that begins with 'Remove'.
    await one.getByRole('button', { name: new RegExp(`^${holder}`) }).click();
    await one.getByLabel('Reason').fill('Good with a list.');
  }
  // Must be listening before Escape is pressed, and is awaited afterwards, because an open dialog
  // blocks the page until it is dismissed. Dismissing keeps the assignment form open.
  const asked = page.waitForEvent('dialog').then(async (dialog) => {
    await dialog.dismiss();
    return dialog.message();
  });
  await page.keyboard.press('Escape');
  expect(await asked).toBe('Close and discard this unsaved assignment?');
  await expect(page.getByLabel('Reason')).toHaveValue('Good with a list.');

  await other.getByRole('button', { name: 'Save assignment' }).click();
  await expect(other.locator('#toast')).toHaveText('Show position saved.');
  await other.close();

  // This form still rests on the show as it was before Tomas was saved, so the first save is
  // refused. The form then takes in Tomas beside Lena, and the second save stores both.
  await page.getByRole('button', { name: 'Save assignment' }).click();
  await expect(page.getByRole('dialog').getByRole('alert')).toContainText('This show changed');
  await expect(page.getByRole('button', { name: 'Remove Tomas Reyes' })).toBeVisible();
  await page.getByRole('button', { name: 'Save assignment' }).click();
  await expect(page.getByText('Tomas Reyes, Lena Whitlock')).toBeVisible();
  await expect(page.getByRole('listitem').filter({ hasText: 'Finance reader' })).toContainText('Admin only');
});

test('a pinned view opens the tasks of the chosen show', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/work/today');
  const view = page.locator('[data-desk-open-view]');
  await view.getByLabel('Show').selectOption({ label: 'Exit Sign' });
  await view.getByRole('button', { name: 'Open' }).click();
  await expect(page).toHaveURL(/#\/work\/show\/exit-sign\/tasks$/);
  // The test sets no filter itself; the status has to come from the pinned view.
  await expect(page.locator('[data-desk-filters] [name=status]')).toHaveValue('review');
});

test('a lead adds a show editor who may assign, from a menu that stays inside the window', async ({ page, town }) => {
  await town.enter(page, 'rafa.d', '#/work/show/feedback-picnic');
  const more = page.getByText('More for this show');
  const menu = page.locator('.show-workspace-tabs .comfort-more-menu');
  // Opens the menu once, so each round below begins with it open: the first click closes it, the
  // window changes size, and the second click opens it again. The clicks must stay paired, since
  // the link after the loop needs an open menu.
  await more.click();
  for (const [width, height] of [
    [390, 700],
    [700, 900],
    [900, 560],
    [1000, 480],
    [1200, 560],
  ] as const) {
    await more.click();
    await page.setViewportSize({ width, height });
    await more.click();
    // At least 99 percent of the menu's area must be in sight, which leaves room for a fraction of
    // a pixel at the edge.
    await expect(menu).toBeInViewport({ ratio: 0.99 });
  }
  await menu.getByRole('link', { name: 'Show team' }).click();

  await page.getByLabel('Find promoter').fill('ruth');
  await page.getByLabel('Also approve task assignment for this show').check();
  await page.getByLabel('Reason for access').fill('She books the second stage.');
  // Refuses the first attempt with 409. The second press follows without refilling anything, so
  // the form has to keep the promoter, the checkbox and the reason.
  await page.route('**/team', (route) => route.fulfill({ status: 409, json: { error: 'Changed meanwhile.' } }), {
    times: 1,
  });
  await page.getByRole('button', { name: 'Add show editor' }).click();
  await expect(page.getByText('Changed meanwhile.')).toBeVisible();
  await page.getByRole('button', { name: 'Add show editor' }).click();
  const ruth = page.locator('.record-row', { hasText: '@ruth.n' });
  // 'assign' stands in this list because the approval box was checked above.
  await expect(ruth).toContainText('View, edit, review, assign');
  await ruth.getByLabel('Why remove direct show access?').fill('Plans changed.');
  await ruth.getByRole('button', { name: 'Remove direct access' }).click();
  await expect(ruth).toHaveCount(0);
});
