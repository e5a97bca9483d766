/*
 * Runs the organizer credits panel of a show in a real browser against a made-up shell, from
 * loading through proposing to a second drawing. Each test gives `open` the first answer of the
 * credits route and then works with the page as a person would. The answers can be changed while a
 * test runs, which is how a failure turns into a success.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import type { OrganizationShowCredits } from '../../records/organization-records.ts';
import { openRoom as openOrganizationRoom } from './room.ts';

const route = '/organization-show-credits/exit-sign';

/**
 * One accepted request at revision 4. `canResolve` is true, yet accepting must not be offered,
 * since the credit is neither pending nor stale.
 */
const credits: OrganizationShowCredits = {
  credits: [],
  canPropose: true,
  choices: [{ id: 'library', name: 'Loud Library' }],
  requests: [
    {
      id: 'c1',
      organizationId: 'library',
      role: 'presenter',
      state: 'accepted',
      reason: '',
      revision: 4,
      canResolve: true,
      date: '2027-03-01',
    },
  ],
  revision: 'r1',
  date: '2027-03-01',
};

/**
 * The panel's code is loaded on demand, so `ready` has to finish before `mountShow` can be called.
 */
const open = async (answer: unknown) => {
  const page = madeUpShell({ [route]: answer, [`POST ${route}`]: {} });
  page.open(openOrganizationRoom);
  const panel = await page.shell.screen('organizerCredits').ready();
  await panel.mountShow(page.main, 'exit-sign');
  const reason = (form: string) => page.main.querySelector(`[data-org-form="${form}"] textarea`) as HTMLTextAreaElement;
  return { ...page, panel, reason };
};

// A 403 leaves the place empty, without even a message, while a 503 shows the error and its
// button.
test('a refusal shows nothing; another failure can be retried', async () => {
  expect((await open(refusal(403, 'No.'))).main.textContent).toBe('');
  const { main, answers } = await open(refusal(503, 'Down.'));
  expect(main.textContent).toContain('Organizer credits could not load.');
  answers[route] = credits;
  main.querySelector('button')?.click();
  await vi.waitFor(() => expect(main.textContent).toContain('Loud Library · accepted'));
  // The error is gone, and an accepted credit shows no accept button.
  expect(main.textContent).not.toMatch(/could not load|Accept reviewed credit/);
});

test('proposing again names the earlier request, and a neighbour’s typing outlasts the save and a new drawing of the page', async () => {
  const { main, panel, reason, writes, shell } = await open(credits);
  // The proposal form sits in a closed fold, and its fields cannot be filled until that is open.
  for (const fold of main.querySelectorAll('summary')) fold.click();
  await userEvent.fill(reason('decision'), 'Half a thought');
  await userEvent.fill(reason('propose'), 'Posters');
  reason('propose').form?.requestSubmit();
  await vi.waitFor(() => expect(shell.toast).toHaveBeenCalledWith('Saved.'));
  // The 4 is the revision of request `c1`, found through the chosen organization.
  expect(writes()).toEqual([
    { organizationId: 'library', role: 'co_promoter', reason: 'Posters', revision: 'r1', previousRevision: 4 },
  ]);
  expect([reason('propose').value, reason('decision').value]).toEqual(['', 'Half a thought']);

  // Leaving and emptying the page removes the old form altogether, so the half-typed note can only
  // come back from what was kept outside it.
  panel.leave();
  main.replaceChildren();
  await panel.mountShow(main, 'exit-sign');
  expect(reason('decision').value).toBe('Half a thought');
});
