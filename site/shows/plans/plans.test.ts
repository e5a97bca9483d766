/*
 * Drives the plans room in a browser as a member would: buttons are pressed by their names and the
 * results read from the page, the dialog and the toasts. `open` builds a shell with made-up
 * answers, signed in as `juno`, and draws the saved shows. Tests replace entries in `answers` on
 * the way to make the server fail or change its mind, and `writes` and `calls` tell what was sent.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { html } from '../../kit/markup.ts';
import type { Visit } from '../../kit/room.ts';
import type { Session } from '../../records/session-records.ts';
import type { CalendarOptions, SavedShows } from '../../records/show-answers.ts';
import { devicePlans } from '../shared/device-plans.ts';
import { undoSave } from '../undo-save.ts';
import { openRoom as openPlansRoom } from './plans-room.ts';

const member = (id: string) => ({ user: { id }, profile: { username: id } }) as unknown as Session;

/**
 * Neither group is listed in the order in which the page has to show it, so the sorting is tested
 * too.
 */
const saved: SavedShows = {
  events: [
    { id: 'b', title: 'B', date: '2027-02-01', planGroup: 'upcoming' },
    { id: 'a', title: 'A', date: '2027-01-01', planGroup: 'upcoming' },
    { id: 'old', title: 'Old', date: '2025-01-01', planGroup: 'past' },
    { id: 'late', title: 'Late', date: '2026-01-01', planGroup: 'past' },
  ],
  counts: { upcoming: 2, past: 2, changed: 0 },
  unavailableCount: 1,
  unavailable: [{ id: 'gone' }],
};

const options: CalendarOptions = {
  subscriptions: [],
  public: {
    scenes: [{ id: 'scene-morvane', name: 'Morvane' }],
    genres: ['Punk & Ska'],
    venues: [],
    promoters: [],
    feed: 'https://k-x.example/calendars/public.ics',
    embed: 'https://k-x.example/calendars/embed',
  },
};

/**
 * The answers of a test come last and replace the defaults. Keys are a path for reading, and a
 * method with a path for writing. The page is drawn with the given query before this returns.
 */
const open = async (answers: Parameters<typeof madeUpShell>[0] = {}, query = '') => {
  const made = madeUpShell({ '/saves': saved, '/calendar/options': options, ...answers }, member('juno'));
  const room = made.open(openPlansRoom);
  const { dialog } = made.shell;
  await made.page(() => room.routes?.[0]?.draw({ query: new URLSearchParams(query) } as Visit) ?? html``);
  return {
    ...made,
    dialog,
    plans: made.shell.screen('plans'),
    press: (name: string) => userEvent.click(screen.getByRole('button', { name, exact: true })),
    said: (root: Element = dialog) => root.querySelector('[data-plans-status]')?.textContent,
  };
};

/**
 * Writes the saves as a visitor's device would hold them, before the page is opened.
 */
const keepOnDevice = (...ids: string[]) => localStorage.setItem('kx-device-saves:v1', JSON.stringify(ids));

// The undo bar sits outside the page that `open` draws, so it is removed by hand, along with the
// saves on the device.
beforeEach(() => {
  localStorage.clear();
  document.querySelector('.plans-undo')?.remove();
});

// Upcoming shows run from the nearest date, past ones from the latest. An unknown tab falls back
// to the upcoming shows. The way back is taken from `return` for the list of shows, while the
// address of a single event falls back to the member's page.
test.each([
  ['', 'Upcoming 2', ['A', 'B'], '#/me'],
  ['tab=past&return=%23%2Fshows%3Fq%3Dska', 'Past 2', ['Late', 'Old'], '#/shows?q=ska'],
  ['tab=gone&return=%23%2Fevent%2Fa', 'Upcoming 2', ['A', 'B'], '#/me'],
  ['tab=changed', 'Cancelled / rescheduled 0', ['No cancelled or rescheduled saved shows'], '#/me'],
])('the saved shows at “%s”', async (query, tab, rows, back) => {
  const { main } = await open({}, query);
  expect(main.querySelector('[aria-current]')?.textContent).toBe(tab);
  expect([...main.querySelectorAll('h3')].map(({ textContent }) => textContent)).toEqual(rows);
  expect(main.querySelector('.kx-back')?.getAttribute('href')).toBe(back);
});

