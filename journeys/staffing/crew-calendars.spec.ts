/*
 * The journey takes the workload calendar from an empty month to one with a known shift, which it
 * then finds by search and opens.
 */
import { expect, test } from '../town.ts';

test('the workload is turned to a month, widened to everyone and searched', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/work/staff/workload?month=2021-08');
  // 42 days are six whole weeks of seven, so days of the neighbouring months are drawn too.
  await expect(page.locator('[data-crew-calendar-day]')).toHaveCount(42);
  await expect(page.getByText('No shifts or task deadlines this month.')).toBeVisible();
  const { terms } = await (await page.request.get('/api/community/workspace/shifts/rust-carnival-sound')).json();
  // The month comes from the shift itself: a date such as 2030-05-14 gives 2030-05.
  await page.getByLabel('Jump to month').fill(terms.date.slice(0, 7));
  await expect(page.getByRole('heading', { name: 'August 2021' })).toHaveCount(0);
  await page.getByRole('combobox', { name: 'Workload' }).selectOption('all');
  await expect(page.getByText('Shifts and task deadlines on the shows you staff.')).toBeVisible();
  await page.getByLabel('Find work').fill('Sound Engineer Rust');
  const turn = async (name: string) => {
    const month = await page.getByLabel('Jump to month').inputValue();
    await page.getByLabel(name).click();
    // Waiting for another month shows that the page was redrawn before the focus is checked.
    await expect(page.getByLabel('Jump to month')).not.toHaveValue(month);
    await expect(page.getByLabel(name)).toBeFocused();
  };
  await page.getByLabel('Find work').fill('no such work');
  await expect(page.getByText('No shifts or task deadlines this month.')).toBeVisible();
  await page.getByLabel('Find work').fill('Sound Engineer Rust');
  // Back and forth ends in the same month, with the search still applied.
  await turn('Previous month');
  await turn('Next month');
  await page.locator('[data-crew-entry]:visible').getByRole('link', { name: 'Open' }).click();
  await expect(page).toHaveURL(/#\/work\/shifts\/rust-carnival-sound$/);
});
