/**
 * The same for all forms: somebody whose save got no answer corrects a word and saves again. They first see what
 * happened to the earlier attempt; the next press stores the correction.
 */
import type { Page } from '@playwright/test';
import { inDays } from '../hands.ts';
import { expect, test } from '../town.ts';

/**
 * The first save works, but its answer is lost or replaced by the page of a proxy. Returns a function that counts all
 * saves.
 */
const loseFirstAnswer = async (page: Page, isCut: boolean): Promise<() => number> => {
  // Counts the requests other than GET that the server has answered, whatever the page was told
  // about them.
  let saves = 0;
  await page.route(/api\/community\/(?:workspace|events)/, async (route) => {
    const request = route.request();
    // Reading stays undisturbed, so the form can load and can look up what became of the earlier
    // attempt.
    if (request.method() === 'GET') return route.fallback();
    // The request really goes to the server here. The record is therefore stored before the page
    // is told that something failed.
    const response = await route.fetch();
    // The first save makes the count 1 and goes on to a failure below; the second makes it 2 and
    // gets its true answer.
    if (++saves > 1) return route.fulfill({ response });
    if (isCut) return route.abort('connectionreset');
    return route.fulfill({ status: 504, contentType: 'text/html', body: '<h1>Gateway timeout</h1>' });
  });
  return () => saves;
};

const forms = [
  ['staff-show/coat-check-blues/promo-links', 'Create tracking link', 'label'],
  ['event-edit/low-tide-signal', 'Save show', 'title'],
  // The first save creates the record that the form changes afterwards.
  ['operations/exit-sign/budget', 'Save budget', 'note'],
] as const;

// The position picks the kind of failure further down: forms 0 and 2 have their connection cut,
// form 1 gets the proxy's page.
for (const [at, [address, button, name]] of forms.entries())
  test(`#/${address}, “${button}”: a correction is saved after a lost answer, and the first try is seen`, async ({
    page,
    town,
  }) => {
    await town.enter(page, 'sol', `#/${address}`);
    const saves = await loseFirstAnswer(page, at % 2 === 0);
    // The button may lie in a closed fold at this point, and a search by role leaves out hidden
    // elements unless told otherwise.
    const submit = page.getByRole('button', { name: button, exact: true, includeHidden: true });
    const form = page.locator('main form').filter({ has: submit }).first();
    const words = form.locator(`[name="${name}"]`);
    // Opens the nearest fold around the form, and does nothing for a form that is in none.
    await form.evaluate((found) => found.closest('details')?.setAttribute('open', ''));
    await words.fill('First words');
    await submit.click();
    await expect(form.getByText(/could not be reached|not running/)).toBeVisible();
    await words.fill('Corrected');
    await submit.click();
    await expect(form.getByText(/may have been saved/)).toBeVisible();
    await expect(page.locator('main')).toContainText('First words');
    await expect(words).toHaveValue('Corrected');
    // Still 1: the second press has shown the earlier attempt without sending the correction.
    expect(saves()).toBe(1);
    await submit.click();
    await expect.poll(saves).toBe(2);
    await page.reload();
    // What is typed into a field is not part of the text of the page, so both the text and the
    // values are searched. An element without a value adds the word “undefined”, which does not
    // disturb the search.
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

const creators = [
  [`work/new-show/${inDays(40)}`, 'title', 'Create show draft', 'the drafts under Shows'],
  ['work/finance/show/exit-sign/line/new', 'payee', 'Save draft terms', 'the show’s finances'],
] as const;

for (const [address, name, button, list] of creators)
  test(`#/${address}: what was made although its answer was lost is found before it is made again`, async ({
    page,
    town,
    context,
  }) => {
    await town.enter(page, 'sol', `#/${address}`);
    const saves = await loseFirstAnswer(page, true);
    const create = page.getByRole('button', { name: button });
    const field = page.locator(`main [name=${name}]`);
    await field.fill('Ankle Deep');
    // Fills as many reason fields as the form has; a form without one passes through the loop
    // untouched.
    for (const reason of await page.locator('main [name=reason]').all()) await reason.fill('Agreed.');
    await create.click();
    await expect(page.getByText(/could not be reached/)).toBeVisible();
    await field.fill('Ankle Deep II');
    await create.click();
    // The wait has to begin before the click, or the new window could open unnoticed. The list
    // opens beside the form, which keeps the corrected name.
    const opened = context.waitForEvent('page');
    await page.getByRole('alert').getByRole('link', { name: list }).click();
    // Without the exact match, “Ankle Deep II” would satisfy this as well.
    await expect((await opened).getByText('Ankle Deep', { exact: true })).toBeVisible();
    await expect(field).toHaveValue('Ankle Deep II');
    expect(saves()).toBe(1);
  });
