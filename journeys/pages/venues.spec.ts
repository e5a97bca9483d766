/*
 * Walks through what venues, promoters and bands publish together with others: reviewed
 * experiences, a shared venue guide, arrival changes, organization credits and reposts. Most of it
 * turns on a second person acting while the first still has something open or unsaved, so the
 * tests check both that the change arrives and that typed text is kept. Questions from the browser
 * are answered by handlers set just before the click that raises them.
 */
import { expect, test } from '../town.ts';

test('a written experience waits for review and is then shown without its author', async ({ page, town, browser }) => {
  // The fan tries the staff address first, which shows that the reviews are closed to her before
  // she writes one.
  await town.enter(page, 'juno.park', '#/admin/venue-feedback');
  await expect(page.getByRole('heading', { name: 'Access required' })).toBeVisible();
  await page.goto('/community/#/venue/kiln-yard');
  await page.getByRole('button', { name: 'Share a personal experience' }).click();
  await page.getByRole('combobox', { name: 'sound' }).selectOption('4');
  await page.getByLabel('Written personal experience').fill('Warm as a mug.');
  // The first attempt is made without the consent box. It keeps the dialog open with the text in
  // it, so the tick alone is enough for the second.
  await page.getByRole('button', { name: 'Save experience' }).click();
  await expect(page.getByRole('dialog')).toContainText('Tick the box');
  await page.getByLabel('I’m submitting this text').check();
  await page.getByRole('button', { name: 'Save experience' }).click();
  await expect(page.locator('.venue-receipt')).toContainText('Waiting for admin review');

  const staff = await browser.newPage();
  await town.enter(staff, 'sol', '#/admin/venue-feedback');
  // A filter without a match hides all entries and says so. It is cleared again, because the
  // decisions below need the full list.
  await staff.getByLabel('Filter this page').fill('nobody wrote this');
  await expect(staff.getByText('No feedback matches this filter on this page.')).toBeVisible();
  await staff.getByLabel('Filter this page').fill('');
  // The locator is looked up at each use, so its count falls as entries are decided.
  const reasons = staff.getByLabel('Private decision / next step');
  // All notes are typed first. Each decision must keep those of the others.
  for (const reason of await reasons.all()) await reason.fill('Fine.');
  // The count is read once, before the first decision. With three entries the loop waits for 2,
  // then 1, then 0, and each wait keeps the next click from hitting an entry that is about to go.
  for (let left = await reasons.count(); left > 0; left--) {
    await staff.getByRole('button', { name: 'Approve publication' }).first().click();
    await expect(reasons).toHaveCount(left - 1);
  }
  await expect(staff.getByText('No venue feedback awaiting review.')).toBeVisible();
  await staff.close();

  await page.reload();
  const experience = page.locator('.venue-experience');
  // The chosen 4 is shown as '4/5', and a general description stands where the name would be. The
  // `s` flag lets the dot run across line breaks.
  await expect(experience).toContainText(/Community member · personal experience.*sound: 4\/5\s*Warm as a mug\./s);
  // The answer has to be ready before the click. Without a handler Playwright dismisses the
  // question, and nothing would be withdrawn.
  page.once('dialog', (question) => question.accept());
  await page.getByRole('button', { name: 'Withdraw my written experience' }).click();
  await expect(page.locator('#toast')).toHaveText('Written experience withdrawn.');
  await expect(experience).toHaveCount(0);
});

