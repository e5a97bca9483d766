/*
 * Drives the booking workspace in a real browser, from a venue hold through an offer and a lineup
 * to an advance packet. Each test enters as one account, and most open a second window under
 * another, so that one window still holds typed input when the other saves. The steps build on
 * each other: a review closes before the next action, and a save is seen to land before the other
 * window meets it. Where a save is refused or an update arrives, the tests look for both the newer
 * saved values and the typed ones.
 */
import type { Locator, Page } from '@playwright/test';
import { follow, inDays, press, second, unfold } from '../hands.ts';
import { expect, test } from '../town.ts';

const board = '#/work/booking/untitled-spring-thing';
const saved = 'Saved in the original booking / advance records.';

/**
 * Finds a form by its exact action attribute, so an alert can be expected inside the form that
 * failed and not just somewhere on the page.
 */
const formOf = (within: Page | Locator, action: string) => within.locator(`[data-booking-action="${action}"]`);
const status = (page: Page) => page.locator('[data-booking-status]');

/**
 * Types the name and then clicks the option that carries it, so the choice goes through the list
 * as a user's would. A string name matches as a substring, so a name found in two options would
 * stop the click.
 */
const chooseVenue = async (within: Locator, name: string) => {
  await within.getByRole('combobox', { name: /^Venue/ }).fill(name);
  await within.getByRole('option', { name }).click();
};

/**
 * Needs an open review, which the caller has to bring up first. The intent completes the button's
 * name, so "share" presses "Confirm share". Waiting until no review is left keeps the next step
 * from acting on the old one.
 */
const confirm = async (page: Page, intent: string) => {
  await page.getByLabel('I approve this exact action and its stated effect.').check();
  await press(page, `Confirm ${intent}`);
  await expect(page.locator('[data-review]')).toHaveCount(0);
};

test('a booker asks for a date, and a reserver who met a newer edit confirms it', async ({ page, browser, town }) => {
  await town.enter(page, 'rafa.d', board);
  const asking = page.getByRole('complementary', { name: 'Venue hold actions' });
  await unfold(asking, 'Request a venue date');
  await chooseVenue(asking, 'Paper Moon');
  await asking.getByLabel('Requested show date').fill(inDays(130));
  await press(asking, 'Save venue request');
  await expect(status(page)).toHaveText(saved);
  // Takes the page as an argument because both windows look for the same row, and the heading
  // inside the filter must come from the same page as the row.
  const holdOn = (of: Page) => of.locator('.record-row', { has: of.getByRole('heading', { name: 'Paper Moon' }) });
  await expect(holdOn(page)).toContainText('Waiting for K.X. Booking');

  // This window has to load before the booker's next save. It then holds the older record, which
  // is what makes its own save a conflict.
  const sol = await second(browser, town, 'sol', board);
  await unfold(holdOn(sol), 'Edit this request');
  await holdOn(sol).locator('[name=status]').selectOption('Confirmed');
  await holdOn(sol).getByLabel('Hold notes / confirmation').fill('They wrote: it is yours.');

  await unfold(holdOn(page), 'Edit this request');
  await holdOn(page).getByLabel('Venue contact name').fill('Mrs Moon');
  await press(holdOn(page), 'Save venue request');
  // Waits until the newer edit is back on the page. Without this the two saves could race, and the
  // refusal might land in the wrong window.
  await expect(holdOn(page).getByText('Mrs Moon')).toBeVisible();

  await press(holdOn(sol), 'Save hold');
  await expect(holdOn(sol).getByRole('alert')).toHaveText('This record changed since you opened it.');
  // The review merges field by field: the contact name, untouched here, takes the newer value,
  // while the typed notes stay. Only then does the same save go through.
  await press(sol, 'Review latest / keep my input');
  await expect(holdOn(sol).getByLabel('Venue contact name')).toHaveValue('Mrs Moon');
  await expect(holdOn(sol).getByLabel('Hold notes / confirmation')).toHaveValue('They wrote: it is yours.');
  await press(holdOn(sol), 'Save hold');
  await expect(holdOn(sol)).toContainText('Venue confirmed');
});

