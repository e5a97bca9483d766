/*
 * These journeys cover how members find and take on work: claiming a place, joining a waitlist,
 * keeping availability rules, and having a skill verified by staff. Several of them bring about a
 * conflict on purpose, by a second member or by a direct write to the server, and then check that
 * the page says so and keeps what was typed. Steps that prepare a conflict have to stay before the
 * action that meets it.
 */
import type { Browser, Page } from '@playwright/test';
import { expect, type Town, test } from '../town.ts';

/**
 * Each member gets a new context with its own cookies, so several people can be signed in side by
 * side.
 */
const another = async (browser: Browser, town: Town, username: string, hash: string): Promise<Page> => {
  const page = await (await browser.newContext()).newPage();
  await town.enter(page, username, hash);
  return page;
};

test('one place is claimed once, and the next member joins the waitlist', async ({ page, browser, town }) => {
  await town.enter(page, 'ines.k', '#/work/opportunities');
  await page.getByRole('link', { name: 'Create an opportunity' }).click();
  await page.getByLabel('Find a show').fill('exit si');
  await page.getByRole('button', { name: /^Exit Sign · / }).click();
  await expect(page.getByText('Selected Exit Sign')).toBeVisible();
  await page.getByLabel('Opportunity title').fill('Stamp hands');
  await page.getByLabel('Publishing state').selectOption('published');
  await page.getByLabel('Work date').fill('2099-11-02');
  await page.getByLabel('Call / start').fill('7pm');
  await page.getByLabel('Out / end').fill('11pm');
  await page.getByLabel('Allocation').selectOption('claim');
  // 1 November 2099 is the first Sunday of the month, when clocks in the United States go back
  // under the present rule. 1:30 at night then comes twice, so the time alone does not fix the
  // deadline.
  await page.getByLabel('Apply by (show local time)').fill('2099-11-01T01:30');
  await page.getByLabel('Duties and commitment *').fill('Stamp left wrists.');
  await page.getByLabel(/^Use the structured task brief/).uncheck();
  await page.getByLabel(/^Instant claim only/).check();
  await page.getByLabel(/^Extra application questions/).fill('Left or right handed? *');
  await page.getByLabel('Allow an actual waitlist').check();
  await page.getByRole('button', { name: 'Create opportunity' }).click();
  const clock = page.getByLabel('Repeated deadline clock');
  // The first press creates nothing. It brings up the question which of the two times is meant and
  // puts the focus there.
  await expect(clock).toBeFocused();
  await expect(clock).toHaveAccessibleDescription(/occurs twice/);
  await clock.selectOption('later');
  await page.getByRole('button', { name: 'Create opportunity' }).click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Stamp hands');

  // The hash of the new opportunity lets both members open the same page.
  const { hash } = new URL(page.url());
  const first = await another(browser, town, 'kit.a', hash);
  const second = await another(browser, town, 'lena.w', hash);
  // Kept apart from the answer to the question, so that the first member can try to claim without
  // these ticks and be refused. check() leaves a ticked box as it is, so calling this again does
  // no harm.
  const agree = async (member: Page) => {
    await member.getByLabel(/^Use my current profile/).check();
    await member.getByLabel('I reviewed the compensation, hours, duties and requirements.').check();
  };
  await first.getByLabel('Left or right handed? *').fill('Left');
  await first.getByRole('button', { name: 'Claim this volunteer role' }).click();
  await expect(first.getByText('Confirm that your current profile may be used.')).toBeVisible();
  // Both members are ready before either claims. The second page therefore still offers the place
  // when the first member takes it.
  for (const member of [first, second]) {
    await member.getByLabel('Left or right handed? *').fill('Left');
    await agree(member);
  }
  await first.getByRole('button', { name: 'Claim this volunteer role' }).click();
  await expect(first.getByRole('heading', { name: 'Your application' })).toBeVisible();
  await expect(first.getByRole('link', { name: 'Open actual shift offer / brief' })).toBeVisible();
  // If the focus landed on this button after the claim, one more press of Enter could start to
  // give the place up again.
  await expect(first.getByRole('button', { name: /^Request release/ })).not.toBeFocused();

  await second.getByRole('button', { name: 'Claim this volunteer role' }).click();
  await expect(second.getByRole('alert')).toContainText('The last place has just been taken.');
  // The answer survives the lost claim, and the member can go on to the waitlist with it.
  await expect(second.getByLabel('Left or right handed? *')).toHaveValue('Left');
  await agree(second);
  await second.getByRole('button', { name: 'Join waitlist' }).click();
  await expect(second.getByText('Waitlist position 1')).toBeVisible();
});

