/*
 * Carries one video from the offers for filming and editing to its publication. One page offers,
 * reviews, clears and publishes, while the other accepts both jobs and hands in the source and the
 * cut. Nearly all saving goes through send, which ends once the page has settled, so the next
 * field is not filled in a form about to be replaced.
 */
import type { Page } from '@playwright/test';
import { choose } from '../hands.ts';
import { expect, test } from '../town.ts';

/**
 * Listens for the POST before clicking, so that a quick answer is not missed, then requires status
 * 200, with the label naming the step if it fails. Many steps end with the same toast, so an old
 * one could satisfy the last check; the awaited answer is what ties the result to this click.
 */
const send = async (page: Page, label: string, said = 'Video work saved.') => {
  const answered = page.waitForResponse(
    (answer) => answer.request().method() === 'POST' && answer.url().includes('/workspace/video'),
  );
  await page.getByRole('button', { name: label }).first().click();
  expect((await answered).status(), label).toBe(200);
  await expect(page.locator('[aria-busy=true]')).toHaveCount(0);
  await expect(page.locator('#toast')).toHaveText(said);
};

test('one member films, cuts and has a video reviewed, cleared and published', async ({ page, browser, town }) => {
  page.on('dialog', (dialog) => dialog.accept());
  await town.enter(page, 'sol', '#/work/video/new?eventId=exit-sign');
  for (const name of ['captureId', 'editId']) await choose(page, name, '@dev.p');
  for (const name of ['reviewerId', 'contactId']) await choose(page, name, '@sol');
  await choose(page, 'publishId', 'Sol');
  const typed = {
    'Project title': 'Soundcheck',
    'Capture date': '2099-01-01',
    'Capture starts': '6',
    'Capture ends': '10',
    'Edit deadline': '2099-01-08',
    Formats: '16:9',
    'Target duration': '2 min',
    'Capture compensation': '$50',
    'Editing compensation': '$60',
  };
  // The keys are label texts, and getByLabel accepts part of a label in any case, so each has to
  // be distinct enough to match one field.
  for (const [label, words] of Object.entries(typed)) await page.getByLabel(label).fill(words);
  await send(page, 'Send capture / edit offers');
  await expect(page.getByText('Jan 1, 2099 · 6:00 PM → 10:00 PM')).toBeVisible();

  const crew = await (await browser.newContext()).newPage();
  await town.enter(crew, 'dev.p', '#/work/video?show=exit-sign');
  await crew.getByRole('link', { name: 'Soundcheck' }).click();
  // Filming and editing are two offers to the same person. Once the first is answered, first()
  // lands on the other; the loop's values just count the rounds.
  for (const _ of ['capture', 'edit']) {
    await crew.getByLabel('Response').first().selectOption('accept');
    await send(crew, 'Send response');
  }
  await crew.getByRole('link', { name: 'Source files' }).click();
  await crew.getByLabel('Source label').fill('Wide shot');
  await crew.getByLabel('Private source link').fill('https://www.dropbox.com/s/wide');
  await crew.getByLabel('Contributor credit').fill('Dev');
  for (const label of ['Editing this source', 'Public video release', 'I created this source'])
    await crew.getByLabel(label).check();
  await send(crew, 'Submit private source');
  await crew.getByRole('link', { name: 'Review versions' }).click();
  await crew.getByLabel('Private review link').fill('https://www.dropbox.com/s/cut');
  await crew.getByLabel('Editing / contributor credit').fill('Dev');
  await crew.locator('summary', { hasText: 'Choose the sources used in this cut' }).click();
  for (const label of ['Wide shot', 'I authorize review', 'My editing contribution may'])
    await crew.getByRole('checkbox', { name: label }).check();
  await send(crew, 'Submit a new review version');

  await page.getByRole('link', { name: 'Review versions' }).click();
  // This note is left unsent while the feedback below is saved from the same page, and it must
  // still be there afterwards.
  await page.getByLabel('Review note').fill('Good to go.');
  await page.getByLabel('Feedback for this exact version').fill('Hold this.');
  // Hours are folded into minutes: 1:02:05 is 1 × 60 + 2 = 62 minutes and 5 seconds, shown as
  // 62:05.
  await page.getByLabel('Timecode').fill('1:02:05');
  await send(page, 'Add timecoded feedback');
  await expect(page.getByText('v1 · 62:05 — Hold this.')).toBeVisible();
  await expect(page.getByLabel('Review note')).toHaveValue('Good to go.');
  await page.getByLabel('Decision').selectOption('approve');
  await send(page, 'Save version review');
  await page.getByRole('link', { name: 'Release', exact: true }).click();
  await page.getByLabel('Usage decision').selectOption('cleared');
  await page.getByLabel('Participant / release clearance').fill('All signed.');
  await page.getByLabel('Evidence').fill('In the folder.');
  await send(page, 'Save release clearance');
  await page.getByLabel('Public YouTube video').fill('https://youtu.be/abcdefghijk');
  await expect(page.getByLabel('Team-authorized thumbnail')).toHaveValue('');
  // Nothing is preselected, so a thumbnail has to be picked; index 1 is the second entry of the
  // list.
  await page.getByLabel('Team-authorized thumbnail').selectOption({ index: 1 });
  await page.getByLabel('Public capture').fill('Dev');
  await page.getByLabel('Public artist').fill('Velvet Hinge');
  await page.getByLabel('Approved release time').fill('2020-05-01T20:30');
  await send(page, 'Save approved release details');
  // The same reading must come back after saving, with no shift between time zones.
  await expect(page.getByLabel('Approved release time')).toHaveValue('2020-05-01T20:30');
  // The check runs twice and must first publish nothing, then publish. Each round posts to the
  // preview server beforehand and ticks the box again. maxRedirects: 0 stops the request at the
  // first answer, as just the effect of the post is wanted.
  for (const said of [
    'YouTube availability could not be confirmed. No new release published.',
    'Video published after availability check.',
  ]) {
    await page.request.post(`${town.url}/preview/video-check`, { maxRedirects: 0 });
    await page.getByLabel('I checked that the released video').check();
    await send(page, 'Check YouTube & mark published', said);
  }
  // Without a listener, Playwright goes back to dismissing dialogs. The question about
  // unpublishing is thereby declined, and the video must still be public below.
  page.removeAllListeners('dialog');
  await page.getByRole('button', { name: 'Unpublish from K.X' }).click();
  // Turns the address of the project into that of its public page by keeping the part up to the
  // next slash: #/work/video/x7/release becomes #/video/x7.
  await page.goto(page.url().replace(/#\/work\/video\/([^/]+).*/, '#/video/$1'));
  await expect(page.getByRole('heading', { name: 'Soundcheck' }).first()).toBeVisible();
});
