/*
 * Follows shows, assignments and artwork through the work pages, from a request to its approval,
 * often with two people acting on the same record. A test enters as one user, acts through the
 * shared helpers and waits for a toast, a message or a changed card before the next step.
 * Conflicts are staged in two ways: a colleague acts in a browser context of their own, or
 * changeShow writes straight to the API behind the open page. In both cases the page is left with
 * an outdated state, and the tests check that its unsaved text survives the refusal.
 */
import type { Page } from '@playwright/test';
import { follow, press, unfold } from '../hands.ts';
import { expect, test } from '../town.ts';

const toast = (page: Page) => page.locator('#toast');

/** A write by a colleague, with the newest revision of the production. */
const changeShow = async (page: Page, show: string, end: string, sent: object) => {
  // Requests made through the page share its cookies, so they run in the session of whoever is
  // signed in there. The open page itself learns nothing of the write.
  const read = async (path: string) => (await page.request.get(`/api/community${path}`)).json();
  const { csrf } = await read('/session');
  // The revision is read right before the write, so this PUT is accepted, while the open page goes
  // on holding the older one and meets the conflict.
  const { project } = await read(`/workspace/shows/${show}`);
  // An empty end addresses the show itself, and '/priority' only its priority. The fields in sent
  // are spread last and would override the revision if they contained one.
  await page.request.put(`/api/community/workspace/shows/${show}${end}`, {
    data: { revision: project.revision, ...sent },
    headers: { 'X-CSRF-Token': csrf },
  });
};

