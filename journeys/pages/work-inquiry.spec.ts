/*
 * Follows a work inquiry from the directory search to a crossed reply, one user story in which
 * each step needs what the earlier ones left behind. The age confirmation leads on to the form,
 * and the inquiry sent there is what the photographer answers from a second browser context. The
 * page works through labels and roles as a user would, while server failures are staged through
 * the town fixture. A shorter test covers the same filters on a narrow screen.
 */
import { expect, test } from '../town.ts';

test('a fan finds a photographer, confirms her age and asks for work', async ({ page, browser, town }) => {
  await town.enter(page, 'juno.park', '#/search');
  await page.getByRole('link', { name: 'People / creators' }).click();
  await expect(page.getByText(/results in People/)).toBeVisible();
  await page.getByText('Filter directory').click();
  // The failure is staged before the role changes, because choosing a role is what asks for a new
  // count. The next choice shows that a failed count does not leave the form stuck.
  await town.trouble('503', 'GET /scene-directory');
  await page.getByLabel('Service role').selectOption('vendor');
  await expect(page.getByText('Count unavailable. Apply to retry.')).toBeVisible();
  await page.getByLabel('Service role').selectOption('photographer');
  await expect(page.getByLabel('Capability').getByRole('option')).toHaveCount(5);
  await page.getByRole('button', { name: 'Apply filters' }).click();
  await expect(page.getByRole('link', { name: 'Clear role filter' })).toHaveText('Photographer ×');

  // The link back from a suggestion leads to the search that found it.
  await page.getByLabel('Search People / creators').fill('mara');
  await page.getByRole('dialog', { name: 'Suggestions' }).getByRole('link', { name: 'Mara Voss' }).click();
  await expect(page.getByRole('heading', { name: 'Services & collaborations' })).toBeVisible();
  // The single result shows that the typed name became part of the search, although it was never
  // submitted: only the suggestion was clicked.
  await page.goBack();
  await expect(page.getByText('1 result in People / creators')).toBeVisible();
  await page.getByRole('link', { name: 'View profile' }).click();

  await page.getByRole('link', { name: 'Send work inquiry' }).click();
  await expect(page.getByText('Confirm u are 18+ before sending a work inquiry.')).toBeVisible();
  await page.getByRole('link', { name: 'Confirm in Work & directory' }).click();
  await page.getByLabel('I confirm I am 18 or older').check();
  await page.getByRole('button', { name: 'Save directory choices' }).click();
  await expect(page.getByText('Directory choices saved.')).toBeVisible();
  // Enter picks the matching show, and the show fills in the city, which is why Morvane is
  // expected without being typed.
  await page.getByPlaceholder('Search upcoming shows').fill('rust carn');
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('City / general area')).toHaveValue('Morvane');
  await page.getByLabel('Show / project name').fill('Wristband zine');
  // An empty date is refused until its status says that it is undecided. The other fields are not
  // filled again, so the refused attempt must leave them as they were.
  await page.getByLabel('Proposed date').clear();
  await page.getByLabel('What u need').fill('Twelve pictures of wrists.');
  await page.getByRole('button', { name: 'Send private work inquiry' }).click();
  await expect(page.getByText('Enter the proposed date')).toBeVisible();
  await page.getByLabel('Date status').selectOption('undecided');
  await page.getByRole('button', { name: 'Send private work inquiry' }).click();
  await expect(page.getByText('Private inquiry sent.')).toBeVisible();
  // Typed but not sent, so that the draft is on the page while the other side answers.
  await page.getByLabel('Reply / clear next step').fill('Thirteen, on second thought.');

  // A context has its own cookies and storage, so both people stay signed in at the same time.
  const mara = await (await browser.newContext()).newPage();
  await town.enter(mara, 'mara.voss', '#/inquiries?q=zine');
  await mara.getByRole('link', { name: 'Open private inquiry' }).click();
  await mara.getByLabel('Reply / clear next step').fill('Yes, let us talk.');
  await mara.getByRole('button', { name: 'Accept discussion' }).click();
  await expect(mara.getByText('Inquiry updated.')).toBeVisible();
  await mara.context().close();

  // She wrote her reply before the new answer arrived. She is shown that answer, and keeps her text.
  await page.getByRole('button', { name: 'Send reply' }).click();
  await expect(page.getByText('This inquiry has a newer message.')).toBeVisible();
  await expect(page.getByText('Discussion accepted')).toBeVisible();
  // Nothing is retyped before this second attempt, so the text in the message list proves that the
  // draft was kept.
  await page.getByRole('button', { name: 'Send reply' }).click();
  await expect(page.getByRole('list', { name: 'Messages' })).toContainText('Thirteen, on second thought.');
  await expect(page.getByLabel('Reply / clear next step')).toBeEmpty();
});

test('on a phone the filters are a dialog', async ({ page, town }) => {
  // Set before the page opens, so that its first layout is already the narrow one.
  await page.setViewportSize({ width: 390, height: 800 });
  await town.enter(page, 'juno.park', '#/people');
  await page.getByRole('button', { name: 'Filters' }).click();
  const sheet = page.getByRole('dialog', { name: 'Filter directory' });
  await sheet.getByLabel(/^Scene/).selectOption({ label: 'Saltgate' });
  // An empty result must still be appliable: the button below leads from the people page to the
  // search, with its tab in the address.
  await expect(sheet.getByText('0 results')).toBeVisible();
  await sheet.getByRole('button', { name: 'Apply filters' }).click();
  await expect(page.getByText('People choose whether to appear here.')).toBeVisible();
  await expect(page).toHaveURL(/#\/search\?tab=people/);
});
