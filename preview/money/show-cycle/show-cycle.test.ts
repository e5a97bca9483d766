/*
 * Drives the show-cycle tabs over HTTP as different sample people, and calls the export parser
 * directly for its edge cases. One staffDesk() call supplies the town, the app and `tool`, which
 * ties a username to one tab's path. A typical test reads a view, sends part of it back with an
 * action, and checks the status and then a fresh read. Views carry the revisions or the basis that
 * a write has to repeat, so the order of reads and writes inside a test matters.
 */
import { expect, test } from 'vitest';
import type { ReferralReport } from '../../../site/records/promotion-records.ts';
import type {
  BackupLeadPlan,
  PhotoDelivery,
  PromoLinksView,
  TicketReconciliation,
} from '../../../site/records/show-cycle-records.ts';
import { staffDesk } from '../../../testing/staff-desk.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { galleryOf } from '../../specialist/photography/show-gallery.ts';
import { purchasesIn } from './purchase-report.ts';

const { town, app, tool } = staffDesk();

// The two spread lists form one flat list of eight tab names, so each name is a run of its own and
// fills the %s.
test.each([
  ...['readiness', 'rehearsal', 'reconfirm', 'briefs'],
  ...['backup-lead', 'reconciliation', 'promo-links', 'photo-delivery'],
])('%s refuses a fan, and a body without sense', async (tab) => {
  const [fan, sol] = await Promise.all(['juno.park', 'sol'].map((name) => tool(name, `/show/coat-check-blues/${tab}`)));
  // The fan's empty body gets 403 and not 400, so the right to the tab is decided before the body
  // is judged. Sol passes that check, and a list as the action is then answered with 400.
  expect([(await fan?.read())?.status, await fan?.send({}), await sol?.send({ action: [], key: 1 })]).toEqual([
    403, 403, 400,
  ]);
});

test('a backup reads the plan for as long as it is theirs, and changes nothing', async () => {
  const at = (username: string) => tool<BackupLeadPlan>(username, '/show/exit-sign/backup-lead');
  const ines = await at('ines.k');
  const ren = await at('ren.a');
  // Spreading the view sends back the revisions it was read with, and the fields after it override
  // the rest.
  const assign = { ...(await ines.view()), action: 'assign', owner: sampleId('ren.a'), note: 'Keys at the bar.' };
  // The outdated attempt goes first. The same plan with the current projectRevision still passes
  // after it, so the 409 has changed nothing.
  expect(await ines.send({ ...assign, projectRevision: 0 })).toBe(409);
  expect(await ines.send(assign)).toBe(200);
  expect(await ren.view()).toMatchObject({ note: assign.note, canPlan: false, activatedAt: '' });
  // Ren sends the plan back just as it was read, so the 403 comes from the missing right and not
  // from an old revision.
  expect(await ren.send({ ...(await ren.view()), action: 'remove' })).toBe(403);
  expect(await ines.send({ ...(await ines.view()), action: 'remove' })).toBe(200);
  // The read that worked while Ren was the backup is refused once the assignment is removed.
  expect((await ren.read()).status).toBe(403);
  expect((await (await tool<BackupLeadPlan>('jo.m', '/show/low-tide-signal/backup-lead')).view()).activatedAt).not.toBe(
    '',
  );
  const cancelled = await tool<BackupLeadPlan>('sol', '/show/kite-hospital-in-daylight/backup-lead');
  expect(await cancelled.view()).toMatchObject({ canPlan: false, canTransfer: false });
});

test('a review explains two figures, and lapses when one of them changes', async () => {
  const rafa = await tool<TicketReconciliation>('rafa.d', '/show/coat-check-blues/reconciliation');
  // Reads the view anew on each call, and reduces a check to its difference and whether it has a
  // review.
  const states = async () => (await rafa.view()).checks.map(({ difference, review }) => [difference, review !== null]);
  const { record, basis, report } = await rafa.view();
  expect(await states()).toEqual([
    [3, true],
    [0, false],
    [1200, false],
  ]);
  const review = { ...record, basis, action: 'review', check: 'refunds', note: 'One refund came after the payout.' };
  // Both attempts have to fail without a trace: an outdated basis is a conflict, while the gross
  // check cannot be reviewed even with the right basis.
  expect([await rafa.send({ ...review, basis: 'old' }), await rafa.send({ ...review, check: 'gross' })]).toEqual([
    409, 400,
  ]);
  expect(await rafa.send(review)).toBe(200);
  // The record is read again because the accepted review came after the first read. The new
  // figures stand last, so that they win over the old report.
  const totals = { ...report, ...(await rafa.view()).record, action: 'report', gross: '912', refunds: '36.50' };
  // Refunds of 913 are more than the gross of 912, so the report is refused as a whole.
  expect(await rafa.send({ ...totals, refunds: '913' })).toBe(400);
  expect(await rafa.send(totals)).toBe(200);
  // The third difference went from 1200 to 1250, and the review accepted above no longer counts.
  // The first is still 3 and keeps its review.
  expect(await states()).toEqual([
    [3, true],
    [0, false],
    [1250, false],
  ]);
  expect(await (await tool('ines.k', '/show/rust-carnival/reconciliation')).send({ ...totals, revision: 0 })).toBe(409);
});

