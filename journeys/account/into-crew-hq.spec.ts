/*
 * Leads crew, a volunteer and an operator through the work pages in a real browser. The first two
 * tests pass the same two gates, the question about the borough and then the rule to acknowledge,
 * but only the volunteer may skip the first. The other two sign in as `sol`, one to record a fact
 * and void it, one to match a private venue to a borough. Each test enters through `town`, which
 * also supplies the failures, and then judges by what the page shows and where the focus is.
 */
import { expect, test } from '../town.ts';

test('new crew say where they are based and acknowledge the rule, and then the page opens', async ({ page, town }) => {
  await town.enter(page, 'booker', '#/work/home');
  const question = page.getByRole('dialog', { name: 'Where are you based?' });
  await expect(question).toBeVisible();
  // One press would prove less: browsers may let a page refuse the first Escape on a native dialog
  // but not a repeated one.
  for (const _ of [1, 2, 3]) await page.keyboard.press('Escape');
  await expect(question).toBeVisible();
  await expect(question.getByRole('link', { name: 'Community' })).toBeVisible();
  // Chosen with the keyboard; the button has to carry its borough over into the combobox, whose
  // value is checked next.
  await question.getByRole('button', { name: 'Kiln Point', exact: true }).press('Enter');
  await expect(question.getByRole('combobox', { name: 'Borough' })).toHaveValue('Kiln Point');
  await question.getByRole('button', { name: 'Save and continue' }).click();

  await expect(page.getByRole('heading', { name: 'Before entering My Work' })).toBeVisible();
  const rule = page.getByLabel('Acknowledge the displayed rule.');
  const go = page.getByRole('button', { name: 'Acknowledge & continue' });
  await page.getByLabel('I understand that first-party task measurement').check();
  await rule.check();
  // The rule is changed between the tick and the click, so the acknowledgement about to be sent is
  // for a version that is no longer current. The page must then offer the new text instead of
  // letting the person in.
  await page.request.post(`${town.url}/preview/measurement-rule`);
  await go.click();
  await page.getByRole('button', { name: 'Load current rule' }).click();
  await expect(page.getByRole('alert')).toHaveText(
    'Current rule loaded. Your selection is retained; review and confirm again.',
  );
  await expect(page.getByText('Version 2')).toBeVisible();
  // Only the rule is ticked again. The measurement choice made before the change is expected to
  // stand, as the alert promises.
  await rule.check();
  await go.click();
  await expect(page).toHaveTitle(/^My Work /);
  await expect(page.getByRole('heading', { name: 'My Work', exact: true })).toBeFocused();

  await page.goto('/community/#/work/measurements');
  // When two addresses differ only after the `#`, `goto` does not load the document again. The
  // reload makes sure that the page starts afresh and that the finished gates do not come back.
  await page.reload();
  await expect(page.getByRole('heading', { name: 'No editable shows' })).toBeVisible();
});

test('a volunteer may keep their borough to themselves, until the next time', async ({ page, town }) => {
  await town.enter(page, 'pilar.s', '#/work/measurements');
  const question = page.getByRole('dialog', { name: 'Where are you based?' });
  await question.getByRole('button', { name: 'Skip for now' }).click();
  await expect(page.getByRole('heading', { name: /^Before entering/ })).toBeVisible();
  await page.getByRole('link', { name: 'Shows', exact: true }).click();
  await expect(page).toHaveTitle(/^Shows /);
  // Skipping holds for one visit: coming back asks again. This time a single Escape closes the
  // question, which it may not do for `booker` in the test above.
  await page.goBack();
  await expect(question).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(question).toBeHidden();
  await page.getByLabel('I understand that first-party task measurement').check();
  await page.getByLabel('Acknowledge the displayed rule.').check();
  await page.getByRole('button', { name: 'Acknowledge & continue' }).click();
  await expect(page.getByRole('heading', { name: 'Measurement', exact: true })).toBeFocused();
});

test('an operator fact is looked at, recorded once and taken back', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/work/measurements?tab=support');
  await page.getByText('Record actual time / recurring amount').click();
  await page.getByLabel('Whole minutes, or USD').fill('45');
  await page.getByLabel('Unique record reference').fill('call-9');
  await page.getByLabel('Why this fact is being recorded').fill('A phone call');
  await page.getByLabel('This is an actual recorded amount').check();
  await page.getByRole('button', { name: 'Review actual fact' }).click();
  // Set after the review step, so that it strikes the confirmation. The page cannot tell whether
  // the record was made, so it keeps the entries and lets the person confirm again.
  await town.trouble('lost-answer', 'POST /measurements/ledger');
  const confirm = page.getByRole('button', { name: 'Confirm record' });
  await confirm.click();
  await expect(page.locator('[data-measure-preview]')).toContainText('Your entries remain here.');
  await confirm.click();
  const entry = page.getByRole('listitem').filter({ hasText: 'call-9' });
  // Two confirmations were sent for one reference. A server that took the second for a new fact
  // would list `call-9` twice, and the count would be 2.
  await expect(entry).toHaveCount(1);
  await expect(entry).toContainText('45 minutes recorded');
  await entry.getByText('Correct this source entry').click();
  await entry.getByLabel('Correction reason').fill('It was a letter');
  await entry.getByRole('button', { name: 'Review voiding this record' }).click();
  await page.getByRole('button', { name: 'Confirm void' }).click();
  // Voiding does not take the entry off the list. It keeps its 45 minutes and changes from
  // "recorded" to "void", so the same locator still finds it.
  await expect(entry).toContainText('45 minutes void');
  await page.getByRole('link', { name: 'Next 50' }).click();
  // Going to the next page has to move the focus to the new list, so that somebody using the
  // keyboard goes on from there and not from the link.
  await expect(page.getByRole('list').filter({ hasText: 'fact-060' })).toBeFocused();
});

test('the administrator finds a private venue its place on the map', async ({ page, town }) => {
  await town.enter(page, 'sol', '#/admin/geographical-intelligence');
  await page.getByText('Venues without a map match · 3').click();
  await page.getByLabel('Private street address').fill('Nowhere 1');
  await page.getByRole('button', { name: 'Match address' }).click();
  // An address without a borough leaves the venue where it was. Only the second address takes it
  // off the list, and the count goes from 3 to 2.
  await expect(page.getByText('This address matches no borough.')).toBeVisible();
  await page.getByLabel('Private street address').fill('80 Weir Road');
  await page.getByRole('button', { name: 'Match address' }).click();
  await expect(page.getByText('Venues without a map match · 2')).toBeVisible();
  await page.getByLabel('Find a borough').selectOption('Millrace');
  // The map names the venue with "Private location" straight after it, although a street address
  // was typed in to find the borough.
  await expect(page.getByRole('dialog', { name: 'Millrace' })).toContainText('The Moth Attic Private location');
});
