/*
 * Works with the crew's calendar: assigning a show from its day, starting a production, loading
 * personal entries and keeping a pressed day in view. `openDayOf` asks the server for the calendar
 * of whoever is signed in, picks a show from it and opens its day by the same controls a person
 * would use. It has to be called after the sign-in and with the calendar on the page. The card it
 * returns is a locator, so it goes on finding the show after the day is redrawn.
 */
import type { Page } from '@playwright/test';
import type { CalendarView } from '../../site/records/calendar-records.ts';
import { expect, test } from '../town.ts';

const api = '/api/community';

/** Opens the day of a production, or of a coming show without one. Returns its card. */
const openDayOf = async (page: Page, id?: string) => {
  // The request carries the cookies of the page, so the answer is the calendar of the member who
  // is signed in.
  const view = (await (await page.request.get(`${api}/workspace/personal-calendar`)).json()) as CalendarView;
  const project = view.projects.find(({ event }) => event.id === id);
  // Without an id no production matches, and the first show after today that is not cancelled is
  // taken. The dates are compared as text, which gives the right order when the year comes first:
  // “2031-04-09” is after “2031-03-30”.
  const show = project?.event ?? view.events.find(({ date, status }) => date > view.today && status !== 'cancelled');
  const { date = '', title = '' } = show ?? {};
  await page.getByText('Calendar tools').click();
  // The month field takes year and month, so “2031-04-09” is cut to “2031-04”.
  await page.getByLabel('Jump to month').fill(date.slice(0, 7));
  await page
    .locator(`[data-calendar-cell="${date}"]`)
    .getByRole('button', { name: /^Open / })
    .click();
  await expect(page.locator('#work-calendar-date')).toBeFocused();
  const card = page.locator('.kx-calendar-day .kx-calendar-show').filter({ hasText: title });
  // The revision is that of the production at the time of reading, and is undefined for a show
  // without one.
  return { card, title, revision: project?.revision };
};

test('a show is assigned from its day, also after a colleague changed it', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/work');
  const { card, revision } = await openDayOf(page, 'exit-sign');
  await card.getByText('Reassign promoter').click();
  await card.getByLabel(/^Promoter for/).selectOption({ label: 'Rafael Duarte' });

  // The next request goes past the page, so it has to bring the token from the session itself.
  const { csrf } = await (await page.request.get(`${api}/session`)).json();
  // Plays the colleague: the priority changes on the server while the open card still holds the
  // earlier state. The assignment that follows is therefore based on something out of date.
  await page.request.put(`${api}/workspace/shows/exit-sign/priority`, {
    data: { priority: 'low', revision },
    headers: { 'X-CSRF-Token': csrf },
  });
  await card.getByRole('button', { name: 'Assign show' }).click();
  await expect(card.getByRole('alert')).toContainText('This show changed since you opened it.');
  // The refusal brings the colleague's change into the card, so the second press is made with it
  // in view.
  await expect(card).toContainText('Low priority · Manual');
  await card.locator('[name=guided]').check();
  await card.getByRole('button', { name: 'Assign show' }).click();
  await expect(page.locator('#toast')).toHaveText('Show assigned · 9 optional phase tasks added.');
  await expect(card.locator('.kx-calendar-lead')).toHaveText('Rafael Duarte');

  await card.getByLabel('Add optional phase practice tasks').check();
  await card.getByRole('button', { name: 'Assign show' }).click();
  await expect(page.locator('#toast')).toHaveText('Show assigned · 9 optional phase tasks added.');

  await card.getByLabel(/^Priority for/).selectOption('Automatic');
  await expect(page.locator('#toast')).toHaveText('Priority saved.');
  // An automatic priority no longer carries the mark of one that was set by hand.
  await expect(card).not.toContainText('Manual');

  await town.enter(page, 'rafa.d', '#/shows');
  await page.goto('/community/#/work');
  const own = (await openDayOf(page, 'exit-sign')).card;
  await expect(own).toContainText('Rafael Duarte');
  // The promoter can read the card of the show, but gets no lists for changing its lead or
  // priority.
  await expect(own.getByRole('combobox')).toHaveCount(0);
});

