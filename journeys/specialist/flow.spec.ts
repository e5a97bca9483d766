/*
 * Exercises the planning and show-day work of several roles, often with two people on the same
 * records. A recurring pattern is that one person opens something, another changes it, and the
 * first person's action is refused with a message while their input stays; repeating it then works
 * on the current state. Several pages, each with its own signed-in person, are kept open side by
 * side to bring this about, so the order in which they load and save is what each of these tests
 * is about. The others follow a choice or a typed text from one view to the next.
 */
import type { Page } from '@playwright/test';
import { press, second, unfold } from '../hands.ts';
import { expect, test } from '../town.ts';

/**
 * The words must be the whole text of the element, and just one element may match, so a message
 * shown twice fails the check too.
 */
const said = (page: Page, words: string) => expect(page.getByText(words, { exact: true })).toBeVisible();

test('a delay is reviewed, refused when stale, applied, and acknowledged in the control room', async ({
  page,
  browser,
  town,
}) => {
  const crew = await (await browser.newContext()).newPage();
  await town.enter(crew, 'kit.a', '#/show-day/rust-carnival');
  const block = crew.locator('[data-flow-day-compact]');
  await expect(crew.getByRole('heading', { name: 'Day-of briefing' })).toBeVisible();
  await expect(block).toContainText('Crew updates will appear here.');

  // Stops at a filled-in preview and returns its outlet. Nothing is moved until apply runs, which
  // lets two leads hold previews of the same schedule at once. The fields are looked up inside the
  // outlet because the crew instruction form uses the same labels.
  const review = async (lead: Page, username: string, minutes: string, title: string) => {
    await town.enter(lead, username, '#/work/flow/day/rust-carnival');
    await unfold(lead, 'Preview a schedule delay');
    await lead.getByLabel('Minutes to move queued activities').fill(minutes);
    await press(lead, 'Preview delay');
    await said(lead, `Review a ${minutes} minute delay`);
    const outlet = lead.locator('[data-flow-result]');
    await outlet.getByLabel('Update title').fill(title);
    await outlet.getByLabel('What should crew do?').fill('Hold the stage.');
    return outlet;
  };
  const apply = async (lead: Page) => {
    // There may be no warnings at all, in which case the loop does nothing. The list is read at
    // once without waiting, so the preview has to be on the page already, as review makes sure.
    for (const box of await lead.getByLabel('I reviewed the schedule warnings').all()) await box.check();
    await press(lead, 'Apply delay and send update');
  };
  const partner = await (await browser.newContext()).newPage();
  // This preview is made first and applied last. The 15 minutes applied in between change the
  // schedule it was based on.
  const stale = await review(partner, 'rafa.d', '10', 'Van is late');
  const outlet = await review(page, 'ines.k', '15', 'Running late');

  // Sending an instruction empties its own form, but must neither clear the delay being prepared
  // beside it nor make that preview stale.
  await unfold(page, 'Send a crew instruction');
  await page.getByLabel('Update title').first().fill('Water');
  await page.getByLabel('What should crew do?').first().fill('It is under the desk.');
  await press(page, 'Send to crew');
  await expect(page.locator('[data-flow-live-day]')).toContainText('It is under the desk.');
  await expect(page.getByLabel('Update title').first()).toHaveValue('');
  await expect(outlet.getByLabel('Update title')).toHaveValue('Running late');
  await apply(page);
  await expect(page.locator('[data-flow-live-day]')).toContainText('15 min');
  await said(page, 'Saved.');
  await expect(outlet).toBeEmpty();

  await apply(partner);
  await expect(stale).toContainText('The run of show changed since this preview.');
  // The refusal does not cost the lead the text. A new preview is based on the moved schedule, and
  // the title typed for the old one is carried over.
  await press(partner, 'Preview delay');
  await expect(stale).not.toContainText('changed since this preview');
  await expect(stale.getByLabel('Update title')).toHaveValue('Van is late');

  // The crew page is not reloaded, so the update has to arrive by itself; the longer timeout
  // leaves room for that.
  await expect(crew.locator('[data-day-latest]')).toHaveText('Latest crew update Running late', { timeout: 9000 });
  await block.getByRole('button', { name: 'Acknowledge' }).first().click();
  await said(crew, 'Saved.');
  // Two updates reached the crew, the instruction and the 15 minute delay. Acknowledging one
  // leaves one button, and the refused 10 minute delay must not have added a third.
  await expect(block.getByRole('button', { name: 'Acknowledge' })).toHaveCount(1);
});

