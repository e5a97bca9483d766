/*
 * These browser journeys check how the staff desks react to their own polling and to a refused
 * write. The first goes through the table of desks, lets one poll settle, and then records every
 * DOM mutation over two more polls, which must add none. The second answers a reply with 403 and
 * expects the private case to disappear from the page.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../town.ts';

/** Makes the page poll at once, until a request gets through, and waits for the answer. */
const poll = (page: Page, route: string) =>
  expect(async () => {
    // The wait starts before the event is sent, so a quick answer cannot be missed. Without an
    // answer in 3 seconds the block throws, and toPass runs it again.
    const answered = page.waitForResponse(
      (answer) => answer.request().method() === 'GET' && answer.url().includes(`/api/community${route}`),
      { timeout: 3000 },
    );
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
    await (await answered).finished();
    // The answer has arrived but may not be drawn yet, so one animation frame is let pass.
    await page.evaluate(() => new Promise(requestAnimationFrame));
  }).toPass();

const watched: [hash: string, route: string][] = [
  ['#/admin', '/admin/overview'],
  ['#/admin/account-approvals', '/admin/reviews'],
  ['#/admin/reviews/item/account:person-priya-n', '/admin/reviews/item'],
  ['#/admin/inbox', '/admin/cases'],
  ['#/admin/inbox/c101', '/admin/cases/c101'],
  ['#/admin/moderation/review-door-code', '/admin/moderation-cases'],
];

test('a poll that brings nothing new changes nothing in a desk', async ({ page, town }) => {
  // Only the time of the overview changes by itself.
  await page.route('**/api/community/admin/overview', async (route) => {
    const json = await (await route.fetch()).json();
    // A fixed time makes otherwise equal answers fully equal.
    json.deskOverview.generatedAt = '2027-01-01T12:00:00Z';
    await route.fulfill({ json });
  });
  for (const [hash, route] of watched) {
    await town.enter(page, 'sol', hash);
    await expect(page.locator('[data-live-line]')).toBeAttached();
    await expect(page.locator('.ci-head .ci-unread')).toHaveCount(0);
    await poll(page, route);
    const changes = await page.locator('#community-main').evaluateHandle((main) => {
      const seen: string[] = [];
      new MutationObserver((records) =>
        seen.push(
          ...records.map(
            ({ target, attributeName }) => `${attributeName} ${(target as Element).outerHTML?.slice(0, 120)}`,
          ),
        ),
      ).observe(main, { subtree: true, childList: true, attributes: true, characterData: true });
      // The handle leaves the array in the page, where the observer goes on filling it until
      // jsonValue reads it.
      return seen;
    });
    await poll(page, route);
    await poll(page, route);
    // A soft failure names the desk by its hash and lets the loop go on.
    expect.soft(await changes.jsonValue(), hash).toEqual([]);
  }
  await page.unrouteAll({ behavior: 'ignoreErrors' });
});

test('a write that meets a lost right clears the private page at once', async ({ page, town }) => {
  await town.enter(page, 'harriet', '#/admin/inbox/c101');
  const reply = page.locator('[data-case-form=reply]');
  await reply.getByLabel('Member-visible private response').fill('We will look.');
  await reply.getByLabel('Private action reason').fill('First answer.');
  await page.route('**/api/community/admin/cases/c101', (route) =>
    route.fulfill({ status: 403, json: { error: 'No longer yours.' } }),
  );
  await reply.getByRole('button').click();
  await expect(page.getByRole('link', { name: 'Open your account' })).toBeVisible({ timeout: 4000 });
  await expect(page.getByText('A quiet corner at loud shows')).toHaveCount(0);
});
