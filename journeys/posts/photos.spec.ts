/*
 * Covers viewing a gallery and choosing a band's photos while other people change the same photos.
 * The first test keeps a viewer open as the photographer hides what it shows. The second builds up
 * one set of choices through a refused tick, a reorder, a conflict, a slow save and a withdrawn
 * photo, so its steps depend on the order left by the ones before.
 */
import type { Locator } from '@playwright/test';
import { expect, test } from '../town.ts';

test('a fan steps through a gallery, follows a credit and comes back to the same photo', async ({
  page,
  town,
  browser,
}) => {
  await town.enter(page, 'juno.park', '#/event/coat-check-blues');
  const viewer = page.getByRole('dialog');
  await page.locator('.media-show-gallery button').first().click();
  await viewer.getByRole('button', { name: 'Next photo' }).click();
  // One step by button and one by key, so the viewer goes from the first photo to the third and
  // both ways are tried.
  await page.keyboard.press('ArrowRight');
  await expect(viewer).toContainText('3 of 5');
  await viewer.getByRole('link', { name: 'Mara Voss' }).click();
  await expect(page.locator('.profile-canvas')).toBeVisible();
  await expect(viewer).toBeHidden();
  await page.goBack();
  // The gallery is awaited first, since the viewer opens again over it. It must return to the
  // third photo, not the first.
  await page.locator('.media-show-gallery').waitFor();
  await expect(viewer).toContainText('3 of 5');
  await viewer.getByRole('button', { name: 'Share photo' }).click();
  // Kept while the photo is still visible, to be opened after it has been hidden.
  const link = await viewer.getByLabel('Photo share link').inputValue();

  const mara = await browser.newPage();
  await town.enter(mara, 'mara.voss', '#/media?q=coat+check');
  // Hides the photo on view and the one after it. The first is then tried through the shared link
  // and the second through the Next button, whose viewer was opened before the change.
  for (const id of [3, 4]) await mara.locator(`[data-id="photo-coat-check-blues-${id}"] input`).check();
  await mara.getByRole('button', { name: 'Hide everywhere' }).click();
  await mara.getByRole('button', { name: 'Confirm · 2 photos' }).click();
  await expect(mara.locator('#toast')).toHaveText('Media updated.');
  await mara.close();

  await viewer.getByRole('button', { name: 'Next photo' }).click();
  await expect(viewer.getByRole('heading')).toHaveText('This item is no longer available');
  await page.goto(link);
  await expect(page.getByRole('main')).toContainText('This item is no longer available');
});

test('a band chooses its photos, and loses none of its choices to a conflict or a slow save', async ({
  page,
  context,
  town,
}) => {
  await town.enter(page, 'marisol', '#/band-photos/velvet-hinge');
  const toast = page.locator('#toast');
  const bar = page.locator('.action-bar');
  const sorted = page.locator('[data-page-photo-sort]');
  const card = (id: number) => page.locator(`.page-tagged[data-id="hinge-${id}"]`);
  // Joins the ids into one string, such as "hinge-3,hinge-2,hinge-4", so that a poll compares the
  // whole order at once.
  const order = () => sorted.evaluateAll((cards) => cards.map(({ dataset }) => dataset.id).join());
  const save = bar.getByRole('button', { name: 'save photo choices' });
  await expect(card(5).getByRole('button', { name: 'banner photo' })).toBeDisabled();
  await card(3).getByLabel('feature on this page').check();
  // A plain click, because check() fails when the box does not end up checked. Hinge-3 was the
  // third featured photo, so this fourth one has to be refused.
  await card(1).getByLabel('feature on this page').click();
  await expect(toast).toHaveText('Choose up to three featured photos.');
  const top = async (part: Locator) => (await part.boundingBox())?.y ?? 0;
  await expect
    .poll(async () => (await top(bar)) - (await top(toast)), 'the toast stands above the bar')
    .toBeGreaterThan(40);
  await expect(card(1).getByLabel('feature on this page')).not.toBeChecked();
  // The newly featured hinge-3 stands last and is dropped near the top left of the first card,
  // which turns 2, 4, 3 into 3, 2, 4. Moving the last card one place earlier then gives 3, 4, 2.
  await sorted
    .last()
    .getByLabel('Drag to reorder')
    .dragTo(sorted.first(), { targetPosition: { x: 20, y: 90 } });
  // The browser may still be dropping the card.
  await expect.poll(order).toBe('hinge-3,hinge-2,hinge-4');
  await sorted.last().getByLabel('Move photo earlier').click();
  await expect.poll(order).toBe('hinge-3,hinge-4,hinge-2');

  // The second tab saves first, so the save on the main page is based on an outdated state and is
  // refused. The choices stay, and saving again later succeeds.
  const other = await context.newPage();
  await other.goto(page.url());
  await other.getByRole('button', { name: 'save photo choices' }).click();
  await expect(other.locator('#toast')).toHaveText('Photo choices saved. Photographer credits stay attached.');
  await save.click();
  await expect(toast).toContainText('Someone else changed this page’s photo choices since you opened them.');

  // Takes the resolver out of the promise, so that the test decides when the held request may go
  // on to the server.
  let answer = () => {};
  const slow = new Promise<void>((resolve) => {
    answer = resolve;
  });
  await page.route('**/photos', (route) => slow.then(() => route.continue()), { times: 1 });
  await save.click();
  // Chosen while the save is still on its way. That save succeeds without it, so the bar must go
  // on showing unsaved choices and not claim that everything is stored.
  await card(2).getByRole('button', { name: 'profile photo' }).click();
  answer();
  await expect(toast).toHaveText('Photo choices saved. Photographer credits stay attached.');
  await expect(bar).toContainText('unsaved choices');
  await save.click();
  await expect(bar).toContainText('all choices saved');

  await card(8).getByRole('button', { name: 'repost', exact: true }).click();
  await expect(toast).toHaveText('Reposted with the original photographer.');
  await page.locator('#page-photo-search select').selectOption('reposted');
  await page.getByRole('button', { name: 'find', exact: true }).click();
  await expect(page.locator('.page-photo-results')).toContainText('7 tagged photos');

  // The photographer takes one of the featured photos out of her portfolio.
  await town.enter(page, 'yuki.b', '#/photo/hinge-4');
  await page.locator('.media-photo-detail > button').click();
  await page.getByRole('button', { name: 'Remove photo' }).click();
  await page.locator('[data-action=confirm-remove-portfolio]').click();
  await expect(toast).toHaveText('Portfolio photo removed.');
  await town.enter(page, 'marisol', '#/band-photos/velvet-hinge');
  // The withdrawn photo keeps its second place in the order but offers nothing except removal. The
  // list form of toHaveText also checks that there is exactly one button.
  await expect(sorted.nth(1).getByRole('button')).toHaveText(['remove']);
  await sorted.nth(1).getByRole('button').click();
  await expect.poll(order).toBe('hinge-3,hinge-2');
});
