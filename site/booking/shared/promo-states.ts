import { type Tone, toneOf } from '../../kit/parts/tones.ts';
import type { PromoItem, PromoState } from '../../records/promotion-records.ts';

/** The states before a post was sent or scheduled. */
export const unsent: PromoState[] = ['draft', 'needs_review', 'approved', 'failed'];

/** The state whose colour is used: a published post still has to be verified. */
export const promoMeaning = (state: string): string => (state === 'published' ? 'unverified' : state);

type Planned = Pick<PromoItem, 'state' | 'current' | 'staleAsset'>;

/** Whether the item's text or artwork is outdated. */
export const isOutdated = ({ state, current, staleAsset }: Planned): boolean =>
  staleAsset || (!current && state !== 'draft');

export const promoTone = (item: Planned): Tone => (isOutdated(item) ? 'attention' : toneOf(promoMeaning(item.state)));

/** These items are counted as needing attention, and highlighted in the calendar. */
export const needsAttention = (item: Planned): boolean =>
  item.state !== 'cancelled' && ['attention', 'stopped'].includes(promoTone(item));
