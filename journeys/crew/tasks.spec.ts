/*
 * Plays a task through its life on a show: assigned, given a deadline, offered, accepted and
 * handed in, with the failures that can come between. Most conflicts are made by meanwhile, which
 * changes a task through the API so that the open page holds an outdated revision; others come
 * from routed requests that are aborted, delayed or answered with an error. The tests then check
 * that the page reports the conflict, keeps the person's input and succeeds on a repeated attempt.
 * Rows are found by title through rowOf, so the checks follow a task when a new deadline moves it.
 */
import type { Page } from '@playwright/test';
import { press } from '../hands.ts';
import { expect, test } from '../town.ts';

const api = '/api/community';
const tab = '#/work/show/exit-sign/tasks';

/**
 * The title must match the link in full, so a longer title containing it is left out. Tasks of the
 * same title all match, which the duplicate test uses to count two rows.
 */
const rowOf = (page: Page, title: string) =>
  page.getByRole('row').filter({ has: page.getByRole('link', { name: title, exact: true }) });

/** Changes a task without this page knowing. */
const meanwhile = async (page: Page, id: string, change: object) => {
  // These requests share the cookies of the page's context, so they act as the member signed in
  // there. The token from the session goes back in the header of the post.
  const { csrf } = await (await page.request.get(`${api}/session`)).json();
  // The revision is read just before the change is sent, so this post counts as up to date while
  // the open page still holds the earlier number.
  const { revision } = await (await page.request.get(`${api}/workspace/tasks/${id}`)).json();
  const sent = { data: { ...change, revision }, headers: { 'X-CSRF-Token': csrf } };
  // A refused change stops the test here, instead of letting a later check fail for want of a
  // conflict.
  await expect(await page.request.post(`${api}/workspace/desk/task/${id}`, sent)).toBeOK();
};

test('a lead assigns a task, and a second one of the same title', async ({ page, town }) => {
  await town.enter(page, 'ines.k', tab);
  const opener = page.locator('[data-quick-assign]');
  const dialog = page.getByRole('dialog', { name: 'Assign task' });
  await opener.click();
  await press(dialog, 'Assign task');
  // The alert has one button for each missing field, and the array checks their number and order
  // as well as their words.
  await expect(dialog.getByRole('alert').getByRole('button')).toHaveText(['Task title', 'Assign to']);
  await dialog.getByLabel('Task title').fill('Confirm set times');
  // The page asks first, and this test does not confirm.
  await page.keyboard.press('Escape');
  const person = dialog.getByRole('combobox', { name: 'Assign to' });
  await press(dialog, 'Assign task');
  // The browser's own validation text is a property of the field and not part of the page's text,
  // so it is read from the element.
  await expect(person).toHaveJSProperty('validationMessage', 'Select a person from the results.');
  await person.fill('@kit');
  await person.press('Enter');
  await press(dialog, 'Assign task');
  await expect(dialog).toContainText('Assigned to @kit.a');
  await expect(dialog.getByRole('button', { name: 'Done' })).toBeFocused();
  await press(dialog, 'Done');
  await expect(rowOf(page, 'Confirm set times')).toHaveCount(1);
  // Closing the dialog has to give the focus back to the button that opened it.
  await expect(opener).toBeFocused();

  await opener.click();
  // The reopened dialog offers the person assigned last, so this second task needs a title alone.
  await expect(person).toHaveValue(/@kit\.a/);
  await dialog.getByLabel('Task title').fill('Confirm set times');
  await press(dialog, 'Assign task');
  // An equal title is held back until the box below is checked; after that, two rows carry it.
  await expect(dialog.getByRole('alert')).toContainText('A task with this title');
  await dialog.getByLabel('Create another task with this title').check();
  await press(dialog, 'Assign task');
  await press(dialog, 'Done');
  await expect(rowOf(page, 'Confirm set times')).toHaveCount(2);
});

