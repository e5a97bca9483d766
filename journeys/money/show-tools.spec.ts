/*
 * Follows a cash drawer through three people on one page: the worker who hands it over, the one
 * who counts it again, and the lead who resolves the difference. Along the way the connection is
 * cut twice, once before anything is sent and once after the server has been reached.
 */
import { expect, test } from '../town.ts';

const drawer = '#/work/show-tools/door-drawer/low-tide-signal';

test('the drawer is handed over, counted blind and resolved', async ({ page, context, town }) => {
  const press = (name: string) => page.getByRole('button', { name }).first().click();
  await town.enter(page, 'tomas.r', '#/work/show-tools/call-sheet?shift=rust-carnival-door');
  await expect(page.getByRole('heading', { name: 'Rust Carnival' })).toBeFocused();
  await context.setOffline(true);
  await expect(page.getByText('Connection lost · this view may be out of date')).toBeVisible();
  // Refreshing while offline must mark the calls as stale. Coming back online does not clear that;
  // it takes another refresh.
  await press('Refresh calls');
  await expect(page.locator('[data-connection=stale]')).toBeVisible();
  await context.setOffline(false);
  await expect(page.getByText('Connected again · refresh for current calls')).toBeVisible();
  await press('Refresh calls');
  await expect(page.locator('[data-connection=online]')).toBeVisible();

  await page.getByRole('link', { name: 'Door drawer handoff' }).first().click();
  await page.getByLabel('Incoming Door worker').selectOption({ index: 1 });
  await page.getByLabel('Counted cash (USD)').fill('412.50');
  await page.getByLabel('Counted cash (USD)').press('Enter');
  // Enter in the amount moves to the note and does not send the count.
  await expect(page.getByLabel('Note')).toBeFocused();
  await page.route(
    '**/door-drawer/*',
    async (route) => {
      // The count reaches the server, and only the answer is dropped. Sending it again must
      // therefore lead to one waiting receipt, not two.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  await press('Record and send count');
  await expect(
    page.getByText('Connection lost. Your input is kept here. Retry to recover the same receipt.'),
  ).toBeVisible();
  await press('Record and send count');
  await expect(page.locator('#toast')).toHaveText('Drawer receipt updated.');
  await expect(page.locator('[data-drawer-state=awaiting]')).toHaveCount(1);

  await town.enter(page, 'lena.w', '#/work/door?show=low-tide-signal');
  await press('Open door for Low Tide Signal');
  await page.getByRole('link', { name: 'Open current drawer receipt' }).click();
  const receipt = page.locator('[data-drawer-receipt]').filter({ hasText: 'Tomas Reyes' });
  // The first figure stays hidden until the second person has entered their own, so it cannot
  // influence the count.
  await expect(receipt).toContainText('Recorded · shown after your count');
  await receipt.getByLabel('Counted cash (USD)').fill('400');
  await receipt.getByRole('button', { name: 'Confirm my count' }).click();
  // The difference is the second count less the first: 400.00 - 412.50 = -12.50.
  await expect(receipt).toContainText(/Count discrepancy · lead review.*\$412\.50.*\$400\.00.*-\$12\.50/s);

  await town.enter(page, 'ines.k', drawer);
  await page.getByLabel('Resolution').fill('Change for the bar was not written down.');
  await press('Record resolution');
  await expect(page.getByRole('heading', { name: 'Discrepancy resolved' })).toBeVisible();
});
