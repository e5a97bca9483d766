/*
 * Follows work between production and a band from both ends. In the first test a band member
 * answers an offer and an advance request; in the second, production shares instructions while a
 * band member's page is already open to receive them. Both send something incomplete first and
 * check the refusal before the accepted version. Text typed before a conflict or a change of
 * artist has to be there afterwards.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../town.ts';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click();

test('a band member answers an offer for the band', async ({ page, town }) => {
  await town.enter(page, 'marisol', '#/work/roles');
  await page.getByRole('link', { name: 'Artists I work with' }).click();
  await page.getByRole('link', { name: 'Open artist work' }).click();
  await page.getByRole('link', { name: /^Sent offers/ }).click();
  // `note` and `tick` are looked up afresh at each use, so they still work after the form is
  // redrawn following the conflict.
  const note = page.getByLabel('Acceptance note / decline reason / question');
  const tick = page.getByLabel('I approve this exact response for this artist.');
  await page.getByLabel(/^Respond for/).selectOption('accept');
  await note.fill('We are in.');
  // Reviewing and ticking are separate steps: confirming after the review alone is refused.
  await press(page, 'Review exact response');
  await press(page, 'Confirm this artist response');
  await expect(page.getByText('Confirm the exact response after reviewing it.')).toBeVisible();

  // Set after the unticked attempt, so that it meets the first properly approved response.
  await town.trouble('409', '/workspace/roles/artist/velvet-hinge/respond');
  await tick.check();
  await press(page, 'Confirm this artist response');
  await expect(page.getByText('This changed since you opened it.')).toBeVisible();
  await press(page, 'Review latest / keep my input');
  await expect(page.getByRole('button', { name: 'Review latest / keep my input' })).toBeHidden();
  await expect(note).toHaveValue('We are in.');

  // The note survives the conflict, but the approval has to be given anew: the response is
  // reviewed and ticked again before it is sent.
  await press(page, 'Review exact response');
  await tick.check();
  await press(page, 'Confirm this artist response');
  await expect(
    page.getByRole('main').getByText('Artist response saved. Production ownership and payments are unchanged.'),
  ).toBeVisible();
  await page.getByRole('link', { name: /^Itinerary/ }).click();
  await expect(page.getByRole('heading', { name: 'Untitled Spring Thing', exact: true })).toBeVisible();

  await page.getByRole('link', { name: /^Advance requests/ }).click();
  await page.getByLabel('Your band’s response').first().fill('Four of us, one van.');
  await press(page, 'Submit advance response');
  await expect(page.getByRole('main').getByText('Advance response saved in the original request.')).toBeVisible();
});

test('production shares visit instructions, each artist’s apart, and the band reads them', async ({
  page,
  town,
  browser,
}) => {
  // A separate context keeps Cass signed in beside Ines. The page opens before anything is shared,
  // so the new link has to reach it without a reload.
  const band = await (await browser.newContext()).newPage();
  await town.enter(band, 'cass.t', '#/work/roles/artist/velvet-hinge?panel=visits');
  await town.enter(page, 'ines.k', '#/work/roles/show/exit-sign');
  const artist = page.getByRole('combobox', { name: 'Artist on this show' });
  const contact = page.getByLabel('Approved reporting contact / method');
  const links = page.getByLabel('Approved resource links / one label | HTTPS URL per line');
  // No artist has been chosen yet, so this text belongs to the one selected at the start. Coming
  // back to Moth Department below finds it again.
  await contact.fill('Only for Moth Department');
  await artist.selectOption('Velvet Hinge');
  // The unsaved contact must not spill over to the other artist, whose own value starts with
  // Ines's name.
  await expect(contact).toHaveValue(/^Ines Kaplan/);

  // An address without a label is refused. The corrected text below has blank lines around it,
  // which are accepted.
  await links.fill('https://files.example.org/parking');
  await page.getByLabel('Why these details are being shared or withdrawn').fill('Parking changed.');
  await page.getByLabel(/^I approve sharing these exact contacts/).check();
  await press(page, 'Share this artist packet');
  await expect(page.getByText('Use a label | HTTPS URL for every resource link.')).toBeVisible();
  await links.fill('\nParking | https://files.example.org/parking\n');
  await press(page, 'Share this artist packet');
  await expect(
    page.getByRole('main').getByText('Approved artist instructions saved. Original show facts are unchanged.'),
  ).toBeVisible();
  await expect(page.getByText('Currently shared version 2')).toBeVisible();
  // Allows longer than Playwright's default five seconds, because the band's page has to pick up
  // the change by itself.
  await expect(band.getByRole('link', { name: 'Parking' })).toBeVisible({ timeout: 10_000 });

  await artist.selectOption('Moth Department');
  await expect(contact).toHaveValue('Only for Moth Department');
  // Picks the first calendar day with bold content in it. The day and its month then go into the
  // URL, and exactly one day may be marked as pressed.
  await page.locator('[data-role-day]:has(b)').first().click();
  await expect(page).toHaveURL(/\?day=[\d-]+&month=[\d-]+$/);
  await expect(page.locator('[data-role-day][aria-pressed=true]')).toHaveCount(1);
});
