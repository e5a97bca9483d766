/*
 * Drives the import of old show sheets through a real browser page, from choosing a JSON snapshot
 * to downloading an attachment. The first test carries one random file through a short pack, a
 * wrong pack and the right pack, so its steps build on each other and can't be reordered. The
 * second changes the stored shows between preview and apply, then holds a request open to leave
 * the import midway. The last reads an imported file from the show's own page.
 */
import { createHash, randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import type { Route } from '@playwright/test';
import { follow, inDays, press, unfold } from '../hands.ts';
import { expect, test } from '../town.ts';

const file = (name: string, buffer: Buffer) => ({ name, buffer, mimeType: 'application/octet-stream' });

test('fifty old sheets come in, and an attachment comes back only when it is the original', async ({ page, town }) => {
  // The size gives twelve parts of 262,144 bytes and a last one of 75,712, 3,221,440 bytes in all.
  // That is where the later 3.1 MB and the two posts of 12 and 1 parts come from.
  const poster = randomBytes(12 * 262_144 + 75_712);
  const sha256 = createHash('sha256').update(poster).digest('hex');
  // The first asset names no pack, so it stays unavailable. The second starts at byte 3, which is
  // why the chosen pack is built with three filler bytes in front of the poster.
  const assets = [
    { name: 'lost.png' },
    { name: 'poster.tif', pack: 'one.kxassets', offset: 3, bytes: poster.length, sha256 },
  ];
  // Months run from 01 to 05 and days from 10 to 28, so each date exists even in February. Entry
  // 49 becomes 2019-05-21 and is the one with assets; for the others the spread of false adds
  // nothing.
  const records = Array.from({ length: 50 }, (_, at) => ({
    id: `old-${at}`,
    title: `Old Night ${at}`,
    date: `2019-0${1 + (at % 5)}-${10 + (at % 19)}`,
    status: 'Done',
    ...(at === 49 && { assets }),
  }));
  const status = page.locator('[data-notion-import] [role=status]');
  const choose = async (pack: Buffer) => {
    await page
      .getByLabel('Show Calendar snapshot')
      .setInputFiles(file('calendar.json', Buffer.from(JSON.stringify({ records }))));
    await page
      .getByLabel('Original attachment packs')
      .setInputFiles(file('one.kxassets', Buffer.concat([Buffer.alloc(3), pack])));
  };
  // Collects how many parts each upload request carries. It has to listen before the first upload,
  // and it is compared before the second upload adds more.
  const posts: number[] = [];
  page.on('request', (sent) => {
    if (sent.method() === 'POST' && sent.url().endsWith('/parts')) posts.push(sent.postDataJSON().parts.length);
  });

  await town.enter(page, 'sol', '#/work/staff/notion-sheets');
  // Dropping the first byte leaves the pack one byte too short, so the sheets are saved but the
  // attachment is refused.
  await choose(poster.subarray(1));
  await press(page, 'Preview import');
  await expect(page.getByText('50 calendar entries · 50 archive')).toBeVisible();
  await press(page, 'Apply show sheets');
  await expect(status).toHaveText('50 show sheets saved. The attachment pack is incomplete. Choose the original file.');
  await expect(page.getByText('79 shown in this view · 79 imported')).toBeVisible();
  // Zeros of the right length pass the size check and are uploaded. The wrong content comes to
  // light only at download, when the hash does not match.
  await choose(Buffer.alloc(poster.length));
  await press(page, 'Upload or resume attachments');
  await expect(status).toHaveText('Attachment packs complete · 1 original files · 3.1 MB transferred.');
  expect(posts).toEqual([12, 1]);

  await page.getByLabel('Search', { exact: true }).fill('night 49');
  await press(page, 'Find shows');
  await follow(page, 'Old Night 49');
  await expect(page.getByText('Source file unavailable')).toBeVisible();
  await press(page, 'Download');
  await expect(
    page.getByText('The attachment did not pass its integrity check. Upload its original pack again.'),
  ).toBeVisible();

  await page.goBack();
  await choose(poster);
  // The first round sends the true bytes over the wrong ones; the second finds them already there
  // and sends nothing.
  for (const moved of ['3.1 MB', '0 KB']) {
    await press(page, 'Upload or resume attachments');
    await expect(status).toContainText(`${moved} transferred.`);
  }
  await follow(page, 'Old Night 49');
  // The wait for the download starts together with the press, so a quick download can't slip past
  // before anyone listens.
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, 'Download')]);
  await expect(page.getByText('Original file verified and downloaded.')).toBeVisible();
  expect(readFileSync(await download.path()).equals(poster)).toBe(true);
});

test('an import stops at a match that changed, keeps the chosen matches, and says when it was left', async ({
  page,
  town,
}) => {
  const records = Array.from({ length: 60 }, (_, at) => ({
    id: `n${at}`,
    title: `Night ${at}`,
    date: inDays(400 + at),
  }));
  const status = page.locator('[data-notion-import] [role=status]');
  const applied = '**/notion-sheets/apply';
  await town.enter(page, 'sol', '#/work/staff/notion-sheets');
  // The token belongs to the signed-in session, and page.request shares the page's cookies, so
  // this has to follow the sign-in.
  const { csrf } = await (await page.request.get(`${town.url}/api/community/session`)).json();
  const startShow = (days: number) =>
    page.request.post(`${town.url}/api/community/workspace/drafts`, {
      data: { title: `In ${days} days`, preferredDates: [inDays(days)] },
      headers: { 'X-CSRF-Token': csrf },
    });
  // Day 459 is the date of record n59 (400 + 59), which gives the preview its first match.
  await startShow(459);
  await page
    .getByLabel('Show Calendar snapshot')
    .setInputFiles(file('calendar.json', Buffer.from(JSON.stringify({ records }))));
  await press(page, 'Preview import');
  const match = page.getByLabel('Same-date match').last();
  const [picked = ''] = await match.selectOption('In 459 days · private draft');
  // This show lands on record n30 (400 + 30) after the preview was made. The first 24 records, n0
  // to n23, are saved, and the import stops at the group that holds n30.
  await startShow(430);
  await press(page, 'Apply show sheets');
  await expect(status).toHaveText('A show match changed after 24 records. Preview again to continue safely.');
  await expect(status).toBeInViewport();
  await press(page, 'Preview import');
  await expect(page.getByLabel('Same-date match')).toHaveCount(2);
  // The locator is looked up afresh, so with two matches on the page the last is still n59, and it
  // must hold the value picked before the stop.
  await expect(match).toHaveValue(picked);

  // Catches the apply request and keeps it waiting, so that the search can be pressed while the
  // import is still under way. The route must be in place before the press.
  const held = new Promise<Route>((resolve) => page.route(applied, resolve));
  await press(page, 'Apply show sheets');
  const chunk = await held;
  await press(page, 'Find shows');
  await expect(status).toBeEmpty();
  await chunk.continue();
  await expect(page.getByText('Import paused. You can resume from this page.')).toBeVisible();
});

test('a show’s lead finds the files of its old sheet on its overview', async ({ page, town }) => {
  await town.enter(page, 'rafa.d', '#/work/show/untitled-spring-thing');
  await unfold(page, 'Notion source sheet');
  await press(page, 'View imported files');
  // One file still waits for its upload, yet the download on the same page has to work.
  await expect(page.getByText('Awaiting upload')).toBeVisible();
  await press(page, 'Download');
  await expect(page.getByText('Original file verified and downloaded.')).toBeVisible();
});
