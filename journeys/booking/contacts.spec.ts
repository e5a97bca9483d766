/*
 * Checks the booking roster with its private contacts, and the staff reference with its imported
 * venue material. The first test keeps several unsaved edits open on one page while other parts of
 * it are saved, searched or fail to load, and checks that typed text survives. The second imports
 * a snapshot and an image together, where each refused attempt must leave the form usable for the
 * next, and ends by opening the imported diagram.
 */
import type { Page } from '@playwright/test';
import sharp from 'sharp';
import { expect, test } from '../town.ts';

/**
 * The same label can occur more than once on these pages, so the first exact match is pressed.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click();

test('a booker finds a band, overrides its entry and keeps a contact', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/work/staff/reference-band/low-tide-signal');
  const search = page.getByLabel('Search name, genre or hometown');
  // Bands that do not match the search may stay in the document, so only visible rows count. After
  // the search for marrow this one locator means that band's row.
  const rows = page.locator('.booking-roster-band:visible');
  await expect(search).toHaveValue('Low Tide Signal');
  await rows.getByRole('group', { name: /^Growth timeline/ }).press('End');
  await expect(rows.locator('[data-growth-announcement]')).toContainText('Spotify listeners:');

  await search.fill('no such band');
  await expect(page.getByText('No matching bands.')).toBeVisible();
  await search.fill('marrow');
  await press(page, 'Search');
  await expect(page).toHaveURL(/directory$/);
  await expect(page.getByText('No private contacts match.')).toBeVisible();

  const summary = rows.locator('> summary');
  await page.route(
    '**/directory/band/marrow?*',
    (route) => route.fulfill({ status: 403, json: { error: 'Not now.' } }),
    { times: 1 },
  );
  await summary.click();
  await expect(rows.getByRole('alert')).toHaveText('Not now.');
  // The failed request left the row open, so this click closes it and the next one opens it and
  // loads the band again.
  await summary.click();
  await summary.click();
  await rows.getByText('Edit roster entry').click();
  await rows.getByLabel('Estimated pull').fill('85');
  await rows.getByLabel('Inactive in booking roster').check();
  await rows.getByLabel('Reason for change').fill('On hiatus');

  // Saving a contact draws the page again, but the typing for the band stays.
  await page.getByText('Add a contact').click();
  await page.locator('[data-agency-form="/directory"]').getByLabel('Name').fill('Marrow');
  await press(page, 'Add contact');
  await expect(page.getByText('No private contacts match.')).toBeHidden();
  await expect(page.locator('[data-agency-form="/directory"]').getByLabel('Name')).toHaveValue('');
  await expect(rows.getByLabel('Reason for change')).toHaveValue('On hiatus');

  await press(page, 'Save overrides');
  await expect(page.getByText('Roster entry saved.')).toBeVisible();
  await expect(summary).toContainText('Inactive');
  await expect(rows.getByText('85 manual')).toBeVisible();
  await expect(rows.getByRole('button', { name: 'Save overrides' })).toBeFocused();

  await rows.getByLabel('Reason for change').fill('Too hopeful');
  await press(page, 'Clear overrides');
  await expect(rows.getByLabel('Estimated pull')).toHaveValue('');
  // Clearing removes the manual pull of 85, but the band stays inactive. The two were saved
  // together and yet are not undone together.
  await expect(summary).toContainText('Inactive');

  // The slash at the end of the prefix tells a saved contact's form from the one for adding a
  // contact, whose value is exactly /directory.
  const contact = page.locator('details', { has: page.locator('[data-agency-form^="/directory/"]') });
  await contact.locator('> summary').click();
  await contact.getByLabel('Private notes').fill('They rent a van.');
  await search.fill('no such band');
  await press(page, 'Search');
  // This search would take the contact out of the list while its notes are unsaved, so the typed
  // text must turn up in a dialog.
  await expect(page.getByRole('dialog').getByLabel('Private notes')).toHaveValue('They rent a van.');
});

test('staff look a term up, edit the structure, import a pack and open its diagram', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/work/staff/reference');
  // The leading space and the capitals must make no difference to the search.
  await page.getByLabel('Find a term').fill(' SETTLEMENT');
  await expect(page.locator('[data-lingo-card]:visible h3')).toHaveText(['Money']);

  await page.getByRole('link', { name: 'Organization', exact: true }).click();
  await page.getByLabel('Roles and reporting lines').fill('Everybody carries amps.');
  await press(page, 'Save structure');
  await expect(page.getByText('Saved.', { exact: true })).toBeVisible();
  await page.goBack();

  const snapshot = {
    captured: '2026-01-05',
    links: [{ name: 'Map', url: 'https://maps.example/' }],
    venues: [{ name: 'Ashen Crow', resource: { diagrams: ['Roof'] } }],
  };
  // The unusual width of 33 serves as a mark: the last check reads it back from the opened
  // diagram, proving that these very bytes were stored and served.
  const buffer = await sharp({ create: { width: 33, height: 20, channels: 3, background: 'red' } })
    .png()
    .toBuffer();
  const choose = (name: string) =>
    page.getByLabel(/^Ashen Crow diagrams/).setInputFiles({ name, mimeType: 'image/png', buffer });
  const pack = (text: string) =>
    page
      .getByLabel('Private reference snapshot')
      .setInputFiles({ name: 'pack.json', mimeType: 'application/json', buffer: Buffer.from(text) });
  await pack('hello');
  await press(page, 'Import reference');
  await expect(page.getByText('Choose the Crew HQ reference JSON file (under 950 KB).')).toBeVisible();
  await pack(JSON.stringify(snapshot));
  await choose('roof.png');
  await press(page, 'Import reference');
  await expect(
    page.getByText('Use the numbered Ashen-Crow diagram images from the private reference pack.'),
  ).toBeVisible();
  // The name is the venue in lower case with hyphens, then the number of its diagram, so the first
  // one of Ashen Crow is ashen-crow-1. An extension in capitals is accepted. The snapshot is not
  // chosen again, so the refusal must have kept it.
  await choose('ashen-crow-1.PNG');
  await press(page, 'Import reference');
  await expect(page.getByText('0 roster entries, 1 venue briefs and 0 audits imported.')).toBeVisible();

  await page.getByRole('link', { name: 'Crew HQ venue advances' }).click();
  await page.getByRole('link', { name: 'Ashen Crow' }).click();
  await page.getByText('Ashen Crow production resources').click();
  await press(page, 'Open Roof');
  await expect(page.getByRole('img', { name: 'Roof' })).toHaveJSProperty('naturalWidth', 33);
});
