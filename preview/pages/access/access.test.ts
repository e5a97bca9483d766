/*
 * Walks through the life of a shared page over HTTP: requests, approvals, invitations, ownership,
 * removal, archiving and merging. An approval only produces an invitation, and rights begin when
 * it is accepted, so tests look at the rights between those two steps. All tests share one town
 * and one app, and the town is reset before each. Writes are guarded by revisions, which the `as`
 * helper fetches just before it posts.
 */
import { beforeEach, expect, test } from 'vitest';
import type { Catalog } from '../../../site/records/catalog-records.ts';
import type {
  PageClaim,
  PageHub,
  PageIdentity,
  PageMatches,
  PageTeam,
} from '../../../site/records/page-team-records.ts';
import type { Made } from '../../../site/records/plain-answers.ts';
import type { Profile } from '../../../site/records/profile-records.ts';
import type { Session } from '../../../site/records/session-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { hour } from '../../server/clock.ts';
import { pageRights } from '../../server/rights.ts';
import { openTown, startAgain } from '../../server/town.ts';
import { join } from '../teams.ts';
import { openClaim } from './claims.ts';

const town = openTown();
const app = createApp(town);
// The app was built around this one town object, so the town is reset in place and not replaced.
beforeEach(() => startAgain(town));

const studio = 'service/boiler-room-b';
const hinge = 'artist/velvet-hinge';
/**
 * The short names stand for full action names, so `edit` is 'organization.edit'.
 */
const [edit, publish, manage, owner] = ['edit', 'publish', 'manage', 'owner'].map((right) => `organization.${right}`);
/**
 * Asks the town directly, without a request. Routes write a page as 'artist/marrow' while the
 * town's key is 'artist:marrow', so the slash is swapped.
 */
const rightsOf = (username: string, page: string) =>
  pageRights(town, town.accounts.get(sampleId(username)), page.replace('/', ':'));

const as = async (username: string) => {
  const { call } = await visit(app, username);
  const read = async <Answer>(route: string) => (await call<Answer>('GET', route)).body;
  // The same route answers GET with the current revision and takes the POST. Because `sent` comes
  // last, a test can force an old revision, as the 'an old revision' row does with 0.
  const write = async (route: string, sent: object) =>
    call('POST', route, { revision: (await read<PageClaim>(route)).revision, reason: 'Checked.', ...sent });
  return {
    call,
    read,
    decide: (id: string, action: string, sent = {}) => write(`/page-claims/${id}`, { action, ...sent }),
    change: (page: string, action: string, sent = {}) =>
      write(`/page-teams/${page}`, { action, confirm: 'yes', ...sent }),
    // Accepts the first listed invitation with this purpose. If there is none, the id is undefined
    // and the POST cannot succeed, so check the status where that matters.
    async accept(purpose = 'membership', publicAssociation = false) {
      const { id, revision } =
        (await read<PageHub>('/page-hub')).invitations.find((held) => held.purpose === purpose) ?? {};
      return call('POST', `/page-invitations/${id}`, { action: 'accept', revision, publicAssociation });
    },
  };
};

test('a request gives nothing until it is approved and accepted, and then only what was approved', async () => {
  const [juno, harriet, theo] = await Promise.all([as('juno.park'), as('harriet'), as('theo.l')]);
  const { identityRevision } = (await juno.read<PageIdentity>('/page-identity/artist/marrow')).page;
  const request = {
    kind: 'artist',
    pageId: 'marrow',
    identityRevision,
    requestType: 'member',
    relationship: 'member',
    statement: 'Bass.',
    requestedActions: [edit, publish],
    submit: true,
  };
  const send = (change = {}) => juno.call<Made>('POST', '/page-claims', { ...request, ...change });
  // The identity revision ties a request to the page as the requester saw it. A value other than
  // the current one is a conflict.
  expect((await send({ identityRevision: 1 })).status).toBe(409);
  expect((await send({ evidenceLinks: ['javascript:alert(1)'] })).status).toBe(400);
  const { id } = (await send()).body;
  // Sending the identical request again returns the first id and does not open a second request.
  expect((await send()).body.id).toBe(id);
  // The same page with a different statement is no repeat, and one open request of this sort is
  // the limit.
  expect((await send({ statement: 'Drums.' })).status).toBe(400);

  // An unrelated member gets 404, the same answer as for a request that does not exist. Juno may
  // see her own request, so her attempt to decide it gets 403 instead.
  expect((await theo.call('GET', `/page-claims/${id}`)).status).toBe(404);
  expect((await juno.decide(id, 'approve')).status).toBe(403);
  // Juno asked for edit and publish, so a reviewer cannot add manage to the approval.
  expect((await harriet.decide(id, 'approve', { approvedActions: [manage] })).status).toBe(400);
  await harriet.decide(id, 'approve', { approvedActions: [edit] });
  // Approved but not yet accepted: she is still no member. After accepting she has edit, while
  // publish, which she asked for but was not given, stays off.
  expect(rightsOf('juno.park', 'artist/marrow').member).toBe(false);
  await juno.accept();
  expect(rightsOf('juno.park', 'artist/marrow')).toMatchObject({ member: true, edit: true, publish: false });
  // Juno belongs to Marrow but hides it on her profile: only she sees it there.
  expect((await juno.read<Profile>('/profiles/juno.park')).bands).toHaveLength(1);
  expect((await theo.read<Profile>('/profiles/juno.park')).bands).toEqual([]);
});

