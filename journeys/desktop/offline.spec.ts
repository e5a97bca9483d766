/*
 * Follows the desktop edition through losing and regaining its connection, using the buttons and
 * the status line of its wrapper bar. The tests sign in by a direct request, open the page with
 * the desktop query, and go offline to edit, reload or lock the stored copy. Back online, they
 * check that waiting edits arrive once, that they stay with the member who wrote them, and that
 * uploads and ordinary screens work again.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../town.ts';

const sheet = '#/work/show/untitled-spring-thing/sheet';

/**
 * The request shares its cookies with the page, so the next load is signed in. The test sends it
 * and not the page, so it also works while the page is offline, and it replaces the member signed
 * in before. The redirect is left unfollowed.
 */
const signIn = (page: Page, username: string) =>
  page.request.post('/preview/sign-in', { form: { username }, maxRedirects: 0 });

/** Opens the member page as the desktop edition shows it. */
const openDesktop = async (page: Page, hash: string, channel = '1') => {
  // The query has to stand before the hash, which brings its own '#'. Otherwise the channel would
  // become part of the route.
  await page.goto(`/community/?desktop=${channel}${hash}`);
  const bar = page.getByRole('complementary', { name: 'Desktop wrapper' });
  // Both parts look up the bar at each use, so they go on working after reloads and further
  // visits.
  return {
    status: bar.getByRole('status'),
    press: (name: string) => bar.getByRole('button', { name, exact: true }).click(),
  };
};

const rename = async (page: Page, title: string) => {
  await page.getByLabel('Show name').fill(title);
  await page.getByRole('button', { name: 'Save Show Sheet' }).click();
  await expect(page.locator('#toast')).toHaveText('Show Sheet saved.');
};

const savedTitle = async (page: Page) =>
  (await (await page.request.get('/api/community/workspace/shows/untitled-spring-thing')).json()).event.title;

// Runs the same journey for both values of the desktop query. Naming town in the arguments asks
// Playwright for that fixture, although the body does not use it.
for (const channel of ['1', 'port'])
  test(`a prepared show is edited offline and arrives once (desktop=${channel})`, async ({ page, town: _ }) => {
    const saves: string[] = [];
    // Listens before the first visit, so each sheet save the page sends is noted, offline attempts
    // included.
    page.on(
      'request',
      (request) => request.method() === 'PUT' && request.url().endsWith('/sheet') && saves.push(request.url()),
    );
    await signIn(page, 'rafa.d');
    const { status, press } = await openDesktop(page, '#/login', channel);
    await expect(page).toHaveURL(/#\/work\/home$/);
    await press('Prepare');
    await expect(status).toHaveText(/^\d+ screens prepared/);

    await press('Go offline');
    await expect(status).toHaveText('Offline');
    // The sheet was not opened earlier in this test, so what appears offline has to come from
    // Prepare.
    await page.goto(`/community/?desktop=${channel}${sheet}`);
    await rename(page, 'Written on a Train');
    await expect(status).toHaveText('Offline · 1 saved on device');
    await page.reload();
    await expect(page.getByLabel('Show name')).toHaveValue('Written on a Train');

    await press('Go online');
    await expect(status).toHaveText('Online · 1 synced');
    expect(await savedTitle(page)).toBe('Written on a Train');
    // One save for the whole offline edit and its sync. This has to be checked before the next
    // rename, which sends another.
    expect(saves).toHaveLength(1);
    // The page has noticed the new revision, and can save although it was opened without a request token.
    await expect(page.locator('#community-main')).toHaveAttribute('aria-busy', 'false');
    await rename(page, 'Written at Home');
    await expect.poll(() => savedTitle(page)).toBe('Written at Home');
  });

test('what cannot be kept or read offline says so', async ({ page, town: _ }) => {
  const { status, press } = await openDesktop(page, '#/login');
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.keyboard.press('Escape');
  await press('Prepare');
  await expect(status).toHaveText('Sign in to prepare your work offline');

  await signIn(page, 'ruth.n');
  // Without this stop the next address would differ in its hash alone, and the document opened
  // while signed out would stay loaded.
  await page.goto('about:blank');
  await openDesktop(page, '#/work/show/something-with-lanterns/sheet');
  await expect(page.getByLabel('Show name')).toBeVisible();
  await press('Go offline');
  await page.getByLabel('Date', { exact: true }).fill('2031-05-01');
  // A date request is refused offline, unlike the sheet edits in the other tests, and the message
  // names what can be kept.
  await page.getByRole('button', { name: 'Request date approval' }).click();
  await expect(page.getByRole('alert')).toContainText(
    'This action needs a connection. Show Sheet edits and basic Phase drafts can be saved offline.',
  );
  // Accepts any dialog from here on, which Playwright would otherwise dismiss.
  page.on('dialog', (dialog) => dialog.accept());
  // The first screen could have been stored but was not opened online; the second needs a
  // connection. The order matters, because the retry after the loop expects to be on availability.
  for (const [hash, words] of Object.entries({
    '#/work/todays-shows': 'Open this screen online once to make it available offline.',
    '#/work/availability': 'This screen needs a connection.',
  })) {
    await page.goto(`/community/?desktop=1${hash}`);
    await expect(page.getByText(words)).toBeVisible();
  }
  await press('Go online');
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByRole('heading', { name: 'Your availability' })).toBeVisible();
});

