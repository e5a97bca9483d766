/**
 * All forms alike: whoever loses the answer to a save, corrects a word and saves again first sees what became of the
 * earlier try. The next press stores the correction.
 */
import type { Page } from '@playwright/test';
import { inDays } from '../hands.ts';
import { expect, test } from '../town.ts';

/** The first save is carried out, but what comes back is a cut line or a proxy's page. Counts all saves. */
const loseFirstAnswer = async (page: Page, isCut: boolean): Promise<() => number> => {
  let saves = 0;
  await page.route(/api\/community\/(?:workspace|events)/, async (route) => {
    const request = route.request();
    if (request.method() === 'GET') return route.fallback();
    const response = await route.fetch();
    if (++saves > 1) return route.fulfill({ response });
    if (isCut) return route.abort('connectionreset');
    return route.fulfill({ status: 504, contentType: 'text/html', body: '<h1>Gateway timeout</h1>' });
  });
  return () => saves;
};

const forms = [
  ['staff-show/coat-check-blues/promo-links', 'Create tracking link', 'label'],
  ['event-edit/low-tide-signal', 'Save show', 'title'],
  // The first save makes the record that the form changes from then on.
  ['operations/exit-sign/budget', 'Save budget', 'note'],
] as const;

for (const [at, [address, button, name]] of forms.entries())
  test(`#/${address}, “${button}”: a correction is saved after a lost answer, and the first try is seen`, async ({
    page,
    town,
  }) => {
    await town.enter(page, 'sol', `#/${address}`);
    const saves = await loseFirstAnswer(page, at % 2 === 0);
    const submit = page.getByRole('button', { name: button, exact: true, includeHidden: true });
    const form = page.locator('main form').filter({ has: submit }).first();
    const words = form.locator(`[name="${name}"]`);
    await form.evaluate((found) => found.closest('details')?.setAttribute('open', ''));
    await words.fill('First words');
    await submit.click();
    await expect(form.getByText(/could not be reached|not running/)).toBeVisible();
    await words.fill('Corrected');
    await submit.click();
    await expect(form.getByText(/may have been saved/)).toBeVisible();
    await expect(page.locator('main')).toContainText('First words');
    await expect(words).toHaveValue('Corrected');
    expect(saves()).toBe(1);
    await submit.click();
    await expect.poll(saves).toBe(2);
    await page.reload();
    const isStored = () =>
      page
        .locator('main')
        .evaluate((main) =>
          [main, ...main.querySelectorAll('textarea, input')].some((part) =>
            `${part.textContent}${(part as HTMLInputElement).value}`.includes('Corrected'),
          ),
        );
    await expect.poll(isStored).toBe(true);
  });

test('a new show whose answer was lost is found before a second one is made', async ({ page, town, context }) => {
  await town.enter(page, 'sol', `#/work/new-show/${inDays(40)}`);
  const saves = await loseFirstAnswer(page, true);
  const title = page.locator('main [name=title]');
  const create = page.getByRole('button', { name: 'Create show draft' });
  await title.fill('Ankle Deep');
  await create.click();
  await expect(page.getByText(/could not be reached/)).toBeVisible();
  await title.fill('Ankle Deep II');
  await create.click();
  const opened = context.waitForEvent('page');
  await page.getByRole('alert').getByRole('link', { name: 'the drafts under Shows' }).click();
  const shows = await opened;
  await shows.getByRole('button', { name: 'Drafts' }).click();
  await expect(shows.getByRole('link', { name: 'Ankle Deep' })).toBeVisible();
  await expect(title).toHaveValue('Ankle Deep II');
  expect(saves()).toBe(1);
});
