/*
 * These browser tests drive the notification pages through a made-up shell whose answers are keyed
 * by request. A test opens a hash, then reads the words drawn in the shell's main element and,
 * where something is sent, the bodies recorded by `writes`. The answers object stays live: giving
 * a key a new value changes what the next such request gets, so it has to be set before the press
 * that sends it. Requests and redraws end some time after a press, which is why expectations that
 * follow one are mostly polled.
 */
import { expect, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../../testing/made-up-shell.ts';
import { hasTyping } from '../../kit/forms/typing.ts';
import { lookFirstMessage } from '../../kit/sync/request-ids.ts';
import type { NotificationPreferences } from '../../records/notification-records.ts';
import type { Session } from '../../records/session-records.ts';
import { openRoom as openNotificationsRoom } from './room.ts';

/**
 * The room has to be opened on the shell before `pageAt` goes to the hash. The result adds two
 * readers to the shell; both query at each call, so they see the page as it is after a redraw.
 */
const open = async (hash: string, answers: Record<string, unknown>) => {
  // The 9 is there to be replaced: the bulk test expects the `work` count of an answer in its
  // place, with `available` kept.
  const session = {
    user: { id: 'me', permissions: [] },
    workspace: { available: true, unread: 9 },
    participationChanges: 3,
  };
  const made = madeUpShell(answers, session as unknown as Session);
  made.open(openNotificationsRoom);
  await made.pageAt(hash);
  // Runs of white space become one space, so the indentation of the templates does not show in the
  // expected words.
  const words = (selector: string) =>
    [...made.main.querySelectorAll(selector)].map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim());
  return { ...made, words, form: () => made.main.querySelector('form') as HTMLFormElement };
};

const press = (name: string) => screen.getByRole('button', { name, exact: true }).first().click();
/**
 * A name can occur in several forms of one page; `turn` counts the matches in document order, so 1
 * is the field of the second form.
 */
const field = (name: string, turn = 0) =>
  document.querySelectorAll<HTMLInputElement>(`[name="${name}"]`)[turn] as HTMLInputElement;

const item = (id: string, more = {}) => ({ id, body: `Update ${id}`, created: 'soon', enabled: true, ...more });
/**
 * Page 2 with more to come makes the link to older updates point to page 3.
 */
const inbox = (items: unknown[]) => ({ unread: 2, categories: {}, items, page: 2, hasMore: true });

test('the inbox of Crew HQ asks for work, says why a row is silent, and keeps its filters while paging', async () => {
  // The hash has no surface, but the request has: the work inbox adds it after the filter. Row a
  // is both muted and without alerts, and being muted wins; b is without alerts in quiet hours,
  // and the alerts win; c has only its pending digest to report.
  const { words, main } = await open('#/work/notifications?filter=dismissed', {
    '/notifications?filter=dismissed&surface=work': inbox([
      item('a', { muted: true, enabled: false }),
      item('b', { enabled: false, alertState: 'quiet' }),
      item('c', { alertState: 'digest_pending' }),
    ]),
  });
  expect(words('.notification-time')).toEqual(['muted', 'alerts off', 'next digest']);
  // The first value comes from the added surface, the second from the dismissed filter, for which
  // restoring is the action offered first.
  expect([field('surface').value, field('action').value]).toEqual(['work', 'restore']);
  expect(main.querySelector('[rel=next]')?.getAttribute('href')).toBe(
    '#/work/notifications?filter=dismissed&surface=work&page=3',
  );
  expect(words('[aria-label="Notification tools"] a')).toEqual(['Inbox', 'Preferences']);
  expect(words('[href="#/participation"]')).toEqual([]);
});

test('the member’s own inbox leads to what is read elsewhere', async () => {
  // Without filters the query is empty, but the question mark stays in the request. The 3 in the
  // link comes from `participationChanges` of the session.
  const { words } = await open('#/notifications', { '/notifications?': inbox([]) });
  expect(words('.cluster > a')).toEqual(['Participation updates 3', 'Private work inquiries']);
});

