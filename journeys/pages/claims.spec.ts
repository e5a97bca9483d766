/*
 * Follows the ways in which people gain, change and lose access to a page. A fan's claim goes from
 * search through a reviewer's request for changes to an invitation, a team's forms are saved side
 * by side, and the page editor hands over to a venue request. In the first test the fan and the
 * reviewer take turns, and each reloads to see what the other has done.
 */
import { expect, test } from '../town.ts';

test('a fan claims a band page, is asked for changes, and joins its team', async ({ page, browser, town }) => {
  await town.enter(page, 'juno.park', '#/claims/search');
  await page.getByLabel('Page name').fill('marrow');
  await page.getByRole('button', { name: 'Search pages' }).click();
  // The heading carries the number of matches. Exactly one match also means that the link pressed
  // next belongs to the right page.
  await expect(page.getByRole('heading', { name: 'Possible matches / 1' })).toBeVisible();
  await page.getByRole('link', { name: 'This is the page / request a connection' }).click();
  await page.getByLabel('Edit page content').check();
  await page.getByLabel('Your connection, requested change, or reason').fill('I play the second song.');
  // The trouble must be in place before the first press. That press ends in an error, and the
  // second one brings the claim to 'pending'.
  await town.trouble('lost-answer', 'POST /page-claims');
  await page.getByRole('button', { name: 'Submit for review' }).click();
  // The error has to be seen before the second press, or both presses might fall into the same
  // attempt.
  await expect(page.locator('[data-page-claim] > .form-error')).not.toBeEmpty();
  await page.getByRole('button', { name: 'Submit for review' }).click();
  await expect(page.getByRole('heading', { name: 'pending' })).toBeVisible();
  // The reviewer's tools must not appear to the person who made the claim.
  await expect(page.getByText('Administrator review', { exact: true })).toHaveCount(0);

  // A context of its own keeps the reviewer's session apart, so both people stay signed in at the
  // same time.
  const reviewer = await (await browser.newContext()).newPage();
  // The queue is opened with a search for the claimant in its address, which narrows it before the
  // claim is picked by the page's name.
  await town.enter(reviewer, 'harriet', '#/claims/queue?review=1&q=juno');
  await reviewer.getByRole('link', { name: 'Marrow' }).click();
  await reviewer.getByRole('button', { name: 'Request changes' }).click();
  await expect(reviewer.getByText('Request updated.')).toBeVisible();

  // The fan's page still shows the state from before the decision and has to be loaded again. The
  // same button then sends the claim back with the link added.
  await page.reload();
  await page.getByLabel('Supporting links / one per line').fill('https://marrow.example/people');
  await page.getByRole('button', { name: 'Submit for review' }).click();
  await expect(page.getByText('Request updated.')).toBeVisible();

  await reviewer.reload();
  await expect(reviewer.getByRole('link', { name: 'https://marrow.example/people' })).toBeVisible();
  // The reviewer ticks the access to be given, and the approved request then names just what was
  // ticked.
  await reviewer.getByLabel('Edit page content').check();
  await reviewer.getByLabel('Reason & next step').fill('Named on their site.');
  await reviewer.getByRole('button', { name: 'Approve reviewed request' }).click();
  await expect(reviewer.getByText('Approved: Edit page content')).toBeVisible();
  await reviewer.context().close();

  await page.reload();
  // Approval brings an invitation and not yet a place in the team. The link for editing is looked
  // for after the invitation has been accepted.
  await page.getByRole('link', { name: 'Open your invitations' }).click();
  await page.getByRole('button', { name: 'Accept invitation' }).click();
  await expect(page.getByText('Invitation updated.')).toBeVisible();
  await expect(page.locator('.pg-page', { hasText: 'Marrow' }).getByRole('link', { name: 'Edit page' })).toBeVisible();
});

test('saving one form of a team keeps what was typed in the others', async ({ page, town }) => {
  await town.enter(page, 'marisol', '#/my-bands');
  await page.getByRole('link', { name: 'Team & access' }).click();
  // The name is typed and not sent. It has to be there still after another form on the page has
  // been saved.
  await page.getByLabel('Intended username').fill('@juno.park');
  const cass = page.locator('.pg-member', { hasText: '@cass.t' });
  await cass.getByText('Manage Cass Tanaka').click();
  const removal = cass.locator('[data-page-operation=remove]');
  await removal.getByLabel('Reason & next step').fill('Moved away.');
  // Without the tick the removal is refused, and its reason stays in the form as a second unsaved
  // text.
  await removal.getByRole('button', { name: 'Remove member' }).click();
  await expect(removal.getByRole('alert')).toHaveText('Review and check the confirmation before continuing.');

  await cass.getByText('Edit band positions').click();
  await cass.getByText('Positions in the band').click();
  await cass.getByRole('checkbox', { name: 'Drums' }).check();
  // The ticked position and the typed one are shown together as 'Drums / Website'.
  await cass.getByLabel('Other positions / comma separated').fill('Website');
  await cass.getByRole('button', { name: 'Save positions & notify' }).click();
  await expect(cass.getByText('Drums / Website')).toBeVisible();
  // Saving the positions draws the team anew, and both unfinished forms must come through that
  // with their text.
  await expect(page.getByLabel('Intended username')).toHaveValue('@juno.park');
  await expect(removal.getByLabel('Reason & next step')).toHaveValue('Moved away.');
  // The form has a single checkbox, so no name is needed; a second one would make this line fail.
  await removal.getByRole('checkbox').check();
  await removal.getByRole('button', { name: 'Remove member' }).click();
  await expect(page.getByText('Team updated.')).toBeVisible();
  await expect(cass).toHaveCount(0);
});

test('the page editor leads to the request for a venue without asking about unsaved edits', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/edit');
  // The list of venues appears once the matching profile type is ticked, which is why the tick
  // comes before the choice.
  await expect(page.getByLabel('Select a venue')).toBeHidden();
  await page.getByText('Profile types + page access').click();
  await page.getByLabel('Venue team / manager').check();
  await page.getByLabel('Select a venue').selectOption({ label: 'Greenhouse 3' });
  // The ticks above are unsaved at this point. A browser question about them would be dismissed by
  // Playwright, as no handler is set, and the page would stay where it is.
  await page.getByRole('button', { name: 'request access / add a page' }).click();
  await expect(page.getByRole('heading', { name: 'Greenhouse 3' })).toBeVisible();
  // A correction asks for no access, so the choice of rights goes away with it.
  await page.getByLabel('What are u requesting?').selectOption('correction');
  await expect(page.getByLabel('Edit page content')).toBeHidden();
});
