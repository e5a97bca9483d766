/*
 * These journeys cover the record tools: comparing and merging venues, searching records and
 * duplicate shows, genre aliases, and the site form. The merge journey goes from choosing a pair
 * through a preview, a conflict and a second attempt to the undo, and each step relies on the
 * state that the one before it left. The others are short and mostly ask that a redraw or a late
 * answer neither loses nor mixes up what somebody typed or chose.
 */
import { expect, test } from '../town.ts';

test('two pages of one venue are merged with a chosen value, and the merge is undone', async ({ page, town }) => {
  // Names are matched exactly, so a button whose longer name only contains the word is not hit.
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await town.enter(page, 'sol', '#/records?kind=venue');
  await button('Compare').click();
  await expect(page.locator('[data-record-comparison]')).toBeFocused();
  const keep = page.getByRole('combobox', { name: 'Keep record' });
  // selectOption needs the whole label, so the full text of the option that mentions "north gate"
  // is read from the list first.
  await keep.selectOption({ label: (await keep.getByText('north gate').textContent()) ?? '' });
  const merged = page.getByRole('combobox', { name: 'Merge record' });
  // The option that is selected at this moment and those with "north gate" are skipped, so the
  // same record is not picked on both sides.
  await merged.selectOption({
    label:
      (await merged.locator('option:not(:checked)').filter({ hasNotText: 'north gate' }).last().textContent()) ?? '',
  });
  await button('Preview relationships and conflicts').click();

  const merge = page.locator('[data-record-form=merge]');
  await merge.getByLabel('Reason').fill('One greenhouse, two spellings.');
  await page.getByText('Choose field values').click();
  await page.getByRole('combobox', { name: 'address' }).selectOption('Use merging record');
  // Another field value makes the earlier preview out of date. Merging stays locked until the
  // impact is previewed again.
  await expect(button('Merge reviewed records')).toBeDisabled();
  await button('Update impact preview').click();
  await expect(button('Merge reviewed records')).toBeEnabled();
  await merge.getByRole('checkbox').check();

  await town.trouble('409', '/admin/records');
  await button('Merge reviewed records').click();
  // The first attempt ends in an alert and leaves the form filled in, so the same button can be
  // pressed again without typing anything twice.
  await expect(merge.getByRole('alert')).not.toBeEmpty();
  await expect(merge.getByLabel('Reason')).toHaveValue('One greenhouse, two spellings.');
  await button('Merge reviewed records').click();
  await expect(button('Keep these records separate')).toHaveCount(0);
  await page.getByRole('link', { name: 'Open kept record' }).click();
  // This address comes from the merged record, because "Use merging record" was chosen for that
  // field.
  await expect(page.getByText('2 Fern Walk, Botanic Garden').first()).toBeVisible();

  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Records merged' })).toBeVisible();
  // A new hash adds a history entry without loading the document again. The merged venue's old
  // address must lead to the kept one, so the-greenhouse-3 ends at greenhouse-3.
  await page.evaluate(() => location.assign('#/venue/the-greenhouse-3'));
  await expect(page).toHaveURL(/#\/venue\/greenhouse-3$/);
  await expect(page.getByText('2 Fern Walk, Botanic Garden').first()).toBeVisible();

  await page.goBack();
  await page.getByText('Merge history and recovery', { exact: true }).click();
  await page.locator('[data-record-form=undo]').getByLabel('Reason').fill('There are two after all.');
  await button('Undo if unchanged').click();
  await expect(page.getByText('Merge undone. Original records and relationships restored.')).toBeVisible();
  await expect(button('Compare')).toBeVisible();
});

test('of a chosen pair neither record is selected for somebody', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/records?kind=artist');
  await page.getByRole('button', { name: 'Compare', exact: true }).first().click();
  // Until the pair is drawn, the lists of all records are there, hidden behind their search fields.
  const keep = page.locator('select[name=keepId]:visible');
  // The empty value shows that no record is chosen in advance. Choosing the one to keep must not
  // fill in the other either.
  await expect(keep).toHaveValue('');
  await keep.selectOption({ index: 1 });
  await expect(page.getByRole('combobox', { name: 'Merge record' })).toHaveValue('');
});