test('rehearsal feedback outlives a step and another seat’s progress', async ({ page, browser, town }) => {
  await town.enter(page, 'tomas.r', '#/work/flow/rehearsal');
  await page.getByRole('link', { name: 'Rust Carnival' }).click();
  await unfold(page, 'Got stuck here');
  // Written before the practice step is taken, because the text has to survive the redraw that
  // follows the scan.
  await page.getByLabel('What slowed you down?').fill('The scanner is slow.');
  // The practice code is read from the page itself, so the test does not depend on a fixed one.
  await page.getByLabel('Practice ticket code').fill(await page.getByText(/^PRACTICE-/).innerText());
  await press(page, 'Scan the practice ticket');
  await said(page, '2 / 4 complete');

  const artist = await (await browser.newContext()).newPage();
  await town.enter(artist, 'bea.o', '#/work/flow/rehearsal/rust-carnival');
  await press(artist, 'Submit a practice flyer');
  await said(artist, 'Waiting for the promoter: Approve the practice flyer.');
  // The artist's step has changed the rehearsal in the meantime. The first send is refused with
  // the feedback kept, and the second goes through.
  await press(page, 'Send rehearsal feedback');
  await expect(page.getByText(/^The rehearsal changed since you opened it\./)).toBeVisible();
  await press(page, 'Send rehearsal feedback');
  await said(page, 'Door lead · Admit a sample guest');
});

test('decisions are found, approved in a batch and decided in place; a view is copied and removed', async ({
  page,
  browser,
  town,
}) => {
  await town.enter(page, 'sol', '#/work/flow/decisions');
  await press(page, 'Approve selected decisions');
  await said(page, 'Select the decisions you reviewed.');
  const boxes = page.getByLabel('Include in general tasks batch');
  const box = boxes.first();
  // The value of the second box is kept so that the other lead can approve exactly that decision
  // from another page.
  const taken = await boxes.nth(1).inputValue();
  await box.check();
  await boxes.nth(1).check();
  await page.getByLabel('Find a decision').fill('spring thing');
  // The filter hides the first box but must not untick it: it is the decision that the last batch
  // approval below still has to include.
  await expect(box).toBeHidden();

  const lead = await second(browser, town, 'ines.k', '#/work/flow/decisions');
  await lead.locator(`[value="${taken}"]`).check();
  await press(lead, 'Approve selected decisions');
  await said(lead, '1 decisions approved.');
  // Two were ticked here, and the lead has already approved one of them. The first try is refused
  // because of that, and the second approves the one that is left, hence 1 and not 2.
  await press(page, 'Approve selected decisions');
  await expect(page.getByText(/changed since you opened it/)).toBeVisible();
  await press(page, 'Approve selected decisions');
  await said(page, '1 decisions approved.');
  const request = page.locator('[data-id="date:untitled-spring-thing"]');
  await request.getByText('Decide here').click();
  await request.locator('[name=status]').selectOption('Approve');
  await request.getByRole('button', { name: 'Record date decision' }).click();
  // A decided request leaves the list without a reload.
  await expect(request).toHaveCount(0);

  await page.goto('/community/#/work/flow/views');
  await unfold(page, 'Save a copy');
  await page.getByLabel('View name').fill('Costs');
  await page.getByLabel(/^Records/).selectOption('decisions');
  // The choice under Records limits which filters can be picked, so only the enabled options are
  // counted, and the filter has to be chosen after it.
  await expect(page.getByLabel('Record filter').locator('option:enabled')).toHaveCount(4);
  await page.getByLabel('Record filter').selectOption('expense');
  await page.getByLabel(/^Days in view/).fill('0');
  await press(page, 'Save view');
  await expect(page.getByRole('table', { name: 'Costs' })).toContainText('Expense for Tent hire');
  // The saved view becomes the chosen one, and removing it takes it out of the choices again.
  await expect(page.getByLabel('Choose a view').locator(':checked')).toHaveText('Costs');
  await press(page, 'Remove saved view');
  await expect(page.getByLabel('Choose a view')).not.toContainText('Costs');
});

