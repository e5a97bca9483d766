/** The ticket seller's orders. They change no listing, so every run takes them over without a review. */
import type { TicketSnapshot } from '../../../site/records/show-review-records.ts';
import type { SellerReport } from '../../money/show-cycle/seller-totals.ts';
import type { Town } from '../../server/town.ts';
import { recordTicketCount } from '../reviews/ticket-pace.ts';
import { providerNames, showOfOccurrence, sourceOf } from './sources.ts';

type Sold = Required<Pick<SellerReport, 'orders' | 'totals'>> & { issued: Omit<TicketSnapshot, 'stamp'> };

/** The ticket seller's answers, by the id that it gives each show date. */
export const stores = () => ({ outsideOrders: new Map<string, Sold>() });

/**
 * Updates the figures for finance, reconciliation and ticket pace. If the seller does not answer, the last totals stay.
 */
export const syncOrders = (town: Town): void => {
  const source = sourceOf(town, 'ticket');
  const checkedAt = town.clock.stamp();
  source.ordersReadAt = town.clock.now();
  for (const { provider, sourceId: providerId } of town.sourceLinks.values()) {
    const show = provider === 'ticket' && showOfOccurrence(town, providerId)?.show.id;
    if (!show) continue;
    const before = town.sellerTotals.get(show);
    const sold = town.outsideOrders.get(providerId);
    const report = before ?? { show, providerId, checkedAt, orders: 0, lastSuccess: '', issue: '' };
    if (source.condition === 'down')
      town.sellerTotals.set(show, {
        ...report,
        checkedAt,
        issue: `${providerNames.ticket} did not answer the latest check.`,
      });
    else if (sold) {
      const { issued, ...orders } = structuredClone(sold);
      town.sellerTotals.set(show, { ...orders, show, providerId, checkedAt, lastSuccess: checkedAt, issue: '' });
      recordTicketCount(town, show, { ...issued, stamp: checkedAt });
    } else if (!report.totals) town.sellerTotals.set(show, { ...report, providerId, checkedAt, issue: '' });
  }
};
