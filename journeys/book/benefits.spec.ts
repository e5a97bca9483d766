/** Reserving a benefit, and handing it over. */

import { mkdir, writeFile } from 'node:fs/promises';
import type { Locator, Page } from '@playwright/test';
import { chromium } from '../../tools/browsers.mjs';
import { press } from '../hands.ts';
import { expect, type Town, test } from '../town.ts';

/** Juno reserves and confirms a patch, and shows its QR. */
const showPatch = async (page: Page, town: Town) => {
  await town.enter(page, 'juno.park', '#/benefit/offer/patch');
  // Pressed once before the terms are accepted, to see that no hold is made. The second press,
  // after the tick, goes through.
  await press(page, 'Reserve temporary hold');
  await expect(page.getByText('Review and accept the exact terms first.')).toBeVisible();
  await page.getByLabel('I reviewed the exact show').check();
  await press(page, 'Reserve temporary hold');
  await page.getByLabel('Confirm this exact holder').check();
  await press(page, 'Confirm reservation');
  await expect(page.getByText('Benefit confirmed.')).toBeVisible();
  await press(page, 'Show QR for staff');
  const qr = page.getByAltText('Benefit reservation QR for authorized staff lookup');
  await expect(qr).toBeVisible();
  // This is a locator, not a fixed element. Each later check looks the picture up again, which
  // lets the tests see it disappear and come back.
  return qr;
};

/** One frame of a film for Chromium's fake camera: the picture on grey, slightly turned. */
const filmOf = async (picture: Locator): Promise<Buffer> => {
  const light = await picture.evaluate(async (image: HTMLImageElement) => {
    await image.decode();
    const surface = new OffscreenCanvas(640, 480).getContext('2d') as OffscreenCanvasRenderingContext2D;
    // The turn of 0.1 radians, nearly 6 degrees, goes around the upper left corner of the canvas
    // and so moves the picture as well. Its corners land between about 152 and 513 across and 59
    // and 420 down, inside the 640 by 480 frame.
    surface.rotate(0.1);
    surface.drawImage(image, 190, 40, 330, 330);
    // The canvas gives four bytes for each pixel, red first. For a black and white code one of
    // them is enough as brightness, and keeping every fourth leaves 640 × 480 = 307,200 values.
    const reds = surface.getImageData(0, 0, 640, 480).data.filter((_, at) => at % 4 === 0);
    // Black becomes 30 and white 30 + 255 / 3 = 115. Everything stays below 128, so each value is
    // one ASCII character and becomes one byte again when the string is put into a buffer. A
    // brighter picture would break the length of the frame.
    return new TextDecoder().decode(reds.map((red) => 30 + red / 3));
  });
  // The header gives the same size as the canvas. After the brightness come two color planes of a
  // quarter of the size each, 153,600 bytes together, and 128 in them means no color.
  return Buffer.concat([
    Buffer.from(`YUV4MPEG2 W640 H480 F10:1 Ip A1:1 C420jpeg\nFRAME\n${light}`),
    Buffer.alloc((640 * 480) / 2, 128),
  ]);
};

test('staff read the QR from a picture and redeem; the member’s page notices', async ({ page, town, browser }) => {
  await page.clock.install();
  const qr = await showPatch(page, town);
  // The screenshot is taken while the QR is showing. It serves as the file that staff upload
  // later.
  const picture = { name: 'qr.png', mimeType: 'image/png', buffer: await qr.screenshot() };

  await town.trouble('503', 'GET /benefits/reservations');
  await page.clock.fastForward(15_000);
  await expect(page.getByText('Could not refresh the current status.')).toBeVisible();
  // A code whose state cannot be checked is not shown. The next check, 15 seconds later, succeeds
  // and brings it back without a click.
  await expect(qr).toBeHidden();
  await page.clock.fastForward(15_000);
  await expect(qr).toBeVisible();

  const staff = await browser.newPage();
  await town.enter(staff, 'faye.o', '#/work/benefits');
  await staff.getByLabel('Reservation code').fill('Juno');
  await press(staff, 'Look up reservation');
  // A name is not a reservation code. The field then explains what belongs in it, and a search by
  // member is offered beside it.
  await expect(staff.getByLabel('Reservation code')).toHaveAccessibleDescription(/^Paste a reservation code/);
  await expect(staff.getByLabel('Member, username, benefit or code')).toBeVisible();
  await press(staff, 'Scan benefit QR');
  await staff.getByLabel('Or scan a QR image').setInputFiles(picture);
  await press(staff, 'Record actual redemption');
  // Reading the QR redeems nothing yet. The two fields are the tick for the holder and the note on
  // how the handover was verified.
  await expect(staff.getByText('Check 2 fields')).toBeVisible();
  await staff.getByLabel('I checked this holder').check();
  await staff.getByLabel('How the handoff or admission was verified').fill('Handed over at the table.');
  await press(staff, 'Record actual redemption');
  await expect(staff.getByText('Benefit redeemed.')).toBeVisible();
  await staff.close();

  // The member's page finds out at its next check. It takes the QR away at once, but leaves it to
  // the member to load the new state.
  await page.clock.fastForward(15_000);
  await expect(page.getByText('This reservation changed.')).toBeVisible();
  await expect(qr).toBeHidden();
  await press(page, 'Reload current reservation');
  await expect(page.getByText('No active redemption code for this state.')).toBeVisible();
  await page.locator('main').getByRole('link', { name: 'Rewards' }).click();
  // With a list, each text has to be found in a different article, in this order: first the offer
  // that has reached its limit, then the redeemed reservation.
  await expect(page.locator('article', { hasText: 'K.X patch' })).toContainText(['per-member limit', 'Redeemed']);
});

