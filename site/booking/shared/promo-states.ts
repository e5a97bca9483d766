import type { PromoState } from '../../records/promotion-records.ts';

/** Nobody has sent it yet, nor set it up to be sent. */
export const unsent: PromoState[] = ['draft', 'needs_review', 'approved', 'failed'];

/** What a state means for its tone: a post that is out still waits for somebody to verify it. */
export const promoMeaning = (state: string): string => (state === 'published' ? 'unverified' : state);
