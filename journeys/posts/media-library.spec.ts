/*
 * Drives a photographer's library through uploads, edits, conflicts, deletion and bulk selection.
 * The pictures are generated in memory, and failures are staged just before the request that
 * should meet them. Much of what is checked is what survives a refusal: the same button is pressed
 * again, without retyping, and must then succeed. Two tabs of one context stand for the same
 * person working from an outdated page.
 */
import type { Page } from '@playwright/test';
import sharp from 'sharp';
import { expect, test } from '../town.ts';

/**
 * Builds a file in the form that setInputFiles accepts, so no images need to be stored. Different
 * colours give files with different bytes, so they are not copies of each other.
 */
const picture = async (name: string, background: string) => ({
  name,
  mimeType: 'image/png',
  buffer: await sharp({ create: { width: 60, height: 40, channels: 3, background } })
    .png()
    .toBuffer(),
});

/**
 * The exact match keeps longer button names out. Where several buttons share a name, the first on
 * the page is pressed, so the order of the cards matters.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click();
/** The name of each button ends with that of its photo. */
const openDetails = (page: Page) => page.getByText('Details & permissions').first().click();

test('a photographer uploads a batch, loses the line, and publishes a photo', { tag: '@firefox' }, async ({
  page,
  town,
}) => {
  await town.enter(page, 'yuki.b', '#/media?upload=1');
  const totals = page.locator('.media-totals');
  const toast = page.locator('#toast');
  const dialog = page.getByRole('dialog');
  const chooser = page.locator('[name=mediaFiles]');
  const gif = { name: 'dance.gif', mimeType: 'image/gif', buffer: Buffer.from('GIF89a') };
  // The GIF is only a six-byte header. It gets no preview and is the one that needs attention,
  // hence two images in the queue but a total of three.
  await chooser.setInputFiles([await picture('one.png', 'tomato'), await picture('two.png', 'teal'), gif]);
  await expect(page.locator('.media-queue img')).toHaveCount(2);
  await press(page, 'Upload queued files');
  await expect(totals).toHaveText('2 of 3 uploaded privately · 1 need attention');

  // Without an answer the page cannot tell whether the photo was stored. The retry must not add it
  // twice: the total goes from 2 of 3 to 3 of 4, and the library shows 17 photos where a duplicate
  // would make it 18.
  await town.trouble('lost-answer', 'POST /uploads');
  await chooser.setInputFiles(await picture('three.png', 'gold'));
  await press(page, 'Upload queued files');
  await expect(page.locator('.media-queue > li').last()).toContainText(
    'Upload response unavailable. Retry this file; its request is protected against duplicates.',
  );
  await press(page, 'Retry this file');
  await expect(totals).toHaveText('3 of 4 uploaded privately · 1 need attention');
  await expect(page.locator('.media-count')).toHaveText('17 matching photos');

  await openDetails(page);
  await dialog.getByLabel('Caption').fill('All gold.');
  await dialog.getByLabel('My photographer portfolio').check();
  // Saved too early on purpose: a public use is ticked but no permission is given. The refusal
  // must also move the focus to the field that is lacking.
  await press(page, 'Save details');
  await expect(dialog.getByRole('alert')).toHaveText('Confirm your permission before choosing public uses.');
  await expect(dialog.getByLabel('Your permission')).toBeFocused();
  await dialog.getByLabel('Your permission').selectOption('creator');
  await dialog.getByLabel('Creator name').fill('Yuki Brandt');
  // With force, Playwright sets the value without waiting for the select to be visible and
  // enabled.
  await dialog.locator('[name=bandId]').selectOption('velvet-hinge', { force: true });
  await dialog.locator('[name=venueId]').selectOption('corner-cellar', { force: true });
  await dialog.locator('[name=photographerId]').selectOption('__unknown__', { force: true });
  // Dismissing the question means staying. The dialog keeps its edits, and the save that follows
  // depends on them.
  page.once('dialog', (question) => question.dismiss());
  await page.keyboard.press('Escape');
  await press(page, 'Save details');
  await expect(toast).toHaveText('Media updated.');

  await page.getByLabel('Select photo').first().check();
  await press(page, 'Publish to portfolio');
  // The label says "photos" even for one, and press compares the whole name.
  await press(page, 'Confirm · 1 photos');
  await expect(page.locator('.media-card').first()).toContainText('Portfolio publication allowed');
  await expect(page.locator('.media-selection')).toBeHidden();
  await town.enter(page, 'marisol', '#/band-photos/velvet-hinge');
  await expect(page.locator('.page-tagged').first()).toContainText('Velvet Hinge • Corner Cellar • Unknown');
});