test('an invite resumes its assignment; a lost answer makes no second task, and no wrong receipt', async ({
  page,
  town,
}) => {
  // The query takes the place of the opening click: the dialog is there on arrival, with the
  // invited member already chosen.
  await town.enter(page, 'ines.k', `${tab}?resume=task&inviteRole=flyer&inviteMember=person-bea-o`);
  const dialog = page.getByRole('dialog', { name: 'Assign task' });
  await expect(dialog.getByRole('combobox', { name: 'Assign to' })).toHaveValue(/@bea\.o/);
  await dialog.getByLabel('Task title').fill('Wristband art');
  await press(dialog, 'Assign task');
  // Unlike the plain assignment in the test before, this one is refused without a pay choice. Zero
  // is a valid amount, but it has to be entered.
  await expect(dialog.getByRole('alert')).toHaveText(
    'Choose flat or hourly pay and enter an amount. Enter 0 for unpaid.',
  );
  await dialog.getByLabel('Pay type').selectOption('flat');
  await dialog.getByLabel('Flat amount').fill('30');

  const sent: string[] = [];
  // Lets the server handle the request in full and then drops the answer, so the task may be
  // stored while the page sees a network failure. The id is noted after the server has answered,
  // so the length of the list counts finished attempts.
  await page.route('**/shows/exit-sign/tasks', async (route) => {
    await route.fetch();
    sent.push(route.request().postDataJSON().operationId);
    await route.abort();
  });
  // The second round repeats the same task unchanged. Waiting for Cancel makes sure the form has
  // finished with one failure before the next press.
  for (const tries of [1, 2]) {
    await press(dialog, 'Assign task');
    await expect.poll(() => sent.length).toBe(tries);
    await expect(dialog.getByRole('button', { name: 'Cancel' })).toBeEnabled();
  }
  await dialog.getByLabel('Task title').fill('Sticker art');
  await press(dialog, 'Assign task');
  // The first attempt may have been saved, so the person sees the newest tasks before anything else is sent.
  await expect(dialog.getByRole('alert')).toContainText('may have been saved');
  // The route is still active and would have noted a third request, so a length of two shows that
  // the changed title was held back.
  expect(sent).toHaveLength(2);
  // Two requests reached the server, yet one row exists. This count is the proof that the retry
  // made no duplicate; the ids themselves are not compared.
  await expect(rowOf(page, 'Wristband art')).toHaveCount(1);
  await expect(rowOf(page, 'Sticker art')).toHaveCount(0);
});

test('three deadlines are previewed and set; nothing is saved over a colleague’s change', async ({ page, town }) => {
  await town.enter(page, 'ines.k', tab);
  const titles = ['Collect the input lists', 'Read the hospitality riders', 'Settle who brings the backline'];
  for (const title of titles) await page.getByLabel(`Select ${title}`).check();
  await press(page, 'Review 3 selected');
  const dialog = page.getByRole('dialog', { name: 'Edit 3 assignments' });
  const deadline = dialog.getByLabel('Deadline', { exact: true });
  await dialog.getByLabel('Change').selectOption('Set deadline');
  await deadline.fill('2031-03-04');
  // When the date is changed while its preview is loading, that preview is not shown.
  await page.route('**/tasks/preview', (route) => deadline.fill('2031-03-05').then(() => route.continue()), {
    times: 1,
  });
  // The wait starts together with the press; started afterwards, it could miss a quick answer.
  await Promise.all([page.waitForResponse('**/tasks/preview'), press(dialog, 'Preview changes')]);
  await press(dialog, 'Preview changes');
  // Three patterns demand exactly three items. March 5 in each shows that the second preview is on
  // display and not the one for March 4.
  await expect(dialog.getByRole('listitem')).toHaveText([/→ Mar 5/, /→ Mar 5/, /→ Mar 5/]);

  // Clears one of the three deadlines behind the dialog, which makes its preview outdated.
  await meanwhile(page, 'exit-sign-riders', { operation: 'due', value: '' });
  await press(dialog, 'Apply changes');
  await expect(dialog.getByRole('alert')).toContainText('“Read the hospitality riders” changed since you opened it.');
  // None of the three may carry the new date: one outdated task holds back the other two as well.
  await expect(page.locator('time[datetime="2031-03-05"]')).toHaveCount(0);
  await press(dialog, 'Preview changes');
  // The fresh preview starts from the colleague's cleared deadline, so applying it now is a choice
  // made with that in view.
  await expect(dialog).toContainText('No date → Mar 5');
  await press(dialog, 'Apply changes');
  await expect(page.locator('#toast')).toHaveText('3 assignments updated.');
  await expect(page.locator('time[datetime="2031-03-05"]')).toHaveCount(3);

  const row = rowOf(page, 'Collect the input lists');
  await press(row, 'Change deadline for Collect the input lists');
  await row.getByLabel('Deadline', { exact: true }).fill('2031-04-01');
  // The same conflict for a single row: the editor holds April 1 while the stored deadline becomes
  // March 20.
  await meanwhile(page, 'exit-sign-inputs', { operation: 'due', value: '2031-03-20' });
  await press(row, 'Save');
  await expect(row.getByRole('alert')).toContainText('changed since you opened it.');
  await expect(row).toContainText('Mar 20, 2031');
  // The newer deadline has moved the row.
  await expect(row.getByLabel('Deadline', { exact: true })).toBeFocused();
  // A focused field can still lie outside the window, so the button beside it has to be in sight
  // after the move.
  await expect(row.getByRole('button', { name: 'Save' })).toBeInViewport();
  // The row has taken in the newer revision, so this second save passes and April 1 replaces March
  // 20.
  await press(row, 'Save');
  await expect(row.locator('time')).toHaveAttribute('datetime', '2031-04-01');

  await row.getByRole('link', { name: 'Details' }).click();
  await press(page, 'Edit owner, deadline or progress');
  await expect(page.getByRole('dialog')).toContainText('Collect the input lists');
  await page.keyboard.press('Escape');
  await page.getByLabel('Main flyer', { exact: true }).check();
  await press(page, 'Save prerequisites');
  await expect(page.getByRole('link', { name: 'Waiting for: Main flyer' })).toBeVisible();
});

