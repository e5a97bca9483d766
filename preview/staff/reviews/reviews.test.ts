/*
 * Plays the review desk and the members' own side of it through the app's routes, against one
 * sample town. `as` gives a username the calls of both sides, and its `decide` and `write` read a
 * request's version just before they send it. The town is created once for the whole run, so the
 * order of the tests matters: the refused batch must leave Amara waiting, because the last test
 * lets her in. Results are read partly from the answers and partly from the town's own maps.
 */
import { expect, test } from 'vitest';
import type { BatchEffect, OwnReview, ReviewItem, ReviewQueue } from '../../../site/records/review-records.ts';
import { visit } from '../../../testing/visits.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { createApp } from '../../server/app.ts';
import { keyOf } from '../../server/http.ts';
import { openTown } from '../../server/town.ts';

const town = openTown();
const app = createApp(town);
const said = { reason: 'Staff only.', memberMessage: 'For the member.' };

const as = async (username: string) => {
  const { call } = await visit(app, username);
  const desk = (key: string) => `/admin/reviews/item/${encodeURIComponent(key)}`;
  const mine = (key: string) => `/entry/reviews/${encodeURIComponent(key)}`;
  const item = async (key: string) => (await call<ReviewItem>('GET', desk(key))).body;
  const own = async (key: string) => (await call<OwnReview>('GET', mine(key))).body;
  return {
    call,
    item,
    own,
    /** Previews and confirms a decision. Returns the refusal, if there is one. */
    async decide(key: string, sent: object) {
      // `sent` is spread after `said`, so a test can replace the standard reason or message.
      const body = { ...said, ...sent, version: (await item(key)).version };
      // The key `outcome` marks an answer to an appeal: `{ outcome: 'uphold' }` asks for
      // `appeal_preview`, `{ decision: 'deny' }` for `preview`.
      const looked = await call('POST', desk(key), {
        ...body,
        action: 'outcome' in sent ? 'appeal_preview' : 'preview',
      });
      // The confirmation repeats the previewed body with the signature from the preview. If the
      // preview was refused there is no signature, and the next line returns that refusal without
      // sending this.
      const confirmation = { ...body, action: 'decide', preview: looked.body.signature, confirm: true };
      return looked.body.error ?? (await call('POST', desk(key), confirmation)).body.error;
    },
    write: async (key: string, sent: object) =>
      (await call('POST', mine(key), { ...sent, version: (await own(key)).version })).status,
  };
};

// Harriet reads the profiles queue but is refused accounts, both as a list and as a single item.
// Juno gets 404 rather than 403 for somebody else's request, as if it did not exist. Rexh was
// denied and can still read his own.
test.each([
  ['harriet', '/admin/reviews?queue=accounts', 403],
  ['harriet', `/admin/reviews/item/account:${sampleId('priya.n')}`, 403],
  ['harriet', '/admin/reviews?queue=profiles', 200],
  ['emil.s', '/admin/reviews?queue=access', 403],
  ['juno.park', '/admin/overview', 403],
  ['juno.park', `/entry/reviews/account:${sampleId('rexh')}`, 404],
  ['rexh', '/entry/reviews', 200],
])('%s asks for %s: %i', async (username, route, status) =>
  expect((await (await as(username)).call('GET', route)).status).toBe(status),
);

test('whoever approves a new page reads first that nobody could edit it, where nothing was asked for', async () => {
  const harriet = await as('harriet');
  const { items } = (await harriet.call<ReviewQueue>('GET', '/admin/reviews?queue=access')).body;
  // `!` binds before `===`, so a missing list and an empty one both count as asking for nothing.
  const cautionOf = (asksForNothing: boolean) =>
    items.find(
      ({ label, requestedActions }) => label.endsWith('new page') && !requestedActions?.length === asksForNothing,
    )?.ready;
  expect(cautionOf(true)).toEqual({
    approve: true,
    issues: [expect.stringContaining('Nobody could edit the new page')],
  });
  expect(cautionOf(false)).toEqual({ approve: true, issues: [] });
});

test('a profile type goes round until it is approved, and the member reads nothing of the staff’s', async () => {
  const harriet = await as('harriet');
  const anouk = await as('anouk.r');
  const key = `profile:${sampleId('anouk.r')}:photographer`;
  const [picture] = (await harriet.item(key)).evidence?.assets ?? [];
  expect((await (await visit(app, 'harriet')).ask(picture?.src ?? '')).status).toBe(200);
  expect(await harriet.decide(key, { decision: 'changes', internalNote: 'Staff only, too.' })).toBeUndefined();
  // A request sent back for changes can be resubmitted but not appealed. Neither this refusal nor
  // that of the `javascript:` link uses up the member's turn, as the plain resubmission then
  // succeeds.
  expect(await anouk.write(key, { action: 'appeal', reason: 'Why?' })).toBe(400);
  expect(await anouk.write(key, { action: 'resubmit', statement: 'More.', evidenceLinks: ['javascript:1'] })).toBe(400);
  expect(await anouk.write(key, { action: 'resubmit', statement: 'More.' })).toBe(200);
  expect(await harriet.decide(key, { decision: 'approve' })).toBeUndefined();
  // The order follows the sample: `fan` is first and matches `{}` whatever it holds,
  // `photographer` is second.
  expect(town.profiles.get(sampleId('anouk.r'))).toMatchObject({
    approvalNoticeSeen: false,
    reviews: [{}, { status: 'approved' }],
  });
  const own = await anouk.own(key);
  // Newest first. An entry without a decision would appear as undefined, so the exact list also
  // shows that the resubmission is not among the member's entries.
  expect(own.history.map(({ decision }) => decision)).toEqual(['approve', 'changes']);
  // `Staff only` occurs in both the reason and the internal note, so one pattern covers the two.
  expect(JSON.stringify(own)).not.toMatch(/Staff only|Harriet/);
  expect([...town.audit.values()].at(-1)?.entry).toMatchObject({
    reason: 'Staff only.',
    technical: { action: 'review.approve' },
  });
});

