import type { PromoState } from '../../records/promotion-records.ts';

/** Nobody has sent it yet, nor set it up to be sent. */
export const unsent: PromoState[] = ['draft', 'needs_review', 'approved', 'failed'];
