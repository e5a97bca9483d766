/** What the ticket seller last reported of a show's orders. Here the seller's side is played by samples. */
import type { SellerTotals } from '../../../site/records/show-cycle-records.ts';
import type { Town } from '../../server/town.ts';

export interface SellerReport extends SellerTotals {
  show: string;
  /** The paid orders behind `totals`, and when both were last fetched. */
  orders: number;
  lastSuccess: string;
}

/** By show. */
export const stores = () => ({ sellerTotals: new Map<string, SellerReport>() });

/** Over every show that the seller has reported on. */
export const paidOrdersOf = (town: Town) => {
  const reports = [...town.sellerTotals.values()].filter(({ totals }) => totals);
  return {
    paidOrders: reports.length ? reports.reduce((sum, { orders }) => sum + orders, 0) : null,
    ordersCoverage: `Shows with an orders report from the ticket seller: ${reports.length}. Other orders are not known here.`,
  };
};