test('saves move from the device in slices, and only those that the server took', async () => {
  keepOnDevice(...Array.from({ length: 450 }, (_, at) => `show-${at}`));
  // This server takes all but the first id of each slice. The 450 saves go out as 200, 200 and 50,
  // of which 199, 199 and 49 are taken: 447 in all.
  const { press, writes, shell } = await open({
    'POST /plans/merge': ({ ids }: { ids: string[] }) => ({ merged: ids.slice(1).map((original) => ({ original })) }),
  });
  await press('Review device saves');
  await expect.poll(() => shell.toast.mock.calls[0]?.[0]).toMatch(/^447 device saves added privately\./);
  expect(writes().map(({ expectedUserId, ids }) => [expectedUserId, ids.length, ids[0]])).toEqual([
    ['juno', 200, 'show-0'],
    ['juno', 200, 'show-200'],
    ['juno', 50, 'show-400'],
  ]);
  // The first id of each slice was not confirmed and must still be on the device.
  expect(devicePlans().ids).toEqual(['show-0', 'show-200', 'show-400']);
});

test('saves stay on the device when somebody else has signed in, and when the server fails', async () => {
  keepOnDevice('a');
  const { press, shell, answers, said, main } = await open({ 'POST /plans/merge': refusal(503, 'The line is busy.') });
  await press('Review device saves');
  await expect.poll(() => said(main)).toBe('The line is busy.');
  // The server now knows another member than the page does. Nothing may be merged until the member
  // has seen whose account it is.
  answers['/session'] = member('rafa');
  await press('Review device saves');
  await expect.poll(() => said(main)).toBe('Your account changed. Review the device saves again.');
  expect(main.querySelector('.plans-device')?.textContent).toContain('@rafa');
  // Forgets the calls so far, so that the check at the end concerns the last press alone.
  shell.refresh.mockClear();
  // The account changes while the merge is under way. Although the answer names `a` as merged, it
  // belongs to the earlier member, so the save stays and there is neither a refresh nor a toast.
  answers['POST /plans/merge'] = () => {
    shell.state.session = member('juno');
    return { merged: [{ original: 'a' }] };
  };
  await press('Review device saves');
  await expect.poll(() => shell.userId()).toBe('juno');
  expect([devicePlans().ids, shell.refresh.mock.calls, shell.toast.mock.calls]).toEqual([['a'], [], []]);
});

test('a plan that changed elsewhere is looked at and saved again; closing asks first', async () => {
  let held: object | undefined;
  const { plans, press, dialog, writes, shell } = await open({
    '/plans/a/going': () => ({ plan: held }),
    'PUT /plans/a/going': ({ revision }: { revision: number }) =>
      revision === 3 ? {} : refusal(409, 'Your plan changed.')(),
  });
  await plans.call('going', 'a');
  await userEvent.click(screen.getByLabelText('I’m going'));
  await userEvent.selectOptions(screen.getByLabelText('Who can see this Going plan?'), 'everyone');
  // The member declines to discard the choice, so Escape must leave the dialog open.
  const ask = vi.spyOn(window, 'confirm').mockReturnValue(false);
  await userEvent.keyboard('{Escape}');
  expect([ask.mock.calls, dialog.open]).toEqual([[['Discard this unsaved Going choice?']], true]);
  // Another window saved revision 3 meanwhile. The form was opened at 0, so the first save is
  // refused.
  held = { going: false, audience: 'followers', revision: 3 };
  await press('Save Going choice');
  await expect.poll(() => dialog.querySelector('.form-error')?.textContent).toContain('Your plan changed.');
  await press('Save Going choice');
  await expect.poll(() => dialog.open).toBe(false);
  // The second save carries the new revision, but still the member's own choices and not the
  // `followers` that was read with it.
  expect(writes()).toEqual([
    { revision: 0, going: true, audience: 'everyone' },
    { revision: 3, going: true, audience: 'everyone' },
  ]);
  expect(shell.toast).toHaveBeenCalledWith('Going choice saved. Saves, tickets and attendance are unchanged.');
});

