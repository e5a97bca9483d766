/** The states of a post, including those of its publication outside the site, each with the next step. */
import type { PromoState } from '../../../site/records/promotion-records.ts';

/**
 * The record type demands an entry for each PromoState, so a state added to that union fails the
 * type check here until it has both texts. Their order in the tuple matters, because readers pick
 * them by index.
 */
export const promoStates: Record<PromoState, [label: string, next: string]> = {
  draft: ['Working draft', 'Check the caption against the show facts, then ask for a copy review.'],
  needs_review: ['Needs copy review', 'A reviewer of this show approves the exact copy and asset.'],
  approved: ['Copy approved', 'Post or schedule it yourself, then record what u did.'],
  scheduled_external: ['Scheduled externally', 'Once it is out, record the actual publication.'],
  published: ['Published / needs verification', 'A reviewer opens the evidence and verifies the publication.'],
  confirmed_published: ['Publication verified', 'Nothing is left to do.'],
  failed: ['Handoff failed', 'Prepare a retry, or cancel this item.'],
  cancelled: ['Cancelled', 'Nothing is left to do.'],
};

/**
 * Takes anything that carries a state, so a whole post can be passed; a state of 'failed' gives
 * 'Handoff failed'.
 */
export const promoStateLabel = ({ state }: { state: PromoState }): string => promoStates[state][0];
