/*
 * Checks the access page in a real browser, with a made-up shell in place of the server. Each test
 * opens the page with `open`, which lays a few changes over one basic view, then uses the forms as
 * a member would. Where a test replaces `answers['/access']` after opening, it changes what the
 * next reading of the page will find. `writes()` lists what was sent, so its length shows whether
 * a second press sent a change again or only led to a fresh reading.
 */
import { expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import type { AccessGrant, AccessInvitation, AccessView } from '../../records/access-records.ts';
import { openRoom as openSettingsRoom } from './room.ts';

/**
 * Neither `mine` nor `canCancel` is set, so this invitation is drawn without buttons although it
 * is pending. A test that needs them sets `mine` itself.
 */
const invitation: AccessInvitation = {
  id: 'i1',
  revision: 1,
  data: { action: 'door', reason: 'Season crew' },
  recipient: 'Nell',
  scopeLabel: 'All shows',
  state: 'pending',
  grantorName: 'Sol',
  expires: '2027-01-02T20:00:00Z',
  mine: false,
  canCancel: false,
};
/**
 * Already revoked, so no removal form is drawn even though `canRevoke` is true. Tests of the
 * removal set the state to active.
 */
const grant: AccessGrant = {
  id: 'g1',
  person: 'Nell',
  label: 'Door',
  state: 'revoked',
  scopeLabel: 'All shows',
  grantorName: 'Sol',
  created: '2026-12-02T20:00:00Z',
  expires: '',
  reason: 'Season crew',
  canRevoke: true,
};
/**
 * The id of the scope contains a '|' itself, which makes the option's value 'page|artist|7'. The
 * legacy right for '*' is the one that the page shows as global.
 */
const view: AccessView = {
  canGrant: true,
  admin: false,
  people: [{ id: 'u1', name: 'Nell', username: 'nell' }],
  grantActions: { door: 'Door' },
  actions: { door: 'Door' },
  scopes: [{ type: 'page', id: 'artist|7', name: 'Marrow' }],
  invitations: [invitation],
  grants: [grant],
  assignments: [],
  legacy: [{ capability: 'attendance_review', event_id: '*' }],
};

/**
 * `answers` is spread last, so a test can replace the empty reply to 'POST /access' with a
 * refusal.
 */
const open = async (more: Partial<AccessView>, answers = {}) => {
  const made = madeUpShell({ '/access': { ...view, ...more }, 'POST /access': {}, ...answers });
  made.open(openSettingsRoom);
  await made.page(() => made.shell.screen('access').call('page'));
  // The forms sit in folds, and fields in a closed fold can't be filled in or clicked.
  for (const fold of made.main.querySelectorAll('details')) fold.open = true;
  return made;
};

const apply = async (main: HTMLElement, reason: string) => {
  // The values are set directly, without going through the search that belongs to these fields.
  for (const [name, value] of Object.entries({ userId: 'u1', action: 'door', scope: 'page|artist|7' }))
    (main.querySelector(`select[name=${name}]`) as HTMLSelectElement).value = value;
  // The search boxes stay empty here. While they are required, the browser would refuse to submit
  // the form.
  for (const query of main.querySelectorAll('[data-crew-query]')) query.removeAttribute('required');
  await screen.getByLabelText('Why this access is needed').fill(reason);
  const reviewed = main.querySelector('[data-access-form=grant] [data-consent]') as HTMLInputElement;
  // The form may be applied twice in one test, and a second click would take the tick away again.
  if (!reviewed.checked) await userEvent.click(reviewed);
  await userEvent.click(screen.getByRole('button', { name: 'Apply reviewed access' }));
};

test('access is given where it was chosen; without a date it does not end', async () => {
  const { main, writes } = await open({});
  await apply(main, 'Season crew');
  await vi.waitFor(() => expect(writes()).toHaveLength(1));
  // Compares only the fields named here, so the request id may be there as well. 'invite' is what
  // the form has chosen from the start.
  expect(writes()[0]).toMatchObject({
    operation: 'invite',
    scope: 'page|artist|7',
    scopeType: 'page',
    scopeId: 'artist|7',
    expires: '',
  });
});

test('a right that may have been given is on the page before it is given again', async () => {
  const { answers, main, writes } = await open({}, { 'POST /access': refusal(504, 'No answer.') });
  await apply(main, 'Season crew');
  await vi.waitFor(() => expect(main.textContent).toContain('No answer.'));
  // Set between the two attempts: the refused change was saved after all, and the next reading
  // shows it.
  answers['/access'] = { ...view, grants: [{ ...grant, reason: 'Just given' }] };
  await apply(main, 'Season crew, corrected');
  await vi.waitFor(() => expect(main.textContent).toContain('may have been saved'));
  expect(main.textContent).toContain('Just given');
  // The second press sent nothing. It led to a new reading, which shows the right that may exist
  // already.
  expect(writes()).toHaveLength(1);
});

test('a right that may have been removed is not shown as active any more', async () => {
  // With this as the only grant and `canGrant` off, the removal form is the only form on the page,
  // so the plain search for `[data-consent]` finds its checkbox.
  const active: AccessGrant = { ...grant, state: 'active' };
  const { answers, main, writes } = await open(
    { canGrant: false, grants: [active] },
    { 'POST /access': refusal(504, 'No answer.') },
  );
  const remove = async (reason: string) => {
    await screen.getByLabelText('Reason').fill(reason);
    const reviewed = main.querySelector('[data-consent]') as HTMLInputElement;
    if (!reviewed.checked) await userEvent.click(reviewed);
    await userEvent.click(screen.getByRole('button', { name: 'Remove access' }));
  };
  await remove('Season over');
  await vi.waitFor(() => expect(main.textContent).toContain('No answer.'));
  // The basic view holds just the revoked grant, so after the new reading there is no form left.
  answers['/access'] = { ...view, canGrant: false };
  await remove('The season is over');
  await vi.waitFor(() => expect(main.querySelector('[data-access-form]')).toBeNull());
  expect(writes()).toHaveLength(1);
});

test('only what can still be done is offered', async () => {
  const { main } = await open({ canGrant: false });
  expect(main.querySelectorAll('form')).toHaveLength(0);
  expect(main.textContent).toContain('attendance review · global');
});

test('an invitation that changed meanwhile can be answered after all', async () => {
  const mine = { ...invitation, mine: true };
  const { answers, main, writes } = await open(
    { canGrant: false, invitations: [mine] },
    { 'POST /access': refusal(409, 'Changed.') },
  );
  // The page was drawn with revision 1, while the next reading gives 2. The first press is refused
  // with 409, and the second has to send the new number.
  answers['/access'] = { ...view, canGrant: false, invitations: [{ ...mine, revision: 2 }] };
  // Looked up anew for each press, since the page is drawn again in between. 'Accept access' comes
  // before 'Decline', so the first button is the right one.
  const accept = () => main.querySelector<HTMLElement>('[data-access-form] button')?.click();
  accept();
  await vi.waitFor(() => expect(main.textContent).toContain('Changed.'));
  accept();
  await vi.waitFor(() =>
    expect(writes().at(-1)).toMatchObject({
      operation: 'accept',
      id: 'i1',
      revision: 2,
      requestId: expect.any(String),
    }),
  );
});
