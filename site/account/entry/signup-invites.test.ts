/*
 * Drives the signup invite dialog, and the markup of the entry page, in a browser against a
 * made-up shell that answers from a table. A key of that table is the path of a read, or "POST"
 * and the path for a write, and a test may replace an answer halfway to let the list move on. The
 * dialog is opened from a button, operated by labels and roles, and judged by its status line, by
 * the recorded writes and by where typing and focus end up.
 */
import { expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { fill, html } from '../../kit/markup.ts';
import { lookFirstMessage } from '../../kit/sync/request-ids.ts';
import type { SignupInvite, SignupInviteView } from '../../records/account-records.ts';
import { openRoom as openAccountRoom } from '../room.ts';
import { signupInviteButton } from '../shared/signup-invite-button.ts';
import { inviteEntryMarkup } from './signup-invite-entry.ts';
import { createSignupInvitesUI } from './signup-invites.ts';

/**
 * The list shows a withdraw button because `mayWithdraw` is set. Revision 2 is what that button
 * sends, until the conflict test raises the stored one to 3.
 */
const invite: SignupInvite = {
  id: 'i1',
  email: 'crew@example.org',
  revision: 2,
  status: 'sent',
  source: 'Staffing',
  expires: '2027-01-02T20:00:00Z',
  mayResend: true,
  mayWithdraw: true,
  history: [],
};
const view: SignupInviteView = { configured: true, sources: ['staffing', 'shift'], items: [invite] };

/**
 * Puts two openers on the page. The first stands outside any form and so has no show; the second
 * takes "show 1" and "door" from the fields around it. The space in that id is deliberate work for
 * the escaping: the list is answered only under `show=show%201`.
 */
const open = (answers: Record<string, unknown>) => {
  const made = madeUpShell(answers);
  made.open(openAccountRoom);
  const ui = createSignupInvitesUI(made.shell);
  fill(
    made.main,
    html`${signupInviteButton('shift')}<form><input name="eventId" value="show 1"><select name="role"><option>door</option></select>${signupInviteButton('shift')}</form>`,
  );
  const buttons = [...made.main.querySelectorAll<HTMLElement>('[data-signup-invite]')] as [HTMLElement, HTMLElement];
  // `window` is a function because the dialog comes and goes during a test, so each check has to
  // look it up again.
  return { ...made, ui, buttons, window: () => document.querySelector('.invite-dialog') };
};

test('a tool without a show asks for one, once', async () => {
  const { ui, buttons, main, window } = open({ '/workspace/signup-invites?show=s1': view });
  await ui.open(buttons[0]);
  // The second try finds the note right after the button and leaves it, so the text matches once
  // and not twice.
  await ui.open(buttons[0]);
  expect(main.textContent?.match(/Choose a show first\./g)).toHaveLength(1);
  expect(window()).toBeNull();
  // A show on the button itself is enough without a form, and opening the dialog then takes the
  // note away.
  buttons[0].dataset.inviteShow = 's1';
  await ui.open(buttons[0]);
  expect(window()).not.toBeNull();
  expect(main.textContent).not.toContain('Choose a show first.');
});

test('an invite goes out for the show and role of the form, and its window gives the focus back', async () => {
  const { ui, buttons, writes, window } = open({
    '/workspace/signup-invites?show=show%201': view,
    'POST /workspace/signup-invites': { message: 'On its way.' },
  });
  buttons[1].focus();
  await ui.open(buttons[1]);
  expect(window()?.textContent).toContain('Intended role · Door crew');
  await screen.getByLabelText('Recipient email').fill('new@example.org');
  await userEvent.click(screen.getByRole('button', { name: 'Send signup invite' }));
  await vi.waitFor(() => expect(window()?.querySelector('[data-invite-status]')?.textContent).toBe('On its way.'));
  // The view names no show of its own here, so `showId` is the one the dialog was opened for.
  expect(writes()[0]).toEqual({
    action: 'send',
    source: 'shift',
    role: 'door',
    email: 'new@example.org',
    showId: 'show 1',
    requestId: expect.any(String),
  });
  // The form was reset and marked as saved after the send, so no question about an unsent invite
  // holds the window open.
  await userEvent.click(screen.getByRole('button', { name: 'My work' }));
  expect(window()).toBeNull();
  expect(document.activeElement).toBe(buttons[1]);
});

test('an invite whose answer was lost is not sent to a second address unseen', async () => {
  const { ui, buttons, writes, window } = open({
    '/workspace/signup-invites?show=show%201': view,
    'POST /workspace/signup-invites': refusal(503, 'Out of service.'),
  });
  await ui.open(buttons[1]);
  const email = screen.getByLabelText('Recipient email');
  const send = async (address: string, told: string) => {
    await email.fill(address);
    await userEvent.click(screen.getByRole('button', { name: 'Send signup invite' }));
    await vi.waitFor(() => expect(window()?.querySelector('[data-invite-status]')?.textContent).toBe(told));
  };
  await send('new@example.org', 'Out of service.');
  // Both sends share one request name, and the first may have gone through, so another address is
  // held back with a message instead of a second write.
  await send('newer@example.org', lookFirstMessage);
  expect(writes()).toHaveLength(1);
  // A failed send returns before the list is redrawn, and the form is reset only after a success.
  await expect.element(email).toHaveValue('newer@example.org');
});

test('an address that is being typed stays when another invite is withdrawn', async () => {
  const { ui, buttons, window } = open({
    '/workspace/signup-invites?show=show%201': view,
    'POST /workspace/signup-invites': { message: 'Withdrawn.' },
  });
  await ui.open(buttons[1]);
  await screen.getByLabelText('Recipient email').fill('new@example.org');
  // The withdraw button lies in the fold of the invite, which must be open before it can be
  // clicked.
  window()?.querySelector('details')?.setAttribute('open', '');
  await userEvent.click(screen.getByRole('button', { name: 'Withdraw link' }));
  await vi.waitFor(() => expect(window()?.querySelector('[data-invite-status]')?.textContent).toBe('Withdrawn.'));
  // The withdrawal redraws the whole dialog body, so the address survives only by being kept and
  // restored around that.
  await expect.element(screen.getByLabelText('Recipient email')).toHaveValue('new@example.org');
});

test('the window goes with the page that it was opened on', async () => {
  const { ui, buttons, window } = open({ '/workspace/signup-invites?show=show%201': view });
  await ui.open(buttons[1]);
  expect(window()).not.toBeNull();
  location.hash = '#/elsewhere';
  await vi.waitFor(() => expect(window()).toBeNull());
  // An opener that has left the page opens nothing, as its form and show are gone with it.
  buttons[1].remove();
  await ui.open(buttons[1]);
  expect(window()).toBeNull();
});

test('an invite that changed meanwhile is shown anew, so that it can be withdrawn after all', async () => {
  const { ui, buttons, answers, writes, window } = open({
    '/workspace/signup-invites?show=show%201': view,
    'POST /workspace/signup-invites': refusal(409, 'Somebody sent a fresh link.'),
  });
  await ui.open(buttons[1]);
  // Changed after the dialog has read the list: its button still sends revision 2 and meets the
  // 409, and the redraw that follows reads revision 3.
  answers['/workspace/signup-invites?show=show%201'] = { ...view, items: [{ ...invite, revision: 3 }] };
  const withdraw = async () => {
    window()?.querySelector('details')?.setAttribute('open', '');
    await userEvent.click(screen.getByRole('button', { name: 'Withdraw link' }));
  };
  await withdraw();
  await vi.waitFor(() => expect(window()?.textContent).toContain('Somebody sent a fresh link.'));
  // This presses the button of the redrawn list, which carries the new revision.
  await withdraw();
  await vi.waitFor(() => expect(writes().at(-1)).toMatchObject({ revision: 3 }));
});

// The last case is a state that the code doesn't know; it gets the same steps as "ready".
test.each([
  ['ready', false, ['Create an account', 'Sign in']],
  ['confirm_email', true, ['Open account status']],
  ['something new', false, ['Create an account', 'Sign in']],
])('an invite that is %s offers the next step', (state, signedIn, actions) => {
  const { main } = madeUpShell({});
  fill(main, inviteEntryMarkup(state as never, signedIn));
  expect([...main.querySelectorAll('.actions > *')].map(({ textContent }) => textContent)).toEqual(actions);
});
