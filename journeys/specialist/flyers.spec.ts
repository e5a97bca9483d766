/*
 * Takes flyer commissions through their life with several people's pages open at once: a direct
 * commission from offer to public show page, two amendments that cross, a decision overtaken by a
 * quicker one, and an open commission claimed by one of two artists and then paused. The tests
 * open a page for a username with town.enter and then switch between pages, so a step on one page
 * often relies on what another has just saved. That makes the order of presses and of the waits
 * between them part of what is tested.
 */
import type { Page } from '@playwright/test';
import sharp from 'sharp';
import { press, second } from '../hands.ts';
import { expect, test } from '../town.ts';

/**
 * The exact name keeps a link with a longer name from matching, and first() settles the case where
 * the same link stands on the page more than once, which Playwright's strict mode would refuse to
 * click.
 */
const follow = (page: Page, name: string) => page.getByRole('link', { name, exact: true }).first().click();
/**
 * Adds whole days of 86,400,000 ms to the present moment, keeps the ten characters of the UTC date
 * and sets the time to noon. At 23:00 UTC on the 10th, inDays(3) gives noon on the 13th. Close to
 * midnight the UTC day can differ from the local one.
 */
const inDays = (days: number) => `${new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10)}T12:00`;

/**
 * Each key goes unquoted into a CSS attribute selector, so it must be a plain identifier and match
 * a single element inside main. fill replaces what the field held, which lets the amendment test
 * overwrite a fee that is already there.
 */
const fillIn = async (page: Page, fields: Record<string, string>) => {
  for (const [name, value] of Object.entries(fields)) await page.locator(`main [name=${name}]`).fill(value);
};

test('a flyer goes from the offer to the show’s page', async ({ page, browser, town }) => {
  await town.enter(page, 'ines.k', '#/work/flyers?scope=manage&show=exit-sign');
  await follow(page, 'Create direct commission');
  await page.getByLabel('Assigned artist').selectOption({ label: 'Bea Ortiz · @bea.o' });
  // The three deadlines are counted from today and rise, 3, 6 and 20 days ahead, so draft, final
  // artwork and payment stay in that order and in the future whenever the test runs.
  await fillIn(page, {
    title: 'Second flyer',
    fee: '150',
    currency: 'usd',
    revisions: '1',
    creditName: 'Two Inks',
    draftDue: inDays(3),
    finalDue: inDays(6),
    paymentDue: inDays(20),
    paymentTerms: 'Cash',
    logos: 'none',
    sizes: 'A3',
    formats: 'PNG',
    usage: 'This show',
    reason: 'Green, please.',
  });
  await page.getByLabel(/^The agreed usage permits/).check();
  await press(page, 'Send direct commission');
  await expect(page.getByText('Commission offered. Artist acceptance is still required.')).toBeVisible();

  // A new context has its own cookies and storage, so the artist can be signed in beside the
  // person who made the offer.
  const artist = await (await browser.newContext()).newPage();
  await town.enter(artist, 'bea.o', '#/work/flyer-assignments?q=second');
  await follow(artist, 'Open commission');
  await artist.getByLabel(/^I accept this exact brief/).check();
  await press(artist, 'Accept commission');
  await expect(artist.getByText(/^Saved\. Current version/).first()).toBeVisible();
  await follow(artist, 'Artwork / versions');
  await artist.getByLabel('Version name').fill('Green');
  await artist.getByLabel('Artwork stage').selectOption('final');
  const choose = (buffer: Buffer) =>
    artist.getByLabel(/^Private JPEG/).setInputFiles({ name: 'green.png', mimeType: 'image/png', buffer });
  // 4 MB is 4 × 1024 × 1024 = 4,194,304 bytes, so this buffer is one byte over the limit and has
  // to be turned down.
  await choose(Buffer.alloc(4_194_305));
  await press(artist, 'Save artwork version');
  await expect(artist.getByText('Choose an image up to 4 MB.')).toBeVisible();

  // The form is sent while the file chooser is still open, so it waits for the file.
  const opening = artist.waitForEvent('filechooser');
  // The wait for the chooser began before this click, because an event fired with nobody listening
  // would be lost. The chooser itself is never answered; the image is later set on the input
  // directly.
  await artist.getByLabel(/^Private JPEG/).click();
  await opening;
  await press(artist, 'Save artwork version');
  await expect(artist.getByText('Waiting for the artwork selection…')).toBeVisible();
  // The save pressed above is still waiting, so handing over the file now must complete it without
  // a second press. This time the bytes are a real PNG of 80 × 120 pixels.
  await choose(
    await sharp({ create: { width: 80, height: 120, channels: 3, background: 'green' } })
      .png()
      .toBuffer(),
  );
  await expect(
    artist.getByText('Artwork version saved. Submit that exact version when it is ready.').first(),
  ).toBeVisible();
  await press(artist, 'Mark saved version ready');
  await press(artist, 'Submit this exact version');

  // This page has stood on the commission since the offer and is not reloaded, so the artist's
  // version has to show up after following a link.
  await follow(page, 'Artwork / versions');
  await press(page, 'View / download green.png');
  await expect(page.getByAltText('Private artwork version: green.png')).toBeVisible();
  await page.getByLabel('What was checked?').fill('Everything.');
  // Approval, delivery and publication alternate between the two pages, and each needs the one
  // before it: the artist delivers what was approved here, and that delivery is what gets
  // published.
  await press(page, 'Approve exact v1');
  await artist.getByLabel(/^These exact approved final exports/).check();
  await press(artist, 'Deliver approved final assets');
  await page.getByLabel(/^Replace this show’s public flyer/).check();
  await press(page, 'Publish approved flyer to show');
  await expect(page.getByText('Publication recorded · v1')).toBeVisible();
  await follow(page, 'View public show & flyer');
  // Two Inks is the creditName typed into the offer, so finding it here shows that the credit
  // travelled from the brief to the public page.
  await expect(page.getByText('Two Inks').first()).toBeVisible();
});