test('a proposed page is published by its approval, and its founder answers one offer', async () => {
  const [elif, harriet] = await Promise.all([as('elif.gale'), as('harriet')]);
  const found = async () => (await elif.read<PageMatches>('/page-directory?kind=artist&q=swans')).total;
  // The proposed page stays out of the directory until the approval creates it.
  expect(await found()).toBe(0);
  await harriet.decide('claim-new-page', 'approve', { approvedActions: [edit, owner] });
  expect(await found()).toBe(1);
  // The match also checks the length: a new page brings one invitation, for ownership, although
  // edit was approved as well.
  expect((await elif.read<PageHub>('/page-hub')).invitations).toMatchObject([{ purpose: 'ownership' }]);
  expect(rightsOf('elif.gale', 'artist/municipal-swans').owner).toBe(false);
  await elif.accept('ownership');
  // Booking was not among the approved actions; it comes with being an owner.
  expect(rightsOf('elif.gale', 'artist/municipal-swans')).toMatchObject({ edit: true, owner: true, booking: true });
  expect((await elif.read<Session>('/session')).workspace).toMatchObject({ available: true });
});

test('whoever accepts the ownership is not asked into the team once more', async () => {
  const [elif, harriet] = await Promise.all([as('elif.gale'), as('harriet')]);
  // The claim is put into the town directly, without a form or its checks. It names an existing
  // page, which is why two invitations follow here.
  const claim = openClaim(town, {
    account: sampleId('elif.gale'),
    kind: 'artist',
    page: 'artist:marrow',
    statement: 'Bass.',
    requestedActions: ['organization.edit', 'organization.owner'],
  });
  await harriet.decide(claim.id, 'approve', { approvedActions: [edit, owner] });
  const unread = async () => (await elif.read<PageHub>('/page-hub')).notices.unread;
  // Counted after the approval, so the two notices it caused are included. Accepting the ownership
  // settles both invitations and marks both notices as read, hence the drop by two.
  const before = await unread();
  await elif.accept('ownership');
  const { invitations } = await elif.read<PageHub>('/page-hub');
  expect(invitations.map(({ state }) => state)).toEqual(['accepted', 'accepted']);
  expect(await unread()).toBe(before - 2);
});

test('older updates come with the same requests of the member', async () => {
  const elif = await as('elif.gale');
  const first = await elif.read<PageHub>('/page-hub');
  expect(first.requests).not.toEqual([]);
  // Only the updates are paged, so the requests on page 2 must equal those on page 1.
  expect(await elif.read<PageHub>('/page-hub?page=2')).toMatchObject({ page: 2, requests: first.requests });
});

test('an invitation waits for its review, lasts a week, and takes its review with it when it is cancelled', async () => {
  const [kaya, harriet, remy] = await Promise.all([as('kaya.joss'), as('harriet'), as('remy.s')]);
  // Kaya's invitation already exists, but it cannot be accepted while its review is open.
  expect((await kaya.accept()).status).toBe(409);
  await harriet.decide('claim-invited', 'approve');
  // The at sign and the capitals are accepted; the search for 'juno' below finds the request this
  // opens.
  await remy.change(studio, 'invite', { username: '@Juno.Park' });
  const [waiting] = (await remy.read<PageTeam>(`/page-teams/${studio}`)).invitations;
  await remy.call('POST', `/page-invitations/${waiting?.id}`, { action: 'cancel', revision: waiting?.revision });
  expect((await harriet.read<PageHub>('/page-hub?review=1&q=juno')).requests).toMatchObject([{ status: 'withdrawn' }]);
  // Eight days are 192 hours, past the 168 of a week, so the approved invitation has run out. Kaya
  // signs in again after the clock has moved.
  town.clock.set(town.clock.now() + 8 * 24 * hour);
  expect((await (await as('kaya.joss')).accept()).status).toBe(409);
});

