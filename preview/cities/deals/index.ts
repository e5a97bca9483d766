/** Booking inquiries and deal memos. */
import * as dealMemos from './deal-memos.ts';
import * as inquiries from './inquiries.ts';
import * as routes from './routes.ts';
import * as sampleDeals from './sample-deals.ts';

/**
 * The const tuple keeps the type of each module, so their differing exports stay visible.
 */
export const deals = [inquiries, dealMemos, routes, sampleDeals] as const;