test('a link counts its redirects until it is disabled; an import replaces the one before, also in the referral report', async () => {
  const ines = await tool<PromoLinksView>('ines.k', '/show/rust-carnival/promo-links');
  // The redirect is not followed here, so its target can be read from the header. The utm_content
  // is the slug with `kx_` before it, which is the key that the import uses below.
  const target = new URL((await app.request('/t/rust-chat')).headers.get('Location') ?? '');
  expect([target.host, target.searchParams.get('utm_content')]).toEqual(['buytickets.at', 'kx_rust-chat']);
  expect(await ines.send({ action: 'disable', slug: 'rust-chat', revision: 1 })).toBe(200);
  expect([(await app.request('/t/rust-chat')).status, (await ines.read('?qr=rust-chat')).status]).toEqual([404, 409]);
  const report = { action: 'import', revision: 1, start: town.clock.day(-3), end: town.clock.day(), source: 'New' };
  const head = 'Session manual ad content,Ecommerce purchases\n';
  // The refused import leaves the revision at 1, as the next one passes with the same number.
  expect(await ines.send({ ...report, csv: `${head}kx_coat-bio,4` })).toBe(400);
  expect(await ines.send({ ...report, csv: `${head}kx_rust-chat,5` })).toBe(200);
  const { body } = await ines.call<ReferralReport>('GET', '/workspace/marketing/show/rust-carnival/attribution');
  expect(body.report?.source).toBe('New');
  // The five orders of the row `kx_rust-chat,5` reach the report although that link was disabled
  // before the import.
  expect(body.links.filter((link) => 'attributableOrders' in link)).toEqual([
    { label: 'Announcements channel / Discord', clicks: 58, attributableOrders: 5 },
  ]);
});

// The first case mixes a byte order mark, comment lines, quoted cells and thousands separators:
// "1,204" becomes 1204, and the unreadable count of `(not set)` does no harm, as only kx_a is
// asked for. The last repeats four characters 23,000 times, which is 92,000 and over the limit of
// 90,000.
test.each([
  [
    '\uFEFF# Export\r\n#\r\n"Sessions","Session manual ad content","Ecommerce purchases"\r\n"1,900",kx_a,"1,204"\r\n7,(not set),x',
    { kx_a: 1204 },
  ],
  ['sessionManualAdContent,ecommercePurchases\nkx_a,1\nkx_a,2', /more than one row/],
  ['sessionManualAdContent,ecommercePurchases\nkx_a,-1', /must be a whole number/],
  ['Campaign,Purchases\nkx_a,1', /columns/],
  [`sessionManualAdContent,ecommercePurchases\nkx_a,1\n${'x,0\n'.repeat(23_000)}`, /90,000/],
])('a pasted export is read whole or refused (%#)', (csv, outcome) => {
  if (outcome instanceof RegExp) expect(() => purchasesIn(csv, ['kx_a'])).toThrow(outcome);
  else expect(purchasesIn(csv, ['kx_a'])).toEqual(outcome);
});

test('only approved and permitted photos are published, all or none, and a withdrawal takes one down', async () => {
  const at = (username: string) => tool<PhotoDelivery>(username, '/show/coat-check-blues/photo-delivery');
  const rafa = await at('rafa.d');
  const kit = await at('kit.a');
  const lena = await at('lena.w');
  const [pending, allowed, internal] = (await kit.view()).deliveries.map(({ id }) => id);
  // Counts only photos whose id starts with `single`, so that whatever else hangs in the gallery
  // does not matter.
  const hanging = () => galleryOf(town, 'coat-check-blues')?.photos.filter((id) => id.startsWith('single')) ?? [];
  // Lena gets an empty list, and a 404 for an image that does exist, so the answer does not give
  // it away.
  expect([(await lena.view()).deliveries, (await lena.read(`?image=${pending}`)).status]).toEqual([[], 404]);
  expect(await kit.send({ action: 'approve', id: pending, revision: 1 })).toBe(403);
  // The allowed photo is in both requests, next to one that may not be published. The empty
  // gallery afterwards proves that it was not hung alone.
  for (const other of [pending, internal])
    expect(await rafa.send({ action: 'publish', photoIds: [allowed, other] })).toBe(409);
  expect(hanging()).toEqual([]);
  expect(await rafa.send({ action: 'publish', photoIds: [allowed] })).toBe(200);
  expect(hanging()).toEqual(['single-2']);
  expect(await kit.send({ action: 'withdraw', id: allowed, revision: 3 })).toBe(200);
  // After the withdrawal the image is gone for Rafa too, who had published it.
  expect([hanging(), (await rafa.read(`?image=${allowed}`)).status]).toEqual([[], 404]);
});