test('a production is started, and the calendar is as it was left', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/work');
  const { card } = await openDayOf(page);
  await page.getByRole('button', { name: 'Expand calendar' }).click();
  // The hidden bar is the sign of the expanded calendar in the steps below.
  await expect(page.locator('.topbar')).toBeHidden();

  await page.getByRole('button', { name: 'Weekly crew brief' }).click();
  const brief = page.getByRole('dialog', { name: 'Crew brief' });
  await brief.getByLabel('Week containing').fill('2020-01-01');
  await brief.getByRole('button', { name: 'Show week' }).click();
  await expect(brief).toContainText('0 shows · 0 open assignments.');
  // The chosen day is moved to the Monday of its week: 1 January 2020 was a Wednesday, so the week
  // begins on 30 December 2019.
  await expect(brief.getByLabel('Week containing')).toHaveValue('2019-12-30');
  await page.keyboard.press('Escape');
  await expect(brief).toBeHidden();
  // The first Escape closes the brief alone. If it reached the calendar too, the bar would be
  // back.
  await expect(page.locator('.topbar')).toBeHidden();

  await card.getByRole('button', { name: 'Start production' }).click();
  await expect(page).toHaveURL(/#\/production\//);
  await expect(page.locator('.topbar')).toBeVisible();
  await page.goBack();
  // The card now links to the sheet of the production, and the address carries “#/work” in encoded
  // form as the place to return to.
  await expect(card.getByRole('link').first()).toHaveAttribute('href', /\/sheet\?return=%23%2Fwork$/);
  // With no dialog open, Escape now ends the expanded view. That Escape still has this effect
  // shows that the view was kept while the production was open.
  await page.keyboard.press('Escape');
  await expect(page.getByRole('button', { name: 'Expand calendar' })).toBeFocused();
});

test('crew see their shifts among the scene’s shows, once these can be loaded', async ({ page, town }) => {
  // Set before the sign-in, so that the first load of the calendar already runs into it.
  await town.trouble('hang-up', '/workspace/personal-calendar/entries');
  await town.enter(page, 'tomas.r', '#/work');
  const grid = page.locator('.month-grid');
  // The shows have to appear although the personal entries failed; one must not hold up the other.
  await expect(grid.getByRole('link', { name: 'Low Tide Signal' })).toBeVisible();
  await expect(page.getByText('Couldn’t load personal entries.')).toBeVisible();
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect(grid.locator('a[href="#/work/shifts/low-tide-signal-door"]')).toHaveText('Door');
});

test('a pressed day stays in its place, or moves just clear of its panel until that closes', async ({ page, town }) => {
  // A week with many shows is high, and a day that ends below the window is scrolled into view.
  await page.setViewportSize({ width: 1280, height: 1400 });
  await town.enter(page, 'rafa.d', '#/work');
  const panel = page.locator('.kx-calendar-day');
  // Counting starts at 0, so this is the seventh cell, the last day of a week that begins on
  // Monday.
  const sunday = page.locator('[data-calendar-cell]').nth(6);
  // The rows of the month grow by a fraction of a pixel when the fonts take the place of the fallbacks.
  await expect(page.locator('html[data-faces-wait]')).toHaveCount(0);
  const place = await sunday.boundingBox();
  await sunday.getByRole('button', { name: /^Open / }).click();
  await expect(panel).toBeVisible();
  // The box is measured from the edge of the window, so equal boxes mean that neither the layout
  // nor the scroll position has moved.
  expect(await sunday.boundingBox()).toEqual(place);
  await page.keyboard.press('Escape');
  await expect(panel).toBeHidden();

  await page.setViewportSize({ width: 390, height: 700 });
  const today = page.locator('[data-calendar-cell].today');
  // Puts today at the lower edge of the small window, where a panel that opens at the bottom would
  // cover it.
  await today.evaluate((day) => day.scrollIntoView({ block: 'end' }));
  const scrolled = () => page.evaluate(() => scrollY);
  // Read before the press, as the position to which closing the panel has to return.
  const before = await scrolled();
  const opener = today.getByRole('button', { name: /^Open / });
  await opener.click();
  await expect(page.locator('#work-calendar-date')).toBeFocused();
  const day = await opener.boundingBox();
  const over = await panel.boundingBox();
  // The lower edge of the day may touch the panel but not go below its top: a day at 300 with a
  // height of 44 needs a panel that begins at 344 or lower.
  expect((day?.y ?? 0) + (day?.height ?? 0)).toBeLessThanOrEqual(over?.y ?? 0);
  await page.keyboard.press('Escape');
  // Polled, because the page may still be on its way back when the key press returns.
  await expect.poll(scrolled).toBe(before);

  // The open filter takes up room above the month, so the day has less space between toolbar and
  // panel.
  await page.getByText('Filter shows').click();
  await expect(page.getByLabel('Find a show')).toBeInViewport();
  await opener.click();
  await expect(panel).toBeInViewport();
  await expect(opener).toBeInViewport();
  const toolbar = await page.locator('.kx-calendar-toolbar').boundingBox();
  // The day also has to stay clear on its other side: the toolbar must end before the button
  // begins.
  expect((toolbar?.y ?? 0) + (toolbar?.height ?? 0)).toBeLessThanOrEqual((await opener.boundingBox())?.y ?? 0);
});