test('a bulk change needs a selection, keeps it when refused, and brings its counts to the badges', async () => {
  const { words, answers, writes, shell } = await open('#/notifications', {
    '/notifications?': inbox([item('a'), item('b')]),
    'POST /notifications/actions': refusal(503, 'Down.'),
  });
  await screen.getByText('Manage several updates').click();
  await press('Apply to selected');
  // Nothing has been sent yet: the form's `send` throws before it reaches the shell.
  await expect.poll(() => words('.form-error')).toEqual(['Select at least one update. Your choices are still here.']);
  await screen.getByText('Select this page').click();
  await press('Apply to selected');
  await expect.poll(() => words('.form-error')).toEqual(['Down. Your choices are still here.']);
  // The link marks the update as read before it leads anywhere. The answer is still the refusal,
  // so a toast appears and `go` is not reached.
  await screen.getByRole('link', { name: 'Update a' }).click();
  await expect.poll(() => shell.toast).toHaveBeenCalledWith('Down.');
  expect(shell.go).not.toHaveBeenCalled();

  // Three different numbers show which count goes where: the workspace badge has to take `work`,
  // 1, and not `unread`, 3.
  const counts = { unread: 3, work: 1, community: 2 };
  answers['POST /notifications/actions'] = counts;
  await press('Apply to selected');
  await expect
    .poll(() => shell.updateLiveStatus)
    .toHaveBeenCalledWith({ notificationCounts: counts, workspace: { available: true, unread: 1 } });
  // Nobody ticked the rows again after the refusal, so both ids being sent proves that the
  // selection was kept.
  expect(writes().at(-1)).toEqual({ ids: ['a', 'b'], action: 'read' });
  await expect.poll(() => field('ids').checked).toBe(false);
});

test('a notification writes out what changed, and leads nowhere once access has ended', async () => {
  // The values take the different ways of being written out: null, a list, an object, and a 0 that
  // must not count as missing. The first change has no label, so its key is shown.
  const changes = [
    { key: 'bill', before: null, after: ['A', 'B'] },
    { key: 'x', label: 'Pay', before: { sum: 1 }, after: 0 },
  ];
  // The colon of the id is encoded in the request path, though it stands plain in the hash.
  const { words } = await open('#/notifications/a:1', {
    '/notifications/a%3A1': item('a:1', {
      accessEnded: true,
      href: '#/x',
      changes,
      delivery: { state: 'not_yet_sent' },
    }),
  });
  expect(words('.notification-change')).toEqual(['bill Before Not set Now A, B', 'Pay Before {"sum":1} Now 0']);
  expect(words('[data-notice-follow]')).toEqual([]);
  expect(words('article')[0]).toContain('Email: not yet sent');
});

/**
 * Three details matter here. `unlisted` has no label and so gets no fields, e-mail is unsupported
 * and so its fields are disabled, and the muted key has a second colon that belongs to the id.
 */
const preferences = (more: Partial<NotificationPreferences> = {}): NotificationPreferences => ({
  revision: 1,
  categoriesLabels: { shows: 'Shows' },
  categories: { shows: { inApp: 'immediate', email: 'digest' }, unlisted: { inApp: 'off', email: 'off' } },
  supportedChannels: { email: false },
  quiet: { enabled: false, start: '22:00', end: '08:00', timeZone: 'UTC' },
  digestHour: 0,
  urgentEmail: false,
  preview: 'private',
  muted: ['event:a:b'],
  securityNotice: '',
  ...more,
});
const read = '/notifications/preferences';
const write = 'PUT /notifications/preferences';
const save = 'Save notification preferences';

test('unsaved preferences outlive an unmute and a conflict, and nothing that the form does not show is lost', async () => {
  const { words, answers, writes, form } = await open('#/settings/notifications', { [read]: preferences() });
  expect(words('.notification-mutes .record-title')).toEqual(['Muted item']);
  await userEvent.selectOptions(field('shows-inApp'), 'off');
  // Unmuting reads and then writes, so both answers have to be in place before the press.
  Object.assign(answers, { [read]: preferences({ revision: 2 }), [write]: preferences({ revision: 3, muted: [] }) });
  await press('Unmute');
  await expect
    .poll(() => words('.notification-mutes p'))
    .toEqual(['No mutes. Open an update to mute its show or source.']);
  // Revision 2 comes from the read just before the write; the form was drawn with 1.
  expect(writes()).toEqual([{ revision: 2, mute: { kind: 'event', id: 'a:b', enabled: false } }]);

  // The form now has revision 3 from the unmute. Its save is refused, and the read that follows
  // brings revision 4 and another digest hour.
  Object.assign(answers, { [read]: preferences({ revision: 4, digestHour: 23 }), [write]: refusal(409, 'Changed.') });
  await press(save);
  await expect.poll(() => words('.form-error')[0]).toMatch(/^Changed\./);
  answers[write] = preferences({ revision: 5 });
  await press(save);
  await expect.poll(() => words('[data-notification-status]')).toEqual(['Notification preferences saved.']);
  // In order: the unmute, the refused save, and the save repeated with the revision read after the
  // conflict.
  expect(writes().map(({ revision }) => revision)).toEqual([2, 3, 4]);
  // The hour 23 comes from the newest record because the member had not touched it, while "off"
  // for in-app shows is the member's own choice. The rest was not editable and is sent as stored.
  expect(writes()[2]).toMatchObject({
    digestHour: 23,
    categories: { shows: { inApp: 'off', email: 'digest' }, unlisted: { inApp: 'off', email: 'off' } },
  });
  expect([form().dataset.revision, hasTyping(form())]).toEqual(['5', false]);
});

