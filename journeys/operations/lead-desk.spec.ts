/*
 * Drives the show lead's pages in a browser as different crew members, checking what each of them
 * sees and what happens to half-typed text. A test signs in with `town.enter` at a hash route,
 * acts through `press` and labelled fields, then waits for the resulting words on the page. The
 * first test keeps two signed-in pages open on one show, so an action on one has to reach the
 * other. Failures come from `town.trouble` or from Playwright routes, and have to be in place
 * before the request they are meant to hit. Times typed into forms come from `inAnHour`, which
 * follows the browser's own clock.
 */
import type { Page } from '@playwright/test';
import { second } from '../hands.ts';
import { expect, test } from '../town.ts';

const tonight = '#/work/lead/low-tide-signal';
/**
 * Takes the first button whose whole name matches, case included. Where several rows carry the
 * same button, the list has to be narrowed first, or the click lands on whichever comes first in
 * the page.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click();
/**
 * Shifts the clock by the zone offset so that `toISOString`, which writes UTC, reads as local
 * time. At UTC+2 the offset is -120, so 60 + 120 = 180 minutes are added: at 10:00 UTC, noon
 * locally, the result reads 13:00. The first 16 characters end at the minutes, the form a local
 * date-and-time field takes. It runs inside the page because the browser's zone may differ from
 * that of the test process.
 */
const inAnHour = (page: Page) =>
  page.evaluate(() => new Date(Date.now() + (60 - new Date().getTimezoneOffset()) * 60_000).toISOString().slice(0, 16));

test('the lead on duty runs the night; a supervisor follows, and keeps what they type', async ({
  page,
  town,
  browser,
}) => {
  await town.enter(page, 'jo.m', '#/work/lead');
  await page.getByLabel('Find a show or venue').fill('anvil');
  await press(page, 'Filter shows');
  await expect(page.getByText('1 matching show', { exact: true })).toBeVisible();
  await page.getByRole('link', { name: 'Open show operations' }).click();
  // `\s` rather than a plain space, because browsers may put a narrow no-break space before AM or
  // PM.
  await expect(page.locator('[data-lead-clock]')).toHaveText(/^\d+:\d\d:\d\d\s[AP]M$/);

  const row = (words: string) => page.getByRole('listitem').filter({ hasText: words });
  // The second half of a double click does not log anybody else.
  await row('Door / Lena Whitlock').getByRole('button', { name: 'Log actual arrival' }).dblclick();
  await expect(row('Door / Lena Whitlock')).toContainText('attended');
  await expect(row('Lena Whitlock has not arrived')).toBeHidden();
  await expect(row('Stage / Dev Prasad').getByRole('button', { name: 'Log actual arrival' })).toBeVisible();

  // Kit's page is never reloaded after this, so every change the lead makes below has to arrive
  // there by itself.
  const kit = await second(browser, town, 'kit.a', tonight);
  await expect(kit.getByText('Read-only for your current role.')).toBeVisible();
  await press(page, 'Start this activity');
  await expect(kit.getByText('Running now')).toBeVisible();
  await expect(kit.locator('h1 .kx-room-mark')).toBeAttached();

  // The draft has to exist before the lead's next change, since that change is what could wipe it.
  await kit.getByLabel('Short note title').fill('Haze is off');
  await press(page, 'Mark current activity done');
  await expect(kit.getByText('Updates are ready. Your input is retained.')).toBeVisible();
  await press(kit, 'Review latest');
  await expect(kit.getByText('Running now')).toBeHidden();
  await kit.getByRole('link', { name: 'Schedule', exact: true }).click();
  await expect(kit.getByRole('heading', { name: 'Brief readiness' })).toBeVisible();
  // Leaving for another section and coming back through history is a second way to lose the draft,
  // separate from the update above.
  await kit.goBack();
  await expect(kit.getByLabel('Short note title')).toHaveValue('Haze is off');

  // The same text again is a second note.
  for (const count of [1, 2]) {
    await kit.getByLabel('Short note title').fill('Haze is off');
    await kit.getByLabel('Operational instruction / what changed').fill('The alarm is touchy.');
    await press(kit, 'Post this crew note');
    // The emptied title marks the post as finished. Without this wait, the second round could type
    // its title and then have it cleared by the first.
    await expect(kit.getByLabel('Short note title')).toHaveValue('');
    await expect(page.getByText('The alarm is touchy.')).toHaveCount(count);
  }

  // Nobody touches kit's page here, so the message has to come from a request that the page makes
  // on its own.
  await town.trouble('403', '/workspace/lead/', 2);
  await expect(kit.getByText('This show view is no longer available to your account.')).toBeVisible();
});