test('a secret link is shown whatever else fails, and leaves the page with its window', async () => {
  const { plans, press, answers, dialog, said, writes } = await open({
    'POST /calendar/subscriptions': { url: 'https://k-x.example/calendars/private/1.ics' },
  });
  await plans.call('calendar');
  await press('Subscribe to my saved shows');
  await userEvent.click(screen.getByLabelText('I understand'));
  // The link is created, but reading the list afterwards fails. The address must still be shown,
  // as this answer is where the page gets it from.
  answers['/calendar/options'] = refusal(503, 'The line is busy.');
  await press('Create private subscription');
  await expect.poll(() => said()).toBe('The line is busy.');
  expect(writes()[0]).toMatchObject({ label: 'My saved shows', privacyConfirmed: true });
  expect(dialog.querySelector<HTMLInputElement>('[data-calendar-link]')?.value).toMatch(/1\.ics$/);
  expect(screen.getByRole('link', { name: 'Open calendar app' }).element().getAttribute('href')).toMatch(/^webcal:/);
  // Closing empties the dialog, so the private address does not stay in the document.
  dialog.close();
  await expect.poll(() => dialog.textContent).toBe('');
});

test('a link that was created before is not shown again; a revoked one is told as revoked', async () => {
  const link = { id: 'l1', label: 'Phone', state: 'active' as const, created: '2026-12-01T12:00:00Z' };
  // An answer without a `url` stands for a link that was created by an earlier request. The
  // address cannot be shown, so the message has to say so.
  const { plans, press, answers, dialog, said } = await open({
    'POST /calendar/subscriptions': {},
    'DELETE /calendar/subscriptions/l1': {},
  });
  await plans.call('calendar', 'a');
  await press('Subscribe to my saved shows');
  await userEvent.click(screen.getByLabelText('I understand'));
  answers['/calendar/options'] = { ...options, subscriptions: [link] };
  await press('Create private subscription');
  await expect.poll(() => said()).toMatch(/^This link was already created\./);
  // Revoking succeeds while the reading after it fails. The row must read "Revoked" all the same,
  // without a fresh list.
  answers['/calendar/options'] = refusal(503, 'The line is busy.');
  await press('Revoke link');
  await expect.poll(() => said()).toMatch(/^Link revoked\./);
  expect(dialog.querySelector('.rows')?.textContent).toMatch(/^\s*PhoneRevoked · /);
});

test('public calendar addresses hold only what was chosen', async () => {
  const { plans, press, dialog } = await open();
  // The space in the id shows that it is encoded: `a b` becomes `a+b`, and the `&` in the genre
  // becomes `%26`. Venues and promoters have no options here and leave no parameter.
  await plans.call('calendar', 'a b');
  await press('Public calendars / embed');
  await userEvent.selectOptions(screen.getByLabelText('Genre'), 'Punk & Ska');
  await press('Show calendar links');
  const value = (name: string) => dialog.querySelector<HTMLInputElement>(`[name=${name}]`)?.value;
  await expect
    .poll(() => value('publicFeed'))
    .toBe('https://k-x.example/calendars/public.ics?event=a+b&scene=scene-morvane&genre=Punk+%26+Ska');
  // The embed code is markup, so the `&` between parameters is written as `&amp;` there, unlike in
  // the plain feed address.
  expect(value('embedCode')).toContain('embed?event=a+b&amp;scene=scene-morvane&amp;genre=Punk+%26+Ska"');
});

test('an undo that fails after its bar has gone still says so; one for somebody else sends nothing', async () => {
  // Replaced once the request arrives, so the test decides when it fails.
  let fail = (): void => {};
  const { press, shell, calls } = await open({
    'POST /save': () =>
      new Promise((_, reject) => {
        fail = () => reject(new Error('The line is busy.'));
      }),
  });
  undoSave(shell, 'a', true);
  await press('Undo');
  // The second bar takes the place of the first, whose request is still open. Its failure has no
  // bar to be shown in any more and has to become a toast.
  undoSave(shell, 'b', false);
  expect(document.querySelectorAll('.plans-undo')).toHaveLength(1);
  fail();
  await expect.poll(() => shell.toast).toHaveBeenCalledWith('The line is busy.');
  // The remaining bar was made for `juno`. Pressed under another account it just goes away, so the
  // one `POST /save` is still that of the first undo.
  shell.state.session = member('rafa');
  await press('Undo');
  await expect.poll(() => document.querySelector('.plans-undo')).toBeNull();
  expect(calls().filter((call) => call === 'POST /save')).toHaveLength(1);
});
