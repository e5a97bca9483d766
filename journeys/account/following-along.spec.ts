/** One window shows what another has saved, without being reloaded. */
import { expect, test } from '../town.ts';

test('two old nights are two memories, and the featured one comes and goes on her page', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/journal');
  // A locator is looked up again at each use, and `first()` may name another entry once new
  // memories are in the list. After the loop the half-written form is therefore found by what is
  // visible in it.
  const halfWritten = page.locator('.journal-entry').first();
  await halfWritten.locator('summary').click();
  await halfWritten.getByLabel('What do u remember?').fill('Half a thought');
  // The form for a new memory is the one with an empty `data-show-memory`. Both rounds of the loop
  // use it, so it has to be back, closed and ready, after the first save.
  const fresh = page.locator('details:has([data-show-memory=""])');
  for (const title of ['First night', 'Second night']) {
    await fresh.locator('summary').click();
    await fresh.getByLabel('Show name').fill(title);
    // Both nights get the same date, so a journal that told memories apart by date alone would
    // keep one of them. That is why "First night" is looked for again after the second save.
    await fresh.getByLabel('Date / leave blank if unknown').fill('2099-01-01');
    await fresh.getByLabel('Feature this memory on my profile').check();
    await fresh.getByRole('button', { name: 'Save memory' }).click();
    await expect(page.getByRole('heading', { name: title })).toBeVisible();
  }
  await expect(page.getByRole('heading', { name: 'First night' })).toBeVisible();
  // The check fails if more than one textarea is visible, so it also says that the forms for the
  // new memories have closed while the half-written one stayed open with its text.
  await expect(page.locator('.journal-entry textarea:visible')).toHaveValue('Half a thought');
  await page.locator('.journal-entry button:visible', { hasText: 'Save memory' }).click();
  await expect(page.locator('.journal-note', { hasText: 'Half a thought' })).toBeVisible();

  await page.getByRole('link', { name: 'My page' }).click();
  // Both memories were ticked as featured. The page is expected to show the one saved last.
  await expect(page.locator('.profile-featured-memory')).toContainText('Second night');
  await page.goBack();
  const second = page.locator('.journal-entry', { hasText: 'Second night' });
  await second.locator('summary').click();
  await second.getByLabel('Feature this memory on my profile').uncheck();
  await second.getByRole('button', { name: 'Save memory' }).click();
  // Waiting for the form to close keeps the next click from leaving the page while the save is
  // still under way.
  await expect(second.getByRole('button', { name: 'Save memory' })).toBeHidden();
  await page.getByRole('link', { name: 'My page' }).click();
  // The heading comes first because a count of 0 is also true of a page that has not been drawn
  // yet.
  await expect(page.getByRole('heading', { name: 'Your Profile' })).toBeVisible();
  await expect(page.locator('.profile-featured-memory')).toHaveCount(0);
});

test('letting somebody go is counted in the window and on the page behind it', async ({ page, town }) => {
  await town.enter(page, 'theo.l', '#/me');
  await page.getByRole('button', { name: '1 following' }).click();
  await page.getByRole('dialog').locator('.follow-button').click();
  // The window writes the word before the number and the page behind it the number before the
  // word. Both have to reach 0 after the one click, with no reload in between.
  await expect(page.getByRole('button', { name: 'following 0' })).toBeVisible();
  await expect(page.locator('.my-connections')).toContainText('0 following');
});

test('a request to follow is counted when My page is opened again', async ({ page, town, browser }) => {
  await town.enter(page, 'nadia.p', '#/me');
  const requests = page.locator('.my-connections [data-tab=requests]');
  // `textContent` below reads once and does not wait, so this line waits until a number stands
  // after the word.
  await expect(requests).toHaveText(/requests\s+\d/);
  // "requests 2" gives 2, and the last line then expects 3. Without a number the result would be
  // NaN, and the test would fail there.
  const before = Number((await requests.textContent())?.match(/\d+/)?.[0]);
  // `browser.newPage` opens a context of its own, so Pilar's session does not replace Nadia's in
  // the first window.
  const other = await browser.newPage();
  await town.enter(other, 'pilar.s', '#/profile/nadia.p');
  await other.locator('main .follow-button').first().click();
  // The answer has to be on the screen before the window closes, or closing it could cut the
  // request off.
  await expect(other.locator('main .follow-button').first()).toContainText('Requested');
  await other.close();
  await page.getByRole('link', { name: 'Shows', exact: true }).click();
  // The old count must be gone first; otherwise the last line could be reading the page from
  // before the request.
  await expect(requests).toBeHidden();
  await page.getByRole('link', { name: 'My page', exact: true }).click();
  await expect(requests).toContainText(String(before + 1));
});