test('a choice made while the preferences are saved is still to be saved', async () => {
  const answer = Promise.withResolvers();
  const { words, form } = await open('#/notifications/preferences', {
    [read]: preferences(),
    // The pending promise keeps the save open while the digest hour is changed.
    [write]: () => answer.promise,
  });
  await press(save);
  await userEvent.selectOptions(field('digestHour'), '12 PM');
  answer.resolve(preferences({ revision: 2 }));
  await expect.poll(() => words('[data-notification-status]')[0]).toContain('not saved yet');
  expect(hasTyping(form())).toBe(true);
});

test('recording one delivery review keeps the reasons typed for the others', async () => {
  // Both answers share this array: recording the review of a removes it, so the next read returns
  // only b.
  const issues = [
    { id: 'a', state: 'failed' },
    { id: 'b', state: 'uncertain' },
  ];
  const { words } = await open('#/notifications/delivery', {
    '/notifications/staff': () => ({ items: issues }),
    'POST /notifications/staff/a': () => issues.shift(),
  });
  // The second form is filled first. Once a is gone, b's form is the first one, so the same reason
  // is then found without a turn.
  await userEvent.fill(field('reason', 1), 'Waiting for a receipt');
  await userEvent.fill(field('reason'), 'Mailbox emptied');
  await press('Record delivery review');
  await expect.poll(() => words('article')).toHaveLength(1);
  expect([field('reason').value, field('action').value]).toEqual(['Waiting for a receipt', 'provider_confirmed']);
});

test('a broadcast is sent only as previewed, and what follows a lost answer is the same request', async () => {
  const late = Promise.withResolvers();
  const preview = 'POST /notifications/broadcast/preview';
  const send = 'POST /notifications/broadcast/send';
  const { words, answers, writes, form } = await open('#/notifications/broadcast', {
    '/notifications/staff': { shows: [] },
    // The first preview is held back until the text has been changed, so it answers for "Doors at
    // 7" while the form says "Doors at 8". No send button may appear then.
    [preview]: () => late.promise,
    [send]: refusal(503, 'Down.'),
  });
  await userEvent.fill(field('body'), 'Doors at 7');
  await userEvent.fill(field('reason'), 'It moved');
  await press('Preview audience');
  await userEvent.fill(field('body'), 'Doors at 8');
  late.resolve({ revision: 'r' });
  await expect.element(screen.getByRole('button', { name: 'Preview audience' })).toBeEnabled();
  expect(words('[data-broadcast-send]')).toEqual([]);

  await press('Preview audience');
  await press('Send this broadcast');
  await expect.poll(() => words('.form-error')).toEqual(['Down. Your choices are still here.']);
  expect(hasTyping(form())).toBe(true);
  await press('Send this broadcast');
  // Two previews and two sends make four; the last two are the sends to compare.
  await expect.poll(() => writes()).toHaveLength(4);
  const [first, again] = writes().slice(-2);
  expect(first).toMatchObject({ body: 'Doors at 8', channel: 'inApp', revision: 'r', confirmed: true });
  // The whole bodies are compared, so a repeated send may not differ in any field.
  expect(again).toEqual(first);

  answers[send] = { message: 'Sent.' };
  await userEvent.fill(field('body'), 'Doors at 9');
  await press('Preview audience');
  await press('Send this broadcast');
  // With an earlier send left unanswered for certain, the first press for the new text brings the
  // message to look first; the second press sends it.
  await expect.poll(() => words('.form-error')[0]).toContain(lookFirstMessage);
  await press('Send this broadcast');
  // One selector covers the status and the send button, so a single match also proves that the
  // button is gone.
  await expect.poll(() => words('[data-notification-status], [data-broadcast-send]')).toEqual(['Sent.']);
  expect([writes().at(-1), hasTyping(form())]).toMatchObject([{ body: 'Doors at 9' }, false]);
});
