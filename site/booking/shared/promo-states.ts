import { type Tone, toneOf } from '../../kit/parts/tones.ts';
import type { PromoItem, PromoState } from '../../records/promotion-records.ts';

/** Nobody has sent it yet, nor set it up to be sent. */
export const unsent: PromoState[] = ['draft', 'needs_review', 'approved', 'failed'];

/** What a state means for its tone: a post that is out still waits for somebody to verify it. */
export const promoMeaning = (state: string): string => (state === 'published' ? 'unverified' : state);

type Planned = Pick<PromoItem, 'state' | 'current' | 'staleAsset' | 'calendarDate'>;

/** What it says or shows is no longer so. */
export const isOutdated = ({ state, current, staleAsset }: Planned): boolean =>
  state !== 'cancelled' && (staleAsset || (!current && state !== 'draft'));

const isOver = ({ calendarDate }: Planned, today: string): boolean => Boolean(calendarDate) && calendarDate < today;

/** Still to be sent, on a day that has passed. */
export const isLate = (item: Planned, today: string): boolean => isOver(item, today) && unsent.includes(item.state);

/** What was set up elsewhere should be out by now, and nobody has recorded that it is. */
export const isUnrecorded = (item: Planned, today: string): boolean =>
  item.state === 'scheduled_external' && isOver(item, today);

export const promoTone = (item: Planned, today: string): Tone => {
  if (isLate(item, today)) return 'stopped';
  return isOutdated(item) || isUnrecorded(item, today) ? 'attention' : toneOf(promoMeaning(item.state));
};

/** What is counted so is what the calendar shows in a colour of warning. */
export const needsAttention = (item: Planned, today: string): boolean =>
  ['attention', 'stopped'].includes(promoTone(item, today));