test('a long list is selected by the batch; a saved view comes back from Today', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/work/show/rust-carnival/tasks');
  // A newer deadline moves the first row far down.
  const map = rowOf(page, 'Site map for the gate');
  await press(map, 'Change deadline for Site map for the gate');
  await map.getByLabel('Deadline', { exact: true }).fill('2031-04-01');
  await meanwhile(page, 'rust-carnival-map', { operation: 'due', value: '2031-03-20' });
  await press(map, 'Save');
  await expect(map.getByRole('alert')).toContainText('changed since you opened it.');
  await press(map, 'Save');
  // The editor closes on saving, so the focus has to go to the button that opened it, wherever the
  // row now stands.
  await expect(map.getByRole('button', { name: 'Change deadline for Site map for the gate' })).toBeFocused();

  await page.reload();
  await page.getByLabel('Select visible assignments').click();
  await expect(page.locator('#toast')).toHaveText('Selected the first 50 assignments.');
  await expect(page.locator('[data-desk-select]:checked')).toHaveCount(50);
  // Counting starts at zero, so this is the 51st box, one past the limit. It is clicked because
  // Playwright's check() fails when a box does not end up checked, and this one is to be refused.
  await page.locator('[data-desk-select]').nth(50).click();
  await expect(page.locator('#toast')).toHaveText('Select up to 50 assignments per batch.');

  await page.getByLabel('Find tasks').fill('bike corral');
  await expect(page.locator('[data-desk-count]')).toHaveText('7 assignments');
  await page.locator('summary', { hasText: 'Saved views' }).click();
  await page.getByLabel('Save current filters as').fill('Bikes');
  await press(page, 'Save view');
  const view = page.locator('[data-desk-views] li', { hasText: 'Bikes' });
  await press(view, 'Pin');
  // Waits until the pin is shown as set before leaving the page, so that Today is not opened too
  // early.
  await expect(view).toContainText('Unpin');
  await town.enter(page, 'ines.k', '#/work/today');
  const pinned = page.getByRole('listitem').filter({ has: page.locator('[data-desk-open-view]'), hasText: 'Bikes' });
  await pinned.locator('select').selectOption('rust-carnival');
  await press(pinned, 'Open');
  await expect(page.getByLabel('Find tasks')).toHaveValue('bike corral');
  // The same seven tasks as when the view was saved, so the search was applied and not just
  // written into its field.
  await expect(page.locator('tbody tr')).toHaveCount(7);
});

