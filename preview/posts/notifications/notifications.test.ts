/*
 * These tests run notices from creation to inbox, letters and staff routes against a sample town
 * that beforeEach opens afresh, so nothing carries over from one test to the next. The first two
 * call tell, changeSettings and sendDueMail directly, while the others go through the routes as
 * signed-in visitors. Time moves when a test sets the town's clock, and mail goes out when a test
 * asks for letters, so the order of the steps inside a test is part of what it checks.
 */
import { beforeEach, expect, test } from 'vitest';
import type {
  BroadcastPreview,
  NotificationDetail,
  NotificationInbox,
  NotificationPreferences,
  NotificationStaffView,
} from '../../../site/records/notification-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { openTown, type Town } from '../../server/town.ts';
import { recordEdit } from '../../shows/show-edits.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { type News, notificationCounts, tell } from '../notices.ts';
import { changeSettings, type NoticeSettings, settingsOf } from './alerts.ts';
import { sendDueMail } from './notice-mail.ts';

let town: Town;
let app: ReturnType<typeof createApp>;
beforeEach(() => {
  town = openTown();
  app = createApp(town);
});

const theo = sampleId('theo.l');
const unread = (account = theo) => notificationCounts(town, account).unread;
/**
 * Asking for letters also sends whatever is due by the town's clock. The result is cumulative:
 * earlier letters stay in the list, in the order they were sent. The filter fits both subjects
 * that sendDueMail writes, for one notice and for several.
 */
const letters = () => {
  sendDueMail(town);
  return [...town.mail.values()].filter(({ subject }) => subject.includes('from K.X')).map(({ text }) => text);
};
/**
 * The argument is a day and time in March 2031, in UTC: `04T23:00` becomes 2031-03-04T23:00:00Z.
 */
const at = (time: string) => town.clock.set(Date.parse(`2031-03-${time}:00Z`));
const night = { enabled: true, start: '22:00', end: '08:00', timeZone: 'UTC' };
const shift: News = { account: theo, kind: 'work', text: 'Secret task', href: '#/work', show: 'rust-carnival' };

type Modes = NoticeSettings['categories']['assignments'];
/**
 * Clearing the notices makes theo's unread count start at zero, and sendDueMail passes over seeded
 * deliveries whose notice is gone. Quiet hours are off unless `more` turns them on, which works
 * because it is spread last.
 */
const choose = (assignments: Modes, more: Partial<NoticeSettings> = {}) => {
  town.notices.clear();
  const categories = { ...settingsOf(town, theo).categories, assignments };
  changeSettings(town, theo, { categories, quiet: { ...night, enabled: false }, ...more });
};
const both = (mode: Modes['inApp']): Modes => ({ inApp: mode, email: mode });

// The notice comes at 23:00. Each pair of digits has the alerts and letters so far: at 23:01, 08:30 and 09:30.
test.each<[string, Modes, Partial<NoticeSettings>, string]>([
  ['at once', both('immediate'), {}, '11 11 11'],
  ['off', both('off'), {}, '00 00 00'],
  ['muted', both('immediate'), { muted: ['event:rust-carnival'] }, '00 00 00'],
  ['in quiet hours', both('immediate'), { quiet: night }, '00 11 11'],
  ['urgent, allowed', both('immediate'), { quiet: night, urgentEmail: true }, '01 11 11'],
  ['urgent, but e-mail is off', { inApp: 'immediate', email: 'off' }, { quiet: night, urgentEmail: true }, '00 10 10'],
  ['in the digest', both('digest'), {}, '00 00 11'],
  ['in a digest during quiet hours', both('digest'), { quiet: night, digestHour: 0 }, '00 11 11'],
])('a notice %s', (_, modes, more, expected) => {
  // The settings come before the notice, since a letter is queued, or not, when the notice is
  // created.
  choose(modes, more);
  at('04T23:00');
  tell(town, { ...shift, urgent: true });
  // The three times are visited in order on one town, so each pair builds on the one before. For
  // the urgent notice that is allowed, 23:01 gives `01`: the alert waits for the end of quiet
  // hours while the letter is already out. By 08:30 both have arrived, and the letter count stays
  // at 1 because an accepted delivery is not sent again.
  const seen = ['04T23:01', '05T08:30', '05T09:30'].map((time) => {
    at(time);
    return `${unread()}${letters().length}`;
  });
  expect(seen.join(' ')).toBe(expected);
});

test('letters name public shows only where allowed, and an old inbox is never mailed', () => {
  choose(both('off'));
  tell(town, shift);
  // E-mail is turned on after the first notice was created without a delivery, so there is still
  // nothing to send.
  changeSettings(town, theo, { categories: { ...settingsOf(town, theo).categories, assignments: both('immediate') } });
  expect(letters()).toEqual([]);
  tell(town, shift);
  expect(letters().join()).not.toMatch(/Secret|Rust/);
  changeSettings(town, theo, { preview: 'public_details' });
  tell(town, shift);
  tell(town, { ...shift, show: 'untitled-spring-thing' });
  // Index 1 is the second letter, as the first went out in the check above. It joins two notices:
  // the first names its show, and the second has just its category because its show is not open to
  // the public.
  expect(letters()[1]).toMatch(/^Assignment: Rust Carnival\. Assignment\. /);
});

