/*
 * Runs the settings room against a made-up shell whose answers are looked up by address, with the
 * method in front for writes. Each test opens one tab, fills in or presses what a member would,
 * and then reads three things: what stands on the page, what was written, and what the shell was
 * told. The answers can be replaced while a test runs, and that is how a change made elsewhere, or
 * a second try that succeeds, is played out.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import type { AccountPreferences } from '../../records/account-records.ts';
import type { SessionUser } from '../../records/session-records.ts';
import { openRoom as openSettingsRoom } from './room.ts';

const user: SessionUser = { id: 'u1', username: 'nell', email: 'nell@example.org', verified: true, permissions: [] };
/**
 * Revision 3 is what the page starts from; tests that play a change made elsewhere answer with
 * revision 4.
 */
const preferences: AccountPreferences = {
  revision: 3,
  privacy: 'private',
  sharing: {
    plans: 'followers',
    attendance: 'followers',
    book: 'everyone',
    follows: 'everyone',
    media: 'everyone',
    tags: 'everyone',
    activity: 'everyone',
  },
  blocked: [],
  connections: [],
};

/**
 * Answers given by a test are spread after the default, so a test can replace the preferences as
 * well as add writes. The page is drawn before this returns, so controls can be looked up at once.
 */
const open = async (tab: string, answers = {}, who = user) => {
  const made = madeUpShell({ '/account/preferences': preferences, ...answers }, { user: who });
  made.open(openSettingsRoom);
  await made.page(() => made.shell.screen('settings').call('page', tab));
  return {
    ...made,
    // Looked up anew at each call, because a redrawn page holds different elements than before.
    choice: (name: string) => made.main.querySelector(`select[name=${name}]`) as HTMLSelectElement,
    press: (name: string) => userEvent.click(screen.getByRole('button', { name })),
  };
};
afterEach(() => vi.restoreAllMocks());

test('a conflict shows the newest settings around the member’s own, ready to be saved', async () => {
  const { answers, choice, main, press, writes } = await open('visibility', {
    'POST /account/preferences': refusal(409, 'Changed elsewhere.'),
  });
  await userEvent.selectOptions(choice('book'), 'only_you');
  // Set after the member has chosen but before the save, so the page still holds revision 3 while
  // the server already has 4 and a different attendance.
  answers['/account/preferences'] = {
    ...preferences,
    revision: 4,
    sharing: { ...preferences.sharing, attendance: 'only_you' },
  };
  await press('Save these settings');
  await vi.waitFor(() => expect(main.querySelector('.form-error')?.textContent).toContain('Changed elsewhere.'));
  // The book is the member's unsaved choice and attendance is the newer stored one: both have to
  // be there after the refusal.
  expect([choice('book').value, choice('attendance').value]).toEqual(['only_you', 'only_you']);

  answers['POST /account/preferences'] = {};
  await press('Save these settings');
  await vi.waitFor(() => expect(main.querySelector('[data-saved-note]')?.textContent).toBe('Settings saved.'));
  // The revision is text because it comes out of a hidden field. The sharing holds three of the
  // seven sections, the ones this form shows, so the other four are not sent along.
  expect(writes().at(-1)).toEqual({
    revision: '4',
    privacy: 'private',
    sharing: { plans: 'followers', attendance: 'only_you', book: 'only_you' },
  });
});

test('blocking somebody asks before unsaved choices are dropped', async () => {
  const { calls, choice, press, main } = await open('visibility', { 'POST /account/blocks': {} });
  const ask = vi.spyOn(window, 'confirm').mockReturnValue(false);
  await userEvent.selectOptions(choice('plans'), 'everyone');
  await screen.getByLabelText('Username').fill('@rex');
  await press('Block account');
  expect(ask).toHaveBeenCalledWith('Block this account and discard your unsaved visibility changes?');
  // The refusal to confirm has to stop the request itself, and the choice for the plans has to
  // survive it.
  expect(calls()).not.toContain('POST /account/blocks');
  expect(choice('plans').value).toBe('everyone');
  ask.mockReturnValue(true);
  await press('Block account');
  await vi.waitFor(() => expect(main.querySelector('[data-saved-note]')?.textContent).toBe('Settings saved.'));
  // The reload after blocking brings back the stored value, so the unsaved "everyone" gives way to
  // "followers".
  expect(choice('plans').value).toBe('followers');
});

test('a link that changed elsewhere meanwhile can be taken away on the next try', async () => {
  const connections = [{ provider: 'zine', purpose: '', state: '', url: 'https://zine.example/' }];
  const { answers, press, shell, writes } = await open('connections', {
    '/account/preferences': { ...preferences, connections },
    'POST /account/preferences': refusal(409, 'Changed elsewhere.'),
  });
  // The first press is refused, and by then the newer preferences are there to be read.
  answers['/account/preferences'] = { ...preferences, connections, revision: 4 };
  await press('Disconnect link');
  await vi.waitFor(() => expect(shell.toast).toHaveBeenCalledWith('Changed elsewhere.'));
  answers['POST /account/preferences'] = {};
  await press('Disconnect link');
  // Here the revision is a number, unlike in the form above, and it must be the 4 that was read
  // after the refusal.
  await vi.waitFor(() => expect(writes().at(-1)).toEqual({ revision: 4, disconnect: 'zine' }));
});

test('a saved password counts as saved when only the reload fails', async () => {
  const { shell, press } = await open('account', { 'POST /settings': {} });
  await screen.getByRole('textbox', { name: 'Current password' }).fill('a long enough one');
  // Fails once only, so the write goes through and just the refresh after it breaks.
  shell.refresh.mockRejectedValueOnce(new Error('Gone.'));
  await press('Save these settings');
  await vi.waitFor(() => expect(shell.toast).toHaveBeenLastCalledWith(expect.stringMatching(/^Saved, but the page/)));
});

test('a test account changes nothing but whether it is open', async () => {
  // The unknown tab falls back to the account tab, so this checks that path too.
  const { writes, press } = await open('no-such-tab', { 'POST /settings': {} }, { ...user, testAccount: true });
  await screen.getByRole('textbox', { name: 'Current password' }).fill('a long enough one');
  await userEvent.click(screen.getByLabelText('Disable my account and hide my profile'));
  await press('Save these settings');
  // The whole list is compared: one write, with no email and no new password in it.
  await vi.waitFor(() => expect(writes()).toEqual([{ currentPassword: 'a long enough one', disable: true }]));
});

test('an account is deleted only when its owner says so, and then nothing of it stays', async () => {
  const { calls, main, press, shell } = await open('data', { 'POST /delete-account': {} });
  // The deletion form is folded away, and its fields have to be open before they can be filled.
  main.querySelector('details')?.setAttribute('open', '');
  await screen.getByRole('textbox', { name: 'Current password' }).fill('a long enough one');
  await screen.getByLabelText('Type your username exactly').fill('nell');
  await press('Permanently delete my account');
  await expect.element(screen.getByText('Confirm permanent account deletion first.')).toBeVisible();
  expect(calls()).not.toContain('POST /delete-account');
  await userEvent.click(screen.getByLabelText('I understand this permanently deletes my account'));
  await press('Permanently delete my account');
  await vi.waitFor(() => expect(shell.go).toHaveBeenCalledWith('#/me'));
  // Leaving the page is not enough: the session must be emptied as well.
  expect(shell.state.session).toEqual({});
});