// Makes two tests from one body. The expected receipt is part of the title, which keeps the two
// names distinct.
for (const [withdrawn, receipt] of [
  [false, '2 accepted · 0 changed or unavailable · 0 pending.'],
  [true, '1 accepted · 1 changed or unavailable · 0 pending.'],
] as const)
  test(`offers are accepted together: ${receipt}`, async ({ page, town, browser }) => {
    await town.enter(page, 'bea.o', '#/assignments');
    await expect(page.locator('details[open] > summary', { hasText: 'Assignment offers · 2' })).toBeVisible();
    await page.getByLabel('Select all offers').check();
    if (withdrawn) {
      // The lead's page needs the base address because meanwhile asks for relative paths.
      const lead = await browser.newPage({ baseURL: town.url });
      await town.enter(lead, 'ines.k', tab);
      // Takes one task back while the member's page still offers two, so the joint acceptance
      // meets one changed offer.
      await meanwhile(lead, 'exit-sign-print-run', { operation: 'reassign', value: '' });
      await lead.close();
    } else {
      // The first attempt never reaches the server. The selection must outlast the failure, as the
      // next press accepts both offers without selecting them again.
      await page.route('**/tasks/accept', (route) => route.abort(), { times: 1 });
      await press(page, 'Accept 2 selected');
      await expect(page.locator('[data-desk-accept] [role=alert]')).toContainText(
        ' Retry the pending selection or refresh to review.',
      );
    }
    await press(page, 'Accept 2 selected');
    await expect(page.locator('#toast')).toHaveText(receipt);
    await expect(page.getByText('Assignment offers')).toHaveCount(0);
  });

test('several tasks are handed in at once, each with its own outcome', async ({ page, town }) => {
  await town.enter(page, 'kit.a', '#/work/assignments');
  const titles = ['Collect the input lists', 'Settle who brings the backline'];
  await page.getByLabel('Find tasks').fill('exit sign');
  for (const title of titles) await page.getByLabel(`Select ${title}`).check();
  await press(page, 'Submit 2 of 2 for review');
  const dialog = page.getByRole('dialog', { name: 'Submit work for review' });
  for (const title of titles) await dialog.getByLabel(title).fill('Done.');
  // Given out one per request: the first attempt at the backline task gets 429, the retry 409, and
  // any further one would get 500. The other task is not routed and goes through.
  const statuses = [429, 409];
  await page.route('**/exit-sign-backline/action', (route) =>
    route.fulfill({ status: statuses.shift() ?? 500, json: { error: 'Not now.' } }),
  );
  await press(dialog, 'Send 2 to review');
  // The 429 leaves its task pending, ready for a retry. The 409 that follows is final for the
  // batch, so the page points to that task and keeps its note open for editing.
  await expect(dialog).toContainText('1 submitted · 0 need individual review · 1 pending');
  await press(dialog, 'Retry pending tasks');
  await expect(dialog).toContainText('Not now. Review this task');
  await expect(dialog.getByLabel('Settle who brings the backline')).toBeEnabled();
  await press(dialog, 'Close');
  await expect(rowOf(page, 'Collect the input lists')).toContainText('Submitted for review');
});

test('with keys alone, what has the focus is in sight and nothing else is opened', async ({ page, town }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await town.enter(page, 'ines.k', '#/work');
  await page.getByText('Filter shows').press('Enter');
  await page.getByLabel('Find a show').press('Enter');

  await page.goto('/community/#/work/getting-started');
  await page.getByLabel('Done with Find your show').check();

  await page.goto(`/community/${tab}`);
  // press() puts the focus on the element and sends the key, so the whole path from selecting to
  // applying runs without a pointer.
  await page.getByLabel('Select Collect the input lists').press('Space');
  await page.getByRole('button', { name: 'Review 1 selected' }).press('Enter');
  await page.getByLabel('Deadline', { exact: true }).fill('2031-03-04');
  await page.getByRole('button', { name: 'Preview changes' }).press('Enter');
  await page.getByRole('button', { name: 'Apply changes' }).press('Enter');
  await expect(page.locator('#toast')).toHaveText('1 assignment updated.');
  const heading = page.getByRole('heading', { name: 'Show tasks' });
  // The button pressed last belonged to the batch editor, so the focus needs a new place: the
  // heading, wholly inside this narrow window.
  await expect(heading).toBeFocused();
  await expect(heading).toBeInViewport({ ratio: 1 });
});
