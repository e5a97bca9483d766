/*
 * These journeys follow ambassador work from both sides. In the first, staff and a member each
 * have their own browser context and take turns on one offer, so each step needs the other side's
 * last one: publish, request, approve, accept, confirm. In the second, a member saves a draft,
 * adds a picture and hands the work in. Both also check that drafts and typed words survive page
 * changes, saves and updates from the other side.
 */
import type { Page } from '@playwright/test';
import { press } from '../hands.ts';
import { expect, test } from '../town.ts';

/**
 * The message about the last action. The journeys use it both to wait for a result and to check
 * when it goes away.
 */
const success = (page: Page) => page.locator('[data-amb-success]');

test('an offer is published, requested, approved, accepted and confirmed', async ({ page, browser, town }) => {
  await town.enter(page, 'ines.k', '#/work/ambassador?view=review');
  await page.getByRole('link', { name: 'Create ambassador offer' }).click();
  await page.locator('[name=eventId]').selectOption('exit-sign');
  await page.getByLabel('Configured admission allocation').selectOption('ambassador-list');
  await page.getByLabel('Plain offer title').fill('Flyers at the college');
  await page.getByText('Invite specific members').click();
  await page.getByLabel('Find a member').fill('juno');
  await page.getByRole('checkbox', { name: '@juno.park' }).check();
  await page.getByLabel('I reviewed the actual show facts').check();

  // The draft is still there after a visit to another page, but the tick is not.
  await page.getByRole('link', { name: 'Review access & work' }).click();
  await page.getByRole('link', { name: 'Create ambassador offer' }).click();
  await expect(page.getByLabel('Configured admission allocation')).toHaveValue('ambassador-list');
  await expect(page.getByLabel('Approved factual show details')).toHaveValue(/^Exit Sign/);
  // The tick states that somebody has just read the facts, so it is not restored with the draft
  // and has to be set again.
  await expect(page.getByLabel('I reviewed the actual show facts')).not.toBeChecked();
  await page.getByLabel('I reviewed the actual show facts').check();
  await page
    .getByLabel('Request / acceptance deadline')
    .fill(new Date(Date.now() + 3 * 86_400_000).toJSON().slice(0, 16));
  for (const label of ['Exact deliverables', 'Arrival instructions', 'Exact benefit / pay terms'])
    await page.getByLabel(label).fill('As agreed.');
  await page.getByLabel('Approved assets').fill('Flyer');
  await press(page, 'Publish offer');
  // "Flyer" alone is refused, as each asset needs a name and a URL with a bar between them. The
  // closing line break in the next try must not count as another asset.
  await expect(page.getByText('Use name/version | URL for each approved asset.')).toBeVisible();
  await page.getByLabel('Approved assets').fill('Flyer v2 | https://flyers.example/2\n');
  // A member who was searched, but not ticked, would not be invited.
  await page.getByLabel('Find a member').fill('mara');
  await press(page, 'Publish offer');
  await expect(page.getByText('Choose from the results below')).toBeVisible();
  // Clearing the search settles it: juno.park stays ticked, and no half-finished search is left to
  // stop the publishing.
  await page.getByLabel('Find a member').fill('');
  await press(page, 'Publish offer');
  await expect(success(page)).toHaveText('Offer published. No entry has been granted.');

  const member = await (await browser.newContext({ baseURL: town.url })).newPage();
  // The hash is taken from the page that staff reached by publishing, so the member opens the very
  // same offer.
  await town.enter(member, 'juno.park', new URL(page.url()).hash);
  await expect(member.getByText('Invitation', { exact: true })).toBeVisible();
  await member.getByLabel('I read the offer.').check();
  await press(member, 'Request access');
  await expect(success(member)).toHaveText('Access requested. Waiting for human review.');

  // The message about the last action is still shown on the next page.
  await page.getByRole('link', { name: 'Review request / work' }).click();
  await expect(success(page)).toHaveText('Offer published. No entry has been granted.');
  await page.getByLabel('Approval reason').fill('There is room.');
  await press(page, 'Approve & reserve allocation');

  await member.getByLabel('Your advocacy visibility').selectOption('private_work');
  // Changing the form removes the message about the earlier request, so it cannot be taken for an
  // answer to the next step.
  await expect(success(member)).toHaveCount(0);
  await member.getByLabel('I accept these deliverables').check();
  await press(member, 'Accept exact offer');
  await expect(member.getByText('U accepted. Authorized staff still needs to confirm guest-list entry.')).toBeVisible();

  // Typed but not saved before staff confirm the entry. The confirmation changes the offer under
  // the member's hands, and the notes must still be there after the latest version is opened.
  await member.getByLabel('Useful completion notes').fill('Library done');
  await page.getByLabel('Confirm actual reserved guest-list entry').fill('On the list.');
  await press(page, 'Confirm guest-list access');
  await expect(member.locator('[data-amb-live]')).toContainText('This offer changed. Your typing is retained.');
  await press(member, 'Review latest version');
  await expect(member.getByText('Confirmed reserved allocation. Use the current reservation at Door.')).toBeVisible();
  await expect(member.getByLabel('Useful completion notes')).toHaveValue('Library done');
  await member.getByRole('link', { name: 'Open actual reservation / Door code' }).click();
  await expect(member.getByRole('link', { name: 'Ambassador access & obligations' })).toBeVisible();
  await member.context().close();
});

test('work is drafted, given a picture and handed in; words typed during a save stay', async ({ page, town }) => {
  await town.enter(page, 'bea.o', '#/work/ambassador/offer/rust-carnival-posters');
  const notes = page.getByLabel('Useful completion notes');
  await notes.fill('Three are up');
  // The handler holds the save while more words are typed, so the answer belongs to the shorter
  // text. It runs once only, and later requests pass without it.
  await page.route(
    '**/application/*',
    async (route) => {
      await notes.fill('Three are up, and two more');
      await route.continue();
    },
    { times: 1 },
  );
  await press(page, 'Save private draft');
  await expect(success(page)).toHaveText('Private draft saved.');
  await expect(notes).toHaveValue('Three are up, and two more');

  await page.getByText('Add a permitted image').click();
  const choose = (buffer: Buffer) =>
    page.getByLabel('JPEG, PNG or WebP').setInputFiles({ name: 'wall.png', mimeType: 'image/png', buffer });
  // 4 × 1024 × 1024 is 4,194,304, so this file is one byte over the limit of 4 MB.
  await choose(Buffer.alloc(4_194_305));
  await page.getByLabel('I have permission').check();
  await press(page, 'Add private image');
  await expect(page.getByText('Choose a permitted image up to 4 MB.')).toBeVisible();
  // A screenshot of the heading is a real and small PNG, so no picture has to be kept beside the
  // tests.
  await choose(await page.locator('h1').screenshot());
  // The picture is chosen but not added. Handing in now would leave it out unnoticed, so the page
  // refuses until it is added.
  await press(page, 'Submit privately for review');
  const refusal = page.getByText('The chosen image is not added yet.');
  await expect(refusal).toBeVisible();
  await press(page, 'Add private image');
  await expect(refusal).toHaveCount(0);
  // The wait begins before the press, or a quick download could be missed.
  const download = page.waitForEvent('download');
  await press(page, 'Private file · wall.png');
  expect((await download).suggestedFilename()).toBe('wall.png');

  await press(page, 'Submit privately for review');
  await expect(page.getByText('Deliverables: submitted')).toBeVisible();
  // The words typed during the save are part of what was handed in, although the first draft was
  // sent without them.
  await expect(page.locator('blockquote')).toHaveText('Three are up, and two more');
});
