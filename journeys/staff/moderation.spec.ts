/*
 * Drives moderation in a browser, from a reported post to the outcome of an appeal, and then the
 * audit history with its export. In the long scenario one page signs in as three people in turn:
 * the first moderator hides the post, the author appeals, and another moderator restores it. A
 * reviewer first takes the case over and then decides, and the two helpers follow that order.
 */
import type { Page } from '@playwright/test';
import { press } from '../hands.ts';
import { expect, test } from '../town.ts';

/**
 * Returns right after the confirming press without waiting for a message. The callers go on with
 * fields that Playwright waits for.
 */
const take = async (page: Page, reviewer: string) => {
  const handoff = page.locator('[data-md-form=transfer]');
  await handoff.getByLabel('Assigned reviewer').selectOption({ label: reviewer });
  await handoff.getByLabel('Private review / handoff reason').fill('Mine.');
  await press(page, 'Preview handoff');
  await press(page, 'Confirm exact transfer');
};

/**
 * The selector matches the end of the attribute, so it fits the form of a first decision as well
 * as that of an appeal. The confirming button is passed in because its last word follows the
 * action, "hide" or "restore".
 */
const decide = async (page: Page, action: string, confirmation: string) => {
  const form = page.locator('[data-md-form$=decision]');
  await form.getByLabel('Action / choose deliberately').selectOption({ label: action });
  await form.getByLabel('Policy basis / required').fill('No resale');
  await form.getByLabel('Notice for the affected member / required').fill('The show is free.');
  await form.getByLabel('Private review / handoff reason').fill('Third time.');
  await press(page, 'Preview exact decision');
  await press(page, confirmation);
  await expect(page.getByText('Reviewed change saved.')).toBeVisible();
};

test('a reported post is hidden, its author appeals, and a second moderator decides', async ({ page, town }) => {
  await town.enter(page, 'gus.m', '#/admin');
  await page.getByRole('navigation', { name: 'Admin Desk sections' }).getByText('Moderation').click();
  await page
    .getByRole('listitem')
    .filter({ hasText: 'Reported post: spam' })
    .getByRole('link', { name: 'Identify target' })
    .click();
  await expect(page.getByRole('link', { name: 'moderation', exact: true })).toBeVisible();
  await page.getByRole('button', { name: /Two tickets for Sunday/ }).click();
  await page.getByLabel('Why does this need review?').fill('Looks like resale.');
  await press(page, 'Open review / no action');

  // Typing in one form stays when another one is saved.
  const assessment = page.locator('[data-md-form=triage]').getByLabel('Private review / handoff reason');
  // The reason field exists in several forms under one label, so this one is tied to the
  // assessment. Its text must outlast the handoff and go only when the assessment itself is saved.
  await assessment.fill('Half a thought');
  await take(page, 'Gus Moreau');
  await expect(page.getByLabel('Policy basis / required')).toBeVisible();
  await expect(assessment).toHaveValue('Half a thought');
  await page.getByLabel('Severity').selectOption('low');
  await press(page, 'Preview assessment');
  await press(page, 'Confirm exact triage');
  await expect(assessment).toHaveValue('');
  await decide(page, 'Hide this item', 'Confirm exact hide');
  // The address of the case is kept now, because the same page next signs in as the author and
  // leaves it.
  const review = new URL(page.url()).hash;

  await town.enter(page, 'remy.c', '#/decisions');
  await page.getByRole('link', { name: 'Read decision / appeal' }).click();
  await page.getByLabel('What should the independent reviewer consider?').fill('It was another show.');
  await press(page, 'Send private appeal');
  await expect(page.getByText('Your appeal is waiting for independent review.')).toBeVisible();

  await town.enter(page, 'vera.m', review);
  await expect(page.getByRole('heading', { name: 'Independent appeal decision' })).toBeVisible();
  await take(page, 'Vera Molnar');
  await decide(page, 'Remove moderation visibility block', 'Confirm exact restore');
  // The message of the handoff has the same words, so only the page shows that it was loaded again.
  await expect(page.getByRole('heading', { name: 'Independent appeal decision' })).toBeHidden();

  await town.trouble('403', 'GET /admin/moderation-cases');
  // The tab never really loses focus in a test, so the event is sent by hand to make the page ask
  // again. The refusal must then also remove the private text already on screen.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(page.getByText('Moderation access ended')).toBeVisible();
  await expect(page.getByText('It was another show.')).toBeHidden();
});

test('an administrator finds a decision in the history, checks it and takes a redacted page', async ({
  page,
  town,
}) => {
  await town.enter(page, 'sol', '#/admin/audit');
  await page.getByText('Find & filter history').click();
  await page.getByLabel('Action category').fill('moderation.restrict');
  await press(page, 'Filter history');
  // Without exact, "Recorded actions / 1" would also match a heading that ends in 10 or 12.
  await expect(page.getByRole('heading', { name: 'Recorded actions / 1', exact: true })).toBeVisible();
  await press(page, 'Check recorded history integrity');
  await expect(page.getByText('0 differences.')).toBeVisible();
  await press(page, 'Preview protected page export');
  // The wait has to exist before the press, or a quick download could be missed.
  const download = page.waitForEvent('download');
  await press(page, 'Download this redacted page');
  expect((await download).suggestedFilename()).toMatch(/^kx-audit-.*\.json$/);
});