test('an item is acknowledged, hidden and followed up, and stays unresolved', async ({ page, town }) => {
  await town.enter(page, 'rafa.d', '#/work/lead/rust-carnival?panel=attention');
  // The show's crew coverage is urgent a week before it, and urgent items cannot be hidden.
  await page.getByLabel('Search an action, owner or department').fill('Bea Ortiz waits');
  await press(page, 'Search actions');
  // One remaining item makes the following `press` calls unambiguous, as they take the first
  // button of that name.
  await expect(page.locator('[data-lead-issue]')).toHaveCount(1);
  await press(page, 'Acknowledge');
  // Looking inside `main` keeps the match to one element even if the same sentence is announced
  // elsewhere; two matches would fail the assertion.
  await expect(page.getByRole('main').getByText('Acknowledged. The source is still unresolved.')).toBeVisible();

  await page.getByText('Request update / assign follow-up').click();
  await page.getByLabel('Exact update needed').fill('Does Bea have the job?');
  await press(page, 'Request this update');
  await expect(page.getByRole('main').getByText('Saved. Current source records are shown.')).toBeVisible();

  await page.getByText('Hide from my view temporarily').click();
  await page.getByLabel('Remind me / this device’s time zone').fill(await inAnHour(page));
  await page.getByLabel('Why it can wait').fill('Mara answers tonight.');
  await press(page, 'Hide this noncritical item');
  // The search text is still the one that found this item, so an empty result means that hiding
  // removed it.
  await expect(page.getByText('No actions match. Clear the search to see the current queue.')).toBeVisible();
  await page.getByRole('combobox', { name: 'Show actions' }).selectOption('Hidden by me');
  await press(page, 'Search actions');
  await expect(page.getByText(/Hidden until .* Mara answers tonight\./)).toBeVisible();
  await press(page, 'Show this again');
  // Showing the item again lowers the hidden count to 0 but leaves the acknowledgement counted:
  // the two marks are independent.
  await expect(page.getByText(/1 acknowledged \/ 0 hidden by u/)).toBeVisible();
  // With the search emptied and the hidden filter still on, an empty list proves that nothing is
  // left hidden, not merely that the words failed to match.
  await page.getByLabel('Search an action, owner or department').fill('');
  await press(page, 'Search actions');
  await expect(page).toHaveURL(/q=&attention=dismissed/);
  await expect(page.getByText('No actions match.')).toBeVisible();
});

test('a handoff is previewed, confirmed and cancelled on a phone', async ({ page, town }) => {
  await page.setViewportSize({ width: 390, height: 800 });
  await town.enter(page, 'jo.m', tonight);
  await page.getByRole('combobox', { name: 'Show section' }).selectOption('Lead handoff');
  await page.getByRole('combobox', { name: 'Incoming confirmed Show Lead' }).selectOption('Ren Abbott');
  await page.getByLabel('Effective time / this device’s time zone').fill(await inAnHour(page));
  await page.getByLabel('Why responsibility is changing').fill('Last train');
  await press(page, 'Preview the handoff');
  // Confirming without the tick has to be refused, and the preview stays up for the next step.
  await press(page, 'Confirm this handoff');
  await expect(page.getByText('Confirm the exact handoff after reviewing it.')).toBeVisible();
  // Editing a previewed field withdraws the preview, so what gets confirmed cannot differ from
  // what was shown. That is why the preview is requested again before ticking.
  await page.getByLabel('Why responsibility is changing').fill('The last train goes early.');
  await expect(page.locator('[data-lead-preview]')).toBeHidden();
  await press(page, 'Preview the handoff');
  await page.getByLabel('Transfer only show-day command at this exact time.').check();
  await press(page, 'Confirm this handoff');
  await expect(page.getByRole('main').getByText('Show-day handoff scheduled.')).toBeVisible();
  await expect(page.getByText('Jo Marchetti → Ren Abbott')).toBeVisible();
  await expect(page.getByLabel('Why responsibility is changing')).toHaveValue('');
  await page.getByLabel('Why this pending handoff must be cancelled').fill('Got a ride.');
  await press(page, 'Cancel pending handoff');
  await expect(page.getByText(/ \/ cancelled$/)).toBeVisible();
});

test('a page that could not be read recovers by itself, and a lost right takes the typing with it', async ({
  page,
  town,
}) => {
  const view = '**/workspace/lead/low-tide-signal';
  // Set before entering, so that the very first read of the show fails.
  await page.route(view, (route) => route.abort());
  await town.enter(page, 'jo.m', tonight);
  await expect(page.getByRole('button', { name: 'Try again' })).toBeVisible();
  await page.unroute(view);
  // Filling waits for the field to appear, and "Try again" is never pressed, so this step passes
  // once the page has recovered unaided.
  await page.getByLabel('Short note title').fill('For everybody');
  // Fetches the real answer and changes one right in it. Everything else stays as the server sent
  // it, so the page is reacting to the lost right and not to a broken reply.
  await page.route(view, async (route) => {
    const shown = await (await route.fetch()).json();
    await route.fulfill({ json: { ...shown, rights: { ...shown.rights, canCommand: false } } });
  });
  await expect(page.getByText('Read-only for your current role.')).toBeVisible();
  // Unlike an ordinary update, which keeps a draft, losing the right to command empties the field.
  await expect(page.getByLabel('Short note title')).toHaveValue('');
  // The page may still be reading the show when the test ends; `ignoreErrors` keeps a handler
  // caught halfway from failing it.
  await page.unrouteAll({ behavior: 'ignoreErrors' });
});

test('a band’s shared document comes as a file', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/work/lead/exit-sign?panel=artists');
  // Starts listening before the click and is awaited after it. Awaiting here would block forever,
  // and listening later could miss the event.
  const download = page.waitForEvent('download');
  await page.getByRole('link', { name: 'Open shared document' }).click();
  expect((await download).suggestedFilename()).toBe('velvet-hinge-stage-plot.pdf');
});