test('a locked copy keeps its edits for their own member alone', async ({ page, town: _ }) => {
  await signIn(page, 'rafa.d');
  const { status, press } = await openDesktop(page, sheet);
  await expect(page.getByLabel('Show name')).toBeVisible();
  await press('Go offline');
  await rename(page, 'Written on a Train');
  await press('Saved offline');
  const saved = page.locator('#kx-desktop-outbox');
  await expect(saved).toContainText('Show Sheet · Waiting to sync');
  // Registered before the click, because the question has to be answered while the click is still
  // under way.
  page.once('dialog', (dialog) => dialog.accept());
  await page.getByRole('button', { name: 'Lock offline copy' }).click();
  await expect(status).toHaveText('Offline · sign in online to prepare this device');
  await expect(page.getByLabel('Show name')).toHaveCount(0);

  // Another member takes over the same browser. The title must still begin with 'Untitled' and the
  // outbox must be empty, so the first member's edit was neither shown nor sent.
  await signIn(page, 'sol');
  await press('Go online');
  await page.reload();
  await expect(page.getByLabel('Show name')).toHaveValue(/^Untitled/);
  await press('Saved offline');
  await expect(page.locator('#kx-desktop-outbox')).toContainText('All caught up.');

  await signIn(page, 'rafa.d');
  await page.reload();
  // The edit outlived the lock and the other member's visit, and returns with its writer.
  await expect(page.getByLabel('Show name')).toHaveValue('Written on a Train');
});

test('a page that was opened offline uploads a photo once it is back', async ({ page, town: _ }) => {
  await signIn(page, 'mara.voss');
  const { status, press } = await openDesktop(page, '#/login');
  await expect(page).not.toHaveURL(/#\/login$/);
  await press('Prepare');
  await expect(status).toHaveText(/^\d+ screens prepared/);
  await press('Go offline');
  await expect(status).toHaveText('Offline');
  // Reloading offline starts the document without the server, and that same document has to manage
  // the upload later.
  await page.reload();
  await expect(page.locator('#community-main')).toHaveAttribute('aria-busy', 'false');
  await press('Go online');
  await expect(status).toHaveText(/^Online/);
  // Changes the hash alone, so the document opened offline stays in place.
  await page.evaluate(() => location.assign('#/media?upload=1'));
  await page
    .locator('[name="mediaFiles"]')
    .setInputFiles({ name: 'bar.png', mimeType: 'image/png', buffer: await status.screenshot() });
  await page.getByRole('button', { name: 'Upload queued files' }).click();
  await expect(page.getByText('1 of 1 uploaded privately')).toBeVisible();
});

test('a member whose device was locked, or unused for a day, goes on once the line is back', async ({
  page,
  town: _,
}) => {
  await signIn(page, 'ines.k');
  // Installed before the page opens, so the page's own clock and timers can be moved.
  await page.clock.install();
  const { status, press } = await openDesktop(page, '#/login');
  const work = page.getByRole('heading', { name: 'My Work' });
  await expect(work).toBeVisible();
  // 25 × 3,600,000 ms is 25 hours, one hour past a day, so the stored copy has lapsed when the
  // page goes offline.
  await page.clock.fastForward(25 * 3_600_000);
  await press('Go offline');
  await expect(status).toHaveText('Offline · sign in online to prepare this device');
  await page.evaluate(() => location.assign('#/work/shows'));
  await expect(page.getByText('Sign in online before opening work offline.')).toBeVisible();
  await press('Go online');
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect(page.getByRole('heading', { name: 'Shows', exact: true })).toBeVisible();

  await press('Go offline');
  await press('Saved offline');
  page.once('dialog', (dialog) => dialog.accept());
  await page.getByRole('button', { name: 'Lock offline copy' }).click();
  await expect(page.getByRole('heading', { name: 'Join K.X Community' })).toBeVisible();
  await press('Go online');
  // No sign-in stands between the lock and this heading: locking cleared the device but left the
  // session, so going online is enough to return to Shows.
  await expect(page.getByRole('heading', { name: 'Shows', exact: true })).toBeVisible();
});
