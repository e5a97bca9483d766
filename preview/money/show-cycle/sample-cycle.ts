/** A backup lead, a ticket check in each state, tracked links with a report, and photos that were delivered singly. */
import { trackingLabel } from '../../../site/money/shared/promo-links.ts';
import { sampleOn } from '../../cities/sample-work.ts';
import { creditedTo, samplePicture, shots } from '../../posts/sample-media.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { moveBatch, submitBatch } from '../../specialist/photography/batches.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { tallyOf } from '../night/tally.ts';
import { planBackup } from './backup-lead.ts';
import { createLink, disableLink, importPurchases } from './promo-links.ts';
import { basisOf, reconcile, ticketChecks, ticketReportOf } from './reconciliation.ts';

// biome-ignore format: a table
const sold: [show: string, lead: string, orders: number, issued: number, unscanned: number, gross: number, refunds: number][] = [
  ['last-warm-night', 'rafa.d', 97, 145, 0, 1740, 24],
  ['coat-check-blues', 'rafa.d', 52, 76, 3, 912, 36],
  ['low-tide-signal', 'ines.k', 61, 88, 0, 1056, 12],
];

/**
 * Stores the fetched seller totals for three shows, then enters the exports through `reconcile`,
 * so the samples pass the same checks as real input.
 */
const seedTickets = (town: Town): void => {
  for (const [at, [show, lead, orders, paidIssued, unscanned, gross, refunds]] of sold.entries()) {
    const work = sampleOn(town, lead, show);
    // One show gets a failed check: it was last tried an hour ago, but last succeeded five hours
    // ago.
    const issue = show === 'low-tide-signal' ? 'Ticket Tailor did not answer the latest check.' : '';
    town.sellerTotals.set(show, {
      show,
      orders,
      issue,
      providerId: `ev_sample_${4101 + at}`,
      checkedAt: town.clock.stamp(-hour),
      lastSuccess: town.clock.stamp(issue ? -5 * hour : -hour),
      totals: { gross: gross * 100, refunds: refunds * 100 },
    });
    // The form fields get text such as '1740', while the stored totals above are in cents, 174000.
    // Attendance is the door's own count plus `unscanned`, so the difference comes out as exactly
    // 0, 3 or 0.
    reconcile(work, {
      action: 'report',
      through: town.clock.day(),
      source: 'Check-in and orders exports',
      paidIssued,
      paidAttended: tallyOf(town, show).counts.paid + unscanned,
      gross: String(gross),
      refunds: String(refunds),
    });
    // Needs the report to be saved first, and reads the revision and the basis afresh, since
    // saving it changed what they stand for. Where the count agrees, a review would be refused.
    if (unscanned)
      reconcile(work, {
        action: 'review',
        check: 'attendance',
        revision: ticketReportOf(town, show)?.revision,
        basis: basisOf(ticketChecks(town, show)),
        note: 'Three people were scanned in the seller’s app at the side door before the tally was open.',
      });
  }
};

// biome-ignore format: a table
const links: Record<string, [slug: string, label: string, channel: string, clicks: number, purchases?: number][]> = {
  'rust-carnival': [
    ['rust-bio', 'Link in the profile', 'instagram', 412, 38],
    ['rust-poles', 'Posters along the canal', 'street-flyer', 96, 0],
    ['rust-chat', 'Announcements channel', 'discord', 57],
    ['rust-early', 'Early birds', 'website', 133, 21],
  ],
  'coat-check-blues': [['coat-bio', 'Link in the profile', 'instagram', 188, 19]],
};

const seedLinks = (town: Town): void => {
  for (const [show, rows] of Object.entries(links)) {
    const work = sampleOn(town, 'rafa.d', show);
    // `createLink` starts the count at 0, so the sample clicks are set on the row it returns.
    for (const [slug, label, channel, clicks] of rows)
      createLink(work, { label, channel, medium: channel === 'street-flyer' ? 'qr' : 'link' }, slug).clicks = clicks;
    // A link without a number gets no row in the export, while 0 gets one. This shows both cases:
    // the posters sold nothing, and the announcements channel is not in the report.
    const counted = rows.flatMap(([slug, , , , bought]) =>
      bought === undefined ? [] : `${trackingLabel(slug)},${bought}`,
    );
    // Follows the creation of the links, because the import accepts only labels of links that
    // exist. The period covers 28 days and ends yesterday.
    importPurchases(work, {
      start: town.clock.day(-28),
      end: town.clock.day(-1),
      source: 'Traffic acquisition export',
      csv: ['Session manual ad content,Ecommerce purchases', ...counted].join('\n'),
    });
  }
  // Revision 1 is that of a newly created link; setting the clicks did not raise it. The link is
  // disabled last and keeps its 133 clicks and 21 purchases.
  disableLink(sampleOn(town, 'rafa.d', 'rust-carnival'), { slug: 'rust-early', revision: 1 });
};

const seedPhotos = (town: Town): void => {
  // Two people are needed: one account delivers the photos and the other approves them.
  const kit = sampleOn(town, 'kit.a', 'coat-check-blues');
  const rafa = sampleOn(town, 'rafa.d', 'coat-check-blues');
  const { artistIds, venueId = '' } = kit.show;
  // Goes through the bands in turn, starting again when there are fewer than three. With no bands
  // the index finds nothing and the credit gets an empty band.
  for (const [turn, [shot, alt, caption]] of shots.slice(0, 3).entries()) {
    const { id } = samplePicture(town, {
      id: `single-${turn + 1}`,
      account: kit.account.id,
      shot,
      alt,
      caption,
      at: town.clock.now() - 400 * 24 * hour,
      ...creditedTo(town, 'kit.a', { bandId: artistIds[turn % artistIds.length] ?? '', venueId }),
    });
    // The first two photos are offered for publication. The third is not, so it is listed for
    // internal review only.
    const batch = submitBatch(kit, { mediaIds: [id], publicationIds: turn < 2 ? [id] : [] });
    // `submitBatch` is not told that this is a single delivery, so the mark is set afterwards.
    // Without it `singleNamed` would not find the photo.
    batch.single = true;
    // The first photo stays pending. The second is approved and offered for publication, and the
    // third is approved without being offered, so publishing it is refused.
    if (turn) moveBatch(rafa, batch, { action: 'approve', revision: 1, review: 'Sharp, and the credit is right.' });
  }
};

export const seed = (town: Town): void => {
  seedTickets(town);
  // The ticket figures above are entered at the present time. The links, photos and backup are
  // made inside `earlier`, with a time six hours back.
  earlier(town, town.clock.now() - 6 * hour, () => {
    seedLinks(town);
    seedPhotos(town);
    const tonight = sampleOn(town, 'ines.k', 'low-tide-signal');
    // Goes through the same checks as a request, so it needs the production's current revision and
    // a backup who is not the show's lead.
    planBackup(tonight, {
      action: 'assign',
      owner: sampleId('jo.m'),
      projectRevision: tonight.production.revision,
      note: 'The venue’s keys are at the bar. Pay the bands from the blue envelope, and call me before any refund.',
    });
  });
};
