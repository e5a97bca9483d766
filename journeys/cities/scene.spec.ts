/*
 * Walks the public and staff sides of the community pages: resources, listings, series, prompts,
 * co-published posts, learnings and clips. Most tests let one person make something and then look
 * at it as someone else, in a second session or after the cookies are cleared, to see both what
 * gets through and what stays private. The write helper fills forms by label, and reviewed takes a
 * change through its preview, confirmation and toast. Within a test the steps share stored state,
 * so their order matters.
 */
import type { Page } from '@playwright/test';
import { follow, inDays, press, second, unfold } from '../hands.ts';
import { expect, test } from '../town.ts';

/**
 * A label text can also match a select or a labelled region. Keeping inputs and textareas and
 * taking the first gives something that can be filled.
 */
const field = (page: Page, label: string) => page.getByLabel(label).and(page.locator('input, textarea')).first();

/**
 * Fills the fields one after another in the order they are written, so no two fills compete for
 * the focus.
 */
const write = async (page: Page, entries: Record<string, string>) => {
  for (const [label, value] of Object.entries(entries)) await field(page, label).fill(value);
};

/**
 * The intent is used twice: "publish" expects the heading "Review exact publish" and presses
 * "Confirm publish". Both the toast and the closed review are awaited, so the caller can go on
 * from a finished save.
 */
const reviewed = async (page: Page, button: string, intent: string) => {
  await press(page, button);
  await expect(page.getByRole('heading', { name: `Review exact ${intent}` })).toBeVisible();
  await press(page, `Confirm ${intent}`);
  await expect(page.locator('#toast')).toHaveText('Reviewed changes saved.');
  await expect(page.locator('[data-review]')).toHaveCount(0);
};

