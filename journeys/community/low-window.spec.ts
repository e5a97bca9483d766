/*
 * Tabs through pages in a very low window and gathers the controls that something else covers
 * while they have the focus. After each press of Tab, `coveredFocus` looks at the page from inside
 * the browser, and `tabThrough` lists the names it returns; an empty list is a pass. The focus is
 * first put on a known control, because Tab goes on from there. The soft expectations let the
 * later pages be checked even if an earlier one fails.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../town.ts';

// The size of a desktop window at 400% zoom.
test.use({ viewport: { width: 320, height: 256 } });

/** Returns the focused element if something else covers its middle. This runs in the browser. */
const coveredFocus = (): string | undefined => {
  const focused = document.activeElement as HTMLElement;
  const { left, right, top, bottom } = focused.getBoundingClientRect();
  // Asks for the topmost element at the middle of the box. A box from 10 to 110 across and from
  // 200 to 240 down is probed at 60, 220.
  const seen = document.elementFromPoint((left + right) / 2, (top + bottom) / 2);
  // A hit on the element itself, on something inside it or on something around it counts as
  // uncovered. So does a middle outside the window, where the browser finds no element.
  if (!seen || focused.contains(seen) || seen.contains(focused)) return undefined;
  // The first of these that is not empty names the control in the failure message.
  return focused.ariaLabel || focused.textContent.trim() || focused.outerHTML;
};

const tabThrough = async (page: Page, controls: number): Promise<string[]> => {
  const covered: string[] = [];
  for (let control = 0; control < controls; control++) {
    await page.keyboard.press('Tab');
    const name = await page.evaluate(coveredFocus);
    if (name) covered.push(name);
  }
  return covered;
};

test('no bar covers what has the focus in a low window', async ({ page, town }) => {
  await page.goto('/community/#/join');
  await expect(page.getByLabel('Display name')).toBeFocused();
  expect.soft(await tabThrough(page, 4), 'the sign-up').toEqual([]);

  await town.enter(page, 'rafa.d', '#/event/rust-carnival');
  await expect(page.locator('#event-arrival')).not.toContainText('Loading');
  await page.getByRole('button', { name: 'Share show' }).focus();
  expect.soft(await tabThrough(page, 12), 'a show').toEqual([]);

  await page.goto('/community/#/edit');
  await page.getByRole('tab', { name: 'Identity' }).focus();
  expect.soft(await tabThrough(page, 12), 'the profile editor').toEqual([]);

  await page.goto('/community/#/work/opportunities/new');
  await page.getByLabel('Opportunity title').focus();
  expect.soft(await tabThrough(page, 12), 'a form that lists its missing fields').toEqual([]);

  await page.goto('/community/#/work');
  // Opens today from the keyboard, and the tabbing then starts at the heading of the day.
  await page
    .locator('.month-grid .today')
    .getByRole('button', { name: /^Open / })
    .press('Enter');
  await expect(page.locator('#work-calendar-date')).toBeFocused();
  expect.soft(await tabThrough(page, 6), 'a day of the calendar').toEqual([]);
});
