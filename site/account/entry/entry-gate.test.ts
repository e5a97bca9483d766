/*
 * Draws the gate for accounts in different states and checks its headings, buttons, requests and
 * the page it leads to. `open` prepares the answers and the session, opens the room and draws its
 * gate; tests may then change the answers or the shell's state and render again. The last tests
 * skip the page and call the functions that remember and choose a destination. Drawing the gate
 * also remembers the current address, so storage and address are reset before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import type { EntryShow, EntryStatus } from '../../records/account-records.ts';
import type { Session, SessionUser } from '../../records/session-records.ts';
import { entryDestination, ownEntry, rememberEntry } from './entry-intent.ts';
import { openEntryRoom } from './entry-room.ts';

/**
 * The account is not approved unless `more` says otherwise. `more` comes last and replaces whole
 * properties, so an `admission` given there must be complete.
 */
const member = (entry: EntryStatus, more: Partial<Session> = {}): Session => ({
  user: { id: 'u1', username: 'nell', email: 'nell@example.org', verified: false, permissions: [] },
  admission: { approved: false },
  entry,
  ...more,
});
/**
 * Fourteen shows are two more than the gate lists. The first is postponed and the second a teaser,
 * so one list covers the limit, the postponement note and the shows that cannot be prepared.
 */
const shows: EntryShow[] = Array.from({ length: 14 }, (_, index) => ({
  id: `s${index}`,
  title: `Show ${index}`,
  date: '2027-01-08',
  teaser: index === 1,
  disrupted: index === 0,
  ...(index === 0 && { admissionState: 'postponed' }),
}));

/**
 * `answers` is spread last, so a test can replace the list of shows with a refusal. The gate is
 * handed over as a function, which lets a later `shell.render` draw it afresh from the current
 * state.
 */
const open = async (session: Session, answers = {}) => {
  const made = madeUpShell({ '/entry/shows': { shows }, ...answers }, session);
  const room = made.open(openEntryRoom);
  const gate = made.shell.screen('entry');
  await made.page(() => gate.call('gate'));
  return { ...made, room, text: (selector: string) => made.main.querySelector(selector)?.textContent };
};

beforeEach(() => {
  sessionStorage.clear();
  history.replaceState(null, '', '#/book');
});
// Runs after a failed test too, so a faked interval or clock cannot leak into the tests that
// follow.
afterEach(() => vi.useRealTimers());

// An undefined action means that the poster has no button at all. In the declined row the entry
// still says 'email_sent', but the denied admission takes precedence.
test.each<[string, Session, string, string | undefined]>([
  ['a visitor', {}, 'Join K.X Community', 'Create account'],
  ['an address to confirm', member({ state: 'email_needed' }), 'Confirm your email', 'Send confirmation link'],
  ['a link on its way', member({ state: 'email_sent', retryAfter: 9 }), 'Check your inbox', 'Resend in 9s'],
  [
    'a declined request, whatever else is known',
    member({ state: 'email_sent' }, { admission: { approved: false, status: 'denied' } }),
    'Account request declined',
    undefined,
  ],
  ['a restriction', member({ state: 'restricted' }), 'Account restricted', 'View review status'],
])('the gate tells %s what comes next', async (_, session, heading, action) => {
  // An empty list gives no first decision, so even the restricted account shows no decision block.
  // The gate asks for this list only when the account is restricted.
  const { text } = await open(session, { '/entry/moderation': { items: [] } });
  expect(text('h1')).toBe(heading);
  expect(text('.entry-poster .actions button')).toBe(action);
  expect(text('.entry-decision')).toBeUndefined();
});

test('the next twelve shows are listed; only those that are told can be prepared', async () => {
  const { main } = await open(member({ state: 'waiting_review' }));
  expect(main.querySelectorAll('.entry-shows li')).toHaveLength(12);
  // Thirteen fields for fourteen shows: the limit of twelve applies to the list, not to the
  // choices in the preparation form.
  expect(main.querySelectorAll('[name=shows]')).toHaveLength(13);
  expect(main.querySelector('.entry-postponed')?.textContent).toContain('New date unconfirmed');
});

test('shows that could not be read are said to be so, and no show that was chosen is dropped', async () => {
  const session = member({ state: 'waiting_review', preparation: { bio: 'hi', shows: ['s3'] } });
  const { main, text } = await open(session, { '/entry/shows': refusal(503, 'Not now.') });
  expect(text('.entry-shows')).toContain('The shows could not be loaded.');
  const form = main.querySelector<HTMLFormElement>('[data-entry-form=preparation]') as HTMLFormElement;
  // Saving sends whatever `shows` values the form holds. If s3 were missing while the list is
  // unavailable, the next save would erase that choice.
  expect(new FormData(form).getAll('shows')).toEqual(['s3']);
});

test('the wait for the next link counts down, also over a redraw', async () => {
  // The timers are faked before the room opens, because its countdown interval starts when the
  // gate's code is created. Faking `performance` as well keeps the interval and the stored ready
  // time on one clock, while `setTimeout` stays real.
  vi.useFakeTimers({ toFake: ['setInterval', 'performance'] });
  const { text, shell } = await open(member({ state: 'email_needed', retryAfter: 3 }));
  vi.advanceTimersByTime(1000);
  expect(text('[data-entry-cooldown]')).toBe('Resend in 2s');
  // The redraw computes the wait from the stored ready time: 3 seconds minus the 1 that has passed
  // gives 2. Starting again from `retryAfter` would show 3.
  await shell.render();
  expect(text('[data-entry-cooldown]')).toBe('Resend in 2s');
  vi.advanceTimersByTime(2000);
  expect(text('[data-entry-cooldown]')).toBe('Resend confirmation link');
  expect(document.querySelector('[data-entry-cooldown]:disabled')).toBeNull();
});