test('a promoter requests a show, and a second one of the same name', { tag: '@firefox' }, async ({ page, town }) => {
  // 86,400,000 milliseconds are one day, so this lies 200 days ahead. The first ten characters of
  // the ISO string are the date in UTC, as in 2030-05-17.
  const day = new Date(Date.now() + 200 * 86_400_000).toISOString().slice(0, 10);
  const request = async () => {
    // The Show Sheet may still be on the page, and also has a field "Show name".
    await expect(page.getByRole('button', { name: 'Create show draft' })).toBeVisible();
    await page.getByLabel('Show name').fill('Lint Social');
    await press(page, 'Create show draft');
  };
  const landsOnSheet = async () => {
    // The address ends in a suffix after the name, which lets two shows of the same name have
    // addresses of their own.
    await expect(page).toHaveURL(/#\/work\/show\/lint-social-\w+\/sheet$/);
    await expect(page.getByRole('button', { name: 'Save Show Sheet' })).toBeVisible();
  };
  await town.enter(page, 'rafa.d', `#/work/new-show/${day}`);
  await request();
  await landsOnSheet();

  await page.goto(`/community/#/work/new-show/${day}`);
  await request();
  await expect(page.locator('.work-error')).toContainText('A show with this name');
  const another = page.getByLabel('Create another show request');
  await another.check();
  // Changing even the case of one letter withdraws the offer to create another, because consent
  // given for one name must not carry over to the next.
  await page.getByLabel('Show name').fill('Lint social');
  await expect(another).toBeHidden();
  // Asks again without consent. This is refused like before, and the checkbox that comes back has
  // to be ticked anew.
  await request();
  await another.check();
  await press(page, 'Create show draft');
  await landsOnSheet();

  await town.enter(page, 'bea.o', '#/work/new-show');
  await expect(page.getByText('Show creation access required.')).toBeVisible();
});

test('a promoter asks for a date, and staff approve it on the board', async ({ page, browser, town }) => {
  const promoter = await (await browser.newContext()).newPage();
  const second = new Date(Date.now() + 200 * 86_400_000).toISOString().slice(0, 10);
  await town.enter(promoter, 'rafa.d', '#/production/feedback-picnic/proposal');
  await press(promoter, '+ Add a date');
  // The second date field exists only after a date was added. With it the request holds two
  // options, which is the count the board card shows.
  await promoter.getByLabel('Preferred show date').nth(1).fill(second);
  await press(promoter, 'Submit Phase 1 date request');
  await expect(toast(promoter)).toHaveText('Date request sent. You can finish Phase 1 while K.X reviews it.');

  await town.enter(page, 'ines.k', '#/work/board');
  await page.getByRole('heading', { name: 'Today' }).click();
  const card = page.locator('.work-focus-card', { hasText: 'Feedback Picnic · Date approval · 2 date options' });
  await card.locator('summary').click();
  await card.getByLabel('Show date').selectOption(second);
  // Moves the show to a newer revision while the card is open, so the first approval is refused.
  // The same press then succeeds, as the card has caught up by that time.
  await changeShow(page, 'feedback-picnic', '/priority', { priority: 'high' });
  await press(page, 'Approve date');
  await expect(card.getByRole('alert')).toContainText('This show changed since you opened it.');
  await press(page, 'Approve date');
  await expect(toast(page)).toHaveText('Saved.');
  await expect(card).toHaveCount(0);
  // The promoter's page was not reloaded. The assertion keeps looking until the approval arrives
  // there by itself.
  await expect(promoter.locator('[data-phase-date-request]')).toHaveText('Date request Approved');
  await promoter.context().close();
});

test('a proof is approved on the board, beside feedback that is still being written; a show is started', async ({
  page,
  town,
}) => {
  await town.enter(page, 'ines.k', '#/work/board');
  await page.getByRole('heading', { name: 'Today' }).click();
  const other = page.locator('.work-focus-card', { hasText: 'Site map for the gate' });
  await other.locator('summary').click();
  await press(page, 'Review submission here');
  // Left unsent on purpose of the check below: approving the other proof changes the board, and
  // this text has to outlast that.
  await other.getByLabel('Feedback').fill('Bigger arrows.');

  const proof = page.locator('.work-focus-card', { hasText: 'Handbill for the record shops' });
  await proof.locator('summary').click();
  await press(page, 'Review submission here');
  await expect(proof.getByRole('img', { name: 'handbill-v2.webp' })).toBeVisible();
  await proof.getByRole('button', { name: 'Approve' }).click();
  await expect(proof).toHaveCount(0);
  await expect(other.getByRole('textbox', { name: 'Feedback' })).toHaveValue('Bigger arrows.');
  await press(page, 'Send back');
  await expect(other).toHaveCount(0);

  await page.getByText('Sort & filter').click();
  await page.getByLabel('Search work').fill('handbill');
  await press(page, 'Board');
  // The search stays in force when the view changes to the board, and Back from the assignment
  // below must find it still applied.
  await expect(page.locator('[data-work-task-count]')).toHaveText('1 assignment');
  await page.getByRole('link', { name: 'Handbill for the record shops' }).click();
  await expect(page.getByText('Approved version is marked below.')).toBeVisible();
  await page.goBack();
  await expect(page.locator('[data-work-item]:visible')).toHaveCount(1);

  await page.getByText('All production pages + start a show').click();
  await page.getByText('Start a production page').click();
  // Read before the press, because the form is gone once the new production page opens.
  const show = await page.locator('[name="eventId"]').inputValue();
  await press(page, 'Start production page');
  await expect(page).toHaveURL(new RegExp(`#/production/${show}$`));
});

test('a declined task finds a new owner, and a linked run of show is saved with the next step', async ({
  page,
  town,
}) => {
  await town.enter(page, 'ines.k', '#/assignment/exit-sign-parking');
  await press(page, 'Choose an owner');
  await page.getByRole('combobox', { name: 'Assign to' }).fill('@ines');
  await page.getByRole('option', { name: /@ines\.k/ }).click();
  await page.getByLabel('Show tool').selectOption('Run of Show');
  await press(page, 'Save assignment');
  await expect(page.getByText('Assigned to Ines Kaplan')).toBeVisible();
  const activity = page.locator('[data-linked-tool] [name="activity"]').first();
  await activity.fill('Vans to the alley');
  // The run of show was edited but not saved by a button of its own. That the text is there after
  // the reload shows that accepting saved it as well.
  await press(page, 'Accept assignment');
  await expect(page.getByRole('button', { name: 'Start / resume work' })).toBeVisible();
  await page.reload();
  await expect(activity).toHaveValue('Vans to the alley');
});

test('a flyer goes from its offer to its approval', async ({ page, town }) => {
  const address = '#/assignment/exit-sign-story-art';
  await town.enter(page, 'bea.o', address);
  await press(page, 'Accept assignment');
  await expect(page.getByRole('heading', { name: 'Next step' })).toBeFocused();
  await press(page, 'Start / resume work');
  const image = page.getByLabel('Upload an image');
  // 4 × 1,024 × 1,024 is 4,194,304, so this file is one byte over the limit of 4 MB.
  await image.setInputFiles({ name: 'huge.png', mimeType: 'image/png', buffer: Buffer.alloc(4_194_305) });
  await press(page, 'Submit artwork for review');
  await expect(page.getByText('Choose a JPEG, PNG or WebP image up to 4 MB.')).toBeVisible();
  // A screenshot of the field serves as a real and small PNG, so no image file has to be kept
  // beside the test.
  await image.setInputFiles({ name: 'frames.png', mimeType: 'image/png', buffer: await image.screenshot() });
  await press(page, 'Submit artwork for review');
  await expect(page.getByText('Submitted for review. Keep an eye on Feedback')).toBeVisible();
  await expect(toast(page)).toHaveText('Saved.');

  await town.enter(page, 'ines.k', address);
  await page.getByText('Edit assignment / reassign').click();
  const brief = page.getByRole('textbox', { name: 'Brief' });
  // Not saved yet. Sending feedback updates the timeline on the same page and must leave this text
  // alone.
  await brief.fill('Four frames, not three.');
  await page.getByLabel('Add feedback').fill('The lamp is perfect.');
  await press(page, 'Send feedback');
  await expect(page.locator('.timeline')).toContainText('The lamp is perfect.');
  await expect(brief).toHaveValue('Four frames, not three.');
  await press(page, 'Save assignment');
  await expect(page.locator('.work-text').first()).toHaveText('Four frames, not three.');
  await press(page, 'View frames.png');
  await expect(page.getByRole('link', { name: 'Download image' })).toBeVisible();
  await press(page, 'Approve latest artwork');
  await expect(toast(page)).toHaveText('Artwork approved.');
});

test('a note on approving artwork is given back when a colleague decided first', async ({ page, town, browser }) => {
  const address = '#/assignment/rust-carnival-map';
  await town.enter(page, 'ines.k', address);
  // The note is written before the colleague decides. The approval below then comes too late, and
  // the dialog hands the text back instead of losing it.
  await page.getByLabel('Review note').first().fill('Lovely.');
  const colleague = await (await browser.newContext()).newPage();
  await town.enter(colleague, 'sol', address);
  await press(colleague, 'Approve latest artwork');
  await expect(toast(colleague)).toHaveText('Artwork approved.');
  await press(page, 'Approve latest artwork');
  await expect(page.getByRole('dialog', { name: 'What you wrote was not saved' })).toBeVisible();
});

test('production notes outlive other saves, and never undo a colleague’s', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/production/exit-sign');
  await unfold(page, 'Production tools, assignments + access');
  const tools = page.locator('details[data-work-access]');
  const notes = page.getByLabel('Private production notes');
  // Stays unsaved through the priority change and the checklist, each of which saves something
  // else on this page.
  await notes.fill('Spare bulb in the van.');
  await tools.getByLabel('Calendar priority').selectOption('low');
  await expect(toast(page)).toHaveText('Priority saved.');
  await page.getByText('Apply promotion checklist').click();
  await page.getByRole('combobox', { name: 'Assign checklist to' }).press('Enter');
  await press(page, 'Add checklist');
  await expect(toast(page)).toHaveText('5 promotion tasks added.');
  await expect(notes).toHaveValue('Spare bulb in the van.');

  // Blocks the tickets check behind the open page. The page's first save is therefore refused as a
  // whole, and the second must store the notes without writing the old tickets value back.
  await changeShow(page, 'exit-sign', '', { checks: { tickets: 'blocked' } });
  await press(page, 'Save production details');
  await expect(tools.getByText('Nothing was saved.')).toBeVisible();
  await press(page, 'Save production details');
  await expect(toast(page)).toHaveText('Saved.');
  await unfold(page, 'More for this show');
  await unfold(page, 'Files & settings');
  await follow(page, 'Show settings & access');
  // The settings link has to bring the reader to the notes themselves, not just to the page that
  // holds them.
  await expect(notes).toBeInViewport();
  await expect(notes).toHaveValue('Spare bulb in the van.');
  await expect(tools.locator('[name="tickets"]')).toHaveValue('blocked');

  await follow(page, 'Tasks');
  await press(page, 'Assign task');
  const dialog = page.getByRole('dialog', { name: 'Assign task' });
  await dialog.getByLabel('Task title').fill('Buy tape');
  await dialog.getByText('Add details').click();
  await dialog.getByLabel('Leave unassigned for now').check();
  await press(page, 'Save task');
  await press(page, 'Done');
  await expect(page.getByRole('link', { name: 'Buy tape' })).toBeVisible();
});

test('an administrator keeps the defaults of new shows', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/work/presets');
  const offset = page.locator('[name="normal-assets"]');
  await offset.fill('-40');
  await press(page, 'Save show presets');
  await expect(toast(page)).toHaveText('Saved.');
  await page.reload();
  await expect(offset).toHaveValue('-40');

  await page.locator('.work-nav').getByRole('link', { name: 'Promotion templates' }).click();
  const schedule = page.getByRole('textbox', { name: 'Standard schedule' });
  // The blank line is no mistake, but the last line has words where a day offset belongs, so
  // nothing is saved.
  await schedule.fill('-21|Announce\n\nThree days later | Thank everybody');
  await press(page, 'Save templates');
  await expect(page.getByText('Use day offset | task title on each line.')).toBeVisible();
  // An empty offset counts as the day of the show. After the save it reads '0 | Doors', the blank
  // line is gone and the bar has a space on either side.
  await schedule.fill('-21|Announce\n\n| Doors');
  await press(page, 'Save templates');
  await expect(toast(page)).toHaveText('Saved.');
  await page.reload();
  await expect(schedule).toHaveValue('-21 | Announce\n0 | Doors');
});
