/*
 * Drives the content pages of the admin desk in a browser: an editorial from empty form to public
 * page, a venue edited by two people at once, and bulk changes to a list of shows. Changes go
 * through a preview and then a separate confirmation, and the shared helper runs both steps with a
 * reason. The scenarios look mostly at what happens between these steps: what a refused save, a
 * later edit, a merge or a search does to text already typed.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../town.ts';

/**
 * Without exact, Playwright matches part of a name and ignores case, so a short name could fit
 * several buttons and the click would fail.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/**
 * The second argument is the button that opens the preview, the third the verb on the confirming
 * one: "Save private draft" with "save" leads to "Confirm save". Any reason already in the field
 * is replaced. The final wait lets a caller close the page or move on without cutting off the
 * save.
 */
const record = async (page: Page, press: string, intent: string) => {
  await page.getByLabel('Change reason / required').fill('Checked twice.');
  await button(page, press).click();
  await button(page, `Confirm ${intent}`).click();
  await expect(page.getByText('Content action recorded.')).toBeVisible();
};

test('an editorial is drafted, published and read from the page of its show', async ({ page, town }) => {
  await town.enter(page, 'ida.g', '#/admin/content/editorial');
  await page.getByRole('link', { name: 'Create editorial' }).click();
  // Previewing the empty form must list what is missing before anything can be confirmed.
  await button(page, 'Preview publication').click();
  await expect(page.getByText('Check 5 fields')).toBeVisible();
  await page.getByLabel('Name / required to publish').fill('One loud night');
  await page.getByLabel('Public curator credit').fill('Ida');
  await page.getByLabel('Why these shows were selected').fill('It is loud.');
  await page.getByLabel('Story / required').fill('Go.');
  // Only the first bar separates label from address. The second belongs to the address, so this
  // line must give the label "Tickets" and an address ending in "a|b". The blank lines at the end
  // must not stop the save.
  await page.getByLabel('Related links').fill('Tickets | https://tickets.example/a|b\n\n');
  await page.getByLabel('Search related public canonical shows').fill('kiln');
  await page.getByRole('checkbox', { name: 'Kiln Song' }).check();
  await page.getByLabel('Change reason / required').fill('First draft.');
  await button(page, 'Save private draft').click();
  await expect(button(page, 'Confirm save')).toBeVisible();
  // An edit after the preview has to withdraw the confirm button, or something could be saved that
  // was never previewed. The helper below then starts again from a new preview.
  await page.getByLabel('Story / required').pressSequentially(' Now.');
  await expect(button(page, 'Confirm save')).toHaveCount(0);
  await record(page, 'Save private draft', 'save');
  await expect(page).toHaveURL(/editorial\/one-loud-night$/);

  await expect(page.getByRole('heading', { name: 'One loud night', level: 2 })).toBeVisible();
  await page.getByLabel('I checked permission').check();
  // The schedule is only previewed, never confirmed. The date lies far ahead, so the publication
  // that follows cannot come from it.
  await page.getByLabel('Schedule publication').fill('2100-01-01T09:00');
  await page.getByLabel('Change reason / required').fill('For the new year.');
  await page.getByText('Review, version & archive actions').click();
  await button(page, 'Preview scheduled publication').click();
  await expect(button(page, 'Confirm schedule')).toBeVisible();
  await record(page, 'Preview publication', 'publish');
  await expect(page.getByText('currently public')).toBeVisible();
  await town.enter(page, 'juno.park', '#/event/kiln-song');
  await page.getByRole('link', { name: 'One loud night' }).click();
  // A browser or the page may write the bar as %7C, so both spellings are accepted.
  await expect(page.getByRole('link', { name: 'Tickets', exact: true })).toHaveAttribute(
    'href',
    /tickets\.example\/a(\||%7C)b$/,
  );
});

