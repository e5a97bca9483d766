/*
 * Follows volunteer work from a task's check-in to the lead's verification, and the stops of a
 * street route through delivery and hand-off. The first journey keeps the volunteer's page open
 * while the lead works in a separate browser context, so it can show that the verdict arrives
 * without a reload. Along the way it interrupts the connection and refuses a request, to prove
 * that typed notes outlast both.
 */
import sharp from 'sharp';
import { expect, test } from '../town.ts';

/**
 * Also used as the end of a regular expression below, so it must not contain characters that need
 * escaping there.
 */
const task = '#/work/volunteer/shift/low-tide-signal-water';

test('a volunteer checks in and reports, and sees the lead verify it', async ({ page, browser, town }) => {
  await town.enter(page, 'omar.b', '#/work/home');
  await page.getByText('Search & roles').click();
  // Types key by key, about a second for nine characters, so that the page can react in between.
  // The address must then hold the whole text, and the field must not have lost the focus.
  await page.getByLabel('Search your work').pressSequentially('water sta', { delay: 120 });
  await expect(page).toHaveURL(/q=water\+sta$/);
  await expect(page.getByLabel('Search your work')).toBeFocused();
  const open = page.getByRole('link', { name: 'Prepare / complete task' });
  await expect(open).toHaveCount(1);
  await open.click();

  await page.getByLabel('I am at the agreed task check-in point.').check();
  await page.getByRole('button', { name: 'Check in for this task' }).click();
  await expect(page.getByText('✓ Checked in')).toBeVisible();
  const notes = page.getByLabel(/^What u completed/);
  await notes.fill('Forty litres, and no queue.');

  await page.getByText('Optional approved photo').click();
  // Both consents are ticked for each attempt, so that the refusal below comes from the file and
  // not from a missing tick.
  const add = async (buffer: Buffer) => {
    await page.getByLabel(/^JPEG, PNG or WebP/).setInputFiles({ name: 'table.png', mimeType: 'image/png', buffer });
    await page.getByLabel(/^I have permission/).check();
    await page.getByLabel(/^This avoids customers/).check();
    await page.getByRole('button', { name: 'Add optional private photo' }).click();
  };
  // 5 × 1,048,576 = 5,242,880 bytes, which is over the limit of 4 MB. The second attempt has the
  // same name and type but is a small real PNG.
  await add(Buffer.alloc(5 * 1_048_576));
  await expect(page.getByText('Choose an approved image up to 4 MB.')).toBeVisible();
  await add(
    await sharp({ create: { width: 8, height: 8, channels: 3, background: 'red' } })
      .png()
      .toBuffer(),
  );
  await expect(page.getByRole('button', { name: 'Private proof · table.png' })).toBeVisible();

  // The notes are still there after a visit to another page, a lost connection and a refused request.
  await page.getByRole('link', { name: 'Volunteer home' }).click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Volunteer & street team');
  await page.goBack();
  await expect(notes).toHaveValue('Forty litres, and no queue.');
  const down = page.getByText(/^Updates unavailable\. Your notes stay here\./);
  await page.context().setOffline(true);
  await expect(down).toBeVisible();
  await page.context().setOffline(false);
  await expect(down).toBeHidden();
  // Only one request fails, as `times` is 1 by default. The message must appear first and then go
  // away by itself when a later request succeeds; checking only that it is hidden could pass
  // before the failure.
  await town.trouble('403', 'GET /workspace/volunteer/shift');
  await expect(down).toBeVisible();
  await expect(down).toBeHidden();
  await page.getByRole('button', { name: 'Submit completion for verification' }).click();
  await expect(page.locator('[data-vol-success]')).toHaveText(
    'Submitted privately · waiting for the lead to verify actual work.',
  );

  // A context has its own cookies, so signing in the lead leaves the volunteer signed in on
  // `page`.
  const lead = await (await browser.newContext()).newPage();
  await town.enter(lead, 'ines.k', '#/work/volunteer?view=review&show=low-tide-signal');
  await lead.getByRole('link', { name: 'Open task' }).click();
  await expect(lead).toHaveURL(new RegExp(`${task}$`));
  await lead.getByLabel('Review decision').selectOption('approve');
  await lead.getByLabel(/^Verification \/ requested correction/).fill('Saw it myself.');
  await lead.getByLabel(/^I checked the actual work/).check();
  await lead.getByRole('button', { name: 'Save verification / review' }).click();
  await expect(lead.locator('[data-vol-success]')).toHaveText(
    'Review saved · contribution and payment remain separate.',
  );
  // Nothing reloads this page: it must pick up the lead's decision by itself, and the old note
  // about waiting must be cleared.
  await expect(page.getByText('✓ Verified')).toBeVisible();
  await expect(page.locator('[data-vol-success]')).toHaveText('');
  await page.getByLabel(/^Collect this verified-contribution sticker/).check();
  await page.getByRole('button', { name: 'Collect sticker' }).click();
  await expect(page.getByRole('button', { name: 'Collect sticker' })).toHaveCount(0);
});

test('a tick for a hand-off stays with its stop while another is delivered', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/work/volunteer/shift/rust-carnival-street');
  await page.getByText('Manage active Street Team routes').click();
  // Ticked before another stop is saved. Saving updates the list, and the tick must still belong
  // to this stop afterwards.
  await page.getByRole('checkbox', { name: 'Moth Café' }).check();
  // Finds a stop by its heading rather than its position, so it stays correct if the order
  // changes.
  const stop = (name: string) => page.locator('[data-outcome]').filter({ has: page.getByRole('heading', { name }) });
  await page.getByLabel('Outcome for The Laundry').selectOption('delivered');
  await stop('The Laundry').getByRole('button', { name: 'Save stop outcome' }).click();
  await expect(stop('The Laundry')).toHaveAttribute('data-outcome', 'delivered');
  await page.getByRole('button', { name: 'Hand off selected stops' }).click();
  await expect(stop('Moth Café')).toHaveAttribute('data-outcome', 'transferred');
  // No step selects this stop, so it must keep its own outcome: the hand-off may move only what
  // was ticked.
  await expect(stop('Public library')).toHaveAttribute('data-outcome', 'out_of_stock');
});