test('an updated introduction is saved before it is sent for review, and stays when that fails', async () => {
  const session = member({ state: 'changes_requested', preparation: { bio: 'hi', shows: [] } });
  const { answers, calls, sent, text } = await open(session, {
    'PUT /entry/preparation': refusal(503, 'Not now.'),
    'POST /entry/resubmit': {},
  });
  await userEvent.click(screen.getByText('Prepare while u wait'));
  const introduction = screen.getByLabelText('Introduction for K.X review');
  await userEvent.fill(introduction, 'I run the merch table.');
  const send = screen.getByRole('button', { name: 'Send updated introduction for review' });
  await userEvent.click(send);
  await vi.waitFor(() => expect(text('[data-entry-form=preparation] .form-error')).toBe('Not now.'));
  // The failed save ends the action before the resubmit request, so the old introduction is not
  // sent for review in place of the new one.
  expect(calls()).not.toContain('POST /entry/resubmit');
  expect((introduction.element() as HTMLTextAreaElement).value).toBe('I run the merch table.');

  // Echoes the request as the saved preparation, which is the shape the form puts into the
  // session.
  answers['PUT /entry/preparation'] = (body: object) => body;
  await userEvent.click(send);
  await vi.waitFor(() => expect(calls()).toContain('POST /entry/resubmit'));
  // Second from last, because the resubmit request has to follow the saved preparation.
  expect(sent.at(-2)?.body).toMatchObject({ bio: 'I run the merch table.', shows: [] });
});

test('a wrong password empties its field alone', async () => {
  const { main, text } = await open(member({ state: 'email_sent' }), {
    'POST /entry/email': refusal(401, 'Your current password is incorrect.'),
  });
  // The fields sit inside a closed fold and cannot be filled until it is open.
  main.querySelector('.entry-fold')?.setAttribute('open', '');
  const email = screen.getByLabelText('Email', { exact: true });
  const password = screen.getByLabelText('Current password', { exact: true });
  await userEvent.fill(email, 'nell@example.com');
  await userEvent.fill(password, 'a guess');
  await userEvent.click(screen.getByRole('button', { name: 'Update email & send link' }));
  await vi.waitFor(() => expect(text('[data-entry-form=email] .form-error')).toContain('is incorrect'));
  expect([email.element(), password.element()].map((field) => (field as HTMLInputElement).value)).toEqual([
    'nell@example.com',
    '',
  ]);
});

test('a confirmation link that is refused on a second try gives the way in back', async () => {
  const { answers, shell, text } = await open({}, { 'POST /verify': refusal(503, 'Out of service.') });
  shell.state.failedLink = { token: 't1' };
  await shell.render();
  const again = screen.getByRole('button', { name: 'Try confirmation again' });
  await userEvent.click(again);
  // A 503 does not settle whether the link is good, so the token stays and the button can be
  // pressed again.
  await vi.waitFor(() => expect(shell.state.failedLink).toEqual({ token: 't1' }));

  // A 400 is a final refusal of the link. The gate then stops offering a retry and shows the
  // ordinary way in, including creating an account.
  answers['POST /verify'] = refusal(400, 'Used.');
  await userEvent.click(again);
  await vi.waitFor(() => expect(shell.go).toHaveBeenCalledWith('#/account'));
  await shell.render();
  expect(text('h1')).toBe('Link expired or already used');
  expect(text('.entry-poster .actions')).toContain('Create account');
});

test('a link that confirms an address where nobody is signed in leads to signing in, not to a second account', async () => {
  const { shell, text } = await open({}, { 'POST /verify': { message: 'Email confirmed.' } });
  shell.state.failedLink = { token: 't1' };
  await shell.render();
  await userEvent.click(screen.getByRole('button', { name: 'Try confirmation again' }));
  await vi.waitFor(() => expect(shell.go).toHaveBeenCalledWith('#/me'));
  await shell.render();
  expect(text('h1')).toBe('Email confirmed');
  // The whole text is compared, so a second button such as 'Create account' would fail the test.
  expect(text('.entry-poster .actions')).toBe('Sign in');
});

// In the first row '#/book' is followed by three pages of the way in, and none of them replaces it
// as the remembered page.
test.each([
  ['the page that was asked for', ['#/book', '#/me', '#/login', '#/signup-invite'], '#/feed', '#/book'],
  ['the server’s choice', ['#/account-help'], '#/feed', '#/feed'],
  ['the shows, when the server names a page of the way in', [], '#/account', '#/shows'],
])('whoever comes in lands on %s', (_, visited, returnTo, landing) => {
  for (const hash of visited) {
    history.replaceState(null, '', hash);
    rememberEntry();
  }
  const session = member({ state: 'accepted', returnTo });
  expect(entryDestination(session)).toBe(landing);
  // The first call uses up the remembered page. In the first row the second call therefore gives
  // the server's '#/feed' where the first gave '#/book'.
  expect(entryDestination(session)).toBe(returnTo === '#/feed' ? '#/feed' : '#/shows');
});

test('nobody lands on the page that the member before them wanted', () => {
  const session = member({ state: 'accepted' });
  // Ties what is remembered to member u1. Asking for u2 then ignores '#/journal' and, with no
  // `returnTo` from the server, falls back to '#/shows'.
  ownEntry(session);
  rememberEntry('#/journal');
  expect(entryDestination({ ...session, user: { ...(session.user as SessionUser), id: 'u2' } })).toBe('#/shows');
});