test('the camera reads the QR on a member’s screen, and is off afterwards', async ({ page, town, playwright }, {
  outputDir,
}) => {
  const film = `${outputDir}/camera.y4m`;
  await mkdir(outputDir, { recursive: true });
  // The film must be complete before the browser below is started, since its path is passed as a
  // launch argument.
  await writeFile(film, await filmOf(await showPatch(page, town)));
  const args = [
    '--use-fake-ui-for-media-stream',
    '--use-fake-device-for-media-stream',
    `--use-file-for-fake-video-capture=${film}`,
  ];
  // The camera can only be set when a browser is launched, so the test needs one of its own beside
  // the shared one and has to close it itself.
  const phone = await playwright.chromium.launch({ executablePath: chromium(), args });
  try {
    const staff = await phone.newPage();
    await town.enter(staff, 'faye.o', '#/work/benefits');
    await press(staff, 'Scan benefit QR');
    // The listener is attached before the camera starts, and collects the tracks while the video
    // still holds them. The handle refers to the array inside the page: it is empty when returned
    // and is filled later.
    const track = await staff.locator('[data-qr-camera]').evaluateHandle((view: HTMLVideoElement) => {
      const seen: MediaStreamTrack[] = [];
      view.addEventListener('loadstart', () => seen.push(...(view.srcObject as MediaStream).getTracks()), {
        once: true,
      });
      return seen;
    });
    await press(staff, 'start / retry camera');
    await expect(staff.getByRole('heading', { name: 'Juno Park · @juno.park' })).toBeVisible();
    // Exactly one track was seen, and it has ended. If no track had been caught, the list would be
    // empty and the check would fail too.
    expect(await track.evaluate((seen) => seen.map(({ readyState }) => readyState))).toEqual(['ended']);
  } finally {
    await phone.close();
  }
});

test('editing one field of a benefit keeps the others, also after somebody else saved', async ({ page, town }) => {
  const address = '/api/community/benefits/definitions/on-the-list';
  await town.enter(page, 'sol', '#/work/benefits/config/on-the-list');
  await page.getByLabel('Benefit name').fill('On the list');
  await page.getByLabel('Configuration / change reason').fill('Shorter.');
  // Read through the page's own session after the form has been opened. The change sent below
  // raises the revision while the form still holds the earlier one.
  const { definition, revision } = await (await page.request.get(address)).json();
  const { csrf } = await (await page.request.get('/api/community/session')).json();
  // The other save changes three fields that the form leaves alone, and not the name. Each side's
  // work can thus be recognized in the result.
  const theirs = { ...definition, allocation: 40, achievementIds: ['show-last-warm-night'], expires: '2099-05-09' };
  await page.request.put(address, {
    headers: { 'X-CSRF-Token': csrf },
    data: { ...theirs, revision, reason: 'More.' },
  });
  await press(page, 'Save benefit definition');
  await expect(page.getByText('This benefit was changed since you opened it.')).toBeVisible();
  // The first attempt is refused because the benefit has changed. The second goes through without
  // the name or the reason being typed again.
  await press(page, 'Save benefit definition');
  await expect(page.getByText('Benefit definition saved.')).toBeVisible();
  const saved = (await (await page.request.get(address)).json()).definition;
  // The result has to be the other person's definition with only the name replaced: an allocation
  // of 40 and the later expiry must still be there. The events are sorted on both sides because
  // their order does not matter here.
  expect({ ...saved, eventIds: saved.eventIds.sort() }).toEqual({
    ...theirs,
    name: 'On the list',
    eventIds: theirs.eventIds.sort(),
  });
});