test('staff publish a resource, a visitor reads it and a member sends a correction', async ({
  page,
  browser,
  town,
}) => {
  await town.enter(page, 'ida.g', '#/resources/manage');
  await follow(page, 'Create resource');
  await write(page, {
    Title: 'Where to wash a drum rug',
    'Guidance / credited story': 'Machine 4.\nNever machine 10.',
    'Contributor credit / public': 'Dolores',
    'Editorial credit / public': 'The Tuesday table',
    'Purpose / review context / public': 'Asked for often',
    'Maintainer credit / public': 'The laundry',
    'Last reviewed': inDays(-2),
    'Next review': inDays(90),
    'Source links — one label | https URL per line': '\n  Price list |  https://wash.example/a|b \n',
    'Change reason / private history': 'Checked on foot',
  });
  await page.getByLabel('Responsible editor').selectOption('Ida Grant');
  await page.getByLabel('Paper Moon Laundromat', { exact: true }).check();
  // The search ignores case and hides the venues that don't match. The laundromat ticked before is
  // hidden too, but must stay chosen, which its remove button shows.
  await page.getByLabel('Search related venues').fill('ANVIL');
  await expect(page.locator('label:has([name=venueIds]):visible')).toHaveText(['The Anvil Room']);
  await expect(page.getByRole('button', { name: 'Remove Paper Moon Laundromat' })).toBeVisible();
  // The first press comes before the tick, so the preview is held back and the checkbox itself
  // must carry the explanation for screen readers.
  await press(page, 'Preview publication');
  await expect(page.getByLabel('I reviewed these public facts')).toHaveAccessibleDescription(
    /^Confirm that you reviewed/,
  );
  await page.getByLabel('I reviewed these public facts').check();
  await reviewed(page, 'Preview publication', 'publish');
  await expect(page).toHaveURL(/#\/admin\/resources\/where-to-wash-a-drum-rug$/);

  // A fresh context has no cookies, so this reader is signed out until the correction needs a
  // member.
  const reader = await (await browser.newContext()).newPage();
  await reader.goto(`${town.url}/community/#/resources`);
  await unfold(reader, 'Search & filters');
  await field(reader, 'Search').fill('drum rug');
  await press(reader, 'Apply filters');
  await expect(reader.getByText('1 matching resource')).toBeVisible();
  await follow(reader, 'Read resource: Where to wash a drum rug');
  // The bar in the address may stay as it is or be encoded as %7C; both lead to the same place.
  await expect(reader.getByRole('link', { name: 'Price list' })).toHaveAttribute(
    'href',
    /^https:\/\/wash\.example\/a(\||%7C)b$/,
  );
  await expect(reader.getByRole('link', { name: 'Paper Moon Laundromat' })).toBeVisible();
  await expect(reader.getByRole('link', { name: 'Sign in to suggest a correction' })).toBeVisible();
  // The responsible editor was picked by name in the form, but readers may see only the public
  // credits.
  await expect(reader.locator('main')).not.toContainText('Ida Grant');
  // The way back keeps the search, with the space in "drum rug" written as a plus sign.
  await expect(reader.getByRole('link', { name: 'scene resources' })).toHaveAttribute('href', /q=drum\+rug/);

  await town.enter(reader, 'juno.park', '?#/editorial/where-to-wash-a-drum-rug');
  await follow(reader, 'Suggest a correction');
  await field(reader, 'What needs correction?').fill('Machine 4 is broken.');
  await press(reader, 'Send private correction');
  await expect(reader.locator('#toast')).toHaveText('Private case received.');
  await expect(reader.getByText('Machine 4 is broken.')).toBeVisible();
});

test('a second editor takes the latest source and keeps their own text', async ({ page, browser, town }) => {
  const address = '#/admin/resources/your-first-basement-show';
  // The clock has to be replaced before the page loads, so that the page's timers are the ones
  // moved forward later.
  await page.clock.install();
  await town.enter(page, 'ida.g', address);
  await write(page, { 'Guidance / credited story': 'Mine.', 'Change reason / private history': 'Shorter' });
  // Together with the guidance text this makes two unsaved changes of different kinds, a text and
  // a tick, and both must survive the merge.
  await page.getByLabel('Owl Tax', { exact: true }).check();

  const other = await second(browser, town, 'sol', '#/resources/edit/your-first-basement-show');
  await write(other, { Title: 'Your very first show', 'Change reason / private history': 'Not all are basements' });
  await reviewed(other, 'Review private save', 'save');
  await expect(field(other, 'Change reason / private history')).toHaveValue('');

  // Seven seconds pass at once for this page, enough for it to notice the other save without a
  // reload.
  await page.clock.fastForward(7000);
  await expect(page.getByText('This source changed. Your text is retained.')).toBeInViewport();
  await press(page, 'Read latest source / keep my text');
  await expect(page.getByText('Latest source loaded. Only your changed fields were retained')).toBeVisible();
  // The title was untouched here, so it takes the other editor's wording, while the guidance and
  // the tick keep what was entered on this page.
  await expect(field(page, 'Title')).toHaveValue('Your very first show');
  await expect(field(page, 'Guidance / credited story')).toHaveValue('Mine.');
  await expect(page.getByLabel('Owl Tax', { exact: true })).toBeChecked();
  await reviewed(page, 'Review private save', 'save');
});

test('a listing is published, answered, reported and closed by the staff', async ({ page, browser, town }) => {
  await town.enter(page, 'remy.s', '#/opportunities');
  await follow(page, 'Create opportunity');
  await write(page, {
    Title: 'Tape operator',
    'Role / resource needed': 'Steady hands',
    'Proposed USD amount / if stated': '12.5',
    'Closes at / your device time': `${inDays(5)}T18:00`,
    'Duties, expectations, limits and proposed terms': 'Press two buttons at once.',
    'Change reason / listing history': 'New',
  });
  await page.locator('[name=budgetState]').selectOption('amount');
  await page.getByLabel('Your opted-in contact listing').selectOption('Boiler Room B');
  // The skills on offer depend on the contact chosen just before, so this list is right only after
  // that choice.
  await expect(page.getByLabel('Listed contact skill').locator('option')).toHaveText(['Recording studio']);
  await page.getByLabel('Publish these exact terms').check();
  await reviewed(page, 'Preview direct publication', 'publish');
  // Cuts the edit step off the address and leaves the listing's own hash, which the other people
  // then open.
  const listing = new URL(page.url()).hash.replace('/edit', '');

  const other = await second(browser, town, 'rafa.d', listing);
  await expect(other.getByText('$12.50 USD proposed')).toBeVisible();
  await follow(other, 'Write private response');
  await field(other, 'Introduction / proposal').fill('I have two thumbs.');
  await other.getByLabel('Share this private response').check();
  await press(other, 'Send private inquiry');
  await expect(other.getByText('Original opportunity terms')).toBeVisible();
  await other.goto(`${town.url}/community/${listing}/report`);
  await field(other, 'What should staff review?').fill('Too little.');
  await press(other, 'Send private report');
  await expect(other).toHaveURL(/#\/cases\//);

  await town.enter(other, 'ida.g', `?${listing}`);
  await follow(other, 'Staff review / close');
  await other.getByLabel('Private staff reason').fill('Between us');
  await other.getByLabel('Closure notice for the owner').fill('Please pay more.');
  // Starts listening before the review, because the request goes out during its confirmation.
  const sent = other.waitForRequest((request) => request.method() === 'POST' && request.url().endsWith('/edit'));
  await reviewed(other, 'Preview staff closure', 'pause');
  // The private reason must stay out of the listing entry itself, while the closure notice is
  // meant for the owner to read.
  expect(JSON.stringify((await sent).postDataJSON().entry)).not.toContain('Between us');
  await page.reload();
  await expect(page.getByText('Staff closed this listing: Please pay more.')).toBeVisible();
});

test('a new series keeps its hidden ticks, and joins the show’s page without moving it', async ({ page, town }) => {
  await town.enter(page, 'ida.g', '#/series?manage=1');
  await follow(page, 'New series');
  await field(page, 'Series name').fill('Ways Out');
  await page.getByLabel('Visibility').selectOption('Published');
  await page.getByLabel(/^Exit Sign/).check();
  await field(page, 'Find dates').fill(' DAYLIGHT ');
  // Checking a locator fails when it matches more than one element, so this also proves that the
  // padded, upper-case search leaves a single date. Exit Sign is hidden by now and has to keep its
  // tick through the save.
  await page.locator('[name=eventIds]:visible').check();
  await press(page, 'Save series');
  await expect(page.getByRole('heading', { name: 'Edit show series' })).toBeVisible();

  // From here on the page is read as a signed-out visitor.
  await page.context().clearCookies();
  let release = () => {};
  // A promise runs its function at once, so release already holds the real resolver when the route
  // is set up.
  const held = new Promise<void>((resolve) => (release = resolve));
  await page.route('**/show-series?event=*', (route) => held.then(() => route.continue()));
  // The question mark makes the address differ by more than its hash, so the browser loads the
  // document anew, now without the cookies.
  await page.goto(`${town.url}/community/?#/event/exit-sign`);
  const show = page.locator('.ev-page');
  // Measured while the series answer is still held back. Once it is released and the link has
  // appeared, the show must stand at the same height.
  const before = (await show.boundingBox())?.y;
  release();
  await expect(page.getByRole('link', { name: 'Series · Ways Out' })).toBeVisible();
  expect((await show.boundingBox())?.y).toBe(before);
  await follow(page, 'Series · Ways Out');
  // The cancelled night comes first and is still listed; the s flag lets the pattern run across
  // line breaks.
  await expect(page.locator('.series-dates li')).toHaveText([/Kite Hospital in Daylight.*Cancelled/s, /Exit Sign/]);
});

test('a prompt is opened, answered, closed and recapped', async ({ page, town }) => {
  await town.enter(page, 'ida.g', '#/feed');
  await follow(page, 'Community prompts');
  await follow(page, 'New prompt');
  await write(page, {
    'Prompt title': 'Best queue',
    Question: 'Where?',
    'Closes at (your local time)': `${inDays(3)}T20:00`,
  });
  await page.locator('[name=hostId]').selectOption('Ida Grant');
  await press(page, 'Open prompt');
  await page.locator('[name=answer]').fill('At the taco boat.');
  await field(page, 'Public credit if included').fill('I. G.');
  // This tick is the consent that puts the answer into the "opted into the recap" count; it is
  // what staff can choose from after closing.
  await page.getByLabel('Include my response').check();
  await press(page, 'Save response');
  await expect(page.getByText('1 response · 1 opted into the recap')).toBeVisible();
  await press(page, 'Close responses');
  await page.getByLabel('I. G. · At the taco boat.').check();
  await press(page, 'Publish selected responses');
  await expect(page.locator('.prompt-recap')).toContainText('At the taco boat.');
  // Withdrawing has to reach back into a recap that is already published, so the whole block
  // disappears with its one response.
  await press(page, 'Withdraw my response');
  await expect(page.getByText('No responses opted into the recap.')).toBeVisible();
  await expect(page.locator('.prompt-recap')).toHaveCount(0);
});

test('a post is co-published, a learning becomes a task and a clip is approved', async ({ page, browser, town }) => {
  await town.enter(page, 'ines.k', '#/post/post-1');
  await follow(page, 'Co-publication');
  await page.getByLabel('Band or venue').selectOption('Velvet Hinge');
  await press(page, 'Invite co-publisher');
  await expect(page.getByRole('button', { name: 'Withdraw placement' })).toBeVisible();
  // The invitation is accepted from the band's own session, and the placement appears on the
  // band's page after that.
  const band = await second(browser, town, 'marisol', '#/co-publication/post-1');
  await press(band, 'Accept placement');
  await expect(band.locator('#toast')).toHaveText('Saved.');
  await follow(band, 'Open original post');
  await follow(band.locator('.co-published'), 'Velvet Hinge');
  await expect(band.locator('.co-published')).toContainText('the piano is heavier');

  await page.goto(`${town.url}/community/#/work/learnings/coat-check-blues`);
  await write(page, { 'What to repeat': 'Numbered hooks.', 'What to change': 'Open the doors an hour earlier.' });
  // A title without a show is refused, so the first save fails and the second, after the choice
  // below, goes through with the same text.
  await field(page, 'Action title if linking a show').fill('Load in earlier');
  await press(page, 'Save learnings');
  await expect(page.getByText('Choose the next show for this action, or clear its title.')).toBeVisible();
  await page.locator('[name=nextId]').selectOption('exit-sign');
  await press(page, 'Save learnings');
  await expect(page.getByRole('link', { name: 'Open action · Load in earlier' })).toBeVisible();
  // Once the task exists the form to carry it over is gone, so it can't be made twice from here.
  await expect(page.getByText('Carry into the next show')).toHaveCount(0);

  await page.goto(`${town.url}/community/#/work/companion/break-room-session`);
  await page.getByLabel('I checked the video captions').check();
  await press(page, 'Approve exact clip');
  await expect(page.locator('main .stamp')).toHaveText('approved');
});
