/** The ticket seller's latest report on a show's orders. The sample data stands in for the seller here. */
import type { SellerTotals } from '../../../site/records/show-cycle-records.ts';
import type { Town } from '../../server/town.ts';

export interface SellerReport extends SellerTotals {
  show: string;
  /** The number of paid orders in `totals`, and the time of the last successful report. */
  orders: number;
  lastSuccess: string;
}

/** By show. */
export const stores = () => ({ sellerTotals: new Map<string, SellerReport>() });

/** The total over all shows with a report. */
export const paidOrdersOf = (town: Town) => {
  const reports = [...town.sellerTotals.values()].filter(({ totals }) => totals);
  return {
    paidOrders: reports.length ? reports.reduce((sum, { orders }) => sum + orders, 0) : null,
    ordersCoverage: `Shows with an orders report from the ticket seller: ${reports.length}. Other orders are not known here.`,
  };
};