test('a conflict keeps what was typed, and a delete is told as done when the page cannot follow', async ({
  page,
  context,
  town,
}) => {
  await town.enter(page, 'mara.voss', '#/media');
  // Both tabs share a session and open the details before either one saves, so they start from the
  // same revision.
  const other = await context.newPage();
  await other.goto(page.url());
  for (const each of [page, other]) await openDetails(each);
  await page.getByLabel('Caption').fill('Typed here');
  await other.getByLabel('Creator name').fill('Saved there');
  await press(other, 'Save details');
  await expect(other.locator('#toast')).toHaveText('Media updated.');
  await press(page, 'Save details');
  await expect(page.getByRole('dialog')).toContainText('This photo was changed since you opened it.');
  // The second save is accepted and joins both edits: the caption typed here, and the creator name
  // from the other tab, which was not touched here.
  await press(page, 'Save details');
  await expect(page.locator('.media-card').first()).toContainText(/Saved there\s+Typed here/);

  // The other tab still has an older revision.
  await other.getByLabel('Select photo').first().check();
  await press(other, 'Hide everywhere');
  await press(other, 'Confirm · 1 photos');
  await expect(other.getByRole('dialog')).toContainText('was changed since you selected it.');
  // The refusal leaves the dialog open, and confirming once more goes through without selecting
  // the photo again.
  await press(other, 'Confirm · 1 photos');
  await expect(other.locator('.media-card').first()).toContainText('Hidden everywhere');

  await openDetails(page);
  await press(page, 'Delete underlying file');
  await page.getByLabel('Type DELETE').fill('DELETE');
  // The trouble is for the session read, not for the delete. It is set right before the delete, so
  // that the refresh afterwards meets it and the page has to report a success it cannot display.
  await town.trouble('503', 'GET /session');
  await press(page, 'Permanently delete file');
  await expect(page.locator('#toast')).toContainText('Saved, but the page could not refresh.');
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('a long library pages, holds twenty selected photos, and is searched', async ({ page, town }) => {
  // The return address contains # and /, so it is encoded to travel as one query value.
  await town.enter(page, 'mara.voss', `#/media?return=${encodeURIComponent('#/work/photography/uploads')}`);
  await expect(page.getByRole('main').getByRole('link', { name: 'Photography' })).toHaveAttribute(
    'href',
    '#/work/photography/uploads',
  );
  await press(page, 'Load more photos');
  await expect(page.getByRole('button', { name: 'Load more photos' })).toHaveCount(0);
  const boxes = page.getByLabel('Select photo');
  // Clicks one box more than the limit, in page order. The first 20 are taken and the 21st, the
  // last box on the page, is refused and stays unchecked.
  await boxes.evaluateAll((all: HTMLElement[]) => all.slice(-21).map((box) => box.click()));
  await expect(page.locator('#toast')).toHaveText('Select up to 20 photos at once.');
  await expect(page.locator('.media-selection')).toContainText('20 selected');
  await expect(boxes.last()).not.toBeChecked();

  await press(page, 'Link to shows / credits');
  const dialog = page.getByRole('dialog');
  const search = dialog.getByLabel('Find a show');
  await search.fill('rust carnival');
  // Text in the search field is not a choice: confirming now must ask for one of the results.
  await press(page, 'Confirm · 20 photos');
  await expect(dialog.getByText('Choose from the results below')).toBeVisible();
  await dialog.getByLabel(/^Rust Carnival · /).check();
  // It is found again, but is chosen already.
  await search.fill('carnival');
  await dialog.locator('[name=photographerId]').selectOption('Unknown');
  await press(page, 'Confirm · 20 photos');
  await expect(dialog.getByRole('alert')).toContainText('Check “Replace the credits on all selected photos too”');
  // Accepting means leaving, and the changes are dropped. Playwright dismisses such questions
  // itself when nobody listens, so without this handler the dialog would stay open.
  page.once('dialog', (question) => question.accept());
  await page.keyboard.press('Escape');

  await page.getByLabel('Search your photos').fill('tuba');
  await press(page, 'Find photos');
  await expect(page.getByRole('heading', { name: 'No matching photos' })).toBeVisible();
  // Twenty photos were still selected before the search, so the selection bar must go away along
  // with the results.
  await expect(page.locator('.media-selection')).toBeHidden();
});