test('revoked access is appealed once, to somebody else, and comes back only as a new request', async () => {
  const sol = await as('sol');
  const noor = await as('noor.h');
  const cass = await as('cass.t');
  const { items } = (await sol.call<ReviewQueue>('GET', '/admin/reviews?queue=access&status=history&q=@cass.t+velvet'))
    .body;
  const key = items.find(({ status }) => status === 'approved')?.key ?? '';
  // A function, because the membership has to be looked up after the decisions and not before
  // them.
  const isOnTeam = () => town.memberships.has(keyOf(sampleId('cass.t'), 'artist:velvet-hinge'));
  expect(await sol.decide(key, { decision: 'deny' })).toMatch(/not awaiting/);
  expect(await sol.decide(key, { decision: 'revoke' })).toBeUndefined();
  expect(await cass.write(key, { action: 'appeal', reason: 'I am the drummer.' })).toBe(200);
  // Sol revoked the access and so may not hear the appeal against it. Noor can.
  expect(await sol.decide(key, { outcome: 'uphold' })).toMatch(/independent/);
  expect(await noor.decide(key, { outcome: 'return_to_review' })).toBeUndefined();
  // Returning the case to review does not restore the membership. It opens a follow-up request
  // under its own key, which starts as pending.
  const { followupKey = '', canAppeal } = await cass.own(key);
  expect([isOnTeam(), canAppeal, (await noor.item(followupKey)).status]).toEqual([false, false, 'pending']);
});

test('a batch is refused whole when one of its requests changed after the preview', async () => {
  const sol = await as('sol');
  // The two that have waited longest: Priya, received 76 hours ago, and Amara, received 70 hours
  // ago.
  const items = (await sol.call<ReviewQueue>('GET', '/admin/reviews?queue=accounts')).body.items.slice(0, 2);
  const body = {
    ...said,
    queue: 'accounts',
    decision: 'approve',
    items: items.map(({ key, version }) => ({ key, version })),
  };
  const { signature } = (await sol.call('POST', '/admin/reviews/bulk', { ...body, action: 'preview' })).body;
  // Priya's bio is part of her request, so editing it makes the version in the signed batch out of
  // date.
  await (await as('priya.n')).call('PUT', '/entry/preparation', { bio: 'Something else.' });
  const { status } = await sol.call('POST', '/admin/reviews/bulk', {
    ...body,
    action: 'apply',
    preview: signature,
    confirm: true,
  });
  // Amara's request did not change, yet she is still waiting: nothing of the batch was applied.
  expect([status, town.accounts.get(sampleId('amara.q'))?.entry]).toEqual([409, 'waiting_review']);
});

test('a batch approves memberships, and leaves out what is approved one at a time', async () => {
  const harriet = await as('harriet');
  const { items } = (await harriet.call<ReviewQueue>('GET', '/admin/reviews?queue=access')).body;
  const { included, excluded } = (
    await harriet.call<BatchEffect>('POST', '/admin/reviews/bulk', {
      ...said,
      queue: 'access',
      decision: 'approve',
      action: 'preview',
      items: items.map(({ key, version }) => ({ key, version })),
    })
  ).body;
  // Only the preview is sent, so these two are still not approved afterwards.
  expect(included.map(({ person }) => person?.username)).toEqual(['orla.ito', 'mina.lund']);
  expect(excluded.find(({ key }) => key === 'claim:claim-correction')?.reason).toMatch(/^Corrections/);
});

test('whoever is let in finds what was written to them from the mail and from their notifications', async () => {
  const key = `account:${sampleId('amara.q')}`;
  expect(await (await as('sol')).decide(key, { decision: 'approve' })).toBeUndefined();
  const href = `#/reviews/${encodeURIComponent(key)}`;
  // A Map keeps the order of insertion, so the last value is the newest notice. The mail below
  // carries the same link behind `/community/`.
  expect([...town.notices.values()].at(-1)).toMatchObject({
    account: sampleId('amara.q'),
    href,
    note: 'For the member.',
  });
  expect([...town.mail.values()].at(-1)).toMatchObject({ subject: 'U are in', href: `/community/${href}` });
});