test('two editors fill an empty guide; a fact without its source is not published', async ({ page, town, browser }) => {
  const other = await browser.newPage();
  // Taking the type from `page` itself saves an import, and lets the same helper serve both
  // editors.
  const curfew = (of: typeof page) => of.locator('[data-venue-field="curfew"]');
  const steps = (of: typeof page) => of.locator('[data-venue-field="steps"]');
  // `as const` keeps each pair as a page and a name. Without it both parts would have the type of
  // either, and the calls below would not pass the type check.
  for (const [editor, username] of [
    [page, 'sol'],
    [other, 'noor.h'],
  ] as const) {
    await town.enter(editor, username, '#/venue-edit/kiln-yard');
    // The fields can be filled once they are enabled, so this is the sign that the editor is
    // ready.
    await expect(editor.getByLabel('Venue name')).toBeEnabled();
    await curfew(editor).locator('summary').click();
    await steps(editor).locator('summary').click();
  }
  // Detail, source and date are given, but no state. The date is what the refusal takes up: a
  // confirmation needs something that it confirms.
  await steps(page).getByLabel('Public detail /').fill('Three');
  await steps(page).getByLabel('Public source /').fill('The potters');
  await steps(page).getByLabel('Last confirmed').fill('2025-03-01');
  await page.getByRole('button', { name: 'Save venue page' }).click();
  const refusal = page.getByText('Choose the state of this fact, or clear its date.');
  await expect(refusal).toBeInViewport();
  // The date has reached the other editor although the page could not be saved, so either of the
  // two can mend the fact.
  await expect(steps(other).getByLabel('Last confirmed')).toHaveValue('2025-03-01');
  // The state is chosen on the other page, and the message goes away on the first one without a
  // new attempt to save.
  await steps(other).getByLabel('State').selectOption('yes');
  await expect(refusal).toHaveCount(0);

  // Here typing the value sets the state to 'provided' by itself, unlike the steps above, where
  // the state had to be chosen by hand.
  await curfew(page).getByLabel('Public detail / value').fill('Midnight');
  await expect(curfew(page).getByLabel('State')).toHaveValue('provided');
  await expect(curfew(other).getByLabel('Public detail / value')).toHaveValue('Midnight');
  // A fact with a state still needs a source and a date. The message names the curfew, and the
  // page scrolls to it.
  await page.getByRole('button', { name: 'Save venue page' }).click();
  await expect(page.getByText('Curfew: a known fact needs a public source and a confirmation date.')).toBeInViewport();

  await curfew(other).getByLabel('Public source /').fill('The potters');
  await curfew(other).getByLabel('Last confirmed').fill('2025-03-01');
  await other.getByLabel('Keep the precise location private').check();
  // Saving the draft publishes nothing. The first editor publishes afterwards, with the source and
  // the date that came from here.
  await other.getByRole('button', { name: 'Save private draft' }).click();
  await expect(other.locator('#toast')).toHaveText('Venue draft saved privately.');
  await other.close();
  await expect(page.getByLabel('Public address')).toHaveValue('');
  await page.getByRole('button', { name: 'Save venue page' }).click();
  await expect(page.locator('.venue-location')).toContainText('Private location');
  // The date '2025-03-01' is written out as 'Mar 1, 2025' beside its source.
  await expect(page.locator('.venue-facts')).toContainText(/Midnight\s+Confirmed Mar 1, 2025 by The potters/);
});

test('a venue proposes an arrival change, and the lead applies it beside her own unsaved exceptions', async ({
  page,
  town,
  browser,
}) => {
  const owner = await browser.newPage();
  await town.enter(owner, 'dolores.m', '#/event/laundry-day-no-112');
  const proposal = owner.locator('[data-venue-form="arrival-propose"]');
  await owner.getByText('Propose a show arrival change').click();
  // This first choice is made to be lost: picking another fact puts the status back to 'unknown',
  // since a status belongs to the fact it was chosen for. The real choice therefore follows the
  // fact.
  await proposal.getByLabel('Proposed status').selectOption('yes');
  await proposal.getByLabel('Arrival fact').selectOption('parkingTransit');
  await expect(proposal.getByLabel('Proposed status')).toHaveValue('unknown');
  await proposal.getByLabel('Proposed status').selectOption('contact');
  await proposal.getByLabel('Private change note').fill('Roadworks');
  // No name is given because the form has one button; Playwright would refuse to choose between
  // several.
  await proposal.getByRole('button').click();
  await expect(owner.getByText('Parking & transit · Waiting for review')).toBeVisible();
  // The receipt carries the number of the request, which goes into the lead's address below.
  const request = await owner.locator('[data-arrival-receipt]').getAttribute('data-arrival-receipt');

  await town.enter(page, 'ines.k', `#/event/laundry-day-no-112?arrivalRequest=${request}`);
  // The address alone has to unfold the right receipt and bring it into view.
  await expect(page.locator('[data-arrival-receipt][open] summary')).toBeInViewport();
  await page.getByText('Edit show-specific access & policies').click();
  // These exceptions are typed and left unsaved while the proposal is decided in another form on
  // the same page.
  await page.getByLabel('This show’s age restriction').fill('');
  await page.getByLabel('Change note').fill('Not decided yet');
  await page.getByLabel('Private decision note').fill('Sensible');
  await page.getByLabel('I checked that the proposed fields').check();
  await page.getByRole('button', { name: 'Approve and publish arrival change' }).click();
  await expect(page.locator('#toast')).toHaveText('Arrival decision recorded.');
  // Reloading the policies would drop the unsaved exceptions, so the page asks first. The answer
  // is no, and the save that follows still has them.
  page.once('dialog', (question) => question.dismiss());
  await page.getByRole('button', { name: 'Reload current venue policies' }).click();
  await page.getByRole('button', { name: 'Save show-specific policies' }).click();
  await expect(page.locator('#toast')).toHaveText('Show policies saved.');
  await expect(page.locator('[data-event-age]').last()).toHaveText('Not provided for this show');

  // The owner's page holds the policies from before the decision. Fetching them anew shows the
  // approved 'contact' as 'Contact venue', marked as an exception for this show.
  await owner.getByRole('button', { name: 'Reload current venue policies' }).click();
  await expect(owner.locator('.show-policies > dl')).toContainText(/Contact venue\s+Show-specific exception/);
  await owner.getByRole('button', { name: 'Acknowledge arrival decision' }).click();
  await expect(owner.getByText('Venue acknowledged the outcome.')).toBeVisible();
  await owner.close();
});

