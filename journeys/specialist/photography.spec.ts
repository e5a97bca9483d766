/*
 * Follows one photo assignment from the offer to the public gallery, with the lead and the
 * photographer on separate pages. The lead offers, confirms access, reviews and publishes; the
 * photographer accepts and delivers. Each presses Refresh status to see what the other has done,
 * so those presses belong to the order of steps. On the way, a wrong time, a half-written brief
 * and a conflict must not cost either of them their input.
 */
import { choose } from '../hands.ts';
import { expect, test } from '../town.ts';

test('photos are offered, accepted, cleared for access, delivered, approved and published', async ({
  page: lead,
  browser,
  town,
}) => {
  await town.enter(lead, 'ines.k', '#/work/photography/new?eventId=exit-sign');
  await expect(lead.locator('[name=owner]')).toHaveValue('');
  await choose(lead, 'owner', '@mara.voss');
  await choose(lead, 'contactId', '@ines.k');
  await lead.getByLabel('Assignment name').fill('Both sets');
  // This cannot be read as a time, so the offer is held back and the focus returns here. The rest
  // of the form must keep its values, as just this field is filled again before the second try.
  await lead.getByLabel('Shoot starts').fill('7ish');
  await lead.getByLabel('Shoot ends').fill('2');
  await lead.getByLabel('Allowed access area').fill('The pit');
  await lead.getByLabel('Delivery deadline').fill('2099-01-01');
  await lead.getByLabel('How the photographer must be credited').fill('Photo: Mara Voss');
  await lead.getByLabel('Pay type').selectOption('flat');
  await lead.getByLabel('Flat amount').fill('90');
  await lead.getByRole('button', { name: 'Send photo offer' }).click();
  await expect(lead.getByText('Enter a time like 7:00 PM.')).toBeVisible();
  await expect(lead.getByLabel('Shoot starts')).toBeFocused();
  await lead.getByLabel('Shoot starts').fill('6');
  await lead.getByRole('button', { name: 'Send photo offer' }).click();
  // Bare hours are read as suits an evening show: 6 becomes 6:00 PM and 2 becomes 2:00 AM, so the
  // shoot runs past midnight.
  await expect(lead.getByText('6:00 PM → 2:00 AM')).toBeVisible();

  const mara = await (await browser.newContext()).newPage();
  // Otherwise her whole library would load first, and every other request would wait for it.
  await mara.route('**/community/media/**', (route) => route.abort());
  await town.enter(mara, 'mara.voss', '#/work/photography');
  await mara.getByRole('link', { name: 'Both sets' }).click();
  await mara.getByRole('button', { name: 'Respond to offer' }).click();
  await expect(mara.getByLabel('Your response')).toBeFocused();
  await mara.getByLabel('Your response').selectOption('accept');
  await mara.getByRole('button', { name: 'Send response' }).click();
  await mara.getByRole('link', { name: 'View deliveries' }).click();
  // Accepting the offer does not open delivery by itself; the lead has to confirm access first.
  await expect(mara.getByText('Confirmed current media access is required before assignment delivery.')).toBeVisible();

  await lead.getByRole('button', { name: 'Refresh status' }).click();
  await expect(lead.getByRole('button', { name: 'Confirm show access' })).toBeVisible();
  await lead.getByText('Edit / prepare assignment brief').click();
  // These words are never saved. They must outlast the redraw after access is confirmed by another
  // button, and they are the reason the lead is later asked before refreshing.
  await lead.getByLabel('What to capture').fill('Half a thought');
  await lead.getByRole('button', { name: 'Confirm show-specific access' }).click();
  await expect(lead.getByText('Access: confirmed')).toBeVisible();
  await expect(lead.getByLabel('What to capture')).toHaveValue('Half a thought');

  await mara.getByRole('button', { name: 'Refresh status' }).click();
  // A locator searches anew at each use, so the same helper still finds a photo after the page has
  // been drawn again.
  const photo = (id: string) => mara.locator(`[data-photo-file="${id}"]`);
  await mara.getByRole('button', { name: 'Load more of your photos' }).click();
  await expect(photo('delivery-5').getByLabel(/^Allow this photo/)).toBeDisabled();
  for (const id of ['delivery-5', 'delivery-1']) await photo(id).getByLabel('Deliver this photo').check();
  // Of the two delivered photos, just this one gets the permission. That is why the batch later
  // counts 2 photos and the question before publishing counts 1.
  await photo('delivery-1')
    .getByLabel(/^Allow this photo/)
    .check();
  await expect(mara.getByText('2 photos selected')).toBeVisible();
  // After a conflict, the page is drawn again with the chosen photos of a later page of the library.
  await town.trouble('409', 'POST /workspace/photography');
  await mara.getByRole('button', { name: 'Submit selected photos for review' }).click();
  await expect(mara.getByText('This changed since you opened it.')).toBeVisible();
  await expect(mara.getByText('2 photos selected')).toBeVisible();
  // The simulated conflict hits a single request. Pressing again, without choosing the photos
  // anew, must therefore deliver both of them.
  await mara.getByRole('button', { name: 'Submit selected photos for review' }).click();
  await expect(mara.getByRole('heading', { name: 'Batch 1 · 2 photos' })).toBeVisible();

  const questions: string[] = [];
  // With no listener, Playwright dismisses dialogs, which would cancel both the refresh and the
  // publishing. This one accepts them and keeps their messages, and it has to be in place before
  // the refresh below.
  lead.on('dialog', (dialog) => {
    questions.push(dialog.message());
    return dialog.accept();
  });
  await lead.getByRole('button', { name: 'Refresh status' }).click();
  await lead.getByRole('link', { name: 'Review submitted photos' }).click();
  await expect(lead.getByRole('heading', { name: 'Batch 1 · 2 photos' })).toBeVisible();
  await lead.getByRole('link', { name: 'history' }).click();
  await lead.getByRole('link', { name: 'deliverables' }).click();
  // After a change of tab the focus must be on the link that was followed, or somebody using the
  // keyboard would lose their place.
  await expect(lead.getByRole('link', { name: 'deliverables' })).toBeFocused();
  await lead.getByLabel('Decision').selectOption('approve');
  await lead.getByRole('button', { name: 'Save review' }).click();
  // check() insists on a single match, so this also fails if the photo without permission is
  // offered for publishing.
  await lead.locator('[data-photography-form=publish]').getByRole('checkbox').check();
  await lead.getByRole('button', { name: 'Publish selected gallery photos' }).click();
  await expect(lead.locator('#toast')).toHaveText('Selected gallery photos published.');
  // The comparison covers order and number, so an extra question, for instance when switching
  // tabs, would fail here.
  expect(questions).toEqual([
    'Refresh and discard unsaved photography changes?',
    'Publish 1 selected photos to this show’s public gallery?',
  ]);
  await lead.getByRole('link', { name: 'View the published gallery' }).click();
  await expect(lead.getByRole('heading', { name: /Exit Sign.* in pictures/ })).toBeVisible();
});
