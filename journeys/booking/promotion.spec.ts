/*
 * Follows promotion work from a draft to what others may see, copy or download. The first test
 * writes an item, approves it, changes the show underneath it and prepares corrections. The others
 * publish an editorial, withdraw a kit while its artist has it open, and copy a finished package.
 * Decisions go through a preview and a ticked confirmation, which the confirm helper carries out,
 * and the flash line reports the result.
 */
import type { Page } from '@playwright/test';
import { dayInZone, sceneZone } from '../../site/kit/time/scene-clock.ts';
import { press } from '../hands.ts';
import { expect, test } from '../town.ts';

const flash = (page: Page) => page.locator('[data-marketing-flash]');

const backToShow = (page: Page) =>
  page.getByRole('navigation', { name: 'Related destinations' }).getByRole('link', { name: 'Show promotion' }).click();

/**
 * The button is named after the intent, so 'approve' presses 'Confirm approve'. The preview must
 * already be open, and the message makes clear that the step is recorded and nothing is posted.
 */
const confirm = async (page: Page, intent: string) => {
  await page.getByLabel('I reviewed this exact action').check();
  await press(page, `Confirm ${intent}`);
  await expect(flash(page)).toHaveText('Recorded. No external post or message was sent.');
};

test('a promo item is written and approved, and is not copied once the show has changed', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/work/marketing/show/exit-sign');
  await page.getByRole('link', { name: 'Prepare a promo item' }).click();
  const caption = page.getByLabel('Working caption');
  // Three brackets are typed but only two count as open: the first two ask for something to be
  // done, while [confirmed] does not.
  await caption.fill('Doors [Confirm door time], [add ticket link], [confirmed]');
  await expect(page.getByText('Resolve 2 bracketed item(s) before approval.')).toBeVisible();
  await page.getByLabel('Due date').fill('2031-03-04');
  await page.getByLabel('Due time').fill('7:30');
  // Leaving without saving and coming back must keep the typed time. Only the save below turns
  // 7:30 into 7:30 PM, which is why the check before it looks at the beginning alone.
  await backToShow(page);
  await page.getByRole('link', { name: 'Prepare a promo item' }).click();
  await expect(page.getByLabel('Due time')).toHaveValue(/^7:30/);
  // Generating copy would replace the typed caption, so the page asks first, and the answer has to
  // be ready before the press.
  page.once('dialog', (dialog) => dialog.accept());
  await press(page, 'Generate copy from current facts');
  await expect(caption).toHaveValue(/^Just announced: /);
  await press(page, 'Save working draft');
  await expect(flash(page)).toHaveText('Saved. External publication remains a separate manual step.');
  await expect(page.getByLabel('Due time')).toHaveValue('7:30 PM');

  await caption.fill('The lamp stays on.');
  await page.getByRole('combobox', { name: 'Action' }).selectOption('Approve exact copy & asset');
  await page.getByLabel('What u checked').fill('Date and room.');
  await page.getByText('External handoff details').click();
  await page.getByLabel('Actual publication evidence').fill('It is out.');
  // The approval covers an exact caption, so it cannot be previewed while the text on screen
  // differs from the saved one. The next save is the second, hence the 2 in the history.
  await press(page, 'Preview exact action');
  await expect(page.getByText('Save your caption changes before reviewing or recording a handoff.')).toBeVisible();
  await press(page, 'Save working draft');
  await expect(page.getByText('Retained workflow & caption history / 2')).toBeVisible();
  await press(page, 'Preview exact action');
  await expect(page.getByText(/^Some of the handoff details u typed/)).toBeVisible();
  // Pressed on purpose without ticking the box, to show that the preview alone is not enough.
  await press(page, 'Confirm approve');
  await expect(page.getByText('Confirm the exact reviewed action.')).toBeVisible();
  await confirm(page, 'approve');

  // The address is kept because the show is renamed on another page before the item is opened
  // again.
  const item = page.url();
  await page.goto('/community/#/work/show/exit-sign/sheet');
  await page.getByLabel('Show name').fill('Exit Sign, Relit');
  await press(page, 'Save Show Sheet');
  await expect(page.locator('#toast')).toHaveText('Show Sheet saved.');
  await page.goto(item);
  // The approved caption was recorded with the old show name, so copying is refused from here on,
  // although the caption itself was not touched.
  await press(page, 'Copy recorded caption');
  await expect(flash(page)).toHaveText('Show facts changed. Review a corrected caption before sharing it.');

  await backToShow(page);
  await page.getByLabel('Correction due date').fill('2031-03-04');
  await page.getByRole('checkbox', { name: 'Discord' }).check();
  await page.getByLabel('Instructions for the correction').fill('Use the new name.');
  await press(page, 'Preview correction drafts');
  await confirm(page, 'changes');
  await expect(page.getByRole('link', { name: 'Correction / Discord' })).toBeVisible();
});

