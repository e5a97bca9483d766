/** Booking inquiries and deal memos. */
import * as dealMemos from './deal-memos.ts';
import * as inquiries from './inquiries.ts';

export const deals = [inquiries, dealMemos] as const;
