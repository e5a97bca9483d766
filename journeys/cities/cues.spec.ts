/** The cue sheet with bad Wi-Fi, and the printed version for when there is none. */
import type { Page } from '@playwright/test';
import { expect, test } from '../town.ts';

const tools = '#/staff-show/low-tide-signal';
/**
 * Shared by the injected failures, which name the POST, and by the wait for a response, which
 * takes any method at this path.
 */
const address = '/workspace/staff/show/low-tide-signal/cues';
/**
 * Returns the button without clicking it, so a caller can also just expect it to be visible. A
 * forgotten click does nothing.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

test('cues go on without a connection, reach the server once, and a conflict waits for a decision', async ({
  page,
  town,
  context,
}) => {
  await town.enter(page, 'ines.k', `${tools}/cues`);
  const current = page.locator('.cue-current');
  const line = page.locator('[data-cue-connection]');
  const activity = () => current.locator('strong').innerText();
  // Kept as text because the current cue moves on; the reloaded order is searched for it later.
  const first = await activity();
  await press(page, 'Start next cue').click();
  await expect(current).toContainText('Running now');
  // The line must be empty before the connection drops, or the count of one waiting update below
  // would include this start.
  await expect(line).toBeEmpty();

  await context.setOffline(true);
  await press(page, 'Finish current cue').click();
  await expect(current).toContainText('Up next');
  await expect(line).toHaveText('1 update(s) waiting to sync.');
  await context.setOffline(false);
  await expect(line).toBeEmpty();

  // The answer is lost, and the page is reloaded before the next attempt.
  const exits = page.locator('.record-row', { hasText: 'Exits walked and clear' });
  await town.trouble('lost-answer', `POST ${address}`);
  // Registered before the click, since a response that has already passed would not be caught.
  const reread = page.waitForResponse((answer) => answer.url().endsWith(address));
  await exits.getByRole('button', { name: 'Mark done' }).click();
  await reread;
  await expect(line).toHaveText('1 update(s) waiting to sync.');
  // A reload clears the page's memory, so the waiting update has to come back from what the
  // browser stored.
  await page.reload();
  await expect(page.locator('[data-cue-snapshot]')).toContainText('Inside');
  await expect(line).toBeEmpty();
  await expect(page.getByText('Show lead · 3/3')).toBeVisible();
  await expect(page.locator('[data-cue-order] li', { hasText: first }).first()).toContainText('done');

  const second = await activity();
  await town.trouble('409', `POST ${address}`);
  await press(page, 'Start next cue').click();
  await expect(line).toHaveText(`${second} · This changed since you opened it.`);
  // A further step is refused while the conflict stands. Skipping it drops the refused start, and
  // the cue can be started again.
  await press(page, 'Finish current cue').click();
  await expect(page.getByText('Review the previous offline update first.')).toBeVisible();
  await press(page, 'Skip this conflicting update').click();
  await expect(line).toBeEmpty();
  await expect(press(page, 'Start next cue')).toBeVisible();

  await page.getByRole('link', { name: 'Show-day control room' }).click();
  await expect(page.locator('[data-show-day]')).toBeVisible();
  await town.trouble('503', '', 999);
  await page.goBack();
  await expect(line).toHaveText('Connection interrupted. Showing the last available run of show.');
  await expect(current).toContainText(second);
});

test('a kept cue sheet opens in a basement without signal, and on a line that brings nothing', async ({
  page,
  town,
  context,
}) => {
  await town.enter(page, 'jo.m', `${tools}/cues`);
  const sheet = page.locator('[data-cue-snapshot]');
  await expect(sheet).toContainText('Schedule delay');
  // Going through a blank page forces a full load. A change of hash alone would keep the running
  // app and whatever it holds in memory.
  await page.goto('about:blank');
  await page.goto('/community/#/work/home');
  // Changes only the hash, which needs no request for the document and therefore works offline.
  const openSheet = () => page.evaluate((hash) => location.assign(hash), `${tools}/cues`);
  await expect(page.getByRole('heading', { name: 'My Work' })).toBeVisible();
  await context.setOffline(true);
  await openSheet();
  await expect(sheet).toContainText('Schedule delay');

  await context.setOffline(false);
  await page.evaluate(() => location.assign('#/work/home'));
  await expect(page.getByRole('heading', { name: 'My Work' })).toBeVisible();
  // The handler neither answers nor continues, so requests hang instead of failing. The page has
  // to stop waiting by itself, which explains the long timeout.
  await page.route('**/api/community/**', () => {});
  await openSheet();
  await expect(sheet).toContainText('Schedule delay', { timeout: 30_000 });
});

test('the door prints the packet with its guests, in the times as they are served', async ({ page, town }) => {
  await town.enter(page, 'tomas.r', `${tools}/packet`);
  await expect(page.locator('pre')).toContainText(/\d:\d\d [AP]M/);
  await page.getByLabel('Include guest names for the door').check();
  const opened = page.waitForEvent('popup');
  await press(page, 'Print outage packet').click();
  const paper = await opened;
  await expect(paper).toHaveTitle('K.X outage packet');
  await expect(paper.locator('pre')).toContainText(/\d\d:\d\d – .*Takeda/s);
  // Without an opener the print window has no way back into the signed-in page.
  expect(await paper.evaluate(() => window.opener)).toBeNull();

  // Imitates a blocked popup, for which window.open returns null. The trailing undefined keeps
  // evaluate from handing the whole window object back.
  await page.evaluate(() => Object.assign(window, { open: () => null }) && undefined);
  await press(page, 'Print outage packet').click();
  await expect(page.getByText('Allow the print window and try again.')).toBeVisible();
});
