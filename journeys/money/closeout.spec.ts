/*
 * Takes shows through closeout, recap and the merging of duplicates. In the first test a lead
 * verifies, assigns, reviews and archives, then an administrator publishes, and last a fan
 * searches for the result, so each part builds on the one before. People who take part at the same
 * time have separate browser contexts and meet only through the server. `send` gives a reason and
 * presses a button, and `confirm` accepts a previewed effect and waits until it is recorded.
 */
import type { Locator, Page } from '@playwright/test';
import { follow, inDays, press, second, unfold } from '../hands.ts';
import { expect, test } from '../town.ts';

const blues = '#/work/closeout/show/coat-check-blues';
const recorded = 'Recorded. Other work and privacy settings remain independent.';

/**
 * Some kinds, such as `review`, occur once in each group, so callers may have to narrow the result
 * themselves.
 */
const form = (page: Page, kind: string): Locator => page.locator(`[data-co-action="${kind}"]`);
/**
 * Only a direct child of the workspace counts, which leaves out any status deeper inside it.
 */
const saidOn = (page: Page): Locator => page.locator('[data-closeout-workspace] > [role="status"]');

/**
 * The label of the reason occurs in several forms, so it is looked up inside `within` and not on
 * the whole page.
 */
const send = async (within: Locator, button: string): Promise<void> => {
  await within.getByLabel('What u reviewed / reason').fill('Checked.');
  await press(within, button);
};

/**
 * Needs a preview on the page, which brings the box to tick. It returns only when the result is
 * recorded, so the next step can build on it.
 */
const confirm = async (page: Page, button: string): Promise<void> => {
  await page.getByLabel('I reviewed these exact facts, people and effect.').check();
  await press(page, button);
  await expect(saidOn(page)).toHaveText(recorded);
};

test('a lead closes a show, an administrator approves its history, and a fan reads it', async ({
  page,
  town,
  browser,
}) => {
  // Triples the time limit, as three people act one after another here.
  test.slow();
  await town.enter(page, 'rafa.d', '#/work/closeout');
  await follow(page.locator('li', { hasText: 'Coat Check Blues' }), 'Open closeout');
  // Pressed with nothing filled in. The form has to count both gaps, the reason and the box, which
  // are then filled before the second press.
  await press(page, 'Verify actual show completion');
  await expect(page.getByText('Check 2 fields')).toBeVisible();
  await expect(page.getByText('Confirm that u verified the show actually finished.')).toBeVisible();
  await form(page, 'occurrence').getByLabel('What u reviewed / reason').fill('Checked tonight.');
  await page.getByLabel('I verified this show actually happened and has finished.').check();
  await press(page, 'Verify actual show completion');
  await expect(saidOn(page)).toHaveText('Actual completion recorded. No attendance or payment inferred.');

  const waiting = page.locator('[data-co-handoff]', { hasText: 'Assign follow-up' });
  // An entry leaves `waiting` once it is assigned, so the first one is taken each time. With 3 at
  // the start, the rounds must leave 2, 1 and 0.
  for (let left = await waiting.count(); left > 0; left--) {
    // The key leads from the entry to its form. It is read before the assignment, after which
    // `first()` would be a different entry.
    const key = await waiting.first().getAttribute('data-co-handoff');
    await follow(waiting.first(), 'Assign follow-up');
    const followup = page.locator(`[data-co-action="followup"][data-co-key="${key}"]`);
    await expect(followup.getByLabel('Responsible person')).toBeFocused();
    await followup.getByLabel('Responsible person').selectOption({ label: 'Rafael Duarte' });
    await followup.getByLabel('Actual follow-up due date').fill(inDays(7));
    await send(followup, 'Assign follow-up');
    // Waiting for the shorter list keeps the next round from picking the entry that was just done.
    await expect(waiting).toHaveCount(left - 1);
  }

  await page.getByLabel('I checked which listed artists actually performed.').check();
  await page.getByLabel('Horse Insurance', { exact: true }).check();
  // `all()` does not wait and takes the groups that are there now. Each is then found by its
  // position, so their order must not change during the loop.
  for (const group of await page.locator('[data-co-group]').all()) {
    await send(group.locator('[data-co-action="review"]'), 'Mark current facts reviewed');
    await expect(group.getByText('Reviewed current facts')).toBeVisible();
  }
  await page.getByLabel('Private factual closeout summary').fill('The pay is still open.');
  await send(form(page, 'close'), 'Preview administrative archive');
  // Pressed without ticking the box, which has to be refused. `confirm` then ticks it and presses
  // the same button.
  await press(page, 'Confirm close');
  await expect(page.getByText('Confirm the exact effect first.')).toBeVisible();
  await confirm(page, 'Confirm close');
  await expect(page.getByText('Administration archived')).toBeVisible();

  await page.goto('/community/#/staff-show/coat-check-blues/door-report');
  await expect(page.getByText('Closeout is locked. Reopen closeout to edit the report.')).toBeVisible();

  const sol = await second(browser, town, 'sol', blues);
  await sol.getByLabel('Public factual summary').fill('Coats everywhere.');
  await sol.getByLabel(/^Unique verified members/).check();
  await sol.getByLabel('I checked creator credit/usage and these selected public facts.').check();
  await send(form(sol, 'publish'), 'Preview public archive');
  await confirm(sol, 'Confirm publish');

  const juno = await second(browser, town, 'juno.park', '#/archive');
  // The title has no `&`, so this search must find nothing. The next one finds Coat Check Blues
  // although it is typed in small letters.
  await juno.getByLabel('Find a past show, date or venue').fill('coat & check');
  await press(juno, 'Search archive');
  await expect(juno.getByText('No approved archives match.')).toBeVisible();
  await juno.getByLabel('Find a past show, date or venue').fill('coat check');
  await press(juno, 'Search archive');
  await follow(juno, 'Open show history: Coat Check Blues');
  await expect(juno.getByText('Verified finished show')).toBeVisible();
  await expect(juno.locator('.show-archive')).toContainText(
    /Reviewed performing artists\s*Horse Insurance\s*Coats everywhere/,
  );
  // The private summary said that the pay is still open. Neither that nor any dollar amount may
  // reach the public history.
  await expect(juno.locator('.show-archive')).not.toContainText(/\$|pay is/);
  await unfold(juno, 'Flag a mistake on this show');
  await juno.locator('[data-show-correction] [name=field]').selectOption('lineup');
  await juno.getByLabel('What should change?').fill('The Cousins played too.');
  await press(juno, 'Send correction');
  await expect(juno.getByRole('button', { name: 'Check private receipt' })).toBeVisible();
});