test('reading the latest venue keeps my changed fact, their changes and the rest of the guide', async ({
  page,
  town,
  browser,
}) => {
  const at = '#/admin/content/venues/corner-cellar';
  // The facts share the label "Value / details", so the field is looked up within the group of its
  // fact.
  const fact = (who: Page, name: string) => who.getByRole('group', { name }).getByLabel('Value / details');
  const openGuide = async (who: Page, ...names: string[]) => {
    await who.getByText('Practical venue guide').click();
    for (const name of names) await who.getByRole('group', { name }).getByText(name, { exact: true }).click();
  };
  await town.enter(page, 'ida.g', at);
  await openGuide(page, 'Curfew', 'Bag rules');
  const stateOf = (name: string) => page.getByRole('group', { name }).getByLabel('State');
  // Reads the state of the facts that nobody edits here, in page order. Taken before and after the
  // merge, the two lists show whether it touched anything else.
  const states = () =>
    page
      .locator('[name$=".state"]:not([name*=curfew], [name*=bagRules])')
      .evaluateAll((all) => all.map((one) => (one as HTMLSelectElement).value));
  const before = await states();
  await fact(page, 'Curfew').fill('Mine');
  await page.getByLabel('Change reason / required').fill('My reason.');

  // A new context has its own cookies and storage, so signing in here does not end the first
  // session. The first page was opened before this save and therefore holds an older record.
  const other = await (await browser.newContext()).newPage();
  await town.enter(other, 'sol', at);
  await other.getByLabel('Website / optional').fill('https://theirs.example/');
  await openGuide(other, 'Bag rules');
  await fact(other, 'Bag rules').fill('Theirs');
  await record(other, 'Save private draft', 'save');
  await other.context().close();

  // The helper is not used here: it would overwrite "My reason.", which has to survive the
  // conflict.
  await button(page, 'Save private draft').click();
  await expect(page.getByText('Somebody else changed this record. Your edits are retained.')).toBeVisible();
  await button(page, 'Read latest, keeping only my changed fields').click();
  await expect(page.getByLabel('Website / optional')).toHaveValue('https://theirs.example/');
  await expect(fact(page, 'Bag rules')).toHaveValue('Theirs');
  await expect(fact(page, 'Curfew')).toHaveValue('Mine');
  await expect(page.getByLabel('Change reason / required')).toHaveValue('My reason.');
  // Whoever writes a value means it to be shown.
  for (const name of ['Curfew', 'Bag rules']) await expect(stateOf(name)).toHaveValue('provided');
  expect(await states()).toEqual(before);
  await button(page, 'Save private draft').click();
  // After the merge the website and the bag rules already match the saved record. Only the curfew
  // still differs, and the one-item list fails if a second change is shown.
  await expect(page.locator('.cc-effect dt')).toHaveText(['Curfew']);
});

test('two rows of the second page are sent for review together', async ({ page, town }) => {
  await town.enter(page, 'ida.g', '#/admin/content');
  await page.getByRole('link', { name: 'Next page' }).click();
  await expect(page.getByText('visible on page 2')).toBeVisible();
  // She is not allowed to start a show, so there is no link to that page.
  await expect(page.getByText('Build the show')).toHaveCount(0);
  // Positions count from zero, so these are the first two rows of page 2.
  for (const turn of [0, 1]) await page.locator('[name=item]').nth(turn).check();
  await page.getByText('Selected items · 2').click();
  await page.getByLabel('Bulk action').selectOption('review');
  await page.getByLabel('Change reason / required').fill('Look at these.');
  await button(page, 'Preview selected records and field changes').click();
  await expect(page.getByText('2 selected records. Only these records of result page 2 change.')).toBeVisible();
  await button(page, 'Confirm these selected changes').click();
  await expect(page.getByText('2 exact selected changes saved.')).toBeVisible();
  // Saving must empty the selection, or the same rows could be changed again by mistake.
  await expect(page.getByText('Selected items · 0')).toBeVisible();
});

test('a search keeps the reason of a bulk change', async ({ page, town }) => {
  await town.enter(page, 'ida.g', '#/admin/content');
  await page.getByText('Selected items · 0').click();
  // A locator looks the field up again at each use, so it also finds the field if the search
  // redraws the page.
  const reason = page.getByLabel('Change reason / required');
  await reason.fill('Both are off.');
  await page.getByLabel('Search shows').fill('carpet sample');
  await page.getByLabel('Search shows').press('Enter');
  // Waiting for a single row makes sure that the box ticked next belongs to the search result and
  // not to the earlier list.
  await expect(page.locator('[name=item]')).toHaveCount(1);
  await page.locator('[name=item]').check();
  await expect(reason).toHaveValue('Both are off.');
  // Nothing was lost, so nothing is offered for copying.
  await expect(page.getByRole('dialog')).toHaveCount(0);
});