test('a recipe is applied while another is being rewritten by two people', async ({ page, browser, town }) => {
  await town.enter(page, 'sol', '#/work/flow/recipes/exit-sign');
  await unfold(page, 'Outdoor show · v1');
  const editor = page.locator('details', { hasText: 'Outdoor show' });
  // Reads the live value of each field, since text typed into an input does not show up as text of
  // the page.
  const keys = () =>
    editor.getByLabel('Step key').evaluateAll((all) => all.map((key) => (key as HTMLInputElement).value));
  await editor.getByRole('button', { name: 'Remove step' }).first().click();
  await editor.getByRole('button', { name: 'Add step' }).click();
  // Typed without naming a field, so it reaches the new step only if adding one moves the focus to
  // its key. The list of keys at the end would lack 'tarps' otherwise.
  await page.keyboard.type('tarps');
  await editor.getByLabel('Task title').last().fill('Borrow tarps');
  // Another recipe is applied while the edits to Outdoor show are still unsaved. They have to
  // outlast the redraw.
  await press(page, 'Preview tasks');
  await press(page, 'Apply reviewed recipe');
  await said(page, '5 tasks added. 0 existing tasks kept.');
  await said(page, 'Show essentials v1 is pinned to this show.');

  const other = await second(browser, town, 'noor.h', '#/work/flow/recipes');
  await unfold(other, 'Outdoor show · v1');
  await other.locator('details[open]').getByLabel('Task title').first().fill('Get both permits');
  await press(other, 'Save new version');
  await said(other, 'Saved.');
  // Noor's save made v2 out of the v1 this page started from, so the first try is refused and
  // shows her change. The second is stored as v3.
  await press(page, 'Save new version');
  await expect(editor.getByText('Get both permits')).toBeVisible();
  await press(page, 'Save new version');
  await expect(editor.locator('summary')).toHaveText('Outdoor show · v3');
  // Noor retitled the first step and this page removed it. The page's own list wins: the step
  // stays away, and the added one comes last.
  expect(await keys()).toEqual(['neighbors', 'rain', 'tarps']);
});

test('the planner, the roster and the public preview follow what is chosen', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/work/flow/month');
  await page.getByRole('button', { name: /Upcoming shows/ }).click();
  await expect(page.locator('[data-month-status]')).toHaveText('Upcoming shows highlighted.');
  await page.getByLabel('Jump to month').fill('2041-03');
  await press(page, 'Go');
  // A month far ahead is empty, which keeps the message predictable. Going one month on from
  // 2041-03 must then give 2041-04.
  await said(page, 'No shows in this month.');
  await press(page, 'Next month');
  await expect(page.getByLabel('Jump to month')).toHaveValue('2041-04');

  await page.goto('/community/#/work/flow/relationships');
  await page.getByLabel(/^Roster/).selectOption('venue');
  await page.getByLabel(/^Record/).selectOption('corner-cellar');
  await press(page, 'Open record');
  await page.getByLabel('Related show').first().selectOption({ index: 1 });
  await page.getByLabel('Detail for the next promoter').fill('Ring twice.');
  await press(page, 'Save show note');
  await expect(page.locator('.flow-note')).toContainText('Ring twice.');
  // This second note is not saved before another record is opened. A dialog has to hold on to the
  // text so that it is not lost on the way.
  await page.getByLabel('Detail for the next promoter').fill('Bring tape.');
  await page.getByLabel(/^Record/).selectOption({ index: 1 });
  await press(page, 'Open record');
  await expect(page.getByRole('dialog').getByRole('textbox')).toHaveValue('Bring tape.');

  await page.goto('/community/#/work/flow/public/exit-sign');
  await said(page, 'No public changes in this preview.');
  await page.getByLabel('Listing status').selectOption('cancelled');
  await press(page, 'Preview public impact');
  await expect(page.getByText(/is cancelled\.$/)).toBeVisible();
  await page.goto('/community/#/work/flow/month');
  // The month chosen at the start is still in place after visits to two other views.
  await expect(page.getByLabel('Jump to month')).toHaveValue('2041-04');
});

test('a change to try is applied and compared on a card that stays open', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/work/flow/results');
  await unfold(page, 'proposed');
  // The card is found by the lesson's text and not by its state, because the state in its summary
  // changes from proposed to reviewed during the test.
  const lesson = page.locator('details', { hasText: 'Post the set times two days ahead.' });
  await press(lesson, 'Apply to preset');
  // The card is not unfolded again after the change is applied, so this field can be filled only
  // if the card stayed open. The last check asks the same of it after the comparison is saved.
  await lesson.getByLabel('What did later shows show?').fill('They came earlier.');
  await press(lesson, 'Save comparison');
  await expect(lesson.locator('summary')).toContainText('reviewed', { ignoreCase: true });
  await expect(lesson.getByText('They came earlier.')).toBeVisible();
});
