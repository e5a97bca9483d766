/*
 * Drives the Sticker Book in a real browser: opening sealed stickers, styling the book, browsing
 * it, choosing featured stickers and laying out spreads. Each test enters the town as a member and
 * follows one long path, where later counts and orders depend on the steps before them. Several
 * steps call town.trouble just before an action, check that nothing was lost, and repeat the
 * action, relying on the trouble being over by then. Other members or a second window then look at
 * the same book, to show what was really saved and who may see it.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../town.ts';

/**
 * The exact flag keeps 'Open all' apart from 'Open all…' and 'Save' from 'Save spread'. It has no
 * effect on a regular expression, which is how a name that goes on with more text is matched.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const turnTo = (page: Page, name: string) =>
  page.getByRole('navigation', { name: 'Sticker Book pages' }).getByRole('link', { name }).click();
/**
 * This combobox is opened through a separate button named after the field, as in 'View options',
 * and the option must match in full.
 */
const pick = async (page: Page, field: string, name: string) => {
  await button(page, `${field} options`).click();
  await page.getByRole('option', { name, exact: true }).click();
};

// The number of seals ties the steps together: 10 at first, 9 after one is filed, 8 after the
// dialog is closed with Escape, and then all 8 at once.
test('a fan breaks the seals, files the stickers and sees the new rank', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/book');
  const seals = button(page, 'Open sealed sticker');
  const toast = page.locator('#toast');
  await page.getByRole('link', { name: '10 ready to open' }).click();
  await expect(page.getByRole('heading', { name: 'Ready to open' })).toBeFocused();
  await button(page, 'Show 2 more unopened').click();
  // Eight of the ten seals show at first, so index 8 is the first one the button revealed. Focus
  // must move there, or a keyboard reader would have to find the new ones again.
  await expect(seals.nth(8)).toBeFocused();

  // The connection drops while a sticker is being opened. The toast must say something and all 10
  // seals must remain, so the same sticker can be opened by a second click.
  await town.trouble('hang-up', '/sticker-opening');
  // Some last nights earned a second sticker too, whose seal then comes first.
  const lastNight = seals.and(page.locator('[data-id=show-coat-check-blues]'));
  await lastNight.click();
  await expect(toast).not.toBeEmpty();
  await expect(seals).toHaveCount(10);
  await lastNight.click();
  await button(page, 'File in Shows').last().click();
  await expect(toast).toHaveText('Filed in Shows.');
  await expect(seals).toHaveCount(9);

  await seals.nth(2).click();
  await expect(page.getByRole('dialog', { name: 'New sticker' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(seals).toHaveCount(8);
  // The third seal is gone, so index 2 now means the one that followed it. Focus goes to that
  // neighbour and not back to the top of the page.
  await expect(seals.nth(2)).toBeFocused();

  await page.reload();
  await page.getByText('More', { exact: true }).click();
  await button(page, 'Open all…').click();
  await expect(page.getByRole('dialog', { name: 'Open all 8 stickers?' })).toBeVisible();
  // Focus starts on the button that declines, so pressing Enter at once leaves the stickers
  // sealed.
  await expect(button(page, 'Keep unopened')).toBeFocused();
  await button(page, 'Open all').click();
  await expect(toast).toHaveText('8 stickers filed.');
  await expect(page.getByText('✓ All caught up. Your new stickers are filed.')).toBeFocused();
  await turnTo(page, 'Attendance milestones');
  await expect(page.locator('[data-rank-celebration] h3')).toHaveText('Bronze regular');
  // The celebration belongs to the first sight of the rank. After a reload the rank is still
  // there, but without the celebration attribute.
  await page.reload();
  await expect(page.locator('[data-attendance-rank]:not([data-rank-celebration])')).toBeVisible();
});

test('a pack styles the whole book, and only for those who hold it', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/book');
  // End takes the slider to its maximum. The preview's knob must still show 100 after a switch to
  // the Indie preset and back, so trying a pack does not throw away the member's own cover.
  await page.getByRole('slider', { name: 'Drive' }).press('End');
  await button(page, 'Customize').click();
  const material = page.getByRole('combobox', { name: 'Material', exact: true });
  await pick(page, 'Pack preset', 'Indie');
  await expect(material).toHaveValue('Record sleeve');
  await pick(page, 'Pack preset', 'Custom cover');
  await expect(material).toHaveValue('Stompbox enclosure');
  await expect(page.locator('#kx-book-preview .kx-pedal-knob').first()).toHaveAttribute('style', /100/);
  await pick(page, 'Pack preset', 'Indie');
  await page.getByRole('tab', { name: 'Inside' }).click();
  await pick(page, 'Category', 'Contributions');
  // This overrides one category only. Theo later sees warm paper on Contributions while Shows,
  // which was not changed, has vellum.
  await pick(page, 'Page stock', 'Warm paper');
  await town.trouble('503', '/sticker-book/design');
  await button(page, 'Save').click();
  // A failed save leaves the dialog open with its choices, so a second press on Save is enough.
  await expect(page.getByRole('dialog').getByRole('alert')).toContainText('out of service');
  await button(page, 'Save').click();
  await expect(page.locator('#toast')).toHaveText('Sticker Book pack applied.');

  await town.enter(page, 'theo.l', '#/book/juno.park');
  await expect(page.locator('.kx-book-cover')).toHaveAttribute('data-material', 'sleeve');
  await page.getByRole('link', { name: 'Open Sticker Book' }).click();
  await expect(page.locator('[data-category=shows]')).toHaveAttribute('data-paper', 'vellum');
  await expect(page.locator('[data-category=contributions]')).toHaveAttribute('data-paper', 'warm');
  await page.locator('[data-community-tab=book]').click();
  await button(page, 'Customize').click();
  // A locator looks its element up anew on each use, so this one now finds the dialog in Theo's
  // own book. His material is not the sleeve he just saw on the other cover, and no pack preset is
  // offered to him.
  await expect(material).toHaveValue('Grooved vinyl');
  await expect(page.getByRole('combobox', { name: 'Pack preset' })).toHaveCount(0);
});

test('a reader keeps their view, their search and their place, and chooses what their page shows', async ({
  page,
  town,
}) => {
  await town.enter(page, 'juno.park', '#/book/~/contents');
  let loads = 0;
  // The first covers must be there before the counting starts, or the opening load of the book
  // would be counted too.
  await page.locator('.kx-category-cover').first().waitFor();
  page.on('request', (request) => {
    // A match adds 1 and anything else adds 0. Saving the view goes to an address ending in
    // /sticker-book/design and so does not count. The total must be 0 after searching and changing
    // views, and 1 after coming back from the show.
    loads += Number(request.url().endsWith('/sticker-book'));
  });
  await page.locator('.kx-category-cover').first().click();
  await expect(page.getByRole('heading', { name: 'Shows', level: 2 })).toBeFocused();
  const view = page.getByRole('combobox', { name: 'View', exact: true });
  await town.trouble('503', '/sticker-book/design');
  await pick(page, 'View', 'Grid');
  await expect(page.locator('#toast')).toContainText('out of service');
  // The failed save puts the field back to Album, so it does not show a view that was not kept.
  await expect(view).toHaveValue('Album');
  await page.getByRole('searchbox').fill('no such night');
  await expect(page.getByText('No stickers match this search.')).toBeVisible();
  await pick(page, 'View', 'Grid');
  await expect(page.locator('.kx-book-category')).toHaveAttribute('data-book-view', 'grid');
  await expect(view).toBeFocused();
  await expect(view).toHaveAttribute('aria-expanded', 'false');
  // Changing the view redraws the book, but the search must stay in force, so there are still no
  // stickers to view.
  await expect(page.getByRole('button', { name: 'View sticker' })).toHaveCount(0);
  await page.getByRole('searchbox').fill('');
  expect(loads).toBe(0);

  const oldest = page.locator('[data-book-sticker]').last();
  await oldest.getByRole('button', { name: 'View sticker' }).click();
  await page.getByRole('link', { name: 'Open show' }).click();
  await page.locator('.ev-page').waitFor();
  await page.goBack();
  // Going back loads the book again, yet the reader must land on the sticker they left from,
  // focused and scrolled into view, although it is the last in the list.
  await expect(oldest.getByRole('button', { name: 'View sticker' })).toBeFocused();
  await expect(oldest).toBeInViewport();
  expect(loads).toBe(1);

  const cards = page.locator('.featured-drag-card strong');
  const count = page.locator('[data-featured-count]');
  await expect(oldest.getByRole('checkbox')).toBeDisabled();
  await page.getByText('Featured on your page · 4').click();
  const [first, second, third, fourth] = await cards.allTextContents();
  // All 4 places are taken, which is why the checkbox of the oldest sticker is disabled. Removing
  // the fourth frees a place for it.
  await page.getByRole('checkbox', { name: `Feature ${fourth} on your page` }).click();
  // Dropping the first card on the third turns first, second, third into second, third, first.
  // Ticking the oldest puts it at the end, and one move earlier gives second, third, added, first.
  await cards.first().dragTo(page.locator('.featured-drag-card').nth(2), { targetPosition: { x: 140, y: 40 } });
  await oldest.getByRole('checkbox').check();
  const added = await oldest.getByRole('heading').innerText();
  await button(page, `Move ${added} earlier`).click();
  await turnTo(page, 'Contents');
  await page.locator('.kx-category-covers').waitFor();
  // Leaving for another page of the book must keep the unsaved order, and the summary has to say
  // that it is unsaved.
  await page.getByText('Featured on your page · 4 · Unsaved').click();
  await expect(count).toHaveText('4 / 4 featured · Remove one to swap · Unsaved changes');
  await button(page, 'Save featured stickers').click();
  await expect(page.locator('#toast')).toHaveText('Featured stickers saved.');

  // With the places full, the fourth sticker can come back only by replacing another. It takes the
  // place of the second, at the front, so the profile shows fourth, third, added, first.
  await button(page, fourth as string).click();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: second as string })
    .click();
  await expect(cards.first()).toHaveText(fourth as string);
  await page.goto('/community/#/profile/juno.park');
  await expect(page.locator('.featured-sticker strong')).toHaveText([fourth, third, added, first] as string[]);
});

