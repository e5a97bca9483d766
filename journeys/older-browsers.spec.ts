/*
 * Runs the site with newer browser functions deleted, to show that its pages still open, search
 * and speak. The first three tests register `growOld` before `town.enter`, so that it runs in each
 * new document ahead of the page's own scripts. The last test takes the other side: it blocks or
 * empties the scripts and reads what the page says then.
 */
import { faultsFor, lookAt } from './main-pages.ts';
import { expect, test } from './town.ts';

/** Removes what Safari 16.4 does not have. That is the oldest browser that the site supports. */
const growOld = (): void => {
  // The list stands inside the function because Playwright sends only the function's source to the
  // browser, where an outer constant would not exist.
  const lacking = [
    [Map, 'groupBy'],
    [Object, 'groupBy'],
    [URL, 'parse'],
    [URL, 'canParse'],
    [URLSearchParams.prototype, 'size'],
    [Promise, 'withResolvers'],
    [AbortSignal, 'any'],
    [Element.prototype, 'checkVisibility'],
    [HTMLElement.prototype, 'showPopover'],
    [HTMLElement.prototype, 'hidePopover'],
    [HTMLElement.prototype, 'togglePopover'],
  ] as const;
  for (const [owner, name] of lacking) Reflect.deleteProperty(owner, name);
};

for (const person of ['juno.park', 'rafa.d'])
  test(`the pages of ${person} open in the oldest browser`, async ({ page, town }) => {
    test.setTimeout(180_000);
    await page.addInitScript(growOld);
    await town.enter(page, person);
    expect(await faultsFor(person, (address) => page.evaluate(lookAt, address))).toEqual({});
  });

test('a search finds its show in the oldest browser', async ({ page, town }) => {
  await page.addInitScript(growOld);
  await town.enter(page, 'juno.park');
  await page.getByRole('searchbox').pressSequentially('bad atlas gets lost');
  await expect(page.locator('.discovery-bar [role=status]')).toHaveText('1 matching show');
});

test('the status line speaks above a dialog in the oldest browser', async ({ page, town }) => {
  await page.addInitScript(growOld);
  await town.enter(page, 'juno.park', '#/book');
  const line = page.getByRole('dialog').locator('#toast');
  await page.getByRole('button', { name: 'Check-in code' }).click();
  await page.getByRole('button', { name: 'Copy backup code' }).click();
  await expect(line).toBeVisible();
  await expect(line).toBeHidden();
});

test('a browser that is too old is told so, and lost code offers to come again', async ({ page }) => {
  const words = page.locator('#community-main');
  await page.route('**/assets/community-*.js', (route) => route.abort());
  await page.goto('/community/');
  await expect(words).toHaveText('This page could not be loaded. Try again');
  // The route must go before the retry, or the button would meet the same aborted request.
  await page.unrouteAll();
  await words.getByRole('button', { name: 'Try again' }).click();
  await expect(words).toHaveAttribute('aria-busy', 'false');

  await page.addInitScript('delete window.CompressionStream; document.write = () => {}');
  // An empty body still loads without an error, unlike the aborted request above: the scripts
  // arrive and do nothing.
  await page.route('**/assets/*.js', (route) => route.fulfill({ contentType: 'text/javascript', body: '' }));
  await page.goto('/');
  await expect(page.locator('#load-error')).toHaveText(
    /^This browser is too old for this page\. It opens in Safari 16\.4,/,
  );
});
