/** The choices in posts and reports. */
import type { ContentType, PostAudience } from '../../records/post-records.ts';

/**
 * The Record type requires a label for each ContentType, so adding a type without one fails to
 * compile.
 */
export const contentTypeLabels: Record<ContentType, string> = {
  community: 'Community update',
  shows: 'Show update',
  music: 'Music / release',
  media: 'Photo / video update',
  opportunities: 'Opportunity',
  editorial: 'Editorial',
  commerce: 'Commerce',
};

export const postAudiences: readonly PostAudience[] = ['everyone', 'followers', 'only_you'];

/**
 * With `as const` the entries keep their literal types, so a union can be derived from the list.
 */
export const reportedTypes = [
  'post',
  'photo',
  'event',
  'profile',
  'artist',
  'venue',
  'editorial',
  'gallery',
  'achievement',
] as const;

export const reportCategories = [
  'harassment',
  'safety',
  'privacy',
  'spam',
  'misinformation',
  'rights',
  'other',
] as const;
