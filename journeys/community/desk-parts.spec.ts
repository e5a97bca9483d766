/*
 * Checks small behaviours of shared page parts: choosing a person on the preview page, the focus
 * and position of a tab on a narrow screen, and a menu that closes with the keyboard.
 */
import { expect, test } from '../town.ts';

test('a newcomer is somebody with one press', async ({ page, town }) => {
  await page.goto(`${town.url}/preview/`);
  await page
    .getByRole('button', { name: /Juno Park/ })
    .first()
    .click();
  await expect(page.locator('.navigation-member summary')).toContainText('@juno.park');
});

test('on a phone the pressed tab keeps the focus, and is in view', async ({ page, town }) => {
  await page.setViewportSize({ width: 320, height: 700 });
  await town.enter(page, 'marisol', '#/band-workspace/velvet-hinge/page');
  const tab = page.getByRole('navigation', { name: 'Band workspace' }).getByRole('link', { name: 'Rehearsals' });
  // A ratio of 1 means wholly visible. The tab must start out cut off at 320 pixels, or the last
  // check would prove nothing.
  await expect(tab).not.toBeInViewport({ ratio: 1 });
  await tab.press('Enter');
  await expect(tab).toHaveAttribute('aria-current', 'page');
  await expect(tab).toBeFocused();
  await expect(tab).toBeInViewport({ ratio: 1 });
});

test('the specimen page prints the calls, and its parts work', async ({ page, town }) => {
  await page.goto(`${town.url}/preview/parts`);
  await expect(page.locator('#rows pre')).toContainText('recordList([');
  await page.getByText('More', { exact: true }).click();
  await expect(page.getByRole('link', { name: 'Print' })).toBeVisible();
  // Escape must close the menu, and the link inside has to be hidden again.
  await page.keyboard.press('Escape');
  await expect(page.getByRole('link', { name: 'Print' })).toBeHidden();
});
