/*
 * Uses the public front page as a visitor without an account: filters, saves, photos and a show
 * list that fails to load. Each test opens the page anew and depends on no other. Most read a
 * title, count or image address before a step and compare it afterwards, so they do not rely on
 * which shows are listed. The last test answers for the server and moves the page's clock by hand,
 * so that nobody waits for a real interval.
 */
import { expect, test } from '../town.ts';

test('a visitor finds a show of the weekend and comes back to it', { tag: '@firefox' }, async ({ page }) => {
  await page.goto('/');
  await page.getByText('More filters').click();
  await page.getByLabel('When').selectOption('This weekend');
  await expect(page).toHaveURL(/\/#shows\?when=weekend$/);
  const count = page.locator('#result-count');
  await expect(count).toHaveText(/^\d+ shows? coming up$/);
  const found = await count.textContent();

  // A locator is resolved anew at each use. After the way back, `show` is therefore the last
  // article of the list as it is then, which is the same show only if the filter still holds.
  const show = page.getByRole('article').last();
  const title = await show.getByRole('heading').textContent();
  await show.getByRole('button', { name: 'Details for' }).click();
  await page.getByRole('dialog').getByRole('link', { name: 'Show page' }).click();
  await expect(page).toHaveURL(/\/community\/.*show/);
  await expect(page.getByRole('heading', { level: 1 })).toHaveText(title ?? '');

  await page.getByRole('link', { name: '← All public shows' }).click();
  await expect(page).toHaveURL(/\/#shows\?when=weekend$/);
  await expect(count).toHaveText(found ?? '');
  // The focus has to be inside that same article, on an element with `data-show`, so that the
  // keyboard goes on where the visitor left.
  await expect(show.locator(':focus')).toHaveAttribute('data-show');
});

test('photos are a few rows away, and whoever comes back from a later show finds it open', async ({ page }) => {
  await page.goto('/');
  const shows = page.locator('#shows-list').getByRole('article');
  await expect(shows).toHaveCount(11);
  await page.getByText('All shows').click();
  // Taken once all shows are unfolded. If the list came back with only its first 11, `last()`
  // would be another show and the title below would not match.
  const late = shows.last();
  const title = await late.getByRole('heading').textContent();
  await late.getByRole('button', { name: 'Details for' }).click();
  await page.getByRole('dialog').getByRole('link', { name: 'Show page' }).click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText(title ?? '');
  await page.getByRole('link', { name: '← All public shows' }).click();
  await expect(late.locator(':focus')).toHaveAttribute('data-show');
  await expect(late.getByRole('heading')).toHaveText(title ?? '');
});

test('a night chosen from the head is marked, with its shows in sight; a save is taken back by name', async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await page.goto('/');
  const weekend = page.getByRole('link', { name: 'This weekend' });
  await weekend.click();
  await expect(weekend).toHaveAttribute('aria-current', 'true');
  const show = page.getByRole('article').first();
  await expect(show.getByRole('heading')).toBeInViewport();

  // At the bottom of the window, where the undo bar would be.
  const save = show.locator('[data-device-save]');
  await save.evaluate((button) => button.scrollIntoView({ block: 'end', behavior: 'instant' }));
  await save.click();
  const undo = page.locator('.device-undo');
  // The name of a featured show ends with "featured".
  const [name = ''] = ((await show.getByRole('heading').textContent()) ?? '').split(' featured');
  await expect(undo).toContainText(name);
  const foot = await undo.evaluate((bar) => bar.getBoundingClientRect().bottom);
  // The bar has to end above the button. If the button starts at 790 px, a bar that ends at 780
  // passes and one that ends at 800 covers it. A button without a box counts as 0, which fails for
  // a bar within the window.
  expect(foot).toBeLessThan((await save.boundingBox())?.y ?? 0);
  // The same button removes the save, so the undo that follows has to bring the pressed state
  // back.
  await save.click();
  await expect(undo).toContainText('Device save removed.');
  await undo.getByRole('button', { name: 'Undo' }).click();
  await expect(save).toHaveAttribute('aria-pressed', 'true');
});

test('the keyboard alone opens a photo, turns to the next and comes back to it', async ({ page }) => {
  await page.goto('/#photos');
  // The community's own photos replace those that the site brings along.
  await expect(page.locator('#gallery-position')).toHaveText(/ 12 photos$/);
  const photo = page.locator('#photo-track [data-photo]').first();
  await photo.focus();
  await page.keyboard.press('Enter');
  const viewer = page.getByRole('dialog');
  const shown = viewer.locator('#photo-dialog-image');
  await expect(shown).toBeVisible();
  const first = (await shown.getAttribute('src')) ?? '';
  await page.keyboard.press('ArrowRight');
  await expect(shown).not.toHaveAttribute('src', first);
  await page.keyboard.press('Escape');
  // The viewer has moved on to the second photo, but the focus returns to the one that opened it.
  await expect(photo).toBeFocused();
});

test('a list that cannot be had is said plainly; one that is there stays', async ({ page }) => {
  // Answers with the status alone and an empty body. The route stays in force until it is removed.
  const answers = (status: number) => page.route('/data/shows.json', (route) => route.fulfill({ status }));
  // The clock has to be replaced before the page loads, or the page's timers would run on real
  // time and `fastForward` would not reach them.
  await page.clock.install();
  await answers(503);
  await page.goto('/');
  const count = page.locator('#result-count');
  await expect(count).toHaveText('Show list unavailable');
  await expect(page.getByRole('alert')).toBeVisible();
  const search = page.getByRole('searchbox');
  await expect(search).toBeHidden();

  await page.unrouteAll();
  // This is 45 seconds, enough for the page to ask for the list again by itself.
  await page.clock.fastForward('00:45');
  await expect(count).toHaveText(/^\d+ shows coming up$/);
  await expect(search).toBeVisible();
  await expect(page.getByRole('alert')).toBeHidden();

  const titles = page.locator('#shows-list h2');
  const shows = await titles.allTextContents();
  await answers(503);
  // The wait begins before the clock moves, as the answer could otherwise arrive before anybody
  // listens for it.
  const failed = page.waitForResponse('/data/shows.json');
  await page.clock.fastForward('00:45');
  // Without this, the titles would be compared before the failed answer could have changed them.
  await failed;
  await expect(titles).toHaveText(shows);
  await expect(search).toBeVisible();
});