test('availability keeps its unsaved rules through a conflict, and asks before they are left', async ({
  page,
  town,
}) => {
  // Asks the page for reduced motion, so that moving parts do not disturb the clicks.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await town.enter(page, 'kit.a', '#/work/availability');
  const day = page.locator('[data-availability-day]').nth(3);
  await day.click();
  await page.getByRole('combobox', { name: 'Availability', exact: true }).selectOption('unavailable');
  await page.getByRole('button', { name: 'Add to unsaved changes' }).click();
  await page.getByRole('button', { name: 'Edit rule' }).click();
  await page.getByLabel(/^Until time/).fill('9pm');
  await page.getByLabel(/^From time/).fill('6pm');
  await page.getByRole('button', { name: 'Apply rule to unsaved changes' }).click();
  // The short forms 6pm and 9pm are understood and shown as full times.
  await expect(page.locator('[data-rule-list] li')).toHaveText([/6:00 PM – 9:00 PM/]);

  // The click below cannot finish while the dialog is open, so the handler has to be ready
  // beforehand and dismiss it by itself. Dismissing means staying on the page with the unsaved
  // rule.
  const asked = page.waitForEvent('dialog').then(async (dialog) => {
    await dialog.dismiss();
    return dialog.message();
  });
  await page.getByRole('link', { name: 'Next 4 weeks' }).click();
  expect(await asked).toBe('Leave these unsaved work-tool changes?');

  const { csrf } = await (await page.request.get('/api/community/session')).json();
  const rules = [{ kind: 'exception', state: 'available', from: '2099-01-01' }];
  // page.request shares the cookies of the page, so this counts as the same member saving from
  // another window. The open form does not know of it, and its own save then meets the conflict.
  await page.request.put('/api/community/workspace/availability', {
    data: { revision: 0, timeZone: 'America/Los_Angeles', sharing: 'staff', rules },
    headers: { 'X-CSRF-Token': csrf },
  });
  await page.getByLabel('Availability time zone').fill('America/Los_Angeles');
  await page.getByRole('button', { name: 'Save all availability changes' }).click();
  await expect(page.locator('[data-availability-form]').getByRole('alert')).toContainText('changed in another window');
  // The first save was refused and told the member why. The second is made knowingly and goes
  // through.
  await page.getByRole('button', { name: 'Save all availability changes' }).click();
  await expect(day).toContainText('unavailable · part of day');
  // One rule is from the other window and one from this form, so the conflict has cost neither.
  await expect(page.locator('[data-rule-list] li')).toHaveCount(2);
});

test('staff verify a skill of a member they have looked up', async ({ page, town }) => {
  await town.enter(page, 'faye.o', '#/work/qualifications');
  await page.getByLabel('Find a member').fill('juno.park');
  const member = page.getByRole('combobox', { name: 'Member', exact: true });
  // Two options mean that the search has been answered: the one at index 0 and the member found,
  // at index 1. Choosing earlier could hit an older list.
  await expect(member.getByRole('option')).toHaveCount(2);
  await member.selectOption({ index: 1 });
  await page.getByRole('button', { name: 'View selected member’s records' }).click();
  await expect(page.getByRole('heading', { name: /· Staff review$/ })).toBeVisible();
  await page.getByLabel('Skill').selectOption('first_aid');
  await page.getByLabel(/^What did u check/).fill('Certificate seen.');
  await page.getByRole('button', { name: 'Save verification' }).click();
  await page.getByRole('button', { name: 'Update verification' }).click();
  // The form for the update starts with the saved basis, so only the result has to be changed to
  // revoke the skill.
  await expect(page.getByLabel(/^What did u check/)).toHaveValue('Certificate seen.');
  await page.getByLabel('Result').selectOption('revoked');
  await page.getByRole('button', { name: 'Save verification' }).click();
  await expect(page.locator('.crew-op-state')).toHaveText('revoked');
});

test('a new rule that is being edited stays one rule over a save', async ({ page, town }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await town.enter(page, 'kit.a', '#/work/availability');
  await page.locator('[data-availability-day]').nth(3).click();
  await page.getByRole('button', { name: 'Add to unsaved changes' }).click();
  await page.getByRole('button', { name: 'Edit rule' }).click();
  await page.getByLabel(/^From time/).fill('6pm');
  await page.getByLabel(/^Until time/).fill('9pm');
  await page.getByLabel('Availability time zone').fill('America/Los_Angeles');
  const save = page.getByRole('button', { name: 'Save all availability changes' });
  const refusal = page.locator('[data-availability-form]').getByRole('alert');
  await save.click();
  // The times are typed but not applied to the rule in the list. Saving is refused, since it would
  // leave them out.
  await expect(refusal).toContainText('is not in the list yet');
  await page.getByRole('button', { name: 'Apply rule to unsaved changes' }).click();
  // Opened again without any change, the rule no longer stands in the way of saving.
  await page.getByRole('button', { name: 'Edit rule' }).click();
  await save.click();
  await expect(page.locator('[data-availability-status]')).toHaveText('No unsaved changes.');
  // Picking another day while the rule is open makes a new change that is not applied, so the next
  // save is refused like the first.
  await page.locator('[data-availability-day]').nth(5).click();
  await save.click();
  await expect(refusal).toContainText('is not in the list yet');
  await page.getByRole('button', { name: 'Apply rule to unsaved changes' }).click();
  // One pattern in the list demands exactly one item. Applying after the save has changed the
  // saved rule and not added a second one.
  await expect(page.locator('[data-rule-list] li')).toHaveText([/6:00 PM – 9:00 PM/]);
});