test('a recap outlives facts that change while it is typed', async ({ page, town, browser }) => {
  await town.enter(page, 'rafa.d', blues);
  const recap = page.getByLabel('Draft recap / not a post');
  // Drafting asks a question first. The handler has to be set before the press and answers just
  // that one.
  page.once('dialog', (question) => question.accept());
  await press(page, 'Draft from actual show facts');
  await expect(recap).toHaveValue(/^Coat Check Blues was scheduled for/);

  // This is the form that sol sends from another browser a moment later, so the facts change
  // underneath unsaved typing.
  const reason = form(page, 'review').first().getByLabel('What u reviewed / reason');
  await reason.fill('Half a thought');
  const sol = await second(browser, town, 'sol', blues);
  await send(form(sol, 'review').first(), 'Mark current facts reviewed');
  // Nothing is pressed on this page to fetch the change. It has to arrive by itself, for which it
  // gets 10 seconds.
  await expect(page.locator('[data-co-live]')).toContainText(
    'This source changed. Your typing is retained. Review latest before recording a decision.',
    { timeout: 10_000 },
  );
  // Pressed while the page still shows the earlier facts. The recap is only expected to be saved
  // by the second press, after the latest facts have been reviewed.
  await send(form(page, 'recap'), 'Save private recap');
  await press(page, 'Review latest / keep typed text');
  await expect(page.getByText('Reviewed current facts')).toBeVisible();
  // The review is finished and closes, but not while there is unsaved typing in it.
  await expect(reason).toBeVisible();
  await expect(reason).toHaveValue('Half a thought');
  await reason.fill('');
  // The reason is not filled in again, so the one typed before the latest facts were loaded has to
  // be still there.
  await press(page, 'Save private recap');
  await expect(saidOn(page)).toHaveText('Saved.');
  // Loading the page again tells a saved recap from text that merely stood in the field.
  await page.reload();
  await expect(recap).toHaveValue(/^Coat Check Blues was scheduled for/);
});

test('two requests for one night are merged as they were previewed, and restored', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/work/duplicate-shows');
  await press(page.locator('li', { hasText: 'Daylight stand-in' }), 'Compare shows');
  await expect(page.getByRole('link', { name: 'Admin Desk Duplicate shows' })).toBeVisible();
  // This pair may be looked at but not merged. A count of 0 also holds while a page is still being
  // drawn, which is why the link is awaited first.
  await expect(page.getByRole('button', { name: /Keep this record|Preview merge/ })).toHaveCount(0);

  await press(page, 'Close review');
  await press(page.locator('li', { hasText: 'Overdue Notices' }), 'Compare shows');
  await press(page, 'Keep this record');
  // The kept record moves to the first card, and the focus goes to the heading of the comparison.
  await expect(page.locator('.duplicate-card').first()).toContainText('Loud Library spring night');
  await expect(page.getByRole('heading', { name: /^Compare shows/ })).toBeFocused();
  await press(page, 'Preview merge');
  const impact = page.getByRole('heading', { name: 'Review merge impact' });
  await expect(impact).toBeFocused();
  const reason = page.locator('[data-duplicate-form="merge"]').getByLabel('Decision reason');
  await reason.fill('Requested twice.');
  // Another choice makes the preview outdated. It has to vanish and be asked for again before
  // merging, while the typed reason stays.
  await page.getByLabel('Use for Show title').selectOption('Other record');
  await expect(impact).toHaveCount(0);
  await press(page, 'Preview merge');
  // The two choices are independent: the record `loud-library-spring` is kept, but its title now
  // comes from the other one.
  await expect(page.getByText('Overdue Notices will use record loud-library-spring.')).toBeVisible();
  await expect(reason).toHaveValue('Requested twice.');
  await page.getByLabel('These are the same dated show.').check();
  await press(page, 'Merge production shows');
  await expect(page.locator('[data-duplicate-notice]')).toBeFocused();
  await expect(page.getByRole('link', { name: 'Open kept show' })).toHaveAttribute('href', /loud-library-spring/);

  await unfold(page, 'Merge history');
  await unfold(page, 'Undo merge');
  await page.getByLabel('Decision reason').fill('Two nights after all.');
  await press(page, 'Restore shows');
  // Both titles stand in one entry again, as they did before the merge, so the pair is back among
  // the possible duplicates.
  await expect(page.locator('li', { hasText: 'Overdue Notices' })).toContainText('Loud Library spring night');
});
