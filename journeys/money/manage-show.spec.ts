/*
 * Walks a lead through both ends of a show's life. One test cancels a show and checks what a crew
 * member and the event page are told. The other turns a free date into a draft, renames it and
 * deletes it. Each step needs the page left by the one before, and addresses are built from the
 * current one by replacing part of the hash.
 */
import { follow, inDays, press, second, unfold } from '../hands.ts';
import { expect, test } from '../town.ts';

test('a lead cancels a show, and its crew and its public hear of it', async ({ page, browser, town }) => {
  await town.enter(page, 'ines.k', '#/event-edit/rust-carnival');
  await follow(page, 'Cancel or delete in Crew HQ');
  await expect(page.getByRole('link', { name: 'Edit public listing' })).toBeVisible();
  await unfold(page, 'Cancel show');
  await page.getByLabel('Reason for cancelling').fill('The yard is flooded.');
  await press(page, 'Cancel show');
  await expect(page.getByRole('heading', { name: 'Cancel Rust Carnival?' })).toBeVisible();
  await press(page, 'Yes, cancel this show');
  await expect(page.getByText('This show is cancelled. Its workspace and history are still available.')).toBeVisible();

  const kit = await second(browser, town, 'kit.a', '#/work/notifications');
  await expect(kit.getByRole('link', { name: 'Rust Carnival is cancelled.' })).toBeVisible();
  await kit.goto(kit.url().replace(/#.*/, '#/event/rust-carnival'));
  await expect(kit.getByText(/^cancelled/i).first()).toBeVisible();
  // A count of zero would also hold on a page still loading, so the cancelled mark is awaited
  // first. The reason itself must not appear on the event page.
  await expect(kit.getByText('The yard is flooded.')).toHaveCount(0);
});

test('a free date becomes a draft, which is edited and deleted', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/work/staff/routing');
  await page.getByLabel('From', { exact: true }).fill(inDays(300));
  await page.getByRole('combobox', { name: 'Venue' }).selectOption({ label: 'Corner Cellar' });
  await page.getByLabel('Find a roster band').fill('velvet h');
  // check() fails when several boxes match, so the search must have narrowed the roster to one
  // band first.
  await expect(page.getByRole('checkbox')).toHaveCount(1);
  await page.getByRole('checkbox').check();
  await press(page, 'Compare dates');
  await unfold(page, 'no venue conflict');
  await unfold(page, 'Velvet Hinge unknown');
  // Saves a status and waits until the band's summary starts with it. Because the band's name
  // comes right before the status, 'available' cannot match a summary that still says
  // 'unavailable'.
  const report = async (status: string) => {
    await page.getByLabel('Reported availability').selectOption(status);
    await press(page, 'Save availability');
    await expect(page.locator('summary', { hasText: new RegExp(`^\\s*Velvet Hinge ${status}`, 'i') })).toBeVisible();
  };
  await report('unavailable');
  // The draft can only be created once the band is available, so the same form is tried with both
  // answers.
  await expect(page.getByRole('button', { name: 'Create private show draft' })).toHaveCount(0);
  await report('available');
  await page.getByLabel('Working show title').fill('Late Harvest');
  await press(page, 'Create private show draft');
  await expect(page).toHaveURL(/#\/production\/late-harvest/);

  // The wait above guarantees that the address already names the new show. Swapping the prefix and
  // adding /manage then gives '#/staff-show/late-harvest/manage'.
  await page.goto(`${page.url().replace('#/production/', '#/staff-show/')}/manage`);
  await page.getByLabel('Show title', { exact: true }).fill('Later Harvest');
  await page.getByLabel('Show time').fill('8:30');
  await press(page, 'Save show details');
  await expect(page.locator('.production-show-context')).toHaveText('Later Harvest');
  // A bare 8:30 is read as evening and comes back in full.
  await expect(page.getByLabel('Show time')).toHaveValue('8:30 PM');
  await unfold(page, 'Permanently delete this show');
  const confirmation = page.getByLabel('Type the exact show title to confirm');
  // This is the title from before the rename, so it has to be refused.
  await confirmation.fill('Late Harvest');
  await press(page, 'Permanently delete show');
  await expect(page.getByText('Type the show’s title exactly as it stands.')).toBeVisible();
  await confirmation.fill('Later Harvest');
  await confirmation.press('Enter');
  // With the right title, Enter moves on to the reason instead of deleting. The press that follows
  // deletes the show although the test enters no reason.
  await expect(page.getByLabel('Reason for deleting')).toBeFocused();
  await press(page, 'Permanently delete show');
  await expect(page.locator('#toast')).toHaveText('Show deleted.');
  await expect(page).toHaveURL(/#\/work$/);
});