test('a promoter edits over somebody else’s save and accepts a credit, which the show then names', async ({
  page,
  town,
  browser,
}) => {
  const address = '#/organization/promoter/the-saturday-committee';
  await town.enter(page, 'rafa.d', `${address}/manage/edit`);
  // This is typed before the other person saves, so the form rests on a state that is soon out of
  // date.
  await page.getByLabel('Mission / about').fill('Saturdays, mostly.');
  const staff = await browser.newPage();
  await town.enter(staff, 'sol', `${address}/manage/edit`);
  // A different field is changed here, which lets the last check tell whether both edits have
  // survived.
  await staff.getByLabel('City / service area').fill('The east bank');
  await staff.getByRole('button', { name: 'Save organization' }).click();
  await expect(staff.locator('#toast')).toHaveText('Saved.');
  await staff.close();

  // Leaving would lose the typed text. The question is answered with no, so the form must still be
  // there for the next line.
  page.once('dialog', (question) => question.dismiss());
  await page.getByRole('link', { name: 'Show credits' }).click();
  // The first save is refused because the organization has changed in the meantime. The second
  // goes through, and the public page later shows both the new city and the new mission.
  await page.getByRole('button', { name: 'Save organization' }).click();
  await expect(page.locator('[data-org-form] > .form-error')).toContainText('This organization changed');
  await page.getByRole('button', { name: 'Save organization' }).click();
  await expect(page.locator('#toast')).toHaveText('Saved.');

  // After the save there is nothing left to ask about. A question would be dismissed here for want
  // of a handler, and the credits would not open.
  await page.getByRole('link', { name: 'Show credits' }).click();
  const credit = page.getByRole('listitem').filter({ hasText: 'Exit Sign' });
  await credit.getByLabel('Decision / removal note').fill('Gladly');
  await credit.getByRole('button', { name: 'Accept public credit' }).click();
  await expect(credit).toContainText('co promoter · accepted');
  await page.goto('/community/#/event/exit-sign');
  await page.getByRole('link', { name: 'The Saturday Committee · co promoter' }).click();
  // One text comes from each of the two editors, and the `s` flag lets the pattern reach across
  // the lines between them.
  await expect(page.locator('.org-page')).toContainText(/The east bank.*Saturdays, mostly\./s);
  // Without the exact match any button with this word inside its name would be found as well.
  await page.getByRole('button', { name: 'Follow', exact: true }).click();
  await page.getByText('Your update preferences').click();
  await page.getByLabel('Only updates in my selected scene').check();
  await page.getByRole('button', { name: 'Save update preferences' }).click();
  await expect(page.locator('#toast')).toHaveText('Saved.');
});

test('a band member reposts a show, finds bands by their filter and opens a gallery', async ({ page, town }) => {
  await town.enter(page, 'marisol', '#/event/exit-sign');
  await page.getByText('More show options').click();
  await page.getByRole('button', { name: 'Repost to a band' }).click();
  await page.getByRole('button', { name: 'repost to Velvet Hinge' }).click();
  // The button changes its meaning after the press, and the focus has to stay on it for someone
  // who works with the keyboard.
  await expect(page.getByRole('button', { name: 'remove repost from Velvet Hinge' })).toBeFocused();

  await page.goto('/community/#/bands');
  await page.getByLabel('Search bands').fill('ELLERY');
  await page.getByRole('button', { name: 'find' }).click();
  await expect(page.getByText('No Matching Bands')).toBeVisible();
  // The search text is not typed again. The place is opened up to 'all' and a genre is picked
  // before the second search.
  await page.getByLabel('Location').selectOption('all');
  await page.getByLabel('Genre').selectOption('Post-punk');
  await page.getByRole('button', { name: 'find' }).click();
  // A list in `toHaveText` checks the number of cards too, so any further band would make this
  // fail.
  await expect(page.locator('.scene-card h2')).toHaveText(['Harbor Nerves']);

  await page.goto('/community/#/galleries');
  await page.getByRole('link', { name: 'Coat Check Blues in pictures' }).click();
  // `nth` counts from zero, so 1 is the second picture and the dialog has to say '2 of 5'.
  await page.locator('.scene-photos.large [data-action="view-photo"]').nth(1).click();
  await expect(page.getByRole('dialog')).toContainText('2 of 5');
});
