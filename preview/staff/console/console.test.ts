/*
 * Checks the older console through its HTTP routes: who may read each list, what a write changes,
 * and when it is refused. Each test signs in a sample member with `as`, reads the lists, sends a
 * write or a batch, and then looks at the town's own maps or at the lists again. The tests share
 * the `town` variable, which is opened anew before each of them. Many send data that was loaded
 * earlier, to see that an outdated view leads to a refusal.
 */
import { beforeEach, expect, test } from 'vitest';
import type { BulkResults, CheckinPreview } from '../../../site/records/console-records.ts';
import type { AdminOverview } from '../../../site/records/staff-records.ts';
import { visit } from '../../../testing/visits.ts';
import { issueCode } from '../../book/participation/checkin-codes.ts';
import { invitationOf } from '../../pages/access/claims.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { keyOf, ownedBy } from '../../server/http.ts';
import { openTown, type Town } from '../../server/town.ts';

let town: Town;
beforeEach(() => {
  town = openTown();
});

/**
 * Builds the app around the current `town`, so it has to be called inside a test, once
 * `beforeEach` has run. Several members signed in during one test share the same records.
 */
const as = async (username: string) => {
  const { call } = await visit(createApp(town), username);
  return {
    call,
    lists: async () => (await call<AdminOverview>('GET', '/admin')).body,
    // Gives only the error, so undefined means success. The default reason can be replaced, as
    // `sent` is spread after it.
    write: async (route: string, sent: object) =>
      (await call('POST', `/admin/${route}`, { reason: 'Checked.', ...sent })).body.error,
    batch: async (action: string, items: object[]) =>
      (await call<BulkResults>('POST', '/admin/bulk', { action, items })).body.results,
  };
};

/**
 * A map keeps the order of insertion, so the last value is the newest line.
 */
const lastAudit = () => [...town.audit.values()].at(-1)?.entry;
const offerOf = (id: string) => {
  const claim = town.claims.get(id);
  return claim && invitationOf(town, claim);
};

test('each list and each write is for those who hold its right', async () => {
  const pia = await as('pia.v');
  const { accountRequests, events, reports, profileReviews, members } = await pia.lists();
  expect([accountRequests, events, reports]).toEqual([undefined, undefined, undefined]);
  expect(profileReviews?.length).toBeGreaterThan(0);
  // The member list is there but leaves Priya out: holding a right to some lists does not show
  // every member.
  expect(members?.map(({ username }) => username)).not.toContain('priya.n');
  const priya = { userId: sampleId('priya.n'), status: 'approved', reason: 'Fine.' };
  // The attendance item names no show, yet the answer is 403, so the right has to be checked
  // before the contents of an item.
  for (const [route, sent] of [
    ['account-review', priya],
    ['bulk', { action: 'account-review', items: [priya] }],
    ['bulk', { action: 'attendance', items: [priya] }],
    ['checkin-preview', { eventId: 'low-tide-signal', memberCode: '1234567' }],
  ] as const)
    expect((await pia.call('POST', `/admin/${route}`, sent)).status).toBe(403);
});

test('accounts of a batch are decided one by one, and the private note stays private', async () => {
  const sol = await as('sol');
  const names = ['rexh', 'callum.y', 'wren.c', 'priya.n'];
  const items = names.map((name) => ({ userId: sampleId(name), status: 'approved', reason: 'Only for us.' }));
  // The first and third are refused while the second and fourth pass, so one refusal neither stops
  // the batch nor undoes the others.
  expect((await sol.batch('account-review', items)).map(({ ok }) => ok)).toEqual([false, true, false, true]);
  expect(town.accounts.get(sampleId('priya.n'))?.entry).toBe('accepted');
  expect(lastAudit()).toMatchObject({ reason: 'Only for us.', technical: { action: 'review.approve' } });

  const userId = sampleId('amara.q');
  // A refused write must leave the request open, or the denial that follows would find nothing to
  // decide.
  expect(await sol.write('account-review', { userId, status: 'changes_requested' })).toMatch(/what to change/);
  // Sends no message for the member, so the usual words are stored. The private reason must not
  // appear in their place.
  await sol.write('account-review', { userId, status: 'denied', reason: 'Only for us.' });
  expect(town.accounts.get(userId)).toMatchObject({
    entry: 'denied',
    memberMessage: expect.not.stringMatching(/for us/),
  });
  // A decision made from an outdated list is a conflict, so that the console loads the newest list.
  expect(
    (await sol.call('POST', '/admin/account-review', { userId, status: 'approved', reason: 'Late.' })).status,
  ).toBe(409);
});

