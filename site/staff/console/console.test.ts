/*
 * Runs the console's batch review, attendance editor, import notice, address forwarding and
 * check-in form without a server. Where requests are made, a made-up shell gets a table from route
 * to answer, and the test then reads the toast, the dialog or the drawn page. Both batch tests go
 * through `applying`, which opens the dialog, presses its button and records what the button said
 * during each request. The remaining tests stand alone, and the last one also fixes the date.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { fill } from '../../kit/markup.ts';
import type { BulkChange } from '../../records/console-records.ts';
import { leadsOnTo } from '../staff-desk-shell.ts';
import { createBulkReview } from './bulk-review.ts';
import { checkinFormMarkup } from './checkin-form.ts';
import { attendanceCorrectionForm, attendancePayload, mountAttendanceEditor } from './community-attendance.ts';
import { importAttentionMarkup } from './older-overview.ts';

/**
 * Ids follow the position, so a test can aim at a group: with groups of five, u0–u4 go first and
 * u5 opens the second.
 */
const batchOf = (length: number): BulkChange => ({
  action: 'account-review',
  items: Array.from({ length }, (_, at) => ({ userId: `u${at}`, status: 'approved' })),
});

/** Applies twelve changes, and returns the button's text during each request. */
const applying = async (answer: (items: BulkChange['items']) => object[]) => {
  const said: string[] = [];
  // The handler reads `pressed`, which is declared further down. That works because no request is
  // sent before the dialog's button has been found.
  const { shell } = madeUpShell({
    'POST /admin/bulk': ({ items }: BulkChange) => {
      said.push(pressed.textContent);
      return { results: answer(items) };
    },
  });
  // Reading the page again fails in both batch tests, so results must reach the dialog without it.
  shell.refresh.mockRejectedValue(new Error('The line is down.'));
  const bulk = createBulkReview(shell);
  const form = document.createElement('form');
  // 51 is one above the limit, and the refusal is thrown at once, before any request.
  expect(() => bulk.reviewBulk(batchOf(51), form)).toThrow('Choose 1 to 50 changes at once.');
  bulk.reviewBulk(batchOf(12), form);
  const pressed: HTMLButtonElement = shell.dialog.querySelector('[data-action=apply-bulk]') as HTMLButtonElement;
  // Two presses at the same moment must act as one. If the second also sent its groups, `said`
  // would hold more than the three texts expected below.
  await Promise.all([bulk.applyBulk(pressed), bulk.applyBulk(pressed)]);
  return { shell, said };
};

test('a batch goes in fives, and its refusals are listed even when the page cannot be read again', async () => {
  const { shell, said } = await applying((items) =>
    items.map(({ userId }) => (['u3', 'u11'].includes(`${userId}`) ? { ok: false, error: 'Gone.' } : { ok: true })),
  );
  // Twelve changes make groups of 5, 5 and 2, and the text names the group that is under way.
  expect(said).toEqual(['saving 1–5 / 12', 'saving 6–10 / 12', 'saving 11–12 / 12']);
  // u3 is refused in the first group and u11 in the last, so refusals are gathered across groups:
  // 12 − 2 = 10 saved.
  expect(shell.toast).toHaveBeenCalledWith('10 saved • 2 need review');
  expect([...shell.dialog.querySelectorAll('li')].map((line) => line.textContent)).toEqual(['u3Gone.', 'u11Gone.']);
});

test('a group that fails ends the batch', async () => {
  const { shell, said } = await applying((items) =>
    items[0]?.userId === 'u5' ? refusal(503, 'Try later.')() : items.map(() => ({ ok: true })),
  );
  // The second group starts with u5 and fails as a whole, so the third is not sent and only the
  // first five count as saved.
  expect(said).toHaveLength(2);
  expect(shell.dialog.textContent).toMatch(/5 changes confirmed saved before the interruption.*Try later/s);
});

