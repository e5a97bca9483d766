/** The tracked ticket links of a show, and their purchases according to the latest report. */
import { trackingLabel } from '../../../site/money/shared/promo-links.ts';
import type { PromoLink } from '../../../site/records/show-cycle-records.ts';
import { rowsOn, type ShowRow } from '../../server/desk-records.ts';
import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

/** A use raises `clicks` and leaves the revision alone. */
export type TrackedLink = ShowRow & PromoLink['data'] & { medium: 'link' | 'qr'; clicks: number };

interface PurchaseReport extends ShowRow, Record<'start' | 'end' | 'source', string> {
  /** By tracking label. */
  purchases: Record<string, number>;
}

export const stores = () => ({
  promoLinks: new Map<string, TrackedLink>(),
  purchaseReports: new Map<string, PurchaseReport>(),
});

export const purchaseReportOf = (town: Town, show: string): PurchaseReport | undefined =>
  rowsOn(town.purchaseReports, show)[0];

export const purchasesOf = (town: Town, { show, slug }: TrackedLink): number | null =>
  purchaseReportOf(town, show)?.purchases[trackingLabel(slug)] ?? null;

/** For the referral report and the measurements: the show page's own link, then the tracked ones. */
export const trackedLinks = (town: Town, show: ShowRecord) => {
  const opened = [...town.measured.values()].filter(
    ({ type, eventId }) => type === 'ticket_out' && eventId === show.id,
  );
  const own = { label: 'Ticket link', channel: 'Show page', clicks: opened.length, attributedPurchases: null };
  const tracked = rowsOn(town.promoLinks, show.id).map((link) => ({
    label: link.label,
    channel: link.channel,
    clicks: link.clicks,
    attributedPurchases: purchasesOf(town, link),
  }));
  return [...(show.url ? [own] : []), ...tracked];
};
