import { type Tone, toneOf } from '../../kit/parts/tones.ts';
import type { PromoItem, PromoState } from '../../records/promotion-records.ts';

/** Nobody has sent it yet, nor set it up to be sent. */
export const unsent: PromoState[] = ['draft', 'needs_review', 'approved', 'failed'];

/** What a state means for its tone: a post that is out still waits for somebody to verify it. */
export const promoMeaning = (state: string): string => (state === 'published' ? 'unverified' : state);

type Planned = Pick<PromoItem, 'state' | 'current' | 'staleAsset'>;

/** What it says or shows is no longer so. */
export const isOutdated = ({ state, current, staleAsset }: Planned): boolean =>
  staleAsset || (!current && state !== 'draft');

export const promoTone = (item: Planned): Tone => (isOutdated(item) ? 'attention' : toneOf(promoMeaning(item.state)));

/** What is counted so is what the calendar shows in a colour of warning. */
export const needsAttention = (item: Planned): boolean =>
  item.state !== 'cancelled' && ['attention', 'stopped'].includes(promoTone(item));