test('the attendance editor shows the member chosen last, and sends hidden changes too', async () => {
  // Held back until member b is on the screen, to play an answer that arrives too late.
  const slow = Promise.withResolvers<object>();
  const { shell, main, page } = madeUpShell({
    '/admin/attendance?userId=a': () => slow.promise,
    '/admin/attendance?userId=b': { eventIds: ['s0', 'not-listed'] },
    '/admin/attendance?userId=c': refusal(503, 'Try later.'),
  });
  // s0 and s1 fall in 2024 and the other 50 in 2025, so a choice of year hides some of the shows.
  const events = Array.from({ length: 52 }, (_, at) => ({
    id: `s${at}`,
    title: `Show ${at}`,
    date: at < 2 ? '2024-05-01' : '2025-05-01',
  }));
  shell.state.adminOverview = { permissions: [], events };
  const members = ['a', 'b', 'c'].map((value) => ({ value, label: value }));
  await page(() => attendanceCorrectionForm(members, 'a', events));
  mountAttendanceEditor(main, shell);
  const form = main.querySelector('form') as HTMLFormElement;
  // Setting a value from code fires no event, so the change is dispatched by hand, and it bubbles
  // to reach listeners further up.
  const choose = (name: string, value: string) =>
    Object.assign(form.elements.namedItem(name) as Element, { value }).dispatchEvent(
      new Event('change', { bubbles: true }),
    );
  const press = (verb: string) => form.querySelector<HTMLElement>(`[data-attendance-action=${verb}]`)?.click();
  const count = () => form.querySelector('[data-attendance-count]')?.textContent;

  expect(() => attendancePayload(form)).toThrow('Wait for this member’s attendance');
  // Choosing the same member again has to count as a change.
  choose('userId', 'c');
  await vi.waitFor(() => expect(main).toHaveTextContent('Try later. Choose the member again to retry.'));
  expect((form.elements.namedItem('userId') as HTMLSelectElement).value).toBe('');
  choose('userId', 'b');
  // The answer for b also names a show that is not in the list. It is left out of the count, hence
  // 1 checked and not 2.
  await vi.waitFor(() => expect(count()).toBe('1 checked • 0 to add • 0 to revoke'));
  slow.resolve({ eventIds: [] });
  // A timer runs after the waiting promise callbacks, so a's late answer has been dealt with
  // before the next check.
  await new Promise((resolve) => setTimeout(resolve));

  press('check');
  // 51 to add, not 52, shows that s0 still counts as b's attendance and a's empty answer was
  // dropped. 51 is also one over the limit of 50, which disables the submit button.
  expect(count()).toBe('52 checked • 51 to add • 0 to revoke • apply at most 50 changes at a time');
  expect(form.querySelector('[type=submit]')).toBeDisabled();
  choose('attendanceYear', '2024');
  press('reset');
  press('uncheck');
  choose('attendanceYear', '2025');
  // Reset also undid the 50 additions hidden by the year 2024. Unchecking then touched s0 and s1,
  // but only s0 was attended, so one removal is left, and it is sent although 2025 is now shown.
  expect(attendancePayload(form).items).toEqual([
    { userId: 'b', eventId: 's0', active: false, expectedActive: true, reason: '' },
  ]);
});

test.each([
  [{ skipped: 3 }, 'Notion · 3 records need attention.'],
  [{ partial: true }, 'Notion · Import completed with skipped records.'],
  [{ message: 'Done.', job: { running: false, lastError: 'No answer.' } }, 'Notion · No answer.'],
  [{ ok: true, message: 'Done.' }, undefined],
])('an import that says %j is noticed as %s', (notion, line) =>
  expect(/<li>(.*)<\/li>/.exec(`${importAttentionMarkup({ notion })}`)?.[1]).toBe(line),
);

// A landing equal to the current address would lead nowhere, so the first two rows expect the
// door. A different landing wins, and someone already at the door stays.
test.each([
  ['#/admin', undefined, '#/admin', '#/admin/door'],
  ['#/admin/x', 'x', '#/admin/x', '#/admin/door'],
  ['#/admin/x', 'x', '#/admin/inbox', '#/admin/inbox'],
  ['#/admin/check-in', 'door', '#/admin/door', undefined],
])('door staff at %s (%s) whose landing is %s go to %s', (hash, tab, landing, next) => {
  const permissions = [{ capability: 'checkin', event_id: 'tonight' }];
  expect(leadsOnTo({ permissions, staffScope: { landing } }, tab, hash)).toBe(next);
});

test.each([
  ['admin', undefined, '#/admin/door'],
  ['admin', { landing: '#/admin' }, undefined],
  ['profile_approval', undefined, undefined],
])('a bare address leads %s with the scope %j to %s', (capability, staffScope, next) => {
  // The scope is spread in only when given, so the overview otherwise lacks the key altogether.
  const overview = { permissions: [{ capability, event_id: '*' }], ...(staffScope && { staffScope }) };
  expect(leadsOnTo(overview, undefined, '#/admin')).toBe(next);
});

// By UTC the second moment is already 7 March, yet the show of 6 March is offered and the one of 7
// March is not. The evening must not end at midnight UTC.
test.each([
  ['2027-03-06T13:30:00Z', ['Last night', 'Tonight']],
  ['2027-03-07T03:30:00Z', ['Tonight']],
])('at %s people are checked in at %s', (now, offered) => {
  // Only `Date` is faked, so real timers keep running. The clock is restored even when an
  // expectation fails.
  vi.useFakeTimers({ now: new Date(now), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const dates = { 'Long ago': '2025-03-06', 'Last night': '2027-03-05', Tonight: '2027-03-06', Tomorrow: '2027-03-07' };
  const events = Object.entries(dates).map(([title, date]) => ({ id: title, title, date }));
  const page = document.createElement('div');
  fill(page, checkinFormMarkup(events, ''));
  const choices = page.querySelectorAll<HTMLOptionElement>('[name=eventId] option:not([value=""])');
  expect([...choices].map(({ value }) => value)).toEqual(offered);
});
