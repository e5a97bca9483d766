/** The member page with a bad connection: lost requests, code that does not load, and the browser's Back button. */
import type { Page } from '@playwright/test';
import { expect, test } from '../town.ts';

const scripts = '**/assets/*.js';

test('a time that is typed is saved, although no more code comes once the editor stands', async ({ page, town }) => {
  // Read anew at each request, so that setting it to false further down lets code through again
  // without removing the route.
  let isCut = true;
  await page.route(scripts, async (route) => {
    // Counts 0 until the editor is drawn, so the code that draws it gets through. From then on
    // scripts are aborted.
    const stands = isCut && (await page.locator('#event-edit-form').count());
    await (stands ? route.abort() : route.continue());
  });
  await town.enter(page, 'ida.g', '#/event-edit/hymns-for-power-tools');
  await page.locator('details:has([data-clock-input=doorsTime]) > summary').click();
  await page.locator('[data-clock-input=doorsTime]').fill('5:15 PM');
  // The picker has its text while scripts are still being cut off, so it was filled without any
  // that came late.
  await expect(page.locator('.crew-picker:has([name=venueId]) [data-crew-query]')).not.toHaveValue('');
  isCut = false;
  // Starts to listen before the click, so the request cannot slip by. Requests without a body have
  // null as their data and count as no match.
  const sent = page.waitForRequest((request) => request.postData()?.includes('doorsTime') ?? false);
  await page.getByRole('button', { name: 'Save show' }).click();
  // The clock text is turned into 24 hours: 5:15 PM becomes 17:15.
  expect((await sent).postData()).toContain('"doorsTime":"17:15"');
});

test('a form is saved without fetching code, and a sign-out that fails keeps it guarded', async ({ page, town }) => {
  await town.enter(page, 'juno.park');
  await page.goto(`${town.url}/community/#/settings/account`);
  const email = page.getByLabel('Email', { exact: true });
  await expect(email).toBeVisible();
  // Waits until the network is quiet, so that code the page fetches ahead is there before the
  // route below answers 404 to further scripts.
  await page.reload({ waitUntil: 'networkidle' });
  // A new release has removed the files of this page from the server.
  await page.route(scripts, (route) => route.fulfill({ status: 404 }));
  await email.fill('juno@example.com');
  await page.getByRole('textbox', { name: 'Current password' }).fill('made in morvane');
  // The save is made to fail, which leaves the form with unsaved words for the sign-out that
  // follows.
  await town.trouble('503', 'POST /settings');
  await page.getByRole('button', { name: 'Save these settings' }).click();
  await expect(page.locator('#settings-form')).toContainText('out of service');
  await page.unroute(scripts);

  await town.trouble('503', 'POST /logout');
  await page.locator('.navigation-member summary').click();
  // Signing out with unsaved words raises a question. It is accepted, but the sign-out itself then
  // fails, so the member stays on the form.
  page.once('dialog', (question) => question.accept());
  await page.getByRole('button', { name: 'Sign out' }).click();
  await expect(page.locator('#toast')).toContainText('out of service');
  // Resolves once a question has come and been dismissed. Awaiting it below proves that the form
  // is still guarded although the earlier question was accepted.
  const asked = page.waitForEvent('dialog').then((question) => question.dismiss());
  // Going back from inside the page returns at once. `page.goBack` would wait for a navigation,
  // and the dismissed question prevents that.
  await page.evaluate(() => history.back());
  await asked;
  await expect(email).toHaveValue('juno@example.com');
});

test('whoever needs code that a new release has taken away is asked to reload the page', async ({ page, town }) => {
  let isGone = true;
  await town.enter(page, 'juno.park');
  // Whatever the first page loads has to be there before scripts begin to disappear, so that it is
  // the move to the settings that runs into the 404.
  await page.waitForLoadState('networkidle');
  await page.route(scripts, (route) => (isGone ? route.fulfill({ status: 404 }) : route.continue()));
  const asked = page.waitForEvent('dialog');
  // Changing the hash does not load the document again; the page that is already open has to fetch
  // the code for the settings.
  await page.evaluate(() => location.assign('#/settings/account'));
  const question = await asked;
  expect(question.message()).toContain('The site has been updated.');
  // Has to come before the question is accepted, because the reload that follows needs the scripts
  // again.
  isGone = false;
  await question.accept();
  await expect(page.getByLabel('Email', { exact: true })).toBeVisible();
});

test('the account menu names the identity that is in force', async ({ page, town, context }) => {
  // Opens the menu if it is closed, chooses, and returns the menu for a look at the name it shows.
  const choose = async (window: Page, label: string) => {
    const menu = window.locator('.navigation-member');
    if ((await menu.getAttribute('open')) === null) await menu.locator('summary').click();
    await menu.getByLabel('Publishing identity').selectOption({ label });
    return menu;
  };
  await town.enter(page, 'marisol');
  const other = await context.newPage();
  await other.goto(`${town.url}/community/#/shows`);
  // The other window needs its session before the trouble with session requests begins.
  await expect(other.locator('.navigation-member')).toBeVisible();

  await town.trouble('503', 'GET /session');
  // The menu has to name the new identity even though asking for the session is in trouble. After
  // these two choices “Marisol Vega” is in force again.
  await expect(await choose(other, 'Velvet Hinge')).toContainText('Acting as Velvet Hinge');
  await expect(await choose(other, 'Marisol Vega')).toContainText('Acting as Marisol Vega');

  // The first window has not noticed either change.
  const menu = await choose(page, 'Velvet Hinge');
  await expect(menu.getByRole('alert')).toContainText('Here is what is in force.');
  // The refused choice does not stay selected: the list goes back to the identity in force, and
  // the next attempt is accepted.
  await expect(menu.locator('option:checked')).toHaveText('Marisol Vega');
  await expect(await choose(page, 'Velvet Hinge')).toContainText('Acting as Velvet Hinge');
});

test('“sign in” says when its code does not come, and works once it does', async ({ page, context }) => {
  await page.goto('/community/#/me');
  const signIn = page.locator('main [data-action=signin]').first();
  await expect(signIn).toBeVisible();
  // The page is already loaded, so only what the click still has to fetch is affected.
  await context.setOffline(true);
  await signIn.click();
  await expect(page.locator('#toast')).toHaveText(
    'The community could not be reached. Check your connection and try again.',
  );
  await context.setOffline(false);
  await signIn.click();
  await expect(page.getByLabel('Username or email')).toBeVisible();
});

test('Back closes the dialog of the page that is left', async ({ page, town }) => {
  await town.enter(page, 'juno.park');
  // Moving by the link adds an entry to the history, which gives Back a page to return to.
  await page.getByRole('link', { name: 'My page' }).click();
  await page.locator('[data-action=connections]').first().click();
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Upcoming Shows' })).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
});