test('whoever is asked for changes before confirming their email still has to confirm it', async () => {
  const sol = await as('sol');
  const userId = sampleId('wren.c');
  // The entry is compared with its earlier value because the request for changes must not move the
  // account past the email step; only the review state changes.
  const before = town.accounts.get(userId)?.entry;
  await sol.write('account-review', { userId, status: 'changes_requested', memberMessage: 'Say who u are.' });
  expect(town.accounts.get(userId)?.entry).toBe(before);
  expect((await sol.lists()).accountRequests?.find(({ id }) => id === userId)?.reviewState).toBe('changes_requested');
});

// Each case changes one field of a claim so that it no longer asks for membership: the first by
// its request type, the second by its relationship.
test.each([
  ['claim-venue', { requestType: 'recovery' }],
  ['claim-new-page', { relationship: 'representative' }],
])('%s with %j is not passed off as a request for membership', async (claim, asked) => {
  const pia = await as('pia.v');
  // Kept from before the claim changes, so the write below is what a console with an outdated list
  // would send.
  const request = (await pia.lists()).sharedPageRequests?.find(({ id }) => id === claim);
  Object.assign(town.claims.get(claim) ?? {}, asked);
  expect((await pia.lists()).sharedPageRequests?.map(({ id }) => id)).not.toContain(claim);
  expect(await pia.write('shared-page-review', { ...request, status: 'approved' })).toMatch(/no longer in the list/);
});

test('a profile that changed since it was listed is not decided', async () => {
  const pia = await as('pia.v');
  const listed = async () => (await pia.lists()).profileReviews?.find(({ username }) => username === 'anouk.r');
  const decide = (fingerprint?: string) =>
    pia.write('profile-review', { userId: sampleId('anouk.r'), type: 'photographer', status: 'rejected', fingerprint });
  const before = await listed();
  // Changes the stored profile directly, so the fingerprint read before no longer fits it.
  Object.assign(town.profiles.get(sampleId('anouk.r')) ?? {}, { bio: 'Something else.' });
  expect(await decide(before?.fingerprint)).toMatch(/changed since/);
  // The same decision passes once the fingerprint is read again. The profile stays in the list
  // afterwards, now rejected and with the default reason as its note.
  await decide((await listed())?.fingerprint);
  expect(await listed()).toMatchObject({ status: 'rejected', note: 'Checked.' });
});

test('a band approval offers the chosen role with editing; a venue approval offers no editing', async () => {
  const pia = await as('pia.v');
  const { bandRequests, sharedPageRequests = [] } = await pia.lists();
  const { user_id: userId, created } = bandRequests?.find(({ username }) => username === 'cleo.dunn') ?? {};
  const band = { userId, artistId: 'paper-lanterns', created, status: 'approved', role: 'manager', reason: 'Yes.' };
  await pia.batch('band-review', [band]);
  expect(offerOf('claim-member')).toMatchObject({ role: 'Manager', actions: ['organization.edit'] });

  // Spreads the listed request to supply its id and `created`, which the write uses as the
  // version. An empty target means that no existing page is chosen.
  const approve = (id: string, targetId = '') =>
    pia.write('shared-page-review', {
      ...sharedPageRequests.find((one) => one.id === id),
      status: 'approved',
      targetId,
    });
  await approve('claim-venue');
  expect(offerOf('claim-venue')?.actions).toEqual([]);

  // Counted before the approval, to show that joining the claim to `owl-tax` adds no second band.
  const bands = town.bands.size;
  // `corner-cellar` is no page of the kind that the claim asks for, so it is refused and the claim
  // stays open for the next approval.
  expect(await approve('claim-new-page', 'corner-cellar')).toBe('Choose a page from the list.');
  await approve('claim-new-page', 'owl-tax');
  expect([offerOf('claim-new-page')?.page, town.bands.size]).toEqual(['artist:owl-tax', bands]);
});