test('an exact offer is approved, sent and accepted', async ({ page, browser, town }) => {
  await town.enter(page, 'sol', `${board}?panel=offers`);
  // A function rather than a single step, since the offer is opened again after leaving it with
  // unsaved terms.
  const openOffer = () => follow(page.locator('.record-row', { hasText: 'Velvet Hinge' }).first(), 'Open exact offer');
  await openOffer();
  await page.getByLabel('Guarantee / USD').fill('1250');
  await page.getByLabel('Response deadline / show-zone time').fill('7:30');
  await follow(page.getByRole('navigation', { name: 'Related destinations' }), 'Offers');
  await openOffer();
  await press(page, 'Preview action');
  // The refusal also shows that the typed terms outlived the trip to the offers list, as there
  // would be nothing unsaved to complain about otherwise.
  await expect(page.getByText('Save your proposed terms or packet edits before taking another action.')).toBeVisible();
  await press(page, 'Save proposed terms');
  await expect(status(page)).toHaveText(saved);

  // Stops at the preview, so that the caller decides whether to confirm properly or to try it with
  // the approval box unticked.
  const decide = async (action: string) => {
    await page.locator('[name=intent]').selectOption(action);
    await press(page, 'Preview action');
  };
  await decide('Approve exact commitment');
  // Pressed directly instead of through the helper, because the box is still unticked and the page
  // must ask for it.
  await press(page, 'Confirm approve');
  await expect(page.getByText('Confirm this exact reviewed action.')).toBeVisible();
  await page.getByLabel('Review reason / reply').fill('Within the budget.');
  // Typing a reason after the preview takes the review away, so what gets confirmed is what was
  // last shown. The intent is still selected, and a new preview is enough.
  await expect(page.locator('[data-review]')).toHaveCount(0);
  await press(page, 'Preview action');
  await confirm(page, 'approve');
  await expect(status(page)).toHaveText('Exact booking action recorded.');
  await expect(page.getByText('Exact financial approval recorded')).toBeVisible();
  await decide('Send exact in-app offer');
  await confirm(page, 'send');

  const marisol = await second(browser, town, 'marisol', '#/work/booking/artist/velvet-hinge');
  await follow(marisol, 'Read exact offer');
  await press(marisol, 'Preview exact response');
  // The typed 1250 comes back as $1,250.00 and the bare 7:30 as 7:30 PM. The s flag lets the
  // pattern run across line breaks between the two.
  await expect(marisol.locator('[data-review]')).toContainText(/\$1,250\.00.*7:30 PM/s);
  await confirm(marisol, 'accept');
  await expect(marisol.getByText('Version 2 / production offer / Accepted agreement')).toBeVisible();
  await expect(marisol.getByText('A recorded agreement exists.')).toBeVisible();

  // This window is not reloaded, so the acceptance has to reach it in the background, hence the
  // longer wait. The new state appears only after the review is pressed.
  await expect(page.getByText('Updates are ready. Your input stays here.')).toBeVisible({ timeout: 10_000 });
  await press(page, 'Review latest');
  await expect(page.getByText('A recorded agreement exists.')).toBeVisible();
});

test('the roster tools keep their choice over a colleague’s change, and add to the offers', async ({
  page,
  browser,
  town,
}) => {
  await town.enter(page, 'ines.k', '#/work/booking/exit-sign?panel=offers');
  await unfold(page, 'Add artists / existing roster and confirmation tools');
  await unfold(page, 'Choose roster artists');
  await page.getByRole('checkbox', { name: /Rest Stop Oracle/ }).check();
  // Changes the same show while the other window has an artist ticked but not saved.
  const sol = await second(browser, town, 'sol', '#/work/booking/exit-sign?panel=confirmed');
  await press(sol, 'Move Velvet Hinge later');
  await press(page, 'Review latest');
  // Waits for the notice to go, so the save runs on the latest state. The box is not ticked again,
  // and the artist is added only if the choice was kept.
  await expect(page.getByText('Updates are ready.')).toHaveCount(0);
  await press(page, 'Save selected artists');
  await expect(
    page.locator('.record-row', { hasText: 'Rest Stop Oracle' }).getByRole('link', { name: 'Open exact offer' }),
  ).toBeVisible();
});

