/*
 * Runs the interop routes against a sample town, from contact shares and exports to channel links,
 * connections and the public calendar. Most tests go through `look`, which previews a write and
 * returns a `confirm` that applies it with the signature of that preview. A test can therefore
 * change the town between the two steps. Each test opens its own town, so saved rows and a moved
 * clock do not reach the next one.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ExportFile, InteropPreview, PublicCalendarPreview } from '../../../site/records/interop-records.ts';
import { visit } from '../../../testing/visits.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { openTown, type Town } from '../../server/town.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

/** Previews a write as a member. `confirm` sends it again as the second step. */
const look = async (username: string, route: string, body: object) => {
  // Every call builds a new app on the same town. What one step saved is seen by the next because
  // the state lives in the town.
  const { call } = await visit(createApp(town), username);
  const looked = await call<InteropPreview>('POST', route, { ...body, action: 'preview' });
  const second = { ...body, action: 'apply', confirm: true, preview: looked.body.signature };
  // `status` and `body` of the result belong to the preview. The outcome of the write comes only
  // from `confirm()`.
  return { ...looked, call, confirm: () => call<ExportFile>('POST', route, second) };
};

const contacts = { format: 'csv', showIds: ['rust-carnival'], fields: ['identity', 'shared_contacts'] };
const exporting = (username = 'ines.k', body = {}) =>
  look(username, '/integration-tools/export', { ...contacts, ...body });
/**
 * Version 1 is the seeded share. Later steps override it, since `body` is spread last.
 */
const sharing = (body: object) => look('rafa.d', '/integration-tools/contact/rust-carnival', { version: 1, ...body });

test('an export holds only the ways that were allowed, and only while the share holds', async () => {
  // The seeded share stores a phone number without allowing it, so the number must be missing from
  // the file.
  const { body } = await (await exporting()).confirm();
  expect(body.body).toContain('rafa@saturday-committee.example');
  expect(body.body).not.toContain('555 0142');

  // This preview is taken before the revocation. Its rows no longer match afterwards, so
  // confirming it answers 409.
  const looked = await exporting();
  await (await sharing({ intent: 'revoke' })).confirm();
  expect((await looked.confirm()).status).toBe(409);
  expect((await exporting()).body.rows).toMatchObject([{ shared_contacts: [] }]);

  const entry = { workPhone: '555 0199 100', smsAllowed: true, expiresAt: town.clock.stamp(hour) };
  // Only the consent is missing here. The revocation raised the version to 2, and this refused try
  // leaves it there, so the next line sends 2 again.
  expect((await sharing({ intent: 'share', version: 2, entry })).status).toBe(400);
  await (await sharing({ intent: 'share', version: 2, entry, consent: true })).confirm();
  expect((await exporting()).body.rows).toMatchObject([{ shared_contacts: [entry] }]);
  // The share lasts one hour and the clock moves two, so it ends without any write.
  town.clock.set(town.clock.now() + 2 * hour);
  expect((await exporting()).body.rows).toMatchObject([{ shared_contacts: [] }]);
});

test('whoever has not confirmed to be an adult is told so, and shares nothing', async () => {
  // Version 0 stands for no stored share. The page itself still opens for this member, with the
  // obstacle as its notice.
  const { call, status } = await look('bea.o', '/integration-tools/contact/rust-carnival', {
    version: 0,
    intent: 'share',
  });
  expect(status).toBe(403);
  expect((await call('GET', '/integration-tools/contact/rust-carnival')).body).toMatchObject({
    canShare: false,
    notice: expect.stringContaining('18'),
  });
});

// Each row changes one thing about a valid export. `constructor` is a property of every plain
// object, so it would pass a careless lookup by name, and the early last day leaves no show in
// range.
test.each([
  ['ruth.n', {}, 403],
  ['ines.k', { showIds: [] }, 400],
  ['ines.k', { fields: ['constructor'] }, 400],
  ['ines.k', { to: '2001-01-01' }, 400],
])('an export by %s with %o is refused', async (username, body, status) => {
  expect((await exporting(username, body)).status).toBe(status);
});

// The second address only begins with the right host name. The last three rows differ in one point
// each: a changed address, an outdated version, and nothing wrong.
test.each([
  [{ intent: 'save', url: 'javascript:alert(1)' }, 400],
  [{ intent: 'save', url: 'https://discord.com.example/channels/1/2' }, 400],
  [{ intent: 'confirm' }, 400],
  [{ intent: 'confirm', accessChecked: true, url: 'https://discord.com/channels/1/2' }, 400],
  [{ intent: 'confirm', accessChecked: true, version: 0 }, 409],
  [{ intent: 'confirm', accessChecked: true }, 200],
])('a channel with %o answers %i', async (body, status) => {
  const sent = { version: 1, url: 'https://discord.com/channels/1000/2000', reason: 'Looked.', ...body };
  expect((await look('ines.k', '/integration-tools/discord/rust-carnival', sent)).status).toBe(status);
});

test('a paused connection is not read, and a key is not taken for a label', async () => {
  const change = (body: object) =>
    look('sol', '/admin/integration-connections/notion', { version: 1, reason: 'Moving.', ...body });
  // The refused label saves nothing, so version 1 is still valid for the disconnect below. That
  // one raises it to 2, which the resume has to send.
  expect((await change({ intent: 'metadata', accountLabel: `secret_${'a1'.repeat(10)}` })).status).toBe(400);
  const { confirm, call } = await change({ intent: 'disconnect' });
  await confirm();
  expect((await call('POST', '/admin/sync-notion', {})).status).toBe(409);
  await (await change({ intent: 'resume', version: 2 })).confirm();
  expect((await call('POST', '/admin/sync-notion', {})).status).toBe(200);
});

test('the feed holds exactly the shows of its preview', async () => {
  const { call, ask } = await visit(createApp(town), 'rafa.d');
  const scope = `venue=anvil-room&from=${town.clock.day()}&to=${town.clock.day(45)}`;
  const { body } = await call<PublicCalendarPreview>('GET', `/integration-tools/public-preview?${scope}`);
  const feed = await (await ask(body.feed)).text();
  // Each show is one VEVENT in the feed, so their number must equal the total that the preview
  // gave for the same scope.
  expect(feed.match(/BEGIN:VEVENT/g)).toHaveLength(body.total);
  expect(feed).toContain('Exit Sign');
  expect(feed).not.toMatch(/Gerald|Coat Check|Same Amp/);
});