// Bands and venues use different routes and field names but must behave alike, so one test covers
// both.
test.each([
  ['bandMembers', 'band-review', 'artistId', 'artist'],
  ['venueMembers', 'venue-access-revoke', 'venueId', 'venue'],
] as const)('a link of %s is revoked once', async (list, route, name, kind) => {
  const sol = await as('sol');
  const { user_id: userId, target } = (await sol.lists())[list]?.[0] ?? {};
  const sent = { userId, [name]: target, status: 'revoked' };
  expect(await sol.write(route, sent)).toBeUndefined();
  expect(town.memberships.has(keyOf(userId, `${kind}:${target}`))).toBe(false);
  // The same write again must fail, because the membership is gone.
  expect(await sol.write(route, sent)).toBeTruthy();
});

test('attendance is corrected against what was loaded, and never by oneself', async () => {
  const gus = await as('gus.m');
  const userId = sampleId('theo.l');
  const attended = async () => (await gus.call('GET', `/admin/attendance?userId=${userId}`)).body.eventIds;
  const item = { userId, eventId: 'last-warm-night', active: true, expectedActive: false, reason: 'On the list.' };
  // The first item sets the attendance, so its exact repeat still expects false and is refused.
  // The third is refused because Gus would correct his own attendance.
  const results = await gus.batch('attendance', [item, item, { ...item, userId: sampleId('gus.m') }]);
  expect(results.map(({ ok }) => ok)).toEqual([true, false, false]);
  expect(await attended()).toContain('last-warm-night');
  expect(lastAudit()?.technical.action).toBe('member.attendance');
  // Takes the correction back, now expecting true, which is what the first item left behind.
  expect(await gus.batch('attendance', [{ ...item, active: false, expectedActive: true }])).toEqual([{ ok: true }]);
  // Two corrections went through, yet the member is to have just one such notice.
  expect(ownedBy(town.notices, userId).filter(({ text }) => text.includes('corrected your'))).toHaveLength(1);
});

test('a lookup lets nobody in; a check-in does, once', async () => {
  const { call } = await as('sol');
  const account = sampleId('theo.l');
  const eventId = 'low-tide-signal';
  const sent = { eventId, memberCode: issueCode(town, account).code, admission: 'paid', evidence: 'Ticket seen.' };
  // Sends the same code and evidence each time, so only the route and `confirmed` differ between
  // the calls.
  const ask = async (route: string, more = {}) =>
    (await call<CheckinPreview>('POST', route, { ...sent, ...more })).body;
  expect(await ask('/admin/checkin-preview')).toMatchObject({
    member: { username: 'theo.l' },
    alreadyCheckedIn: false,
  });
  // Without `confirmed` even the check-in route must record no attendance.
  await ask('/admin/checkin');
  expect(town.attendance.has(keyOf(account, eventId))).toBe(false);
  // The repeat is answered like the first entry, without an error. That it is not counted twice
  // shows in the single door entry below.
  for (const _ of ['entry', 're-entry']) expect(await ask('/admin/checkin', { confirmed: true })).toEqual({});
  expect((await ask('/admin/checkin-preview')).alreadyCheckedIn).toBe(true);
  expect(
    [...town.doorEntries.values()].filter(({ entry }) => town.participation.get(entry)?.account === account),
  ).toHaveLength(1);
});