test('a new scene pack is published, and visitors can open it', async ({ page, town }) => {
  await town.enter(page, 'ida.g', '#/work/marketing/editorial');
  await page.getByRole('link', { name: 'New editorial draft' }).click();
  await page.getByLabel('Editorial title').fill('Slow Winter');
  for (const label of ['Public curator credit', 'Why this was selected', 'Editorial text', 'Change reason'])
    await page.getByLabel(label).fill('Long songs only.');
  await page.getByText('Scene pack bands, venues and promoters').click();
  // Capitals must not matter. Owl Tax disappears from the choices and Marrow stays.
  await page.getByLabel('Find a related show').fill('MARROW');
  await expect(page.getByLabel('Owl Tax · artist')).toBeHidden();
  await page.getByLabel('Marrow · artist').check();
  // Nobody has set the type by hand, so it must already be scene_pack by the time a band is
  // ticked.
  await expect(page.getByRole('combobox', { name: 'Type' })).toHaveValue('scene_pack');
  await page.getByLabel('Save or publish').selectOption('Publish exact editorial');
  await page.getByLabel('I checked that these public').check();
  await press(page, 'Review action');
  await confirm(page, 'publish');
  await expect(page).toHaveURL(/editorial\/slow-winter$/);
  // The address comes from the title, with Slow Winter becoming slow-winter. One entry is expected
  // because one band was ticked.
  expect((await (await page.request.get('/api/community/entry/scene-packs/slow-winter')).json()).entries).toHaveLength(
    1,
  );
});

test('a band downloads from its kit, which closes under its eyes when it is withdrawn', async ({
  page,
  town,
  browser,
}) => {
  await town.enter(page, 'marisol', '#/work/marketing/artist/velvet-hinge');
  await page.getByRole('link', { name: 'Open approved kit' }).click();
  const download = page.waitForEvent('download');
  await press(page, 'Download current export');
  expect((await download).suggestedFilename()).toBe('same-amp-new-year.webp');
  await expect(page.getByText('Downloaded current approved export. Credit: Bea Ortiz.')).toBeVisible();

  // A separate context gives the lead a session of her own while the artist's page stays open in
  // the first one.
  const lead = await (await browser.newContext()).newPage();
  await town.enter(lead, 'ines.k', '#/work/marketing/show/same-amp-new-year');
  await lead.getByLabel('Withdraw pack v1 from collaborators').fill('The photo is not cleared.');
  await lead.getByLabel('Disable this in-app kit').check();
  await press(lead, 'Withdraw kit');
  await expect(flash(lead)).toHaveText('Saved. External publication remains a separate manual step.');
  // Nothing is clicked or reloaded on the artist's page, so it has to notice the withdrawal by
  // itself, and it gets up to 15 seconds for that.
  await expect(page.getByText('This promotion access is no longer available.')).toBeVisible({ timeout: 15_000 });
  await page.getByRole('link', { name: 'Promo kits' }).click();
  await expect(page.getByText('No current kits have been explicitly shared with this artist.')).toBeVisible();
});

test('a promoter sees when something goes out, and copies a package that names its creator once', async ({
  page,
  town,
}) => {
  // Without this grant the browser may refuse the page access to the clipboard, both when it
  // copies and when the test reads the result back.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  // The calendar opens with the current month, and the post goes out tomorrow.
  const month = dayInZone(Date.now() + 86_400_000, sceneZone).slice(0, 7);
  // The first seven characters of the day are its year and month. On the last day of January,
  // tomorrow's 2031-02-01 gives 2031-02, and the calendar opens on the month that holds the post.
  await town.enter(page, 'ines.k', `#/work/marketing?month=${month}`);
  await expect(page.locator('.day-item', { hasText: 'Last week of presale' })).toContainText('10:00 AM');

  await page.goto('/community/#/work/marketing/show/rust-carnival');
  await press(page, 'Copy approved caption and link');
  await expect(page.getByText('Approved promo package copied.')).toBeVisible();
  const copied = await page.evaluate(() => navigator.clipboard.readText());
  // With the g flag, match returns all the hits, so a credit written both in the caption and again
  // by the package would give 2 and fail.
  expect(copied.match(/Flyer: Bea Ortiz/g)).toHaveLength(1);
});