test('a search is answered although the one before it still loads', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/records');
  const search = page.getByLabel('Search names, IDs or locations');
  // The request for "velvet" is held here until "marrow" is in the field and Enter has been
  // pressed again. Only then may it go on, so the second search surely starts while the first is
  // still loading.
  await page.route(/q=velvet/, async (route) => {
    await expect(search).toHaveValue('marrow');
    await search.press('Enter');
    await route.continue();
  });
  await search.fill('velvet');
  await search.press('Enter');
  await search.fill('marrow');
  // The list demands exactly these two options in this order, so results of the older search would
  // fail it.
  await expect(page.locator('[name=keepId] option')).toHaveText(['Choose a record', /^Marrow/]);
});

test('a search for duplicate shows stays in its field', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/admin/duplicate-shows');
  const search = page.getByLabel('Search shows');
  await search.fill('nothing like it');
  await search.press('Enter');
  await expect(page.getByText('No same-day matches found.')).toBeVisible();
  await expect(search).toBeFocused();
  // Drawing the results must neither take the focus from the field nor scroll the page.
  expect(await page.evaluate(() => scrollY)).toBe(0);
  // An empty search brings the matches back.
  await search.fill('');
  await search.press('Enter');
  await expect(page.getByRole('button', { name: 'Compare shows' }).first()).toBeVisible();
});

test('a genre that gets another alias keeps those that it has, and another genre does not get them', async ({
  page,
  town,
}) => {
  await town.enter(page, 'sol', '#/records');
  const fold = page.getByText('Genre aliases', { exact: true });
  await fold.click();
  const form = page.locator('[data-record-form=genres]');
  await form.getByLabel('Aliases').fill('Synth wave');
  await form.getByLabel('Reason').fill('Both are on one shelf.');
  await form.getByLabel('Canonical genre').fill('Synth pop');
  // Leaving the field makes the form take up the genre. The alias typed before must survive both
  // changes of genre.
  await form.getByLabel('Canonical genre').blur();
  await form.getByLabel('Canonical genre').fill('Post-punk');
  await form.getByLabel('Canonical genre').blur();
  await expect(form.getByLabel('Aliases')).toHaveValue('Synth wave');
  await form.getByLabel('Canonical genre').fill('Synth pop');
  // Enter in this field moves on to the aliases and does not save yet.
  await form.getByLabel('Canonical genre').press('Enter');
  await expect(form.getByLabel('Aliases')).toBeFocused();
  await form.getByRole('button', { name: 'Save genre aliases' }).click();
  await expect(page.getByText('Genre aliases saved.')).toBeVisible();
  // Only "Synth wave" was typed here, so the other two are aliases the genre already had. The
  // count of 1 shows that no second genre, such as Post-punk, got the same list.
  await expect(page.getByText('Synthpop, Electropop, Synth wave')).toHaveCount(1);
});

test('what was written about the site of one venue can be copied once another venue is opened', async ({
  page,
  town,
}) => {
  await town.enter(page, 'sol', '#/records?kind=venue');
  await page.getByText('Physical site & room / stage', { exact: true }).click();
  const open = async (venue: string) => {
    // With force the option is set even if the select itself is not visible.
    await page.locator('[data-record-form=site] [name=id]').selectOption(venue, { force: true });
    await page.getByRole('button', { name: 'Edit site & room' }).click();
  };
  await open('mill-office');
  await page.getByLabel('Room or stage').fill('Upstairs');
  await open('tram-shed-canteen');
  // "Upstairs" was written for the first venue and never saved. It is offered in a dialog, so it
  // is not lost when the form changes to the second venue.
  await expect(page.getByRole('dialog').getByLabel('Room or stage')).toHaveValue('Upstairs');
});
