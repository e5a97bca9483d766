/*
 * Searches and filters the list of shows, opens one and checks that Back restores the list as it
 * was. The tests compare the state before leaving with the state after returning: the search text,
 * the month, the focused element and the scroll position. Leaving has to be complete before going
 * back, so each test first waits for something that only the destination shows.
 */
import { expect, test } from '../town.ts';

test('a member finds a show, keeps it, and comes back to the same list', { tag: '@firefox' }, async ({
  page,
  town,
}) => {
  await town.enter(page, 'juno.park', '');
  await expect(page.getByRole('heading', { name: 'Upcoming Shows' })).toBeVisible();
  const cards = page.locator('[data-show-id]');
  const count = page.locator('.discovery-bar [role=status]');

  await page.getByRole('button', { name: 'Venue', exact: true }).click();
  // Goes to whatever has the focus, so this also relies on the opened filter placing the focus in
  // its own search field.
  await page.keyboard.type('cathed');
  await page.getByRole('checkbox', { name: /The Tin Cathedral/ }).check();
  await page.getByRole('button', { name: 'Apply' }).click();
  // The button has a new name now that a venue is chosen, and the focus must still find its way
  // back to it.
  await expect(page.getByRole('button', { name: 'Venue The Tin Cathedral' })).toBeFocused();
  const search = page.getByRole('searchbox', { name: 'Find a show, band or venue' });
  await search.pressSequentially('atlas');
  await expect(count).toHaveText('1 matching show');
  await cards.getByRole('button', { name: 'Save show' }).click();
  await expect(page.getByText('Show saved privately.')).toBeVisible();

  // A click anywhere on the card opens the show, and Back leads to the unchanged list.
  await cards.locator('time').click();
  await expect(page).toHaveURL(/#\/event\/bad-atlas-gets-lost/);
  await expect(page.getByRole('heading', { name: 'Bad Atlas Gets Lost', level: 1 })).toBeVisible();
  await page.goBack();
  await expect(search).toHaveValue('atlas');
  await expect(cards.getByRole('link', { name: 'Bad Atlas Gets Lost', exact: true })).toBeFocused();

  await page.getByRole('button', { name: 'Clear all' }).click();
  await page.getByLabel('Show filters').getByRole('button', { name: 'Saved' }).click();
  await page.getByRole('radio', { name: /Saved only/ }).check();
  await page.getByRole('button', { name: 'Apply' }).click();
  await expect(cards.filter({ hasText: 'Bad Atlas Gets Lost' })).toBeVisible();
});

test('whoever comes back from a show stands where they left the search', async ({ page, town }) => {
  await town.enter(page, 'juno.park');
  await page.getByRole('searchbox').pressSequentially('e');
  // Back can only restore the search once it is part of the address, so the test waits for that
  // before it leaves.
  await expect(page).toHaveURL(/q=e/);
  const show = page.locator('[data-show-id]').nth(12).getByRole('heading').getByRole('link');
  await show.scrollIntoViewIfNeeded();
  const place = () => page.evaluate(() => Math.round(scrollY));
  // Remembers the scroll position at the moment of the click, as the click itself may still scroll while the rows above
  // get their heights.
  await show.evaluate((link) => link.addEventListener('click', () => sessionStorage.setItem('left', String(scrollY))));
  await show.click();
  const left = Number(await page.evaluate(() => sessionStorage.getItem('left')));
  // Near the top of the page, the comparison below would pass even if no position were restored.
  expect(left).toBeGreaterThan(500);
  await expect(page.getByRole('heading', { level: 1 })).not.toHaveText('Upcoming Shows');
  await page.goBack();
  await expect(show).toBeFocused();
  // A row above may have grown in the meantime, but the place in the list is the same.
  await expect.poll(async () => Math.abs((await place()) - left)).toBeLessThan(20);
});

test('an empty month leads to the shows, and Back to where it was', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/shows?view=calendar&month=2019-02');
  const jump = page.getByRole('button', { name: /^Go to / });
  await jump.click();
  const heading = page.locator('[data-sd-month-heading]');
  await expect(heading).toBeFocused();
  // The focus alone would not prove the jump, since the heading is the same element for every
  // month.
  await expect(heading).not.toHaveText('February 2019');
  await page.goBack();
  await expect(heading).toHaveText('February 2019');
  await expect(jump).toBeFocused();
});