// Each row gives a label, who acts, the action, what is sent and the expected status. 403 means
// the person may not do it, 400 that the request itself cannot be met, and 409 that the page has
// moved on.
test.each([
  ['an outsider', 'juno.park', 'visibility', {}, 403],
  ['a member who invites', 'isla.moss', 'invite', { username: 'juno.park' }, 403],
  ['a manager who gives management', 'hugo.lund', 'access', { userId: sampleId('isla.moss'), actions: [manage] }, 400],
  ['a manager who changes the owner', 'hugo.lund', 'access', { userId: sampleId('remy.s'), actions: [] }, 403],
  ['a manager who offers ownership', 'hugo.lund', 'transfer', { username: 'isla.moss' }, 403],
  ['an administrator who removes an owner', 'sol', 'remove', { userId: sampleId('remy.s') }, 403],
  ['the last owner who leaves', 'remy.s', 'leave', {}, 400],
  ['ownership for an outsider', 'remy.s', 'transfer', { username: 'juno.park' }, 400],
  ['archiving under another name', 'sol', 'archive', { confirmation: 'Boiler' }, 400],
  ['an old revision', 'remy.s', 'visibility', { revision: 0 }, 409],
])('a team refuses %s', async (_, username, action, sent, status) =>
  expect((await (await as(username)).change(studio, action, sent)).status).toBe(status),
);

test('saving page actions keeps those that the form does not offer', async () => {
  // An empty list takes away what the form offers, but ownership and booking are not on it and
  // must survive.
  await (await as('sol')).change(hinge, 'access', { userId: sampleId('marisol'), actions: [] });
  expect(rightsOf('marisol', hinge)).toMatchObject({ owner: true, booking: true });
});

test('ownership moves on acceptance, and the old owner keeps their separate access', async () => {
  await (await as('hugo.lund')).accept('ownership');
  // The former owner loses only the ownership; edit was held separately and stays.
  expect([rightsOf('hugo.lund', studio), rightsOf('remy.s', studio)]).toMatchObject([
    { owner: true },
    { owner: false, edit: true },
  ]);
});

test('a removed member no longer speaks as the page, and an archived page is neither found nor edited', async () => {
  const [cass, marisol, sol] = await Promise.all([as('cass.t'), as('marisol'), as('sol')]);
  // Cass speaks as the page before being removed, so the test can see the session fall back to
  // 'person' afterwards.
  await cass.call('PUT', '/identity-context', { key: 'actingAs', value: 'artist:velvet-hinge', revision: 1 });
  await marisol.change(hinge, 'access', { userId: sampleId('cass.t'), actions: [edit, publish] });
  await marisol.change(hinge, 'remove', { userId: sampleId('cass.t') });
  // The pattern is tied to the end of the text, so the name at its start does not matter.
  expect((await cass.read<PageHub>('/page-hub')).notices.items.map(({ body }) => body)).toContainEqual(
    expect.stringMatching(/ U are no longer on the team of Velvet Hinge\.$/),
  );
  expect((await cass.read<Session>('/session')).navigation?.actingAs).toBe('person');
  await sol.change(hinge, 'archive', { confirmation: 'Velvet Hinge' });
  expect((await cass.read<PageMatches>('/page-directory?kind=artist&q=velvet')).total).toBe(0);
  // Archiving keeps the membership but turns editing and publishing off, even for the owner.
  expect(rightsOf('marisol', hinge)).toMatchObject({ member: true, edit: false, publish: false });
});

test('a merged page hands on its owner and its old address, but not its being archived', async () => {
  const [sol, marisol] = await Promise.all([as('sol'), as('marisol')]);
  // Marisol is an ordinary member of the page that will be kept, so any ownership there afterwards
  // must come from the merge.
  join(town, { account: sampleId('marisol'), page: 'artist:marrow', role: 'Member', positions: ['Bass'] });
  await sol.change(hinge, 'archive', { confirmation: 'Velvet Hinge' });
  expect((await sol.read<Catalog>('/bootstrap')).artists.filter(({ archived }) => archived)).toHaveLength(1);
  const pair = { kind: 'artist', keepId: 'marrow', mergeId: 'velvet-hinge', choices: {}, reason: 'One band.' };
  // The preview hands out a token, which the merge has to send back along with the same pair.
  const { token } = (await sol.call('POST', '/admin/records', { ...pair, action: 'preview' })).body;
  await sol.call('POST', '/admin/records', { ...pair, action: 'merge', token, confirmSame: true });
  // The team is asked for under the merged page's old address and answers as 'marrow'. It is
  // active although the merged page was archived, yet the archiving still shows in the history.
  const team = await marisol.read<PageTeam>(`/page-teams/${hinge}`);
  expect(team).toMatchObject({ page: { id: 'marrow', status: 'active' }, owners: [sampleId('marisol')] });
  expect(team.history.map(({ action }) => action)).toContain('page-team.archive');
});