test('the lineup keeps its labels through a failure, and two windows are compared', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/work/booking/exit-sign?panel=confirmed');
  // Looked up afresh at each use, so an index means the position at that moment. Indexes start at
  // 0: Velvet Hinge moves from 1 to 2.
  const entries = page.locator('.booking-lineup li');
  await entries.nth(1).getByRole('combobox').selectOption('Touring');
  // Fails the first press only; the same button is pressed again below and succeeds. The label
  // chosen before the failure must still be there after the move.
  await town.trouble('503', 'POST /workspace/booking/show/exit-sign/lineup');
  await press(page, 'Move Velvet Hinge later');
  await expect(formOf(page, 'lineup').getByRole('alert')).not.toBeEmpty();
  await press(page, 'Move Velvet Hinge later');
  await expect(status(page)).toHaveText('Lineup order updated. Public announcement remains separate.');
  await expect(entries.nth(2)).toContainText('Velvet Hinge');
  // Focus has to travel with the moved entry, or a keyboard user would lose their place after each
  // move.
  await expect(entries.nth(2).locator(':focus')).toHaveCount(1);
  await expect(entries.nth(2).getByRole('combobox')).toHaveValue('touring');

  await follow(page, 'Compare dates');
  // The index names the fields and shifts the day: the first window uses venue0 and inDays(200),
  // the second venue1 and inDays(201).
  for (const [at, venue] of ['anvil-room', 'ferry-office'].entries()) {
    await page.locator(`[name=venue${at}]`).selectOption(venue);
    await page.locator(`[name=day${at}]`).fill(inDays(200 + at));
    await page.locator(`[data-clock-input=start${at}]`).fill('10 PM');
    // A bare 1 after a 10 PM start is read as 1:00 AM, so the window runs past midnight, as the
    // preview below confirms.
    await page.locator(`[data-clock-input=end${at}]`).fill('1');
  }
  await press(page, 'Compare windows');
  await expect(page.locator('[data-booking-preview] .panel')).toHaveText([
    /10:00 PM – 1:00 AM/,
    /No room conflict found/,
  ]);
});

test('a packet is approved and shared, and the band answers what the control room asks', async ({
  page,
  browser,
  town,
}) => {
  const advance = '#/work/booking/same-amp-new-year/advance/velvet-hinge';
  await town.enter(page, 'ines.k', advance);
  const sol = await second(browser, town, 'sol', advance);
  // Typed but left unsaved, so the packet approved in the other window arrives on top of it.
  await sol.getByLabel('Parking').fill('Behind the mill');
  await page.getByLabel('Approved contact / reporting method').fill('Ines, by the coats');
  await page.getByLabel('Approval reason').fill('All settled');
  await page.getByLabel('I approve sharing these exact fields').check();
  await press(page, 'Save approved packet');
  // The field disappears once the approval is saved. The other window may ask for the latest state
  // only after that.
  await expect(page.getByLabel('Approval reason')).toBeHidden();
  await press(sol, 'Review latest');
  await expect(sol.getByLabel('Approved contact / reporting method')).toHaveValue('Ines, by the coats');
  await expect(sol.getByLabel('Parking')).toBeVisible();
  await expect(sol.getByLabel('Parking')).toHaveValue('Behind the mill');
  await page.getByLabel('Intended recipient / reason').fill('Their driver');
  await press(page, 'Preview external sharing');
  await confirm(page, 'share');
  await expect(page.getByText('Wi-Fi excluded')).toBeVisible();
  const link = await page.getByLabel('Created private advance link').inputValue();
  // Fetched by the test process and not by the browser, so no signed-in session goes along and the
  // link alone must open the packet.
  expect(await (await fetch(link)).text()).toContain('Ines, by the coats');

  await page.goto('/community/#/show-day/same-amp-new-year');
  const panel = page.locator('[data-band-advance-slot]');
  await unfold(panel, 'Request an advance item from a band');
  await panel.getByRole('combobox', { name: 'Confirmed band' }).fill('Velvet');
  await panel.getByRole('option', { name: 'Velvet Hinge' }).click();
  await panel.getByLabel('Requested item').fill('Walk-on music');
  await panel.getByLabel('What the band needs to do').fill('Name one song.');
  await press(panel, 'Send advance request');
  await expect(panel.locator('.panel .panel', { hasText: 'Walk-on music' })).toContainText('Velvet Hinge · draft');
  await expect(panel.getByLabel('Requested item')).toHaveValue('');

  const cass = await second(browser, town, 'cass.t', '#/work/booking/artist/velvet-hinge/show/same-amp-new-year');
  const request = cass.locator('article', { hasText: 'Walk-on music' });
  // Typed before the packet is acknowledged and saved after it, so the acknowledgement must not
  // wipe the response.
  await request.getByLabel('Your response').fill('Silence.');
  await cass.getByLabel('I read this exact current packet.').check();
  await press(cass, 'Acknowledge this version');
  await expect(cass.getByRole('button', { name: 'Read receipt recorded / acknowledge again' })).toBeVisible();
  await press(request, 'Save your allocated response');
  await expect(request.locator('.stamp')).toHaveText('submitted');
  // Downloads twice to show that the copy can be fetched again. The wait starts together with the
  // press, so the event cannot slip by.
  for (const _ of [1, 2])
    await Promise.all([cass.waitForEvent('download'), press(cass, 'Download private printable copy')]);
});
