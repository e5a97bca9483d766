/** What waits for a moderator: reviews, and reports that are not under review yet. */
import type { ModerationItem } from '../../../site/records/moderation-records.ts';
import { isOpenCase } from '../../../site/staff/shared/case-vocabulary.ts';
import type { Account } from '../../account/people.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { ageOf, namedPerson, oldestFirst } from '../paging.ts';
import { reportsFor, reviewsFor } from './reviews.ts';

export type QueueItem = ModerationItem & { ownerId: string; received: string };

const priorities = ['urgent', 'high', 'routine'];

const isWaiting = ({ state }: QueueItem): boolean => state !== 'resolved';

/** Open items first, by priority and then age; then closed ones, the newest first. */
export const queueOf = (town: Town, viewer: Account): QueueItem[] => {
  if (!holds(viewer, 'moderation')) return [];
  const since = (received: string, ownerId = '') => ({
    received,
    ageDays: Math.floor((ageOf(town, received) ?? 0) / 86_400),
    owner: namedPerson(town, ownerId) ?? null,
    ownerId,
  });
  const reviews = reviewsFor(town, viewer).map((review) => {
    const source = town.cases.get(review.source ?? '');
    return {
      id: review.id,
      title: review.snapshot.label,
      category: source?.report?.category ?? 'staff review',
      state: review.state,
      priority: review.urgency,
      nextReview: review.nextReview,
      managed: true,
      ...since(source?.received ?? review.created, review.owner),
    };
  });
  const reports = reportsFor(town, viewer).map((held) => ({
    id: held.id,
    title: held.subject,
    category: held.report?.category ?? '',
    state: isOpenCase(held) ? 'open' : 'resolved',
    priority: held.priority,
    // A follow-up has only a date. Noon UTC falls on that date in nearly every time zone.
    nextReview: held.nextReview ? `${held.nextReview}T12:00:00Z` : '',
    managed: false,
    ...since(held.received, held.owner),
  }));
  const all: QueueItem[] = [...reviews, ...reports].sort(oldestFirst);
  return [
    ...all
      .filter(isWaiting)
      .sort((one, other) => priorities.indexOf(one.priority) - priorities.indexOf(other.priority)),
    ...all.filter((item) => !isWaiting(item)).reverse(),
  ];
};

/** Urgent, or past its follow-up date. Reviews that are decided can have such a date too. */
export const isPressing = (town: Town, item: QueueItem): boolean =>
  (isWaiting(item) && item.priority === 'urgent') ||
  ((item.managed || isWaiting(item)) && Date.parse(item.nextReview) < town.clock.now());