test('those who saved a show hear that it moved, can mute it, and lose the way when it is taken down', async () => {
  const show = () => town.shows.get('rust-carnival') as ShowRecord;
  // Mara has a seeded notice already, so her count is compared with itself. It stays the same
  // because she made the edit.
  const mara = unread(sampleId('mara.voss'));
  recordEdit(town, show(), { ...show(), date: '2031-03-04' }, sampleId('mara.voss'));
  expect(unread(sampleId('mara.voss'))).toBe(mara);

  const juno = await visit(app, 'juno.park');
  const [row] = (await juno.call<NotificationInbox>('GET', '/notifications?search=moved+carnival')).body.items;
  const read = async () => (await juno.call<NotificationDetail>('GET', `/notifications/${row?.id}`)).body;
  expect(await read()).toMatchObject({ body: 'Rust Carnival moved to Mar 4, 2031.', changes: [{ label: 'Date' }] });

  const { revision } = (await juno.call<NotificationPreferences>('GET', '/notifications/preferences')).body;
  const mute = async (id: string) =>
    (await juno.call('PUT', '/notifications/preferences', { revision, mute: { kind: 'event', id, enabled: true } }))
      .status;
  // The three calls share one revision and run in order. The first is refused because juno has no
  // notice from that show, which leaves the revision alone. The second succeeds and raises it, so
  // the third fails on the stale revision before its source is even looked up.
  expect([await mute('untitled-spring-thing'), await mute('rust-carnival'), await mute('doom-dumplings')]).toEqual([
    404, 200, 409,
  ]);

  // The notice stays in juno's inbox after the show is taken down, but its details lose the
  // changes and the link to the show.
  show().published = false;
  expect(await read()).toMatchObject({ accessEnded: true, changes: [], href: '#/notifications' });
  const other = await visit(app, 'theo.l');
  expect((await other.call('GET', `/notifications/${row?.id}`)).status).toBe(404);
  expect((await other.call('POST', '/notifications/actions', { ids: [row?.id], action: 'read' })).status).toBe(404);
});

test('a broadcast goes once, and only to the audience that was previewed', async () => {
  const sol = await visit(app, 'sol');
  const fields = { category: 'support', channel: 'inApp', eventId: 'cumbia-on-the-pier', body: 'Hi', reason: 'Why' };
  const preview = async () =>
    (await sol.call<BroadcastPreview>('POST', '/notifications/broadcast/preview', fields)).body;
  // The request id is the same for each send, so that a repeated send can be told from a new
  // broadcast.
  const send = async ({ revision }: BroadcastPreview, change = {}) =>
    (
      await sol.call('POST', '/notifications/broadcast/send', {
        ...fields,
        ...change,
        revision,
        requestId: 'one',
        confirmed: true,
      })
    ).status;
  const before = unread();
  const first = await preview();
  expect(await send(first, { body: 'Another' })).toBe(409);
  changeSettings(town, theo, { muted: ['event:cumbia-on-the-pier'] });
  // Muting the show moves theo from the estimate to the excluded, which also makes the first
  // preview's revision out of date.
  expect(await preview()).toMatchObject({ estimate: first.estimate - 1, excluded: first.excluded + 1 });
  expect(await send(first)).toBe(409);
  changeSettings(town, theo, { muted: [] });
  // With the mute gone, the audience is the previewed one again and the first revision is
  // accepted. The second send repeats the request id: it answers 200 but adds no second notice.
  expect([await send(first), await send(first), unread()]).toEqual([200, 200, before + 1]);
  expect((await (await visit(app, 'ines.k')).call('POST', '/notifications/broadcast/preview', fields)).status).toBe(
    403,
  );
});

test('a delivery is reviewed once: a retry sends it, a confirmation needs its receipt', async () => {
  const sol = await visit(app, 'sol');
  const [uncertain, failed] = (await sol.call<NotificationStaffView>('GET', '/notifications/staff')).body.items;
  const review = async (id = '', action = 'retry', providerId = '') =>
    (await sol.call('POST', `/notifications/staff/${id}`, { action, providerId, reason: 'Asked' })).status;
  expect(await review(uncertain?.id, 'provider_confirmed')).toBe(400);
  expect(await review(uncertain?.id, 'provider_confirmed', 'r-1')).toBe(200);
  expect(letters()).toHaveLength(0);
  // The array is evaluated from left to right: the retry puts the delivery back in line, the
  // second review finds it settled, and asking for letters then sends the one that was retried.
  expect([await review(failed?.id), await review(failed?.id), letters().length]).toEqual([200, 409, 1]);
});