test('a spread is laid out, survives its dialog and a failure, and shares only what was ticked', async ({
  page,
  town,
  browser,
}) => {
  await town.enter(page, 'juno.park', '#/book/~/spreads');
  const across = page.getByLabel('Move across (%)');
  const status = page.locator('[data-spread-save-status]');
  await button(page, 'New spread').click();
  await page.getByLabel('Spread name').fill('Souvenirs');
  const search = page.getByLabel('Search opened stickers');
  await search.fill('room');
  await page.keyboard.press('Enter');
  // Hovering first lets any scrolling happen before the search box is measured. The later
  // comparison then shows whether adding a sticker pushed the search box away.
  await button(page, 'Room Hopper').hover();
  const before = await search.boundingBox();
  await button(page, 'Room Hopper').click();
  // Waits, as a second press must not hit another sticker.
  await expect(across).toBeAttached();
  expect(await search.boundingBox()).toEqual(before);
  await search.fill('');
  await button(page, 'On Air').click();

  const canvas = page.locator('[data-spread-canvas]');
  await button(page, 'Arrange Room Hopper').hover();
  await page.mouse.down();
  // Measured after the hover, which may have scrolled the page. boundingBox() gives null for
  // something invisible, and the defaults keep the destructuring from throwing.
  const { x = 0, y = 0, width = 0, height = 0 } = (await canvas.boundingBox()) ?? {};
  await page.mouse.move(x + width + 60, y + height / 2, { steps: 4 });
  await page.mouse.up();
  // The pointer ended 60 pixels beyond the right edge, but the sticker stops at 88. A single Undo
  // returns it to 28, so the four moves of the drag make up one step in the history.
  await expect(across).toHaveValue('88');
  await button(page, 'Undo').click();
  await expect(across).toHaveValue('28');
  await button(page, 'Redo').click();

  // A value of 100 is past the 88 where the drag stopped, and saving it is refused. Preview is on
  // at that moment, so the editor must come back to the field in question for focus to land there.
  await across.fill('100');
  await button(page, 'Preview').click();
  await button(page, 'Save spread').click();
  await expect(across).toBeFocused();
  await across.fill('40');
  await page.locator('[data-spread-index] summary').first().click();
  await page.getByRole('textbox', { name: 'Sticker note' }).fill('For my eyes');
  await button(page, 'Add a note').click();
  // The keys go to whatever has focus, so adding a note must place the cursor in it.
  await page.keyboard.type('For everybody');
  await page.locator('[data-spread-caption]').getByLabel('Include this note when shared').check();
  await page.getByLabel('Share with people who can view my Sticker Book').check();
  // Escape closes the editor before anything was saved. Opening a new spread must bring back the
  // draft, including the 40 typed last.
  await page.keyboard.press('Escape');
  await button(page, 'New spread').click();
  await expect(status).toHaveText('Unsaved draft restored.');
  await expect(across).toHaveValue('40');
  await town.trouble('503', '/sticker-book/design');
  await button(page, 'Save spread').click();
  await expect(status).toHaveText('Not saved · your edits are still here. The saved version is unchanged.');
  await button(page, 'Save spread').click();
  await expect(page.locator('#toast')).toHaveText('Spread saved.');

  const other = await browser.newPage();
  await town.enter(other, 'theo.l', '#/book/juno.park/spreads');
  await button(other, 'Souvenirs Featured Flyer · 2 stickers').click();
  // A list of one text also demands exactly one note, so the private 'For my eyes' must not be
  // there in any form.
  await expect(other.locator('.kx-spread-note')).toHaveText(['For everybody']);
  const download = other.waitForEvent('download');
  await button(other, 'Export public spread data').click();
  expect((await download).suggestedFilename()).toBe('kx-public-spread.json');

  // Somebody deletes it in a second window while this one still edits it.
  await town.enter(other, 'juno.park', '#/book/~/spreads');
  for (const window of [page, other]) {
    await button(window, /^Souvenirs/).click();
    await button(window, 'Edit spread').click();
    await window.getByText('More spread options').click();
  }
  await button(other, 'Delete spread').click();
  await button(other, 'Confirm delete spread').click();
  await expect(other.locator('#toast')).toHaveText('Spread deleted.');
  await other.close();
  page.once('dialog', (question) => question.accept());
  // The saved version no longer exists, so reloading it has to close the editor and say so, not
  // leave the deleted spread open for editing.
  await button(page, 'Reload saved version').click();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page.getByText('This spread is unavailable.')).toBeVisible();
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 360, height: 760 }, hasTouch: true });

  test('a long press carries a featured sticker to the last place', async ({ page, town }) => {
    await town.enter(page, 'juno.park', '#/book/~/contents');
    await page.getByText('Featured on your page · 4').tap();
    const cards = page.locator('.featured-drag-card');
    await expect(cards).toHaveCount(4);
    // Jumping at once, without smooth scrolling, keeps the cards still while their coordinates are
    // read.
    await page
      .locator('[data-featured-strip]')
      .evaluate((strip) => strip.scrollIntoView({ block: 'center', behavior: 'instant' }));
    const [first, ...others] = await cards.locator('strong').allTextContents();
    // A DevTools session works only in Chromium, but it can hold a finger down over several steps,
    // while tap() lifts it at once.
    const screen = await page.context().newCDPSession(page);
    const touch = async (type: 'touchStart' | 'touchMove', card: number) => {
      const { x = 0, y = 0, width = 0 } = (await cards.nth(card).boundingBox()) ?? {};
      // The finger lands right of the middle: a card 100 pixels wide starting at 20 is touched at
      // 95.
      await screen.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x: x + width * 0.75, y: y + 50 }] });
    };
    await touch('touchStart', 0);
    // The card must have been picked up before the finger moves, as the drag starts only after a
    // long press.
    await expect(cards.first()).toHaveClass(/dragging/);
    await touch('touchMove', 2);
    await touch('touchMove', 3);
    await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    await expect(cards.locator('strong')).toHaveText([...others, first] as string[]);
  });
});