// Both people open the same commission and type a reason, then the colleague changes the fee
// first. The fee on the other page was not touched there, so it must follow the colleague's 260.
// Were the old fee sent along with the second amendment, it would undo the first.
test('typing in an amendment outlasts a colleague’s change and does not undo it', async ({ page, browser, town }) => {
  const colleague = await (await browser.newContext()).newPage();
  // as const makes each pair a tuple of page and name. Without it, both parts would have the type
  // Page or string, and the calls in the loop would not compile.
  for (const [one, username] of [
    [page, 'ines.k'],
    [colleague, 'sol'],
  ] as const) {
    await town.enter(one, username, '#/work/flyers/exit-sign-banner');
    await one.getByText('Offer versioned amendment').click();
    await fillIn(one, { reason: `From ${username}` });
  }
  await fillIn(colleague, { fee: '260' });
  await press(colleague, 'Offer brief / amendment');
  await expect(page.getByText('This commission changed. Your input is retained.')).toBeVisible();
  await press(page, 'Review latest version');
  await expect(page.getByLabel(/^Flat fee/)).toHaveValue('260.00');
  await press(page, 'Offer brief / amendment');
  // The number counts both amendments, the colleague's and then this one, on top of the brief they
  // had opened.
  await expect(page.getByRole('heading', { name: 'Working brief · v3' })).toBeVisible();
  await expect(page.getByText('$260.00 flat')).toBeVisible();
});

// Feedback on v2 is typed here before the other page approves that same version. The request for
// changes then comes too late and is refused, yet the typed words must still be within reach.
test('a decision that somebody else was quicker with keeps its words until they are copied', async ({
  page,
  browser,
  town,
}) => {
  const address = '#/work/flyers/exit-sign-screenprint?tab=artwork';
  await town.enter(page, 'sol', address);
  await page.getByLabel('Version-specific feedback').fill('The moon is upside down.');
  const quicker = await second(browser, town, 'ines.k', address);
  await quicker.getByLabel('What was checked?').fill('All of it.');
  await press(quicker, 'Approve exact v2');
  await expect(quicker.getByText('Approved version')).toBeVisible();
  await press(page, 'Request changes to v2');
  await expect(page.getByText(/changed since you opened it/)).toBeVisible();
  // The focus is on the button, so only the typing in the field can keep the page from changing.
  await page.waitForResponse((answer) => answer.request().method() === 'GET' && answer.url().endsWith('screenprint'));
  // The reload of the data has gone by without redrawing the page. Pressing this brings in the
  // approved state, and the unsent feedback moves to a dialog where it can be copied.
  await press(page, 'Review latest version');
  await expect(page.getByRole('dialog')).toContainText('Version-specific feedback');
});

test('an open commission is posted, claimed once, and paused', async ({ page, browser, town }) => {
  await town.enter(page, 'ines.k', '#/work/flyers/open-new');
  // Typing only searches for the show; clicking an option is what selects it.
  await page.getByRole('combobox', { name: 'Show', exact: true }).fill('Exit Sign');
  await page
    .getByRole('option', { name: /^Exit Sign/ })
    .first()
    .click();
  await page.getByText('Confirm the actual show facts').click();
  await page.getByLabel('Show title · Exit Sign').check();
  // A fee of 0, no revisions and a payment due at the same moment as the artwork are edge values,
  // which the form has to accept as answers and not treat as blanks.
  await fillIn(page, {
    title: 'Matchbook',
    fee: '0',
    currency: 'USD',
    revisions: '0',
    finalDue: inDays(9),
    paymentDue: inDays(9),
    paymentTerms: 'None',
    logos: 'none',
    sizes: 'Tiny',
    formats: 'PNG',
    usage: 'Matches',
    brief: 'Strike here.',
    reason: 'First brief',
    eligibility: 'Anybody patient',
  });
  await page.getByLabel(/^Post this brief/).check();
  await press(page, 'Create open commission');
  await page.locator('.flyer-card', { hasText: 'Matchbook' }).getByText('Manage brief / deadline').click();

  const first = await (await browser.newContext()).newPage();
  const late = await (await browser.newContext()).newPage();
  // Both artists tick the commitment before either one claims. The later claim is thus sent from a
  // page that still showed the commission as open, and the refusal has to come in answer to the
  // press.
  for (const [one, username] of [
    [first, 'bea.o'],
    [late, 'wren.i'],
  ] as const) {
    await town.enter(one, username, '#/work/flyers/board?q=matchbook');
    await follow(one, 'Review brief / Claim');
    await one.getByLabel(/^I commit to brief v1/).check();
  }
  await press(first, 'Claim commission');
  await expect(first.getByText(/^Yours until .* to submit the first draft$/)).toBeVisible();
  await press(late, 'Claim commission');
  await expect(late.getByText('Another artist has claimed this commission.')).toBeVisible();

  await page.getByLabel('Missing information / pause reason').fill('No matches yet.');
  await press(page, 'Pause for missing K.X information');
  await expect(first.getByText('K.X supplies the missing information and resumes the claim.')).toBeVisible();
  // toHaveCount(0) retries until the line is gone, so the pause must reach the artist's open page
  // without a reload and take the claim's deadline with it.
  await expect(first.getByText(/^Yours until/)).toHaveCount(0);
});
